#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitMagicDove(Hit& pHit) {
    if (pHit.HitEndless(pHit.Cfg.Cells.MagicDoveCfg.EliminatingTime)) {
        pHit.Vibrate();
    }
    return false;
}

}  // namespace

constinit const KindRules kMagicDoveRules = {.Hit = HitMagicDove, .KnowsConversion = false, .CanLeave = false};

}  // namespace Tolvar::Eliminate
