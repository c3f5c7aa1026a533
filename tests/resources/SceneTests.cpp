/*
 * Loads a small scene in each of three ways and records the progress it publishes. A command that
 * waits for a flag holds the loading back, so the test can see at which mark the bar stops and
 * that it reaches 1 once the flag is set. Clock, assets, world and events are stepped by hand, and
 * the global state is restored at the end.
 */
#include <gmock/gmock.h>

#include "engine/assets/Assets.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/scene/Scene.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
#include "resources/AssetNames.h"
#include "resources/SceneMgr.h"

using namespace ZelFramework::Core;
using Engine::Clock;

namespace {

TEST(SceneMgr, TheBarWaitsAtItsMarks) {
    const auto folder = std::filesystem::temp_directory_path() / "scenes";
    // Sets the test's folder and keeps the former one in a single step; the file below has to be
    // written and the names refreshed after it.
    const auto shipped = std::exchange(Engine::Folders::Get().Data, folder);
    Engine::WriteFile(folder / "scenes/hall.json", R"({"name": "hall", "children": [{"name": "door"}]})");
    assetpack::RefreshAssetNames();
    Clock::StartFixed();
    Clock::SetTargetFrameRate(25);

    const auto events = ZelDriver::GlobalEventSvc = std::make_shared<EventService>();
    events->Init(ZelFramework::HEnum::ContextType::Global);
    struct Bar : std::vector<float> {
        void OnProgress(int, const ZelFramework::Value& pValue, const ZelFramework::Value&) {
            push_back(pValue.As<float>());
        }
    } bar;
    events->Subscribe<&Bar::OnProgress>(ZelFramework::GlobalEvent::Global_SceneLoadProgress, bar);

    SceneMgr scenes;
    bool inOrder = false;
    // The flag is captured by reference, so setting it in the test lets the waiting command go on
    // in the next run.
    const auto command = [&](const std::string&) -> Engine::Task<> { co_await Engine::Until([&] { return inOrder; }); };
    const auto run = [&] {
        // Forty frames at 25 a second are 1.6 seconds, enough for the bar to reach the mark where
        // it has to wait.
        for (int i = 0; i < 40; ++i) {
            Clock::Tick();
            Engine::Assets::Update();
            Engine::World::Update();
            events->OnLateUpdate();
            Engine::World::EndFrame();
        }
    };

    auto load = scenes.LoadScene("hall", SceneLoading::Async, command);
    EXPECT_FALSE(Engine::Scene::Find("door"));
    run();
    EXPECT_TRUE(Engine::Scene::Find("door"));
    EXPECT_FALSE(load.Done());
    // The door is there, but the command is not finished: an asynchronous load waits at 0.69.
    EXPECT_FLOAT_EQ(bar.back(), 0.69f);
    inOrder = true;
    run();
    EXPECT_TRUE(load.Result());
    EXPECT_FLOAT_EQ(bar.back(), 1);
    EXPECT_TRUE(std::ranges::is_sorted(bar));
    EXPECT_TRUE(scenes.UnloadScene("hall"));
    EXPECT_FALSE(scenes.UnloadScene("cellar"));

    bar.clear();
    inOrder = false;
    load = scenes.LoadScene("hall", SceneLoading::Sync, command);
    run();
    // The bar moves by 0.08 in a frame of 0.04 seconds, which is 2 in a second. In this mode it
    // waits at 0.99 instead.
    EXPECT_THAT(std::vector(bar.begin(), bar.begin() + 5),
                testing::Pointwise(testing::FloatEq(), {0.08f, 0.16f, 0.24f, 0.32f, 0.4f}));
    EXPECT_FLOAT_EQ(bar.back(), 0.99f);
    inOrder = true;
    run();
    EXPECT_FLOAT_EQ(bar.back(), 1);

    bar.clear();
    // Even a load that fails has to publish 0 and 1, or a loading screen would stay open. No run
    // follows, so the events are passed on by hand.
    EXPECT_FALSE(scenes.LoadScene("cellar", SceneLoading::Immediately).Complete());
    events->OnLateUpdate();
    EXPECT_THAT(bar, testing::ElementsAre(0, 1));

    ZelDriver::GlobalEventSvc = nullptr;
    Engine::World::Quit();
    Clock::StartReal();
    Engine::Folders::Get().Data = shipped;
}

}  // namespace
