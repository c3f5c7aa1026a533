#pragma once

#include "autotest/features/MatrixData.h"

#include <array>

namespace Tolvar::AutoTestNew {

/// The model of moves, which tools/train_moves.py has trained. Kinds that are younger than the model are nothing to it. It
/// never changes, so any number of threads may ask it.
class JxAIInference {
public:
    /// Throws std::runtime_error when pWeights is no such model.
    explicit JxAIInference(const std::string& pWeights);
    /// The shipped one.
    static std::shared_ptr<const JxAIInference> Load();

    /// How good each move is, by its number (see FeatureConst.h).
    std::array<float, Feature::MAX_OPERATION_INDEX + 1> Predict(const Feature::MatrixData& pBoard) const;

private:
    struct Layer {
        int Size;  ///< cells in a row of what it looks at: 1 or 3
        int Inputs, Outputs;
        std::vector<float> Weights, Biases;
    };
    static std::vector<float> Apply(const Layer& pLayer, const std::vector<float>& pCells);

    int mKinds = 0;              // numbers of GetEmbeddingId that it was taught, with the 0
    std::vector<float> mTables;  // what those stand for
    std::vector<Layer> mLayers;
};

}  // namespace Tolvar::AutoTestNew
