/*
 * Runs a list of rules against the level being played and lets them set its ratios.
 * OnTestIdChanged builds the list, AdjustLevel works out the facts that rules go by and switches
 * them on or off, and Adjust asks them in order after a move. Rules that act on board events call
 * SetDDARatio themselves, between two moves. The rules are destroyed before the board held by the
 * base class, which they still need in order to unsubscribe.
 */
#include "difficulty/adjust/NewSimpleStrategy.h"

#include "board/model/BoardEvents.h"
#include "board/model/EcsEnv.h"
#include "board/model/LevelData.h"
#include "board/model/components/Managers.h"
#include "board/rules/RewardApi.h"
#include "difficulty/DDALog.h"
#include "difficulty/inlevel/DDAController.h"
#include "engine/core/NamedEnum.h"

#include <algorithm>

using ZelFramework::EliminateEvent;

namespace Tolvar::DynamicDifficultyAdjustment {

using Eliminate::DDA::DDAController;

NewSimpleStrategy::NewSimpleStrategy(const DDABoard& pBoard)
    : IStrategy(pBoard, "NewSimpleStrategy"), mWL(pBoard.Config.NewSimpleStrategyConfig.WhiteList) {
    OnTestIdChanged(mBoard.Game.GetTestId());
    for (const int event :
         {EliminateEvent::Eli_OnGiveBoosterRewardCompleted, EliminateEvent::Eli_OnGiveWinStreakRewardCompleted}) {
        mBoard.BoardEvents.Subscribe<&NewSimpleStrategy::OnGiveRewardCompleted>(event, *this);
    }
}

NewSimpleStrategy::~NewSimpleStrategy() {
    mBoard.BoardEvents.UnsubscribeByTarget(this);
}

void NewSimpleStrategy::OnTestIdChanged(int pTestId) {
    mTestId = pTestId;
    mSubStrategies.clear();
    for (const SubStrategyConfig& config : mBoard.Config.NewSimpleStrategyConfig.SubStrategyConfigs) {
        if (config.IsEnable) {
            if (auto rule = MakeSubStrategy(config, *this)) {
                mSubStrategies.push_back(std::move(rule));
            }
        }
    }
    // Lower numbers are asked first, and equal ones keep the order of the settings: priorities 2,
    // 1, 2 put the second rule in front, then the first, then the third.
    std::ranges::stable_sort(mSubStrategies, {}, [](const auto& pRule) { return pRule->Config.Priority; });
}

bool NewSimpleStrategy::IsWL() const {
    return std::ranges::count(mWL, mBoard.Game.GetUid());
}

void NewSimpleStrategy::AdjustLevel() {
    Eliminate::EcsEnv& env = mBoard.Env;
    const bool isValidVersion = SettleVersion();
    const int number = mBoard.Game.GetLevel();
    const DDALevel level = mBoard.Game.GetLevelFacts(number);

    EnableCurrentLevelAdjust = false;
    DDAIndex = DDAExpectedStepCountData::None;
    if ((isValidVersion || IsWL()) && !CheckIsCoinLevel(env)) {
        const std::optional<int> index = level.EnableDDA ? TryGetDDAIndex(number) : std::nullopt;
        // An index of 0 counts too, since the test is whether there is an index. The white list
        // overrides a missing one, but not the check for coin levels above.
        EnableCurrentLevelAdjust = index || IsWL();
        DDAIndex = IsWL() ? MIN_DDA_INDEX : index.value_or(DDAExpectedStepCountData::None);
    }

    // The tables have the moves that are to be left over.
    const int steps = env.CurLevelData->TotalStep;
    const DDAExpectedStepCountData& left = level.ExpectedSteps;
    // With 30 moves in the level and 8 to be left over, the level is to be won at move 22.
    ExpectedStepCountData = {steps - left.D2, steps - left.D1, steps - left.Zero,
                             steps - left.I1, steps - left.I2, left.IsValid};
    ExpectedStepCount = ExpectedStepCountData.GetExpectedStepCount(DDAIndex);
    BoosterRewardPropCount =
        Eliminate::RewardApi::GetRewardCellCount(env.Context.Get<Eliminate::RewardMgr>().BoosterReward);
    WinStreakRewardPropCount = env.RewardApi->GetWinStreakRewardCount();
    IsGiveRewardCompleted = false;

    // Rules read the counts and expected moves set above, so those have to be ready before
    // OnAdjustLevel is called.
    for (const auto& rule : mSubStrategies) {
        rule->Reset();
        rule->IsEnable = EnableCurrentLevelAdjust;
    }
    if (EnableCurrentLevelAdjust) {
        for (const auto& rule : mSubStrategies) {
            rule->OnAdjustLevel(level, env.CurLevelData->Version);
        }
    }
    mBoard.Controller.ForceSetDDA(EnableCurrentLevelAdjust, DDAController::DEFAULT_RATIO);
    DDALog::Debug("当前关卡{0}动态难度调整(NewSimpleStrategy{1}), 难度: {2}, 期望的完成步数: {3}",
                  DDALog::OnOff(EnableCurrentLevelAdjust), mTestId, DDAIndex, ExpectedStepCount);
}

void NewSimpleStrategy::Adjust(Emotion::LevelPlayData& pData) {
    mBoard.Controller.ForceSetDDA(false, {});
    for (const auto& rule : mSubStrategies) {
        // Every rule gets this call, but TryAdjustAfterStep below ends at the first ratio. What a
        // rule has to do for each move therefore belongs in OnNewStepBegin.
        rule->OnNewStepBegin();
    }
    Emotion::StepData& step = pData.StepDataList.back();
    step.IsEnableDDA = false;
    for (const auto& rule : mSubStrategies) {
        if (const std::optional<Vector4Int> ratio = rule->TryAdjustAfterStep(pData, step)) {
            SetDDARatio(*rule, *ratio);
            return NoteRatio(step, *ratio);
        }
    }
}

// A rule that calls this from an event is not held to the order of the list, and its ratio is not
// noted in the record of the move, which only Adjust does.
void NewSimpleStrategy::SetDDARatio(const ISubStrategy& pFrom, const Vector4Int& pRatio) {
    mBoard.Controller.ForceSetDDA(true, pRatio);
    mBoard.Game.OnDDARatioChangeInLevel(
        {Engine::NameOf(pFrom.Config.SubStrategyType), pRatio.x, pRatio.y, pRatio.z, pRatio.w});
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
