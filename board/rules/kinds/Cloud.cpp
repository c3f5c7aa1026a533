/*
 * Runs groups of clouds, each with a centre and a shared CloudCtrl. HitCloud takes a cloud out of
 * its group and marks the group; CloseRanks then raises a flag, on which CloudSystem has Contract
 * choose who flies. CloudMovingSystem moves the flying ones tick by tick until Merge gives them a
 * new place, and EndMoving reports when none is left in the air. StableClouds holds offsets from
 * CenterPos, not board places, and MovingCloudCount has to keep step with CloudMovingData.
 */
#include "board/model/BoardEvents.h"
#include "board/rules/EventApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/LogicSystems.h"
#include "board/rules/MatchApi.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"
#include "framework/logging/HLog.h"

using HMath::HInt;
using HMath::HVector3;
using ZelFramework::EliminateEvent;

/// Clouds close their ranks around their centre after a move that has cleared some: the outer ones fly in, melt into
/// those at rest, and grow again in the innermost free place.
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
    // The centre passes 0.06 s less than its destroy time: 1000 ms gives 0.94 s.
    pHit.ShowDestroyed(isByCenter ? static_cast<float>(cfg.DestroyCloudCenterTime) / 1000 - 0.06f : -1);
    pHit.Destroy(isByCenter && !pHit.IsConvertToOtherCell ? pHit.Ticks(cfg.DestroyCloudCenterTime)
                                                          : pHit.DestroyTicks());

    // With only the centre left there is nothing to draw together, so the centre is sent a delayed
    // hit of its own and the group is not marked.
    const Entity* last = cloud.Children.size() == 1 ? pHit.Env.Context.Find(cloud.Children[0]) : nullptr;
    if (last && last->Get<CloudCellData>().IsCenter) {
        pHit.HitLater(cloud.CenterPos, EliminateReason::CloudCenter, EliType::CloudCenter,
                      pHit.Ticks(cfg.DelayEliminateCloudCenter));
        return true;
    }
    // The event and the faster turning go out at the first cloud cleared; later ones find the flag
    // set until CloudSystem takes it back.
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
    const CloudConfig& cfg = pEnv.Settings->Cells.CloudCfg;
    // Without a count for this goal there is no CloudsCtrl, and then CloseRanks and CloudSystem do
    // nothing.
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
            // CenterPos must still be the old centre here. If that is (0, 0), a cloud at (4, 5)
            // was stored as (4, 5), and a centre at (4, 4) turns it into (0, 1).
            other = other + cloud.CenterPos - place;
        }
        cloud.CenterPos = place;
        pCell.Replace<EliminateReasonCfg>({pEnv.Settings->Cells.CloudCfg.CenterEliReasonSet});
        pCell.Replace<Score>({0});
        pCell.Set<IsSelectedByFly>(false);
    }
    cloud.Children.push_back(pCell);
    cloud.StableClouds.push_back(place - cloud.CenterPos);
}

void AppraiseCloud(EcsEnv& pEnv, Entity& pCell) {
    const auto& row = *pCell.Get<CellCfg>().Cfg;
    // The centre is passed over so that it keeps the score of 0 from SetUpCloud.
    if (!pCell.Get<CloudCellData>().IsCenter && pEnv.LogicApi->CheckIsValidGoal(row.GoalId)) {
        pEnv.LogicApi->UpdateCellScore(pCell, row.GoalScore);
    }
}

void CloseRanks(EcsEnv& pEnv) {
    if (auto* clouds = pEnv.Context.TryGet<CloudsCtrl>()) {
        clouds->IsNeedMove = true;
    }
}

// ---- What they do in each tick

void StopGrowing(Entity& pCloud) {
    // Merge locks the cloud with Forever, so the lock has to be lifted here. It may be gone
    // already, hence TryRemove.
    pCloud.Remove<DelayGenerateCloudData>();
    pCloud.TryRemove<LockCellEliminate>();
}

