/*
 * Holds the rules that NewSimpleStrategy asks and makes the one that a setting names. The base
 * class links a rule to board events and has the shared checks: the pass rate limit, the step
 * window and the table lookup by a count. A rule either returns its ratio from TryAdjustAfterStep,
 * where the order of the rules decides, or sets it straight from an event. Events do not pass
 * through the strategy's own checks, so rules of the second kind ask IsRunning first.
 */
#include "difficulty/adjust/SubStrategy.h"

#include "board/model/BoardEvents.h"
#include "board/rules/LogicApi.h"
#include "difficulty/DDALog.h"
#include "difficulty/adjust/NewSimpleStrategy.h"

#include <cmath>

using ZelFramework::EliminateEvent;
using ZelFramework::Value;

namespace Tolvar::DynamicDifficultyAdjustment {

using Eliminate::CellType;
using Eliminate::LogicApi;
using Emotion::LevelPlayData;
using Emotion::StepData;

ISubStrategy::ISubStrategy(const SubStrategyConfig& pConfig, NewSimpleStrategy& pStrategy,
                           std::initializer_list<int> pEvents)
    : Config(pConfig), mStrategy(pStrategy) {
    for (const int event : pEvents) {
        mStrategy.Board().BoardEvents.Subscribe<&ISubStrategy::Hear>(event, *this);
    }
}

ISubStrategy::~ISubStrategy() {
    // Rules are destroyed while the board lives on, for example when the test id changes, and an
    // event must not reach one that is gone.
    mStrategy.Board().BoardEvents.UnsubscribeByTarget(this);
}

void ISubStrategy::Hear(int pEventId, const Value& pParam, const Value&) {
    OnBoardEvent(pEventId, pParam);
}

void ISubStrategy::OnAdjustLevel(const DDALevel& pLevel, int) {
    // This can only switch a rule off, so NewSimpleStrategy::AdjustLevel has to set the flag
    // before the call.
    IsEnable = IsEnable && !ExceedsPassRate(pLevel);
}

bool ISubStrategy::ExceedsPassRate(const DDALevel& pLevel) const {
    // The limit holds only while super rainbows are active, and a pass rate equal to it does not
    // exceed it. MULTIPLIER brings the limit to the scale of PassRate.
    return mStrategy.CheckIsSuperRainbow() &&
           pLevel.PassRate > std::lrint(Config.PassRateLimit * static_cast<float>(Vector4Int::MULTIPLIER));
}

bool ISubStrategy::IsRunning() const {
    const Eliminate::EcsEnv& env = mStrategy.Board().Env;
    return IsEnable && !env.FollowsRecord() && env.LogicApi->GetLevelState() == Eliminate::LevelState::Running;
}

// With 25 initial moves, move 26 is outside unless IsEnableAfterAddStep is set, even when
// StepRange contains it.
bool ISubStrategy::IsInStepWindow(const LevelPlayData& pData) const {
    return (Config.IsEnableAfterAddStep || pData.UseStepCount <= pData.InitialStepCount) &&
           Config.StepRange.Contains(pData.UseStepCount);
}

const SubStrategyConfig::AdjustData* ISubStrategy::FindData(int pCount) const {
    // The table depends on whether super rainbows are active at the time of the lookup. A count
    // that fits no range gives null, and the rule then sets nothing.
    return FindRange(Config.GetAdjustDatas(mStrategy.CheckIsSuperRainbow()), pCount);
}

std::optional<Vector4Int> ISubStrategy::FindRatio(int pCount) const {
    const auto* data = FindData(pCount);
    return data ? std::optional(data->Ratio) : std::nullopt;
}

namespace {

/// Adjusts by how many special pieces the board has.
struct TotalPropCount : ISubStrategy {
    TotalPropCount(const SubStrategyConfig& pConfig, NewSimpleStrategy& pStrategy)
        : ISubStrategy(pConfig, pStrategy, {}) {}
    std::optional<Vector4Int> TryAdjustAfterStep(LevelPlayData& pData, StepData& pStep) override {
        return IsEnable && IsInStepWindow(pData) ? FindRatio(static_cast<int>(pStep.RemainProps.size())) : std::nullopt;
    }
};

/// Adjusts by how many the move has made so far; acts as each of them appears.
struct GenPropCount : ISubStrategy {
    GenPropCount(const SubStrategyConfig& pConfig, NewSimpleStrategy& pStrategy)
        : ISubStrategy(pConfig, pStrategy, {EliminateEvent::Eli_GenPropByMatch}) {}
    void Reset() override {
        ISubStrategy::Reset();
        mIsInStepWindow = true;
        mCount = 0;
    }
    void OnNewStepBegin() override { mCount = 0; }
    // Gives no ratio, so the rules after it are asked as well. It only notes for later events
    // whether the move count lies in the window.
    std::optional<Vector4Int> TryAdjustAfterStep(LevelPlayData& pData, StepData&) override {
        mIsInStepWindow = IsInStepWindow(pData);
        return std::nullopt;
    }
    void OnBoardEvent(int, const Value&) override {
        // Counted before the checks, so the number is right even if the rule may not act yet. The
        // second piece looks up 2, the third 3, and a count without a range leaves the ratio
        // alone.
        ++mCount;
        const auto ratio = IsRunning() && mIsInStepWindow ? FindRatio(mCount) : std::nullopt;
        if (ratio) {
            mStrategy.SetDDARatio(*this, *ratio);
        }
    }
    int mCount = 0;
    bool mIsInStepWindow = true;
};

/// Adjusts by how many moves have made none, when the last one has brought nothing for the goals either.
struct NoGoalCollectAndNoGenProp : ISubStrategy {
    NoGoalCollectAndNoGenProp(const SubStrategyConfig& pConfig, NewSimpleStrategy& pStrategy)
        : ISubStrategy(pConfig, pStrategy, {EliminateEvent::Eli_GenPropByMatch, EliminateEvent::Eli_GoalCollect}) {}
    void Reset() override {
        ISubStrategy::Reset();
        mIsFirst = true;
        mHasProp = mHasGoal = mIsNoGoal = false;
        mMovesWithoutProp = 0;
    }
    void OnBoardEvent(int pEventId, const Value&) override {
        (pEventId == EliminateEvent::Eli_GoalCollect ? mHasGoal : mHasProp) = true;
    }
    // Turns the flags that events have set since the last call into results and clears them for
    // the next move. The first call after Reset only clears them.
    void OnNewStepBegin() override {
        if (!mIsFirst) {
            mMovesWithoutProp = mHasProp ? 0 : mMovesWithoutProp + 1;
            mIsNoGoal = !mHasGoal;
        }
        mIsFirst = mHasProp = mHasGoal = false;
    }
    std::optional<Vector4Int> TryAdjustAfterStep(LevelPlayData&, StepData&) override {
        // A move that brings something for a goal holds the ratio back but does not restart the
        // count. If two moves make no piece and only the first helps a goal, nothing is given
        // after the first, and 2 is looked up after the second.
        return IsEnable && mIsNoGoal ? FindRatio(mMovesWithoutProp) : std::nullopt;
    }
    bool mIsFirst = true, mHasProp = false, mHasGoal = false, mIsNoGoal = false;
    int mMovesWithoutProp = 0;
};

/// Towards the end, by how many moves the player will have left.
struct PredictCompleteRemainStep : ISubStrategy {
    PredictCompleteRemainStep(const SubStrategyConfig& pConfig, NewSimpleStrategy& pStrategy)
        : ISubStrategy(pConfig, pStrategy, {}) {}
    std::optional<Vector4Int> TryAdjustAfterStep(LevelPlayData& pData, StepData& pStep) override {
        // The moves really left decide whether the rule applies, while the lookup takes those left
        // at the predicted finish. With 25 initial moves, 20 used and 23 predicted, remaining is 5
        // and 2 is looked up; with 28 predicted it is -3.
        const int remaining = pData.InitialStepCount - pData.UseStepCount;
        return IsEnable && remaining >= Config.MinRemainStepCount && remaining <= Config.MaxRemainStepCount
                   ? FindRatio(pData.InitialStepCount - pStep.PredictStepCount)
                   : std::nullopt;
    }
};

/// A ratio for each of the moves after the pieces of boosters or a win streak are there, by how many those are.
struct BoosterAndWinStreakReward : ISubStrategy {
    BoosterAndWinStreakReward(const SubStrategyConfig& pConfig, NewSimpleStrategy& pStrategy)
        : ISubStrategy(pConfig, pStrategy, {}) {}
    void OnAdjustLevel(const DDALevel& pLevel, int) override {
        // AdjustLevel fills in both counts before this call, but the pieces reach the board later,
        // which is why TryAdjustAfterStep waits for IsGiveRewardCompleted.
        const int props = mStrategy.BoosterRewardPropCount + mStrategy.WinStreakRewardPropCount;
        if (props > 0 && Config.GetAdjustDatas(mStrategy.CheckIsSuperRainbow()).empty()) {
            DDALog::Error("SubStrategy_BoosterAndWinStreakReward OnAdjustLevel error! AdjustDatas为空");
        }
        const auto* data = props > 0 && !ExceedsPassRate(pLevel) ? FindData(props) : nullptr;
        IsEnable = data && !data->RatioList.empty();
        if (data && !IsEnable) {
            DDALog::Debug("SubStrategy_BoosterAndWinStreakReward RatioList为空, PropCount:{0}", props);
        }
        // This is a view into the settings and not a copy, so the list has to stay unchanged
        // during the level. The empty view drops what an earlier level left.
        mRatios = IsEnable ? std::span(data->RatioList) : std::span<const Vector4Int>();
    }
    std::optional<Vector4Int> TryAdjustAfterStep(LevelPlayData&, StepData&) override {
        if (!IsEnable || !mStrategy.IsGiveRewardCompleted || mRatios.empty()) {
            return std::nullopt;
        }
        // A ratio is used up once it is given: a list of three covers three moves, and then later
        // rules get their turn. A move that an earlier rule has taken uses up none.
        const Vector4Int ratio = mRatios.front();
        mRatios = mRatios.subspan(1);
        return ratio;
    }
    std::span<const Vector4Int> mRatios;
};

/// Adjusts for super rainbows: when one was made or lies there, when one lies beside another special piece, when one
/// goes off.
struct SuperRainbow : ISubStrategy {
    // Each kind listens to one event. MakeSubStrategy sends three kinds here, so the last branch
    // is for AdjacentSuperRainbowAndProp.
    SuperRainbow(const SubStrategyConfig& pConfig, NewSimpleStrategy& pStrategy)
        : ISubStrategy(
              pConfig, pStrategy,
              {pConfig.SubStrategyType == ESubStrategy::GenSuperRainbow       ? EliminateEvent::Eli_GenPropByMatch
               : pConfig.SubStrategyType == ESubStrategy::TriggerSuperRainbow ? EliminateEvent::Eli_TriggerRainbow
                                                                              : EliminateEvent::Eli_Board_Stable}) {}
    bool MayAct() const { return IsRunning() && Config.Data && mStrategy.CheckIsSuperRainbow(); }
    void OnBoardEvent(int pEventId, const Value& pParam) override {
        if (!MayAct()) {
            return;
        }
        // The parameter is read only for a piece just made. A stable board has to be searched, and
        // the trigger event is enough by itself.
        const bool isMeant = pEventId == EliminateEvent::Eli_GenPropByMatch ? pParam.As<CellType>() == CellType::Rainbow
                             : pEventId == EliminateEvent::Eli_Board_Stable ? HasRainbow(true)
                                                                            : true;
        if (isMeant) {
            mStrategy.SetDDARatio(*this, *Config.Data);
        }
    }
    // The next Adjust drops what an event has set, so this sets the ratio again while a rainbow
    // still lies on the board. The other two kinds act on events alone.
    std::optional<Vector4Int> TryAdjustAfterStep(LevelPlayData&, StepData&) override {
        return Config.SubStrategyType == ESubStrategy::GenSuperRainbow && MayAct() && HasRainbow(false)
                   ? std::optional<Vector4Int>(*Config.Data)
                   : std::nullopt;
    }
    // Without pWithPropBeside a showing rainbow is enough. With it, one of the four neighbours has
    // to show a special piece as well; diagonals do not count, and a missing neighbour is passed
    // over.
    bool HasRainbow(bool pWithPropBeside) const {
        LogicApi& logic = *mStrategy.Board().Env.LogicApi;
        bool found = false;
        logic.EachGrid([&](const Eliminate::Entity& pGrid) {
            if (pGrid.Is<Eliminate::IsShowing>() && LogicApi::MidType(pGrid) == CellType::Rainbow) {
                found = !pWithPropBeside;
                for (const auto step : Eliminate::GridPosition::FourNeighbours) {
                    const auto* beside = logic.GetGrid(pGrid.Get<Eliminate::GridPos>().Value + step);
                    found |= beside && beside->Is<Eliminate::IsShowing>() && LogicApi::CheckHasProp(*beside);
                }
            }
            return found;
        });
        return found;
    }
};

}  // namespace

// Gives null for a type without a case, and OnTestIdChanged leaves that setting out of its list.
// As the switch has no default, compilers that warn of unhandled enumerators will point out a new
// type.
std::unique_ptr<ISubStrategy> MakeSubStrategy(const SubStrategyConfig& pConfig, NewSimpleStrategy& pStrategy) {
    switch (pConfig.SubStrategyType) {
        case ESubStrategy::TotalPropCount: return std::make_unique<TotalPropCount>(pConfig, pStrategy);
        case ESubStrategy::GenPropCount: return std::make_unique<GenPropCount>(pConfig, pStrategy);
        case ESubStrategy::NoGoalCollectAndNoGenProp:
            return std::make_unique<NoGoalCollectAndNoGenProp>(pConfig, pStrategy);
        case ESubStrategy::PredictCompleteRemainStep:
            return std::make_unique<PredictCompleteRemainStep>(pConfig, pStrategy);
        case ESubStrategy::BoosterAndWinStreakReward:
            return std::make_unique<BoosterAndWinStreakReward>(pConfig, pStrategy);
        case ESubStrategy::DT:
        case ESubStrategy::Bootstrap: return MakeModelStrategy(pConfig, pStrategy);
        case ESubStrategy::GenSuperRainbow:
        case ESubStrategy::AdjacentSuperRainbowAndProp:
        case ESubStrategy::TriggerSuperRainbow: return std::make_unique<SuperRainbow>(pConfig, pStrategy);
    }
    DDALog::Error("NewSimpleStrategy InitConfig error: subStrategyType {0} is invalid 尚未实现",
                  static_cast<int>(pConfig.SubStrategyType));
    return nullptr;
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
