/*
 * Tests how rewards are reckoned and how they fly to their counters. Time is moved by hand, frame
 * by frame, so that the tests can look at positions, texts and callbacks at chosen moments. Step
 * moves the clock and the world, and Fly also updates the controller that runs the counted
 * flights. The remaining tests need no time and check plain arithmetic and the reading of a table.
 */
#include "board/view/ParticleComps.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Graphics.h"
#include "framework/core/ZelDriver.h"
#include "presentation/level_success/LevelSuccessConfig.h"
#include "presentation/level_success/OtherForms.h"
#include "presentation/rewards/CollectCoinAnim.h"
#include "presentation/rewards/ConfigurableFlyController.h"
#include "presentation/rewards/LevelRewards.h"
#include "presentation/rewards/RewardAnimController.h"
#include "presentation/rewards/RewardMultiplierConfig.h"
#include "resources/PoolService.h"
#include "resources/ResService.h"
#include "tests/engine/render/Picture.h"
#include "tools/ShippedTables.h"
#include "ui/widgets/CustomScaleAnimComp.h"

#include <gmock/gmock.h>

using namespace Tolvar;
using namespace Tolvar::Eliminate;

namespace {

/// The service must be there before the first view.
struct WithAssets {
    WithAssets() { ZelFramework::Core::ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>(); }
};
// WithAssets stands first among the bases because bases are built in order and before the members,
// so mItem finds the service.
struct Rewards : WithAssets, Engine::PictureTest {
    ZeduvuRadur::PoolService mPools{{}};
    RewardItemViewBase mItem{"template_effectui_coin"};

    static void Step(float pSeconds) {
        // The small allowance keeps rounding in the summed frame times from adding one frame too
        // many.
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
    // Halfway along a quadratic curve the control point weighs one half and each end a quarter: x
    // is 0.5 * 2 + 0.25 * 4 = 2 and y is 0.5 * 4 = 2.
    EXPECT_EQ(mItem.GetPos(), glm::vec3(2, 2, 0));
    mItem.OnEngineUpdate(0.6f);
    // The flight was over at 1.1 seconds. This further update must neither move the item nor
    // report its arrival again.
    mItem.OnEngineUpdate(0.6f);
    EXPECT_EQ(mItem.GetPos(), glm::vec3(4, 0, 0));
    EXPECT_EQ(arrived, 1);
}

TEST_F(Rewards, CancelledFlightsEndAtTheirTarget) {
    std::stop_source cancel;
    auto flight = mItem.PlayFlyAnimAsync({.Duration = 5, .End = {4, 0, 0}}, cancel.get_token());
    Step(0.5f);
    EXPECT_FALSE(flight.Done());
    // Cancelling does not leave the item where it is at a tenth of its way: the flight finishes
    // early at its end point and still gives true.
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
    // Each coin waits 0.25 and flies for 1 second, and they start 0.5 apart, so they arrive at
    // 1.25, 1.75 and 2.25. The looks at 1.1, 1.4 and 2.6 seconds fall between these moments.
    Step(1.1f);
    EXPECT_EQ(told, "");
    Step(0.3f);
    EXPECT_EQ(told, "coin ");
    Step(1.2f);
    EXPECT_EQ(told, "coin coin coin end");
}

namespace {

/// A counter to which four things fly for 10, two for 28, and one each for what is less.
struct CountedRewards : Rewards {
    RewardAnimController& mFlights = RewardAnimController::Instance();
    Engine::SceneObject* mNode = Engine::SceneObject::Create("counter");
    Engine::Label* mText = &mNode->Add<Engine::Label>();
    RewardFlyAnimConfig mUsual;
    // Gives the shared entry itself and not a copy, so writing to it changes the settings for the
    // whole program. That is why the constructor saves it in mUsual first.
    static RewardFlyAnimConfig& Config() {
        return *RewardAnimsConfig::Get().TryGetRewardFlyAnimCfg(RewardFlyAnimType::TestFlyReward);
    }

    CountedRewards() : mUsual(Config()) {
        Engine::RegisterUi();
        RegisterParticleComps();
        Config() = {.AnimType = RewardFlyAnimType::TestFlyReward,
                    .SpriteAddress = "sprite_item_gold",
                    .UseCountModifier = true,
                    .CountModifiers = {{10, 10, 4}, {28, 28, 2}},
                    .GenerateIntervalTime = 0.5f,
                    .FlyTime = 1,
                    .UseTextAnim = false};
        mNode->Add<CustomScaleAnimComp>();
    }
    ~CountedRewards() override {
        // Ends the flights a test left over before the settings they were started with are put
        // back.
        mFlights.DestroyAll();
        Config() = mUsual;
    }

    std::shared_ptr<RewardFlyAnim> Earn(int pFrom, int pTo, RewardCollectListeners pListeners = {}) {
        return mFlights.PlayRewardCollectAnim(
            {RewardFlyAnimType::TestFlyReward, pFrom, pTo, mText, {}, mNode, {3, 0, 0}}, pListeners);
    }
    void Fly(float pSeconds) {
        constexpr float Frame = 1 / 60.0f;
        for (float time = 0; time < pSeconds - 0.001f; time += Frame) {
            Step(Frame);
            // Step does not update the controller, so without this call the counted flights would
            // stand still.
            mFlights.OnEngineUpdate();
        }
    }
    std::string Shown(float pSeconds) {
        Fly(pSeconds);
        return mText->Text();
    }
};

}  // namespace

TEST_F(CountedRewards, CountUpWithEachThingThatArrives) {
    Earn(100, 110);
    // Four things carry 10, so each adds 2.5. They arrive at 1, 1.5, 2 and 2.5 seconds: 100 is
    // shown at 0.8, 102.5 as 102 at 1.2, and 105 at 1.7.
    EXPECT_EQ(Shown(0.8f), "100");
    EXPECT_EQ(Shown(0.4f), "102") << "half numbers become even ones";
    EXPECT_EQ(Shown(0.5f), "105");

    // The next reward comes before the first one is there: both end together on the sum.
    Earn(110, 133);
    // The counter goes on from the 105 it shows and does not jump to 110. From there to 133 it is
    // 28, the amount in the second entry of CountModifiers.
    EXPECT_EQ(Shown(0.1f), "105");
    EXPECT_EQ(Shown(20), "133");
    EXPECT_EQ(mFlights.Count(), 0u);

    // What was spent meanwhile does not come back.
    Earn(50, 60);
    // No flight is left, so the counter starts from the 50 given here and not from the 133 it
    // showed.
    EXPECT_EQ(Shown(0.1f), "50");
    EXPECT_EQ(Shown(10), "60");
}

TEST_F(CountedRewards, TellTheirEndOnceHoweverTheyEnd) {
    std::string told;
    const RewardCollectListeners listeners = {.ItemArrived = [&](const glm::vec3&) { told += "item "; },
                                              .GetEndCount = [&] { return told += "count ", 999; },
                                              .End = [&] { told += "end"; }};
    Earn(0, 1, listeners);
    // The count asked for at the end wins over the 1 that Earn was given.
    EXPECT_EQ(Shown(5), "999");
    EXPECT_EQ(told, "item count end");

    told.clear();
    const auto flight = Earn(0, 1, listeners);
    Fly(0.2f);
    mFlights.Destroy(*flight);
    // Destroying a flight on its way asks for the count and tells the end at once, but no item
    // arrives. The text keeps its 0, and later frames tell nothing more.
    EXPECT_EQ(told, "count end");
    EXPECT_EQ(Shown(5), "0");
    EXPECT_EQ(told, "count end");
}

TEST_F(CountedRewards, GoOnWhenTheirCounterHasGone) {
    bool hasEnded = false;
    Earn(0, 10, {.End = [&] { hasEnded = true; }});
    Fly(0.6f);
    // Takes the label away while a thing is in the air. The flight must not touch it any more, yet
    // it still has to tell its end.
    mNode->DestroyNow();
    Fly(10);
    EXPECT_TRUE(hasEnded);
}

TEST(MovesInCoins, AreWorthMoreOneByOneUpToALimit) {
    const LevelSuccess::StepWorth worth = {.StepOne = 10, .StepMultiple = 0.25f, .MaxStep = 3};
    EXPECT_EQ(worth.Of(1), 10);
    // 10 * 1.25 is 12.5, cut to 12. From the third step on the worth stays at 15, so four steps
    // bring 10 + 12 + 15 + 15 = 52.
    EXPECT_EQ(worth.Of(2), 12);
    EXPECT_EQ(worth.Of(3), 15);
    EXPECT_EQ(worth.Of(9), 15);
    EXPECT_EQ(worth.OfAll(4), 52);
    // Above the limit of 20 the views are shared in proportion: 30 of 40 gives 15. A share above
    // nought keeps at least one view, as with 1 of 100, and below the limit the numbers stay as
    // they are.
    EXPECT_EQ(LevelSuccess::ShareCoinViews(30, 10, 20), std::pair(15, 5));
    EXPECT_EQ(LevelSuccess::ShareCoinViews(1, 99, 20), std::pair(1, 19));
    EXPECT_EQ(LevelSuccess::ShareCoinViews(0, 50, 20), std::pair(0, 20));
    EXPECT_EQ(LevelSuccess::ShareCoinViews(3, 4, 20), std::pair(3, 4));
}

/// What a level brings: its coins, then the items of its row, each with what makes it more.
TEST(LevelReward, CountsWithItsMultipliers) {
    const auto count = [](int pCount, std::vector<LevelReward::Multiplier> pMultipliers) {
        return LevelReward{.Count = pCount, .Multipliers = std::move(pMultipliers)}.FinalCount();
    };
    EXPECT_EQ(count(7, {}), 7);
    EXPECT_EQ(count(7, {{0, 1}}), 7);
    // Multipliers of type 0 are added up before they are applied, 7 * (2 + 3) = 35, and not
    // multiplied with each other. Type 1 then adds its value, 35 + 10 = 45, and the unknown type 9
    // changes nothing.
    EXPECT_EQ(count(7, {{0, 2}, {0, 3}}), 35);
    EXPECT_EQ(count(7, {{0, 2}, {0, 3}, {1, 10}}), 45);
    EXPECT_EQ(count(7, {{9, 3}}), 7);
}

TEST_F(Rewards, FlyAlongCurvesOfTheirSettings) {
    Engine::SceneObject* moved = Engine::SceneObject::Create("moved");
    Engine::SceneObject* target = Engine::SceneObject::Create("target");
    auto& fly = Engine::SceneObject::Create("flight")->Add<ConfigurableFlyController>();
    int completed = 0;
    TransformFlyConfig config = {.Delay = 0.5f, .Duration = 1, .FollowTarget = true};
    moved->SetLocalScale(2);
    ASSERT_TRUE(fly.PlayWithConfig(moved, {1, 0, 0}, target, config, [&] { ++completed; }));
    Step(0.4f);
    EXPECT_EQ(moved->Position(), glm::vec3(1, 0, 0));
    // Moved while the flight still waits out its delay. With FollowTarget it ends at the new
    // place, after 0.5 + 1 seconds.
    target->SetPosition({5, 4, 0});
    Step(1.3f);
    EXPECT_EQ(moved->Position(), glm::vec3(5, 4, 0));
    EXPECT_EQ(completed, 1);

    config = {.Duration = 0, .ScaleCurve = Engine::Curve::Constant(0.5f)};
    EXPECT_TRUE(fly.PlayWithConfig(moved, {1, 0, 0}, target, config, [&] { ++completed; }));
    EXPECT_EQ(completed, 2) << "at once";
    // The curve's value multiplies the scale the object had before: 0.5 * 2 = 1.
    EXPECT_EQ(moved->LocalScale(), glm::vec3(1));
}

TEST(RewardMultiplierConfig, ReadsWhatItCan) {
    SchemeTables tables;
    tables["RewardMultiplier"] = R"({"RewardMultiplierList": [
        {"Id": 1, "Multipliers": "5;0;2|7;1;100|5;1;9"}, {"Id": 1, "Multipliers": "8;0;3"},
        {"Id": 2, "Multipliers": "0"}, {"Id": 3, "Multipliers": "5;0"}]})";
    const RewardMultiplierConfig config(*tables.Load());
    // An entry holds a key, a type and a value. Key 5 comes twice in this row, and the first one
    // counts, so the value is 2 and not 9.
    EXPECT_EQ(config.TryGet(1, 5)->Value, 2);
    EXPECT_EQ(config.TryGet(1, 7)->Type, 1);
    // Key 8 stands only in the second row with Id 1, which is passed over. Entries with fewer than
    // three parts are left out, and an unknown Id gives null as well.
    EXPECT_EQ(config.TryGet(1, 8), nullptr);
    EXPECT_EQ(config.TryGet(2, 5), nullptr);
    EXPECT_EQ(config.TryGet(3, 5), nullptr);
    EXPECT_EQ(config.TryGet(4, 5), nullptr);
}
