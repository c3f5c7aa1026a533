#pragma once

namespace Tolvar {

/// Does what the keys that are down say, on the running board and to the game's speed; GMKeys.cpp lists them.
void HandleGMKeys();

}  // namespace Tolvar
