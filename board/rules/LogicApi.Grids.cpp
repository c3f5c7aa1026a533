/*
 * Answers what lies on a grid, whether it may match, fall, be eliminated or be picked by a
 * rainbow, and manages the locks that hold a grid for a number of frames. A grid carries its cells
 * in layers, from Widget through Top, Mid and Bottom to BottomCollection, and the rules combine
 * the flags of those cells with the grid's own state. Cells are also registered by colour in
 * State.ColorCells, which the choice of a rainbow's colour draws on. That choice first gathers the
 * colours taken by other rainbows and then picks the commonest of the rest.
 */
#include "board/rules/LogicApi.h"
#include "board/model/LevelData.h"
#include "board/model/components/Props.h"
#include "board/rules/kinds/KindRules.h"
#include "engine/core/NamedEnum.h"
#include "framework/collections/CollectionsExtension.h"
#include "framework/logging/HLog.h"

#include <algorithm>

using ZelFramework::HLog;
using ZelFramework::Extension::Contains;

namespace Tolvar::Eliminate {

Entity& LogicApi::BoardEntity() {
    Entity* board = mEnv.Context.Find(mBoard);
    // The remembered reference is looked up afresh when it no longer leads to an entity. A Board
    // must exist by then, as the result is dereferenced.
    if (!board) {
        board = mEnv.Context.EntityOf<Board>();
        mBoard = *board;
    }
    return *board;
}

Board& LogicApi::GetBoard() {
    return BoardEntity().Get<Board>();
}

bool LogicApi::CheckIsValidGridPos(GridPosition pPosition) const {
    return pPosition.Row >= 0 && pPosition.Row < mEnv.MaxRow && pPosition.Column >= 0 && pPosition.Column < mEnv.MaxCol;
}

void LogicApi::LockGrid(Entity& pGrid, GridLockReason pReason, int pFrames, bool pForceSet,
                        bool pPreserveOnConvertToOtherCell) {
    const LockingGrid lock{pFrames, 0, pReason, pPreserveOnConvertToOtherCell};
    if (auto* old = pGrid.TryGet<LockingGrid>()) {
        // A weaker lock leaves the old one untouched, its reason included. With a target of 30 and
        // 20 frames elapsed, 10 are left: a new lock of 10 replaces it, one of 9 does not unless
        // forced.
        if (pForceSet || pFrames >= old->TargetFrame - old->CurFrame) {
            *old = lock;
        }
    } else {
        pGrid.Add<LockingGrid>(lock);
    }
}

void LogicApi::LockCell(Entity& pCell, GridLockReason pReason, int pFrames, bool pForceSet) {
    // The cell must lie on a grid, because GridOf is dereferenced without a check.
    LockGrid(*GridOf(pCell), pReason, pFrames, pForceSet);
}

bool LogicApi::IsLockedFor(const Entity& pGrid, GridLockReason pReason) {
    const auto* lock = pGrid.TryGet<LockingGrid>();
    return lock && lock->LockReason == pReason;
}

void LogicApi::Unlock(Entity& pGrid, GridLockReason pReason) {
    // A grid holds one lock at a time, so a newer lock may have replaced the caller's. Comparing
    // the reason keeps this from releasing somebody else's.
    if (IsLockedFor(pGrid, pReason)) {
        pGrid.Remove<LockingGrid>();
    }
}

void LogicApi::Vacate(Entity& pGrid, int pBusyTicks) {
    pGrid.Replace<Mid>();
    // The grid stays in the Eliminating state although its middle layer has been cleared;
    // EliminatingCell carries the number of ticks it stays busy.
    SetGridState(pGrid, GridState::Eliminating);
    pGrid.Replace<EliminatingCell>({.TargetFrame = pBusyTicks});
}

void LogicApi::TryUnlockGridOnConvertToOtherCell(Entity& pGrid) {
    const auto* lock = pGrid.TryGet<LockingGrid>();
    // Locks set with the preserve flag outlive the conversion and have to run out or be released
    // by reason.
    if (lock && !lock->PreserveOnConvertToOtherCell) {
        pGrid.Remove<LockingGrid>();
    }
}

void LogicApi::SetThrowingBottomCell(Entity& pGrid, int pFrames) {
    // Unlike LockGrid, this restarts the counter even if the running one had more frames left.
    if (auto* counter = pGrid.TryGet<IsThrowingBottomCell>()) {
        *counter = {pFrames, 0};
    } else {
        pGrid.Add<IsThrowingBottomCell>({pFrames, 0});
    }
}

SwapDirection LogicApi::SwapDirOf(const Entity& pCell) {
    const auto* swap = pCell.TryGet<SwapDir>();
    return swap ? swap->Value : SwapDirection::None;
}

GridPosition LogicApi::GetFromPos(GridPosition pToPos, SwapDirection pDirection) {
    // Indexed by the value of SwapDirection, so the entries must stay in the order of that enum.
    // Each one is the step from the target back to where the cell came from.
    constexpr GridPosition Back[] = {GridPosition::Zero, GridPosition::Right, GridPosition::Down, GridPosition::Left,
                                     GridPosition::Up};
    return pToPos + Back[static_cast<size_t>(pDirection)];
}

LogicApi::Span LogicApi::GetValidSize() {
    Span span{-1, -1, mEnv.MaxCol, 0};
    EachGrid([&](const Entity& pGrid) {
        const GridPosition place = pGrid.Get<GridPos>().Value;
        // The first grid visited sets RowMin and the last one RowMax, so this relies on EachGrid
        // going through the rows in ascending order. The columns use min and max and need no
        // order. Without grids, the starting values are returned.
        span.RowMin = span.RowMin < 0 ? place.Row : span.RowMin;
        span.RowMax = place.Row;
        span.ColMin = std::min(span.ColMin, place.Column);
        span.ColMax = std::max(span.ColMax, place.Column);
    });
    return span;
}

int LogicApi::GetValidGridCount() {
    int count = 0;
    EachShowingGrid([&](const Entity&) { ++count; });
    return count;
}

const GridDataItem* LogicApi::GetGridDataItem(GridPosition pPosition) const {
    // Rows run on across stacked boards, while level data numbers them per board. With 9 rows to a
    // board, row 11 would be row 2 of the board one above MinBoardRow.
    const int boardRow = mEnv.MinBoardRow + pPosition.Row / LevelData::BoardRows;
    for (const BoardData& board : mEnv.CurLevelData->BoardDatas) {
        if (board.Row == boardRow) {
            return board.GridDatas.Find({pPosition.Row % LevelData::BoardRows, pPosition.Column});
        }
    }
    return nullptr;
}

bool LogicApi::CheckIsMultiBoard() const {
    // Level data may be absent here, which counts as a single board; GetGridDataItem has no such
    // check and needs it loaded.
    return mEnv.CurLevelData && mEnv.CurLevelData->BoardDatas.size() > 1;
}

// ---- Layer rules

bool LogicApi::CheckGridIsMovable(const Entity& pGrid) {
    const Entity* widget = pGrid.CellIn<Widget>();
    const Entity* top = pGrid.CellIn<Top>();
    const Entity* mid = pGrid.CellIn<Mid>();
    // Widget and Top block through a lock flag, while a Mid cell must itself be movable. An empty
    // middle does not block.
    return !(widget && widget->Is<IsLockGridMovable>()) && !(top && top->Is<IsLockGridMovable>()) &&
           (!mid || mid->Is<IsMovable>());
}

bool LogicApi::CheckGridIsJoinMatch(const Entity& pGrid) {
    const Entity* top = pGrid.CellIn<Top>();
    // A Top cell that does not join matches still lets the grid match if it is a chain.
    return EachAllows<IsJoinMatch, Widget, Mid>(pGrid) && (!top || top->Is<IsJoinMatch>() || top->Has<ChainData>());
}

// ---- What lies on a grid

CellType LogicApi::MidType(const Entity& pGrid) {
    const Entity* mid = pGrid.CellIn<Mid>();
    return mid ? mid->Get<Cell>().CellType : CellType::None;
}

bool LogicApi::CheckMidIsObstacle(const Entity& pGrid) {
    const CellType type = MidType(pGrid);
    // An empty middle yields None and is no obstacle, so the test for None has to accompany the
    // one for pieces.
    return type != CellType::None && !CheckIsPiece(type);
}

bool LogicApi::CheckGridHasCanEliCell(const Entity& pGrid) {
    return !CheckGridIsEmpty(pGrid) || pGrid.CellIn<Bottom>();
}

bool LogicApi::CheckHasChain(const Entity& pGrid) {
    const Entity* top = pGrid.CellIn<Top>();
    return top && top->Has<ChainData>();
}

template <class T, class... Layers>
static bool AnyHas(const Entity& pGrid) {
    const auto has = [](const Entity* pCell) { return pCell && pCell->Has<T>(); };
    // The fold stops at the first layer that has the component; an empty layer counts as not
    // having it.
    return (has(pGrid.CellIn<Layers>()) || ...);
}

bool LogicApi::CheckGridHasAttackByFly(const Entity& pGrid) {
    return AnyHas<IsBeFlyAttack, Top, Mid>(pGrid);
}
bool LogicApi::CheckHasBeFlySelected(const Entity& pGrid) {
    return AnyHas<BeFlySelectedData, Top, Mid, Bottom>(pGrid);
}
bool LogicApi::CheckGridHasSelectedByRainbow(const Entity* pGrid) {
    return pGrid && AnyHas<BeRainbowSelected, Mid>(*pGrid);
}
bool LogicApi::CheckGridHasLockCellEliminate(const Entity* pGrid) {
    return pGrid && AnyHas<LockCellEliminate, Widget, Top, Mid, Bottom>(*pGrid);
}

bool LogicApi::CheckCellIsFlyAttackTarget(const Entity* pCell) {
    // The kind is looked up only for a real cell; a null cell ends up as false on the next line,
    // and a kind without a Counts rule as a target.
    const auto counts = pCell ? KindRules::Of(pCell->Get<Cell>().CellType).Counts : nullptr;
    return pCell && (!counts || counts(*pCell));
}

bool LogicApi::CheckIsHpZero(const Entity& pCell) {
    if (pCell.Is<IsInfiniteHp>()) {
        return false;
    }
    // Parts of a big cell share the hit points of the whole. A part whose whole is gone counts as
    // having none left.
    const Entity* whole = pCell.Has<BigCellRef>() ? WholeOf(pCell) : &pCell;
    return !whole || whole->Get<Hp>().Value == 0;
}

bool LogicApi::CheckIsHideGrid(GridPosition pPosition) {
    const Entity* grid = GetGrid(pPosition);
    return grid && grid->Is<IsHideGrid>();
}

bool LogicApi::CheckUpHasHideGrid(GridPosition pPosition) {
    for (int i = 0; i < EliminateConst::MAX_COL; ++i) {
        pPosition = pPosition + GridPosition::Up;
        const Entity* grid = GetGrid(pPosition);
        // Hidden grids are shown, too, in the sense of belonging to the board.
        if (!grid || IsInCurBoard(*grid)) {
            return false;
        }
        if (grid->Is<IsHideGrid>()) {
            return true;
        }
    }
    return false;
}

bool LogicApi::CheckIsSlideExit(GridPosition pPosition) {
    // The HasSlide flag spares the grid lookup on levels without slides.
    const Entity* grid = mEnv.HasSlide ? GetGrid(pPosition) : nullptr;
    return grid && grid->Has<SlideExitComp>();
}

bool LogicApi::CheckIsSlideEnter(GridPosition pPosition) {
    const Entity* grid = mEnv.HasSlide ? GetGrid(pPosition) : nullptr;
    return grid && grid->Has<SlideEnterComp>();
}

bool LogicApi::CheckIsNewPoint(GridPosition pPosition) {
    return mEnv.Context.Get<NewPointMgr>().Data.Contains(pPosition);
}

LogicApi::TopCell LogicApi::TryGetMaxTopCell(const Entity* pGrid) {
    if (pGrid) {
        // Counts down with the layers: Widget is 5, Top 4, Mid 3, Bottom 2 and BottomCollection 1.
        // A grid with only a Mid cell gives 3, and one without cells gives -1.
        int layer = 5;
        for (Entity* cell : {pGrid->CellIn<Widget>(), pGrid->CellIn<Top>(), pGrid->CellIn<Mid>(),
                             pGrid->CellIn<Bottom>(), pGrid->CellIn<BottomCollection>()}) {
            if (cell) {
                return {cell, layer};
            }
            --layer;
        }
    }
    return {nullptr, -1};
}

int LogicApi::GetGridScore(const Entity& pGrid) {
    // The uppermost of these three cells alone gives the score; what it covers is not added.
    for (const Entity* cell : {pGrid.CellIn<Top>(), pGrid.CellIn<Mid>(), pGrid.CellIn<Bottom>()}) {
        if (cell) {
            return cell->Get<Score>().Value;
        }
    }
    return 0;
}

Entity* LogicApi::TryGetCellFromGrid(const Entity& pGrid, int pCellId) {
    // Widget cells are not searched. When the id occurs in several layers, the upper one is
    // returned.
    for (Entity* cell :
         {pGrid.CellIn<Top>(), pGrid.CellIn<Mid>(), pGrid.CellIn<Bottom>(), pGrid.CellIn<BottomCollection>()}) {
        if (cell && cell->Get<CellCfg>().Id == pCellId) {
            return cell;
        }
    }
    return nullptr;
}

// ---- Colours

int LogicApi::GetMatchColorInt(const Entity* pGrid) {
    // Stricter than GetMatchColor: the grid must also be in the current board, unclaimed by a
    // rainbow and not about to generate a cell. A lock rules it out as well, except on a chained
    // grid.
    const bool offers = pGrid && IsInCurBoard(*pGrid) && pGrid->Get<GState>().Value == GridState::Idle &&
                        (!pGrid->Has<LockingGrid>() || CheckHasChain(*pGrid)) && !pGrid->Has<BeRainbowSelected>() &&
                        !pGrid->Has<EliminateAndGenerateCellData>() && CheckGridIsJoinMatch(*pGrid);
    return offers ? static_cast<int>(GetColor(pGrid)) : 0;
}

ColorType LogicApi::GetMatchColor(const Entity* pGrid) {
    return pGrid && pGrid->Get<GState>().Value == GridState::Idle && CheckGridIsJoinMatch(*pGrid) ? GetColor(pGrid)
                                                                                                  : ColorType::None;
}

ColorType LogicApi::GetColor(const Entity* pGrid) {
    // Reads the middle layer regardless of what covers it or what state the grid is in; those
    // checks are up to the caller.
    const Entity* mid = pGrid ? pGrid->CellIn<Mid>() : nullptr;
    return mid ? mid->Get<CellColor>().Value : ColorType::None;
}

LogicApi::MatchColor LogicApi::TryGetGridMatchColor(const Entity& pGrid) {
    const Entity* mid = pGrid.CellIn<Mid>();
    const Entity* top = pGrid.CellIn<Top>();
    if (pGrid.Get<GState>().Value != GridState::Idle || !mid ||
        (top && !top->Is<IsJoinMatch>() && !top->Has<ChainData>())) {
        return {false, ColorType::None};
    }
    const ColorType color = mid->Get<CellColor>().Value;
    // The colour is returned even when the flag is false because the cell does not join matches,
    // so callers have to look at the flag first.
    return {mid->Is<IsJoinMatch>() && color != ColorType::None, color};
}

static bool HasList(ColorType pColor) {
    // Guards the index into State.ColorCells. Colours that fail this test are ignored on adding
    // and removing.
    return (pColor >= ColorType::Color1 && pColor <= ColorType::Color5) || pColor == ColorType::Colorful;
}

void LogicApi::AddColorCell(Entity& pCell, ColorType pColor) {
    if (HasList(pColor)) {
        // Duplicates are not detected, and RemoveColorCell erases one entry per call, so each add
        // needs exactly one matching remove.
        State.ColorCells[static_cast<size_t>(pColor)].push_back(pCell);
    }
}

void LogicApi::RemoveColorCell(Entity& pCell, ColorType pColor) {
    if (HasList(pColor)) {
        auto& cells = State.ColorCells[static_cast<size_t>(pColor)];
        const auto found = std::ranges::find(cells, EntityRef(pCell));
        if (found != cells.end()) {
            cells.erase(found);
        }
    }
}

bool LogicApi::CheckHasColorCell(const Entity& pCell, ColorType pColor) const {
    return HasList(pColor) && Contains(State.ColorCells[static_cast<size_t>(pColor)], EntityRef(pCell));
}

std::vector<EntityRef> LogicApi::GetColorCellLst(ColorType pColor) const {
    // Colorful asks for all lists joined, including its own. The result is a copy, so callers can
    // change the registered cells while going through it.
    if (pColor != ColorType::Colorful) {
        return HasList(pColor) ? State.ColorCells[static_cast<size_t>(pColor)] : std::vector<EntityRef>();
    }
    std::vector<EntityRef> all;
    for (const auto& cells : State.ColorCells) {
        all.insert(all.end(), cells.begin(), cells.end());
    }
    return all;
}

void LogicApi::ResetColorLst() {
    State.ColorCells = {};
}

// ---- Whether a grid is free for something

LogicApi::EliminateState LogicApi::CheckGridStateCanEliminate(const Entity& pGrid) {
    if (!IsInCurBoard(pGrid)) {
        return {false};
    }
    const GridState state = pGrid.Get<GState>().Value;
    const auto* lock = pGrid.TryGet<LockingGrid>();
    const bool isResting = state == GridState::Idle || state == GridState::Eliminating;
    // An unlocked grid that is idle or already eliminating needs no further look. From here on the
    // grid is either locked or in another state.
    if (isResting && !lock) {
        return {true};
    }
    EliminateState result{false};
    result.IsFalling = state == GridState::Falling;
    // The order matters: CellGeneratingData is read only once the state is Generating and the grid
    // is a new point.
    result.IsGeneratingNew = state == GridState::Generating && CheckIsNewPoint(pGrid.Get<GridPos>().Value) &&
                             pGrid.Get<CellGeneratingData>().GeneratingType == CellGeneratingType::GenerateAtNewPoint;
    if (result.IsFalling || result.IsGeneratingNew) {
        // Cells on the move can be hit even while locked, unless a rainbow has chosen them.
        result.CanEliminate = !lock || lock->LockReason != GridLockReason::RainbowSelected;
        return result;
    }
    // Past this line a lock exists and the state is neither generating nor swapping, so the reason
    // alone decides. An idle grid under BombTrigger can be eliminated, one under Charge cannot,
    // and a swapping one has already been refused.
    if (state == GridState::Generating || state == GridState::Swapping || !lock) {
        return result;
    }
    switch (lock->LockReason) {
        case GridLockReason::RowTrigger:
        case GridLockReason::ColTrigger:
        case GridLockReason::FlyTrigger:
        case GridLockReason::BombTrigger:
        case GridLockReason::RainbowTrigger:
        case GridLockReason::GenThrowing:
        case GridLockReason::MagicRowTrigger:
        case GridLockReason::MagicColTrigger: result.CanEliminate = true; break;
        default: break;
    }
    return result;
}

bool LogicApi::CheckCellCanFallDown(const Entity& pGrid) {
    // The movable rule is asked only when a Top cell covers the grid.
    return !pGrid.CellIn<Top>() || CheckGridIsMovable(pGrid);
}

bool LogicApi::CheckCanBeFallDown(const Entity& pGrid) {
    const GridState state = pGrid.Get<GState>().Value;
    // Wider than the overload taking a position: falling and eliminating grids pass too, and
    // neither a rainbow's claim nor the grid below is considered.
    return (state == GridState::Idle || state == GridState::Falling || state == GridState::Eliminating) &&
           !pGrid.CellIn<Mid>() && CheckCellCanFallDown(pGrid);
}

/// Idle, empty and not held for something else.
static bool IsOpen(const Entity* pGrid) {
    return pGrid && LogicApi::IsResting(*pGrid) && !pGrid->CellIn<Mid>() && LogicApi::CheckCellCanFallDown(*pGrid) &&
           !pGrid->Has<BeRainbowSelected>();
}

static bool HasJustLeft(const Entity* pGrid) {
    // A missing grid counts as not having left, so the edge of the board does not hold back a
    // fall.
    return pGrid && pGrid->Get<GState>().Value == GridState::Falling &&
           pGrid->Get<FallingState>().Value == FallingStateType::FallingBegin;
}

bool LogicApi::CheckCanBeFallDown(GridPosition pPosition) {
    // Waits while the cell in the grid below is only beginning to fall, so that the next one does
    // not follow too closely.
    return IsOpen(GetGrid(pPosition)) && !HasJustLeft(GetGrid(pPosition + GridPosition::Down));
}

bool LogicApi::CheckCanBeFallDown_Fast(GridPosition pPosition) {
    const Entity* grid = GetGrid(pPosition);
    if (!IsOpen(grid)) {
        return false;
    }
    const auto& last = grid->Get<LastFallingDirData>();
    // Checks the grid that the last fall went to instead of the one straight below, which also
    // covers falls in other directions. Without a valid record there is nothing to wait for.
    return !last.IsValid || !HasJustLeft(GetGrid(last.FallingGPos));
}

LogicApi::FallState LogicApi::CheckCanFallDown_Fast(GridPosition pPosition, int pCount) {
    const Entity* grid = GetGrid(pPosition);
    if (!grid) {
        return {false, false};
    }
    const bool isHidden = grid->Is<IsHideGrid>();
    // Visible grids get the plain answer, and a closed hidden grid is refused at once. Only an
    // open hidden grid goes on to the walk below, which looks for room further down.
    if (!isHidden || !CheckCanBeFallDown_Fast(pPosition)) {
        return {!isHidden && CheckCanBeFallDown_Fast(pPosition), isHidden};
    }

    const Entity* firstVisible = nullptr;
    int visible = 0;
    int blocked = 0;
    for (int i = 0; i < EliminateConst::GridsBelow; ++i) {
        pPosition = pPosition + GridPosition::Down;
        const Entity* below = GetGrid(pPosition);
        if (!below) {
            break;
        }
        const Entity* mid = below->CellIn<Mid>();
        const Entity* top = below->CellIn<Top>();
        // Refers to the falling state alone and is not the same test as IsResting.
        const bool isResting = below->Get<FallingState>().Value == FallingStateType::FallDown;
        if (mid && mid->Has<BigCellRef>() && mid->Is<IsMovable>() && !isResting) {
            // A movable big cell still in motion refuses the fall if it is met in a hidden grid;
            // in a visible one it merely ends the walk.
            if (below->Is<IsHideGrid>()) {
                return {false, true};
            }
            break;
        }
        // A settled cell or a locking Top acts as the floor: grids beneath it offer no room.
        if (isResting && (mid || (top && top->Is<IsLockGridMovable>()))) {
            break;
        }
        if (!below->Is<IsHideGrid>()) {
            // Set together with the first increment of visible, so it is non-null exactly when
            // visible is above 0.
            firstVisible = firstVisible ? firstVisible : below;
            ++visible;
        }
        const GridState state = below->Get<GState>().Value;
        // Adds at most 1 per grid however many conditions hold. Hidden grids count too, since
        // their cells will need visible room as well.
        blocked += mid || state == GridState::Generating || state == GridState::Combining ||
                   state == GridState::Eliminating || below->Has<LockingGrid>();
    }
    // With 3 visible grids, 2 blocked and a count of 1, 1 + 2 - 1 = 2 is below 3 and there is
    // room; a count of 2 gives 3 and there is none. With no visible grid this is false, which
    // keeps firstVisible from being dereferenced as null below.
    const bool hasRoom = std::max(pCount, 1) + blocked - 1 < visible;
    return {hasRoom && (CheckCanBeFallDown_Fast(firstVisible->Get<GridPos>().Value) ||
                        firstVisible->Get<FallingState>().Value != FallingStateType::FallDown),
            true};
}

// ---- The whole board

bool LogicApi::CheckBoardHasProp(bool pIgnoreTopLayer) {
    bool found = false;
    EachShowingGrid(
        [&](const Entity& pGrid) { return found = CheckHasProp(pGrid) && (pIgnoreTopLayer || !pGrid.CellIn<Top>()); });
    return found;
}

bool LogicApi::CheckHasNewGenerating() {
    for (GridPosition point : mEnv.Context.Get<NewPointMgr>().Data) {
        const Entity* grid = GetGrid(point);
        if (!grid) {
            return false;
        }
        if (CheckGridIsEmpty(*grid) || !IsResting(*grid)) {
            return true;
        }
    }
    return false;
}

bool LogicApi::CheckCloudIsMoving() {
    const auto* clouds = mEnv.Context.TryGet<CloudsCtrl>();
    // Waiting counts as moving: a pending move or a delayed cloud is enough, even before any cloud
    // is under way.
    return clouds && (clouds->IsNeedMove || mEnv.Context.Count<CloudMovingData>() > 0 ||
                      mEnv.Context.Count<DelayGenerateCloudData>() > 0);
}

std::vector<GridPosition> LogicApi::GetGridsInCurBoard(Pieces pPieces) {
    std::vector<GridPosition> found;
    EachShowingGrid([&](const Entity& pGrid) {
        const CellType type = MidType(pGrid);
        // Every selection requires an idle grid with nothing on top; the cases narrow this down.
        // Locked grids are turned away only under NormalOrNone.
        bool fits = pGrid.Get<GState>().Value == GridState::Idle && !pGrid.CellIn<Top>();
        switch (pPieces) {
            case Pieces::Props: fits &= CheckIsProp(type); break;
            case Pieces::PropsAndNormal: fits &= CheckIsPiece(type); break;
            case Pieces::Normal: fits &= type == CellType::Normal; break;
            case Pieces::NormalOrNone:
                fits &= (type == CellType::Normal || type == CellType::None) && !pGrid.Has<LockingGrid>();
                break;
        }
        if (fits) {
            found.push_back(pGrid.Get<GridPos>().Value);
        }
    });
    return found;
}

std::vector<GridPosition> LogicApi::GetNormalGrids_Normal1Priority(bool pShuffle) {
    std::vector<GridPosition> first = GetGridsInCurBoard(Pieces::Normal);
    const auto others = std::ranges::stable_partition(
        first, [this](GridPosition pPlace) { return GetColor(GetGrid(pPlace)) == ColorType::Color1; });
    // Copied out before the erase, which would invalidate the range returned by the partition.
    std::vector<GridPosition> rest(others.begin(), others.end());
    first.erase(others.begin(), others.end());
    if (pShuffle) {
        // Shuffling the two groups apart keeps Color1 in front. Both draw on the same generator,
        // so swapping these calls would change the outcome for a given random state.
        mEnv.EliminateRand.Shuffle(first);
        mEnv.EliminateRand.Shuffle(rest);
    }
    first.insert(first.end(), rest.begin(), rest.end());
    return first;
}

std::vector<CellType> LogicApi::GetAllPropInBoard() {
    std::vector<CellType> props;
    EachShowingGrid([&](const Entity& pGrid) {
        // Adds one entry per grid, so a type that occurs several times is listed several times.
        if (!pGrid.CellIn<Top>() && CheckHasProp(pGrid)) {
            props.push_back(MidType(pGrid));
        }
    });
    return props;
}

// ---- For the log

std::string LogicApi::TextOfBoard(const char* (*pWord)(const Entity* pGrid)) {
    std::string text;
    // The highest row is printed first. The word function must cope with a null grid, as positions
    // without one are passed on too.
    for (int row = mEnv.MaxRow - 1; row >= 0; --row) {
        for (int column = 0; column < mEnv.MaxCol; ++column) {
            text += pWord(GetGrid({row, column}));
        }
        text += "\r\n";
    }
    return text;
}

void LogicApi::DebugBoard() {
    HLog::Debug("{0}", TextOfBoard([](const Entity* pGrid) {
                    constexpr const char* colors[] = {" 无", " 红", " 黄", " 蓝", " 绿", " 粉", " 橙"};
                    // GetColor accepts null, so it may run before the grid is checked. Values
                    // beyond the table print nothing.
                    const auto color = static_cast<size_t>(GetColor(pGrid));
                    return !pGrid || !pGrid->CellIn<Mid>() ? " 空" : color < std::size(colors) ? colors[color] : "";
                }));
}

std::string LogicApi::DebugBoardShowing(bool pDebug) {
    const std::string text = TextOfBoard([](const Entity* pGrid) {
        return !pGrid ? " 空" : pGrid->Is<IsShowing>() ? " 1" : " 0";
    });
    if (pDebug) {
        HLog::Debug("{0}", text);
    }
    return text;
}

void LogicApi::DebugBoardState() {
    std::string text;
    for (const auto& [id, count] : State.BoardState) {
        // The keys pack type, colour and hit points into one id, which is split again here for
        // reading.
        const auto [type, color, hp] = SplitCellId(id);
        text += Engine::NameOf(type) + ", " + Engine::NameOf(color) + ", " + std::to_string(hp) + " : [" +
                std::to_string(count) + "]\n";
    }
    if (!text.empty()) {
        HLog::Debug("[BoardState] {0}", text);
    }
}

// ---- Rainbows

bool LogicApi::CheckCanBeRainbowSelected(const Entity& pCell) {
    if (pCell.Has<BeRainbowSelected>() || pCell.Is<IsBeFlyAttack>()) {
        return false;
    }
    const Entity* grid = GridOf(pCell);
    if (!grid || !IsInCurBoard(*grid) || grid->Has<BeRainbowSelected>()) {
        return false;
    }
    const bool isChained = CheckHasChain(*grid);
    // A chain lets the cell be chosen without the usual grid test; otherwise any Top cell rules it
    // out. Of the locks, only Charge prevents the choice.
    return (isChained || (CheckGridIsSelectedByRainbow(*grid) && !grid->CellIn<Top>())) &&
           !IsLockedFor(*grid, GridLockReason::Charge) && grid->Get<GState>().Value != GridState::Swapping;
}

/// A super rainbow that has its first colour and is about to choose the second.
static bool IsSuperRainbowSelectingSecondColor(const Entity& pRainbow) {
    const auto* data = pRainbow.TryGet<RainbowSelectTargetData>();
    return pRainbow.Get<IsSuperProp>().Value && data && data->SelectedColor != ColorType::None &&
           data->SuperSelectedColor == ColorType::None &&
           (pRainbow.Has<FindMaxColor>() || pRainbow.Has<CheckSameColorByRainbow>() ||
            pRainbow.Has<IsRainbowSelectTarget>());
}

LogicApi::ExcludedColors LogicApi::CollectRainbowExcludedColors(const Entity* pSelfRainbow, bool pIsSecondColor) {
    ExcludedColors excluded{};
    const auto mark = [&](ColorType pColor) {
        if (pColor >= ColorType::Color1 && pColor <= ColorType::Color5) {
            excluded[static_cast<size_t>(pColor)] = true;
        }
    };
    // All colours already settled must be marked before the second loop, whose predictions build
    // on them. The caller's own rainbow is included here.
    for (const Entity& rainbow : mEnv.Context.Each<RainbowSelectTargetData>()) {
        mark(rainbow.Get<RainbowSelectTargetData>().SelectedColor);
        mark(rainbow.Get<RainbowSelectTargetData>().SuperSelectedColor);
    }
    for (const Entity& rainbow : mEnv.Context.Each<RainbowSelectTargetData>()) {
        if (&rainbow != pSelfRainbow && IsSuperRainbowSelectingSecondColor(rainbow)) {
            // What it will take: its own first colour is not taken from it.
            ExcludedColors its = excluded;
            const ColorType own = rainbow.Get<RainbowSelectTargetData>().SelectedColor;
            if (own <= ColorType::Color5) {
                // If this rainbow holds Color2, that colour is open again in its private copy, so
                // the prediction may land on it. The shared set keeps it excluded.
                its[static_cast<size_t>(own)] = false;
            }
            // The predicted colour is reserved at once, so the next rainbow in the loop is
            // predicted with it already taken.
            mark(TryPickMaxColor(its));
        }
    }
    if (pSelfRainbow && pIsSecondColor && pSelfRainbow->Has<RainbowSelectTargetData>()) {
        mark(pSelfRainbow->Get<RainbowSelectTargetData>().SelectedColor);
    }
    return excluded;
}

ColorType LogicApi::TryPickMaxColor(const ExcludedColors& pExcluded) {
    std::array<int, 6> counts{};
    int total = 0;
    for (size_t color = 1; color <= 5; ++color) {
        for (EntityRef cell : State.ColorCells[color]) {
            const Entity* entity = mEnv.Context.Find(cell);
            // Registered cells that no longer exist or cannot be chosen at the moment are left
            // out, so a long list does not by itself win.
            counts[color] += entity && CheckCanBeRainbowSelected(*entity);
        }
        // The total includes excluded colours. It is 0 only if nothing on the board can be chosen,
        // and then the result is the colour with value 0.
        total += counts[color];
    }
    size_t best = 0;
    for (size_t color = 1; color <= 5 && total > 0; ++color) {
        // Ties go to the higher colour: counts of 4, 6, 6, 0, 0 pick the third, or the second if
        // the third is excluded. The first colour not excluded is taken even with a count of 0.
        if (!pExcluded[color] && (best == 0 || counts[color] >= counts[best])) {
            best = color;
        }
    }
    return static_cast<ColorType>(best);
}

ColorType LogicApi::TryGetMaxColor(const Entity* pSelfRainbow, bool pIsSecondColor) {
    return TryPickMaxColor(CollectRainbowExcludedColors(pSelfRainbow, pIsSecondColor));
}

bool LogicApi::IsGridPosSelectedByOtherRainbow(GridPosition pPosition, const Entity* pExcludeRainbow) {
    for (const Entity& rainbow : mEnv.Context.Each<RainbowSelectTargetData>()) {
        // Passing null excludes nobody, so the selections of all rainbows are searched.
        if (&rainbow != pExcludeRainbow && rainbow.Get<RainbowSelectTargetData>().SelectedGPosSet.Contains(pPosition)) {
            return true;
        }
    }
    return false;
}

}  // namespace Tolvar::Eliminate
