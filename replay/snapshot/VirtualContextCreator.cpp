#include "replay/snapshot/VirtualContextCreator.h"

#include "board/model/LevelData.h"
#include "board/model/components/All.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "engine/core/NamedEnum.h"
#include "framework/util/Format.h"
#include "replay/ATLog.h"

#include <set>

namespace Tolvar::AutoTestNew::ReshowLevel {

using namespace Eliminate;

namespace {

void Set(GridPos& pPlace, GridPosition pFrom) {
    pPlace.set_row(pFrom.Row);
    pPlace.set_col(pFrom.Column);
}

/// Notes in a grid where the cell of one of its layers stands in cellLst.
using Pointer = void (VirtualContext::Grid::*)(int32_t);

class Capture {
public:
    explicit Capture(EcsEnv& pEnv) : mEnv(pEnv), mLogic(*pEnv.LogicApi), mContext(pEnv.Context) {}

    VirtualContext Take() {
        AddNumbers();
        AddSpawnPoints();
        if (FindMoves()) {
            AddGrids();
            AddBigCells();
            AddCombined<PufferCtrl>(CellIdOf(CellType::Puffer));
            AddCombined<SushiCtrl>(CellIdOf(CellType::Sushi, ColorType::None, 2));
            AddCombined<StampAlbumCtrl>(CellIdOf(CellType::StampAlbum, ColorType::None, 0));
            AddCellExtras();
        }
        mBoard.set_isvalid(mIsValid);
        return std::move(mBoard);
    }

private:
    template <class... Arguments>
    void Fail(ZelFramework::LogText pText, const Arguments&... pArguments) {
        ATLog::Error(pText, pArguments...);
        mIsValid = false;
    }

    // ---- Numbers

    /// The moves left. A test gives more: then those that the level would have left; new ones when these are used up.
    int RemainStep() {
        constexpr int AddStep = 6;
        Autoplay& autoplay = mEnv.Game.Autoplay;
        const int steps = mLogic.GetRemainStep();
        const int extra = autoplay.StepAdjust - autoplay.AddStepCount * AddStep;
        if (!autoplay.IsTesting || autoplay.StepAdjust == 0 || extra < 0) {
            return steps;
        }
        if (steps - extra < 1) {
            ++autoplay.AddStepCount;
            return AddStep;
        }
        return steps - extra;
    }

    void AddNumbers() {
        mBoard.set_minvalidrow(mEnv.MinValidRow);
        mBoard.set_maxvalidrow(mEnv.MaxValidRow);
        mBoard.set_minvalidcol(mEnv.MinValidCol);
        mBoard.set_maxvalidcol(mEnv.MaxValidCol);
        mBoard.set_initialstep(mContext.Get<StepMgr>().MaxStep);
        mBoard.set_currentstep(mLogic.GetUseStep());
        mBoard.set_remainstep(RemainStep());
        mBoard.set_currentframe(mLogic.GetCurTick());
        mBoard.set_initialgoallayers(mLogic.GetInitialGoalsLayers());
        mBoard.set_currentgoallayers(mLogic.GetRemainGoalsLayers());
        mBoard.set_initialgoalcount(mContext.Get<GoalMgr>().InitialGoalCount);
        mBoard.set_currentgoalcount(mLogic.GetRemainGoalTotalCnt());
        for (const auto& [goal, count] : mContext.Get<GoalMgr>().Data) {
            (*mBoard.mutable_goals())[goal] = count;
        }
        for (const auto& [goal, count] : mEnv.GenerateApi->State.GoalsToCome) {
            (*mBoard.mutable_createfocusgoalsdata())[goal] = count;
        }
    }

    void AddSpawnPoints() {
        for (const auto& [place, from] : mEnv.GenerateApi->State.SpawnPoints) {
            VirtualContext::NewPoint& point = *mBoard.add_newpointlst();
            Set(*point.mutable_gpos(), place);
            point.set_issequence(!from.GetSequence().empty());
            point.set_isloopsequence(from.IsLoop());
            point.set_sequenceindex(from.GetSequenceIndex());
            point.set_sequencecount(static_cast<int>(from.GetSequence().size()));
            for (const SpawnPoint::Entry& entry : from.GetSequence()) {
                point.add_sequencelst(entry.CellId);
            }
            for (const SpawnPoint::Entry& entry : from.GetTable()) {
                if (entry.IsLive) {
                    point.add_randomlst(entry.CellId);
                }
            }
        }
    }

