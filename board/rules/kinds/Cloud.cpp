#include "board/rules/EventApi.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"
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

void PrepareClouds(EcsEnv& pEnv, const LevelData& pLevel) {
    const CloudConfig& cfg = pEnv.RuntimeEliLogicCfg->Cells.CloudCfg;
    if (CountOf(pLevel, GoalOf(pEnv, CellType::Cloud, 1))) {
        pEnv.Context.Replace<CloudsCtrl>({.BeginVelocity = cfg.BeginVelocity,
                                          .Acceleration = cfg.Acceleration,
                                          .MinVelocity = cfg.VelocityRange[0],
                                          .MaxVelocity = cfg.VelocityRange[1]});
    }
}

void SetUpCloud(EcsEnv& pEnv, Entity& pCell) {
    const auto [part, index] = ParamsOf(pCell);
    const bool isCenter = part == 2;
    const GridPosition place = pCell.Get<GridPos>().Value;
    pCell.Add<CloudCellData>({index, isCenter});
    CloudCtrl& cloud = JoinGroup<CloudCtrl>(pEnv, pCell, index);
    if (isCenter) {
        // Those that came before it counted from elsewhere.
        for (GridPosition& other : cloud.StableClouds) {
            other = other + cloud.CenterPos - place;
        }
        cloud.CenterPos = place;
        pCell.Replace<EliminateReasonCfg>({pEnv.RuntimeEliLogicCfg->Cells.CloudCfg.CenterEliReasonSet});
        pCell.Replace<Score>({0});
        pCell.Set<IsSelectedByFly>(false);
    }
    cloud.Children.push_back(pCell);
    cloud.StableClouds.push_back(place - cloud.CenterPos);
}

void AppraiseCloud(EcsEnv& pEnv, Entity& pCell) {
    const auto& row = *pCell.Get<CellCfg>().Cfg;
    if (!pCell.Get<CloudCellData>().IsCenter && pEnv.LogicApi->CheckIsValidGoal(row.GoalId)) {
        pEnv.LogicApi->UpdateCellScore(pCell, row.GoalScore);
    }
}

void CloseRanks(EcsEnv& pEnv) {
    if (pEnv.Context.Has<CloudsCtrl>()) {
        pEnv.Context.Get<CloudsCtrl>().IsNeedMove = true;
    }
}

}  // namespace

constinit const KindRules kCloudRules = {
    .Hit = HitCloud, .Prepare = PrepareClouds, .SetUp = SetUpCloud, .Appraise = AppraiseCloud, .OnRest = CloseRanks};

}  // namespace Tolvar::Eliminate
