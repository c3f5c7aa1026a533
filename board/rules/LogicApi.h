#pragma once

#include "board/model/CellId.h"
#include "board/model/EcsEnv.h"
#include "board/model/components/Cells.h"
#include "board/model/components/Grids.h"
#include "board/model/components/Managers.h"
#include "board/model/components/Obstacles.h"
#include "board/rules/RuntimeEliLogicCfg.h"

namespace Tolvar::Eliminate {

struct BoardData;
struct GridDataItem;
struct LevelData;
struct TopBigCellParam;

/// Codes of what a move did; the game records them.
struct InputEffectType {
    enum : int {
        None,
        NoStep,
        OnEnd,
        Eliminate = 101,
        Trigger_Row,
        Trigger_Col,
        Trigger_Fly,
        Trigger_Bomb,
        Trigger_Rainbow,
        Trigger_Line2,
        Trigger_FlyRow,
        Trigger_FlyCol,
        Trigger_Fly2,
        Trigger_BombRow,
        Trigger_BombCol,
        Trigger_BombFly,
        Trigger_Bomb2,
        Trigger_RainbowLine,
        Trigger_RainbowFly,
        Trigger_RainbowBomb,
        Trigger_Rainbow2
    };
};

/// The board's central service: it makes boards, grids and cells, answers what lies where and what may happen to it,
/// and keeps goals, moves, turns and boosters. All other rules stand on it.
///
/// A grid is a place of the board with five layers; a cell is what lies in one. Where an operation takes a reference,
/// there must be one; a pointer may be null. "In the current board" means grids that are shown and no holes.
class LogicApi {
public:
    explicit LogicApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    struct {
        /// The cells of each colour, from their creation until they are gone or another colour. Of 0, 6 and 7 none.
        std::array<std::vector<EntityRef>, 9> ColorCells;
        /// How many cells of each id lie in the middle layer, without big ones.
        ZelFramework::OrderedMap<int, int> BoardState;
    } State;

    static constexpr int Forever = 2'147'483'647;

    // ---- Grids

    Board& GetBoard();
    Entity* GetGrid(GridPosition pPosition) { return mEnv.Context.Find(GetBoard().At(pPosition)); }  ///< null outside
    /// The grid that holds a cell, or what acts like one.
    Entity* GridOf(const Entity& pCell) { return GetGrid(pCell.Get<GridPos>().Value); }
    bool CheckIsValidGridPos(GridPosition pPosition) const;
    static bool CheckIsNeighbour4(GridPosition a, GridPosition b) { return GridPosition::IsNeighbourBetween(a, b); }

    /// Calls pVisit(grid) for every grid, row by row from the bottom, each from the left. What it returns ends the walk
    /// if it is true.
    template <class Visit>
    void EachGrid(Visit&& pVisit);
    /// Only those of the current board.
    template <class Visit>
    void EachShowingGrid(Visit&& pVisit);
    static bool IsInCurBoard(const Entity& pGrid) { return pGrid.Is<IsShowing>() && !pGrid.Is<IsHideGrid>(); }

    GridState GetGridState(GridPosition pPosition) { return GetGrid(pPosition)->Get<GState>().Value; }
    /// Unseen by those who watch the component.
    static void SetGridState(Entity& pGrid, GridState pState) { pGrid.Get<GState>().Value = pState; }
    /// Nothing happens on it, and it is held for nothing.
    static bool IsResting(const Entity& pGrid) {
        return pGrid.Get<GState>().Value == GridState::Idle && !pGrid.Has<LockingGrid>();
    }
    /// The grid's piece has left, and for pBusyTicks nothing comes there.
    static void Vacate(Entity& pGrid, int pBusyTicks);
    /// A lock that ends earlier than the one there is changes nothing, unless it is forced.
    void LockGrid(Entity& pGrid, GridLockReason pReason, int pFrames, bool pForceSet = false,
                  bool pPreserveOnConvertToOtherCell = false);
    void LockCell(Entity& pCell, GridLockReason pReason, int pFrames, bool pForceSet);  ///< the grid under it
    static bool IsLockedFor(const Entity& pGrid, GridLockReason pReason);
    /// Ends a lock for this reason, if there is one.
    static void Unlock(Entity& pGrid, GridLockReason pReason);
    void TryUnlockGridOnConvertToOtherCell(Entity& pGrid);
    void SetThrowingBottomCell(Entity& pGrid, int pFrames);

