/*
 * Chooses a move by asking a model and matching its answers with what the board offers. AITurn
 * collects the possible moves as hints, Predict scores the board and keeps those of the best TopN
 * operations that match a hint, and Choose takes one of them. Without a match AITurn draws any
 * hint. The counters grow from turn to turn until TakeCounts reads and clears them.
 */
#include "autotest/ai/AIBrain.h"

#include "board/model/LevelData.h"
#include "replay/ATLog.h"
#include "replay/snapshot/VirtualContextCreator.h"

#include <cmath>
#include <numeric>

namespace Tolvar::AutoTestNew {

using namespace Eliminate;

std::optional<OperationModel> AIBrain::AITurn(EcsEnv& pEnv) {
    const std::vector<HintData> hints =
        FindMoves(pEnv, {.SingleProps = true, .TwoProps = true, .All = true, .IsAIUse = true});
    if (hints.empty()) {
        return {};
    }
    // The actions point into hints, so that list must stay alive and unchanged until the move is
    // built.
    const std::vector<ActionData> actions = Predict(pEnv, hints);
    ++(actions.empty() ? FailCount : SuccessCount);
    if (actions.empty()) {
        const HintData& any = hints[static_cast<size_t>(mChance.GetInt(0, static_cast<int>(hints.size())))];
        ATLog::Warning("AI 预测失败! 使用随机操作: {0} {1}", any.CurPos.ToString(), (any.CurPos + any.Dir).ToString());
        // The last value is -1 for a random move and 0 for one of the model.
        return OperationModel{any.CurPos, any.Dir, -1};
    }
    const HintData& hint = *Choose(actions).Hint;
    return OperationModel{hint.CurPos, hint.Dir, 0};
}

std::string AIBrain::TakeCounts() {
    std::string text;
    for (const auto& [name, count] : {std::pair("SuccessCount", &SuccessCount),
                                      {"FailCount", &FailCount},
                                      {"FailCount1", &FailCount1},
                                      {"FailCount3", &FailCount3},
                                      {"FailCount5", &FailCount5},
                                      {"FailCount10", &FailCount10}}) {
        text += std::string(name) + " " + std::to_string(std::exchange(*count, 0)) + "  ";
    }
    return text;
}

/// The model's best moves that the board offers, each in the direction in which it can be made.
std::vector<AIBrain::ActionData> AIBrain::Predict(EcsEnv& pEnv, const std::vector<HintData>& pHints) {
    Feature::MatrixData board;
    // The model sees only the place of kinds that it does not know.
    Feature::GetData(ReshowLevel::VirtualContextCreator::Create(pEnv), *pEnv.Config, {pEnv.CurLevelData->Level}, board);
    const auto scores = mInference->Predict(board);
    std::array<int, Feature::MAX_OPERATION_INDEX + 1> order;
    std::iota(order.begin(), order.end(), 0);
    // Sorts the operation numbers by their scores, best first: scores 0.2, 0.9 and 0.5 give the
    // order 1, 2, 0.
    std::ranges::sort(order, std::greater(), [&](int pIndex) { return scores[static_cast<size_t>(pIndex)]; });

    std::vector<ActionData> actions;
    // TopN stands for no match. If the first match is at index 4, FailCount1 and FailCount3 go up,
    // FailCount5 and FailCount10 do not.
    size_t first = TopN;
    for (size_t i = 0; i < std::min(TopN, order.size()); ++i) {
        const auto move = *Feature::TransformOperationType(order[i], {pEnv.MinValidRow, pEnv.MinValidCol});
        const auto hint = std::ranges::find_if(pHints, [&](const HintData& pHint) {
            const GridPosition a = pHint.CurPos, b = pHint.CurPos + pHint.Dir;
            // A swap is the same from either end, so both orders match; the hint then supplies the
            // direction.
            return (a == move.Pos1 && b == move.Pos2) || (a == move.Pos2 && b == move.Pos1);
        });
        if (hint != pHints.end()) {
            first = std::min(first, i);
            actions.push_back({&*hint, scores[static_cast<size_t>(order[i])]});
        }
    }
    FailCount1 += first >= 1;
    FailCount3 += first >= 3;
    FailCount5 += first >= 5;
    FailCount10 += first >= 10;
    return actions;
}

const AIBrain::ActionData& AIBrain::Choose(const std::vector<ActionData>& pActions) {
    constexpr float Least = 0.0001f;
    constexpr int Parts = 1'000'000;
    if (Strategy == EAIBrainStrategy::Greedy) {
        return pActions.front();
    }
    // Weights are measured from the best action, which comes first, so it weighs 1 and no other
    // weighs more; exp cannot overflow. Logits 2 and 1 at temperature 1 weigh 1 and about 0.37.
    // Least keeps a temperature of 0 from dividing by zero.
    const auto weight = [&](const ActionData& pAction) {
        return std::exp((pAction.Logit - pActions.front().Logit) / std::max(Temperature, Least));
    };
    const float total = std::accumulate(pActions.begin(), pActions.end(), 0.0f,
                                        [&](float pSum, const ActionData& pAction) { return pSum + weight(pAction); });
    // With a total of 1.37, a draw of 0.5 leaves 0.68, which the first weight of 1 uses up. A draw
    // of 0.8 leaves 1.09, so 0.09 remains for the second action.
    float rest = total * static_cast<float>(mChance.GetInt(0, Parts)) / Parts;
    for (const ActionData& action : pActions) {
        if ((rest -= weight(action)) <= 0) {
            return action;
        }
    }
    // Rounding can leave a little over after the last weight; the best action is taken then.
    return pActions.front();
}

}  // namespace Tolvar::AutoTestNew
