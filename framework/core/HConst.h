#pragma once

#include <array>

namespace ZelFramework::HConst {

/// Lua owns the windows.
inline constexpr bool USE_LUA = true;

namespace CommonConst {
inline constexpr int LOGIC_FRAME_COUNT = 30;
inline constexpr int VIEW_FRAME_COUNT = 60;
inline constexpr float LogicDeltaTime = 1.0f / LOGIC_FRAME_COUNT;
/// Frames a second that the game asks of the engine; set once, before the driver is made.
inline int ApplicationFrameCount = 60;
}  // namespace CommonConst

namespace UIConst {
/// Sorting order of the lowest window of each HEnum::UILayer.
inline constexpr std::array LayerOrders = {1000, 2000, 5000, 6000, 6500, 7000, 8000, 9000, 10000};
}  // namespace UIConst

}  // namespace ZelFramework::HConst
