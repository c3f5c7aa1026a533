/*
 * Times a clock tick and one sample of a running profiling session. The set-up is a chain: the
 * data folder and the registrations come first, then the plan is read, the services are activated
 * from it, and the runner is built on both.
 */
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "profiling/Profiling.h"
#include "profiling/core/ProfileRunner.h"

#include <benchmark/benchmark.h>

namespace GamePerformanceProfiling {
namespace {

/// What a session with all modules costs a frame.
void SampleAFrame(benchmark::State& pState) {
    Engine::Folders::Get().Data = "assets";
    // On the real clock, the samples see the time that actually passes between them.
    Engine::Clock::StartReal();
    RegisterProfiling();
    const Engine::DataFile file("\"profiling/default.json\"", "plan");
    const auto plan = file.Root().As<std::shared_ptr<ProfilePlan>>();
    const auto settings = std::make_shared<ProfileFrameworkSettings>();
    settings->autoExportOnStop = false;
    ProfileServiceProvider services;
    services.ActivateFromPlan(*plan);
    ProfileRunner runner(settings, plan, services);
    runner.StartSession();
    for (auto _ : pState) {
        Engine::Clock::Tick();
        runner.Sample();
    }
}
BENCHMARK(SampleAFrame)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace GamePerformanceProfiling