    static SwapDirection SwapDirOf(const Entity& pCell);  ///< None for what was not swapped
    /// The place from which a swap in this direction brought a piece to another.
    static GridPosition GetFromPos(GridPosition pToPos, SwapDirection pDirection);
    GridPosition GetSlideExit(GridPosition pEnter) { return GetGrid(pEnter)->Get<SlideEnterComp>().ExitPos; }
    GridPosition GetSlideEnter(GridPosition pExit) { return GetGrid(pExit)->Get<SlideExitComp>().EnterPos; }

    struct Span {
        int RowMin = -1, RowMax = -1, ColMin = 0, ColMax = 0;
    };
    /// The bounds of all grids.
    Span GetValidSize();
    int GetValidGridCount();
    /// Null for a place that the level does not mention.
    const GridDataItem* GetGridDataItem(GridPosition pPosition) const;

    // ---- Places

    HMath::HVector3 TransformGPos2HVec3(GridPosition pPosition) const {
        return TransformGPos2HVec3(pPosition.Row, pPosition.Column);
    }
    HMath::HVector3 TransformGPos2HVec3(HMath::HInt pRow, HMath::HInt pColumn) const;
    GridPosition TransformHVec32GPos(const HMath::HVector3& pPoint) const;  ///< None outside the board
    /// Where the camera stands to look at a point given as row and column.
    HMath::HVector3 CalculateCameraPos(const HMath::HVector3& pFocus) const;
    /// The camera looks at the middle of these rows and columns.
    void CameraPosAdjust(int pRowMin, int pRowMax, int pColMin, int pColMax);

    // ---- Kinds

    static bool CheckIsProp(CellType pType) { return pType >= CellType::Row && pType <= CellType::Rainbow; }
    static bool CheckIsPiece(CellType pType) { return pType >= CellType::Normal && pType <= CellType::Rainbow; }
    /// Leaves the board through exits, and no match touches it.
    static bool CheckIsNoEliminate(CellType pType);
    static bool CheckIsGoalLevel2(CellType pType) { return CheckIsNoEliminate(pType); }
    static bool CheckIsGenerateFootclothAfter(CellType pType);

    // ---- Making boards and cells

    void CreateBoardData(const LevelData& pLevel);
    Entity& CreateGrid(GridPosition pPosition);
    /// The grid becomes as new, but for its place, its view, and whether it is in sight.
    void ResetGrid(Entity& pGrid);
    void DestroyGrid(Entity* pGrid);
    Entity& CreateCell(CellType pType, ColorType pColor, int pHp, GridPosition pPosition, int pParams);
    /// Another kind, colour or hit points for the same cell.
    void UpdateCell(Entity& pCell, CellType pType, ColorType pColor, int pHp, GridPosition pPosition);
    /// Other hit points, with what the table says of them, as all can see.
    void SetHp(Entity& pCell, int pHp);
    /// The score of the table when pScore is below 0.
    void UpdateCellScore(Entity& pCell, int pScore);
    /// The last hit: it counts for goals and collectors, and everything that aims at it lets go.
    void OnCellHpZero(Entity& pCell);

    Entity& CreateBigCell(CellType pType, ColorType pColor, int pHp, GridPosition pPosition, int pSize,
                          const TopBigCellParam* pParam);
    /// Once all cells are there: ties its parts to it.
    void InitBigCell(Entity& pBigCell);
    /// Another kind, colour or hit points for it and its parts.
    void UpdateBigCell(Entity& pBigCell, CellType pType, ColorType pColor, int pHp, GridPosition pPosition);
    /// Gives the big cell's row of the table to its parts: they count and are worth what that says.
    static void PassOnRow(const Entity& pBigCell);
    /// The big cell that a cell is part of, or null.
    static Entity* WholeOf(const Entity& pCell);
    /// Calls pVisit(part) for all parts that a big cell still has.
    template <class Visit>
    static void EachPart(const Entity& pBigCell, Visit&& pVisit);
    /// A part goes after so many ticks; its grid is busy meanwhile.
    void RemovePart(Entity& pPart, int pDestroyTicks, int pBusyTicks);

