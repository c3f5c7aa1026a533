#pragma once

#include "board/model/EcsEnv.h"
#include "board/model/components/Records.h"

namespace Tolvar::Eliminate {

/// Every hit on the board goes through here. A hit is put on a grid, at once or for later; once in a tick what lies on
/// the grid takes it, from the top down, by the rule of its kind (board/rules/kinds/).
class EliminateApi {
public:
    explicit EliminateApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    struct {
        int EliminateIndex = 0;
        bool HasDelayedHits = false;  ///< some grid has hits in its DelayEliminateGrid
    } State;

    /// A new wave of hits. A big cell takes one hit of each.
    int NextEliminateIndex();

    // ---- Hits to come
    void EliminateGrid(Entity& pGrid, const EliData& pData);
    void DelayEliminateGrid(Entity& pGrid, const EliData& pData, int pDelayFrame);
    /// Follows the cell; only the last one counts.
    void DelayEliminateCell(Entity& pCell, const EliData& pData, int pDelayFrame);
    /// Straight to ice, past what lies on it.
    void DirectEliminateCell(Entity& pCell, const EliData& pData, int pDelayFrame);
    /// The grid is locked meanwhile.
    void LockAndDelayEliminate(Entity& pGrid, const EliData& pData, int pDelayFrame);
    void StopEliminateGrid(Entity& pGrid);

    // ---- Hits that arrive
    static bool CheckCanEliminateCell(const Entity& pCell, EliminateReason pReason, ColorType pColor);
    struct Outcome {
        bool HasLeft;       ///< the cell leaves its layer now
        int BusyTicks = 0;  ///< of its grid
    };
    Outcome EliminateCell(Entity& pCell, const EliData& pData, bool pIsConvertToOtherCell);

    /// Levels with footcloth: grids that a special piece has hit do not count for it when it spreads footcloth.
    void TryAddExtraPropInfo(const EliData& pData, std::span<const GridPosition> pPositions);

    /// The hit as text, for whoever looks for a fault.
    std::string ToString(const EliData& pData);

    // ---- Locks of rainbows that go off: their own grid and the one they were swapped with
    void LockRainbowPropPropWithPropCombineGrids(Entity& pCell, bool pIsEffectPoint, CellType pFromProp,
                                                 CellType pToProp);
    void LockRainbowStandardTriggerCombineGrids(Entity& pCell, const EliData& pData);

private:
    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate
