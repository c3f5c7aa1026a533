#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitWoodboxColorful(Hit& pHit) {
    const bool isOther =
        pHit.Data.Reason == EliminateReason::ColorRound && pHit.Data.Color != pHit.Cell.Get<CellColor>().Value;
    return !isOther && HitBox(pHit);
}

}  // namespace

constinit const KindRules kWoodboxRules = {.Hit = HitBox};
constinit const KindRules kWoodboxColorfulRules = {.Hit = HitWoodboxColorful};
constinit const KindRules kCocoRules = {.Hit = HitBox};
constinit const KindRules kWalrusRules = {.Hit = HitBox};
constinit const KindRules kJewelryRules = {.Hit = HitBox};

}  // namespace Tolvar::Eliminate
