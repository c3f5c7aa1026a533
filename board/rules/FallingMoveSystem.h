#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar::Eliminate {

/// Moves what falls. A fall is a row of segments, from one grid to the next; a grid with FallingCell is the end of one,
/// and its mid cell is on the way there. What follows at the end is not decided here.
class FallingMoveSystem {
public:
    using Arrival = std::function<void(Entity& pGrid)>;
    FallingMoveSystem(EcsEnv& pEnv, Arrival pOnArrived) : mEnv(pEnv), mOnArrived(std::move(pOnArrived)) {}

    /// One falling step, from the bottom row upwards: a piece that goes on into the grid below moves again only in the
    /// next step. True when something moved.
    bool Execute(HMath::HInt pDeltaTime);

private:
    bool CanMove(const Entity& pGrid) const;
    /// True when it has arrived.
    bool Move(Entity& pGrid, HMath::HInt pDeltaTime) const;

    EcsEnv& mEnv;
    const Arrival mOnArrived;
};

}  // namespace Tolvar::Eliminate
