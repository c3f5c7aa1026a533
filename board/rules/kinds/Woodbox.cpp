/*
 * Sends hits on boxes and the like to the shared HitBox; the kinds differ in the score they name,
 * and the coloured woodbox checks the colour first.
 */
#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitWoodboxColorful(Hit& pHit) {
    // Colour matters for ColorRound alone: a blue box refuses a red one, but a hit for another
    // reason goes on to HitBox whatever its colour.
    const bool isOther =
        pHit.Data.Reason == EliminateReason::ColorRound && pHit.Data.Color != pHit.Cell.Get<CellColor>().Value;
    return !isOther && HitBox(pHit);
}

}  // namespace

constinit const KindRules WoodboxRules = {.Hit = HitBox, .LayerScore = &GoalLayerCalculateConfig::WoodboxLayerScore};
constinit const KindRules WoodboxColorfulRules = {.Hit = HitWoodboxColorful,
                                                  .GoalScore = &GoalLayerCalculateConfig::WoodboxColorfulScore};
constinit const KindRules CocoRules = {.Hit = HitBox, .LayerScore = &GoalLayerCalculateConfig::CocoLayerScore};
constinit const KindRules WalrusRules = {.Hit = HitBox, .GoalScore = &GoalLayerCalculateConfig::WalrusScore};
constinit const KindRules JewelryRules = {.Hit = HitBox, .LayerScore = &GoalLayerCalculateConfig::JewelryLayerScore};

}  // namespace Tolvar::Eliminate
