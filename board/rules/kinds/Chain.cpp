/*
 * Chains are hit like boxes, but each notes at set-up whether it has at least 3 hit points: 3
 * gives true, 2 false.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

void SetUpChain(EcsEnv&, Entity& pCell) {
    pCell.Add<ChainData>({pCell.Get<Hp>().Value >= 3});
}

}  // namespace

constinit const KindRules ChainRules = {
    .Hit = HitBox, .SetUp = SetUpChain, .LayerScore = &GoalLayerCalculateConfig::ChainLayerScore};

}  // namespace Tolvar::Eliminate
