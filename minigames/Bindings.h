#pragma once

#include <functional>

namespace Tolvar {

/// Makes the mini-games known to templates, and to scripts what they may call. To be called before LuaMgr starts. The
/// function tells how much the device can do, see PinBallMgr.
void RegisterMiniGames(std::function<int()> pGetDeviceLv);

}  // namespace Tolvar
