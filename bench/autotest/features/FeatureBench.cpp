/*
 * Times how long it takes to make a snapshot of a board and to compute the features from one. Both
 * benchmarks build the same shipped level and let it come to rest before the timed loop begins.
 * Features also makes its snapshot beforehand, so the two costs are measured apart.
 */
#include "autotest/features/MatrixData.h"
#include "board/pipeline/Boards.h"
#include "board/rules/LogicApi.h"
#include "replay/snapshot/VirtualContextCreator.h"
#include "tools/ShippedLevels.h"

#include <benchmark/benchmark.h>

using namespace Tolvar::AutoTestNew;

namespace Tolvar::Eliminate {

// Ten rows of nine, half of them boxes.
static std::unique_ptr<EcsEnv> RunningBoard() {
    auto board = MakeBoard(ShippedSettings(), ShippedConfigs());
    InitLogicData(*board, ShippedLevel("level_001_012"));
    board->LogicApi->SetLevelState(LevelState::Before);
    WaitUntilBoardStable(*board);
    return board;
}

static void Snapshot(benchmark::State& pState) {
    const auto board = RunningBoard();
    for ([[maybe_unused]] auto _ : pState) {
        benchmark::DoNotOptimize(ReshowLevel::VirtualContextCreator::Create(*board));
    }
}
BENCHMARK(Snapshot)->Unit(benchmark::kMillisecond);

static void Features(benchmark::State& pState) {
    const auto board = RunningBoard();
    const auto snapshot = ReshowLevel::VirtualContextCreator::Create(*board);
    // Lives outside the loop, so all iterations hand the same object to GetData.
    Feature::MatrixData data;
    for ([[maybe_unused]] auto _ : pState) {
        benchmark::DoNotOptimize(Feature::GetData(snapshot, *ShippedConfigs(), {}, data));
    }
}
BENCHMARK(Features)->Unit(benchmark::kMillisecond);

}  // namespace Tolvar::Eliminate
