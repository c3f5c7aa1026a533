#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitCrab(Hit& pHit) {
    if (pHit.Cell.Get<Hp>().Value <= 0 || !pHit.Accept()) {
        return false;
    }
    Entity* all = pHit.Env.Context.EntityOf<CrabCtrl>();  // where crabs are a goal
    if (all && pHit.Cell.Is<IsHasCrab>()) {
        --pHit.Cell.Get<Hp>().Value;
        all->Get<CrabCtrl>().NeedMove = true;
        pHit.Cell.Set<IsNeedMove>(true);
        pHit.AddToFootclothFilter();
        return false;
    }
    if (!pHit.Damage()) {
        return false;
    }
    if (all) {
        std::erase(all->Get<CrabCtrl>().Children, pHit.Place());
    }
    return pHit.Leave(pHit.DestroyTicks());
}

}  // namespace

constinit const KindRules kCrabRules = {.Hit = HitCrab, .KnowsConversion = false};

}  // namespace Tolvar::Eliminate
