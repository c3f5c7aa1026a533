#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitCamera(Hit& pHit) {
    if (pHit.HitEndless(pHit.Cfg.Cells.CameraCfg.EliminatingTime)) {
        pHit.ShowHp();
        pHit.Vibrate();
    }
    return false;
}

}  // namespace

constinit const KindRules kCameraRules = {.Hit = HitCamera, .KnowsConversion = false, .CanLeave = false};

}  // namespace Tolvar::Eliminate