    /// False when there is no more to tell of such a board.
    bool FindMoves() {
        try {
            for (const HintData& move :
                 mEnv.HintApi->TryFindHints({.SingleProps = true, .TwoProps = true, .All = true})) {
                mMovable.insert(move.CurPos);
                mMovable.insert(move.CurPos + move.Dir);
            }
            return true;
        } catch (const std::exception& error) {
            Fail("[LevelStateData] TryFindHints error! exception: {0}", error.what());
            return false;
        }
    }

    // ---- Grids and their cells

    void AddGrids() {
        for (int row = 0; row < LevelData::BoardRows; ++row) {
            for (int column = 0; column < LevelData::BoardColumns; ++column) {
                const Entity* from = mLogic.GetGrid({row, column});
                VirtualContext::Grid& grid = *mBoard.add_board();
                grid.set_isvalid(from);
                if (from) {
                    AddGrid(*from, {row, column}, grid);
                }
            }
        }
        for (int i = 0; i < mBoard.newpointlst_size(); ++i) {
            const GridPos& place = mBoard.newpointlst(i).gpos();
            if (const auto index = IndexOf({place.row(), place.col()})) {
                mBoard.mutable_board(*index)->set_newpointpointer(i);
            }
        }
    }

    void AddGrid(const Entity& pFrom, GridPosition pPlace, VirtualContext::Grid& pGrid) {
        pGrid.set_isshowing(pFrom.Is<IsShowing>());
        pGrid.set_isoperationvalid(mMovable.contains(pPlace));
        Set(*pGrid.mutable_gpos(), pPlace);
        if (pFrom.Has<SlideEnterComp>() && mLogic.GetGrid(pFrom.Get<SlideEnterComp>().ExitPos)) {
            pGrid.set_slideenterpointer(AddSlide(true, pPlace, pFrom.Get<SlideEnterComp>().ExitPos));
        }
        if (pFrom.Has<SlideExitComp>()) {
            const GridPosition enter = pFrom.Get<SlideExitComp>().EnterPos;
            if (mLogic.GetGrid(enter)) {
                pGrid.set_slideexitpointer(AddSlide(false, pPlace, enter));
            } else {
                Fail("[LevelStateData] 传送门入口格子不存在! Level: {0}, GPos: {1}, EnterGPos: {2}",
                     mEnv.CurLevelData->Level, pPlace.ToString(), enter.ToString());
            }
        }
        AddCell(pFrom.CellIn<Top>(), pPlace, pGrid, &VirtualContext::Grid::set_topcellpointer);
        AddCell(pFrom.CellIn<Mid>(), pPlace, pGrid, &VirtualContext::Grid::set_midcellpointer);
        AddCell(pFrom.CellIn<Bottom>(), pPlace, pGrid, &VirtualContext::Grid::set_bottomcellpointer);
        AddCell(pFrom.CellIn<BottomCollection>(), pPlace, pGrid,
                &VirtualContext::Grid::set_bottomcollectioncellpointer);
    }

    int AddSlide(bool pIsEnter, GridPosition pPlace, GridPosition pOther) {
        VirtualContext::Slide& slide = *mBoard.add_slidelst();
        slide.set_isenter(pIsEnter);
        Set(*slide.mutable_gpos(), pPlace);
        Set(*slide.mutable_othergpos(), pOther);
        return mBoard.slidelst_size() - 1;
    }

    template <class To>
    static void SetKind(const Entity& pFrom, Eliminate::CellType pType, To& pTo) {
        pTo.set_cellid(pFrom.Get<CellCfg>().Id);
        pTo.set_celltype(static_cast<int>(pType));
        pTo.set_colortype(static_cast<int>(pFrom.Get<CellColor>().Value));
        pTo.set_hp(pFrom.Get<Hp>().Value);
    }

    void AddCell(const Entity* pFrom, GridPosition pPlace, VirtualContext::Grid& pGrid, Pointer pPointer) {
        if (!pFrom) {
            return;
        }
        VirtualContext::Cell& cell = *mBoard.add_celllst();
        SetKind(*pFrom, pFrom->Get<Eliminate::Cell>().CellType, cell);
        Set(*cell.mutable_gpos(), pPlace);
        cell.set_istobecollected(pFrom->Has<CollectorRef>());
        (pGrid.*pPointer)(mBoard.celllst_size() - 1);
    }

