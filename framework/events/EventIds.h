#pragma once

#include "engine/core/NamedEnum.h"

/// A block of events that EventService tells, usable as int: GlobalEvent::Global_StartLevel. Whoever owns the events
/// declares their block; ids/GlobalEvent.h lists where each block begins. Scripts and logs know the names, too.
#define EVENT_IDS(BLOCK, ...)                                                        \
    struct BLOCK {                                                                   \
        enum Id : int { __VA_ARGS__ };                                               \
        friend constexpr std::string_view EnumeratorsOf(Id) { return #__VA_ARGS__; } \
    }

namespace ZelFramework {

EVENT_IDS(FrameworkEvent, Test_FrameworkTest1 = 0, FrameworkInitDone);

}  // namespace ZelFramework