    /// The views of entities, if any, back to their pools.
    void DespawnStaticView(Entity& pEntity) { mEnv.ViewApi->Despawn(pEntity); }
    void DespawnCellView(Entity& pCell) { mEnv.ViewApi->Despawn(pCell); }
    void DespawnEffectView(Entity& pEffect) { mEnv.ViewApi->Despawn(pEffect); }

    // ---- Managers of a level: each makes its entity, or sets the one there is back

    void CreateLevelStateMgr();
    void CreateGuideMgr();
    void CreateNewPointMgr(const LevelData& pLevel);
    void CreateGoalMgr(const LevelData& pLevel);
    void CreateStepMgr(const LevelData& pLevel);
    void CreateHintMgr();
    void CreateMultiBoardMgr();
    void CreateChargeMgr();
    void CreateAutoTriggerPropCtrl();
    void CreateMagicMgr();
    void CreateCollectorMgr();
    void CreateRewardMgr(const std::vector<int>& pBoosters, int pWinStreakStage);
    void InitGoalsLayersRecorder();
    void InitEliminateDataRecorder();
    void InitOpEffectRecorderCtrl();

    // ---- Groups of obstacles

    void TryAdd2PurpleGrassCtrl();  ///< one more parterre
    void InitPurpleGrassCtrl();
    TileCtrl& GetTileCtrl();                ///< made when it is missing
    PurpleGrassCtrl& GetPurpleGrassCtrl();  ///< the same, with a parterre
    void InitCloudCtrls();                  ///< where clouds can grow, once the board is shown

    void CreateBirdExit(GridPosition pPosition);
    void CreateSlideEnter(int pIndex, GridPosition pEnter, GridPosition pExit);
    void CreateSlideExit(int pIndex, GridPosition pEnter, GridPosition pExit);

    // ---- Layer rules: covers can forbid what the piece below allows

    static bool CheckGridIsSwappable(const Entity& pGrid) { return EachAllows<IsSwappable, Widget, Top, Mid>(pGrid); }
    static bool CheckGridMidIsSwappable(const Entity& pGrid) { return EachAllows<IsSwappable, Widget, Mid>(pGrid); }
    static bool CheckGridIsMovable(const Entity& pGrid);
    static bool CheckGridIsJoinMatch(const Entity& pGrid);
    static bool CheckGridIsSelectedByFly(const Entity& pGrid) {
        return EachAllows<IsSelectedByFly, Widget, Top, Mid>(pGrid);
    }
    static bool CheckFlyCanReachMidLayer(const Entity& pGrid) {
        return EachAllows<IsSelectedByFly, Widget, Top>(pGrid);
    }
    static bool CheckFlyCanReachBottomLayer(const Entity& pGrid) { return CheckGridIsSelectedByFly(pGrid); }
    static bool CheckGridIsSelectedByRainbow(const Entity& pGrid) {
        return EachAllows<IsSelectedByRainbow, Widget, Top, Mid>(pGrid);
    }
    static bool CheckGridIsShiftable(const Entity& pGrid) { return EachAllows<IsShiftable, Widget, Top, Mid>(pGrid); }

    // ---- What lies on a grid

