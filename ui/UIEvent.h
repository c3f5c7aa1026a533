/*
 * Declares the ids of the interface's events, beginning at 5000.
 */
#pragma once

#include "framework/events/EventIds.h"

namespace ZelFramework {

EVENT_IDS(UIEvent, UI_Test = 5000, UI_Change_Canvas_SortingOrder, UI_Refresh_Canvas_SortingOrder);

}  // namespace ZelFramework
