#pragma once

#include "board/model/LevelData.h"

#include <string_view>
#include <vector>

namespace Tolvar::Eliminate {

class EliminateConfigs;

/// A level from the bytes of its file, checked. Throws std::runtime_error with the reason when it cannot be played.
LevelData ReadLevel(std::string_view pBytes, const EliminateConfigs& pConfigs);

/// Throws std::runtime_error with the first thing that rules could stumble over: after this check they may follow every
/// position, cell id and pair of slide ends without a look.
void ValidateLevel(const LevelData& pLevel, const EliminateConfigs& pConfigs);

/// Where a bird of this level can come to rest for good, since no exit lies below; counted over all boards.
std::vector<GridPosition> FindBirdTraps(const LevelData& pLevel);

}  // namespace Tolvar::Eliminate