    static CellType MidType(const Entity& pGrid);  ///< None for an empty one
    static bool CheckHasProp(const Entity& pGrid) { return CheckIsProp(MidType(pGrid)); }
    static bool CheckMidIsObstacle(const Entity& pGrid);
    static bool CheckIsNoEliminateMidCell(const Entity& pGrid) { return CheckIsNoEliminate(MidType(pGrid)); }
    static bool CheckGridIsEmpty(const Entity& pGrid) { return !pGrid.CellIn<Top>() && !pGrid.CellIn<Mid>(); }
    static bool CheckGridHasCanEliCell(const Entity& pGrid);
    static bool CheckHasChain(const Entity& pGrid);
    static bool CheckGridHasAttackByFly(const Entity& pGrid);
    static bool CheckHasBeFlySelected(const Entity& pGrid);
    static bool CheckGridHasSelectedByRainbow(const Entity* pGrid);
    static bool CheckGridHasLockCellEliminate(const Entity* pGrid);
    static bool CheckCellIsFlyAttackTarget(const Entity* pCell);
    static bool CheckIsHpZero(const Entity& pCell);
    bool CheckIsHideGrid(GridPosition pPosition);
    bool CheckUpHasHideGrid(GridPosition pPosition);
    bool CheckIsSlideExit(GridPosition pPosition);
    bool CheckIsSlideEnter(GridPosition pPosition);
    bool CheckIsNewPoint(GridPosition pPosition);
    struct TopCell {
        Entity* Cell;
        int Layer;  ///< 5 for the widget down to 1, -1 for none
    };
    static TopCell TryGetMaxTopCell(const Entity* pGrid);
    static int GetGridScore(const Entity& pGrid);
    /// What lies in its layers, from the widget down; null where nothing does.
    static std::array<Entity*, 5> CellsOf(const Entity& pGrid) {
        return {pGrid.CellIn<Widget>(), pGrid.CellIn<Top>(), pGrid.CellIn<Mid>(), pGrid.CellIn<Bottom>(),
                pGrid.CellIn<BottomCollection>()};
    }
    /// Top, middle, bottom, or what lies under the floor; null when none has this id.
    static Entity* TryGetCellFromGrid(const Entity& pGrid, int pCellId);

    // ---- Colours

    /// What a grid offers to matching now; 0 for nothing.
    static int GetMatchColorInt(const Entity* pGrid);
    static ColorType GetMatchColor(const Entity* pGrid);
    static ColorType GetColor(const Entity* pGrid);
    struct MatchColor {
        bool Joins;
        ColorType Color;
    };
    static MatchColor TryGetGridMatchColor(const Entity& pGrid);
    void AddColorCell(Entity& pCell, ColorType pColor);
    void RemoveColorCell(Entity& pCell, ColorType pColor);
    bool CheckHasColorCell(const Entity& pCell, ColorType pColor) const;
    /// Colorful stands for all coloured cells.
    std::vector<EntityRef> GetColorCellLst(ColorType pColor) const;
    void ResetColorLst();

    // ---- Whether a grid is free for something

    struct EliminateState {
        bool CanEliminate;
        bool IsFalling = false;  ///< a hit waits for what arrives
        bool IsGeneratingNew = false;
    };
    EliminateState CheckGridStateCanEliminate(const Entity& pGrid);
    /// Whether what lies in the grid can leave it: no cover holds it.
    static bool CheckCellCanFallDown(const Entity& pGrid);
    /// Whether a piece can come into the grid sooner or later: it is empty, though something may still go on there.
    static bool CheckCanBeFallDown(const Entity& pGrid);
    /// Whether a piece can come now: nothing goes on in the grid, and what has left it for the one below is on its way.
    bool CheckCanBeFallDown(GridPosition pPosition);
    /// Whether a piece can come now, where the last one may also have left the grid sideways or through a portal.
    bool CheckCanBeFallDown_Fast(GridPosition pPosition);
    struct FallState {
        bool CanFall;
        bool DownIsHideGrid;
    };
    /// Whether a thing pCount grids high can fall into that grid. Below a hidden grid there has to be room for all of
    /// it in the visible ones.
    FallState CheckCanFallDown_Fast(GridPosition pPosition, int pCount);

    // ---- The whole board

