#pragma once

#include <cstddef>

namespace ZelFramework::HEnum {

/// Whom a container, a service or a module belongs to.
enum class ContextType { Default, Test, Global, Eliminate, EliMaker, Guide, Cash, Activity, DDA };
inline constexpr size_t ContextCount = static_cast<size_t>(ContextType::DDA) + 1;

enum class ResLoadMode { Default, Sync, Async };

// Windows: how far one is loaded, how long it stays, and the layer it lies in (HConst::UIConst::LayerOrders).
enum class UIStateType { Unload, Loading, Loaded, Show, Unloading };
enum class UIType { Once, Resident };
enum class UILayer { Bottom, HUD, Mask, Popup, SpecialPopup, Guide, Loading, Notice, Test };

}  // namespace ZelFramework::HEnum
