/*
 * Plays a level by its own hints and measures the board's logic updates, with the saving of
 * difficulty data off or on. The board publishes through its game object into two event services,
 * and the difficulty systems are built on the same two. Each iteration makes all of these anew, so
 * no board state carries over.
 */
#include "difficulty/DDASystems.h"

#include "board/pipeline/Boards.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "tools/ShippedLevels.h"

#include <benchmark/benchmark.h>

namespace Tolvar::DynamicDifficultyAdjustment {

using namespace Eliminate;

// Sends each event on at once, to the global service or the board's own, by the flag that the
// board passes.
struct BoardGame : LiveGame {
    ZelFramework::Core::EventService Board, Global;
    BoardGame() {
        Board.Init(ZelFramework::HEnum::ContextType::Test);
        Global.Init(ZelFramework::HEnum::ContextType::Test);
    }
    void OnPublish(int pEventId, const ZelFramework::Value& pParam1, const ZelFramework::Value& pParam2, bool,
                   bool pIsGlobal) override {
        (pIsGlobal ? Global : Board).PublishImmediately(pEventId, pParam1, pParam2);
    }
};

// A level of many moves, one a second, followed by nobody or by the recorder with its predictions.
static void PlayLevel(benchmark::State& pState) {
    constexpr int Moves = 60, TicksOfMove = 30;
    LevelData level = ShippedLevel("level_001_012");
    // 600 steps for 60 moves, so that the level has plenty left at the end.
    level.TotalStep = 10 * Moves;
    DDAConfig config;
    config.IsSaveData = pState.range(0) != 0;
    std::chrono::steady_clock::duration total{};
    for ([[maybe_unused]] auto _ : pState) {
        BoardGame game;
        DDAGame nobody;
        ZelFramework::Core::TimerService timers;
        const auto board = MakeBoard(ShippedSettings(), ShippedConfigs(), &game);
        board->AllowHint = board->IsEnableEvent = board->IsEnableRecordEliData = true;
        // Built before the level is set up, so that it is already there for events published
        // during set-up.
        DDASystems difficulty(*board, game.Board, game.Global, timers, config, nobody, 1);
        InitLogicData(*board, level);
        board->LogicApi->SetLevelState(LevelState::Before);
        for (int tick = 0; tick < Moves * TicksOfMove; ++tick) {
            // Hints are searched for at ticks 0, 30, 60 and so on; the ticks between get an empty
            // list and only update the board.
            const auto moves =
                tick % TicksOfMove == 0 ? board->HintApi->TryFindHints({.SingleProps = true}) : std::vector<HintData>();
            if (!moves.empty()) {
                // The tick varies the choice but keeps it repeatable: at tick 30 with 7 hints, 30
                // % 7 takes the one at index 2.
                const HintData& move = moves[static_cast<size_t>(tick) % moves.size()];
                board->InputApi->ProcessOperation(move.CurPos, move.Dir);
            }
            // Only the update is added to the total. Set-up, hint search and input still count in
            // the library's own time column, so the counter is the figure to compare.
            const auto begin = std::chrono::steady_clock::now();
            board->LogicUpdate();
            total += std::chrono::steady_clock::now() - begin;
        }
    }
    // An iteration has 60 * 30 = 1,800 ticks; if their updates take 0.09 s in all, this gives
    // 20,000.
    pState.counters["ticks/s"] =
        static_cast<double>(pState.iterations()) * Moves * TicksOfMove / std::chrono::duration<double>(total).count();
}
BENCHMARK(PlayLevel)->ArgName("recorder")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace Tolvar::DynamicDifficultyAdjustment
