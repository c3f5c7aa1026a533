/*
 * Measures event tracking at three points: reporting an event that stays local, reporting the one
 * that completes a batch, and opening a database that is already full. Each benchmark works in a
 * fresh save folder. The sending one talks to a local peer and moves the clock by hand between
 * batches.
 */
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "telemetry/tracker/WexoTracking.h"
#include "tools/peers/Peers.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace KELV_SDK {
namespace {

// Points the engine at an empty folder and deletes it at the end. Declared first in each
// benchmark, it is destroyed last, after whatever still uses the files.
struct Saves {
    Saves() {
        std::filesystem::remove_all(Folder);
        Engine::Folders::Get().Persistent = Folder;
    }
    ~Saves() { std::filesystem::remove_all(Folder); }
    // Set by its initialiser before the constructor's body runs, so the body can already use it.
    const std::filesystem::path Folder = std::filesystem::temp_directory_path() / "tracker_bench";
};

/// What one costs the frame that reports it; the server is away.
void ReportEvent(benchmark::State& pState) {
    const Saves saves;
    Engine::Clock::StartReal();
    WexoTracking::Init("");
    for (auto _ : pState) {
        WexoTracking::ReportEvent("level_end", R"({"level": 12, "won": true, "moves": 17, "goals": [1, 2, 3]})");
    }
    Engine::World::Quit();
    Engine::World::EndFrame();
}
BENCHMARK(ReportEvent)->Iterations(4000)->Unit(benchmark::kMicrosecond);

/// What the event costs with which a batch of 30 goes to the server.
void ReportEventThatSends(benchmark::State& pState) {
    const Saves saves;
    Engine::Peers peers;
    Engine::Clock::StartFixed();
    WexoTracking::Init(peers.ReportUrl());
    // Two simulated seconds in 20 frames, which give the previous batch time to go out before the
    // next is filled.
    const auto run = [] {
        for (int frame = 0; frame < 20; ++frame) {
            Engine::Clock::Tick(0.1);
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    };
    const auto report = [] {
        WexoTracking::ReportEvent("level_end", R"({"level": 12, "won": true, "moves": 17, "goals": [1, 2, 3]})");
    };
    for (auto _ : pState) {
        pState.PauseTiming();
        run();
        // Stops one short of a batch: at a size of 30 it fills up to 29, and the timed report is
        // the 30th. Events already waiting count, too.
        while (WexoTrackingCache::Instance()->GetTotalSessionDicCount() < WexoTracking::GetReportBatchCount() - 1) {
            report();
        }
        pState.ResumeTiming();
        report();
    }
    Engine::World::Quit();
    Engine::World::EndFrame();
}
BENCHMARK(ReportEventThatSends)->Iterations(100)->Unit(benchmark::kMicrosecond);

/// At the start, with as many events as are kept.
void OpenTheDatabase(benchmark::State& pState) {
    const Saves saves;
    {
        // The inner block destroys this store before the loop opens another of the same name.
        SQLiteManager store("store");
        for (int i = 0; i < 5000; ++i) {
            SQLiteEventData event;
            // A different id for each event, "0" to "4999".
            event.uuid = std::to_string(i);
            event.event_name = "level_end";
            event.public_properties = std::string(300, 'x');
            event.event_properties = R"({"level":12,"won":true,"moves":17,"goals":[1,2,3]})";
            store.EnqueueInsert(std::move(event));
        }
    }
    for (auto _ : pState) {
        // Lives for one round, so opening, both reads and closing are all timed.
        SQLiteManager store("store");
        benchmark::DoNotOptimize(store.GetSimpleData());
        benchmark::DoNotOptimize(store.GetAllData(SessionType::default_session));
    }
}
BENCHMARK(OpenTheDatabase)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace KELV_SDK
