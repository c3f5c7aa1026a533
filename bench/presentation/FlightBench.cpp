/*
 * Times the engine's and the reward controller's share of a frame while 200 coins are in flight.
 * The registrations, the resource service and the pools are set up before the flight is created.
 * The frame lambda then runs tick, world update, controller update and end of frame, both for
 * warming up and for measuring.
 */
#include "board/view/ParticleComps.h"
#include "engine/animation/Animator.h"
#include "engine/core/Clock.h"
#include "engine/render/Display.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Graphics.h"
#include "framework/core/ZelDriver.h"
#include "presentation/rewards/RewardAnimController.h"
#include "resources/PoolService.h"
#include "resources/ResService.h"

#include <benchmark/benchmark.h>

using namespace Tolvar::Eliminate;

namespace {

/// The work of a frame in which 200 coins turn and fly with their trails, without drawing it.
void FrameOf200Coins(benchmark::State& pState) {
    Engine::Clock::StartFixed();
    Engine::Display::Open(false);
    Engine::RegisterUi();
    Engine::RegisterAnimation();
    RegisterParticleComps();
    ZelFramework::Core::ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>();
    ZeduvuRadur::PoolService pools({});
    RewardAnimController& flights = RewardAnimController::Instance();
    // Bound by reference, so the edits below change the configuration's own entry, not a copy.
    // They have to precede ProcessAnim.
    RewardFlyAnimConfig& config =
        *RewardAnimsConfig::Get().TryGetRewardFlyAnimCfg(RewardFlyAnimType::LevelRewardGoldInHall);
    config.UseCountModifier = false;
    config.GenerateIntervalTime = 0;
    // Far longer than the benchmark's simulated time, so that coins do not arrive and leave the
    // later frames with less work.
    config.FlyTime = 1e6f;
    const auto frame = [&] {
        Engine::Clock::Tick();
        Engine::World::Update();
        flights.OnEngineUpdate();
        Engine::World::EndFrame();
    };
    flights.CreateRewardFlyAnim(config.AnimType)->ProcessAnim({.Count = 200, .TargetPos = {5, 5, 0}});
    // Keeps the frames in which the coins are made and started out of the timing.
    for (int i = 0; i < 300; ++i) {
        frame();
    }
    for (auto _ : pState) {
        frame();
    }
    flights.DestroyAll();
    Engine::World::Quit();
}
BENCHMARK(FrameOf200Coins)->Unit(benchmark::kMicrosecond);

}  // namespace
