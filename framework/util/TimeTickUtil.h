#pragma once

#include "engine/core/Clock.h"
#include "engine/core/Signal.h"

#include <cstdint>
#include <string>

namespace ZelFramework::Utils::TimeTickUtil {

// The time since 1970.
int64_t GetEventTimesTamp();
int64_t GetEventTimesTampMilliseconds();

/// How long ago, in the largest unit that fits: "59.5秒", "1分钟". Months have 30 days, years 12 months.
std::string GetTimeLongAgo(double pSeconds);

}  // namespace ZelFramework::Utils::TimeTickUtil

namespace ZelFramework {

/// A moment in milliseconds since 1970, as strftime writes it: where the player is, and in UTC.
std::string LocalTimeText(const char* pFormat, int64_t pMoment = Engine::Clock::UtcMilliseconds());
std::string UtcTimeText(const char* pFormat, int64_t pMoment = Engine::Clock::UtcMilliseconds());

/// Told when loading begins.
inline Engine::Signal<> EventBeginLogding;

}  // namespace ZelFramework
