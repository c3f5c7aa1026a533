/*
 * Follows a level through board events and estimates the move at which its goals would be gone.
 * The start of a level replaces CurrentData, and each used move appends the layers still left.
 * PredictCompleteStep works on such a record alone, mixing the average pace of the whole try with
 * that of the last moves. PredictRemainStepInLevelFail feeds it a copy with one more entry, so
 * asking does not change the record.
 */
#include "difficulty/DataRecorder.h"

#include "board/model/EcsEnv.h"
#include "board/model/components/Managers.h"
#include "board/rules/LogicApi.h"
#include "framework/core/EventIds.h"

#include <algorithm>
#include <cmath>

using ZelFramework::EliminateEvent;
using ZelFramework::Value;

namespace Tolvar::DynamicDifficultyAdjustment {

using namespace Eliminate;

namespace {

constexpr int RecentMoves = 5;
constexpr float SlowestVelocity = 0.01f;
constexpr int MostMissing = 30;

/// Cleared in the last moves, the newest weighing 5, the one before 4, and so on.
float RecentLayers(const std::vector<int>& pRemaining) {
    const int moves = static_cast<int>(pRemaining.size());
    int sum = 0, weights = 0;
    for (int back = 0; back < std::min(moves, RecentMoves); ++back) {
        const int weight = RecentMoves - back;
        const auto newer = pRemaining.rbegin() + back;
        weights += weight;
        // The oldest entry has nothing before it to compare with: it adds no layers, but its
        // weight still counts. For 12, 9, 6 that is (5*3 + 4*3 + 3*0) / 12 = 2.25.
        sum += back + 1 < moves ? weight * (newer[1] - newer[0]) : 0;
    }
    return static_cast<float>(sum) / static_cast<float>(weights);
}

}  // namespace

int PredictCompleteStep(const LevelPlayData& pData) {
    const int used = static_cast<int>(pData.RemainGoalLayers.size());
    // One entry shows no pace yet, and a goal below 1 would be a divisor further down.
    if (used <= 1 || pData.InitialGoalLayer < 1) {
        return pData.InitialStepCount;
    }
    const auto all = static_cast<float>(pData.InitialGoalLayer);
    const auto left = static_cast<float>(pData.RemainGoalLayers.back());
    const float average = (all - left) / static_cast<float>(used);
    const float velocity = (average + RecentLayers(pData.RemainGoalLayers)) / 2 / all;
    // Velocity is a share of the whole goal per move. The lower bound avoids a division by zero
    // when nothing was cleared.
    const int more = static_cast<int>(std::ceil(left / all / std::max(velocity, SlowestVelocity)));
    // With 12 layers at the start and 12, 9, 6 left, the average is 2 and the recent pace 2.25,
    // together 2.125. The 6 layers left need 3 more moves, which gives 3 + 3 - 1 = 5.
    return std::clamp(used + more - 1, 1, pData.InitialStepCount + MostMissing);
}

DataRecorder::DataRecorder(ZelFramework::Core::EventService& pBoardEvents, EcsEnv& pEnv)
    : mBoardEvents(pBoardEvents), mEnv(pEnv) {
    mBoardEvents.Subscribe<&DataRecorder::OnLevelBefore>(EliminateEvent::Eli_Level_OnBefore, *this);
    mBoardEvents.Subscribe<&DataRecorder::OnUseStep>(EliminateEvent::Eli_Step_Use, *this);
}

void DataRecorder::OnLevelBefore(int, const Value&, const Value&) {
    // The empty list drops the moves of the level before.
    CurrentData = {mEnv.Context.Get<StepMgr>().MaxStep, mEnv.LogicApi->GetInitialGoalsLayers(), {}};
}

void DataRecorder::OnUseStep(int, const Value&, const Value&) {
    CurrentData.RemainGoalLayers.push_back(mEnv.LogicApi->GetRemainGoalsLayers());
}

int DataRecorder::PredictRemainStepInLevelFail() const {
    LevelPlayData data = CurrentData;  // and what the last move has done
    data.RemainGoalLayers.push_back(mEnv.LogicApi->GetRemainGoalsLayers());
    // With 20 moves and a predicted 23 this is -3. The clamp in PredictCompleteStep keeps it from
    // falling below -30.
    return data.InitialStepCount - PredictCompleteStep(data);
}

std::vector<int> DataRecorder::GetCurLevelGenProps() const {
    std::vector<int> props;
    for (const EliDataItem& item : mEnv.EliDataItems) {
        if (item.DataType == EliDataItemType::CombineProp) {
            props.push_back(static_cast<int>(item.Cell));
        }
    }
    return props;
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
