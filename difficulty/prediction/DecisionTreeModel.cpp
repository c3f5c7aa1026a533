/*
 * Turns the text of a trained regression tree into parallel arrays and walks them from node 0 to a
 * leaf for a prediction. FromJson unescapes and checks the text, then copies the arrays out of the
 * JSON object without comparing their lengths. Predict therefore checks each index as it goes, and
 * gives up on a tree that loops. Both report failure by throwing, so callers have to be ready to
 * catch.
 */
#include "difficulty/prediction/DecisionTreeModel.h"

#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "framework/util/Format.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <stdexcept>

using ZelFramework::Format;

namespace Tolvar::DynamicDifficultyAdjustment {

std::string DecisionTreeModel::PathOf(const std::string& pName) {
    return "Assets/GameData/LevelMaps/DDAConfig/DTModel/" + pName + ".json";
}

std::string DecisionTreeModel::FixDoubleEscapedJson(std::string_view pJson) {
    if (pJson.size() >= 2 && pJson.starts_with('"') && pJson.ends_with('"')) {
        pJson = pJson.substr(1, pJson.size() - 2);
    }
    std::string text(pJson);
    const std::pair<std::string_view, char> marks[] = {{"\\\"", '"'}, {"\\n", '\n'}, {"\\t", '\t'},
                                                       {"\\r", '\r'}, {"\\/", '/'},  {"\\\\", '\\'}};
    for (const auto& [mark, meaning] : marks) {
        for (size_t at = 0; (at = text.find(mark, at)) != std::string::npos; ++at) {
            text.replace(at, mark.size(), 1, meaning);
        }
    }
    // The cast matters: where char is signed, the bytes of non-ASCII UTF-8 letters are negative,
    // would count as below 32 and would be erased.
    std::erase_if(text, [](char pLetter) {
        const auto code = static_cast<unsigned char>(pLetter);
        return (code < 32 && pLetter != '\t' && pLetter != '\n' && pLetter != '\r') || code == 127;
    });
    return std::string(Engine::Trimmed(text));
}

std::shared_ptr<const DecisionTreeModel> DecisionTreeModel::FromJson(const std::string& pJson) {
    try {
        const std::string text = FixDoubleEscapedJson(pJson);
        if (text.empty()) {
            throw std::invalid_argument("JSON字符串为空");
        }
        if (!text.starts_with('{') || !text.ends_with('}')) {
            Engine::Log::Error(Format("修复后的JSON结构无效:\n开头: {0}\n结尾: {1}\n完整内容:\n{2}", text.substr(0, 10),
                                      text.substr(text.size() - std::min<size_t>(10, text.size())), text));
            throw std::invalid_argument("无效的JSON格式");
        }
        const auto json = nlohmann::json::parse(text);
        // contains has to come first, since operator[] on a const object requires the key to
        // exist.
        if (!json.contains("tree") || !json["tree"].is_object()) {
            throw std::invalid_argument("反序列化结果无效");
        }
        const auto& tree = json["tree"];
        auto model = std::make_shared<DecisionTreeModel>();
        json.at("n_features").get_to(model->NFeatures);
        tree.at("children_left").get_to(model->ChildrenLeft);
        tree.at("children_right").get_to(model->ChildrenRight);
        tree.at("feature").get_to(model->Feature);
        tree.at("threshold").get_to(model->Threshold);
        tree.at("value").get_to(model->Value);
        return model;
    } catch (const std::exception& error) {
        Engine::Log::Error(
            Format("反序列化最终失败:\n错误信息: {0}\nJSON前100字符: {1}", error.what(), pJson.substr(0, 100)));
        throw;
    }
}

double DecisionTreeModel::Predict(const std::vector<double>& pFeatures) const {
    if (pFeatures.size() != static_cast<size_t>(NFeatures)) {
        throw std::invalid_argument(Format("预期有 {0} 个特征，但得到了 {1}", NFeatures, pFeatures.size()));
    }
    const auto at = [](const auto& pList, int pIndex) {
        if (pIndex < 0 || static_cast<size_t>(pIndex) >= pList.size()) {
            throw std::invalid_argument("a branch of the decision tree leads nowhere");
        }
        return pList[static_cast<size_t>(pIndex)];
    };
    int node = 0;
    // A path without a repeat visits at most as many nodes as there are, so a tree of 3 gets 4
    // rounds, and a path still going after them must have come back to a node.
    for (size_t steps = 0; steps <= ChildrenLeft.size(); ++steps) {
        const int left = at(ChildrenLeft, node);
        const int right = at(ChildrenRight, node);
        // Only a pair of -1 marks a leaf; with a single -1, taking that branch makes the next
        // round throw.
        if (left == -1 && right == -1) {
            return at(Value, node);
        }
        // A value equal to the threshold goes left: against 2.5, 2.5 goes left and 2.6 right. A
        // NaN compares false and goes right.
        node = at(pFeatures, at(Feature, node)) <= at(Threshold, node) ? left : right;
    }
    throw std::invalid_argument("the decision tree goes round in circles");
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
