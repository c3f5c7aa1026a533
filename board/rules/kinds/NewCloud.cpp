/*
 * Takes a cloud cell out of its NewCloudCtrl group and off the board once a hit is accepted and
 * its damage goes through; set-up puts new cells into that group.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitNewCloud(Hit& pHit) {
    if (!pHit.Accept() || !pHit.Damage()) {
        return false;
    }
    // Children is searched by place, so the entry goes before the cell is destroyed.
    std::erase(pHit.GroupOf<NewCloudCtrl>().Children, pHit.Place());
    pHit.ShowDestroyed();
    pHit.Destroy(pHit.DestroyTicks());
    pHit.Grid().Replace<Top>();
    return true;
}

void SetUpNewCloud(EcsEnv& pEnv, Entity& pCell) {
    JoinGroup<NewCloudCtrl>(pEnv, pCell);
}

}  // namespace

constinit const KindRules NewCloudRules = {
    .Hit = HitNewCloud, .SetUp = SetUpNewCloud, .LayerScore = &GoalLayerCalculateConfig::NewCloudLayerScore};

}  // namespace Tolvar::Eliminate
