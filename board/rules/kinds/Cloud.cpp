#include "board/rules/EventApi.h"
#include "board/rules/kinds/Hit.h"
#include "framework/core/EventIds.h"

using ZelFramework::EliminateEvent;

namespace Tolvar::Eliminate {
namespace {

bool HitCloud(Hit& pHit) {
    if (!pHit.Accept()) {
        return false;
    }
    const bool isByCenter = pHit.Data.Reason == EliminateReason::CloudCenter;
    pHit.AddToFootclothFilter();
    if (!pHit.Damage(isByCenter)) {
        return false;
    }
    const CloudConfig& cfg = pHit.Cfg.Cells.CloudCfg;
    CloudCtrl& cloud = pHit.GroupOf<CloudCtrl>();
    std::erase(cloud.Children, EntityRef(pHit.Cell));
    pHit.ShowDestroyed(isByCenter ? static_cast<float>(cfg.DestroyCloudCenterTime) / 1000 - 0.06f : -1);
    pHit.Destroy(isByCenter && !pHit.IsConvertToOtherCell ? pHit.Ticks(cfg.DestroyCloudCenterTime)
                                                          : pHit.DestroyTicks());

    const Entity* last = cloud.Children.size() == 1 ? pHit.Env.Context.Find(cloud.Children[0]) : nullptr;
    if (last && last->Get<CloudCellData>().IsCenter) {
        pHit.HitLater(cloud.CenterPos, EliminateReason::CloudCenter, EliType::CloudCenter,
                      pHit.Ticks(cfg.DelayEliminateCloudCenter));
        return true;
    }
    if (!cloud.IsEliminatedInCurStep) {
        if (Entity* center = pHit.Logic.GetGrid(cloud.CenterPos)->CellIn<Top>()) {
            pHit.Env.ViewApi->Tell(*center, {ViewCmdType::CloudCenterRotateAccelerate});
        }
        pHit.Env.EventApi->Publish(EliminateEvent::Eli_IsCloudMovingBegin, cloud.Index);
    }
    cloud.IsEliminatedInCurStep = true;
    return true;
}

}  // namespace

constinit const KindRules kCloudRules = {.Hit = HitCloud};

}  // namespace Tolvar::Eliminate
