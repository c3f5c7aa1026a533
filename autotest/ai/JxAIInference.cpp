/*
 * Scores every numbered move of a board with a small convolutional network. The constructor reads
 * the whole model from one text, and Predict only reads it afterwards. Predict turns each cell of
 * the window into a row of floats, sends all cells through the layers with Apply, and then picks
 * for each move the output of the cell it belongs to. The order of the numbers in the text, in the
 * tables and in Apply's loops has to agree, as nothing in the text names them.
 */
#include "autotest/ai/JxAIInference.h"

#include "engine/assets/Assets.h"
#include "resources/IResService.h"

#include <sstream>
#include <stdexcept>

namespace Tolvar::AutoTestNew {

using namespace Feature;

namespace {

constexpr int Values = 8;  // for a number
// 57 flags and 4 numbers of 8 values each make 89 inputs for a cell.
constexpr int Inputs = ByteMatrixCount + IntMatrixCount * Values;
constexpr int Width = 32;
constexpr int Moves = 3;  // of a cell: with the right neighbour, with the one above, a click
constexpr float Unit = 1.0f / 2000;

}  // namespace

// The text holds the number of kinds, the tables, and then each layer's weights followed by its
// biases. The four layers of size 3 let the output of a cell depend on cells up to four rows and
// columns away.
JxAIInference::JxAIInference(const std::string& pWeights)
    : mLayers{{1, Inputs, Width}, {3, Width, Width}, {3, Width, Width},
              {3, Width, Width},  {3, Width, Width}, {1, Width, Moves}} {
    std::istringstream text(pWeights);
    const auto read = [&](std::vector<float>& pNumbers) {
        // A number that cannot be read leaves the stream failed, so the check after the last layer
        // still notices it.
        for (float& number : pNumbers) {
            text >> number;
            number *= Unit;
        }
    };
    constexpr int Most = 1000;
    // Tested before the tables are made, so that a wrong count cannot ask for a negative or huge
    // size.
    if (!(text >> mKinds) || mKinds < 1 || mKinds > Most) {
        throw std::runtime_error("the model of moves does not say how many kinds it knows; see tools/train_moves.py");
    }
    mTables.resize(static_cast<size_t>(IntMatrixCount * mKinds * Values));
    read(mTables);
    for (Layer& layer : mLayers) {
        layer.Weights.resize(static_cast<size_t>(layer.Size * layer.Size * layer.Inputs * layer.Outputs));
        layer.Biases.resize(static_cast<size_t>(layer.Outputs));
        read(layer.Weights);
        read(layer.Biases);
    }
    // Too few numbers have failed the stream by now, and too many leave something behind the white
    // space.
    if (!text || !(text >> std::ws).eof()) {
        throw std::runtime_error("the model of moves has another size; see tools/train_moves.py");
    }
}

std::shared_ptr<const JxAIInference> JxAIInference::Load() {
    const auto model = ZelFramework::Core::IResService::LoadText("models/moves.txt");
    return std::make_shared<const JxAIInference>(model.value_or(""));
}

std::vector<float> JxAIInference::Apply(const Layer& pLayer, const std::vector<float>& pCells) {
    const int reach = pLayer.Size / 2;
    std::vector<float> result;
    result.reserve(static_cast<size_t>(HEIGHT * WIDTH * pLayer.Outputs));
    for (int row = 0; row < HEIGHT; ++row) {
        for (int column = 0; column < WIDTH; ++column) {
            // Has room for Width sums, so no layer may have more outputs than that.
            std::array<float, Width> sums{};
            std::ranges::copy(pLayer.Biases, sums.begin());
            const float* weights = pLayer.Weights.data();
            for (int r = row - reach; r <= row + reach; ++r) {
                for (int c = column - reach; c <= column + reach; ++c) {
                    if (r < 0 || r >= HEIGHT || c < 0 || c >= WIDTH) {
                        // A neighbour outside the window counts as all zeros. Its weights must
                        // still be stepped over, or the next neighbour would use them.
                        weights += pLayer.Inputs * pLayer.Outputs;
                        continue;
                    }
                    const float* cell = pCells.data() + (r * WIDTH + c) * pLayer.Inputs;
                    for (int input = 0; input < pLayer.Inputs; ++input, weights += pLayer.Outputs) {
                        if (cell[input] != 0) {  // most are
                            for (int output = 0; output < pLayer.Outputs; ++output) {
                                sums[static_cast<size_t>(output)] += cell[input] * weights[output];
                            }
                        }
                    }
                }
            }
            result.insert(result.end(), sums.begin(), sums.begin() + pLayer.Outputs);
        }
    }
    return result;
}

std::array<float, MAX_OPERATION_INDEX + 1> JxAIInference::Predict(const MatrixData& pBoard) const {
    std::vector<float> cells;
    cells.reserve(HEIGHT * WIDTH * Inputs);
    for (int cell = 0; cell < HEIGHT * WIDTH; ++cell) {
        for (int i = 0; i < ByteMatrixCount; ++i) {
            cells.push_back(static_cast<float>(pBoard.Bytes[static_cast<size_t>(cell * ByteMatrixCount + i)]) / 255);
        }
        for (int i = 0; i < IntMatrixCount; ++i) {
            const int number = pBoard.Ints[static_cast<size_t>(cell * IntMatrixCount + i)];
            // One table for each layer of the board, one row of 8 values for each kind. With 60
            // kinds, number 5 in layer 2 starts at (2 * 60 + 5) * 8 = 1000. A number that the
            // model does not know takes row 0.
            const auto values = mTables.begin() + (i * mKinds + (number < mKinds ? number : 0)) * Values;
            cells.insert(cells.end(), values, values + Values);
        }
    }
    for (const Layer& layer : mLayers) {
        cells = Apply(layer, cells);
        // Negative values are cut off after each layer but the last, whose scores may be negative.
        // The last is known by its 3 outputs, so Width must differ from Moves.
        if (layer.Outputs != Moves) {
            for (float& value : cells) {
                value = std::max(value, 0.0f);
            }
        }
    }
    const auto canMove = [&](Eliminate::GridPosition pCell) {
        return pBoard
            .Bytes[static_cast<size_t>((pCell.Row * WIDTH + pCell.Column) * ByteMatrixCount + GlobalOperationSpace)];
    };
    std::array<float, MAX_OPERATION_INDEX + 1> result;
    for (int index = 0; index <= MAX_OPERATION_INDEX; ++index) {
        constexpr float Impossible = -1e4f;
        const auto [type, first, second] = *TransformOperationType(index, {});
        // Both directions of a swap have the same smaller cell and so the same score: moves 0 and
        // 88 both join (0, 0) and (0, 1).
        const Eliminate::GridPosition cell = std::min(first, second);
        const int kind = first == second ? 2 : first.Row == second.Row ? 0 : 1;
        result[static_cast<size_t>(index)] =
            canMove(first) && canMove(second)
                ? cells[static_cast<size_t>((cell.Row * WIDTH + cell.Column) * Moves + kind)]
                : Impossible;
    }
    return result;
}

}  // namespace Tolvar::AutoTestNew
