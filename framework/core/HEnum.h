#pragma once

#include "engine/core/NamedEnum.h"

namespace ZelFramework::HEnum {

/// Whom a container, a service or a module belongs to.
enum class ContextType { Default, Test, Global, Eliminate, EliMaker, Guide, Cash, Activity, DDA };

NAMED_ENUM(ResLoadMode, Default, Sync, Async);

// Windows: how far one is loaded, how long it stays, and the layer it lies in (HConst::UIConst::LayerOrders).
NAMED_ENUM(UIStateType, Unload, Loading, Loaded, Show, Unloading);
NAMED_ENUM(UIType, Once, Resident);
NAMED_ENUM(UILayer, Bottom, HUD, Mask, Popup, SpecialPopup, Guide, Loading, Notice, Test);

}  // namespace ZelFramework::HEnum
