#include "board/rules/PropApi.h"
#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitSandwich(Hit& pHit) {
    const SandwichConfig& cfg = pHit.Cfg.Cells.SandwichCfg;
    pHit.Count();
    pHit.ShowHit();
    const int hp = --pHit.Cell.Get<Hp>().Value;
    if (hp == 0) {
        return pHit.Leave(pHit.DestroyTicks(), cfg.DestroyAnimTime);
    }
    if (hp == 1) {
        pHit.Logic.OnSandwichThrowingBegin(pHit.Cell);
        pHit.Env.ViewApi->OnHpChanged(pHit.Cell, hp, -1);
        ThrowCellData data = pHit.Throw(pHit.Cell, cfg, ThrowingTargetSelector::Sandwich);
        data.IsDelayDestroySrcCell = true;
        pHit.Env.PropApi->StartThrowing(data);
        pHit.AddToFootclothFilter();
        pHit.Env.PropApi->ChangeFlyTarget(pHit.Cell);
    }
    return false;
}

}  // namespace

constinit const KindRules kSandwichRules = {.Hit = HitSandwich};

}  // namespace Tolvar::Eliminate
