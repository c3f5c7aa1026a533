/*
 * Decides whether the board accepts input, hands requested operations to the logic, and sets off a
 * double-clicked special piece. ProcessOperation and UseMagic only place a ToLogicInput component
 * on the board entity, while DoubleClick itself spends the step and starts the elimination.
 * PublishAllowInput compares the present answer with the one kept in State, so each change is
 * handled once.
 */
#include "board/rules/InputApi.h"

#include "board/model/BoardEvents.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MultiBoardApi.h"
#include "board/rules/RewardApi.h"
#include "engine/core/Clock.h"
#include "framework/logging/HLog.h"

#include <algorithm>

namespace Tolvar::Eliminate {

// ---- Whether the player may act

bool InputApi::AllowInputFrameLoop() const {
    LogicContext& context = mEnv.Context;
    if (State.IsLocked || !context.Has<LevelStateMgr>()) {
        return false;
    }
    const auto& level = context.Get<LevelStateMgr>();
    // A waiting guide opens the board even when the level is not Running, but the conditions below
    // still have to hold.
    const bool isOpen = level.State == LevelState::Running || context.Get<GuideMgr>().IsWaited;
    return isOpen && level.TicksToInput == 0 && !mEnv.LogicApi->CheckBoardIsShuffling() &&
           !mEnv.LogicApi->CheckIsMagicUsing() && !mEnv.MultiBoardApi->CheckMultiBoardMoving() &&
           !mEnv.RewardApi->CheckIsGivingReward() &&
           (!mEnv.LogicApi->CheckGoalIsAllCompleted() || mEnv.Game.Autoplay.PlaysOnAfterSuccess);
}

void InputApi::PublishAllowInput() {
    const bool isAllowed = AllowInputFrameLoop();
    // The exchange stores the new answer while comparing it with the old one, so repeated calls
    // with the same answer end here. A change to yes is stored and logged but publishes no event.
    if (isAllowed == std::exchange(State.WasAllowed, isAllowed)) {
        return;
    }
    ZelFramework::HLog::Debug("[LevelState] {0}, tick:{1}, levelState: {2}", isAllowed ? "可操作" : "锁操作",
                              Engine::Clock::Frame(),
                              mEnv.Context.Has<LevelStateMgr>() ? mEnv.LogicApi->GetLevelState() : LevelState::None);
    if (!isAllowed) {
        mEnv.HintApi->HintCancel();
        mEnv.Game.Publish(ZelFramework::EliminateEvent::Eli_DisableInputFrameLoop);
    }
}

void InputApi::LockOperation() {
    State.IsLocked = true;
    // Publishing at once drops a shown hint without waiting for the next call. UnlockOperation
    // only clears the flag, so its effect is noticed at the next PublishAllowInput.
    PublishAllowInput();
}

// ---- Operations

void InputApi::ProcessOperation(GridPosition pPosition, GridPosition pDirection) {
    const bool isSwap = pDirection != GridPosition::Zero;
    // A swap at (3,4) with direction (0,1) carries (3,4) and (3,5). For a double click the second
    // position stays Zero.
    mEnv.Context.EntityOf<Board>()->Replace<ToLogicInput>({isSwap ? LogicInputType::Swap : LogicInputType::DoubleClick,
                                                           pPosition,
                                                           isSwap ? pPosition + pDirection : GridPosition::Zero});
}

void InputApi::UseMagic(GridPosition pPosition) {
    mEnv.Context.EntityOf<Board>()->Replace<ToLogicInput>({LogicInputType::UseMagic, pPosition});
}

void InputApi::OnValidOperation(RecordableOperationDataType pType, GridPosition pPos1, GridPosition pPos2) {
    if (mEnv.IsMain) {
        const RecordableOperationDataItem item = {0, pType, pPos1, pPos2};
        mEnv.Game.Publish(ZelFramework::AutoTestEvent::OnValidOperation,
                          std::make_shared<RecordableOperationDataItem>(item));
    }
}

void InputApi::DoubleClick(GridPosition pPosition) {
    LogicApi& logic = *mEnv.LogicApi;
    Entity* grid = logic.GetGrid(pPosition);
    // The step check applies only while the view is enabled; without it, a piece goes off whatever
    // steps remain.
    if (!grid || !LogicApi::IsResting(*grid) || (mEnv.IsEnableView && !logic.CheckHasStep())) {
        return;
    }
    if (LogicApi::CheckHasProp(*grid)) {
        if (grid->CellIn<Top>() || CheckIsRainbow2(*grid)) {
            return;
        }
        OnValidOperation(RecordableOperationDataType::DoubleClick, pPosition, pPosition);
        // The step is spent first, so that the recorder and the tag below are both filed under the
        // number GetUseStep gives afterwards.
        logic.UseStep(LogicApi::Prop2InputEffectType(LogicApi::MidType(*grid)));
        logic.CreateOpEffectRecorder(logic.GetUseStep());
        mEnv.EliminateApi->EliminateGrid(*grid, {.Reason = EliminateReason::DoubleClick,
                                                 .EliType = EliType::Input,
                                                 .EliIndex = mEnv.EliminateApi->NextEliminateIndex()});
        // The Mid cell is dereferenced after EliminateGrid, so it must still be attached to the
        // grid at this point.
        logic.AddOpEffectTag(*grid->CellIn<Mid>(), logic.GetUseStep(), 0, EliType::Prop, -1);
        mEnv.HintApi->HintCancel();
    }
    // A resting grid without a special piece is recorded too, though nothing goes off and no step
    // is spent.
    mEnv.RecordData(RecordableOperationDataType::DoubleClick, pPosition);
}

bool InputApi::CheckIsRainbow2(const Entity& pGrid) {
    LogicApi& logic = *mEnv.LogicApi;
    const auto isOpen = [](const Entity* pOther, CellType pType) {
        return pOther && !pOther->CellIn<Top>() && LogicApi::MidType(*pOther) == pType;
    };
    const GridPosition place = pGrid.Get<GridPos>().Value;
    if (LogicApi::MidType(pGrid) != CellType::Rainbow ||
        std::ranges::none_of(GridPosition::FourNeighbours, [&](GridPosition pStep) {
            return isOpen(logic.GetGrid(place + pStep), CellType::Rainbow);
        })) {
        return false;
    }
    bool hasNormal = false;
    // hasNormal is assigned anew at each visited grid, so the result relies on the walk ending
    // once the visitor returns true.
    logic.EachGrid(
        [&](const Entity& pOther) { return hasNormal = pOther.Is<IsShowing>() && isOpen(&pOther, CellType::Normal); });
    return !hasNormal;
}

}  // namespace Tolvar::Eliminate
