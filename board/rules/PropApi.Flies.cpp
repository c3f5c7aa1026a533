/*
 * Steers flies from their start to the target they hit. FlyFlyingSystem runs one stage per tick
 * for each of them: out along a path, towards the target at a speed read from a curve, then down a
 * landing path at whose end the skill is triggered. The fly keeps its target in FlyFlyingData, and
 * the target lists its flies in BeFlySelectedData. Flies that turn away are taken off that list by
 * RedirectFlies, and the lock on the grid goes when the list is empty.
 */
#include "board/rules/PropApi.h"
#include "board/model/components/Obstacles.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/FlyTargets.h"
#include "board/rules/LogicApi.h"
#include "config/tables/Board.h"
#include "framework/collections/CollectionsExtension.h"
#include "framework/logging/HLog.h"
#include "ids/SoundIds.h"

#include <algorithm>

using HMath::HInt;
using HMath::HVector3;
using ZelFramework::HLog;
using ZelFramework::Extension::Contains;

namespace Tolvar::Eliminate {

// ---- Curves: a way out, an approach whose speed depends on the distance, a landing that ends on the target

bool PropApi::IsCombined(const Entity& pFly) {
    const SkillTargetSelector selector = pFly.Get<FlyCfgData>().Cfg->DirData.TargetSelector;
    return selector != SkillTargetSelector::FlyStrategy && selector != SkillTargetSelector::FlyStrategy2;
}

const VSCurveData& PropApi::GetFlyCurveData2(const Entity& pFly) const {
    // The key runs from 0 to the number of FlyAdjacentGridSizes, so both lists need one curve more
    // than there are sizes.
    const CurvePathConfig& curves = mEnv.Settings->Curves;
    return (IsCombined(pFly)
                ? curves.SecondCurveData_1
                : curves.SecondCurveData)[static_cast<size_t>(pFly.Get<FlyFlyingData>().Stage2CurveDataKey)];
}

int PropApi::GetFlyAdjacentValueFromDis2(HInt pSquare) const {
    // Squares are compared, which saves a root. With sizes 3 and 6 and cells one unit wide, a
    // square of 16 is past 9 but within 36 and gives band 1; 49 gives 2, one past the last size.
    // The sizes have to ascend.
    const auto band = std::ranges::find_if(Cfg().FlyAdjacentGridSizes, [&](int pGrids) {
        const HInt length = mEnv.RuntimeEliLogicCfg->EliSize * pGrids;
        return pSquare <= length * length;
    });
    return static_cast<int>(band - Cfg().FlyAdjacentGridSizes.begin());
}

// The landing curve is chosen first, because its end decides where the landing begins: the
// approach aims at a point set back from the target by the curve's last point. If that point is
// (0, -2), the landing starts two cells above and ends on the target.
PropApi::Approach PropApi::CalculateEndPos(const Entity& pFly, const Entity& pTarget) const {
    const HVector3 way = pTarget.Get<Position>().Value - pFly.Get<Position>().Value;
    const HInt distance = way.x * way.x + way.y * way.y;
    const HInt near = mEnv.RuntimeEliLogicCfg->EliSize * Cfg().FlyAdjacentGridSize;

    // Twelve sectors, clockwise from straight up.
    constexpr HMath::HArgs Bounds[] = {HMath::HArgs::one_sixth_pi, HMath::HArgs::one_third_pi, HMath::HArgs::half_pi,
                                       HMath::HArgs::two_thirds_pi, HMath::HArgs::five_sixth_pi};
    // The angle has no sign, so the side comes from x. Up and to the right at 45 degrees exceeds
    // one bound and gives sector 2; the mirror image gives 11. Straight down has x at 0 and five
    // bounds exceeded, hence 7.
    const HMath::HArgs angle = HVector3::Angle(HVector3::up, way);
    const auto aside = static_cast<int>(std::ranges::count_if(Bounds, [&](HMath::HArgs b) { return angle > b; }));
    const int sector = way.x > 0 ? aside + 1 : 12 - aside;
    const int landing = CurveKey(2, sector, distance <= near * near ? 0 : 1, pFly);
    return {-GetFlyCurveData(landing).PathPointLst.back() * mEnv.RuntimeEliLogicCfg->EliSize, landing,
            GetFlyAdjacentValueFromDis2(distance)};
}

int PropApi::GetRocketCurveDataKeyByDistance(const HVector3& pStart, const HVector3& pTarget) const {
    const HVector3 way = pTarget - pStart;
    return GetFlyAdjacentValueFromDis2(way.x * way.x + way.y * way.y);
}

const VSCurveData& PropApi::GetRocketFlyCurveData(int pKey) const {
    const auto& curves = mEnv.Settings->Curves.RocketCurveData;
    // A key one past the sizes, or any other out of range, takes the last curve; the list must not
    // be empty.
    return pKey >= 0 && pKey < static_cast<int>(curves.size()) ? curves[static_cast<size_t>(pKey)] : curves.back();
}

// ---- Flies and their targets

Entity* PropApi::FindTarget(const Entity& pFly) {
    const FlyTargets targets(mEnv);
    const SkillEffect& effect = pFly.Get<FlyCfgData>().Cfg->DirData.EffectLst.front();
    return effect.Effect == SkillEffectType::ConvertToOtherSkillEffect ? targets.FindTarget_FlyAreaStrategy(pFly)
                                                                       : targets.FindTarget_FlyStrategy();
}

void PropApi::LinkTarget_Fly(Entity& pFly, Entity& pTarget) {
    if (auto* flies = pTarget.TryGet<BeFlySelectedData>()) {
        ++flies->Count;
        flies->FlyLst.push_back(pFly);
        return;
    }
    pTarget.Add<BeFlySelectedData>({.Count = 1, .FlyLst = {pFly}});

    // Bunnies go where something is about to be destroyed.
    const Entity* grid = mEnv.LogicApi->GridOf(pTarget);
    const Entity* mid = grid ? grid->CellIn<Mid>() : nullptr;
    // Reached only when nothing was heading for the target yet, since later flies return above.
    // The cell in Mid must be uncovered and down to its last hit point during a turn.
    if (!mid || grid->CellIn<Top>() || mid->Get<Hp>().Value > 1 || !mEnv.Context.Has<BunnyCtrl>() ||
        !mEnv.LogicApi->GetBoard().IsInTurn()) {
        return;
    }
    const auto mark = [&](const Entity& pCell) {
        if (Entity* place = mEnv.LogicApi->GridOf(pCell)) {
            place->Replace<BunnyDataComp>({.Comp = *place, .TurnDestroyFlag = true});
        }
    };
    if (const Entity* whole = LogicApi::WholeOf(*mid)) {
        LogicApi::EachPart(*whole, mark);
    } else {
        mark(*mid);
    }
}

void PropApi::LinkTarget_Rocket(Entity& pRocket, Entity& pTarget) {
    if (pTarget.Is<IsGrid>()) {
        return;
    }
    auto& heading = pTarget.GetOrAdd<BeFlySelectedData>({.Count = 1}).FlyLst;
    if (!Contains(heading, EntityRef(pRocket))) {
        heading.push_back(pRocket);
    }
}

void PropApi::UnlinkTarget_Fly(Entity& pFly, Entity& pTarget) {
    auto& flies = pTarget.Get<BeFlySelectedData>();
    if (std::erase(flies.FlyLst, EntityRef(pFly)) == 0) {
        HLog::Error("UnlinkTarget_Fly error!");
    } else if (--flies.Count < 1 || flies.FlyLst.empty()) {  // some may have turned away, which still count
        pTarget.Remove<BeFlySelectedData>();
        UnlockBeAttackByFly(pTarget);
    }
}

// Starts stage 2 from wherever the fly is. The old target's list is not touched here;
// RedirectFlies drops the fly from it.
void PropApi::SetFlyNewTarget(Entity& pFly, Entity& pTarget) {
    LinkTarget_Fly(pFly, pTarget);
    const Approach approach = CalculateEndPos(pFly, pTarget);
    const HVector3 here = pFly.Get<Position>().Value;
    auto& flight = pFly.Get<FlyFlyingData>();
    flight.Target = pTarget;
    flight.Stage = 2;
    flight.CurveDataFindKey = approach.LandingKey;
    flight.Stage2CurveDataKey = approach.Distance;
    flight.CurSRatio = flight.CurDis = 0;
    flight.StartPos = here;
    flight.EndPos = approach.EndPos;
    flight.TotalDis = HVector3::Distance(here, pTarget.Get<Position>().Value + approach.EndPos);
}

// True tells that the fly has given up its old target, not that it has found another: without one
// it is destroyed, and true comes back too.
bool PropApi::OnFlyChangeTarget(Entity& pFly) {
    if (!pFly.Has<FlyFlyingData>()) {
        return false;
    }
    if (Entity* target = FindTarget(pFly)) {
        SetFlyNewTarget(pFly, *target);
    } else {
        // Removed before DestroyFly, so that Leave can tell from the missing component that the
        // flight is over.
        pFly.Remove<FlyFlyingData>();
        DestroyFly(pFly);
    }
    return true;
}

template <class Leaves>
void PropApi::RedirectFlies(Entity& pCell, Leaves&& pLeaves) {
    if (!pCell.Has<BeFlySelectedData>()) {
        return;
    }
    // A fly that leaves may choose the same cell again, which makes the list grow at its end.
    auto& flies = pCell.Get<BeFlySelectedData>().FlyLst;
    // Going backwards, new entries land behind the part still to be visited. If both flies of {A,
    // B} choose the cell again, B gives {A, B, B}, then {A, B}; A gives {A, B, A}, then {B, A}.
    for (size_t i = flies.size(); i-- > 0;) {
        Entity* fly = mEnv.Context.Find(flies[i]);
        if (!fly || pLeaves(*fly)) {
            flies.erase(flies.begin() + static_cast<std::ptrdiff_t>(i));
        }
    }
    if (flies.empty()) {
        pCell.Remove<BeFlySelectedData>();
        UnlockBeAttackByFly(pCell);
    }
}

void PropApi::ChangeFlyTarget(Entity& pCell, const Entity* pFlyToKeep) {
    // Null keeps nobody. A fly no longer in flight stays listed, as OnFlyChangeTarget returns
    // false for it.
    RedirectFlies(pCell, [&](Entity& pFly) { return &pFly != pFlyToKeep && OnFlyChangeTarget(pFly); });
}

void PropApi::ToChangeFlyTarget(Entity& pCell, Entity& pFly) {
    RedirectFlies(pCell, [&](Entity& pOther) {
        if (&pOther != &pFly || !OnFlyChangeTarget(pFly)) {
            return false;
        }
        HLog::Warning("ToChangeFlyTarget 切换目标");
        return true;
    });
}

void PropApi::ChangeFlyTargetToNewTarget(Entity& pCell, Entity& pNewTarget, const Entity* pFlyToKeep) {
    RedirectFlies(pCell, [&](Entity& pFly) {
        if (&pFly != pFlyToKeep && pFly.Has<FlyFlyingData>()) {
            SetFlyNewTarget(pFly, pNewTarget);
        }
        return &pFly != pFlyToKeep;
    });
}

// ---- Landing

void PropApi::LockGridBeAttackByFly(Entity& pTarget) {
    // The target has to lie on a grid. One already locked for GenThrowing gets no second lock, but
    // the cell is still kept out of swaps and matches.
    Entity& grid = *mEnv.LogicApi->GridOf(pTarget);
    if (!LogicApi::IsLockedFor(grid, GridLockReason::GenThrowing)) {
        mEnv.LogicApi->LockGrid(grid, GridLockReason::FlyAttack, LogicApi::Forever);
    }
    pTarget.Set<IsSwappable>(false);
    pTarget.Set<IsJoinMatch>(false);
}

void PropApi::RestoreCell(Entity* pCell) {
    if (pCell) {
        // Flags are only switched on here: one that is set stays set, and one that is cleared
        // returns if the cell's config allows it.
        const auto& row = *pCell->Get<CellCfg>().Cfg;
        pCell->Set<IsSwappable>(pCell->Is<IsSwappable>() || row.IsSwappable);
        pCell->Set<IsMovable>(pCell->Is<IsMovable>() || row.IsMovable);
        pCell->Set<IsJoinMatch>(pCell->Is<IsJoinMatch>() || row.IsJoinMatch);
    }
}

void PropApi::UnlockBeAttackByFly(Entity& pTarget) {
    pTarget.Set<IsBeFlyAttack>(false);
    Entity* grid = mEnv.LogicApi->GridOf(pTarget);
    if (!grid) {
        return;
    }
    for (Entity* cell : {grid->CellIn<Top>(), grid->CellIn<Mid>()}) {
        if (cell) {
            RestoreCell(cell);
            cell->Set<IsBeFlyAttack>(false);
        }
    }
    LogicApi::Unlock(*grid, GridLockReason::FlyAttack);
}

// ---- Flight

namespace {

struct Flight {
    EcsEnv& Env;
    Entity& Fly;
    // Bound once per tick. It must not be used after FlyFlyingData has been removed, which
    // OnFlyChangeTarget may do.
    FlyFlyingData& Data = Fly.Get<FlyFlyingData>();
    PropApi& Props = *Env.PropApi;

