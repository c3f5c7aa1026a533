/*
 * Decides what a hit does to obstacles that are single cells or members of a group. RuleOfObstacle
 * picks the handler for a type; it tests whether the hit counts, records it, lowers the hit points
 * and either leaves the cell in place or destroys it, answering true when the cell is finished.
 * Groups share a control component with their children and counters. When such a counter runs out,
 * the handler sends delayed hits with the group's own reason to the rest, and these come back
 * through the same handler, which then clears the cell outright.
 */
#include "board/rules/EliminateRules.h"
#include "board/model/components/Props.h"
#include "board/rules/BezierCurveUtil.h"
#include "board/rules/EventApi.h"
#include "board/rules/PropApi.h"
#include "config/tables/Board.h"
#include "framework/core/EventIds.h"
#include "framework/logging/HLog.h"

using HMath::HInt;
using HMath::HVector3;
using ZelFramework::EliminateEvent;
using ZelFramework::HLog;

namespace Tolvar::Eliminate {

namespace {

bool Has(const std::vector<GridPosition>& pPlaces, GridPosition pPlace) {
    return std::ranges::find(pPlaces, pPlace) != pPlaces.end();
}

// ---- The steps that obstacles share

void Count(Hit& pHit, bool pIsFelt = true) {
    pHit.Record(pHit.Cell.Get<Hp>().Value, pHit.Cell.Get<CellColor>().Value);
    pHit.EliminateFrame = pHit.Ticks(pHit.Cfg.Logic.EliminatingTime);
    if (pIsFelt) {
        pHit.Vibrate();
    }
}

/// False for a bomb too many.
bool Accept(Hit& pHit, bool pIsFelt = true) {
    // A refused bomb ends here, before anything is recorded, felt or damaged.
    if (pHit.IsRefusedBomb(pHit.Cell, 1)) {
        return false;
    }
    Count(pHit, pIsFelt);
    return true;
}

/// One hit point less, or all of them. True when none is left.
bool Damage(const Hit& pHit, bool pIsAll = false) {
    int& hp = pHit.Cell.Get<Hp>().Value;
    hp = pIsAll ? 0 : hp - 1;
    if (hp != 0) {
        pHit.SetHp(hp);
    }
    return hp == 0;
}

// True on every path, so it can close a chain of conditions. pSeconds goes to the view alone,
// pDestroyTicks to the logic.
bool Leave(const Hit& pHit, int pDestroyTicks, float pSeconds = -1) {
    pHit.ShowDestroyed(pSeconds);
    pHit.Destroy(pDestroyTicks);
    pHit.AddToFootclothFilter();
    return true;
}

/// Where the hit comes from, as a SwapDir: 1 and 3 for cells left and right of the source, 2 and 4 above and below it,
/// 0 for none.
int GetEliminateDir(const Hit& pHit) {
    // A source that is gone or has no place gives a way of zero and so the answer 0.
    const Entity* source = pHit.Env.Context.Find(pHit.Data.SrcEntity);
    const GridPosition way =
        source && source->Has<GridPos>() ? pHit.Place() - source->Get<GridPos>().Value : GridPosition::Zero;
    // Columns are asked first and so win on a slant: from (4, 4) to (5, 6) the way is one row and
    // two columns, and the answer is 3.
    return way.Column > 0 ? 3 : way.Column < 0 ? 1 : way.Row > 0 ? 2 : way.Row < 0 ? 4 : 0;
}
void ShowHit(const Hit& pHit) {
    pHit.Env.ViewApi->Tell(
        pHit.Cell,
        {.Cmd = ViewCmdType::CellEliminate, .EliDir = GetEliminateDir(pHit), .TargetColor = pHit.Data.Color});
}

// ---- Boxes and what else stands alone

bool HitBox(Hit& pHit) {
    // Each step runs only if the one before it answered true: a refused hit does no damage, and a
    // box with hit points left is not removed.
    return Accept(pHit) && Damage(pHit) && Leave(pHit, pHit.DestroyTicks());
}

bool HitWoodboxColorful(Hit& pHit) {
    // Only ColorRound has to match the colour; hits for other reasons pass.
    const bool isOther =
        pHit.Data.Reason == EliminateReason::ColorRound && pHit.Data.Color != pHit.Cell.Get<CellColor>().Value;
    return !isOther && HitBox(pHit);
}

bool HitBottle(Hit& pHit) {
    // Of the two kinds only Bottle is felt. The hit is shown before the damage, so the one that
    // destroys the cell is shown as well.
    if (!Accept(pHit, pHit.Type() == CellType::Bottle)) {
        return false;
    }
    ShowHit(pHit);
    return Damage(pHit) && Leave(pHit, pHit.DestroyTicks());
}

bool HitCoin(Hit& pHit) {
    // Count and not Accept: no bomb is refused here.
    Count(pHit);
    if (--pHit.Cell.Get<Hp>().Value != 0) {
        return false;
    }
    pHit.ShowDestroyed();
    pHit.Destroy(pHit.DestroyTicks());
    pHit.Env.EventApi->Publish(EliminateEvent::Eli_EliminateCoin, pHit.Cell.Get<Position>().Value.ConvertViewVector3());
    return true;
}

bool HitBarrelBomb(Hit& pHit) {
    if (!Accept(pHit) || !Damage(pHit)) {
        return false;
    }
    const BarrelBombConfig& cfg = pHit.Cfg.Cells.BarrelBombCfg;
    // Replaces the usual busy time that Accept has set.
    pHit.EliminateFrame = pHit.Ticks(cfg.EliminateTime);
    // When the barrel is being turned into another cell it goes at once, with no ticks to wait.
    // The bomb starts after that, from the cell that has just been destroyed.
    Leave(pHit, pHit.IsConvertToOtherCell ? 0 : pHit.Ticks(cfg.DestroyTime));
    pHit.Env.PropApi->Process_Prop(pHit.Cell, pHit.Env.Settings->Skill(SkillName::BarrelBomb));
    return true;
}

/// Cameras and doves: each hit is worth one, and they stay.
bool HitEndless(Hit& pHit) {
    // The hit points are never lowered, so the answer is false on every path; a counted hit shows
    // only in the record and the goal.
    if (!pHit.IsRefusedBomb(pHit.Cell, 1)) {
        const bool isCamera = pHit.Type() == CellType::Camera;
        pHit.Record(0);
        pHit.EliminateFrame = pHit.Ticks(isCamera ? pHit.Cfg.Cells.CameraCfg.EliminatingTime
                                                  : pHit.Cfg.Cells.MagicDoveCfg.EliminatingTime);
        pHit.Logic.TryCollectGoal(pHit.Cell);
        if (isCamera) {
            pHit.Env.ViewApi->OnHpChanged(pHit.Cell, pHit.Cell.Get<Hp>().Value, -1);
        }
        pHit.Vibrate();
    }
    return false;
}

/// They leave through exits only.
bool HitWalker(Hit& pHit) {
    pHit.Env.ViewApi->OnHpChanged(pHit.Cell, pHit.Cell.Get<Hp>().Value, -1);
    return false;
}

bool HitCrab(Hit& pHit) {
    // Tested before Accept, so that a crab at zero neither records nor feels a further hit.
    if (pHit.Cell.Get<Hp>().Value <= 0 || !Accept(pHit)) {
        return false;
    }
    Entity* all = pHit.Env.Context.EntityOf<CrabCtrl>();  // where crabs are a goal
    // With the crab still in it the cell loses a hit point but stays: the group and the cell are
    // only marked for a move. Without it, or where there is no CrabCtrl, the cell is damaged like
    // a box.
    if (all && pHit.Cell.Is<IsHasCrab>()) {
        --pHit.Cell.Get<Hp>().Value;
        all->Get<CrabCtrl>().NeedMove = true;
        pHit.Cell.Set<IsNeedMove>(true);
        pHit.AddToFootclothFilter();
        return false;
    }
    if (!Damage(pHit)) {
        return false;
    }
    // Taken off the list before the cell is destroyed, so the group no longer counts this place
    // among its own.
    if (all) {
        std::erase(all->Get<CrabCtrl>().Children, pHit.Place());
    }
    return Leave(pHit, pHit.DestroyTicks());
}

bool HitTortoise(Hit& pHit) {
    if (!Accept(pHit) || --pHit.Cell.Get<Hp>().Value != 0) {
        return false;
    }
    // Nothing falls in until its shell has opened.
    pHit.Logic.LockGrid(pHit.Grid(), GridLockReason::Default, pHit.Ticks(pHit.Cfg.Cells.TortoiseCfg.HitLockTime));
    return Leave(pHit, pHit.DestroyTicks());
}

// ---- Covers and floors without a bond

bool HitFloor(Hit& pHit) {
    if (!Accept(pHit) || !Damage(pHit)) {
        return false;
    }
    pHit.ShowDestroyed();
    pHit.Destroy(pHit.DestroyTicks(), false);
    // The controls keep their own lists of places and have to follow the removal. For purple grass
    // this also lets a parterre plant here again, since it orders grass only for places that are
    // not in the list. Tiles have a count beside the list, and both must change together.
    if (pHit.Type() == CellType::Tile) {
        TileCtrl& tiles = pHit.Logic.GetTileCtrl();
        tiles.Children.Remove(pHit.Place());
        --tiles.TileCount;
    } else {
        pHit.Logic.GetPurpleGrassCtrl().Children.Remove(pHit.Place());
    }
    return true;
}

/// The group that the cell belongs to.
template <class Ctrl>
Ctrl& GroupOf(const Hit& pHit) {
    // The cell must belong to a group that is still alive, as neither step is tested.
    return pHit.Env.Context.Find(pHit.Cell.Get<CombineCell>().Ctrl)->Get<Ctrl>();
}

bool HitNewCloud(Hit& pHit) {
    if (!Accept(pHit) || !Damage(pHit)) {
        return false;
    }
    std::erase(GroupOf<NewCloudCtrl>(pHit).Children, pHit.Place());
    pHit.ShowDestroyed();
    pHit.Destroy(pHit.DestroyTicks());
    pHit.Grid().Replace<Top>();
    return true;
}

// ---- Groups, in which one takes others along

/// Nothing flies to it any more.
void FreeOfFlies(const Hit& pHit, Entity* pCell) {
    // Cells that no fly has chosen are passed over, as is null. The lock is lifted before the fly
    // is sent elsewhere.
    if (pCell && pCell->Has<BeFlySelectedData>()) {
        pHit.Env.PropApi->UnlockBeAttackByFly(*pCell);
        pHit.Env.PropApi->ChangeFlyTarget(*pCell);
    }
}
void Release(const Hit& pHit, Entity* pCell) {
    if (pCell) {
        // Cleared before the flies are sent off, and also for cells without BeFlySelectedData.
        pCell->Set<IsSelectedByFly>(false);
        FreeOfFlies(pHit, pCell);
    }
}

/// What is left of a group in one layer and in view, released from flies, the nearest first.
template <class Layer>
std::vector<Entity*> RestOf(const Hit& pHit, const std::vector<GridPosition>& pChildren) {
    std::vector<Entity*> cells;
    for (const GridPosition place : pChildren) {
        const Entity* grid = pHit.Logic.GetGrid(place);
        // Only cells in grids that are showing are collected and released; the others stay as they
        // are.
        if (Entity* cell = grid && grid->Is<IsShowing>() ? grid->CellIn<Layer>() : nullptr) {
            Release(pHit, cell);
            cells.push_back(cell);
        }
    }
    // Distance is rows plus columns, so (1, 1) away counts 2 and comes before (0, 3). The sort is
    // stable: cells equally far away keep the order of the group's list.
    std::ranges::stable_sort(cells, {}, [here = pHit.Place()](const Entity* pCell) {
        const GridPosition way = pCell->Get<GridPos>().Value - here;
        return std::abs(way.Row) + std::abs(way.Column);
    });
    return cells;
}

// pTicks is in ticks, so times from the settings must be converted first. A place without a grid
// is passed over.
void HitLater(const Hit& pHit, GridPosition pPlace, EliminateReason pReason, EliType pType, int pTicks) {
    if (Entity* grid = pHit.Logic.GetGrid(pPlace)) {
        pHit.Env.EliminateApi->DelayEliminateGrid(*grid, pHit.NewHit(pReason, pType), pTicks);
    }
}

bool HitIce(Hit& pHit) {
    // Ice that goes because of the last mermaid loses all its layers in one hit; otherwise a hit
    // takes one.
    if (!Accept(pHit) || !Damage(pHit, pHit.Data.Reason == EliminateReason::Ice)) {
        return false;
    }
    IceCtrl& ice = GroupOf<IceCtrl>(pHit);
    // Off the list before the rest is collected further down, so this place is not hit again.
    std::erase(ice.Children, pHit.Place());
    pHit.ShowDestroyed();
    pHit.Destroy(pHit.DestroyTicks());
    Entity& grid = pHit.Grid();
    grid.Replace<Bottom>();

    Entity* below = grid.CellIn<BottomCollection>();
    // The count drops only when UncoverMermaid answers true, which is once for a whole mermaid.
    // With the count first, each uncovered part would lower it.
    if (below && below->Get<Cell>().CellType == CellType::Mermaid && UncoverMermaid(pHit, *below) &&
        --ice.MermaidCount == 0) {
        const IceConfig& cfg = pHit.Cfg.Cells.IceCfg;
        // The nearest ice goes after the base delay, the rest one interval apart: with 30 and 2
        // ticks that is 30, 32, 34. The hits go to the ice cells themselves, so what lies above
        // does not take them.
        int delay = pHit.Ticks(cfg.DelayEliminateRemainIceTimeAfterCollectedAllMermaid);
        for (Entity* rest : RestOf<Bottom>(pHit, ice.Children)) {
            pHit.Env.EliminateApi->DirectEliminateCell(*rest, pHit.NewHit(EliminateReason::Ice, EliType::Ice), delay);
            delay += pHit.Ticks(cfg.EliminatingTime_Interval);
        }
    }
    return true;
}

bool HitJelly(Hit& pHit) {
    if (!Accept(pHit)) {
        return false;
    }
    // This reason marks the hits sent out below once the last octopus is gone; they take all hit
    // points at once.
    const bool isByOctopus = pHit.Data.Reason == EliminateReason::Jelly;
    if (!Damage(pHit, isByOctopus)) {
        return false;
    }
    JellyCtrl& jelly = GroupOf<JellyCtrl>(pHit);
    std::erase(jelly.Children, pHit.Place());
    // The count is touched only for cells that hold an octopus. Hits sent from here find it at
    // zero already, so they do not start a second round.
    if (pHit.Cell.Is<IsHasOctopus>() && --jelly.OctopusCount == 0) {
        int delay = 0;
        for (const Entity* rest : RestOf<Top>(pHit, jelly.Children)) {
            // Raised before its use, so even the nearest cell waits one interval: 3, 6 and 9 ticks
            // for an interval of 3.
            delay += pHit.Ticks(pHit.Cfg.Cells.JellyCfg.EliminatingTime_Interval);
            HitLater(pHit, rest->Get<GridPos>().Value, EliminateReason::Jelly, EliType::Jelly, delay);
        }
    }
    if (isByOctopus) {
        pHit.Env.ViewApi->Env_Shake(ShakeType::Jelly);
    }
    return Leave(pHit, pHit.DestroyTicks());
}

bool HitPuffer(Hit& pHit) {
    constexpr int FirstWaveDelay = 24;
    const PufferConfig& cfg = pHit.Cfg.Cells.PufferCfg;
    const bool isByNeighbour = pHit.Data.Reason == EliminateReason::Puffer;
    if (!Accept(pHit)) {
        return false;
    }
    // Overrides the usual busy time from Accept, depending on whether the player's hit or a
    // neighbour set it off.
    pHit.EliminateFrame = pHit.Ticks(isByNeighbour ? cfg.EliminatingTime_Adjacent : cfg.EliminatingTime);
    if (!Damage(pHit, isByNeighbour)) {
        return false;
    }
    PufferCtrl& shoal = GroupOf<PufferCtrl>(pHit);
    // Taken out first: a neighbour that goes off later looks for its own neighbours in this list
    // and must not send the hit back.
    std::erase(shoal.Children, pHit.Place());
    // The whole shoal is released and not just the neighbours, since the chain may run through all
    // of it.
    for (const GridPosition place : shoal.Children) {
        Release(pHit, pHit.Logic.GetGrid(place)->CellIn<Mid>());
    }
    pHit.Env.ViewApi->Tell(pHit.Cell,
                           {.Cmd = ViewCmdType::CellDestroy_Puffer, .BoolArg = isByNeighbour, .IntArg = shoal.Index});
    // The chain passes from neighbour to neighbour. With three in a row and the first one hit, the
    // second is hit 24 ticks later and the third DestroyAdjacentPufferDelayFrame ticks after that.
    // A puffer without a link to the others is left out.
    for (const GridPosition step : GridPosition::FourNeighbours) {
        if (Has(shoal.Children, pHit.Place() + step)) {
            HitLater(pHit, pHit.Place() + step, EliminateReason::Puffer, EliType::Puffer,
                     isByNeighbour ? cfg.DestroyAdjacentPufferDelayFrame : FirstWaveDelay);
        }
    }
    pHit.Destroy(pHit.DestroyTicks());
    pHit.AddToFootclothFilter();
    return true;
}

bool HitCloud(Hit& pHit) {
    if (!Accept(pHit)) {
        return false;
    }
    const bool isByCenter = pHit.Data.Reason == EliminateReason::CloudCenter;
    // Before the damage, so that a hit which leaves the cloud standing is entered too.
    pHit.AddToFootclothFilter();
    if (!Damage(pHit, isByCenter)) {
        return false;
    }
    const CloudConfig& cfg = pHit.Cfg.Cells.CloudCfg;
    CloudCtrl& cloud = GroupOf<CloudCtrl>(pHit);
    std::erase(cloud.Children, EntityRef(pHit.Cell));
    // The view gets slightly less time than the logic: a setting of 1000 milliseconds gives 0.94
    // seconds. Other clouds pass -1.
    pHit.ShowDestroyed(isByCenter ? static_cast<float>(cfg.DestroyCloudCenterTime) / 1000 - 0.06f : -1);
    pHit.Destroy(isByCenter && !pHit.IsConvertToOtherCell ? pHit.Ticks(cfg.DestroyCloudCenterTime)
                                                          : pHit.DestroyTicks());

    // The list no longer holds this cell. If just the centre remains, it is hit after a delay, and
    // the function returns before any movement is announced.
    const Entity* last = cloud.Children.size() == 1 ? pHit.Env.Context.Find(cloud.Children[0]) : nullptr;
    if (last && last->Get<CloudCellData>().IsCenter) {
        HitLater(pHit, cloud.CenterPos, EliminateReason::CloudCenter, EliType::CloudCenter,
                 pHit.Ticks(cfg.DelayEliminateCloudCenter));
        return true;
    }
    // Only the first cloud destroyed in a step tells the centre and publishes the event; the flag
    // holds back the others.
    if (!cloud.IsEliminatedInCurStep) {
        if (Entity* center = pHit.Logic.GetGrid(cloud.CenterPos)->CellIn<Top>()) {
            pHit.Env.ViewApi->Tell(*center, {ViewCmdType::CloudCenterRotateAccelerate});
        }
        pHit.Env.EventApi->Publish(EliminateEvent::Eli_IsCloudMovingBegin, cloud.Index);
    }
    cloud.IsEliminatedInCurStep = true;
    return true;
}

// ---- Plates of sushi: hits are shared, and the last one clears the plate

bool ClearSushi(const Hit& pHit, const SushiCtrl& pPlate) {
    const bool isEdge = !std::ranges::all_of(
        GridPosition::FourNeighbours, [&](GridPosition pStep) { return Has(pPlate.Children, pHit.Place() + pStep); });
    pHit.Env.ViewApi->Tell(pHit.Cell,
                           {.Cmd = ViewCmdType::CellDestroy_Sushi, .BoolArg = isEdge, .IntArg = pPlate.Index});
    pHit.Destroy(pHit.Ticks(pHit.Cfg.Cells.SushiCfg.DestroyCellTime));
    pHit.AddToFootclothFilter();
    return true;
}

bool HitSushi(Hit& pHit) {
    SushiCtrl& plate = GroupOf<SushiCtrl>(pHit);
    const bool isWholePlate = pHit.Data.Reason == EliminateReason::Sushi;
    // Once the shared hits are used up, only the hits that clear the plate get through.
    if (!isWholePlate && plate.RemainCount <= 0) {
        return false;
    }
    Count(pHit);
    int& hp = pHit.Cell.Get<Hp>().Value;
    hp = isWholePlate ? 0 : hp - 1;
    if (hp == 0) {
        return ClearSushi(pHit, plate);
    }
    pHit.Logic.TryCollectGoal(pHit.Cell);
    pHit.SetHp(hp);
    pHit.Env.ViewApi->AddBalloonShakeAnim(plate);

    const auto midOf = [&](GridPosition pPlace) { return pHit.Logic.GetGrid(pPlace)->CellIn<Mid>(); };
    // One shared hit is left, and it will clear the plate. Sushi with hit points now carries the
    // score and the score area of the whole group.
    if (--plate.RemainCount == 1) {
        for (const GridPosition place : plate.Children) {
            Entity* sushi = midOf(place);
            if (sushi && sushi->Get<Cell>().CellType == CellType::Sushi && sushi->Get<Hp>().Value >= 1) {
                sushi->Replace<Score>({sushi->Get<CellCfg>().Cfg->GoalScore_Group});
                sushi->Replace<ScoreAreaInGroup>({sushi->Get<CellCfg>().Cfg->GoalScoreArea_Group});
            }
        }
    }
    const auto release = [&](GridPosition pPlace) {
        Release(pHit, midOf(pPlace));
        FreeOfFlies(pHit, pHit.Logic.GetGrid(pPlace)->CellIn<Bottom>());
    };
    // While shared hits remain, only the sushi just hit and the cell in Bottom beneath it are
    // freed from flies. At zero this is done for the whole plate.
    if (plate.RemainCount >= 1) {
        release(pHit.Place());
        return false;
    }
    for (const GridPosition place : std::exchange(plate.Children, {})) {
        release(place);
        HitLater(pHit, place, EliminateReason::Sushi, EliType::Sushi, 0);
    }
    return false;
}

bool HitDivingHelmet(Hit& pHit) {
    // Without the control there is nothing to count against, and Get below needs it.
    if (!pHit.Env.Context.Has<DivingHelmetCtrl>()) {
        return false;  // no goal of the level
    }
    DivingHelmetCtrl& all = pHit.Env.Context.Get<DivingHelmetCtrl>();
    const bool isClearing = pHit.Data.Reason == EliminateReason::DivingHelmet;
    // When the count has run out, ordinary hits stop here and only the clearing hits go on. Accept
    // is asked last, so hits turned down for the count leave no record.
    if ((!isClearing && all.RemainCount <= 0) || !Accept(pHit)) {
        return false;
    }
    pHit.EliminateFrame = pHit.Ticks(pHit.Cfg.Cells.DivingHelmetCfg.EliminatingTime);
    if (isClearing) {
        return Leave(pHit, pHit.DestroyTicks());
    }
    pHit.Logic.TryCollectGoal(pHit.Cell);
    pHit.Env.ViewApi->OnHpChanged(pHit.Cell, pHit.Cell.Get<Hp>().Value, -1);
    // The helmet itself loses no hit points. Its hit counts for all of them together, and the one
    // that brings the count to zero clears them all.
    if (--all.RemainCount > 0) {
        return false;
    }
    // All before any: a fly that is sent away must not choose the next.
    std::vector<Entity*> helmets;
    for (const EntityRef ref : all.Children) {
        if (Entity* helmet = pHit.Env.Context.Find(ref)) {
            helmet->Set<IsSelectedByFly>(false);
            helmets.push_back(helmet);
        }
    }
    for (Entity* helmet : helmets) {
        const GridPosition place = helmet->Get<GridPos>().Value;
        Entity* grid = pHit.Logic.GetGrid(place);
        // The grid's own lock for flies is lifted before the fly is redirected, and before the
        // clearing hit is ordered.
        if (grid && LogicApi::CheckGridHasAttackByFly(*grid)) {
            pHit.Env.PropApi->UnlockBeAttackByFly(*grid);
        }
        pHit.Env.PropApi->ChangeFlyTarget(*helmet);
        HitLater(pHit, place, EliminateReason::DivingHelmet, EliType::DivingHelmet, 0);
    }
    return false;
}

// ---- What throws

/// Those that close again, as long as the level wants what they throw.
struct Thrower {
    const ThrowRules& Rules;
    ThrowingTargetSelector Selector;
    // These point to the methods that ask for and lower what the level still wants, so HitThrower
    // works for three kinds without knowing them.
    bool (LogicApi::*CanThrow)(int pCount);
    bool (LogicApi::*OnThrown)(int pCount);
};
Thrower ThrowerOf(const Hit& pHit) {
    const CellConfigs& cells = pHit.Cfg.Cells;
    if (pHit.Type() == CellType::Suitcase) {
        return {cells.SuitcaseCfg, ThrowingTargetSelector::Suitcase, &LogicApi::CheckSuitcaseCanThrow,
                &LogicApi::DecreaseSuitcaseThrowRemainCount};
    }
    if (pHit.Type() == CellType::Mole) {
        return {cells.MoleCfg, ThrowingTargetSelector::MoleSand, &LogicApi::CheckMoleCanThrow,
                &LogicApi::DecreaseMoleThrowRemainCount};
    }
    // What is neither a suitcase nor a mole is treated as a popcorn machine, so a new type in
    // RuleOfObstacle needs its own branch here.
    return {cells.PopcornMachineCfg, ThrowingTargetSelector::PopcornMachine, &LogicApi::CheckPopcornMachineCanThrow,
            &LogicApi::ReducePopcornMachineThrowRemainCount};
}

bool HitThrower(Hit& pHit) {
    constexpr int ClosedHp = 3;
    const Thrower kind = ThrowerOf(pHit);
    // All tests come before Count: a thrower whose grid is still busy with a throw, or whose goods
    // are no longer wanted, neither records nor feels the hit.
    if (pHit.IsRefusedBomb(pHit.Cell, 1) || pHit.Grid().Has<ThrowCellData>() ||
        !(pHit.Logic.*kind.CanThrow)(kind.Rules.ThrowCnt)) {
        return false;
    }
    Count(pHit, pHit.Type() != CellType::PopcornMachine);
    // From 3, two hits lead to 2 and 1; the third reaches zero, sets the thrower back to 3 and
    // throws. The remaining demand is lowered once a throw, by the number thrown.
    if (Damage(pHit)) {
        pHit.SetHp(ClosedHp);
        pHit.Env.PropApi->StartThrowing(pHit.Throw(pHit.Cell, kind.Rules, kind.Selector));
        (pHit.Logic.*kind.OnThrown)(kind.Rules.ThrowCnt);
    }
    return false;
}

bool HitSandwich(Hit& pHit) {
    const SandwichConfig& cfg = pHit.Cfg.Cells.SandwichCfg;
    Count(pHit);
    ShowHit(pHit);
    // One hit point left means throw, none means go. From 3 the first hit is only shown, the
    // second throws and the third removes it.
    const int hp = --pHit.Cell.Get<Hp>().Value;
    if (hp == 0) {
        return Leave(pHit, pHit.DestroyTicks(), cfg.DestroyAnimTime);
    }
    if (hp == 1) {
        pHit.Logic.OnSandwichThrowingBegin(pHit.Cell);
        pHit.Env.ViewApi->OnHpChanged(pHit.Cell, hp, -1);
        ThrowCellData data = pHit.Throw(pHit.Cell, cfg, ThrowingTargetSelector::Sandwich);
        // The sandwich is still the source of what it throws, so its end is tied to the throwing.
        // Flies are sent to other targets from now on.
        data.IsDelayDestroySrcCell = true;
        pHit.Env.PropApi->StartThrowing(data);
        pHit.AddToFootclothFilter();
        pHit.Env.PropApi->ChangeFlyTarget(pHit.Cell);
    }
    return false;
}

// ---- Stamps, which fly to their albums

struct Slot {
    StampAlbumCtrl* Album;
    GridPosition Place;
};

/// Those that are still free in the albums to be filled first.
std::vector<Slot> FreeSlots(const Hit& pHit, bool& pHasAlbums) {
    std::vector<Slot> slots;
    pHasAlbums = false;
    for (Entity& entity : pHit.Env.Context.Each<StampAlbumCtrl>()) {
        StampAlbumCtrl& album = entity.Get<StampAlbumCtrl>();
        pHasAlbums = true;
        // The lower number goes first. With three free places at priority 2 collected, an album at
        // priority 1 with one free place clears them and leaves just its own. A full album clears
        // nothing.
        if (!album.RemainEmptyList.empty() && !slots.empty() && album.Priority < slots[0].Album->Priority) {
            slots.clear();
        }
        // Albums of equal priority add their places one after the other, so the places of one
        // album stand together. ChooseSlot relies on that.
        if (slots.empty() || album.Priority == slots[0].Album->Priority) {
            for (const GridPosition place : album.RemainEmptyList) {
                slots.push_back({&album, place});
            }
        }
    }
    return slots;
}

// The list must not be empty. The place is returned by value, so it stays good when the album's
// list changes.
Slot ChooseSlot(const Hit& pHit, const std::vector<Slot>& pSlots) {
    auto& rand = pHit.Env.EliminateRand.Rand;
    const auto distance = [here = pHit.Place()](const Slot& pSlot) {
        const GridPosition way = pSlot.Place - here;
        return std::abs(way.Row) + std::abs(way.Column);
    };
    switch (pHit.Cfg.Cells.StampCfg.SelectStampAlbumType) {
        case ESelectStampAlbumType::MaxDistance:
            // Among places equally far away the first in the list wins.
            return *std::ranges::max_element(pSlots, {}, distance);
        case ESelectStampAlbumType::RandomMaxDistance: {
            int total = 0;
            for (const Slot& slot : pSlots) {
                total += distance(slot);
            }
            // A place is drawn with its distance as its weight. Distances 1 and 3 make a total of
            // 4: a draw of 1 gives the first, 2 to 4 the second. A place at distance 0 is never
            // met in the loop; if all are at 0, the return after it answers.
            int drawn = rand.GetInt(1, total + 1);
            for (const Slot& slot : pSlots) {
                if (distance(slot) >= drawn) {
                    return slot;
                }
                drawn -= distance(slot);
            }
            return pSlots.back();
        }
        default: {
            // The album is drawn first, then a place in it, so an album with one free place is as
            // likely as one with five.
            std::vector<StampAlbumCtrl*> albums;
            for (const Slot& slot : pSlots) {
                if (albums.empty() || albums.back() != slot.Album) {
                    albums.push_back(slot.Album);
                }
            }
            StampAlbumCtrl* album = albums[static_cast<size_t>(rand.GetInt(0, static_cast<int>(albums.size())))];
            const auto& places = album->RemainEmptyList;
            return {album, places[static_cast<size_t>(rand.GetInt(0, static_cast<int>(places.size())))]};
        }
    }
}

struct Flight {
    int Time = 0;  ///< milliseconds
    HVector3 CtrlPoint;
};

/// In a bow over what lies between.
Flight CalculateFlyToTime(const Hit& pHit, GridPosition pTarget) {
    const StampConfig& cfg = pHit.Cfg.Cells.StampCfg;
    const HVector3 begin = pHit.Logic.TransformGPos2HVec3(pHit.Place());
    const HVector3 end = pHit.Logic.TransformGPos2HVec3(pTarget);
    const HInt ratio = HInt(cfg.FlyCtrlRatio) / 1000;
    // Points from the target back to the stamp.
    const HVector3 way = begin - end;
    if (pHit.Place() == pTarget) {
        return {0, begin};
    }
    // In the same column the control point lies behind the stamp, so it backs off before it flies
    // straight to the target.
    HVector3 ctrl = begin + way * ratio;
    if (pHit.Place().Column != pTarget.Column) {
        const HInt height = HMath::HMathUtil::Max(HMath::HMathUtil::Abs(way.x), HMath::HMathUtil::Abs(way.y)) * ratio;
        // From (0, 0) to (4, -2) with a ratio of 0.5, the way is (-4, 2) and the height max(4, 2)
        // * 0.5 = 2. That puts the control point at (4 - 4 * 0.5, 0 + 2) = (2, 2), on the side
        // away from the target.
        ctrl = {end.x + way.x * (1 - ratio), begin.y + (way.y >= 0 ? height : -height), begin.z};
    }
    // The vertical way over the control point; in the example above, 2 up and 4 down make 6.
    const HInt climb = HMath::HMathUtil::Abs(ctrl.y - begin.y) + HMath::HMathUtil::Abs(ctrl.y - end.y);
    HInt distance;
    switch (cfg.CalculateFlyTimeType) {
        case ECalculateFlyTimeType::UseCurveDistance:
            distance = BezierCurveUtil::CalculateBezier2Distance(begin, ctrl, end, 8);
            break;
        case ECalculateFlyTimeType::UseDirectDistance:
            distance = way.magnitude();
            break;
        case ECalculateFlyTimeType::UseHeightDistance:
            distance = climb;
            break;
        case ECalculateFlyTimeType::UseXYDistance:
            distance = climb + HMath::HMathUtil::Abs(way.x);
            break;
    }
    // Milliseconds, with the speed given in thousandths: a distance of 6 at 12000 gives 6000 / 12
    // = 500.
    const int time = (1000 * distance / (HInt(cfg.FlyVelocity) / 1000)).RawInt();
    // The lower limit is applied last and wins. A stamp already at its target has returned above
    // with 0 and is not limited.
    return {std::max(std::min(time, cfg.FlyTimeMax), cfg.FlyTimeMin), ctrl};
}

/// False when there is no place for it.
bool FlyToAlbum(const Hit& pHit) {
    bool hasAlbums = false;
    const std::vector<Slot> slots = FreeSlots(pHit, hasAlbums);
    if (slots.empty()) {
        HLog::Error(hasAlbums ? "邮票飞行到邮票集错误! 缺少有空位的邮票集" : "邮票飞行到邮票集错误! 缺少邮票集");
        return false;
    }
    const Slot slot = ChooseSlot(pHit, slots);
    // The place is taken when the stamp starts and not when it lands, so no other stamp can choose
    // it during the flight.
    std::erase(slot.Album->RemainEmptyList, slot.Place);
    const Flight flight = CalculateFlyToTime(pHit, slot.Place);
    pHit.Env.ViewApi->Tell(pHit.Cell, {.Cmd = ViewCmdType::FlyTo,
                                       .Duration = static_cast<float>(flight.Time) / 1000,
                                       .TargetPos = pHit.Logic.TransformGPos2HVec3(slot.Place),
                                       .Vec3Arg = flight.CtrlPoint});

    EliData landing = pHit.NewHit(EliminateReason::Collect, EliType::StampCollect);
    // The hit carries the stamp itself, which HitStampAlbum keeps to destroy it along with the
    // album. It arrives one tick after flight and collecting are over.
    landing.SrcEntity = pHit.Cell;
    pHit.Env.EliminateApi->DelayEliminateGrid(*pHit.Logic.GetGrid(slot.Place), landing,
                                              pHit.Ticks(pHit.Cfg.Cells.StampCfg.StampCollectTime + flight.Time) + 1);
    return true;
}

bool HitStamp(Hit& pHit) {
    if (!Accept(pHit) || !Damage(pHit)) {
        return false;
    }
    // Without a view or a free place the stamp goes like any other obstacle. FlyToAlbum is asked
    // last because it takes a place as soon as it succeeds.
    if (!pHit.Cell.Has<LogicView>() || !FlyToAlbum(pHit)) {
        return Leave(pHit, pHit.DestroyTicks());
    }
    // It goes with its album.
    pHit.Logic.OnCellHpZero(pHit.Cell);
    pHit.Logic.OnCellDestroy(pHit.Cell, false);
    pHit.AddToFootclothFilter();
    return true;
}

bool HitStampAlbum(Hit& pHit) {
    Count(pHit, false);
    StampAlbumCtrl& album = GroupOf<StampAlbumCtrl>(pHit);
    album.StampList.push_back(pHit.Data.SrcEntity);
    // All three are needed. With four places, the free list is empty once the fourth stamp has
    // started, but the stamp list reaches four only when it has landed. IsDestroy keeps the album
    // from being finished twice.
    if (!album.RemainEmptyList.empty() || album.IsDestroy || album.StampList.size() != album.Children.size()) {
        return false;
    }
    const StampAlbumConfig& cfg = pHit.Cfg.Cells.StampAlbumCfg;
    // Stamps and album parts share this countdown, so they disappear together.
    const int destroyTicks =
        pHit.Ticks(cfg.StampAlbumDelayDestroyTime + cfg.DestroyAnimTime + cfg.AfterDestroyAnimTime);
    const int lockTicks = pHit.Ticks(cfg.StampAlbumCollectCompleteLockGridTime);
    album.IsDestroy = true;
    for (const EntityRef ref : album.StampList) {
        if (Entity* stamp = pHit.Env.Context.Find(ref)) {
            stamp->Replace<DestroyCell>({.TargetFrame = destroyTicks});
            pHit.Env.ViewApi->Tell(*stamp, {ViewCmdType::CellDestroy_StampAlbum});
        }
    }
    pHit.Logic.OnCellHpZero(pHit.Cell);
    pHit.Env.ViewApi->RefreshGoal(pHit.Cell.Get<CellCfg>().Cfg->GoalId, -1);
    for (const GridPosition place : album.Children) {
        Entity& grid = *pHit.Logic.GetGrid(place);
        // Fetched before Top is emptied; afterwards the grid no longer leads to the part.
        Entity& part = *grid.CellIn<Top>();
        grid.Replace<Top>();
        part.Replace<DestroyCell>({.TargetFrame = destroyTicks});
        pHit.Logic.OnCellDestroy(part, false);
        pHit.Logic.LockGrid(grid, GridLockReason::StampAlbumCollectComplete, lockTicks);
        // Only the first part of the album carries true, so the view can tell it from the others.
        pHit.Env.ViewApi->Tell(part,
                               {.Cmd = ViewCmdType::CellDestroy_StampAlbum, .BoolArg = place == album.Children[0]});
    }
    pHit.Vibrate();
    return true;
}

}  // namespace

// Several types share a handler, which then asks for the type itself where they differ. The kinds
// marked with stays are those whose handlers never answer true. A type without a case gets an
// empty rule.
EliminateRule RuleOfObstacle(CellType pType) {
    constexpr bool isAlwaysPlain = false, stays = false;
    switch (pType) {
        case CellType::Woodbox:
        case CellType::Coco:
        case CellType::Walrus:
        case CellType::Jewelry:
        case CellType::Chain:
            return {HitBox};
        case CellType::WoodboxColorful:
            return {HitWoodboxColorful};
        case CellType::Bottle:
        case CellType::Popcorn:
            return {HitBottle};
        case CellType::Coin:
            return {HitCoin};
        case CellType::BarrelBomb:
            return {HitBarrelBomb};
        case CellType::Camera:
        case CellType::MagicDove:
            return {HitEndless, isAlwaysPlain, stays};
        case CellType::Bird:
        case CellType::Bunny:
            return {HitWalker, isAlwaysPlain, stays};
        case CellType::Crab:
            return {HitCrab, isAlwaysPlain};
        case CellType::Tortoise:
            return {HitTortoise, isAlwaysPlain};
        case CellType::Tile:
        case CellType::PurpleGrass:
            return {HitFloor};
        case CellType::NewCloud:
            return {HitNewCloud};
        case CellType::Ice:
            return {HitIce};
        case CellType::Jelly:
            return {HitJelly};
        case CellType::Puffer:
            return {HitPuffer, isAlwaysPlain};
        case CellType::Cloud:
            return {HitCloud};
        case CellType::Sushi:
            return {HitSushi, isAlwaysPlain};
        case CellType::DivingHelmet:
            return {HitDivingHelmet};
        case CellType::Suitcase:
        case CellType::Mole:
        case CellType::PopcornMachine:
            return {HitThrower, isAlwaysPlain, stays};
        case CellType::Sandwich:
            return {HitSandwich};
        case CellType::Stamp:
            return {HitStamp, isAlwaysPlain};
        case CellType::StampAlbum:
            return {HitStampAlbum, isAlwaysPlain};
        default:
            return {};
    }
}

}  // namespace Tolvar::Eliminate
