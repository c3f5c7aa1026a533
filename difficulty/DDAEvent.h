/*
 * Names the event that says a move's record is complete.
 */
#pragma once

#include "framework/events/EventIds.h"

namespace ZelFramework {

EVENT_IDS(DDAEvent, DDA_StepDataRecordCompleted = 4800);

}  // namespace ZelFramework
