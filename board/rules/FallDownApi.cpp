/*
 * Moves pieces down the board one grid at a time, sideways round obstacles and through portals,
 * and lets new ones in where a column starts. FallDownSystem looks for resting pieces that have a
 * way and starts them with Fall; OnCellFallingArrived ends each step and either sends the piece on
 * or brings it to rest and asks for matches. A piece belongs to its target grid from the start of
 * a step, so speed, travelled distance and state are kept on the grids and handed from one to the
 * next. The mark IsBigCellCanFalling holds for one run of FallDownSystem, which clears it first.
 */
#include "board/rules/FallDownApi.h"

#include "board/model/LevelData.h"
#include "board/model/components/Props.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MatchApi.h"
#include "board/rules/MultiBoardApi.h"
#include "board/rules/PropApi.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <array>

using HMath::HInt;
using HMath::HVector3;
using ZelFramework::HLog;

namespace Tolvar::Eliminate {

// ---- Where to

FallDownApi::Way FallDownApi::TryFindFallDownGrid(GridPosition pPosition) {
    // The ways are tried in a fixed order: portal, straight down, then aside. An empty Way means
    // that the piece stays. The grid at pPosition must exist, as it is used unchecked.
    LogicApi& logic = *mEnv.LogicApi;
    const Entity* cell = logic.GetGrid(pPosition)->CellIn<Mid>();
    // A piece that has fallen through more than MostFallenGrids grids no longer enters portals,
    // which breaks an endless round through them. It may still fall straight down or turn aside.
    const bool isInCircle = cell && cell->Get<Cell>().FallenGrids > MostFallenGrids;
    if (logic.CheckIsSlideEnter(pPosition) && !isInCircle) {
        const GridPosition exit = logic.GetSlideExit(pPosition);
        if (logic.CheckCanBeFallDown_Fast(exit)) {
            return {logic.GetGrid(exit), true};
        }
    }

    const GridPosition down = pPosition + GridPosition::Down;
    // Parts of a big piece go straight down or not at all. If one turned aside, the whole would be
    // torn apart.
    if (cell && cell->Has<BigCellRef>()) {
        Entity* bigCell = LogicApi::WholeOf(*cell);
        if (!bigCell || !CheckBigCellCanFalling(*cell, *bigCell)) {
            return {};
        }
        HLog::Debug("{0} 可下落", pPosition.ToString());
        return {logic.GetGrid(down)};
    }
    const auto below = logic.CheckCanFallDown_Fast(down, 1);
    if (below.CanFall) {
        return {logic.GetGrid(down)};
    }
    // Turning aside is the last resort: it needs a piece, an open place to the lower left or
    // right, no hidden grid below and a column below that has come to rest.
    if (!cell || below.DownIsHideGrid ||
        (!logic.CheckCanBeFallDown_Fast(down + GridPosition::Left) &&
         !logic.CheckCanBeFallDown_Fast(down + GridPosition::Right)) ||
        CheckDownIsUnstable(pPosition)) {
        return {};
    }

    // A special piece leaves the place to a normal one on the other side of it, unless that stands above a hidden grid
    // and so never turns aside.
    const bool isProp = LogicApi::CheckIsProp(cell->Get<Cell>().CellType);
    const auto isClaimed = [&](GridPosition pOtherSide) {
        const Entity* grid = logic.GetGrid(pOtherSide);
        return isProp && grid && grid->Is<IsShowing>() && LogicApi::MidType(*grid) == CellType::Normal &&
               LogicApi::CheckGridIsMovable(*grid) && !logic.CheckIsHideGrid(pOtherSide + GridPosition::Down);
    };
    // Left wins when both sides are open. A target that will be filled from above is passed over,
    // so the straight fall goes first. For a special piece in column 3, row 5, the left target is
    // column 2, row 4, and the rival that may claim it stands in column 1, row 5.
    for (GridPosition side : {GridPosition::Left, GridPosition::Right}) {
        const GridPosition target = down + side;
        if (logic.CheckCanBeFallDown_Fast(target) && !logic.CheckIsHideGrid(target) && !CheckUpCanFallDown(target) &&
            !isClaimed(target + GridPosition::Up + side)) {
            return {logic.GetGrid(target)};
        }
    }
    return {};
}

/// The anchor, the part at the lower left, decides for all.
bool FallDownApi::CheckBigCellCanFalling(const Entity& pPart, Entity& pBigCell) {
    LogicApi& logic = *mEnv.LogicApi;
    // Once the anchor has been let through, the other parts asked in the same run follow without a
    // check of their own.
    if (pBigCell.Is<IsBigCellCanFalling>()) {
        return true;
    }
    // Without the mark, another part may go only if the anchor's grid is already Falling. It never
    // decides by itself, so the parts cannot separate.
    if (!pPart.Is<IsBigCellAnchor>()) {
        bool isFalling = false;
        LogicApi::EachPart(pBigCell, [&](const Entity& pOther) {
            isFalling |=
                pOther.Is<IsBigCellAnchor>() && logic.GetGridState(pOther.Get<GridPos>().Value) == GridState::Falling;
        });
        return isFalling;
    }
    const GridPosition anchor = pPart.Get<GridPos>().Value;
    const auto* size = pBigCell.TryGet<BigCellSizeReal>();
    if (!size || size->Width < 1 || size->Height < 1) {
        HLog::Error(
            "CheckBigCellCanFalling error! {0} 大棋子 {1} 的 BigCellSizeReal 组件未正确设置，width: {2}, height: {3}",
            anchor.ToString(), pPart.Get<Cell>().CellType, size ? size->Width : 0, size ? size->Height : 0);
        return false;
    }
    // The whole lower edge must be free. With the anchor in column 4 and a width of 2, the places
    // below columns 4 and 5 are both asked, each for the full height; one refusal holds the whole
    // piece.
    for (int i = 0; i < size->Width; ++i) {
        const GridPosition below = anchor + GridPosition::Down + GridPosition::Right * i;
        if (!logic.CheckCanFallDown_Fast(below, size->Height).CanFall) {
            return false;
        }
    }
    HLog::Warning("CheckBigCellCanFalling 可下落");
    pBigCell.Set<IsBigCellCanFalling>(true);
    return true;
}

/// While the column below still moves, nothing turns aside.
bool FallDownApi::CheckDownIsUnstable(GridPosition pPosition) {
    // A valid LastFallingDirData means that a piece left that grid a short while ago. The search
    // goes down at most GridsBelow + 1 grids and ends with false at the first one that is missing
    // or cannot move.
    for (int i = 0; i <= EliminateConst::GridsBelow; ++i) {
        pPosition = pPosition + GridPosition::Down;
        const Entity* grid = mEnv.LogicApi->GetGrid(pPosition);
        if (!grid || !LogicApi::CheckGridIsMovable(*grid)) {
            return false;
        }
        if (grid->Get<LastFallingDirData>().IsValid) {
            return true;
        }
    }
    return false;
}

// Looks at the next GridsBelow grids under pGrid, not at pGrid itself. A missing grid or one not
// on show ends the search with false, even if something is being eliminated further down.
bool FallDownApi::CheckDownIsEliminating(const Entity& pGrid) {
    GridPosition place = pGrid.Get<GridPos>().Value;
    for (int i = 0; i < EliminateConst::GridsBelow; ++i) {
        place = place + GridPosition::Down;
        const Entity* grid = mEnv.LogicApi->GetGrid(place);
        if (!grid || !grid->Is<IsShowing>()) {
            return false;
        }
        if (grid->Has<EliminatingCell>()) {
            return true;
        }
    }
    return false;
}

/// Whether something will fall into an empty grid from above, sooner or later.
bool FallDownApi::CheckUpCanFallDown(GridPosition pTarget) {
    LogicApi& logic = *mEnv.LogicApi;
    const Entity* target = logic.GetGrid(pTarget);
    if (!target) {
        return false;
    }
    // Where new pieces enter, only a lock on the grid can keep it from being filled, so nothing
    // above needs a look.
    if (logic.CheckIsNewPoint(pTarget)) {
        return !target->Has<LockingGrid>();
    }
    if (!LogicApi::CheckCanBeFallDown(*target)) {
        return false;
    }
    // Below a portal's exit the supply comes from the entrance, wherever that lies, and not from
    // the grid above.
    if (logic.CheckIsSlideExit(pTarget)) {
        return LogicApi::CheckGridIsMovable(*logic.GetGrid(logic.GetSlideEnter(pTarget)));
    }
    const GridPosition up = pTarget + GridPosition::Up;
    const Entity* above = logic.GetGrid(up);
    if (!above || !LogicApi::CheckGridIsMovable(*above)) {
        return false;
    }
    if (logic.CheckIsNewPoint(up)) {
        return !target->Has<LockingGrid>();
    }
    // These states pass, and the grid above then has a piece to give or is itself open for one, so
    // it counts as supply before its content is looked at.
    const GridState state = above->Get<GState>().Value;
    if (state == GridState::Eliminating || state == GridState::Generating) {
        return true;
    }
    // Locks for these reasons count as supply too, whatever the state of the grid. Any other lock
    // leaves the decision to the state below.
    if (const auto* lock = above->TryGet<LockingGrid>()) {
        switch (lock->LockReason) {
            case GridLockReason::RowTrigger:
            case GridLockReason::ColTrigger:
            case GridLockReason::FlyTrigger:
            case GridLockReason::BombTrigger:
            case GridLockReason::RainbowTrigger:
            case GridLockReason::RainbowSelected:
            case GridLockReason::FlyAttack: return true;
            default: break;
        }
    }
    if (state != GridState::Idle && state != GridState::Falling) {
        return false;
    }
    const Entity* cell = above->CellIn<Mid>();
    if (!cell) {
        return CheckIsFed(*above);
    }
    // A big piece already falling counts as coming. One at rest must be able to fall as a whole,
    // and asking its anchor may set IsBigCellCanFalling for the rest of the run.
    Entity* bigCell = state != GridState::Falling ? LogicApi::WholeOf(*cell) : nullptr;
    return !bigCell || CheckBigCellCanFalling(*cell, *bigCell);
}

/// Whether the way up from an empty grid, through portals too, leads to a piece or to where new ones enter.
bool FallDownApi::CheckIsFed(const Entity& pGrid) {
    LogicApi& logic = *mEnv.LogicApi;
    const Entity* grid = &pGrid;
    // Only portals with an empty entrance are counted. After the second one the loop ends and the
    // grid counts as fed, so portals that lead into each other cannot keep the search going
    // forever.
    for (int portals = 0; portals <= 1;) {
        if (!LogicApi::CheckCanBeFallDown(*grid)) {
            return false;
        }
        const GridPosition position = grid->Get<GridPos>().Value;
        if (logic.CheckIsSlideExit(position)) {
            grid = logic.GetGrid(logic.GetSlideEnter(position));
            if (grid->CellIn<Mid>()) {
                return LogicApi::CheckCellCanFallDown(*grid);
            }
            ++portals;
            continue;
        }
        const GridPosition up = position + GridPosition::Up;
        grid = logic.GetGrid(up);
        if (!grid || !LogicApi::CheckGridIsMovable(*grid)) {
            return false;
        }
        if (logic.CheckIsNewPoint(up)) {
            return true;
        }
        // An empty grid in another state is climbed past: the loop goes on from there to the next
        // one up.
        const GridState state = grid->Get<GState>().Value;
        if (state == GridState::None || state == GridState::Combining) {
            return false;
        }
        if (grid->CellIn<Mid>()) {
            return true;
        }
    }
    return true;
}

// ---- From grid to grid

void FallDownApi::Fall(Entity& pFrom, const Way& pWay, bool pIsBeginFalling) {
    // The count is read before the move, because afterwards the piece is in another grid or,
    // behind a portal, is another entity. Writing it to the target's piece keeps it going: a piece
    // with 7 grids behind it arrives with 8, portal or not.
    const Entity* before = pFrom.CellIn<Mid>();
    const int fallen = before ? before->Get<Cell>().FallenGrids + 1 : 0;
    if (pWay.IsThroughPortal) {
        OnThroughSlide(pFrom, *pWay.Target, pIsBeginFalling);
    } else {
        SetFallDownData(pFrom, *pWay.Target, pIsBeginFalling);
    }
    if (Entity* cell = pWay.Target->CellIn<Mid>()) {
        cell->Get<Cell>().FallenGrids = fallen;
        // The exchange runs only when the limit is passed, so the warning appears once for as long
        // as HasMetCircle stays set.
        if (fallen > MostFallenGrids && !std::exchange(State.HasMetCircle, true)) {
            HLog::Warning("Pieces fall in a circle through {0}", pWay.Target->Get<GridPos>().Value.ToString());
        }
    }
    if (Entity* cover = pWay.Target->CellIn<Top>()) {
        mEnv.ViewApi->Tell(*cover, {ViewCmdType::ThroughTopCell});
    }
}

// Either grid may be empty. Only the references change places, so each piece must then be given
// the GridPos and Position of its new grid, or the two sides would disagree.
void FallDownApi::SwapMidCellData(Entity& pFirst, Entity& pSecond) {
    std::swap(pFirst.Get<Mid>().Cell, pSecond.Get<Mid>().Cell);
    for (Entity* grid : {&pFirst, &pSecond}) {
        if (Entity* cell = grid->CellIn<Mid>()) {
            cell->Replace<GridPos>(grid->Get<GridPos>());
            cell->Replace<Position>(grid->Get<Position>());
        }
    }
}

// The step of a fall without a portal. The piece is entered in pTo at once; FallingCell keeps the
// stretch from begin to end that it still has to cover.
void FallDownApi::SetFallDownData(Entity& pFrom, Entity& pTo, bool pIsBeginFalling) {
    SwapMidCellData(pFrom, pTo);
    Entity* cell = pTo.CellIn<Mid>();
    // The whole has a place of its own, which follows the anchor. The other parts leave it alone.
    if (cell && cell->Is<IsBigCellAnchor>()) {
        if (Entity* bigCell = LogicApi::WholeOf(*cell)) {
            bigCell->Replace<GridPos>(pTo.Get<GridPos>());
        }
    }
    LogicApi::SetGridState(pFrom, GridState::Idle);
    LogicApi::SetGridState(pTo, GridState::Falling);

    const HVector3 begin = pFrom.Get<Position>().Value;
    const HVector3 end = pTo.Get<Position>().Value;
    pTo.Replace<FallingCell>({begin, end, HVector3::Distance(end, begin)});
    auto& data = pTo.Get<FallingData>();
    // Speed and frame count pass from grid to grid, so a long fall goes on as one movement. Only
    // the distance starts again at 0, since it is measured within one step.
    data.CurVelocity = pFrom.Get<FallingData>().CurVelocity;
    data.FallingFrameCount = pFrom.Get<FallingData>().FallingFrameCount;
    data.CurMoveDis = 0;
    data.IsBevelMoving = begin.x != end.x;
    SetFallingDirData(pFrom, pTo);
    // True only for a piece that was at rest. For a step that follows another, the view must not
    // be told of a new beginning.
    if (pIsBeginFalling) {
        pTo.Get<FallingState>().Value = FallingStateType::FallingBegin;
        if (cell) {
            mEnv.ViewApi->Tell(*cell, {ViewCmdType::CellFallBegin});
        }
    }
}

// Leaves a trace on the grid that a piece has just left: where it went and by what step. A step
// from column 3, row 5 to column 2, row 4 gives a FallDir of one column left and one row down.
// CurFrame at 0 starts its time anew.
void FallDownApi::SetFallingDirData(Entity& pGrid, const Entity& pTarget) {
    auto& last = pGrid.Get<LastFallingDirData>();
    last.FallingGPos = pTarget.Get<GridPos>().Value;
    last.FallDir = last.FallingGPos - pGrid.Get<GridPos>().Value;
    last.CurFrame = 0;
    last.IsValid = true;
}

// Brings the grid to rest. Going back to BeginVelocity matters because the next step copies its
// speed from here. A planned change of state is dropped, or it would strike after the fall is
// over.
void FallDownApi::EndFall(Entity& pGrid) {
    LogicApi::SetGridState(pGrid, GridState::Idle);
    pGrid.TryRemove<ChangeFallingState>();
    auto& data = pGrid.Get<FallingData>();
    data.CurVelocity = mEnv.RuntimeEliLogicCfg->BeginVelocity;
    data.FallingFrameCount = 0;
    data.CurMoveDis = 0;
    pGrid.Get<FallingCompletedData>().FallCompletedFrame = mEnv.LogicApi->GetCurTick();
    pGrid.Get<FallingState>().Value = FallingStateType::FallDown;
}

/// The piece ends at the entrance, and one like it comes out of the exit.
void FallDownApi::OnThroughSlide(Entity& pEnter, Entity& pExit, bool pIsBeginFalling) {
    const Eliminate::RuntimeEliLogicCfg& cfg = *mEnv.RuntimeEliLogicCfg;
    const HInt kept = cfg.ThroughSlideFallDownVelocityAttenuationRatio;
    auto& enter = pEnter.Get<FallingData>();
    auto& exit = pExit.Get<FallingData>();
    // Speed and frame count shrink by the same ratio: with 0.5, a speed of 8 becomes 4 and a count
    // of 10 becomes 5. Both must be read before the entrance is set to 0 further down.
    exit.CurVelocity = enter.CurVelocity * kept;
    exit.FallingFrameCount = (HInt(enter.FallingFrameCount) * kept).RawInt();
    exit.CurMoveDis = 0;
    const Entity* below = mEnv.LogicApi->GetGrid(pExit.Get<GridPos>().Value + GridPosition::Down);
    // With this setting the piece leaves the exit at least as fast as the grid below it is moving.
    if (mEnv.Settings->Logic.EnableSlideExitFallingVelocityInherit && below) {
        KeepPaceWith(*below, exit);
    }
    enter.CurVelocity = 0;
    enter.FallingFrameCount = 0;
    SetFallingDirData(pEnter, pExit);
    if (pIsBeginFalling) {
        pExit.Get<FallingState>().Value = FallingStateType::FallingBegin;
    }

    // The entrance must hold a piece here. Type, colour, hit points and parameters go to the new
    // one; Fall adds the count of fallen grids afterwards.
    Entity& old = *pEnter.CellIn<Mid>();
    mEnv.GenerateApi->GenerateMidCellAtSlideExit(
        {old.Get<Cell>().CellType, old.Get<CellColor>().Value, old.Get<Hp>().Value, old.Get<CellParams>().Value},
        pExit);
    const auto ticks = [&](int pTime) { return mEnv.Clock.Ticks(pTime); };
    // The old entity lives on for its time at the entrance, but is taken off the board at once, so
    // that the piece does not count there twice.
    old.Replace<DestroyCell>({.TargetFrame = ticks(mEnv.Settings->Logic.DestroyCellTime_SlideEnter)});
    mEnv.LogicApi->RemoveCellFromBoard(old.Get<CellCfg>().Id);

    // If the time comes to less than one tick, the entrance is Idle at once. Otherwise it stays
    // Eliminating and takes nothing until EliminatingCell has run out.
    const int busy = ticks(mEnv.Settings->Logic.EliminatingTime_SlideEnter);
    LogicApi::SetGridState(pEnter, busy < 1 ? GridState::Idle : GridState::Eliminating);
    if (busy >= 1) {
        pEnter.Replace<EliminatingCell>({.TargetFrame = busy});
    }
    // The entrance gives up its piece before the rules hear of the passage. The exit must already
    // hold the new one, as it is passed on by reference.
    pEnter.Get<Mid>().Cell = {};
    mEnv.LogicApi->OnCellThroughSlideEnter(old, *pExit.CellIn<Mid>());

    mEnv.ViewApi->CellDestroyOnSlideEnter(old,
                                          static_cast<float>(mEnv.Settings->Logic.DestroyCellTime_SlideEnter) / 1000);
    // An end without a living entity is skipped.
    for (const EntityRef end : {pEnter.Get<SlideEnterComp>().Comp, pExit.Get<SlideExitComp>().Comp}) {
        if (Entity* slide = mEnv.Context.Find(end)) {
            mEnv.ViewApi->Tell(*slide, {ViewCmdType::ThroughSlide});
        }
    }
}

// Only ever speeds up. With 6 ahead and 4 here, the result is 6; with 3 ahead it stays 4. The
// frame count comes along, so that it still belongs to the speed.
void FallDownApi::KeepPaceWith(const Entity& pAhead, FallingData& pData) {
    const auto& ahead = pAhead.Get<FallingData>();
    if (ahead.CurVelocity > pData.CurVelocity) {
        pData.CurVelocity = ahead.CurVelocity;
        pData.FallingFrameCount = ahead.FallingFrameCount;
    }
}

// ---- New pieces drop in

void FallDownApi::OnNewPointGenerating(Entity& pGrid) {
    const Eliminate::RuntimeEliLogicCfg& cfg = *mEnv.RuntimeEliLogicCfg;
    auto& data = pGrid.Get<FallingData>();
    data.CurVelocity = cfg.BeginVelocity;
    data.FallingFrameCount = 0;
    data.CurMoveDis = 0;
    if (mEnv.Settings->Logic.EnableNewPointFallingVelocityInherit) {
        // The grid that the last piece from here went to is the best guide, as that may lie aside
        // or behind a portal. Once the trace has run out, the grid below serves instead.
        const auto& last = pGrid.Get<LastFallingDirData>();
        const Entity* ahead = last.IsValid ? mEnv.LogicApi->GetGrid(last.FallingGPos) : nullptr;
        if (!ahead) {
            ahead = mEnv.LogicApi->GetGrid(pGrid.Get<GridPos>().Value + GridPosition::Down);
        }
        if (ahead) {
            KeepPaceWith(*ahead, data);
        }
    }
    DropIn(pGrid, cfg.GeneratingNewPointHeight);
}

// Leaves speed and frame count as they are, unlike OnNewPointGenerating, because OnThroughSlide
// writes them to the exit before it has the piece generated.
void FallDownApi::OnSlideExitGenerating(Entity& pGrid) {
    DropIn(pGrid, mEnv.RuntimeEliLogicCfg->GeneratingSlideExitHeight);
}

// Starts the piece above its own grid. The path is straight, so the height is also the distance: a
// height of 2 gives a start 2 above the grid and 2 to travel.
void FallDownApi::DropIn(Entity& pGrid, HInt pHeight) {
    const HVector3 end = pGrid.Get<Position>().Value;
    pGrid.Replace<FallingCell>({end + HVector3::up * pHeight, end, pHeight});
}

// ---- Arrival

void FallDownApi::OnCellFallingArrived(Entity& pGrid) {
    Entity* cell = pGrid.CellIn<Mid>();
    if (cell) {
        cell->Set<IsUnselectable>(pGrid.Is<IsHideGrid>());
    }
    auto& generating = pGrid.Get<CellGeneratingData>().GeneratingType;
    // A piece fresh from a new point makes its grid Idle and asks for a match even if it falls on
    // right below. The type is cleared so that this happens once per piece.
    if (generating == CellGeneratingType::GenerateAtNewPoint) {
        generating = CellGeneratingType::None;
        LogicApi::SetGridState(pGrid, GridState::Idle);
        mEnv.MatchApi->TryMatchInCurFrame();
    }

    // A piece that something is flying at must stay where it will be hit. EndFall goes first, as
    // it sets the grid to Idle and would wipe out a state set by the lock.
    if (LogicApi::CheckGridHasAttackByFly(pGrid)) {
        EndFall(pGrid);
        mEnv.PropApi->LockGridBeAttackByFly(pGrid);
        return;
    }
    // If the rainbow's selection is not completed, the piece carries on below, but EndFall has
    // already put it back to BeginVelocity, so a further fall starts slowly.
    if (LogicApi::CheckGridHasSelectedByRainbow(&pGrid)) {
        EndFall(pGrid);
        if (mEnv.PropApi->CompletePendingCellBeSelectedByRainbow(pGrid)) {
            return;
        }
    }
    // The exit is asked before any further way, so a piece that can leave here does not fall past
    // it.
    if (TryExit(pGrid)) {
        return;
    }
    const GridPosition position = pGrid.Get<GridPos>().Value;
    // EndFall is left out here on purpose of the speed: Fall hands on what the grid has gathered
    // so far.
    if (const Way way = TryFindFallDownGrid(position)) {
        Fall(pGrid, way, false);
        return;
    }

    EndFall(pGrid);
    if (cell) {
        // The list is rebuilt from all parts whenever one comes to rest. Clearing it first keeps
        // places from piling up.
        if (Entity* bigCell = LogicApi::WholeOf(*cell)) {
            auto& places = bigCell->Get<BigCell>().GPosLst;
            places.clear();
            LogicApi::EachPart(*bigCell, [&](const Entity& pPart) { places.push_back(pPart.Get<GridPos>().Value); });
        }
        mEnv.ViewApi->Tell(
            *cell, {.Cmd = ViewCmdType::CellFallCompleted, .Duration = mEnv.Settings->View.CellFallCompletedAnimTime});
    }
    mEnv.MatchApi->TryMatchInCurFrame();
}

// OnCellArrivedExit is asked only on grids with an exit, and its true means that the piece has
// been taken. The fall is ended before the grid is vacated, because EndFall sets it to Idle.
bool FallDownApi::TryExit(Entity& pGrid) {
    if (!pGrid.Has<BirdExitComp>() || !mEnv.LogicApi->OnCellArrivedExit(pGrid.CellIn<Mid>())) {
        return false;
    }
    EndFall(pGrid);
    LogicApi::Vacate(pGrid, mEnv.Clock.Ticks(mEnv.Settings->Cells.BirdCfg.CollectTime));
    return true;
}

// A missing grid is treated as Falling, so it counts as not arrived and the last test never
// touches a null pointer.
bool FallDownApi::CheckGridCellNotArrivedForRainbow(const Entity* pGrid) {
    const GridState state = pGrid ? pGrid->Get<GState>().Value : GridState::Falling;
    return state == GridState::Falling || state == GridState::Generating || pGrid->Has<FallingCell>();
}

// ---- The tick

void FallDownApi::LetOthersSleep() {
    LogicApi& logic = *mEnv.LogicApi;
    if (!logic.CheckIsMultiBoard() || mEnv.MultiBoardApi->IsStepByStep() || mEnv.HasSlide) {
        return;  // pieces come from what is not on show
    }
    const std::vector<EntityRef>& grids = logic.GetBoard().Grids;
    const auto isOnShow = [&](EntityRef pGrid) {
        const Entity* grid = mEnv.Context.Find(pGrid);
        return grid && grid->Is<IsShowing>();
    };
    // Narrows the range to the stretch from the first to the last grid on show; hidden ones in
    // between stay awake. With only 3, 4 and 7 on show, it becomes 3 to 7. If none is on show, the
    // range stays as it was, and the loop below can rely on finding one.
    const auto first = std::ranges::find_if(grids, isOnShow);
    if (first != grids.end()) {
        State.FirstAwake = static_cast<size_t>(first - grids.begin());
        State.LastAwake = grids.size() - 1;
        while (!isOnShow(grids[State.LastAwake])) {
            --State.LastAwake;
        }
    }
}

void FallDownApi::WakeAll() {
    State.FirstAwake = 0;
    // The largest size_t lies beyond every index, so the range fits a board of any size.
    State.LastAwake = static_cast<size_t>(-1);
}

namespace {

/// Held for nothing else.
bool IsFree(const Entity& pGrid) {
    // A resting grid may still be marked for a rainbow, a flying attack or a new cell, and its
    // piece must then stay in place.
    return LogicApi::IsResting(pGrid) && !pGrid.Has<BeRainbowSelected>() && !pGrid.Has<BeFlySelectedData>() &&
           !pGrid.Has<EliminateAndGenerateCellData>();
}

// Called for empty grids only. A cover that locks movement keeps new pieces out; any other cover
// lets them through and is told of it.
void TryGenerate(EcsEnv& pEnv, Entity& pGrid) {
    Entity* cover = pGrid.CellIn<Top>();
    const GridPosition position = pGrid.Get<GridPos>().Value;
    if ((cover && cover->Is<IsLockGridMovable>()) || !IsFree(pGrid) || !pEnv.LogicApi->CheckIsNewPoint(position)) {
        return;
    }
    pEnv.GenerateApi->GenerateMidCellAtNewPoint(pEnv.GenerateApi->GetNewCell(position), pGrid);
    if (cover) {
        pEnv.ViewApi->Tell(*cover, {.Cmd = ViewCmdType::ThroughTopCell, .BoolArg = true});
    }
}

// Starts a piece from rest. Leaving by an exit comes second here: only a piece without a way down,
// on a grid without a cover, is asked to go.
void TryFall(EcsEnv& pEnv, Entity& pGrid) {
    if (!IsFree(pGrid) || !LogicApi::CheckGridIsMovable(pGrid)) {
        return;
    }
    if (const auto way = pEnv.FallDownApi->TryFindFallDownGrid(pGrid.Get<GridPos>().Value)) {
        pEnv.FallDownApi->Fall(pGrid, way, true);
    } else if (!pGrid.CellIn<Top>()) {
        pEnv.FallDownApi->TryExit(pGrid);
    }
}

/// Most pieces have others on all three places below them, and need no closer look. Grids are visited row by row from
/// the bottom, so the last empty place of each column is enough to tell.
class EmptyPlaces {
public:
    // Below the bottom row 0 lies -1, so -2 is low enough to say that a column has no empty place
    // yet.
    EmptyPlaces() { mRows.fill(-2); }
    // Overwriting is enough because rows come in rising order. The shift by one makes room for the
    // neighbour of column 0.
    void Add(GridPosition pPlace) { mRows[static_cast<size_t>(pPlace.Column) + 1] = pPlace.Row; }
    /// False where all three places below are taken.
    bool MayBeBelow(GridPosition pPlace) const {
        // Through the shift, the three entries are the columns left, middle and right: for column
        // 4 they are 4, 5 and 6. A piece in row 5 needs an entry of at least 4. An empty place in
        // its own row may have replaced a 4 with a 5, hence the comparison with >=; at worst it
        // costs a needless look.
        const int* row = &mRows[static_cast<size_t>(pPlace.Column)];
        return std::max({row[0], row[1], row[2]}) >= pPlace.Row - 1;
    }

private:
    std::array<int, LevelData::BoardColumns + 2> mRows;  // with a column more on each side
};

/// Through a portal, out of the board, or as part of something large.
bool HasWayOfItsOwn(const Entity& pGrid, const Entity& pPiece) {
    // For these, the three places below do not tell the whole story, so EmptyPlaces must not rule
    // them out.
    return pGrid.Has<SlideEnterComp>() || pGrid.Has<BirdExitComp>() || pPiece.Has<BigCellRef>();
}

}  // namespace

void FallDownSystem(EcsEnv& pEnv) {
    if (!pEnv.AllowFalling) {
        return;
    }
    for (Entity& bigCell : pEnv.Context.Each<IsBigCellCanFalling>()) {
        bigCell.Set<IsBigCellCanFalling>(false);
    }
    // Special pieces move after all others, unless the level is played by the first of the strategies.
    const bool propsWait = pEnv.Settings->Logic.FallingStrategy != 0;
    bool hasProps = false;
    EmptyPlaces empty;
    pEnv.FallDownApi->EachAwakeGrid([&](Entity& pGrid) {
        const GridPosition place = pGrid.Get<GridPos>().Value;
        const Entity* piece = pGrid.CellIn<Mid>();
        if (!piece) {
            TryGenerate(pEnv, pGrid);
        } else if (propsWait && LogicApi::CheckIsProp(piece->Get<Cell>().CellType)) {
            hasProps = true;
        } else if (empty.MayBeBelow(place) || HasWayOfItsOwn(pGrid, *piece)) {
            TryFall(pEnv, pGrid);
        }
        // The grid is read anew, since the piece may just have left or entered. A place just left
        // counts as empty, which lets the pieces above follow in the same run.
        if (!pGrid.CellIn<Mid>()) {
            empty.Add(place);
        }
        return false;
    });
    if (hasProps) {
        // By now the others have taken their places. EmptyPlaces is not asked, as it describes the
        // first pass.
        pEnv.FallDownApi->EachAwakeGrid([&](Entity& pGrid) {
            if (LogicApi::CheckHasProp(pGrid)) {
                TryFall(pEnv, pGrid);
            }
            return false;
        });
    }
}

/// Falls whose state has been planned ahead instead of following the piece on its way.
void ChangeFallingStateSystem(EcsEnv& pEnv) {
    using enum FallingStateType;
    for (Entity& grid : pEnv.Context.Each<ChangeFallingState>()) {
        auto& change = grid.Get<ChangeFallingState>();
        if (!IsDue(change)) {
            continue;
        }
        auto& state = grid.Get<FallingState>().Value;
        // A planned FallingLeft has two stages. CurFrame runs on, so both targets count from the
        // same start: at frame 4 with a second target of 9 it becomes 5 and waits; with a second
        // target of 5 it completes in this very run.
        if (change.ChangeState == FallingLeft) {
            state = FallingLeft;
            change = {
                .TargetFrame = change.TargetFrame2, .CurFrame = change.CurFrame + 1, .ChangeState = FallingCompleted};
            if (change.CurFrame < change.TargetFrame) {
                continue;
            }
        }
        // FallingCompleted must not replace FallDown, the state of a grid whose fall has already
        // ended. Other states are set regardless.
        if (change.ChangeState != FallingCompleted || state != FallDown) {
            state = change.ChangeState;
        }
        grid.Remove<ChangeFallingState>();
    }
}

void FallingDirDataUpdateSystem(EcsEnv& pEnv) {
    for (Entity& grid : pEnv.Context.Each<LastFallingDirData>()) {
        auto& last = grid.Get<LastFallingDirData>();
        // The frame is compared before it is raised, so with a MaxValidFrame of 3 the trace is
        // dropped in the fourth run. MaxValidFrame is carried over, as the next trace needs it.
        if (last.IsValid && last.CurFrame++ >= last.MaxValidFrame) {
            last = {
                .MaxValidFrame = last.MaxValidFrame, .FallDir = GridPosition::None, .FallingGPos = GridPosition::None};
        }
    }
}

}  // namespace Tolvar::Eliminate
