/*
 * Runs a big cell that first loses a door and then fires its parts one at a time, each at up to
 * two places on the board. A hit goes from HitRocket to FireRocket, which spends one part, asks
 * FindTargets for places and queues a delayed hit on each. Every flight also gets an entity with
 * RocketFlyData that lasts as long as the delay. RocketFlySystem clears these entities when due,
 * and the rules report the kind as acting while one exists.
 */
#include "board/rules/BezierCurveUtil.h"
#include "board/rules/FlyTargets.h"
#include "board/rules/LogicSystems.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"
#include "framework/logging/HLog.h"

using HMath::HInt;
using HMath::HVector3;
using ZelFramework::HLog;

namespace Tolvar::Eliminate {
namespace {

/// The most worthy. Fewer when there is nothing left to aim at.
std::vector<GridPosition> FindTargets(EcsEnv& pEnv, int pCount) {
    using Targets = FlyTargets::Targets;
    const FlyTargets worthy(pEnv);
    std::vector<GridPosition> places;
    // This is unsigned, so places must never outgrow pCount; each branch below compares sizes
    // before it takes a whole list.
    const auto missing = [&] { return static_cast<size_t>(pCount) - places.size(); };
    const auto take = [&](const Entity* pTarget) { places.push_back(pTarget->Get<GridPos>().Value); };
    // The list comes by value, so drawn entries can be erased without touching the caller's list,
    // and no entry is drawn twice.
    const auto drawMissing = [&](Targets pFrom) {
        while (missing() > 0 && !pFrom.empty()) {
            const auto drawn = pEnv.EliminateRand.Rand.GetInt(0, static_cast<int>(pFrom.size()));
            take(pFrom[static_cast<size_t>(drawn)]);
            pFrom.erase(pFrom.begin() + drawn);
        }
    };

    Targets targets = worthy.FillTargets(false);
    // Too few targets means all of them are taken, and the rest is drawn from the wider FillGrid
    // list.
    if (targets.size() < missing()) {
        std::ranges::for_each(targets, take);
        drawMissing(worthy.FillGrid());
        return places;
    }
    // Whole ranks of equal score as long as they fit, and some of the next. Other rockets come last.
    Targets rank, rockets;
    // With pCount 2 and scores 9, 7, 7, 5, the 9 is taken, one of the two 7s is drawn at random,
    // and the 5 is never reached.
    while (!targets.empty()) {
        rank.clear();
        const auto score = [](const Entity* pCell) { return pCell->Get<Score>().Value; };
        const int best = score(*std::ranges::max_element(targets, {}, score));
        // Walking backwards keeps the indices still to be visited valid after an erase.
        for (size_t i = targets.size(); i-- > 0;) {
            if (score(targets[i]) == best) {
                const bool isRocket = targets[i]->Get<Cell>().CellType == CellType::Rocket;
                (isRocket ? rockets : rank).push_back(targets[i]);
                targets.erase(targets.begin() + static_cast<std::ptrdiff_t>(i));
            }
        }
        if (rank.size() > missing()) {
            drawMissing(rank);
            return places;
        }
        std::ranges::for_each(rank, take);
    }
    // Reached only when the other targets did not overfill the count; it draws nothing if the
    // count is already met.
    drawMissing(rockets);
    return places;
}

/// False when no rocket of the colour is left.
bool FireRocket(const Hit& pHit, Entity& pWhole) {
    constexpr int Targets = 2, CurveSteps = 10;
    const RocketConfig& cfg = pHit.Cfg.Cells.RocketCfg;
    const bool isByColor = pHit.Data.Reason == EliminateReason::ColorRound;
    Entity* rocket = nullptr;
    int id = 0, number = 0;
    // Parts are numbered from 1 in visiting order, and the first unspent one wins. Only a
    // ColorRound hit also asks for a matching colour.
    LogicApi::EachPart(pWhole, [&](Entity& pPart) {
        ++number;
        if (!rocket && pPart.Get<Hp>().Value != 0 && (!isByColor || pPart.Get<RocketData>().Color == pHit.Data.Color)) {
            rocket = &pPart;
            id = number;
        }
    });
    if (!rocket) {
        HLog::Warning("无匹配颜色：{0}", pHit.Data.Color);
        return false;
    }
    // Zero marks this part as spent, so the next call passes over it. The hit points of the whole
    // are lowered separately in HitRocket.
    rocket->Get<Hp>().Value = 0;
    pHit.Logic.TryCollectGoal(*rocket);

    const HVector3 launch = rocket->Get<Position>().Value + HVector3(0, HInt(cfg.BigRocketFlyHeight_100) / 100, 0);
    EliminateRocketDatas flights = {.Id = id, .FlyStage1Time = static_cast<float>(cfg.BigRocketFlyTime) / 1000};
    auto& rand = pHit.Env.EliminateRand.Rand;
    // With no targets the loop is skipped, yet the rocket is still spent and the view still told.
    for (const GridPosition target : FindTargets(pHit.Env, Targets)) {
        const HVector3 end = pHit.Logic.TransformGPos2HVec3(target);
        const auto& [minHeight, maxHeight] = cfg.SmallRocketCtrlYOffsetRange_100;
        const auto& [minWidth, maxWidth] = cfg.SmallRocketCtrlXOffsetRange_100;
        const HInt height = HInt(rand.GetInt(minHeight, maxHeight)) / 100;
        const bool isRight = rand.GetInt(0, 2) == 1;
        const HInt width = HInt(rand.GetInt(minWidth, maxWidth)) / 100;
        // The control point lies above the higher end of the flight and to one side of its middle,
        // on a side chosen by an even draw.
        const HVector3 ctrl = {(launch.x + end.x) / 2 + (isRight ? width : -width),
                               HMath::HMathUtil::Max(launch.y, end.y) + height, 0};
        // The velocity is in hundredths per second and the result in milliseconds: a distance of 6
        // at 1200 gives 6 / 1200 * 100 * 1000 = 500.
        const HInt time = BezierCurveUtil::CalculateBezier2Distance(launch, ctrl, end, CurveSteps) /
                          cfg.SmallRocketFlyVelocity_100 * 100 * 1000;
        flights.Datas.push_back({(time / 1000).RawFloat(), end, ctrl});

        // The delay covers the big rocket's own flight first. The marker entity and the delayed
        // hit share it, so both end together.
        const int ticks = pHit.Env.Clock.Ticks(cfg.BigRocketFlyTime + time);
        Entity& flight = pHit.Env.Context.CreateEntity();
        flight.Add<RocketFlyData>({.TargetFrame = ticks});
        pHit.Env.EliminateApi->DelayEliminateGrid(
            *pHit.Logic.GetGrid(target), pHit.NewHit(EliminateReason::SpecialCellEliminate, EliType::Rocket), ticks);
        pHit.Logic.AddOpEffectTag(flight, pHit.Logic.GetUseStep(), 0, EliType::Rocket, -1);
    }
    pHit.Env.ViewApi->EliminateBigRocket(pWhole, flights);
    return true;
}

/// A door, then four rockets.
bool HitRocket(Hit& pHit) {
    constexpr int OpenHp = 4;
    Entity& whole = pHit.Whole();
    const RocketConfig& cfg = pHit.Cfg.Cells.RocketCfg;
    const bool isOpen = whole.Get<Hp>().Value <= OpenHp;
    // The order matters: FireRocket spends a part, so it may run only after Accept has agreed. If
    // it finds no rocket, the whole takes no damage.
    if (!pHit.Accept(whole, isOpen ? cfg : pHit.Cfg.Cells.Rocket1Cfg) || (isOpen && !FireRocket(pHit, whole))) {
        return false;
    }
    pHit.EliminateFrame = pHit.Ticks(cfg.EliminatingTime);
    const int hp = pHit.Damage(whole);
    pHit.Vibrate();
    if (hp == 0) {
        pHit.Logic.OnCellDestroy(whole, true);
        return pHit.Remove(whole, pHit.Ticks(cfg.DestroyCellTime), false);
    }
    pHit.ChangeStage(whole, hp);
    // Still at or above the limit after the hit, so it was the door that was struck. If a hit
    // takes one point, 5 becomes 4: the door opens and the parts are locked for a while, and the
    // next hit is the first to fire.
    if (hp >= OpenHp) {
        pHit.Env.ViewApi->OnHpChanged(whole, hp, -1);
    }
    if (hp == OpenHp) {
        pHit.LockParts(whole, cfg.DestroyRocketDoorLockTime);
    }
    return false;
}

// The limit of 4 must stay equal to OpenHp in HitRocket, or the reasons accepted would not fit the
// stage being hit.
BigForm FormOfRocket(const CellConfigs& pCells, const Entity& pWhole) {
    const bool isOpen = pWhole.Get<Hp>().Value <= 4;
    return {&pCells.RocketCfg, isOpen ? pCells.RocketCfg.EliReasonSet : pCells.Rocket1Cfg.EliReasonSet};
}

/// A digit for the colour of each rocket, from the last one.
void TieRocket(EcsEnv&, Entity& pWhole) {
    // For 3142 the first part visited gets 2, then 4, 1 and 3. Parts beyond the last digit get 0.
    int colors = pWhole.Get<BigCellSize>().Value1;
    LogicApi::EachPart(pWhole, [&](Entity& pPart) {
        pPart.Replace<RocketData>({static_cast<ColorType>(colors % 10)});
        colors /= 10;
    });
}

}  // namespace

// Removes only the markers; the hits on the targets were queued on their own and do not depend on
// this.
void RocketFlySystem(EcsEnv& pEnv) {
    for (Entity& flight : pEnv.Context.Each<RocketFlyData>()) {
        if (IsDue(flight.Get<RocketFlyData>())) {
            flight.Destroy();
        }
    }
}

constinit const KindRules RocketRules = {.Hit = HitRocket,
                                         .KnowsConversion = false,
                                         .Form = FormOfRocket,
                                         .Tie = TieRocket,
                                         .LayerScore = &GoalLayerCalculateConfig::RocketScore,
                                         .CountsInView = true,
                                         .IsActing = HasAny<RocketFlyData>};

}  // namespace Tolvar::Eliminate
