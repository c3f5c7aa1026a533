#include "board/rules/PropApi.h"
#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitDivingHelmet(Hit& pHit) {
    if (!pHit.Env.Context.Has<DivingHelmetCtrl>()) {
        return false;  // no goal of the level
    }
    DivingHelmetCtrl& all = pHit.Env.Context.Get<DivingHelmetCtrl>();
    const bool isClearing = pHit.Data.Reason == EliminateReason::DivingHelmet;
    if ((!isClearing && all.RemainCount <= 0) || !pHit.Accept()) {
        return false;
    }
    pHit.EliminateFrame = pHit.Ticks(pHit.Cfg.Cells.DivingHelmetCfg.EliminatingTime);
    if (isClearing) {
        return pHit.Leave(pHit.DestroyTicks());
    }
    pHit.Logic.TryCollectGoal(pHit.Cell);
    pHit.ShowHp();
    if (--all.RemainCount > 0) {
        return false;
    }
    // All before any: a fly that is sent away must not choose the next.
    std::vector<Entity*> helmets;
    for (const EntityRef ref : all.Children) {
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

}  // namespace

constinit const KindRules kDivingHelmetRules = {.Hit = HitDivingHelmet};

}  // namespace Tolvar::Eliminate