    // ---- What covers several grids

    /// The place in the list of grids; nothing for a hole, and above the lowest board of a level with several.
    std::optional<int> IndexOf(GridPosition pPlace) const {
        const int index = VirtualContextCreator::GetGridIndex(pPlace);
        return index >= 0 && index < mBoard.board_size() && mBoard.board(index).isvalid() ? std::optional(index)
                                                                                          : std::nullopt;
    }

    /// A place in cellLst, or nothing when that layer is empty there.
    std::optional<int> FindCell(GridPosition pPlace, int pLayer) {
        const auto index = IndexOf(pPlace);
        if (!index) {
            Fail(
                "[LevelStateData] TryGetGrid error! Grid 不存在! row : {0}, col : {1}, gridIndex: {2}, grid count: {3}",
                pPlace.Row, pPlace.Column, VirtualContextCreator::GetGridIndex(pPlace), mBoard.board_size());
            return {};
        }
        const VirtualContext::Grid& grid = mBoard.board(*index);
        const auto pointer = [&](bool pIsThere, int pValue) { return pIsThere ? std::optional(pValue) : std::nullopt; };
        switch (pLayer) {
            case 0: return pointer(grid.has_bottomcollectioncellpointer(), grid.bottomcollectioncellpointer());
            case 1: return pointer(grid.has_bottomcellpointer(), grid.bottomcellpointer());
            case 2: return pointer(grid.has_midcellpointer(), grid.midcellpointer());
            case 3: return pointer(grid.has_topcellpointer(), grid.topcellpointer());
            default:
                ATLog::Error("[LevelStateData] GetCellPointer error! 尚未实现的logicLayer: {0}", pLayer);
                return {};
        }
    }

    void AddBigCells() {
        for (const Entity& from : mContext.Each<BigCell>()) {
            const int index = mBoard.bigcelllst_size();
            VirtualContext::BigCell& cell = *mBoard.add_bigcelllst();
            SetKind(from, from.Get<BigCell>().CellType, cell);
            Set(*cell.mutable_anchorgpos(), from.Get<Eliminate::GridPos>().Value);
            for (GridPosition place : from.Get<BigCell>().GPosLst) {
                if (const auto part = FindCell(place, from.Get<LogicLayer>().Value)) {
                    mBoard.mutable_celllst(*part)->set_bigcellpointer(index);
                    cell.add_cellpointerlst(*part);
                }
            }
            AddExtras(from, cell);
        }
    }

    void AddExtras(const Entity& pFrom, VirtualContext::BigCell& pCell) {
        switch (pFrom.Get<BigCell>().CellType) {
            case CellType::Persiennes: {
                const auto& collector = pFrom.Get<CollectorData>();
                pCell.mutable_extraparams()->set_p1(collector.CellId);
                pCell.mutable_extraparams()->set_p2(collector.Count);
                pCell.mutable_extraparams()->set_p3(collector.RemainCount);
                break;
            }
            case CellType::LightBox: {
                IntListWrapper& colors = AddList(*pCell.mutable_extraparams());
                for (ColorType color : pFrom.Get<LightBoxData>().RemainColors) {
                    colors.add_values(static_cast<int>(color));
                }
                break;
            }
            case CellType::JellyFish:
                pCell.mutable_extraparams()->set_p1(static_cast<int>(pFrom.Get<JellyFishData>().Color));
                break;
            case CellType::Rocket:
                for (int pointer : pCell.cellpointerlst()) {
                    VirtualContext::Cell& part = *mBoard.mutable_celllst(pointer);
                    const Entity* cell = MidCellAt(part);
                    if (cell && cell->Has<RocketData>()) {
                        part.mutable_extraparams()->set_p1(static_cast<int>(cell->Get<RocketData>().Color));
                    }
                }
                break;
            default: break;  // all about others stands in their parts
        }
    }

    IntListWrapper& AddList(VirtualContext::ExtraParams& pOwner) {
        pOwner.set_intlstpointer(mBoard.intlsts_size());
        return *mBoard.add_intlsts();
    }

