#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitNewCloud(Hit& pHit) {
    if (!pHit.Accept() || !pHit.Damage()) {
        return false;
    }
    std::erase(pHit.GroupOf<NewCloudCtrl>().Children, pHit.Place());
    pHit.ShowDestroyed();
    pHit.Destroy(pHit.DestroyTicks());
    pHit.Grid().Replace<Top>();
    return true;
}

}  // namespace

constinit const KindRules kNewCloudRules = {.Hit = HitNewCloud};

}  // namespace Tolvar::Eliminate