    void MoveTo(const HVector3& pPosition) const {
        Fly.Replace<Position>({pPosition});
        Env.ViewApi->Tell(Fly, {ViewCmdType::PropFlyPosSync});
    }
    void GoOnWith(const VSCurveData& pCurve, HInt pVelocity) const {
        Data.CurSRatio = Data.CurDis = 0;
        Data.StageStartVelocity = pVelocity;
        // Shifts the new curve so that it takes over the current speed: at 7, with a curve that
        // begins at 5, the offset is 2 and the first value is 5 + 2 = 7.
        Data.VelocityOffset = pVelocity - pCurve.Evaluate(0);
    }

    /// Out and in. True at the end, with the speed there.
    bool FollowPath(HInt& pVelocity) const {
        const CurvePathData& curve = Props.GetFlyCurveData(Data.CurveDataFindKey);
        const size_t last = curve.DistanceLst.size() - 1;
        Data.CurSRatio = Data.CurDis / Data.TotalDis;
        pVelocity = curve.Evaluate(Data.CurSRatio) + Data.VelocityOffset;
        Data.CurDis += pVelocity * Env.Clock.TickTime();

        auto at = static_cast<size_t>(Data.PointIndex);
        // Distances are running totals, one for the end of each stretch. With {2, 5, 9} and 6
        // covered the index goes to 2, and the fly is (6 - 5) / (9 - 5) = 0.25 of the way from
        // point 2 to point 3. One tick may pass several stretches.
        while (at <= last && Data.CurDis >= curve.DistanceLst[at]) {
            ++at;
        }
        const bool isOver = at > last;
        if (!isOver) {
            Data.PointIndex = static_cast<int>(at);
        }
        at = static_cast<size_t>(Data.PointIndex);
        const HInt before = at == 0 ? HInt(0) : curve.DistanceLst[at - 1];
        const HInt share = (Data.CurDis - before) / (curve.DistanceLst[at] - before);
        MoveTo(HVector3::Lerp(curve.PathPointLst[at], curve.PathPointLst[at + 1], share) *
                   Env.RuntimeEliLogicCfg->EliSize +
               Data.StartPos);
        const float height = curve.HS_Curve.Evaluate(Data.CurSRatio.RawFloat()) * Env.Settings->View.FlyingMaxHeight;
        Env.ViewApi->Tell(Fly, {.Cmd = ViewCmdType::VirtualHeightSync, .FloatArg = height});
        return isOver;
    }

