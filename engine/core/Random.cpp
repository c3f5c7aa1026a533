/*
 * Draws numbers, indices and points from one Mersenne Twister, seeded by the system at start or by
 * Seed(). Each draw moves this shared state on, so a repeatable run needs the same calls in the
 * same order.
 */
#include "engine/core/Random.h"

#include <numeric>
#include <random>

namespace Engine {
namespace {

std::mt19937_64 sSource{std::random_device{}()};

}  // namespace

void Random::Seed(uint64_t pSeed) {
    sSource.seed(pSeed);
}
uint64_t Random::Next() {
    return sSource();
}

float Random::Range(float pMin, float pMax) {
    // A float holds whole numbers exactly up to 2^24.
    constexpr uint64_t Steps = 1 << 24;
    return pMin + (pMax - pMin) * (static_cast<float>(Next() % (Steps + 1)) / static_cast<float>(Steps));
}

int Random::Range(int pMin, int pMax) {
    if (pMax <= pMin) {
        return pMin;
    }
    // In 64 bits even the full int range does not overflow.
    auto count = static_cast<uint64_t>(static_cast<int64_t>(pMax) - pMin);
    return static_cast<int>(pMin + static_cast<int64_t>(Next() % count));
}

size_t Random::Weighted(std::span<const int> pWeights) {
    int left = Range(0, std::accumulate(pWeights.begin(), pWeights.end(), 0));
    for (size_t i = 0; i < pWeights.size(); ++i) {
        // With weights 2, 0, 3 a draw of 2 goes to 0, 0, then -3: index 2.
        if ((left -= pWeights[i]) < 0) {
            return i;
        }
    }
    return 0;
}

Random::Point Random::InsideUnitCircle() {
    Point point;
    // Points in the square's corners are drawn again, which keeps the circle evenly covered.
    do {
        point.x = Range(-1.0f, 1.0f);
        point.y = Range(-1.0f, 1.0f);
    } while (point.x * point.x + point.y * point.y > 1);
    return point;
}

}  // namespace Engine