// Contract calls this even if it sent no cloud off, so that the begin event from HitCloud still
// gets its end.
void EndMoving(EcsEnv& pEnv, const CloudCtrl& pGroup) {
    if (pGroup.MovingCloudCount > 0) {
        return;
    }
    if (Entity* center = pEnv.LogicApi->GetGrid(pGroup.CenterPos)->CellIn<Top>()) {
        pEnv.ViewApi->Tell(*center, {ViewCmdType::CloudCenterRotateDecelerate});
    }
    pEnv.EventApi->Publish(ZelFramework::EliminateEvent::Eli_IsCloudMovingEnd, pGroup.Index);
}

/// The way from a flying cloud's middle to its corner or side that gets there first.
HVector3 GetPosOffset(const EcsEnv& pEnv, const HVector3& pDirection) {
    // A ratio of 10 puts the leading edge 40 hundredths of EliSize from the middle.
    const HInt size = pEnv.RuntimeEliLogicCfg->EliSize * (50 - pEnv.Settings->Cells.CloudCfg.SizeRatioForCalGPos) / 100;
    const auto lead = [&](HInt pStep) {
        const HInt least(0.001f);
        // A step within 0.001 of zero counts as none, so a flight along a row or column is led by
        // a side and not by a corner.
        return pStep > least ? size : pStep < -least ? -size : HInt(0);
    };
    return {lead(pDirection.x), lead(pDirection.y), 0};
}

void Fly(EcsEnv& pEnv, CloudCtrl& pGroup, Entity& pCloud) {
    const GridPosition place = pCloud.Get<GridPos>().Value;
    const HVector3 from = pEnv.LogicApi->TransformGPos2HVec3(place);
    const HVector3 to = pEnv.LogicApi->TransformGPos2HVec3(pGroup.CenterPos);
    const HVector3 direction = (to - from).normalized();
    // The place becomes free for growth at once. GridPos stays as it is, because Merge reads from
    // it where the flight began.
    pEnv.LogicApi->GetGrid(place)->Replace<Top>();
    pCloud.Replace<CloudMovingData>({.BeginGPos = place,
                                     .TargetGPos = pGroup.CenterPos,
                                     .TargetPos = to,
                                     .CurGPos = place,
                                     .CurPos = from,
                                     .CurVelocity = pEnv.Context.Get<CloudsCtrl>().BeginVelocity,
                                     .Direction = direction,
                                     .PosOffset = GetPosOffset(pEnv, direction)});
    ++pGroup.MovingCloudCount;
    pEnv.ViewApi->Tell(pCloud, {ViewCmdType::CloudMoving});
}

/// Each ring keeps as many clouds as the rings inside it have no room for.
void Contract(EcsEnv& pEnv, CloudCtrl& pGroup) {
    std::vector<Entity*> clouds;
    for (const EntityRef ref : pGroup.Children) {
        Entity* cloud = pEnv.Context.Find(ref);
        // Clouds already in the air keep to their flight. One that is still growing is stopped,
        // since it may have to fly again.
        if (cloud && !cloud->Get<CloudCellData>().IsCenter && !cloud->Has<CloudMovingData>()) {
            if (cloud->Has<DelayGenerateCloudData>()) {
                StopGrowing(*cloud);
            }
            clouds.push_back(cloud);
        }
    }
    // The centre counts as taken from the start, so its place is not counted as room.
    pGroup.StableClouds = {GridPosition::Zero};
    std::ptrdiff_t room = 0;
    for (size_t ring = 1; ring < pGroup.LayersData.size(); ++ring) {
        // What is left of room carries over to the next ring. If ring 1 has 8 places and 6 clouds,
        // room is 2 at ring 2; of 4 clouds there, the first two fly and the others stay.
        room += std::ranges::count_if(pGroup.LayersData[ring - 1],
                                      [&](GridPosition pPlace) { return !Contains(pGroup.StableClouds, pPlace); });
        for (const GridPosition place : pGroup.LayersData[ring]) {
            const auto found = std::ranges::find_if(
                clouds, [&](const Entity* pCloud) { return pCloud->Get<GridPos>().Value == place + pGroup.CenterPos; });
            if (found == clouds.end()) {
                continue;
            }
            Entity& cloud = **found;
            clouds.erase(found);
            if (room > 0) {
                --room;
                Fly(pEnv, pGroup, cloud);
            } else {
                pGroup.StableClouds.push_back(place);
            }
        }
    }
    // Clouds that lie in none of the rings fly, whatever the room.
    for (Entity* outside : clouds) {
        Fly(pEnv, pGroup, *outside);
    }
    EndMoving(pEnv, pGroup);
}

struct Growth {
    GridPosition From;
    GridPosition To;
};

/// A cloud grows into the first free place, out of a neighbour: best one at rest and nearer to the centre.
std::optional<Growth> FindGrowth(EcsEnv& pEnv, const CloudCtrl& pGroup) {
    for (size_t ring = 1; ring < pGroup.LayersData.size(); ++ring) {
        // Inner rings come first, so the group fills up from the middle. Each place here needs a
        // grid, since the result of GetGrid is used directly.
        for (const GridPosition place : pGroup.LayersData[ring]) {
            // Another group may have grown there since.
            if (Contains(pGroup.StableClouds, place) ||
                pEnv.LogicApi->GetGrid(place + pGroup.CenterPos)->CellIn<Top>()) {
                continue;
            }
            // Towards the centre when there is none.
            const auto inward = [](int pStep) { return pStep - (pStep > 0) + (pStep < 0); };
            // The longer leg gets shorter by one, or the column if both are equal: (2, -1) gives
            // (1, -1), and (1, 1) gives (1, 0).
            Growth growth = {std::abs(place.Column) < std::abs(place.Row)
                                 ? GridPosition{inward(place.Row), place.Column}
                                 : GridPosition{place.Row, inward(place.Column)},
                             place};
            int best = 0;
            for (const GridPosition step : GridPosition::FourNeighbours) {
                const GridPosition from = place + step;
                // A stable neighbour is worth 4 in the ring inside and 3 in the same ring; others
                // are worth 2 and 1. One that is in neither ring is left out, and on a tie the
                // later step wins.
                const int nearness =
                    Contains(pGroup.LayersData[ring - 1], from) ? 2 : Contains(pGroup.LayersData[ring], from);
                const int worth = nearness + (Contains(pGroup.StableClouds, from) ? 2 : 0);
                if (nearness > 0 && worth >= best) {
                    best = worth;
                    growth.From = from;
                }
            }
            // At 2 or less no stable neighbour was found. The number logged is 1 if another
            // neighbour was taken and 2 if the default stands; the growth is used either way.
            if (best <= 2) {
                ZelFramework::HLog::Warning("GetGenCloudPos warning{0}! 计算从哪个格子生长出来时错误! growGPos : {1}",
                                            best > 0 ? 1 : 2, place.ToString());
            }
            return growth;
        }
    }
    return {};
}

void Merge(EcsEnv& pEnv, CloudCtrl& pGroup, Entity& pCloud, GridPosition pTouched) {
    const GridPosition before = pCloud.Get<GridPos>().Value;
    pCloud.Remove<CloudMovingData>();
    --pGroup.MovingCloudCount;
    pEnv.ViewApi->Tell(pCloud, {.Cmd = ViewCmdType::CloudMix,
                                .TargetPos = pEnv.LogicApi->TransformGPos2HVec3(pTouched).ConvertViewVector3(),
                                .Vec3Arg = pEnv.LogicApi->TransformGPos2HVec3(before).ConvertViewVector3()});

    const std::optional<Growth> growth = FindGrowth(pEnv, pGroup);
    // With no place to grow in, the cloud is given up and leaves the group, but the end of the
    // flights must still be reported.
    if (!growth) {
        ZelFramework::HLog::Error("GetGenCloudPos error! 无可用生成点! 检查配置");
        pEnv.LogicApi->OnCellHpZero(pCloud);
        std::erase(pGroup.Children, EntityRef(pCloud));
        pCloud.Replace<DestroyCell>();
        EndMoving(pEnv, pGroup);
        return;
    }
    // The place is taken before the cloud has grown, so another merge in the same tick finds the
    // next one.
    pGroup.StableClouds.push_back(growth->To);
    const GridPosition place = growth->To + pGroup.CenterPos;
    Entity& grid = *pEnv.LogicApi->GetGrid(place);
    grid.Replace<Top>({pCloud});
    pCloud.Replace<GridPos>({place});
    pCloud.Replace<Position>(grid.Get<Position>());

    const int growTime = pEnv.Settings->Cells.CloudCfg.CloudGrowTime;
    // The delay decides when CloudMovingSystem calls StopGrowing, which lifts the lock; Contract
    // may do so earlier.
    pCloud.Replace<DelayGenerateCloudData>({.TargetFrame = pEnv.Clock.Ticks(growTime)});
    pCloud.Replace<LockCellEliminate>({.TargetFrame = LogicApi::Forever, .LockReason = CellLockReason::CloudGrowing});
    pEnv.ViewApi->Tell(
        pCloud,
        {.Cmd = ViewCmdType::CloudGrow,
         .Duration = static_cast<float>(growTime) / 1000,
         .TargetPos = pEnv.LogicApi->TransformGPos2HVec3(growth->From + pGroup.CenterPos).ConvertViewVector3()});
    // The end does not wait for the growth, only for the last flight.
    EndMoving(pEnv, pGroup);
}

}  // namespace

void CloudSystem(EcsEnv& pEnv) {
    // Both flags are cleared as they are read, so a group contracts once for all its clouds
    // cleared since the last time.
    if (auto* clouds = pEnv.Context.TryGet<CloudsCtrl>(); clouds && std::exchange(clouds->IsNeedMove, false)) {
        for (Entity& entity : pEnv.Context.Each<CloudCtrl>()) {
            auto& group = entity.Get<CloudCtrl>();
            if (std::exchange(group.IsEliminatedInCurStep, false)) {
                Contract(pEnv, group);
            }
        }
    }
}

void CloudMovingSystem(EcsEnv& pEnv) {
    // Growth also ends in ticks in which nothing flies, so this comes before the early return.
    for (Entity& cloud : pEnv.Context.Each<DelayGenerateCloudData>()) {
        if (IsDue(cloud.Get<DelayGenerateCloudData>())) {
            StopGrowing(cloud);
            pEnv.HintApi->HintCancel();
        }
    }
    if (!pEnv.Context.Count<CloudMovingData>()) {
        return;
    }
    const auto& all = pEnv.Context.Get<CloudsCtrl>();
    const HInt time = pEnv.Clock.TickTime();
    for (Entity& cloud : pEnv.Context.Each<CloudMovingData>()) {
        auto& group = pEnv.Context.Find(cloud.Get<CombineCell>().Ctrl)->Get<CloudCtrl>();
        auto& flight = cloud.Get<CloudMovingData>();
        // The way uses the new speed: from 5, with an acceleration of 10 and a tick of 0.1, it
        // becomes 6 if the range allows, and the cloud moves 0.6.
        flight.CurVelocity =
            HMath::HMathUtil::Clamp(flight.CurVelocity + all.Acceleration * time, all.MinVelocity, all.MaxVelocity);
        flight.CurPos = flight.CurPos + flight.Direction * flight.CurVelocity * time;
        // The leading edge decides, not the middle. The centre is stable too, so a cloud with
        // nothing else in its way merges there.
        flight.CurGPos = pEnv.LogicApi->TransformHVec32GPos(flight.CurPos + flight.PosOffset);
        if (Contains(group.StableClouds, flight.CurGPos - group.CenterPos)) {
            Merge(pEnv, group, cloud, flight.CurGPos);
        } else {
            pEnv.ViewApi->SyncCellPosition(cloud, flight.CurPos);
        }
    }
    // This also runs in the tick of the last merge, since the count was taken before the flights
    // moved.
    pEnv.MatchApi->TryMatchInCurFrame();
}

// IsActing covers growing as well as flying, so it can still hold after EndMoving has reported the
// end.
constinit const KindRules CloudRules = {.Hit = HitCloud,
                                        .LetsSwapsThrough = true,
                                        .Prepare = PrepareClouds,
                                        .SetUp = SetUpCloud,
                                        .Appraise = AppraiseCloud,
                                        .OnRest = CloseRanks,
                                        .IsActing = HasAny<CloudMovingData, DelayGenerateCloudData>};

}  // namespace Tolvar::Eliminate
