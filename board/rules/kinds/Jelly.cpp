#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitJelly(Hit& pHit) {
    if (!pHit.Accept()) {
        return false;
    }
    const bool isByOctopus = pHit.Data.Reason == EliminateReason::Jelly;
    if (!pHit.Damage(isByOctopus)) {
        return false;
    }
    JellyCtrl& jelly = pHit.GroupOf<JellyCtrl>();
    std::erase(jelly.Children, pHit.Place());
    if (pHit.Cell.Is<IsHasOctopus>() && --jelly.OctopusCount == 0) {
        int delay = 0;
        for (const Entity* rest : pHit.RestOf<Top>(jelly.Children)) {
            delay += pHit.Ticks(pHit.Cfg.Cells.JellyCfg.EliminatingTime_Interval);
            pHit.HitLater(rest->Get<GridPos>().Value, EliminateReason::Jelly, EliType::Jelly, delay);
        }
    }
    if (isByOctopus) {
        pHit.Env.ViewApi->Env_Shake(ShakeType::Jelly);
    }
    return pHit.Leave(pHit.DestroyTicks());
}

}  // namespace

constinit const KindRules kJellyRules = {.Hit = HitJelly};

}  // namespace Tolvar::Eliminate
