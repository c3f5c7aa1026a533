#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitPlain(Hit& pHit, const BigCellRules& pRules) {
    Entity& whole = pHit.Whole();
    if (!pHit.HitWhole(whole, pRules)) {
        return false;
    }
    pHit.Logic.OnCellDestroy(whole, true);
    return pHit.Remove(whole, pHit.Ticks(pRules.DestroyCellTime));
}
bool HitDolphin(Hit& pHit) {
    return HitPlain(pHit, pHit.Cfg.Cells.DolphinCfg);
}
bool HitSharkCage(Hit& pHit) {
    return HitPlain(pHit, pHit.Cfg.Cells.SharkCageCfg);
}

}  // namespace

constinit const KindRules kDolphinRules = {.Hit = HitDolphin, .KnowsConversion = false};
constinit const KindRules kSharkCageRules = {.Hit = HitSharkCage, .KnowsConversion = false};

}  // namespace Tolvar::Eliminate
