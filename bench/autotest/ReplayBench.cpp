#include "tests/autotest/RecordedGame.h"

#include <benchmark/benchmark.h>

namespace Tolvar::AutoTestNew {

/// A hundred records of thirty moves, one a second, with the boards before all of them.
static void Replay(benchmark::State& pState) {
    struct Game : RecordedGame<RunningGame> {
        std::vector<std::string> Record() {
            std::vector<std::string> keys;
            for (int game = 0; game < 100; ++game) {
                keys.push_back(Play(game % 10 + 1, game, 30));
            }
            return keys;
        }
        using RecordedGame::Show;
    } game;
    const std::vector<std::string> keys = game.Record();
    for ([[maybe_unused]] auto _ : pState) {
        for (const std::string& key : keys) {
            benchmark::DoNotOptimize(game.Show(key, 150, false));
        }
    }
}
BENCHMARK(Replay)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace Tolvar::AutoTestNew
