#include "board/model/components/All.h"
#include "board/pipeline/Boards.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/PropApi.h"
#include "tests/board/ShippedLevels.h"

#include <benchmark/benchmark.h>

namespace Tolvar::Eliminate {

// Ten rows of nine, half of them boxes.
static std::unique_ptr<EcsEnv> RunningBoard() {
    auto board = MakeBoard(ShippedSettings(), ShippedConfigs());
    board->BindsViews = true;
    InitLogicData(*board, ShippedLevel("level_001_012"));
    WaitUntilBoardStable(*board);
    return board;
}

static void Copy(benchmark::State& pState) {
    const auto board = RunningBoard();
    for ([[maybe_unused]] auto _ : pState) {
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

// What a machine player does for each move that it considers.
static void PlayOneMove(benchmark::State& pState) {
    const auto board = RunningBoard();
    const std::vector<HintData> moves = board->HintApi->TryFindHints({});
    size_t next = 0;
    int ticks = 0;
    for ([[maybe_unused]] auto _ : pState) {
        const auto copy = CopyBoard(*board);
        const HintData& move = moves[next++ % moves.size()];
        copy->Context.EntityOf<Board>()->Replace<ToLogicInput>(
            {LogicInputType::Swap, move.CurPos, move.CurPos + move.Dir});
        WaitUntilBoardStable(*copy);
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

static void FindFlyTarget(benchmark::State& pState) {
    const auto board = RunningBoard();
    const auto skill = pState.range(0) == 0 ? SkillName::Fly : SkillName::FlyRow;
    Entity& fly = board->Context.CreateEntity();
    fly.Add<FlyCfgData>({&board->Settings->Skill(skill).SkillSeqLst.back()});
    for ([[maybe_unused]] auto _ : pState) {
        benchmark::DoNotOptimize(board->PropApi->FindTarget(fly));
    }
}
BENCHMARK(FindFlyTarget)->Arg(0)->Arg(1);

}  // namespace Tolvar::Eliminate