    bool CheckBoardIsStable() { return BoardEntity().Is<IsStable>(); }
    bool CheckBoardIsShuffling() { return BoardEntity().Has<ShufflingBoard>(); }
    bool CheckBoardHasProp(bool pIgnoreTopLayer);
    bool CheckHasNewGenerating();
    bool CheckCloudIsMoving();
    bool CheckIsSelectedMagic() { return mEnv.Context.Get<MagicMgr>().CurSelectedMagicIndex > 0; }
    bool CheckIsMagicUsing() { return mEnv.Context.Get<MagicMgr>().UsingTime > 0; }
    bool CheckIsAutoTriggerProp() { return mEnv.Context.EntityOf<LevelStateMgr>()->Is<AutoTriggerProp>(); }
    void SetIsAutoTriggerProp(bool pOn) { mEnv.Context.EntityOf<LevelStateMgr>()->Set<AutoTriggerProp>(pOn); }
    bool CheckAutoTriggerPropState() { return mEnv.Context.Get<AutoTriggerPropCtrl>().Enable; }
    bool CheckIsHasStaticGuideLevel() { return mEnv.Context.Get<GuideMgr>().HasStaticGuide; }
    bool CheckIsFootclothLevel() { return mEnv.Context.Is<IsFootclothLevel>(); }
    bool CheckIsMultiBoard() const;
    bool CheckIsSuperRainbow() const { return mEnv.IsSuperRainbowActive; }

    /// Grids of the current board without a cover whose piece fits, in the board's order.
    enum class Pieces { Props, PropsAndNormal, Normal, NormalOrNone };
    std::vector<GridPosition> GetGridsInCurBoard(Pieces pPieces);
    /// Normal pieces, those of the first colour before the others; shuffled from the board's second source of chance.
    std::vector<GridPosition> GetNormalGrids_Normal1Priority(bool pShuffle);
    std::vector<CellType> GetAllPropInBoard();

    int GetCurTick() { return mEnv.Context.Get<Tick>().Value; }

    // ---- Goals, by the cell id that the table calls their goal

    bool CheckIsGoal(int pGoalId) { return mEnv.Context.Get<GoalMgr>().Data.Contains(pGoalId); }
    bool CheckIsValidGoal(int pGoalId);  ///< there is something left to collect
    bool CheckGoalsAllComplete();
    bool CheckGoalIsAllCompleted() { return mEnv.Context.Get<GoalMgr>().IsAllCompleted; }
    bool CheckHasGoal(CellType pType);
    bool CheckHasGoal(CellType pType, ColorType pColor);
    bool CheckConvertGoalCompleted(int pGoalId);
    static bool CheckIsSpecialGoal(int pGoalId) { return pGoalId == FootclothGoal || pGoalId == PurpleGrassGoal; }
    static bool CheckIsConvertGoal(int pGoalId) { return pGoalId == PurpleGrassGoal; }
    bool CheckGridHasGoal(const Entity& pGrid, int pGoalId);
    bool CheckGridHasGoal(const Entity& pGrid);
    static void RemoveGoalLevel(Entity& pCell);
    int GetRemainGoalTotalCnt();
    int GetRemainGoalTypeCount();
    /// What the grid's layers would yield, by goal.
    ZelFramework::OrderedMap<int, float> GetGridIncludeGoals(const Entity& pGrid);
    /// The uppermost cell that counts for a goal; the grid itself when there is none.
    struct GoalCell {
        Entity* Cell;
        bool IsGoal;
    };
    GoalCell TryGetTopGoalCell(GridPosition pPosition);

    void TryCollectGoal(Entity& pCell);
    bool TryAddGoal(int pGoalId);

    /// What is left to do, in layers weighted by kind.
    int GetRemainGoalsLayers();
    int GetRemainGoalsLayer(int pGoalId);
    int GetInitialGoalsLayers() { return mEnv.Context.Get<GoalsLayersRecorder>().InitialValue; }

    // ---- Collectors: big cells that cells fly into

    Entity* TryGetValidCollector(int pCellId);
    /// The cell is worth what the collector says.
    void AimAtCollector(Entity& pCell, const Entity& pCollector);
    bool TryCollectCellForCollector(Entity& pCell);
    struct CollectorQueue {
        Entity* Holder = nullptr;
        int Key = 0;
    };
    CollectorQueue TryFindCollectorMgrQueueByCollectedCellId(int pCellId);

    // ---- Level state, moves, turns

