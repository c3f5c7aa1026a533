/*
 * Adds up a competition score from board events and, when the view is enabled, shows what was
 * earned. Links and double rainbows arrive as events and meet in Earn, where gains that follow
 * each other closely share one counter on the board. Moves left at the end come in through
 * TryCollectInBonusTime, and each gets a view of its own. TotalScore grows whether or not anything
 * is shown.
 */
#include "level/FivePersonCompetitionController.h"

#include "board/model/BoardEvents.h"
#include "board/model/RunningLevel.h"
#include "board/rules/LogicApi.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/EliminatePool.h"

using ZelFramework::EliminateEvent;

namespace Tolvar {

using namespace Eliminate;

FivePersonCompetitionController::FivePersonCompetitionController(const FivePersonCompetitionItemViewConfig& pConfig,
                                                                 BoardView& pBoard)
    : mConfig(pConfig), mPool(pBoard.GetPool()) {
    // The events call back into this object until the destructor unsubscribes it. The
    // configuration and the pool are held by reference, so both have to outlive it.
    auto& events = *RunningLevel::Get().EventSvc;
    events.Subscribe<&FivePersonCompetitionController::Handle_OnRainbowLinkBegin>(
        EliminateEvent::Eli_OnRainbowLinkBegin, *this);
    events.Subscribe<&FivePersonCompetitionController::Handle_OnRainbow2Trigger>(EliminateEvent::Eli_OnRainbow2Trigger,
                                                                                 *this);
}

FivePersonCompetitionController::~FivePersonCompetitionController() {
    RunningLevel::Get().EventSvc->UnsubscribeByTarget(this);
}

void FivePersonCompetitionController::TryCollectInBonusTime(GridPosition pPlace) {
    TotalScore += BONUS_TIME_STEP_SCORE;
    if (IsEnableFivePersonCompetitionView) {
        mPool.Spawn<ActivityItemView>(EliPoolEnum::FivePersonCompetitionItemView)
            .Play(mConfig.StepAnimCfg, BONUS_TIME_STEP_SCORE,
                  mPool.Env.LogicApi->TransformGPos2HVec3(pPlace).ConvertViewVector3(), 0);
    }
}

void FivePersonCompetitionController::Handle_OnRainbowLinkBegin(int, const Value& pPlace, const Value&) {
    Earn(1, 0, pPlace.As<GridPosition>());
}

void FivePersonCompetitionController::Handle_OnRainbow2Trigger(int, const Value& pPlace, const Value& pIsSuper) {
    const int grids = mPool.Env.LogicApi->GetValidGridCount();
    // A missing flag counts as not super. On a board of 60 valid cells two rainbows earn 60, or
    // 120 when super.
    Earn(pIsSuper.Or(false) ? 2 * grids : grids, mConfig.Rainbow2AnimTime, pPlace.As<GridPosition>());
}

void FivePersonCompetitionController::Earn(int pCount, float pSeconds, GridPosition pPlace) {
    TotalScore += pCount;
    if (!IsEnableFivePersonCompetitionView) {
        return;
    }
    // A running counter is reused and stays where it began, so pPlace matters just for the first
    // gain of a series. The pointer may lead to a counter that has finished, hence the question
    // whether it still counts.
    if (!mCounter || !mCounter->IsCounting()) {
        const EcsEnv& env = mPool.Env;
        glm::vec3 place = env.LogicApi->TransformGPos2HVec3(pPlace).ConvertViewVector3();
        // True from nine columns on, such as 0 to 8. A counter in an outermost column is then
        // shifted by a share of the cell size: with a LeftAdjustX of 0.5 and a size of 1, the left
        // one moves by +0.5.
        if (env.MaxValidCol - env.MinValidCol > 7) {
            const float size = env.RuntimeEliLogicCfg->EliSize.RawFloat();
            place.x += pPlace.Column == env.MinValidCol   ? mConfig.LeftAdjustX * size
                       : pPlace.Column == env.MaxValidCol ? -mConfig.RightAdjustX * size
                                                          : 0;
        }
        mCounter = &mPool.Spawn<ActivityCounterView>(EliPoolEnum::FivePersonCompetitionSingleItemView);
        mCounter->Begin(mConfig, place);
    }
    mCounter->Add(pCount, pSeconds);
}

}  // namespace Tolvar
