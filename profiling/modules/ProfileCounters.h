#pragma once

#include "framework/OrderedMap.h"

#include <cstdint>
#include <functional>
#include <string>

namespace GamePerformanceProfiling {

/// What the running program counts, by the names that modules ask for: pictures and memory in bytes. Others may be added.
ZelFramework::OrderedMap<std::string, std::function<int64_t()>>& ProfileCounters();

}  // namespace GamePerformanceProfiling
