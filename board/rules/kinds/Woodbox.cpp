#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitWoodboxColorful(Hit& pHit) {
    const bool isOther =
        pHit.Data.Reason == EliminateReason::ColorRound && pHit.Data.Color != pHit.Cell.Get<CellColor>().Value;
    return !isOther && HitBox(pHit);
}

}  // namespace

constinit const KindRules kWoodboxRules = {.Hit = HitBox, .LayerScore = &GoalLayerCalculateConfig::WoodboxLayerScore};
constinit const KindRules kWoodboxColorfulRules = {.Hit = HitWoodboxColorful,
                                                   .GoalScore = &GoalLayerCalculateConfig::WoodboxColorfulScore};
constinit const KindRules kCocoRules = {.Hit = HitBox, .LayerScore = &GoalLayerCalculateConfig::CocoLayerScore};
constinit const KindRules kWalrusRules = {.Hit = HitBox, .GoalScore = &GoalLayerCalculateConfig::WalrusScore};
constinit const KindRules kJewelryRules = {.Hit = HitBox, .LayerScore = &GoalLayerCalculateConfig::JewelryLayerScore};

}  // namespace Tolvar::Eliminate
