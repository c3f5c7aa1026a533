/*
 * Times the rules of the board without any view: copying a board, ticking it, starting a level,
 * finding moves and playing them. Most benchmarks start from RunningBoard, a shipped level that
 * has come to rest, while PlayLevels goes through the level files in the assets folder. That path
 * is relative, so the working directory must be the one that holds assets.
 */
#include "board/model/components/All.h"
#include "board/pipeline/Boards.h"
#include "board/pipeline/LogicDataCreator.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "tools/ShippedLevels.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <filesystem>

namespace Tolvar::Eliminate {

// Ten rows of nine, half of them boxes.
static std::unique_ptr<EcsEnv> RunningBoard() {
    auto board = MakeBoard(ShippedSettings(), ShippedConfigs());
    InitLogicData(*board, ShippedLevel("level_001_012"));
    WaitUntilBoardStable(*board);
    return board;
}

static void Copy(benchmark::State& pState) {
    const auto board = RunningBoard();
    for ([[maybe_unused]] auto _ : pState) {
        // The copy is a temporary, so its destruction is part of the time.
        benchmark::DoNotOptimize(CopyBoard(*board));
    }
}
BENCHMARK(Copy);

static void TickAtRest(benchmark::State& pState) {
    const auto board = RunningBoard();
    for ([[maybe_unused]] auto _ : pState) {
        board->LogicUpdate();
    }
}
BENCHMARK(TickAtRest);

static void StartLevel(benchmark::State& pState) {
    const LevelData level = ShippedLevel("level_001_012");
    const auto board = MakeBoard(ShippedSettings(), ShippedConfigs());
    for ([[maybe_unused]] auto _ : pState) {
        InitLogicData(*board, level);
        board->ExecuteTick();
        // Empties the board for the next InitLogicData, and is timed along with the start.
        LogicDataCreator::Release(*board);
    }
}
BENCHMARK(StartLevel);

// All levels, a move every second: shuffles, cascades, falling boards.
static void PlayLevels(benchmark::State& pState) {
    // 1800 ticks with a move at every 30th give up to 60 moves a level.
    constexpr int TicksOfLevel = 1800, TicksOfMove = 30;
    double total = 0, worst = 0;
    int64_t ticks = 0;
    for ([[maybe_unused]] auto _ : pState) {
        for (const auto& file : std::filesystem::directory_iterator("assets/GameData/LevelMaps")) {
            if (file.path().extension() != ".json") {
                continue;
            }
            const auto board = MakeBoard(ShippedSettings(), ShippedConfigs());
            board->AllowHint = true;
            InitLogicData(*board, ShippedLevel(file.path().stem().string()));
            board->LogicApi->SetLevelState(LevelState::Before);
            for (int tick = 0; tick < TicksOfLevel; ++tick, ++ticks) {
                // Searching and swapping happen before the clock below is read, so both counters
                // cover LogicUpdate alone; the time that the benchmark itself reports includes
                // everything.
                const auto moves = tick % TicksOfMove == 0 ? board->HintApi->TryFindHints({.SingleProps = true})
                                                           : std::vector<HintData>();
                if (!moves.empty()) {
                    // The tick picks the move, which varies the choice without chance: at tick 60
                    // with 7 moves it is index 4.
                    const HintData& move = moves[static_cast<size_t>(tick) % moves.size()];
                    board->InputApi->ProcessOperation(move.CurPos, move.Dir);
                }
                const auto begin = std::chrono::steady_clock::now();
                board->LogicUpdate();
                const std::chrono::duration<double> time = std::chrono::steady_clock::now() - begin;
                total += time.count();
                worst = std::max(worst, time.count());
            }
        }
    }
    pState.counters["ticks/s"] = static_cast<double>(ticks) / total;
    pState.counters["worst ms"] = worst * 1000;
}
BENCHMARK(PlayLevels)->Unit(benchmark::kMillisecond);

// What a machine player does for each move that it considers.
static void PlayOneMove(benchmark::State& pState) {
    const auto board = RunningBoard();
    // Searched once, because every copy starts from this same position. The list must not be
    // empty, as its size is the divisor below.
    const std::vector<HintData> moves = board->HintApi->TryFindHints({});
    size_t next = 0;
    int ticks = 0;
    for ([[maybe_unused]] auto _ : pState) {
        const auto copy = CopyBoard(*board);
        const HintData& move = moves[next++ % moves.size()];
        // The swap is set directly as the board's input component, from the piece's cell to its
        // neighbour in the move's direction.
        copy->Context.EntityOf<Board>()->Replace<ToLogicInput>(
            {LogicInputType::Swap, move.CurPos, move.CurPos + move.Dir});
        WaitUntilBoardStable(*copy);
        // The copy goes on from the original's tick, so the difference is what this move took to
        // settle; the counter shows the average for an iteration.
        ticks += copy->LogicApi->GetCurTick() - board->LogicApi->GetCurTick();
    }
    pState.counters["ticks"] = benchmark::Counter(ticks, benchmark::Counter::kAvgIterations);
}
BENCHMARK(PlayOneMove);

static void FindMoves(benchmark::State& pState) {
    const auto board = RunningBoard();
    for ([[maybe_unused]] auto _ : pState) {
        benchmark::DoNotOptimize(board->HintApi->TryFindHints({}));
    }
}
BENCHMARK(FindMoves);

}  // namespace Tolvar::Eliminate
