/*
 * Times the search for matches where it finds nothing.
 */
#include "board/rules/MatchUtil.h"

#include <benchmark/benchmark.h>

namespace Tolvar::Eliminate {

// A full board of 17 by 13 without a match.
static void FindNoMatch(benchmark::State& pState) {
    ColorGrid colors(17, 13);
    for (int row = 0; row < 17; ++row) {
        for (int column = 0; column < 13; ++column) {
            // Rows 0 and 1 start with 1, rows 2 and 3 with 2: equal colours only meet in vertical
            // pairs.
            colors.At(row, column) = 1 + (row / 2 + column) % 4;
        }
    }
    for ([[maybe_unused]] auto _ : pState) {
        benchmark::DoNotOptimize(MatchUtil::GetMatchResult(colors));
    }
}
BENCHMARK(FindNoMatch);

}  // namespace Tolvar::Eliminate
