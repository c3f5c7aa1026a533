/*
 * One hit handler serves both bottles and popcorn: Accept is told which of them it is, and they
 * differ further in which score they count by.
 */
#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitBottle(Hit& pHit) {
    if (!pHit.Accept(pHit.Type() == CellType::Bottle)) {
        return false;
    }
    pHit.ShowHit();
    return pHit.Damage() && pHit.Leave(pHit.DestroyTicks());
}

}  // namespace

constinit const KindRules BottleRules = {.Hit = HitBottle, .LayerScore = &GoalLayerCalculateConfig::BottleLayerScore};
constinit const KindRules PopcornRules = {.Hit = HitBottle, .GoalScore = &GoalLayerCalculateConfig::PopcornScore};

}  // namespace Tolvar::Eliminate
