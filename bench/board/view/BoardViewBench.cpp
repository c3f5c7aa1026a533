/*
 * Times whole frames of a shown board, and the opening of a level, with the logic and the view
 * working together. A frame follows one order: the clock ticks, the game runs, the camera renders
 * and the world ends the frame. One benchmark keeps a plain board moving with swaps, another hits
 * rows of a board full of obstacles, and the last opens the same level repeatedly.
 */
#include "tests/board/Kinds.h"
#include "tests/board/view/ShownBoard.h"

#include "board/model/components/All.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/HintApi.h"

#include <benchmark/benchmark.h>

namespace Tolvar::Eliminate {

// A frame of a full board that is never at rest, without the graphics device's own time.
static void FrameInACascade(benchmark::State& pState) {
    ShownBoard board(false);
    std::string rows;
    for (int row = 0; row < 9; ++row) {
        rows += row ? R"(, "*********")" : R"("*********")";
    }
    board.Open(R"({"moves": 999, "colors": 4, "goals": ["normal1 9999"], "board": [)" + rows + "]}");
    for ([[maybe_unused]] auto _ : pState) {
        // One swap every 40 frames, so 999 moves would last for 39,960 frames. Without a possible
        // move the frame just runs on.
        if (Engine::Clock::Frame() % 40 == 0) {
            const auto moves = board.Env->HintApi->TryFindHints({});
            if (!moves.empty()) {
                board.Env->Context.EntityOf<Board>()->Replace<ToLogicInput>(
                    {LogicInputType::Swap, moves[0].CurPos, moves[0].CurPos + moves[0].Dir});
            }
        }
        Engine::Clock::Tick();
        board.RunGame(true);
        board.Camera->Render();
        Engine::World::EndFrame();
    }
}
BENCHMARK(FrameInACascade)->Unit(benchmark::kMillisecond);

/// The largest board with everything that goes together, the largest things first.
static std::string EveryObstacle() {
    // The fixed seed draws the same board in every run, so that times can be compared.
    HRandom chance(1);
    std::vector<Kind> kinds = SomeKinds(Kinds.size() - 1, chance);
    // Sorted by area, so a kind of 2 by 2 comes before one of 1 by 3. Being stable, the sort keeps
    // the drawn order among equals.
    std::ranges::stable_sort(kinds, std::greater(),
                             [](const Kind& pKind) { return pKind.Size.Columns * pKind.Size.Rows; });
    KindsLevel level(17, 13);
    for (const Kind& kind : kinds) {
        // Tries again until Put succeeds, so the level must have room for every kind.
        while (!level.Put(kind, chance)) {
        }
    }
    return level.Text();
}

// A row is hit again and again; when all is cleared, the level begins anew.
static void FrameWithEveryObstacle(benchmark::State& pState) {
    constexpr int FramesOfALevel = 900, FramesOfAHit = 10;
    ShownBoard board(false);
    const LevelData level = LevelOf(EveryObstacle(), "every obstacle");
    int frame = 0;
    double longest = 0;
    for ([[maybe_unused]] auto _ : pState) {
        if (frame % FramesOfALevel == 0) {
            // Closing the old level and opening the new one stay out of the benchmark's time, and
            // out of the longest frame, whose clock starts later.
            pState.PauseTiming();
            if (frame > 0) {
                board.Close();
            }
            board.Open(level);
            pState.ResumeTiming();
        }
        const auto begin = std::chrono::steady_clock::now();
        if (frame % FramesOfAHit == 0) {
            // Evaluated from left to right: frame 40 gives 4 * 5 % 17 = 3. As 5 and 17 share no
            // factor, 17 hits in a row reach all 17 rows.
            const int row = board.Env->MinValidRow + frame / FramesOfAHit * 5 % 17;
            // One index for the whole row, so its cells count as a single elimination.
            const int index = board.Env->EliminateApi->NextEliminateIndex();
            for (int column = board.Env->MinValidCol; column <= board.Env->MaxValidCol; ++column) {
                board.Env->EliminateApi->EliminateGrid(board.GridAt({row, column}),
                                                       {.Reason = EliminateReason::Row, .EliIndex = index});
            }
        }
        Engine::Clock::Tick();
        board.RunGame(true);
        board.Camera->Render();
        Engine::World::EndFrame();
        ++frame;
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - begin;
        // The frame is already counted here, so the first 900 are left out and the 901st is the
        // first to be measured.
        if (frame > FramesOfALevel) {  // the first level fills the pools
            longest = std::max(longest, time.count());
        }
    }
    pState.counters["longest_ms"] = longest;
}
// Four levels of 900 frames, of which the last three count for the longest frame.
BENCHMARK(FrameWithEveryObstacle)->Unit(benchmark::kMillisecond)->Iterations(3600);

// With views that the last level left in the pools.
static void OpenALevel(benchmark::State& pState) {
    ShownBoard board(false);
    const LevelData level = ShippedLevel("level_001_012");
    for ([[maybe_unused]] auto _ : pState) {
        board.Open(level);
        // Only Open is timed; Close has to run before the next one but is not measured.
        pState.PauseTiming();
        board.Close();
        pState.ResumeTiming();
    }
}
BENCHMARK(OpenALevel)->Unit(benchmark::kMillisecond);

}  // namespace Tolvar::Eliminate
