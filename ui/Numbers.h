#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

namespace Tolvar {

/// Equal but for what arithmetic loses. Only 0 itself is close to 0.
inline bool Approximately(float pA, float pB) {
    const float tolerance =
        std::max(1e-6f * std::max(std::abs(pA), std::abs(pB)), 8 * std::numeric_limits<float>::denorm_min());
    return std::abs(pA - pB) < tolerance;
}

/// How much of a time has passed; all of one that takes none.
inline float Progress(float pTime, float pDuration) {
    return pDuration > 0 ? pTime / pDuration : 1;
}

}  // namespace Tolvar
