/*
 * Times taking a tree of 20 objects from a pool, changing it and giving it back. The tree's
 * template is written to a temporary folder first.
 */
#include <benchmark/benchmark.h>

#include "engine/core/Files.h"
#include "resources/AssetNames.h"
#include "resources/PoolService.h"

namespace {

void SpawnAndRecycle20Objects(benchmark::State& pState) {
    const auto folder = std::filesystem::temp_directory_path() / "tolvar_bench";
    std::string children;
    for (int i = 0; i < 19; ++i) {
        children += std::string(i ? ", " : "") + R"({"name": "part)" + std::to_string(i) + "\"}";
    }
    Engine::WriteFile(folder / "tree.json", R"({"name": "tree", "children": [)" + children + "]}");
    Engine::Folders::Get().Data = folder;
    // Needed after the folder has changed, so that "tree" can be found by name.
    assetpack::RefreshAssetNames();

    ZeduvuRadur::PoolService pools({});
    for (auto _ : pState) {
        Engine::SceneObject* tree = pools.Spawn("tree");
        // Two children go back altered, so the pool does not get an untouched tree.
        tree->Children()[3]->SetActive(false);
        tree->Children()[7]->SetLocalScale(2);
        pools.Recycle(tree);
    }
}
BENCHMARK(SpawnAndRecycle20Objects);

}  // namespace
