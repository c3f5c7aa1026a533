#pragma once

#include "board/model/EcsEnv.h"

/// What happens in a logic tick, step by step. A system remembers nothing: all that it goes by is on the board, so a
/// copied board goes on in the middle of everything.
namespace Tolvar::Eliminate {

/// Gives a board its systems, in the order of a tick.
void AddSystems(EcsEnv& pEnv);

void TickSystem(EcsEnv& pEnv);  ///< counts the ticks

}  // namespace Tolvar::Eliminate
