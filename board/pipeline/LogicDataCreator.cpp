/*
 * Builds the entities of a level from its LevelData and removes them again. Create makes the
 * managers first, then the grids, the cells on them, exits and portals, and lets the kinds gather
 * what they need at the end. Places in the data are relative to their own board and pass through
 * TransformGridPos to become places on the whole board. Release destroys every entity, while
 * ClearBoard keeps those that StaysWithoutBoard names.
 */
#include "board/pipeline/LogicDataCreator.h"

#include "board/model/LevelData.h"
#include "board/model/components/Props.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MultiBoardApi.h"
#include "board/rules/Services.h"
#include "board/rules/kinds/KindRules.h"
#include "config/tables/Board.h"

namespace Tolvar::Eliminate::LogicDataCreator {

namespace {

/// Calls pVisit(grid item, its place on the whole board) for each grid that gets cells.
template <class Visit>
void EachItem(const EcsEnv& pEnv, const Visit& pVisit) {
    // Holes and hidden grids are passed over, even if the data names cells for them. The row of
    // the board shifts each place to where that board lies.
    for (const BoardData& board : pEnv.CurLevelData->BoardDatas) {
        for (const auto& [place, item] : board.GridDatas) {
            if (item.IsValid && !item.IsHideGrid) {
                pVisit(item, pEnv.TransformGridPos(place, board.Row));
            }
        }
    }
}

/// All big cells are there before the first cell, since what collects must be known to what is collected.
void CreateCells(EcsEnv& pEnv) {
    LogicApi& logic = *pEnv.LogicApi;
    EachItem(pEnv, [&](const GridDataItem& pItem, GridPosition pPosition) {
        const auto create = [&](int pId, bool pIsBigCell, int pSize, const TopBigCellParam* pParam) {
            // The flag is set on the anchor alone, so a big cell is created once although its id
            // stands in each of its grids.
            if (pId > 0 && pIsBigCell) {
                const auto [type, color, hp] = SplitCellId(pId);
                logic.CreateBigCell(type, color, hp, pPosition, pSize, pParam);
            }
        };
        // Of the three layers that can hold big cells, only the top one hands on further
        // parameters.
        create(pItem.BottomCollection, pItem.BottomCollectionIsBigCell, pItem.BottomCollectionBigCellSize, nullptr);
        create(pItem.Mid, pItem.MidIsBigCell, pItem.MidBigCellSize, nullptr);
        create(pItem.Top, pItem.TopIsBigCell, pItem.TopBigCellSize, &pItem.TopBigCellParam);
    });
    // The second pass makes a cell for each id above 0, also in the grids of big cells. The grids
    // must exist by now, as the result of GetGrid is used at once.
    EachItem(pEnv, [&](const GridDataItem& pItem, GridPosition pPosition) {
        Entity& grid = *logic.GetGrid(pPosition);
        // The layer is passed as an empty value just to pick the component that will refer to the
        // new cell.
        const auto create = [&]<class Layer>(Layer, int pId, int pParams = 0) {
            if (pId > 0) {
                const auto [type, color, hp] = SplitCellId(pId);
                grid.Replace<Layer>({logic.CreateCell(type, color, hp, pPosition, pParams)});
                grid.Replace<CellGeneratingData>({CellGeneratingType::GenerateCreateBoard});
            }
        };
        create(BottomCollection(), pItem.BottomCollection);
        create(Bottom(), pItem.Bottom);
        create(Mid(), pItem.Mid, pItem.MidParams);
        create(Top(), pItem.Top, pItem.TopParams);
        create(Widget(), pItem.Widget);
    });
    // Waits until both passes are done, so that a big cell finds the cells of its grids in place.
    for (Entity& bigCell : pEnv.Context.Each<BigCell>()) {
        logic.InitBigCell(bigCell);
    }
}

void CreateBirdExits(EcsEnv& pEnv) {
    for (const BoardData& board : pEnv.CurLevelData->BoardDatas) {
        if (board.HasBirdExit) {
            for (GridPosition exit : board.BirdExits) {
                pEnv.LogicApi->CreateBirdExit(pEnv.TransformGridPos(exit, board.Row));
            }
        }
    }
}

void CreateSlides(EcsEnv& pEnv) {
    // Cleared first, since the environment may still hold the answer for an earlier level.
    pEnv.HasSlide = false;
    for (const BoardData& board : pEnv.CurLevelData->BoardDatas) {
        if (!board.HasSlide) {
            continue;
        }
        pEnv.HasSlide = true;
        for (const SlideItem& end : board.Slides) {
            const GridPosition place = pEnv.TransformGridPos(end.Position, board.Row);
            // The partner has the same index and the opposite direction, and may lie on another
            // board. Its place is therefore shifted by the row of its own board, not by that of
            // this one.
            const auto [otherBoard, otherEnd] = pEnv.CurLevelData->FindSlide(!end.IsEnter, end.Index);
            const GridPosition other =
                otherEnd ? pEnv.TransformGridPos(otherEnd->Position, otherBoard->Row) : GridPosition::None;
            // Both calls take the entrance before the exit, so place and other change positions.
            // An end without a partner gets GridPosition::None.
            if (end.IsEnter) {
                pEnv.LogicApi->CreateSlideEnter(end.Index, place, other);
            } else {
                pEnv.LogicApi->CreateSlideExit(end.Index, other, place);
            }
        }
    }
}

/// What belongs to the level, not to something that lies or moves on its board.
bool StaysWithoutBoard(const Entity& pEntity) {
    // One component of the list is enough to stay. A new manager that should survive ClearBoard
    // has to be added here, or its entity is destroyed with the cells.
    const auto carriesAny = [&]<class... Types>(ZelFramework::TypeList<Types...>) {
        return (pEntity.Has<Types>() || ...);
    };
    return carriesAny(ZelFramework::TypeList<IsGrid, Board, Tick, LevelStateMgr, GuideMgr, GoalMgr, NewPointMgr,
                                             StepMgr, HintMgr, MultiBoardMgr, ChargeMgr, OpEffectRecorderCtrl, MagicMgr,
                                             RewardMgr, CollectorMgr, AutoTriggerPropCtrl, DDAMgr, GoalsLayersRecorder,
                                             EliminateDataRecorder, IsFootclothLevel>());
}

}  // namespace

void Create(EcsEnv& pEnv) {
    const LevelData& level = *pEnv.CurLevelData;
    LogicApi& logic = *pEnv.LogicApi;
    pEnv.Context.Replace<Tick>({1});

    // Cells ask the managers what they are worth.
    logic.CreateLevelStateMgr();
    logic.CreateGuideMgr();
    logic.CreateGoalMgr(level);
    logic.CreateNewPointMgr(level);
    logic.CreateStepMgr(level);
    logic.CreateHintMgr();
    logic.CreateMultiBoardMgr();
    logic.CreateChargeMgr();
    logic.InitOpEffectRecorderCtrl();
    logic.CreateMagicMgr();
    // Kinds prepare themselves before any grid or cell exists, and gather at the end of Create,
    // when the whole board stands.
    KindRules::Each(&KindRules::Prepare, pEnv, level);
    const int stage = pEnv.GetWinStreakStage();
    logic.CreateRewardMgr(pEnv.GetBoosterData(), stage);
    logic.CreateCollectorMgr();
    logic.CreateAutoTriggerPropCtrl();

    // Must precede CreateCells, which looks up the grid of each cell.
    logic.CreateBoardData(level);
    CreateCells(pEnv);
    CreateBirdExits(pEnv);
    CreateSlides(pEnv);
    // Reads the goals from GoalMgr, which was created above.
    pEnv.Context.Set<IsFootclothLevel>(pEnv.Context.Get<GoalMgr>().Data.Contains(LogicApi::FootclothGoal));
    KindRules::Each(&KindRules::Gather, pEnv);
}

void Release(EcsEnv& pEnv) {
    // Views go first: once the entities are destroyed, none could be found by its LogicView.
    for (Entity& entity : pEnv.Context.Each<LogicView>()) {
        pEnv.ViewApi->Despawn(entity);
    }
    pEnv.Context.DestroyAllEntities();
    // Comes last, as services added earlier would not outlast the destruction of all entities.
    AddServices(pEnv);
}

void ClearBoard(EcsEnv& pEnv) {
    // The kinds are called off while their cells still exist.
    KindRules::Each(&KindRules::CallOff, pEnv);
    pEnv.MultiBoardApi->Reset();
    Entity& bar = *pEnv.Context.EntityOf<ChargeMgr>();
    bar.Get<ChargeMgr>().Enable = false;
    bar.TryRemove<ApplyChargeEffect>();
    Entity& board = *pEnv.Context.EntityOf<Board>();
    // Drops a pending request, so that MatchSystem does not search the emptied board.
    board.Set<IsNeedMatchAll>(false);
    board.Set<IsStable>(true);
    for (Entity& grid : pEnv.Context.Each<IsGrid>()) {
        pEnv.LogicApi->ResetGrid(grid);
    }
    pEnv.LogicApi->CreateCollectorMgr();
    // The list is made before the loop, because the body destroys entities. Tick is among those
    // that stay, so the count of ticks goes on.
    for (Entity& entity : EntityList(pEnv.Context, {}, pEnv.Context.Entities())) {
        if (!StaysWithoutBoard(entity)) {
            if (entity.Has<LogicView>()) {
                pEnv.ViewApi->Despawn(entity);
            }
            entity.Destroy();
        }
    }
    pEnv.LogicApi->ResetColorLst();
    pEnv.ViewApi->Release();
}

}  // namespace Tolvar::Eliminate::LogicDataCreator