    LevelState GetLevelState() { return mEnv.Context.Get<LevelStateMgr>().State; }
    void SetLevelState(LevelState pState);
    int GetRemainStep() { return mEnv.Context.Get<StepMgr>().CurStep; }
    int GetUseStep() { return mEnv.Context.Get<StepMgr>().UseStep; }
    bool CheckHasStep() { return GetRemainStep() > 0; }
    void UseStep(int pInputEffect);
    void AddStep(int pCount, bool pPlayAnim);
    bool CheckTurnCompleted();
    /// Ends the turn, once for each move used: obstacles with a life of their own act. Called whenever the board comes
    /// to rest, which may be after a booster or a refused swap; then only clouds close their ranks.
    void OnTurnCompleted();

    static int Prop2InputEffectType(CellType pProp);
    static int Prop2InputEffectType(CellType pFirst, CellType pSecond);
    static int Prop2InputEffectType(const Entity* pFirst, const Entity* pSecond);

    /// A move's effects: everything that it reaches carries a tag until it is done.
    OpEffectRecorder* GetOpEffectRecorder(int pStep);
    void CreateOpEffectRecorder(int pStep);
    void AddOpEffectTag(Entity& pEntity, int pStep, int pIndex, EliType pType, int pValidFrame);
    void TryRemoveOpEffectTag(Entity& pEntity);
    bool CheckOpEffectCompleted() { return !mEnv.Context.Get<OpEffectRecorderCtrl>().IsUseStep; }

    // ---- Statistics

    void AddCellToBoard(int pCellId) { ++State.BoardState[pCellId]; }
    void RemoveCellFromBoard(int pCellId);
    void RefreshBoardState();
    void OnCellDestroy(Entity& pCell, bool pIsBigCell);
    void RecordEliminateCell(CellType pType, ColorType pColor);

    // ---- For the log: colours, what belongs to the current board, and how many there are of each piece

    void DebugBoard();
    std::string DebugBoardShowing(bool pDebug);
    void DebugBoardState();

    // ---- Cells that leave or move on

    void OnCellThroughSlideEnter(Entity& pOld, Entity& pNew);
    /// True for a bird or bunny, which is then collected.
    bool OnCellArrivedExit(Entity* pCell);
    /// Nothing damages it any more, and its picture closes.
    void CloseCell(Entity& pCell, float pDelay);

    /// Raises the pieces in the way of a bird or bunny, for flies to choose; returns how many, and lists special ones.
    int UpdateScoreByGoalLv2(Entity& pGoalCell, bool pIsAreaStrategy, std::vector<EntityRef>& pProps);
    void ResetScoreChangeByGoalLevel2();

    // ---- Boosters

    void SelectMagic(int pIndex);
    /// The selected one, now. The player's wait for the next tick; see InputApi.
    void UseMagic(GridPosition pPosition);
    void CancleUseMagic();

    // ---- Rainbows

    bool CheckCanBeRainbowSelected(const Entity& pCell);
    /// The free colour of most pieces; None when every colour is taken or nothing is left.
    ColorType TryGetMaxColor(const Entity* pSelfRainbow, bool pIsSecondColor);
    bool IsGridPosSelectedByOtherRainbow(GridPosition pPosition, const Entity* pExcludeRainbow);

    // ---- Footcloth: it spreads to where pieces that stood on it are eliminated
    bool CheckHasFootcloth(const Entity& pGrid);
    bool CheckHasFootcloth(GridPosition pPosition) { return CheckHasFootcloth(*GetGrid(pPosition)); }
    void CreateFootcloth(Entity& pGrid, FootclothSide pSide, bool pIsCollectGoal);
    /// A hit brings it along from where its source stood. pSide tells from which side, if that is known. False when
    /// nothing could bring it.
    bool SpreadFootcloth(const EliData& pData, Entity& pGrid, FootclothSide pSide = FootclothSide::Nowhere);
    static bool CheckCellHasFootclothTempTag(const Entity* pCell) { return pCell && pCell->Has<FootclothTempTag>(); }
    static bool CheckGridHasFootclothTempTag(const Entity& pGrid) {
        return CheckCellHasFootclothTempTag(pGrid.CellIn<Mid>());
    }
    static bool CheckIsCanGenerateNewFootclothAfterEliminate(const Entity* pGrid);
    /// The side from which a skill's source spreads it to a place.
    FootclothSide TryGetFootclothGenerateType(EliminateReason pReason, Entity& pSource, GridPosition pPosition);
    static FootclothSide CalculateFootclothGenerateType(SwapDirection pDirection);
    static FootclothSide CalculateFootclothGenerateType(EliminateReason pReason, GridPosition pSource,
                                                        GridPosition pPosition);
    static int CalculateIntervalRing(GridPosition a, GridPosition b) {
        return std::max(std::abs(a.Column - b.Column), std::abs(a.Row - b.Row));
    }

