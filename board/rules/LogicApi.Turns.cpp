/*
 * Leads a turn from the move that starts it to the rest that ends it. UseStep raises the turn
 * number and spends a move, tags record what the move's effects still touch, CheckTurnCompleted
 * tells whether they are over, and OnTurnCompleted closes the turn. Kinds of obstacles join in at
 * these stages through KindRules. The recorder control must have been set up before any recorder
 * is asked for.
 */
#include "board/rules/LogicApi.h"
#include "board/model/BoardEvents.h"
#include "board/rules/EventApi.h"
#include "board/rules/MultiBoardApi.h"
#include "board/rules/PropPair.h"
#include "board/rules/kinds/KindRules.h"
#include "ids/GlobalEvent.h"

#include <algorithm>

using ZelFramework::AutoTestEvent;
using ZelFramework::EliminateEvent;
using ZelFramework::GlobalEvent;

namespace Tolvar::Eliminate {

void LogicApi::SetLevelState(LevelState pState) {
    // Setting the same state again changes nothing, so the wait for input is not restarted.
    if (pState == GetLevelState()) {
        return;
    }
    if (pState == LevelState::Success && mEnv.Game.Autoplay.PlaysOnAfterSuccess) {
        // The level state stays as it was, and only the event tells of the success.
        mEnv.Game.Publish(AutoTestEvent::OnGoalsAllCompleted);
        return;
    }
    constexpr int StillTicks = 8;  // for the eye to settle
    // While a level waits for its tutorial, the board takes touches already, and goes on with that.
    const bool isNew = pState == LevelState::Running && !mEnv.Context.Get<GuideMgr>().IsWaited;
    mEnv.Context.EntityOf<LevelStateMgr>()->Replace<LevelStateMgr>(
        {.State = pState, .TicksToInput = isNew ? StillTicks : 0});
}

// ---- Moves

void LogicApi::UseStep(int pInputEffect) {
    // The turn number rises even when no moves are left. OnTurnCompleted later copies it to
    // EndedTurnNum.
    ++GetBoard().TurnNum;
    auto& steps = mEnv.Context.Get<StepMgr>();
    if (steps.CurStep >= 1) {
        --steps.CurStep;
        ++steps.UseStep;
    } else {
        steps.CurStep = 0;
    }
    mEnv.MultiBoardApi->State.CurStepCompleteCurGoals = false;
    KindRules::Each(&KindRules::OnMoveUsed, mEnv);
    mEnv.ViewApi->RefreshStep(steps.CurStep, false);
    mEnv.EventApi->Publish(EliminateEvent::Eli_Step_Use, pInputEffect);
    mEnv.EventApi->PublishGlobal(GlobalEvent::Global_AfterUseStep);
}

void LogicApi::AddStep(int pCount, bool pPlayAnim) {
    auto& steps = mEnv.Context.Get<StepMgr>();
    // Never below 0: 2 moves with a pCount of -5 leave 0, while the record below notes 5.
    steps.CurStep = std::max(0, steps.CurStep + pCount);
    if (pCount > 0) {
        KindRules::Each(&KindRules::OnMovesAdded, mEnv);
    }
    mEnv.ViewApi->RefreshStep(steps.CurStep, pPlayAnim && pCount > 0);
    // The record tells moves that were taken away by the second place.
    if (pCount > 0) {
        mEnv.RecordData(RecordableOperationDataType::AddStep, {pCount, 0});
    } else if (pCount < 0) {
        mEnv.RecordData(RecordableOperationDataType::AddStep, {0, 0}, {-pCount, 0});
    }
}

int LogicApi::Prop2InputEffectType(CellType pProp) {
    return CheckIsProp(pProp) ? static_cast<int>(pProp) + 100 : 0;
}

int LogicApi::Prop2InputEffectType(CellType pFirst, CellType pSecond) {
    const PropPair* pair = PropPair::Find(pFirst, pSecond);
    // A pair without a code of its own gets the highest of its single codes, and at least
    // Eliminate, so two normal pieces give 101. The plus turns the enum value into an int, as
    // std::max needs one type in its list.
    return pair ? pair->InputEffect
                : std::max({Prop2InputEffectType(pFirst), Prop2InputEffectType(pSecond), +InputEffectType::Eliminate});
}

int LogicApi::Prop2InputEffectType(const Entity* pFirst, const Entity* pSecond) {
    const auto kind = [](const Entity* pGrid) { return pGrid ? MidType(*pGrid) : CellType::Normal; };
    return Prop2InputEffectType(kind(pFirst), kind(pSecond));
}

// ---- What a move has started

OpEffectRecorder* LogicApi::GetOpEffectRecorder(int pStep) {
    return mEnv.Context.Get<OpEffectRecorderCtrl>().Recorders.Find(pStep);
}

void LogicApi::CreateOpEffectRecorder(int pStep) {
    auto& ctrl = mEnv.Context.Get<OpEffectRecorderCtrl>();
    // A recorder that exists for this step is kept, but the frame count starts again and the turn
    // counts as unfinished.
    ctrl.Recorders.TryAdd(pStep, {pStep, {}});
    ctrl.IsUseStep = true;
    ctrl.CurFrame = 0;
}

void LogicApi::AddOpEffectTag(Entity& pEntity, int pStep, int pIndex, EliType pType, int pValidFrame) {
    if (!GetOpEffectRecorder(pStep)) {
        CreateOpEffectRecorder(pStep);
    }
    const OpEffectTag tag{pIndex, pType, pValidFrame, pStep};
    // Within the same step the entity is already in the recorder's list, so only its tag is
    // overwritten. A tag of another step is taken off first, which keeps the entity in one list.
    if (auto* old = pEntity.TryGet<OpEffectTag>(); old && old->Recorder == pStep) {
        *old = tag;
        return;
    }
    TryRemoveOpEffectTag(pEntity);
    pEntity.Add<OpEffectTag>(tag);
    GetOpEffectRecorder(pStep)->OpEffectTags.push_back(pEntity);
}

void LogicApi::TryRemoveOpEffectTag(Entity& pEntity) {
    if (const auto* tag = pEntity.TryGet<OpEffectTag>()) {
        // The recorder may be gone already; the tag is removed all the same.
        if (OpEffectRecorder* recorder = GetOpEffectRecorder(tag->Recorder)) {
            std::erase(recorder->OpEffectTags, EntityRef(pEntity));
        }
        pEntity.Remove<OpEffectTag>();
    }
}

bool LogicApi::CheckTurnCompleted() {
    return mEnv.Settings->Logic.TurnSwitchType == ETurnSwitchType::BoardStable ? CheckBoardIsStable()
                                                                               : CheckOpEffectCompleted();
}

void LogicApi::OnTurnCompleted() {
    KindRules::Each(&KindRules::OnRest, mEnv);
    if (Board& board = GetBoard(); board.IsInTurn()) {
        // Set before the hooks, so they find the turn closed. Two moves used before one rest end
        // together: 5 becomes 7, and OnTurnEnd runs once.
        board.EndedTurnNum = board.TurnNum;
        KindRules::Each(&KindRules::OnTurnEnd, mEnv);
    }
}

}  // namespace Tolvar::Eliminate
