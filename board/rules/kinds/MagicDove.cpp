/*
 * Lets doves be hit without end until their goal is done. HitMagicDove always returns false, so a
 * hit does not make the cell leave. The turn and goal hooks leave flags in MagicDoveCtrl, which
 * exists just where the level asks for this goal, hence their checks for it.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitMagicDove(Hit& pHit) {
    if (pHit.HitEndless(pHit.Cfg.Cells.MagicDoveCfg.EliminatingTime)) {
        pHit.Vibrate();
    }
    return false;
}

void PrepareMagicDoves(EcsEnv& pEnv, const LevelData& pLevel) {
    if (CountOf(pLevel, GoalOf(pEnv, CellType::MagicDove, 1))) {
        pEnv.Context.Replace<MagicDoveCtrl>();
    }
}

void TurnMagicDoves(EcsEnv& pEnv) {
    if (pEnv.Context.Has<MagicDoveCtrl>()) {
        pEnv.Context.Get<MagicDoveCtrl>().IsNeedChangeState = true;
    }
}

void CloseMagicDoves(EcsEnv& pEnv, int pGoalId) {
    // Doves have two goal ids next to each other. Finishing one closes just the cells whose table
    // row names that id, so the other goal can go on.
    if (pGoalId != LogicApi::MagicDoveGoal && pGoalId != LogicApi::MagicDoveGoal + 1) {
        return;
    }
    pEnv.LogicApi->EachShowingGrid([&](const Entity& pGrid) {
        Entity* mid = pGrid.CellIn<Mid>();
        if (mid && mid->Get<CellCfg>().Cfg->GoalId == pGoalId) {
            pEnv.LogicApi->CloseCell(*mid, 0);
            if (pEnv.Context.Has<MagicDoveCtrl>()) {
                pEnv.Context.Get<MagicDoveCtrl>().IsGoalComplete = true;
            }
        }
    });
}

}  // namespace

constinit const KindRules kMagicDoveRules = {.Hit = HitMagicDove,
                                             .KnowsConversion = false,
                                             .CanLeave = false,
                                             .Prepare = PrepareMagicDoves,
                                             .OnTurnEnd = TurnMagicDoves,
                                             .OnGoalDone = CloseMagicDoves};

}  // namespace Tolvar::Eliminate