    static constexpr int CameraGoal = CellIdOf(CellType::Camera, ColorType::None, 0);
    static constexpr int FootclothGoal = CellIdOf(CellType::Footcloth, ColorType::None, 0);
    static constexpr int ParterreGoal = CellIdOf(CellType::Parterre, ColorType::None, 5);
    static constexpr int PurpleGrassGoal = CellIdOf(CellType::PurpleGrass);
    static constexpr int StampGoal = CellIdOf(CellType::Stamp);
    static constexpr int MagicDoveGoal = CellIdOf(CellType::MagicDove);

private:
    Entity& BoardEntity();
    /// A line for each row, from the top.
    std::string TextOfBoard(const char* (*pWord)(const Entity* pGrid));
    int Ticks(HMath::HInt pMilliseconds) const { return mEnv.Clock.Ticks(pMilliseconds); }

    template <class Flag, class... Layers>
    static bool EachAllows(const Entity& pGrid) {
        const auto allows = [](const Entity* pCell) { return !pCell || pCell->Is<Flag>(); };
        return (allows(pGrid.CellIn<Layers>()) && ...);
    }

    template <class Flag>
    Entity& CreateGate(GridPosition pPosition, float pHeight);
    void ApplyTableRow(Entity& pCell, const ZelFramework::Scheme::CellItem& pRow);
    struct Flight {
        HMath::HVector3 Begin;
        int DelayIndex;
        int AddOrder;
    };
    static Flight GetFlight(const Entity& pCell);

    void PassOnCollected(const Entity& pCollector, int pCellId);
    void OnGoalCollectCompleted(int pGoalId);
    void OnGoalsAllCompleted();
    void UpdateCompleteFrame(const Entity& pCell);
    using ExcludedColors = std::array<bool, 6>;
    ExcludedColors CollectRainbowExcludedColors(const Entity* pSelfRainbow, bool pIsSecondColor);
    ColorType TryPickMaxColor(const ExcludedColors& pExcluded);

    EcsEnv& mEnv;
    EntityRef mBoard;  // kept, since everything asks for it
};

template <class Visit>
void LogicApi::EachPart(const Entity& pBigCell, Visit&& pVisit) {
    for (const EntityRef ref : pBigCell.Get<BigCell>().CellLst) {
        if (Entity* part = pBigCell.Context().Find(ref)) {
            pVisit(*part);
        }
    }
}

template <class Visit>
void LogicApi::EachGrid(Visit&& pVisit) {
    // Grids are counted by number: what is called may change the board.
    for (size_t i = 0; i < GetBoard().Grids.size(); ++i) {
        if (Entity* grid = mEnv.Context.Find(GetBoard().Grids[i])) {
            if constexpr (std::is_same_v<decltype(pVisit(*grid)), bool>) {
                if (pVisit(*grid)) {
                    return;
                }
            } else {
                pVisit(*grid);
            }
        }
    }
}

template <class Visit>
void LogicApi::EachShowingGrid(Visit&& pVisit) {
    EachGrid([&](Entity& pGrid) {
        if constexpr (std::is_same_v<decltype(pVisit(pGrid)), bool>) {
            return IsInCurBoard(pGrid) && pVisit(pGrid);
        } else if (IsInCurBoard(pGrid)) {
            pVisit(pGrid);
        }
    });
}

}  // namespace Tolvar::Eliminate
