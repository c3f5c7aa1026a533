#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitTortoise(Hit& pHit) {
    if (!pHit.Accept() || --pHit.Cell.Get<Hp>().Value != 0) {
        return false;
    }
    // Nothing falls in until its shell has opened.
    pHit.Logic.LockGrid(pHit.Grid(), GridLockReason::Default, pHit.Ticks(pHit.Cfg.Cells.TortoiseCfg.HitLockTime));
    return pHit.Leave(pHit.DestroyTicks());
}

void PrepareTortoises(EcsEnv& pEnv, const LevelData& pLevel) {
    if (CountOf(pLevel, GoalOf(pEnv, CellType::Tortoise, 1))) {
        pEnv.Context.Replace<TortoiseCtrl>();
    }
}

void OpenAll(EcsEnv& pEnv) {
    if (pEnv.Context.Has<TortoiseCtrl>()) {
        pEnv.Context.Get<TortoiseCtrl>() = {.OpenedInTurn = pEnv.LogicApi->GetBoard().TurnNum, .IsNeedOpenAll = true};
    }
}
/// Those that are left can be hit by the last move.
void OpenForLastMove(EcsEnv& pEnv) {
    if (pEnv.LogicApi->GetRemainStep() == 1) {
        OpenAll(pEnv);
    }
}

void TurnTortoises(EcsEnv& pEnv) {
    if (pEnv.Context.Has<TortoiseCtrl>()) {
        auto& all = pEnv.Context.Get<TortoiseCtrl>();
        all.IsNeedChangeState |=
            pEnv.LogicApi->GetRemainStep() != 1 && all.OpenedInTurn != pEnv.LogicApi->GetBoard().TurnNum;
    }
}

}  // namespace

constinit const KindRules kTortoiseRules = {.Hit = HitTortoise,
                                            .KnowsConversion = false,
                                            .Prepare = PrepareTortoises,
                                            .OnMoveUsed = OpenForLastMove,
                                            .OnMovesAdded = OpenAll,
                                            .OnTurnEnd = TurnTortoises};

}  // namespace Tolvar::Eliminate
