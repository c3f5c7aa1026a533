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

constexpr const char* kEveryObstacle = R"~({"moves": 999, "colors": 4, "goals": ["normal1 9999"],
    "legend": {
        "A": "cabinet10", "B": "dolphin3(0,1)", "C": "sharkcage5", "D": "lightbox8", "E": "jellyfish6(1234,1)",
        "F": "rocket6(4321,1)", "G": "punchstrengthtester6(0,1)", "H": "nest4(1,1)", "I": "parterre5",
        "J": "sunflower4(2,1)", "K": "ice2 mermaid(1,1)", "R": "woodboxred3", "S": "stamp2", "T": "any stampalbum(1,1)",
        "U": "suitcase3", "V": "sushi2(1)", "W": "any tile2", "X": "tortoise", "Y": "walrus4", "Z": "woodbox4",
        "a": "barrelbomb4", "b": "bird", "c": "bottle2", "d": "bunny(0,1)", "e": "camera", "f": "normal1 chain3",
        "g": "any cloud1(1,1)", "h": "any cloud1(2,1)", "i": "coco2", "j": "coin", "k": "crab2(1)", "l": "crab1",
        "m": "divinghelmet", "n": "any ice2", "p": "any jelly4(1)", "q": "jewelry", "r": "magicdove1", "s": "mole3",
        "t": "any newcloud2", "u": "popcorn2", "v": "any exit", "w": "popcornmachine3", "x": "puffer5(1)",
        "y": "any purplegrass2", "z": "sandwich2"},
    "board": ["*************", "AA*CC*DD*FF**", "AA*CC*DD*FF**", "EEE*GGG*HH*II", "EEE*GGG*HH*II", "EEE*JJJJ*BB**",
              "*KK*ZZRR*YY**", "abcdeijmqrsuw", "*************", "*ff*ghg*kl*zU", "SXTT*xx*VVV*S", "*****xx******",
              "nnnpppttt*WWW", "nnnpppttt*WWW", "yyy**********", "*************", "******v******"]})~";

// The same on the largest board with every kind of obstacle but carpets, which go with no moles. A row is hit again and
// again; when all is cleared, the level begins anew.
static void FrameWithEveryObstacle(benchmark::State& pState) {
    constexpr int FramesOfALevel = 900, FramesOfAHit = 10;
    ShownBoard board(false);
    const LevelData level = LevelOf(kEveryObstacle, "every obstacle");
    int frame = 0;
    double longest = 0;
    for ([[maybe_unused]] auto _ : pState) {
        if (frame % FramesOfALevel == 0) {
            pState.PauseTiming();
            if (frame > 0) {
                board.Close();
            }
            board.Open(level);
            pState.ResumeTiming();
        }
        const auto begin = std::chrono::steady_clock::now();
        if (frame % FramesOfAHit == 0) {
            const int row = board.Env->MinValidRow + frame / FramesOfAHit * 5 % 17;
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
        if (frame > FramesOfALevel) {  // the first level fills the pools
            longest = std::max(longest, time.count());
        }
    }
    pState.counters["longest_ms"] = longest;
}
BENCHMARK(FrameWithEveryObstacle)->Unit(benchmark::kMillisecond)->Iterations(3600);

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
