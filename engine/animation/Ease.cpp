/*
 * Bends a share of time into a share of change. Evaluate takes the family and the kind of
 * mirroring from the number of the enumerator, so the order in Ease has to match the cases of
 * EaseIn.
 */
#include "engine/animation/Ease.h"

#include <array>
#include <cmath>
#include <numbers>

namespace Engine {
namespace {

/// The slow start of each family; the others mirror it.
float EaseIn(int pFamily, float t, float pOvershoot) {
    constexpr float Pi = std::numbers::pi_v<float>;
    switch (pFamily) {
        case 0: return 1 - std::cos(t * Pi / 2);
        case 1: return t * t;
        case 2: return t * t * t;
        case 3: return t * t * t * t;
        case 4: return t * t * t * t * t;
        // The power would still be about 0.001 at 0.
        case 5: return t <= 0 ? 0 : std::exp2(10 * (t - 1));
        case 6: return 1 - std::sqrt(1 - t * t);
        case 7: return t * t * ((pOvershoot + 1) * t - pOvershoot);
        case 8: return t <= 0 || t >= 1 ? t : -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * Pi / 0.3f);
        default: {
            // Four parabolas, seen from the end.
            float rest = 1 - t;
            // With t = 0.5, rest is 0.5 and falls to the second parabola: 1 - (7.5625 * 0.0455² +
            // 0.75) = 0.234.
            for (const auto [end, center, height] :
                 {std::array{1 / 2.75f, 0.0f, 0.0f}, std::array{2 / 2.75f, 1.5f / 2.75f, 0.75f},
                  std::array{2.5f / 2.75f, 2.25f / 2.75f, 0.9375f}, std::array{2.0f, 2.625f / 2.75f, 0.984375f}}) {
                if (rest < end) {
                    rest -= center;
                    return 1 - (7.5625f * rest * rest + height);
                }
            }
            return 0;
        }
    }
}

}  // namespace

float Evaluate(Ease pEase, float pTime, float pOvershoot) {
    if (pEase == Ease::Linear) {
        return pTime;
    }
    // OutCubic is 8, so number is 7: family 2, remainder 1. At 0.5 that gives 1 - 0.5³ = 0.875.
    const int number = static_cast<int>(pEase) - 1;
    const int family = number / 3;
    switch (number % 3) {
        case 0: return EaseIn(family, pTime, pOvershoot);
        case 1: return 1 - EaseIn(family, 1 - pTime, pOvershoot);
        default:
            return pTime < 0.5f ? EaseIn(family, pTime * 2, pOvershoot) / 2
                                : 1 - EaseIn(family, 2 - pTime * 2, pOvershoot) / 2;
    }
}

}  // namespace Engine
