/*
 * Decides what a hit does to a cell that covers several grids. RuleOfBigCell picks the handler for
 * a type; the handler goes from the part that was hit to the whole, which carries the shared hit
 * points, and usually runs Accept, then Damage, then a change of stage or a removal. It answers
 * true when the hit has finished the cell off, false when the cell stays or the hit had no effect.
 * Accept has to come before Damage, since it drops repeats of a wave and sets the busy time that
 * the removal uses. UncoverMermaid stands apart: the ice rule calls it.
 */
#include "board/rules/EliminateRules.h"
#include "board/model/components/Props.h"
#include "board/rules/BezierCurveUtil.h"
#include "board/rules/FlyTargets.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/PropApi.h"
#include "config/tables/Board.h"
#include "framework/logging/HLog.h"

using HMath::HInt;
using HMath::HVector3;
using ZelFramework::HLog;

namespace Tolvar::Eliminate {

namespace {

/// What covers several grids, seen from the part that was hit.
Entity& WholeOf(const Hit& pHit) {
    // The whole must still be alive: the result of Find is used as it is.
    return *pHit.Env.Context.Find(pHit.Cell.Get<BigCellRef>().BigCell);
}

template <class Visit>
void EachPart(const Hit& pHit, Entity& pWhole, Visit&& pVisit) {
    // Parts that are gone already are skipped. The loop runs over the list itself, so a visitor
    // must not add to it or take from it.
    for (const EntityRef ref : pWhole.Get<BigCell>().CellLst) {
        if (Entity* part = pHit.Env.Context.Find(ref)) {
            pVisit(*part);
        }
    }
}

/// One wave counts once, however many parts it reaches.
bool Accept(Hit& pHit, Entity& pWhole, const BigCellRules& pRules) {
    pHit.EliminateFrame = pHit.Ticks(pRules.EliminatingTime);
    // When wave 7 reaches three parts, the first call notes 7 and goes on; the other two find it
    // in the list and answer false, so one hit point is lost and not three. A whole without an
    // EliDataRecord takes each hit as a new one.
    if (auto* record = pWhole.TryGet<EliDataRecord>()) {
        if (std::ranges::find(record->EliIndexLst, pHit.Data.EliIndex) != record->EliIndexLst.end()) {
            return false;
        }
        record->EliIndexLst.push_back(pHit.Data.EliIndex);
        record->CurFrame = 0;
    }
    return !pHit.IsRefusedBomb(pWhole, pRules.BombEliminateCountLimit);
}

/// The hit points that are left.
int Damage(const Hit& pHit, Entity& pWhole) {
    // A reference into the whole, so the decrement at the end changes the component itself. Record
    // gets the value from before the hit.
    int& hp = pWhole.Get<Hp>().Value;
    pHit.Record(hp);
    std::vector<GridPosition> places;
    EachPart(pHit, pWhole, [&](const Entity& pPart) { places.push_back(pPart.Get<GridPos>().Value); });
    pHit.Env.EliminateApi->TryAddExtraPropInfo(pHit.Data, places);
    // Drops below zero when the whole was at zero already, which is why callers treat more than
    // zero, zero and less as three cases.
    return --hp;
}

/// What the table says of the hit points that are left holds for all parts.
void ChangeStage(const Hit& pHit, Entity& pWhole, int pHp) {
    pHit.Logic.UpdateBigCell(pWhole, pHit.Type(), ColorType::None, pHp, pWhole.Get<GridPos>().Value);
    // Copied after UpdateBigCell, so the parts take the row that the whole holds from now on.
    // Their score comes from the same row, which keeps the two in step.
    const CellCfg row = pWhole.Get<CellCfg>();
    EachPart(pHit, pWhole, [&](Entity& pPart) {
        pPart.Replace<Score>({row.Cfg->GoalScore});
        pPart.Replace<CellCfg>(row);
    });
}
void ShowStage(const Hit& pHit, Entity& pWhole, int pHp) {
    ChangeStage(pHit, pWhole, pHp);
    pHit.Env.ViewApi->OnHpChanged(pWhole, pHp, -1);
}

/// Its grid is busy for so long.
void RemovePart(const Hit& pHit, Entity& pPart, int pDestroyTicks, int pBusyTicks) {
    // Part and grid get separate countdowns: pDestroyTicks for the cell, pBusyTicks for the grid.
    // Replace<Mid>() without a value drops the grid's link to the part, so from there on the part
    // can be reached only through its own reference.
    pHit.Logic.OnCellHpZero(pPart);
    pPart.Replace<DestroyCell>({.TargetFrame = pDestroyTicks});
    Entity& grid = *pHit.Logic.GetGrid(pPart.Get<GridPos>().Value);
    grid.Replace<Mid>();
    LogicApi::SetGridState(grid, GridState::Eliminating);
    grid.Replace<EliminatingCell>({.TargetFrame = pBusyTicks});
}

// The grids stay busy for EliminateFrame ticks, so that must be set before. pIsGoal is false for
// kinds that have counted their goals hit by hit. The answer is true on every path, so handlers
// can return it directly.
bool Remove(const Hit& pHit, Entity& pWhole, int pDestroyTicks, bool pIsGoal = true) {
    EachPart(pHit, pWhole, [&](Entity& pPart) { RemovePart(pHit, pPart, pDestroyTicks, pHit.EliminateFrame); });
    pWhole.Replace<DestroyCell>({.TargetFrame = pDestroyTicks});
    if (pIsGoal) {
        pHit.Logic.TryCollectGoal(pHit.Cell);
    }
    pHit.Env.ViewApi->Tell(pWhole, {ViewCmdType::CellDestroy});
    return true;
}

// pTime is still to be converted by Ticks, unlike the tick counts that RemovePart takes. Rocket
// boxes use this lock for their door too.
void LockParts(const Hit& pHit, Entity& pWhole, int pTime) {
    EachPart(pHit, pWhole, [&](Entity& pPart) {
        pPart.Replace<LockCellEliminate>(
            {.TargetFrame = pHit.Ticks(pTime), .LockReason = CellLockReason::CabinetDoorDestroy});
    });
}

// ---- Dolphins and shark cages

bool HitPlain(Hit& pHit) {
    Entity& whole = WholeOf(pHit);
    const CellConfigs& cells = pHit.Cfg.Cells;
    const BigCellRules& rules = pHit.Type() == CellType::Dolphin ? cells.DolphinCfg : cells.SharkCageCfg;
    if (!Accept(pHit, whole, rules)) {
        return false;
    }
    const int hp = Damage(pHit, whole);
    pHit.Vibrate();
    // From 2 a hit leads to 1 and a new stage, from 1 to 0 and the removal. A further hit gives -1
    // and passes both tests by without a change of stage.
    if (hp > 0) {
        ShowStage(pHit, whole, hp);
    }
    if (hp != 0) {
        return false;
    }
    pHit.Logic.OnCellDestroy(whole, true);
    return Remove(pHit, whole, pHit.Ticks(rules.DestroyCellTime));
}

// ---- Cabinets: a door, then eight things in it

bool HitCabinet(Hit& pHit) {
    // By the hit points that are left: at 9 the door is still shut, at 8 it opens, and 7 down to 0
    // take out one thing each, which makes eight goals.
    constexpr int ClosedHp = 9, ShelfHp = 7;
    Entity& whole = WholeOf(pHit);
    const CabinetConfig& cfg = pHit.Cfg.Cells.CabinetCfg;
    if (!Accept(pHit, whole, cfg)) {
        return false;
    }
    const int hp = Damage(pHit, whole);
    // Remove counts the goal of the last thing, so this path must not reach the count further
    // down.
    if (hp == 0) {
        pHit.Vibrate();
        pHit.Logic.OnCellDestroy(whole, true);
        return Remove(pHit, whole, pHit.Ticks(cfg.DestroyCellTime));
    }
    if (hp < 0) {
        return false;
    }
    ChangeStage(pHit, whole, hp);
    // Behind the shut door the parts answer to another set of reasons than once it is open.
    EachPart(pHit, whole, [&](Entity& pPart) {
        pPart.Replace<EliminateReasonCfg>({hp == ClosedHp ? cfg.EliReasonSet_9 : cfg.EliReasonSet});
    });
    if (hp <= ShelfHp) {
        pHit.Logic.TryCollectGoal(pHit.Cell);
    }
    if (hp < ClosedHp) {
        pHit.Vibrate();
    }
    pHit.Env.ViewApi->OnHpChanged(whole, hp, hp + 1);
    // Only the hit that opens the door locks the parts; those before and after it do not.
    if (hp == ClosedHp - 1) {
        LockParts(pHit, whole, cfg.DestroyCabinetDoorLockTime);
    }
    return false;
}

// ---- Sunflowers: a line that gets shorter, part by part

bool HitSunflower(Hit& pHit) {
    Entity& whole = WholeOf(pHit);
    const BigCellRules& rules = pHit.Cfg.Cells.SunflowerCfg;
    if (!Accept(pHit, whole, rules)) {
        return false;
    }
    const int hp = Damage(pHit, whole);
    pHit.Vibrate();
    if (hp < 0) {
        return false;
    }
    const int busy = pHit.EliminateFrame;
    const int destroyTicks = pHit.Ticks(rules.DestroyCellTime);
    // A reference to the whole's own list: what is taken from its back is gone for ShowStage and
    // for later hits as well.
    std::vector<EntityRef>& parts = whole.Get<BigCell>().CellLst;

    // The next part goes when the last one has gone.
    const auto removeLast = [&](int pEarlier) {
        if (!whole.Has<SunflowerData>()) {
            whole.Add<SunflowerData>();
        }
        const int now = pHit.Logic.GetCurTick();
        int& completed = whole.Get<SunflowerData>().ChildEliminateCompletedFrame;
        // Removals queue up. With now at 100, busy at 10 and nothing pending, the first part
        // completes at 110 and a second in the same hit at 120, so their grids are busy for 10 and
        // 20 ticks. A hit at 105 goes on from 120 to 130, which makes 25.
        completed = std::max(completed, now) + busy;
        Entity& part = *pHit.Env.Context.Find(parts.back());
        parts.pop_back();
        RemovePart(pHit, part, destroyTicks, completed - now - pEarlier);
        return pHit.Logic.GetGrid(part.Get<GridPos>().Value);
    };
    if (hp > 0) {
        // The line keeps two parts more than it has hit points. With 1 left, a line of five loses
        // two from the back and three stay.
        const size_t left = static_cast<size_t>(hp) + 2;
        while (parts.size() > left) {
            Entity* grid = removeLast(0);
            if (!grid->Has<BunnyDataComp>()) {
                grid->Add<BunnyDataComp>();
            }
            // The flag goes on the grid, since the part itself is on its way out.
            grid->Get<BunnyDataComp>().TurnDestroyFlag = true;
        }
        // After the loop, so that only parts still in the list get the new row.
        ShowStage(pHit, whole, hp);
        return false;
    }
    // Looked up before the loop empties the list, because the goal is collected from it
    // afterwards.
    Entity& root = *pHit.Env.Context.Find(parts.front());
    while (!parts.empty()) {
        // The last two grids are free a little earlier. With busy at 10, nothing pending and three
        // parts left, they are busy for 10, then 20 - 5 = 15, then 30 - 10 = 20 ticks.
        removeLast(parts.size() == 1 ? busy : parts.size() == 2 ? busy / 2 : 0);
    }
    // Remove would find no parts in the emptied list, so its closing steps are done here.
    whole.Replace<DestroyCell>({.TargetFrame = destroyTicks});
    pHit.Logic.TryCollectGoal(root);
    pHit.Logic.OnCellDestroy(whole, true);
    pHit.Env.ViewApi->Tell(whole, {ViewCmdType::CellDestroy});
    return true;
}

// ---- Blinds over other cells

bool HitPersiennes(Hit& pHit) {
    Entity& whole = WholeOf(pHit);
    const PersiennesConfig& cfg = pHit.Cfg.Cells.PersiennesCfg;
    int& hp = whole.Get<Hp>().Value;
    // Accept is not used here, so a wave that reaches three parts takes up to three hit points.
    // This test keeps an opened blind from being counted below zero.
    if (hp == 0) {
        return false;
    }
    pHit.Record(hp);
    if (--hp != 0) {
        pHit.Env.ViewApi->OnHpChanged(whole, hp, -1);
        pHit.Vibrate();
        return false;
    }
    pHit.EliminateFrame = pHit.Ticks(cfg.LockTimeAfterOpen);
    EachPart(pHit, whole, [&](Entity& pPart) {
        pHit.Logic.OnCellHpZero(pPart);
        pPart.Replace<DestroyCell>();
        Entity& grid = *pHit.Logic.GetGrid(pPart.Get<GridPos>().Value);
        // Blinds lie in Top, so RemovePart, which empties Mid, does not fit: what lies beneath has
        // to keep its place. The grid is locked and not marked as eliminating.
        grid.Replace<Top>();
        pHit.Logic.LockGrid(grid, GridLockReason::PersiennesOpen, pHit.EliminateFrame);
    });
    whole.Replace<DestroyCell>({.TargetFrame = pHit.Ticks(cfg.DestroyTime)});
    pHit.Logic.TryCollectGoal(pHit.Cell);
    pHit.Logic.OnCellDestroy(whole, true);
    pHit.Env.ViewApi->Tell(whole, {ViewCmdType::CellDestroy});
    pHit.Vibrate();
    return true;
}

// ---- Light boxes and jellyfish, which look at colours

bool HitLightBox(Hit& pHit) {
    Entity& whole = WholeOf(pHit);
    const BigCellRules& rules = pHit.Cfg.Cells.LightBoxCfg;
    if (!Accept(pHit, whole, rules)) {
        return false;
    }
    std::vector<ColorType>& lights = whole.Get<LightBoxData>().RemainColors;
    // ColorRound must find its own colour; other reasons take the first light. With red and blue
    // left, ColorRound in blue puts out blue, another reason red. When no light is left both ways
    // give end(), and the hit costs no hit point.
    const auto light =
        pHit.Data.Reason == EliminateReason::ColorRound ? std::ranges::find(lights, pHit.Data.Color) : lights.begin();
    if (light == lights.end()) {
        return false;
    }
    // Copied first, since erase invalidates the iterator and the view needs the colour later.
    const ColorType color = *light;
    lights.erase(light);
    const int hp = Damage(pHit, whole);
    if (hp > 0) {
        ShowStage(pHit, whole, hp);
        pHit.Env.ViewApi->Tell(whole, {.Cmd = ViewCmdType::DestroyColor, .TargetColor = color});
        pHit.Vibrate();
        return false;
    }
    pHit.Logic.OnCellDestroy(whole, true);
    Remove(pHit, whole, pHit.Ticks(rules.DestroyCellTime));
    pHit.Vibrate(EVibrationType::VibrateHeavyShort);
    // Started after Remove, when the grids no longer hold the box in Mid.
    pHit.Env.PropApi->Process_Prop(whole, pHit.Env.Settings->Skill(SkillName::LightBoxBomb));
    return true;
}

bool HitJellyFish(Hit& pHit) {
    Entity& whole = WholeOf(pHit);
    const BigCellRules& rules = pHit.Cfg.Cells.JellyFishCfg;
    if (!Accept(pHit, whole, rules)) {
        return false;
    }
    JellyFishData& data = whole.Get<JellyFishData>();
    if (pHit.Data.Reason == EliminateReason::ColorRound) {
        // A rainbow takes many pieces around it, which count as one.
        const EntityRef rainbow = pHit.Data.ParentEntity;
        // The colour is tested first, so a rainbow is noted only for a piece of the right colour.
        // Without a parent the colour alone decides.
        if (pHit.Data.Color != data.Color || (rainbow && !data.logicEntities.Add(rainbow))) {
            return false;
        }
    }
    const int hp = Damage(pHit, whole);
    // Goals are counted hit by hit, the last one included, so Remove is told below not to count
    // again.
    pHit.Logic.TryCollectGoal(pHit.Cell);
    if (hp > 0) {
        ShowStage(pHit, whole, hp);
        pHit.Env.ViewApi->Tell(whole, {.Cmd = ViewCmdType::DestroyColor, .TargetColor = pHit.Data.Color});
        pHit.Vibrate();
        return false;
    }
    pHit.Logic.OnCellDestroy(whole, true);
    pHit.Vibrate(EVibrationType::VibrateHeavyShort);
    return Remove(pHit, whole, pHit.Ticks(rules.DestroyCellTime), false);
}

// ---- The punch-strength tester: its own service ends it

bool HitPunchStrengthTester(Hit& pHit) {
    constexpr int OpenHp = 3;
    Entity& whole = WholeOf(pHit);
    const PunchStrengthTesterConfig& cfg = pHit.Cfg.Cells.PunchStrengthTesterCfg;
    if (!Accept(pHit, whole, cfg)) {
        return false;
    }
    const int hp = Damage(pHit, whole);
    if (hp > 0) {
        pHit.Logic.OnPunchStrengthTesterDamaged(whole, hp);
        // The old value is hp + 1, as Damage takes exactly one.
        pHit.Logic.SyncPunchStrengthTesterAfterHpChange(whole, hp, hp + 1);
        pHit.Vibrate(hp == OpenHp ? EVibrationType::VibrateHeavyShort : EVibrationType::VibrateMediumShort);
    }
    if (hp != 0) {
        return false;
    }
    pHit.Logic.TryUnregisterPunchStrengthTesterBigCell(whole);
    if (whole.Has<PunchStrengthTesterCheckData>()) {
        whole.Remove<PunchStrengthTesterCheckData>();
    }
    // The wait and the twinkle follow each other, so their ticks are added. The grids are locked
    // on this path, not emptied as in RemovePart.
    whole.Replace<DestroyCell>({.TargetFrame = pHit.Ticks(cfg.WaitToTwinkleTime) + pHit.Ticks(cfg.TwinkleTime)});
    pHit.Logic.LockPunchStrengthTesterFootprintGrids(whole);
    pHit.Logic.TryCollectGoal(pHit.Cell);
    pHit.Logic.OnCellDestroy(whole, true);
    pHit.Env.ViewApi->OnHpChanged(whole, 0, 1);
    pHit.Env.ViewApi->PunchStrengthTesterPlayDeathTwinkle(whole);
    return true;
}

// ---- Rocket boxes: a door, then four rockets

/// False when no rocket of the colour is left.
bool FireRocket(const Hit& pHit, Entity& pWhole) {
    constexpr int Targets = 2, CurveSteps = 10;
    const RocketConfig& cfg = pHit.Cfg.Cells.RocketCfg;
    const bool isByColor = pHit.Data.Reason == EliminateReason::ColorRound;
    Entity* rocket = nullptr;
    int id = 0, number = 0;
    EachPart(pHit, pWhole, [&](Entity& pPart) {
        ++number;
        // On a part, Hp tells whether its rocket still waits; on the whole it counts the stages.
        // The first waiting rocket is taken, for ColorRound the first in its colour. number runs
        // over all parts visited, so id is the place of the chosen one, counted from 1.
        if (!rocket && pPart.Get<Hp>().Value != 0 && (!isByColor || pPart.Get<RocketData>().Color == pHit.Data.Color)) {
            rocket = &pPart;
            id = number;
        }
    });
    if (!rocket) {
        HLog::Warning("无匹配颜色：{0}", pHit.Data.Color);
        return false;
    }
    // Zero marks the rocket as fired, so the next hit picks another. Its goal is counted here,
    // which is why HitRocket removes the box without one.
    rocket->Get<Hp>().Value = 0;
    pHit.Logic.TryCollectGoal(*rocket);

    const HVector3 launch = rocket->Get<Position>().Value + HVector3(0, HInt(cfg.BigRocketFlyHeight_100) / 100, 0);
    EliminateRocketDatas flights = {.Id = id, .FlyStage1Time = static_cast<float>(cfg.BigRocketFlyTime) / 1000};
    auto& rand = pHit.Env.EliminateRand.Rand;
    for (const GridPosition target : FlyTargets(pHit.Env).FindRocketTargets(Targets)) {
        const HVector3 end = pHit.Logic.TransformGPos2HVec3(target);
        const auto& [minHeight, maxHeight] = cfg.SmallRocketCtrlYOffsetRange_100;
        const auto& [minWidth, maxWidth] = cfg.SmallRocketCtrlXOffsetRange_100;
        // Height, side and width are drawn in this order from a shared generator; another order
        // would change the results of later draws.
        const HInt height = HInt(rand.GetInt(minHeight, maxHeight)) / 100;
        const bool isRight = rand.GetInt(0, 2) == 1;
        const HInt width = HInt(rand.GetInt(minWidth, maxWidth)) / 100;
        // Halfway across, moved sideways by the width and lifted above the higher end, so the path
        // bows upwards.
        const HVector3 ctrl = {(launch.x + end.x) / 2 + (isRight ? width : -width),
                               HMath::HMathUtil::Max(launch.y, end.y) + height, 0};
        // In milliseconds: a curve of length 6 at a setting of 1200 gives 6 / 1200 * 100 * 1000 =
        // 500, and the view gets 0.5 seconds.
        const HInt time = BezierCurveUtil::CalculateBezier2Distance(launch, ctrl, end, CurveSteps) /
                          cfg.SmallRocketFlyVelocity_100 * 100 * 1000;
        flights.Datas.push_back({(time / 1000).RawFloat(), end, ctrl});

        // Both stages count, 800 and 500 milliseconds making 1300, so the hit lands when the small
        // rocket arrives. The flight entity gets the same ticks.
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

bool HitRocket(Hit& pHit) {
    constexpr int OpenHp = 4;
    Entity& whole = WholeOf(pHit);
    const RocketConfig& cfg = pHit.Cfg.Cells.RocketCfg;
    // Read before Damage. The hit from 5 to 4 only opens the door; the four after it fire one
    // rocket each, and the last of them removes the box.
    const bool isOpen = whole.Get<Hp>().Value <= OpenHp;
    // Accept comes first, so that a wave fires a single rocket; FireRocket comes before Damage, so
    // that a colour without a rocket costs no hit point.
    if (!Accept(pHit, whole, isOpen ? cfg : pHit.Cfg.Cells.Rocket1Cfg) || (isOpen && !FireRocket(pHit, whole))) {
        return false;
    }
    pHit.EliminateFrame = pHit.Ticks(cfg.EliminatingTime);
    const int hp = Damage(pHit, whole);
    pHit.Vibrate();
    if (hp == 0) {
        pHit.Logic.OnCellDestroy(whole, true);
        return Remove(pHit, whole, pHit.Ticks(cfg.DestroyCellTime), false);
    }
    ChangeStage(pHit, whole, hp);
    // Later hits have been shown by EliminateBigRocket already.
    if (hp == OpenHp) {
        pHit.Env.ViewApi->OnHpChanged(whole, hp, -1);
        LockParts(pHit, whole, cfg.DestroyRocketDoorLockTime);
    }
    return false;
}

// ---- Parterres, which leave grass around them

void Plant(const Hit& pHit, Entity& pWhole) {
    constexpr int GrassHp = 2;
    const PurpleGrassConfig& cfg = pHit.Cfg.Cells.PurpleGrassCfg;
    const GridPosition anchor = pWhole.Get<GridPos>().Value;
    // Four by four places: for an anchor at (3, 3), rows and columns 2 to 5.
    for (int row = anchor.Row - 1; row <= anchor.Row + 2; ++row) {
        for (int column = anchor.Column - 1; column <= anchor.Column + 2; ++column) {
            const GridPosition place = {row, column};
            Entity* grid = pHit.Logic.GetGrid(place);
            if (!grid || !LogicApi::IsInCurBoard(*grid)) {
                continue;
            }
            // The place is noted now although the grass comes only after GenTime, so a second
            // parterre going off in between orders no second grass and adds no second goal.
            if (pHit.Logic.GetPurpleGrassCtrl().Children.Add(place)) {
                EliData data = pHit.NewHit(EliminateReason::ConvertToOtherCell, EliType::ParterreConvert);
                data.SrcEntity = pWhole;
                pHit.Env.GenerateApi->DelayConvertToOtherCell(
                    pHit.Ticks(cfg.GenTime), data, CellGeneratingType::GenerateByParterreConvert,
                    {.Type = CellType::PurpleGrass, .Hp = GrassHp}, *grid, 0, pHit.Ticks(cfg.LockTime));
                pHit.Logic.TryAddGoal(LogicApi::PurpleGrassGoal);
                continue;
            }
            Entity* grass = grid->CellIn<Bottom>();
            // Reached for places noted before: grass with one hit point is raised to two. Where
            // the grass is still to come, nothing is done.
            if (grass && grass->Get<Cell>().CellType == CellType::PurpleGrass && grass->Get<Hp>().Value == 1) {
                pHit.Logic.UpdateCell(*grass, CellType::PurpleGrass, ColorType::None, GrassHp, place);
                pHit.Env.ViewApi->OnHpChanged(*grass, GrassHp, -1);
            }
        }
    }
}

bool HitParterre(Hit& pHit) {
    Entity& whole = WholeOf(pHit);
    const BigCellRules& rules = pHit.Cfg.Cells.ParterreCfg;
    if (!Accept(pHit, whole, rules)) {
        return false;
    }
    const int hp = Damage(pHit, whole);
    pHit.Vibrate();
    if (hp > 0) {
        ShowStage(pHit, whole, hp);
    }
    if (hp != 0) {
        return false;
    }
    Plant(pHit, whole);
    return Remove(pHit, whole, pHit.Ticks(rules.DestroyCellTime));
}

// ---- Nests, which throw birds and go when they have

bool HitNest(Hit& pHit) {
    Entity& whole = WholeOf(pHit);
    const NestConfig& cfg = pHit.Cfg.Cells.NestCfg;
    // A nest at zero may still be throwing. Later hits stop here, before Accept notes their wave
    // and Damage goes below zero.
    if (whole.Get<Hp>().Value == 0 || !Accept(pHit, whole, cfg)) {
        return false;
    }
    const int hp = Damage(pHit, whole);
    pHit.Vibrate();
    if (hp > 0) {
        ShowStage(pHit, whole, hp);
    } else if (hp == 0) {
        const BigCellSize& size = whole.Get<BigCellSize>();
        ThrowCellData data = pHit.Throw(whole, cfg.Throw, ThrowingTargetSelector::Nest);
        data.CellParams = LogicApi::PackageParams(size.Value2, size.Value1);
        // The nest goes with its throwing and not with this hit, hence the answer false even at
        // zero.
        data.IsDelayDestroySrcCell = true;
        pHit.Env.PropApi->StartThrowing(data);
        pHit.Logic.OnCellDestroy(whole, true);
    }
    return false;
}

}  // namespace

// True only for the last part. With three parts, the first two calls shorten the list and answer
// false; the third collects the goal, hits the places of the whole and ends it. HitIce counts
// mermaids by this answer.
bool UncoverMermaid(const Hit& pHit, Entity& pPart) {
    constexpr int PartTicks = 5;
    Entity& whole = *pHit.Env.Context.Find(pPart.Get<BigCellRef>().BigCell);
    std::vector<EntityRef>& parts = whole.Get<BigCell>().CellLst;
    pHit.Logic.OnCellHpZero(pPart);
    std::erase(parts, EntityRef(pPart));
    pHit.Logic.GetGrid(pPart.Get<GridPos>().Value)->Replace<BottomCollection>();
    pPart.Replace<DestroyCell>({.TargetFrame = PartTicks});
    if (!parts.empty()) {
        return false;
    }
    pHit.Logic.TryCollectGoal(pPart);
    // GPosLst still names all places, while CellLst is empty by now.
    for (const GridPosition place : whole.Get<BigCell>().GPosLst) {
        if (Entity* grid = pHit.Logic.GetGrid(place)) {
            EliData data = pHit.NewHit(EliminateReason::Mermaid, EliType::Mermaid);
            data.Color = pPart.Get<CellColor>().Value;
            data.SrcEntity = whole;
            pHit.Env.EliminateApi->EliminateGrid(*grid, data);
        }
    }
    whole.Replace<DestroyCell>({.TargetFrame = pHit.Ticks(pHit.Cfg.Cells.MermaidCfg.DestroyCellTime)});
    pHit.Logic.OnCellDestroy(whole, true);
    pHit.Vibrate();
    pHit.Env.RecordEliDataItem(EliDataItemType::Eliminate, CellType::Mermaid, ColorType::None, 0);
    return true;
}

// A type without a case gets an empty rule. Nest passes stays too, in line with HitNest, which
// never answers true.
EliminateRule RuleOfBigCell(CellType pType) {
    constexpr bool isAlwaysPlain = false, stays = false;
    switch (pType) {
        case CellType::Dolphin:
        case CellType::SharkCage:
            return {HitPlain, isAlwaysPlain};
        case CellType::Cabinet:
            return {HitCabinet, isAlwaysPlain};
        case CellType::Sunflower:
            return {HitSunflower, isAlwaysPlain};
        case CellType::Persiennes:
            return {HitPersiennes, isAlwaysPlain};
        case CellType::LightBox:
            return {HitLightBox, isAlwaysPlain};
        case CellType::JellyFish:
            return {HitJellyFish, isAlwaysPlain};
        case CellType::PunchStrengthTester:
            return {HitPunchStrengthTester, isAlwaysPlain};
        case CellType::Rocket:
            return {HitRocket, isAlwaysPlain};
        case CellType::Parterre:
            return {HitParterre, isAlwaysPlain};
        case CellType::Nest:
            return {HitNest, isAlwaysPlain, stays};
        default:
            return {};
    }
}

}  // namespace Tolvar::Eliminate
