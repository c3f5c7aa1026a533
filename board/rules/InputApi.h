#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar::Eliminate {

/// Turns the player's operations into swaps, clicks and boosters, as the rules allow them.
class InputApi {
public:
    explicit InputApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    struct {
        bool IsLocked = false;    ///< from outside the board, by LockOperation
        bool WasAllowed = false;  ///< what the game was told last
    } State;

    /// Whether the player may act now: the one answer for touches, boosters and hints. It follows from the level, its
    /// camera, shuffles, rewards and boosters, so nobody has to give the board back.
    bool AllowInputFrameLoop() const;
    /// Tells the game when the answer has changed to no, and drops the hint that is shown.
    void PublishAllowInput();
    void LockOperation();
    void UnlockOperation() { State.IsLocked = false; }

    /// The next tick takes the last operation only: a swap, or a double click for no direction.
    void ProcessOperation(GridPosition pPosition, GridPosition pDirection);
    /// Likewise, with the selected booster.
    void UseMagic(GridPosition pPosition);

    /// Sets off a special piece, at the cost of a move.
    void DoubleClick(GridPosition pPosition);

    /// Two rainbows side by side are to be swapped while there is nothing else for them to take: none of them goes off
    /// alone then.
    bool CheckIsRainbow2(const Entity& pGrid);

    /// Tells that an operation does something.
    void OnValidOperation(RecordableOperationDataType pType, GridPosition pPos1, GridPosition pPos2);

private:
    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate
