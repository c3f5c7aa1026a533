#pragma once

#include "board/rules/LogicApi.h"

namespace Tolvar::Eliminate {

/// Falling: where a piece goes next, how it is handed from grid to grid, and what happens where it arrives. On the way
/// between two grids the piece belongs to the lower one already; FallingMoveSystem moves it.
class FallDownApi {
public:
    explicit FallDownApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    struct {
        bool IsBoardStable = true;  ///< nothing has moved for a while
        int StableFrames = 0;       ///< quiet ticks since it last was not
        size_t FirstAwake = 0;      ///< of Board::Grids; see LetOthersSleep
        size_t LastAwake = -1;
        bool HasMetCircle = false;
    } State;

    /// Boards that rest beside the one on show cannot stir: they are passed over until the camera moves.
    void LetOthersSleep();
    void WakeAll();
    /// Calls pVisit(grid) for all others, row by row from the bottom, until it returns true.
    template <class Visit>
    void EachAwakeGrid(Visit&& pVisit);

    struct Way {
        Entity* Target = nullptr;  ///< null where the piece has to stay
        bool IsThroughPortal = false;
        explicit operator bool() const { return Target; }
    };
    /// The way of a piece in an idle, movable grid: through a portal, else down, else down to the left or right.
    Way TryFindFallDownGrid(GridPosition pPosition);

    /// Hands the piece on and lets it fall there; from rest, or as part of a longer fall.
    void Fall(Entity& pFrom, const Way& pWay, bool pIsBeginFalling);
    /// Whatever fell into a grid rests there.
    void EndFall(Entity& pGrid);

    /// A new piece drops in from above its grid.
    void OnNewPointGenerating(Entity& pGrid);
    void OnSlideExitGenerating(Entity& pGrid);

    /// A piece has reached its grid: it falls on, leaves the board or stays.
    void OnCellFallingArrived(Entity& pGrid);

    /// Rainbows wait for what is still on its way.
    static bool CheckGridCellNotArrivedForRainbow(const Entity* pGrid);
    /// Whether a grid further down is about to lose its piece.
    bool CheckDownIsEliminating(const Entity& pGrid);

    /// A bird or bunny at its exit leaves the board.
    bool TryExit(Entity& pGrid);

    /// Exchanges the pieces of two grids, wherever they are shown.
    static void SwapMidCellData(Entity& pFirst, Entity& pSecond);

private:
    /// More than any way without a circle has. A circle leads through a portal, which lets nothing through that has
    /// fallen further, so that the board comes to rest.
    static constexpr int MostFallenGrids = 200;

    bool CheckBigCellCanFalling(const Entity& pPart, Entity& pBigCell);
    bool CheckDownIsUnstable(GridPosition pPosition);
    bool CheckUpCanFallDown(GridPosition pTarget);
    bool CheckIsFed(const Entity& pGrid);

    void SetFallDownData(Entity& pFrom, Entity& pTo, bool pIsBeginFalling);
    void OnThroughSlide(Entity& pEnter, Entity& pExit, bool pIsBeginFalling);
    void SetFallingDirData(Entity& pGrid, const Entity& pTarget);
    static void KeepPaceWith(const Entity& pAhead, FallingData& pData);
    void DropIn(Entity& pGrid, HMath::HInt pHeight);

    EcsEnv& mEnv;
};

template <class Visit>
void FallDownApi::EachAwakeGrid(Visit&& pVisit) {
    const std::vector<EntityRef>& grids = mEnv.LogicApi->GetBoard().Grids;
    for (size_t i = State.FirstAwake; i < grids.size() && i <= State.LastAwake; ++i) {
        Entity* grid = mEnv.Context.Find(grids[i]);
        if (grid && pVisit(*grid)) {
            return;
        }
    }
}

}  // namespace Tolvar::Eliminate
