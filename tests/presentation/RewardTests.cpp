#include "engine/scene/Scene.h"
#include "presentation/rewards/CollectCoinAnim.h"
#include "presentation/rewards/RewardItemViewBase.h"
#include "resources/PoolService.h"
#include "tests/engine/render/Picture.h"

#include <gmock/gmock.h>

using namespace Tolvar;

namespace {

struct Rewards : Engine::PictureTest {
    ZeduvuRadur::PoolService mPools{{}};
    RewardItemViewBase mItem{"template_effectui_coin"};

    static void Step(float pSeconds) {
        for (float time = 0; time < pSeconds - 0.001f; time += Engine::Clock::DeltaTime()) {
            Engine::Clock::Tick();
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    }
};

}  // namespace

TEST_F(Rewards, FlyAlongTheirCurve) {
    int arrived = 0;
    mItem.OnSpawn();
    mItem.PlayFlyAnim({.Duration = 1, .Begin = {0, 0, 0}, .End = {4, 0, 0}, .Ctrl = {2, 4, 0}}, [&] { ++arrived; });
    mItem.OnEngineUpdate(0.5f);
    EXPECT_EQ(mItem.GetPos(), glm::vec3(2, 2, 0));
    mItem.OnEngineUpdate(0.6f);
    mItem.OnEngineUpdate(0.6f);
    EXPECT_EQ(mItem.GetPos(), glm::vec3(4, 0, 0));
    EXPECT_EQ(arrived, 1);
}

TEST_F(Rewards, CancelledFlightsEndAtTheirTarget) {
    std::stop_source cancel;
    auto flight = mItem.PlayFlyAnimAsync({.Duration = 5, .End = {4, 0, 0}}, cancel.get_token());
    Step(0.5f);
    EXPECT_FALSE(flight.Done());
    cancel.request_stop();
    Step(0.1f);
    ASSERT_TRUE(flight.Done());
    EXPECT_TRUE(flight.Result());
    EXPECT_EQ(mItem.GetPos(), glm::vec3(4, 0, 0));
}

TEST_F(Rewards, CoinsArriveOneAfterTheOther) {
    CollectCoinAnim coins(
        {.GenerateCoinCount = 3, .GenerateIntervalTime = 0.5f, .CoinFlyTime = 1, .DelayFlyTime = 0.25f});
    std::string told;
    coins.OnCoinArrived = [&] { told += "coin "; };
    coins.ProcessAnim([&] { told += "end"; });
    Step(1.1f);
    EXPECT_EQ(told, "");
    Step(0.3f);
    EXPECT_EQ(told, "coin ");
    Step(1.2f);
    EXPECT_EQ(told, "coin coin coin end");
}
