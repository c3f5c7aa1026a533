#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar::Eliminate {

/// Puts a piece on a grid, also in place of another. A record that knows of it does the same again.
void CreateByTest(EcsEnv& pEnv, GridPosition pPosition, CellType pType, ColorType pColor);

}  // namespace Tolvar::Eliminate
