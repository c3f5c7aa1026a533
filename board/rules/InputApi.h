#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar::Eliminate {

/// From the player's operations to the rules.
class InputApi {
public:
    explicit InputApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    /// In the next tick, which takes the last operation only: a swap, or a double click for no direction.
    void ProcessOperation(GridPosition pPosition, GridPosition pDirection);
    /// Likewise, with the selected booster.
    void UseMagic(GridPosition pPosition);

    /// Sets off a special piece, at the cost of a move.
    void DoubleClick(GridPosition pPosition);

    /// 1 left, 2 up, 3 right, 4 down.
    static int GetSwapDirInt(GridPosition pBegin, GridPosition pEnd);

    /// Tells that an operation does something.
    void OnValidOperation(RecordableOperationDataType pType, GridPosition pPos1, GridPosition pPos2);

private:
    bool CheckIsRainbow2(const Entity& pGrid);

    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate
