#include "autotest/features/FeatureBatchRecorder.h"
#include "board/rules/EliminateConfigs.h"
#include "config/LevelTables.h"

#include <cstdio>

/// boards2features ASSETS BOARDS OUTPUT: what a model of moves learns from, out of the levels that were replayed into the
/// folder BOARDS.
int main(int pCount, char** pArguments) try {
    if (pCount != 4) {
        std::fputs("boards2features ASSETS BOARDS OUTPUT\n", stderr);
        return 2;
    }
    ZelFramework::Core::SchemeMgr tables(ZelFramework::Core::TableSources(pArguments[1]), false);
    tables.Init();
    const Tolvar::Eliminate::EliminateConfigs configs(tables);
    Tolvar::AutoTestNew::Feature::FeatureBatchRecorder recorder(
        {.LevelStateDataFolder = pArguments[2], .DataSaveFolder = pArguments[3]});
    return recorder.Record(configs) ? 0 : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
