/*
 * Times two expensive searches of the rules on boards drawn for them: the shuffle of a board
 * without moves, and the choice of a target for a flying piece. Draw turns a few row patterns into
 * a level text, parses it with the shipped cell table and starts a board from it. The benchmarks
 * then call the same search on that one board again and again.
 */
#include "board/model/components/Props.h"
#include "board/pipeline/Boards.h"
#include "board/pipeline/LevelFile.h"
#include "board/pipeline/LevelText.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/PropApi.h"
#include "framework/util/RuntimeUtil.h"
#include "tools/ShippedTables.h"

#include <benchmark/benchmark.h>

namespace Tolvar::Eliminate {
namespace {

/// The largest board, from rows that repeat. "." is a hole, "#" a box, other signs are colours.
std::unique_ptr<EcsEnv> Draw(std::initializer_list<const char*> pRows) {
    std::string rows;
    for (int row = 0; row < EliminateConst::MAX_ROW; ++row) {
        // Patterns repeat down the board: of four, row 5 takes the one at index 1. Longer ones are
        // cut at MAX_COL below; shorter ones stay short.
        const std::string pattern = pRows.begin()[static_cast<size_t>(row) % pRows.size()];
        rows += (row == 0 ? "\"" : ", \"") + pattern.substr(0, EliminateConst::MAX_COL) + "\"";
    }
    // Loaded by the first call and kept for later boards.
    static const auto sTables = SchemeTables().Load();
    const auto file = ParseLevelText(
        R"({"moves": 99, "colors": 5, "goals": ["woodbox1 99"], "legend": {"1": "normal1", "2": "normal2",
            "3": "normal3", "4": "normal4", "5": "normal5", "#": "woodbox2"}, "board": [)" +
            rows + "]}",
        "bench", *sTables->GetScheme<ZelFramework::Scheme::CellScheme>(ZelFramework::HEnum::SchemeType::Cell));
    auto env = MakeBoard(ShippedSettings(), ShippedConfigs());
    InitLogicData(*env, ReadLevel(ZelFramework::Utility::RuntimeUtil::SerializePB(file, true), *ShippedConfigs()));
    return env;
}

/// Corners of three pieces, which never match: all shuffles are tried, and all swaps in each of them.
void ShuffleDeadBoard(benchmark::State& pState) {
    const auto env = Draw({"11.32.11.32.1", "1.23.21.23.21", ".....", "............."});
    for ([[maybe_unused]] auto _ : pState) {
        // A result would mean that the search ended early with a playable board, and the time
        // would no longer be that of the full search.
        if (env->HintApi->TryGetShuffleDatas(99)) {
            pState.SkipWithError("a board that should be dead has a move");
        }
    }
}
BENCHMARK(ShuffleDeadBoard)->Unit(benchmark::kMillisecond);

void FindFlyTarget(benchmark::State& pState, SkillName pSkill) {
    const auto env = Draw({"12345#1234512", "3451#34512345", "5#12345123451"});
    env->LogicUpdate();
    Entity& fly = env->Context.CreateEntity();
    // Holds the address of the skill's last sequence entry, not a copy, so the settings must
    // outlive this entity.
    fly.Add<FlyCfgData>({&env->Settings->Skill(pSkill).SkillSeqLst.back()});
    for ([[maybe_unused]] auto _ : pState) {
        benchmark::DoNotOptimize(env->PropApi->FindTarget(fly));
    }
}
BENCHMARK_CAPTURE(FindFlyTarget, Alone, SkillName::Fly)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(FindFlyTarget, WithBomb, SkillName::FlyBomb)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Tolvar::Eliminate
