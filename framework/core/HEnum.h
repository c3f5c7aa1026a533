#pragma once

#include "framework/NamedEnum.h"

namespace ZelFramework::HEnum {

/// Whom a container, a service or a module belongs to.
enum class ContextType { Default, Test, Global, Eliminate, EliMaker, Guide, Cash, Activity, DDA };

enum class ResLoadMode { Default, Sync, Async };

// Windows: how far one is loaded, how long it stays, and the layer it lies in (HConst::UIConst::LayerOrders).
enum class UIStateType { Unload, Loading, Loaded, Show, Unloading };
enum class UIType { Once, Resident };
NAMED_ENUM(UILayer, Bottom, HUD, Mask, Popup, SpecialPopup, Guide, Loading, Notice, Test);

}  // namespace ZelFramework::HEnum
