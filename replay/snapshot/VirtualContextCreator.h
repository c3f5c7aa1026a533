#pragma once

#include "board/model/EcsEnv.h"
#include "board/model/LevelData.h"
#include "replay/snapshot/LevelStateData.pb.h"

namespace Tolvar::AutoTestNew::ReshowLevel::VirtualContextCreator {

constexpr int GetGridIndex(Eliminate::GridPosition pPlace) {
    return pPlace.Row * Eliminate::LevelData::BoardColumns + pPlace.Column;
}

/// A whole board as plain data, with the moves that it offers. What does not fit together is told in the log, and makes
/// the result invalid. The board stays as it is; a test whose extra moves are used up gets more (Autoplay::AddStepCount).
VirtualContext Create(Eliminate::EcsEnv& pEnv);

}  // namespace Tolvar::AutoTestNew::ReshowLevel::VirtualContextCreator