    void Leave() const {
        HInt velocity;
        // OnFlyChangeTarget is also true for a fly it has destroyed, so the component is checked
        // before its data is read again.
        if (FollowPath(velocity) && Props.OnFlyChangeTarget(Fly) && Fly.Has<FlyFlyingData>()) {
            GoOnWith(Props.GetFlyCurveData2(Fly), velocity);
            Env.ViewApi->Tell(Fly, {ViewCmdType::FlyFlying});
        }
    }

    void Approach() const {
        const Entity* target = Env.Context.Find(Data.Target);
        if (!target || !target->Has<Position>()) {
            Props.OnFlyChangeTarget(Fly);
            return;
        }
        const HInt Arrived(0.999f);
        // A fly already at its goal has no distance to divide by.
        Data.CurSRatio = Data.TotalDis == 0 ? HInt(1) : Data.CurDis / Data.TotalDis;
        const HInt velocity = Props.GetFlyCurveData2(Fly).Evaluate(Data.CurSRatio) + Data.VelocityOffset;
        const HInt step = velocity * Env.Clock.TickTime() * Env.RuntimeEliLogicCfg->EliSize;
        const HInt left = Data.TotalDis - Data.CurDis;
        // The share is of what is left, so the fly bends towards a target that moves meanwhile.
        // With 4 to go, a step of 1 covers a quarter; a step that reaches or passes the end gives
        // 1 and avoids dividing by 0.
        const HInt share = step < left ? step / left : HInt(1);
        MoveTo(HVector3::Lerp(Fly.Get<Position>().Value, target->Get<Position>().Value + Data.EndPos, share));
        Data.CurDis += step;
        if (share >= Arrived) {
            BeginLanding(*Env.Context.Find(Data.Target), velocity);
        }
    }

