/*
 * Flips tortoises and magicians in two stages. The hooks for moves and turns only set flags in
 * TortoiseCtrl or MagicDoveCtrl; TortoiseSystem and MagicDoveSystem later clear the flags and turn
 * the pieces through TurnAll. Without its control component a kind is never turned. Hits are
 * separate: a tortoise loses hit points and leaves at 0, while a magician goes through HitEndless.
 */
#include "board/rules/LogicSystems.h"
#include "board/rules/PropApi.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

/// Tortoises and magicians with doves open and close after each move: closed with two hit points, open with one.
namespace Tolvar::Eliminate {
namespace {

void SetClosed(EcsEnv& pEnv, Entity& pCell, bool pIsClosed) {
    pEnv.LogicApi->SetHp(pCell, pIsClosed ? 2 : 1);
    if (pIsClosed) {
        pEnv.PropApi->ChangeFlyTarget(pCell);
    }
}

/// All without a cover turn, or only open.
void TurnAll(EcsEnv& pEnv, CellType pType, bool pOnlyOpen) {
    pEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
        if (pGrid.Is<IsShowing>() && !pGrid.CellIn<Top>() && LogicApi::MidType(pGrid) == pType) {
            Entity& cell = *pGrid.CellIn<Mid>();
            // A flip takes 2 to 1 and 1 to 2. With pOnlyOpen those at 1 are passed over, so asking
            // twice does not close them again.
            const bool isClosed = cell.Get<Hp>().Value == 2;
            if (isClosed || !pOnlyOpen) {
                SetClosed(pEnv, cell, !isClosed);
            }
        }
    });
}

// ---- Tortoises

bool HitTortoise(Hit& pHit) {
    // Accept comes first, so a refused hit costs no hit point. A hit on a closed tortoise takes 2
    // to 1 and ends here; one on an open tortoise takes 1 to 0 and goes on.
    if (!pHit.Accept() || --pHit.Cell.Get<Hp>().Value != 0) {
        return false;
    }
    // Nothing falls in until its shell has opened.
    pHit.Logic.LockGrid(pHit.Grid(), GridLockReason::Default, pHit.Ticks(pHit.Cfg.Cells.TortoiseCfg.HitLockTime));
    return pHit.Leave(pHit.DestroyTicks());
}

// Overwrites the whole control, so a flip that was still pending is dropped. The turn number noted
// here keeps TurnTortoises from asking for a flip in the same turn, which would close them again.
void OpenAll(EcsEnv& pEnv) {
    if (auto* all = pEnv.Context.TryGet<TortoiseCtrl>()) {
        *all = {.OpenedInTurn = pEnv.LogicApi->GetBoard().TurnNum, .IsNeedOpenAll = true};
    }
}
/// Those that are left can be hit by the last move.
void OpenForLastMove(EcsEnv& pEnv) {
    if (pEnv.LogicApi->GetRemainStep() == 1) {
        OpenAll(pEnv);
    }
}

void TurnTortoises(EcsEnv& pEnv) {
    if (auto* all = pEnv.Context.TryGet<TortoiseCtrl>()) {
        // The |= keeps a request that has not been carried out yet. With one step left no flip is
        // asked for, so those opened for the last move stay open.
        all->IsNeedChangeState |=
            pEnv.LogicApi->GetRemainStep() != 1 && all->OpenedInTurn != pEnv.LogicApi->GetBoard().TurnNum;
    }
}

// ---- Magicians

bool HitMagicDove(Hit& pHit) {
    if (pHit.HitEndless(pHit.Cfg.Cells.MagicDoveCfg.EliminatingTime)) {
        pHit.Vibrate();
    }
    return false;
}

void TurnMagicDoves(EcsEnv& pEnv) {
    if (auto* all = pEnv.Context.TryGet<MagicDoveCtrl>()) {
        all->IsNeedChangeState = true;
    }
}

void CloseMagicDoves(EcsEnv& pEnv, int pGoalId) {
    if (pGoalId != LogicApi::MagicDoveGoal && pGoalId != LogicApi::MagicDoveGoal + 1) {
        return;
    }
    pEnv.LogicApi->EachShowingGrid([&](const Entity& pGrid) {
        Entity* mid = pGrid.CellIn<Mid>();
        if (mid && mid->Get<CellCfg>().Cfg->GoalId == pGoalId) {
            pEnv.LogicApi->CloseCell(*mid, 0);
            if (auto* all = pEnv.Context.TryGet<MagicDoveCtrl>()) {
                // From now on MagicDoveSystem flips no magician, whichever of the two goals was
                // done.
                all->IsGoalComplete = true;
            }
        }
    });
}

}  // namespace

void TortoiseSystem(EcsEnv& pEnv) {
    auto* all = pEnv.Context.TryGet<TortoiseCtrl>();
    // One branch runs at a time: if both flags are set, this run opens and the flip stays flagged
    // for the next one.
    if (all && std::exchange(all->IsNeedOpenAll, false)) {
        TurnAll(pEnv, CellType::Tortoise, true);
    } else if (all && std::exchange(all->IsNeedChangeState, false)) {
        TurnAll(pEnv, CellType::Tortoise, false);
    }
}

void MagicDoveSystem(EcsEnv& pEnv) {
    auto* all = pEnv.Context.TryGet<MagicDoveCtrl>();
    if (all && !all->IsGoalComplete && std::exchange(all->IsNeedChangeState, false)) {
        TurnAll(pEnv, CellType::MagicDove, false);
    }
}

constinit const KindRules TortoiseRules = {.Hit = HitTortoise,
                                           .KnowsConversion = false,
                                           .Prepare = PrepareForGoal<TortoiseCtrl, CellType::Tortoise, 1>,
                                           .GoalScore = &GoalLayerCalculateConfig::TortoiseScore,
                                           .OnMoveUsed = OpenForLastMove,
                                           .OnMovesAdded = OpenAll,
                                           .OnTurnEnd = TurnTortoises};
constinit const KindRules MagicDoveRules = {.Hit = HitMagicDove,
                                            .KnowsConversion = false,
                                            .CanLeave = false,
                                            .Prepare = PrepareForGoal<MagicDoveCtrl, CellType::MagicDove, 1>,
                                            .IsEndless = true,
                                            .GoalScore = &GoalLayerCalculateConfig::MagicDoveScore,
                                            .OnTurnEnd = TurnMagicDoves,
                                            .OnGoalDone = CloseMagicDoves,
                                            .Closes = true};

}  // namespace Tolvar::Eliminate
