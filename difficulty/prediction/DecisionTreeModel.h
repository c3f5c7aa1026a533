#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Tolvar::DynamicDifficultyAdjustment {

/// A regression tree that tells at which move a level will be won. It is trained by tools/difficulty.
class DecisionTreeModel {
public:
    /// Where the tree of that name lies.
    static std::string PathOf(const std::string& pName);
    /// The tree in a file's text, also in one quoted as a whole. Throws, with the reason in the log, if there is none.
    static std::shared_ptr<const DecisionTreeModel> FromJson(const std::string& pJson);
    static std::string FixDoubleEscapedJson(std::string_view pJson);

    /// Throws std::invalid_argument for another number of features, and for a tree whose branches lead nowhere.
    double Predict(const std::vector<double>& pFeatures) const;

private:
    int NFeatures = 0;
    std::vector<int> ChildrenLeft, ChildrenRight, Feature;
    std::vector<double> Threshold, Value;
};

}  // namespace Tolvar::DynamicDifficultyAdjustment
