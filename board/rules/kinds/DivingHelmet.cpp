/*
 * Counts hits on helmets against one counter for the whole board and takes no hit points for them.
 * The hit that brings the counter to zero sends a second hit, with a reason of its own, to the
 * registered helmets that can still be found, and that one removes them. The counter has to be
 * prepared before the cells are set up, since they enter themselves in its list.
 */
#include "board/rules/PropApi.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"
#include "framework/logging/HLog.h"

namespace Tolvar::Eliminate {
namespace {

bool HitDivingHelmet(Hit& pHit) {
    auto* all = pHit.Env.Context.TryGet<DivingHelmetCtrl>();  // null when they are no goal
    const bool isClearing = pHit.Data.Reason == EliminateReason::DivingHelmet;
    // A clearing hit has to pass at a count of zero, for that is when it is sent. Accept stands
    // last because it records the hit, which must not happen for one that is turned down here.
    if (!all || (!isClearing && all->RemainCount <= 0) || !pHit.Accept()) {
        return false;
    }
    pHit.EliminateFrame = pHit.Ticks(pHit.Cfg.Cells.DivingHelmetCfg.EliminatingTime);
    if (isClearing) {
        return pHit.Leave(pHit.DestroyTicks());
    }
    pHit.Logic.TryCollectGoal(pHit.Cell);
    pHit.ShowHp();
    // With a goal of 3, the first two hits stop here with 2 and 1 left; the third goes on to
    // clear.
    if (--all->RemainCount > 0) {
        return false;
    }
    // All before any: a fly that is sent away must not choose the next.
    std::vector<Entity*> helmets;
    for (const EntityRef ref : all->Children) {
        if (Entity* helmet = pHit.Env.Context.Find(ref)) {
            helmet->Set<IsSelectedByFly>(false);
            helmets.push_back(helmet);
        }
    }
    for (Entity* helmet : helmets) {
        const GridPosition place = helmet->Get<GridPos>().Value;
        Entity* grid = pHit.Logic.GetGrid(place);
        if (grid && LogicApi::CheckGridHasAttackByFly(*grid)) {
            pHit.Env.PropApi->UnlockBeAttackByFly(*grid);
        }
        pHit.Env.PropApi->ChangeFlyTarget(*helmet);
        pHit.HitLater(place, EliminateReason::DivingHelmet, EliType::DivingHelmet, 0);
    }
    return false;
}

void PrepareDivingHelmets(EcsEnv& pEnv, const LevelData& pLevel) {
    if (const auto count = CountOf(pLevel, GoalOf(pEnv, CellType::DivingHelmet, 0))) {
        pEnv.Context.Replace<DivingHelmetCtrl>({.RemainCount = *count});
    }
}

void SetUpDivingHelmet(EcsEnv& pEnv, Entity& pCell) {
    if (auto* all = pEnv.Context.TryGet<DivingHelmetCtrl>()) {
        all->Children.push_back(pCell);
    } else {
        ZelFramework::HLog::Error("TryAdd2DivingHelmetCtrl error! divingHelmetCtrlEntity is null.");
    }
}

}  // namespace

constinit const KindRules DivingHelmetRules = {.Hit = HitDivingHelmet,
                                               .Prepare = PrepareDivingHelmets,
                                               .SetUp = SetUpDivingHelmet,
                                               .IsEndless = true,
                                               .GoalScore = &GoalLayerCalculateConfig::DivingHelmetScore};

}  // namespace Tolvar::Eliminate
