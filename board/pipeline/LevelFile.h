#pragma once

#include "board/model/LevelData.h"

#include <functional>
#include <string>
#include <string_view>

namespace Tolvar::Eliminate {

/// A level from the bytes of its file, checked. Throws std::runtime_error with the reason when it cannot be played.
LevelData ReadLevel(std::string_view pBytes, const std::function<bool(int)>& pIsKnownCell);

/// Throws std::runtime_error with the first thing that rules could stumble over: after this check they may follow every
/// position, cell id and pair of slide ends without a look. Whether cells exist is the caller's to know.
void ValidateLevel(const LevelData& pLevel, const std::function<bool(int)>& pIsKnownCell);

}  // namespace Tolvar::Eliminate