    /// A full album has left the board.
    static bool IsComplete(const StampAlbumCtrl& pAlbum) { return pAlbum.IsDestroy; }
    static bool IsComplete(const auto&) { return false; }

    /// All pieces of a kind that consists of several cells. pId is the row of the whole in the Cell table.
    template <class Ctrl>
    void AddCombined(int pId) {
        const ZelFramework::Scheme::CellItem& row = mEnv.Config->GetCell(pId);
        const auto type = static_cast<CellType>(row.CellType);
        for (const Entity& from : mContext.Each<Ctrl>()) {
            const Ctrl& ctrl = from.template Get<Ctrl>();
            if (ctrl.Children.empty()) {
                continue;
            }
            const int index = mBoard.combinecelllst_size();
            VirtualContext::CombineCell& whole = *mBoard.add_combinecelllst();
            whole.set_cellid(pId);
            whole.set_celltype(row.CellType);
            whole.set_colortype(row.CellColor);
            Set(*whole.mutable_anchorgpos(), *std::ranges::min_element(ctrl.Children, {}, [](GridPosition pPlace) {
                return std::pair(pPlace.Row, pPlace.Column);
            }));
            for (GridPosition place : ctrl.Children) {
                const auto part = FindCell(place, row.LogicLayer);
                if (part && mBoard.celllst(*part).celltype() == row.CellType) {
                    whole.add_cellpointerlst(*part);
                    mBoard.mutable_celllst(*part)->set_combinecellpointer(index);
                } else if (!IsComplete(ctrl)) {
                    Fail("[LevelStateData] 组合棋子 {0} 错误! 子棋不存在 : {1}", Engine::NameOf(type),
                         place.ToString());
                }
            }
            if constexpr (std::is_same_v<Ctrl, SushiCtrl>) {
                whole.mutable_extraparams()->set_p1(ctrl.RemainCount);
            } else if constexpr (std::is_same_v<Ctrl, StampAlbumCtrl>) {
                whole.mutable_extraparams()->set_p1(ctrl.IsDestroy);
                IntListWrapper& empty = AddList(*whole.mutable_extraparams());
                for (GridPosition place : ctrl.RemainEmptyList) {
                    empty.add_values(VirtualContextCreator::GetGridIndex(place));
                }
            }
        }
    }

    // ---- What only some cells have

    const Entity* MidCellAt(const VirtualContext::Cell& pCell) {
        return mLogic.GetGrid({pCell.gpos().row(), pCell.gpos().col()})->CellIn<Mid>();
    }

    void AddCellExtras() {
        for (VirtualContext::Cell& cell : *mBoard.mutable_celllst()) {
            const auto set = [&](bool pFlag, std::optional<int> pGoals = {}) {
                cell.clear_extraparams();
                cell.mutable_extraparams()->set_p1(pFlag);
                if (pGoals) {
                    cell.mutable_extraparams()->set_p2(*pGoals);
                }
            };
            const Entity* mid = MidCellAt(cell);
            const bool isLocked = mid && mid->Has<LockCellEliminate>();
            switch (static_cast<CellType>(cell.celltype())) {
                case CellType::Camera: set(isLocked); break;
                case CellType::Jelly: {
                    const Entity* top = mLogic.GetGrid({cell.gpos().row(), cell.gpos().col()})->CellIn<Top>();
                    set(top && top->Is<IsHasOctopus>());
                    break;
                }
                case CellType::Suitcase: set(isLocked, mContext.Get<SuitcaseMgr>().RemainGoalCnt); break;
                case CellType::Crab: set(mid && mid->Is<IsHasCrab>()); break;
                case CellType::PopcornMachine: set(isLocked, mContext.Get<PopcornMachineMgr>().RemainGoalCount); break;
                case CellType::Mole: set(isLocked, mContext.Get<MoleMgr>().RemainGoalCnt); break;
                default: break;
            }
        }
    }

    EcsEnv& mEnv;
    LogicApi& mLogic;
    LogicContext& mContext;
    VirtualContext mBoard;
    std::set<GridPosition> mMovable;
    bool mIsValid = true;
};

}  // namespace

VirtualContext VirtualContextCreator::Create(EcsEnv& pEnv) {
    return Capture(pEnv).Take();
}

}  // namespace Tolvar::AutoTestNew::ReshowLevel
