#include "board/rules/kinds/Hit.h"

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

}  // namespace

constinit const KindRules kTortoiseRules = {.Hit = HitTortoise, .KnowsConversion = false};

}  // namespace Tolvar::Eliminate
