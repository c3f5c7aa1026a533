#pragma once

#include <cstdlib>

/// How often something is tried at random: as often as usual, or TIMES as often when that environment variable is set.
inline int Times(int pUsual) {
    const char* times = std::getenv("TIMES");
    return times ? pUsual * std::atoi(times) : pUsual;
}
