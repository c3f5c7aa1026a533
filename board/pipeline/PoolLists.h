#pragma once

#include "board/pipeline/LevelResData.pb.h"

namespace Tolvar::Eliminate {

struct LevelData;

/// What the view pools keep ready for every level: the board's surface, pieces and their effects.
Files::LevelCommonResData CommonPools();

/// What a level needs besides: the obstacles on its boards, those that its goals and new pieces bring, their effects.
Files::LevelSpecialResData PoolsFor(const LevelData& pLevel);

}  // namespace Tolvar::Eliminate
