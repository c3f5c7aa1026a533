#include "board/rules/PropApi.h"
#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

/// It throws birds and goes when they have.
bool HitNest(Hit& pHit) {
    Entity& whole = pHit.Whole();
    const NestConfig& cfg = pHit.Cfg.Cells.NestCfg;
    if (whole.Get<Hp>().Value != 0 && pHit.HitWhole(whole, cfg)) {
        const BigCellSize& size = whole.Get<BigCellSize>();
        ThrowCellData data = pHit.Throw(whole, cfg.Throw, ThrowingTargetSelector::Nest);
        data.CellParams = LogicApi::PackageParams(size.Value2, size.Value1);
        data.IsDelayDestroySrcCell = true;
        pHit.Env.PropApi->StartThrowing(data);
        pHit.Logic.OnCellDestroy(whole, true);
    }
    return false;
}

}  // namespace

constinit const KindRules kNestRules = {.Hit = HitNest, .KnowsConversion = false, .CanLeave = false};

}  // namespace Tolvar::Eliminate
