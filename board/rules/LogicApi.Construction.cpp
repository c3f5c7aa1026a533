/*
 * Builds the board and takes it apart: it turns places into points, makes grids from level data,
 * and makes cells from a table row chosen by type, colour and hit points. What distinguishes one
 * kind from another comes from the hooks in KindRules, called at fixed moments while a cell is
 * built. Creating, updating and removing a cell must stay in step, because each adjusts the same
 * board counts and colour lists. A big cell is a whole plus one part per grid; the parts must
 * already lie in their grids when InitBigCell ties them to the whole.
 */
#include "board/rules/LogicApi.h"
#include "board/model/LevelData.h"
#include "board/model/components/Props.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/PropApi.h"
#include "board/rules/kinds/KindRules.h"
#include "engine/core/Call.h"
#include "engine/core/NamedEnum.h"
#include "framework/logging/HLog.h"

#include <algorithm>

using HMath::HInt;
using HMath::HVector3;
using ZelFramework::HLog;
using ZelFramework::Scheme::CellItem;

namespace Tolvar::Eliminate {

// ---- Places

HVector3 LogicApi::TransformGPos2HVec3(HInt pRow, HInt pColumn) const {
    const HInt size = mEnv.RuntimeEliLogicCfg->EliSize;
    // Rows and columns start at 1 and the point is the middle of the grid. With a size of 1, row 3
    // and column 2 give x = 1.5 and y = 2.5; x comes from the column, y from the row.
    return {size / 2 + (pColumn - 1) * size, size / 2 + (pRow - 1) * size, 0};
}

GridPosition LogicApi::TransformHVec32GPos(const HVector3& pPoint) const {
    const HInt size = mEnv.RuntimeEliLogicCfg->EliSize;
    // Whatever passes yields rows and columns from 0 up to one less than MaxRow and MaxCol. With
    // size 1 and MaxCol 10, x = 8.5 gives column 9, while x = 9 gives None.
    if (pPoint.x <= -size || pPoint.x >= size * (mEnv.MaxCol - 1) || pPoint.y <= -size ||
        pPoint.y >= size * (mEnv.MaxRow - 1)) {
        return GridPosition::None;
    }
    return {((pPoint.y + size) / size).RawInt(), ((pPoint.x + size) / size).RawInt()};
}

HVector3 LogicApi::CalculateCameraPos(const HVector3& pFocus) const {
    const HInt size = mEnv.RuntimeEliLogicCfg->EliSize;
    // The focus holds the row in x and the column in y, so the two change places here. The extra
    // quarter of a grid moves the camera up.
    return {(pFocus.y - 1) * size, (pFocus.x - 1) * size + size / 4, -10};
}

void LogicApi::CameraPosAdjust(int pRowMin, int pRowMax, int pColMin, int pColMax) {
    // The added 1 puts the focus in the middle of the whole span, outer edges included. Rows 1 to
    // 9 give 11 / 2 = 5.5, which CalculateCameraPos turns into 4.5 grids, half of the 9 that are
    // shown. Converting to HInt before dividing keeps the half.
    mEnv.ViewApi->SetCameraPos(
        CalculateCameraPos({HInt(pRowMin + pRowMax + 1) / 2, HInt(pColMin + pColMax + 1) / 2, 0}));
}

// ---- Grids

void LogicApi::CreateBoardData(const LevelData& pLevel) {
    // The board entity is made once and used again by later calls, so everything that belongs to
    // one level is reset below.
    if (!mEnv.Context.Has<Board>()) {
        mEnv.Context.Add<Board>().Add<IsNeedDelayMatchAll>();
    }
    Entity& board = BoardEntity();
    board.Get<IsNeedDelayMatchAll>().DelayFrameLst.clear();
    auto& data = board.Get<Board>();
    data.TurnNum = data.EndedTurnNum = 0;
    // The slots are addressed through the board's size, so a new size invalidates all of them and
    // every grid goes. With the same size the grids stay and are reused.
    if (data.Rows != mEnv.MaxRow || data.Columns != mEnv.MaxCol) {
        for (EntityRef grid : data.Grids) {
            // Empty slots arrive as null, which DestroyGrid accepts.
            DestroyGrid(mEnv.Context.Find(grid));
        }
        data.Rows = mEnv.MaxRow;
        data.Columns = mEnv.MaxCol;
        data.Grids.assign(static_cast<size_t>(data.Rows * data.Columns), EntityRef());
    }
    board.Set<IsStable>(true);

    for (const BoardData& part : pLevel.BoardDatas) {
        for (const auto& [place, item] : part.GridDatas) {
            // Several parts share one list of grids; the part's Row is what carries its own places
            // over to the places of the whole board.
            const GridPosition position = mEnv.TransformGridPos(place, part.Row);
            EntityRef& slot = data.Grids[data.IndexOf(position)];
            Entity* grid = mEnv.Context.Find(slot);
            // A place that is not valid in this level loses the grid an earlier level left there,
            // and its slot is emptied so that it reads as no grid.
            if (!item.IsValid) {
                DestroyGrid(grid);
                slot = {};
                continue;
            }
            if (grid) {
                grid->Replace<ResourceInfo>();  // its view comes anew
                grid->Replace<Position>({TransformGPos2HVec3(position)});
            } else {
                grid = &CreateGrid(position);
                slot = *grid;
            }
            grid->Set<IsHideGrid>(item.IsHideGrid);
        }
    }
}

Entity& LogicApi::CreateGrid(GridPosition pPosition) {
    Entity& grid = mEnv.Context.CreateEntity();
    grid.Set<IsGrid>(true);
    grid.Set<IsShowing>(true);
    grid.Add<GridPos>({pPosition});
    grid.Add<Position>({TransformGPos2HVec3(pPosition)});
    // ResetGrid keeps what was set above and fills in the rest, so a new grid and a reused one
    // start from the same defaults.
    ResetGrid(grid);
    grid.Add<ResourceInfo>();
    return grid;
}

// Strips the grid down to a fixed set of components and gives those in the list below their
// default values. The cell slots are emptied without a word to the cells, so cells that still
// count must go through OnCellHpZero beforehand, as DestroyGrid does it.
void LogicApi::ResetGrid(Entity& pGrid) {
    // Taking the list as a template parameter lets it be named once: the same types are kept and
    // then reset. A new component that should survive with its value belongs in the Keep list, one
    // that should start afresh in the list below.
    const auto reset = [&]<class... Parts>(ZelFramework::TypeList<Parts...>) {
        pGrid.Keep(AllOf<IsGrid, IsShowing, IsHideGrid, GridPos, Position, ResourceInfo, LogicView, GState, FallingData,
                         FallingState, LastFallingDirData, Parts...>);
        (pGrid.Replace<Parts>(), ...);
    };
    reset(ZelFramework::TypeList<Widget, Top, Mid, Bottom, BottomCollection, EliminateCellData, DelayEliminateGrid,
                                 FallingCompletedData, DynamicLockFrame, CellGeneratingData, BombWaveDatas>());
    // These components survive the Keep above but must not carry over an old fall, so they get
    // their starting values by hand.
    pGrid.Replace<GState>({GridState::Idle});
    pGrid.Replace<FallingData>({.CurVelocity = mEnv.RuntimeEliLogicCfg->BeginVelocity});
    pGrid.Replace<FallingState>({FallingStateType::FallDown});
    pGrid.Replace<LastFallingDirData>({.MaxValidFrame = Ticks(mEnv.Settings->Logic.FallingDirDataValidTime),
                                       .FallDir = GridPosition::None,
                                       .FallingGPos = GridPosition::None});
}

void LogicApi::DestroyGrid(Entity* pGrid) {
    if (!pGrid) {
        return;
    }
    DespawnStaticView(*pGrid);
    for (Entity* cell : {pGrid->CellIn<BottomCollection>(), pGrid->CellIn<Bottom>(), pGrid->CellIn<Mid>(),
                         pGrid->CellIn<Top>(), pGrid->CellIn<Widget>()}) {
        if (cell) {
            // The cells go the same way as cells that lose their last hit point, so counts, colour
            // lists and flying props let go of them. This happens while the grid still exists;
            // DestroyCell only marks the cell, whereas the grid itself goes at the end.
            OnCellHpZero(*cell);
            cell->Replace<DestroyCell>();
        }
    }
    pGrid->Destroy();
}

// ---- Cells

void LogicApi::ApplyTableRow(Entity& pCell, const CellItem& pRow) {
    // Shared by small and big cells, when they are made and when they change. IsLockGridMovable is
    // left out because only CreateCell and UpdateCell set it.
    pCell.Replace<LogicLayer>({pRow.LogicLayer});
    pCell.Replace<ScreenLayer>({pRow.ScreenLayer});
    pCell.Set<IsSwappable>(pRow.IsSwappable);
    pCell.Set<IsMovable>(pRow.IsMovable);
    pCell.Set<IsJoinMatch>(pRow.IsJoinMatch);
    pCell.Set<IsSelectedByFly>(pRow.IsSelectedByFly);
    pCell.Set<IsSelectedByRainbow>(pRow.IsSelectedByRainbow);
    pCell.Set<IsShiftable>(pRow.IsShiftable);
}

// The order matters: the basic components come first because the hooks of the kind work on the
// finished cell, Inhabit runs before Counts is asked, and the collector comes after the goal bonus
// because it overrides the score.
Entity& LogicApi::CreateCell(CellType pType, ColorType pColor, int pHp, GridPosition pPosition, int pParams) {
    const int id = CellIdOf(pType, pColor, pHp);
    const CellItem& row = mEnv.Config->GetCell(id);
    const EliminateReasonSet* reasons = mEnv.Config->GetEliminateReasonCfg(id);

    Entity& cell = mEnv.Context.CreateEntity();
    cell.Add<Cell>({pType});
    cell.Add<CellCfg>({id, &row});
    cell.Set<IsBigCell>(row.IsBigCell);
    // The component is added only for a positive number, so its presence alone says that the row
    // sets such a limit.
    if (row.LockBombEliFrame > 0) {
        cell.Add<ValidEliminateData_Bomb>({.TargetFrame = row.LockBombEliFrame});
    }
    cell.Add<EliminateReasonCfg>({reasons ? *reasons : EliminateReasonSet()});
    cell.Add<CellColor>({pColor});
    AddColorCell(cell, pColor);
    cell.Add<Hp>({pHp});
    // Zero hit points at creation mean a cell that cannot be used up, not one that is already
    // gone.
    cell.Set<IsInfiniteHp>(pHp == 0);
    cell.Add<GridPos>({pPosition});
    const bool isGoal = CheckIsValidGoal(row.GoalId);
    cell.Add<Score>({isGoal ? row.GoalScore : row.Score});
    ApplyTableRow(cell, row);
    cell.Set<IsLockGridMovable>(row.IsLockGridMovable);
    cell.Add<CellParams>({pParams});

    const KindRules& kind = KindRules::Of(pType);
    Engine::Call(kind.Inhabit, mEnv, cell);
    // A kind without a Counts rule always counts. One with the rule may refuse a single cell,
    // which then keeps its goal score but gets neither goal flag nor bonus.
    const bool countsForGoal = isGoal && (!kind.Counts || kind.Counts(cell));
    // A counting cell gets exactly one of the two levels, chosen by its type.
    cell.Set<IsGoalLevel1>(countsForGoal && !CheckIsGoalLevel2(pType));
    cell.Set<IsGoalLevel2>(countsForGoal && CheckIsGoalLevel2(pType));
    if (countsForGoal) {
        // The bonus lies on top of the goal score: a GoalScore of 30 and an AddScore_Goal of 100
        // make 130.
        cell.Get<Score>().Value += mEnv.Settings->Logic.AddScore_Goal;
    }

    Engine::Call(kind.SetUp, mEnv, cell);
    if (Entity* collector = TryGetValidCollector(id)) {
        cell.Replace<CollectorRef>({*collector});
        // This replaces the score worked out above, bonus included, with the one from the
        // collector's row.
        AimAtCollector(cell, *collector);
    }
    if (CheckIsProp(pType) && CheckAutoTriggerPropState()) {
        // While props go off by themselves, one that is created now has to join in, so it gets its
        // delay at birth.
        cell.Add<DelayTriggerProp>({.TargetFrame = mEnv.Context.Get<AutoTriggerPropCtrl>().DelayTime});
    }
    if (!row.IsBigCell) {
        // OnCellHpZero takes the cell off the count under the same two conditions, Mid layer and
        // not big. Change both together or the count drifts.
        if (row.LogicLayer == EliminateConst::Mid) {
            AddCellToBoard(id);
        }
        // Parts of a big cell get no view of their own; InitBigCell gives one to the whole.
        cell.Add<ResourceInfo>();
    }
    cell.Add<Position>({TransformGPos2HVec3(pPosition)});
    return cell;
}

// Marks the score as coming from a collector and takes it from the collector's table row, not from
// the cell's own.
void LogicApi::AimAtCollector(Entity& pCell, const Entity& pCollector) {
    pCell.Set<ScoreUpdateByCollector>(true);
    UpdateCellScore(pCell, pCollector.Get<CellCfg>().Cfg->Score);
}

// Turns an existing cell into another one in place, so references to the entity stay good. Old
// values have to be read before they are replaced, which fixes the order of the steps below.
void LogicApi::UpdateCell(Entity& pCell, CellType pType, ColorType pColor, int pHp, GridPosition pPosition) {
    const int id = CellIdOf(pType, pColor, pHp);
    const CellItem& row = mEnv.Config->GetCell(id);
    const EliminateReasonSet* reasons = mEnv.Config->GetEliminateReasonCfg(id);

    const auto* before = pCell.TryGet<Cell>();
    // The number of grids already fallen is carried over; everything else about the type is new.
    pCell.Replace<Cell>({pType, before ? before->FallenGrids : 0});
    if (row.LogicLayer == EliminateConst::Mid && !row.IsBigCell && pCell.Has<CellCfg>()) {
        // The old id is still in CellCfg at this point. If a cell goes from id 12 to id 11, the
        // count of 12 drops by one and that of 11 rises by one.
        RemoveCellFromBoard(pCell.Get<CellCfg>().Id);
        AddCellToBoard(id);
    }
    pCell.Replace<CellCfg>({id, &row});
    pCell.Replace<EliminateReasonCfg>({reasons ? *reasons : EliminateReasonSet()});
    // The cell must leave the list of its old colour before CellColor is overwritten, since the
    // old colour is read from there.
    RemoveColorCell(pCell, pCell.Get<CellColor>().Value);
    pCell.Replace<CellColor>({pColor});
    AddColorCell(pCell, pColor);
    pCell.Replace<Hp>({pHp});
    pCell.Replace<GridPos>({pPosition});

    const bool isGoal = CheckIsValidGoal(row.GoalId);
    const KindRules& kind = KindRules::Of(pType);
    // A kind may judge its own score; otherwise -1 asks for the table's. CellCfg has been replaced
    // by now, so the new row is used.
    if (kind.Appraise) {
        kind.Appraise(mEnv, pCell);
    } else {
        UpdateCellScore(pCell, -1);
    }

    ApplyTableRow(pCell, row);
    pCell.Set<IsLockGridMovable>(row.IsLockGridMovable);

    const bool countsForGoal = isGoal && (!kind.Counts || kind.Counts(pCell));
    pCell.Set<IsGoalLevel1>(countsForGoal && !CheckIsGoalLevel2(pType));
    if (countsForGoal) {
        if (CheckIsGoalLevel2(pType)) {
            pCell.Set<IsGoalLevel2>(true);
        }
        // Where the table's score was just restored above, the bonus is added to a fresh base, so
        // repeated updates do not pile it up.
        pCell.Replace<Score>({pCell.Get<Score>().Value + mEnv.Settings->Logic.AddScore_Goal});
    }
}

// Hit points are part of what selects the table row, so a change goes through the whole of
// UpdateCell: layer, flags, reasons and score may all differ at the new value.
void LogicApi::SetHp(Entity& pCell, int pHp) {
    UpdateCell(pCell, pCell.Get<Cell>().CellType, pCell.Get<CellColor>().Value, pHp, pCell.Get<GridPos>().Value);
    mEnv.ViewApi->OnHpChanged(pCell, pHp, -1);
}

// A negative number means the score of the cell's own row: GoalScore if its goal is valid in this
// level, Score if not. Zero is a real score and is kept. Code that wants to store a negative mark
// has to replace the component itself.
void LogicApi::UpdateCellScore(Entity& pCell, int pScore) {
    if (!pCell.Has<Score>()) {
        return;
    }
    if (pScore < 0) {
        const CellItem& row = *pCell.Get<CellCfg>().Cfg;
        pScore = CheckIsValidGoal(row.GoalId) ? row.GoalScore : row.Score;
    }
    pCell.Replace<Score>({pScore});
}

// Releases everything that still holds on to the cell, but does not destroy it; callers add
// DestroyCell themselves. It should run once per cell, because the board count is lowered without
// a check.
void LogicApi::OnCellHpZero(Entity& pCell) {
    if (pCell.Has<BeRainbowSelected>()) {
        mEnv.PropApi->UnlockBeSelectedByRainbow(pCell);
    }
    // The collector has the first claim. Only a cell that does not fly to one is looked at as a
    // goal.
    if (!TryCollectCellForCollector(pCell)) {
        // Big cells are counted by their own rules.
        const bool isWorthIt = !pCell.Is<IsBigCell>();
        if (pCell.Is<IsGoalLevel1>()) {
            // The flag is cleared even for big cells, and before the goal is collected, so the
            // same cell cannot be collected twice.
            pCell.Set<IsGoalLevel1>(false);
            if (isWorthIt) {
                TryCollectGoal(pCell);
            }
        }
        if (pCell.Is<IsGoalLevel2>()) {
            pCell.Set<IsGoalLevel2>(false);
            if (isWorthIt) {
                TryCollectGoal(pCell);
            }
        }
    }
    RemoveColorCell(pCell, pCell.Get<CellColor>().Value);
    pCell.TryRemove<DirectEliminateCell>();
    mEnv.PropApi->ChangeFlyTarget(pCell, nullptr);
    if (pCell.Get<LogicLayer>().Value == EliminateConst::Mid && !pCell.Is<IsBigCell>()) {
        RemoveCellFromBoard(pCell.Get<CellCfg>().Id);
    }
}

// ---- Big cells

Entity& LogicApi::CreateBigCell(CellType pType, ColorType pColor, int pHp, GridPosition pPosition, int pSize,
                                const TopBigCellParam* pParam) {
    const int id = CellIdOf(pType, pColor, pHp);
    const CellItem& row = mEnv.Config->GetCell(id);

    Entity& cell = mEnv.Context.CreateEntity();
    // The whole has a BigCell and no Cell, so code that needs its type must ask for BigCell. It
    // has no parts yet either; InitBigCell adds them.
    cell.Add<BigCell>({.CellType = pType});
    cell.Add<CellCfg>({id, &row});
    cell.Add<CellColor>({pColor});
    cell.Add<BigCellSize>(UnpackSize(pType, pSize));
    cell.Add<Hp>({pHp});
    cell.Add<GridPos>({pPosition});
    cell.Add<Score>({CheckIsValidGoal(row.GoalId) ? row.GoalScore : row.Score});
    ApplyTableRow(cell, row);

    // Runs after the size, score and table flags are in place, so the hook can read or replace
    // them.
    if (const auto setUp = KindRules::Of(pType).SetUpWhole) {
        setUp(mEnv, cell, pParam);
    }
    cell.Add<Position>({TransformGPos2HVec3(pPosition)});
    return cell;
}

void LogicApi::InitBigCell(Entity& pBigCell) {
    const CellType type = pBigCell.Get<BigCell>().CellType;
    const KindRules& kind = KindRules::Of(type);
    // A kind without a Form cannot be put together: the error is logged and the whole stays
    // without parts.
    if (!kind.Form) {
        HLog::Error("InitBigCell error! 尚未处理的大型棋子类型：{0}, LevelId : {1}", Engine::NameOf(type),
                    mEnv.CurLevelData ? mEnv.CurLevelData->Level : 0);
        return;
    }
    const BigForm form = kind.Form(mEnv.Settings->Cells, pBigCell);
    // The form's own reasons come first. Only if they are empty and there are rules does the set
    // from the rules stand in.
    const EliminateReasonSet reasons = form.Reasons.Empty() && form.Rules ? form.Rules->EliReasonSet : form.Reasons;
    const BigCellShape shape = ShapeOf(type, pBigCell.Get<BigCellSize>());
    const GridPosition anchor = pBigCell.Get<GridPos>().Value;
    const int layer = pBigCell.Get<LogicLayer>().Value;
    for (GridPosition place : GridsOf(shape, anchor)) {
        const Entity* grid = GetGrid(place);
        // The whole's layer says in which slot its parts lie; any layer but Top and
        // BottomCollection is looked up in Mid.
        Entity* part = !grid                                       ? nullptr
                       : layer == EliminateConst::Top              ? grid->CellIn<Top>()
                       : layer == EliminateConst::BottomCollection ? grid->CellIn<BottomCollection>()
                                                                   : grid->CellIn<Mid>();
        // A missing part is logged and skipped, so the whole can end up with fewer parts than its
        // shape has grids.
        if (!part) {
            HLog::Error("A big cell lacks a part: {0} at {1}", Engine::NameOf(type), place.ToString());
            continue;
        }
        auto& big = pBigCell.Get<BigCell>();
        // Both lists grow together, so the same index means a part and its place.
        big.CellLst.push_back(*part);
        big.GPosLst.push_back(place);
        part->Replace<BigCellRef>({pBigCell});
        // The parts take over the reasons of the whole, in place of those from their own table
        // row.
        part->Replace<EliminateReasonCfg>({reasons});
        part->Set<IsBigCellAnchor>(place == anchor);
    }
    if (form.Rules) {
        pBigCell.Replace<ValidEliminateData_Bomb>({.TargetFrame = Ticks(form.Rules->BombEliminateTimeLimit)});
    }
    if (form.HasRecord) {
        pBigCell.Replace<EliDataRecord>({.TargetFrame = Ticks(mEnv.Settings->Logic.EliDataRecordValidTime)});
    }
    // Called after the loop, so the hook sees the complete list of parts.
    Engine::Call(kind.Tie, mEnv, pBigCell);

    // What grows is shown from its anchor, all others from their middle.
    const HVector3 begin = pBigCell.Get<Position>().Value;
    // Halfway between the anchor and the opposite corner. A 2 by 2 cell anchored at row 1, column
    // 1 with size 1 has the corners 0.5 and 1.5, so its middle is at 1 and the stored offset is
    // 0.5 each way.
    const HVector3 center =
        kind.Grows ? begin
                   : (begin + TransformGPos2HVec3(anchor + GridPosition{shape.Rows - 1, shape.Columns - 1})) / 2;
    pBigCell.Replace<ResourceInfo>();
    // Keeps the way from the anchor to the middle, because Position is overwritten next and no
    // longer tells where the anchor is.
    pBigCell.Replace<BigCellAnchorData>({center - begin});
    pBigCell.Replace<Position>({center});
}

// Here pHp only helps to pick the table row; the Hp component is not touched.
void LogicApi::UpdateBigCell(Entity& pBigCell, CellType pType, ColorType pColor, int pHp, GridPosition pPosition) {
    const int id = CellIdOf(pType, pColor, pHp);
    const CellItem& row = mEnv.Config->GetCell(id);
    pBigCell.Replace<CellCfg>({id, &row});
    pBigCell.Replace<CellColor>({pColor});
    pBigCell.Replace<GridPos>({pPosition});
    UpdateCellScore(pBigCell, -1);
    ApplyTableRow(pBigCell, row);
    pBigCell.Replace<Position>({TransformGPos2HVec3(pPosition)});
    // Comes last because it hands the parts the row that was just stored in the whole.
    PassOnRow(pBigCell);
}

void LogicApi::PassOnRow(const Entity& pBigCell) {
    const CellCfg row = pBigCell.Get<CellCfg>();
    EachPart(pBigCell, [&](Entity& pPart) {
        // Parts always take the goal score, without the check for a valid goal that
        // UpdateCellScore makes for the whole.
        pPart.Replace<Score>({row.Cfg->GoalScore});
        pPart.Replace<CellCfg>(row);
    });
}

// Null for a cell that is no part of a big one, and also when the lookup no longer finds the
// whole.
Entity* LogicApi::WholeOf(const Entity& pCell) {
    const auto* part = pCell.TryGet<BigCellRef>();
    return part ? pCell.Context().Find(part->BigCell) : nullptr;
}

// Lets go of the part first and empties its grid last. The two times are separate: one delays the
// end of the part, the other is passed on for the grid. The part must still lie in a grid.
void LogicApi::RemovePart(Entity& pPart, int pDestroyTicks, int pBusyTicks) {
    OnCellHpZero(pPart);
    pPart.Replace<DestroyCell>({.TargetFrame = pDestroyTicks});
    Vacate(*GridOf(pPart), pBusyTicks);
}

// ---- Exits and slides

/// What is seen of one, so many grids above the middle of its own.
template <class Flag>
Entity& LogicApi::CreateGate(GridPosition pPosition, float pHeight) {
    Entity& gate = mEnv.Context.CreateEntity();
    gate.Set<Flag>(true);
    gate.Add<GridPos>({pPosition});
    // pHeight is measured in grids, so the gate keeps its place at any size: -0.35 with a size of
    // 2 puts it 0.7 below the middle.
    gate.Add<Position>(
        {TransformGPos2HVec3(pPosition) + HVector3::up * (HInt(pHeight) * mEnv.RuntimeEliLogicCfg->EliSize)});
    gate.Add<ResourceInfo>();
    return gate;
}

void LogicApi::CreateBirdExit(GridPosition pPosition) {
    // The grid must exist already. It keeps the reference by which OnCellArrivedExit finds the
    // gate again.
    GetGrid(pPosition)->Replace<BirdExitComp>({CreateGate<IsBirdExit>(pPosition, -0.35f)});
}

// The entry is drawn near the lower edge of its grid and the exit near the upper edge of the
// other, so a piece drops out below and comes in from above. Both ends carry the same index.
void LogicApi::CreateSlideEnter(int pIndex, GridPosition pEnter, GridPosition pExit) {
    Entity& end = CreateGate<IsSlideEnter>(pEnter, -0.64f);
    end.Add<SlideIndex>({pIndex});
    // Each end stores the place of the other: the entry knows the exit, and the exit in
    // CreateSlideExit knows the entry.
    GetGrid(pEnter)->Replace<SlideEnterComp>({end, pExit});
}

void LogicApi::CreateSlideExit(int pIndex, GridPosition pEnter, GridPosition pExit) {
    Entity& end = CreateGate<IsSlideExit>(pExit, 0.64f);
    end.Add<SlideIndex>({pIndex});
    GetGrid(pExit)->Replace<SlideExitComp>({end, pEnter});
}

}  // namespace Tolvar::Eliminate
