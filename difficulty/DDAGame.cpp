/*
 * Holds the default way to load a model: it reads the text through the overridable LoadText and
 * calls back before it returns, with null when there is no text.
 */
#include "difficulty/DDAGame.h"

#include "difficulty/prediction/DecisionTreeModel.h"

namespace Tolvar::DynamicDifficultyAdjustment {

void DDAGame::LoadModel(const std::string& pName,
                        std::function<void(std::shared_ptr<const DecisionTreeModel>)> pCompleted) {
    const std::optional<std::string> text = LoadText(DecisionTreeModel::PathOf(pName));
    pCompleted(text ? DecisionTreeModel::FromJson(*text) : nullptr);
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