    void BeginLanding(Entity& pTarget, HInt pVelocity) const {
        const CurvePathData& curve = Props.GetFlyCurveData(Data.CurveDataFindKey);
        GoOnWith(curve, pVelocity);
        Data.Stage = 3;
        Data.PointIndex = 0;
        // In the curve's own units: FollowPath scales by EliSize only when placing the fly, unlike
        // the approach, whose step is scaled at once.
        Data.TotalDis = curve.GetTotalDistance();
        Data.StartPos = Fly.Get<Position>().Value;
        Data.EndPos = pTarget.Get<Position>().Value;

        if (pTarget.Is<IsGrid>()) {
            return;
        }
        const Entity* grid = Env.LogicApi->GridOf(pTarget);
        // Cells with a BigCellRef get neither flag nor lock here. If one can move and its grid is
        // falling, this fly looks for another target instead of landing.
        if (pTarget.Has<BigCellRef>()) {
            if (pTarget.Is<IsMovable>() && grid && grid->Has<FallingCell>()) {
                Props.ToChangeFlyTarget(pTarget, Fly);
            }
            return;
        }
        pTarget.Set<IsBeFlyAttack>(true);
        if (grid && grid->Get<GState>().Value == GridState::Idle) {
            Props.LockGridBeAttackByFly(pTarget);
        }
        if (pTarget.Get<Hp>().Value == 1) {
            Props.ChangeFlyTarget(pTarget, &Fly);  // this one will finish it
        }
    }

    void Land() const {
        HInt velocity;
        if (!FollowPath(velocity)) {
            return;
        }
        // The target may vanish during the landing; the fly then starts a new approach or is
        // destroyed.
        if (const Entity* target = Env.Context.Find(Data.Target)) {
            Props.CreateDelaySkillTrigger(0, Fly, Env.EliminateApi->NextEliminateIndex(), *target,
                                          *Fly.Get<FlyCfgData>().Cfg);
            Fly.Remove<FlyFlyingData>();
            Env.AudioApi->PlaySound(Sound::FlyAttack);
        } else {
            Props.OnFlyChangeTarget(Fly);
        }
    }
};

}  // namespace

void FlyFlyingSystem(EcsEnv& pEnv) {
    for (Entity& fly : pEnv.Context.Each<FlyFlyingData>()) {
        const Flight flight{pEnv, fly};
        switch (flight.Data.Stage) {
            case 1: flight.Leave(); break;
            case 2: flight.Approach(); break;
            default: flight.Land(); break;
        }
    }
}

}  // namespace Tolvar::Eliminate
