#pragma once

#include <cstdint>
#include <span>
#include <utility>

namespace Engine {

/// The general random source of everything that is only shown or heard. Never of the board: its draws must be
/// repeatable. Differs from run to run unless seeded. Main thread only.
class Random {
public:
    static void Seed(uint64_t pSeed);
    static uint64_t Next();

    /// Both ends included.
    static float Range(float pMin, float pMax);
    /// Draws a number below pMax; pMin when the range is empty.
    static int Range(int pMin, int pMax);
    /// An index, as often as its weight says; 0 without any weight.
    static size_t Weighted(std::span<const int> pWeights);

    struct Point {
        float x, y;
    };
    static Point InsideUnitCircle();

    template <class List>
    static void Shuffle(List& pList) {
        for (int i = static_cast<int>(std::size(pList)) - 1; i > 0; --i) {
            using std::swap;
            swap(pList[static_cast<size_t>(i)], pList[static_cast<size_t>(Range(0, i + 1))]);
        }
    }
};

}  // namespace Engine
