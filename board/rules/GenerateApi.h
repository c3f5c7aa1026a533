#pragma once

#include "board/model/EcsEnv.h"
#include "board/model/components/Records.h"
#include "board/rules/SpawnPoint.h"

namespace Tolvar::Eliminate {

/// A cell that is still to be made.
struct NewCell {
    CellType Type = CellType::None;
    ColorType Color = ColorType::None;
    int Hp = 1;
    int Params = -1;  ///< below 0: none
};

/// New cells on a board in play: where they come from and how they are placed.
class GenerateApi {
public:
    explicit GenerateApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    struct {
        ZelFramework::OrderedMap<GridPosition, SpawnPoint> SpawnPoints;
        SpawnPoint::Table Basic;                         ///< of those without a table of their own
        ZelFramework::OrderedMap<int, int> GoalsToCome;  ///< how many more the spawn points may bring, by goal
        GenInfo LastAdjusted;                            ///< the last piece that the difficulty had a say in
    } State;

    // ---- What enters at the spawn points
    void InitCreateDatas(const LevelData& pLevel);
    /// Once goals and cells are there: what lies on the board need not come.
    void InitCreateFocusGoalsData();
    /// The level goes on with plain pieces of so many colours, all of them as often. Its file keeps its own.
    void SetColorCount(int pCount);
    /// All spawn points let in the same from now on: the level's plain pieces.
    void ForceSetBasicCreateDatas();
    NewCell GetNewCell(GridPosition pPosition);
    /// The piece for so many moves left: always the same plain one.
    static NewCell GetNewCellByStep(int) { return {.Type = CellType::Normal, .Color = ColorType::Color1}; }
    /// The hit points with which a kind enters; 0 when it does not.
    int GetNewCellHp(CellType pType, ColorType pColor);
    void DebugCreateDatas() const;  ///< tells what all spawn points let in, and what the difficulty did last

    void GenerateMidCellAtNewPoint(const NewCell& pNew, Entity& pGrid);
    void GenerateMidCellAtSlideExit(const NewCell& pNew, Entity& pGrid);

    // ---- Placing. Times are ticks, and below 0 those of the settings.

    /// The grid is busy meanwhile.
    void GenerateMidCell(CellGeneratingType pType, const NewCell& pNew, Entity& pGrid, int pDuration);
    void GenerateBottomCell(CellGeneratingType pType, const NewCell& pNew, Entity& pGrid);
    /// What is there is hit, and the new cell takes its place.
    void EliminateAndGenerateCell(const EliData& pData, CellGeneratingType pType, const NewCell& pNew, Entity& pGrid,
                                  int pEliminatingFrame = -1, int pGeneratingFrame = -1);
    /// The new cell comes once what is there has gone. The rule of an obstacle leaves a piece behind with it.
    void LeaveBehind(CellGeneratingType pType, const NewCell& pNew, Entity& pGrid, int pEliminatingFrame = -1,
                     int pGeneratingFrame = -1);
    /// What is there is hit and turns into the new cell, which comes at once where nothing is.
    void ConvertToOtherCell(const EliData& pData, CellGeneratingType pType, const NewCell& pNew, Entity& pGrid,
                            int pEliminatingFrame = -1, int pGeneratingFrame = -1);
    void DelayConvertToOtherCell(int pDelayFrame, const EliData& pData, CellGeneratingType pType, const NewCell& pNew,
                                 Entity& pGrid, int pEliminatingFrame = -1, int pGeneratingFrame = -1);
    /// Puts what a developer wants onto a grid, also in place of another piece. Their records do the same again.
    void CreateByTest(const NewCell& pNew, GridPosition pPosition);

private:
    void Remove(std::span<const int> pCellIds);
    GenInfo Refresh(GridPosition pPosition, SpawnPoint& pPoint);
    Entity& CreateMidCell(CellGeneratingType pType, const NewCell& pNew, Entity& pGrid);

    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate
