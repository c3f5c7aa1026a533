#include "tests/board/view/ShownBoard.h"

#include "board/model/components/All.h"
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

// With views that the last level left in the pools.
static void OpenALevel(benchmark::State& pState) {
    ShownBoard board(false);
    const LevelData level = ShippedLevel("level_001_012");
    for ([[maybe_unused]] auto _ : pState) {
        board.Open(level);
        pState.PauseTiming();
        board.Close();
        pState.ResumeTiming();
    }
}
BENCHMARK(OpenALevel)->Unit(benchmark::kMillisecond);

}  // namespace Tolvar::Eliminate
