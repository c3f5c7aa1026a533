/*
 * Runs pinball, coin pusher and cleanup components with small hand-made settings and compares what
 * they report with worked values. Tests that need a scene use SceneTest, which fixes the clock
 * first and quits the world afterwards; in between they create an object, add the component and
 * move time on step by step. The mask tests need no scene: they stroke a mask laid over a texture
 * and read back its counts, its progress and its saved text.
 */
#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "minigames/cleanup/CleanupSceneView.h"
#include "minigames/coinpusher/PusherSync.h"
#include "minigames/pinball/PinBallGameManager.h"
#include "minigames/pinball/PinBallShakeController.h"

#include <gtest/gtest.h>

using namespace Tolvar::MiniGames;
using PinBall::PinBallGameManager;
using ZelFramework::Value;

namespace {

/// As a script's table.
template <class... Args>
Value List(Args... pArgs) {
    // The vector sits behind a shared pointer, which is itself a Value, so lists can be nested as
    // rules within rules.
    return std::make_shared<std::vector<Value>>(std::vector<Value>{Value(pArgs)...});
}

struct SceneTest : testing::Test {
    SceneTest() { Engine::Clock::StartFixed(); }
    ~SceneTest() override { Engine::World::Quit(); }
};

}  // namespace

TEST(ScriptNumbers, AreReadLeniently) {
    // Fractions are cut towards zero, so -2.9 gives -2. Text may have blanks and one sign around a
    // whole number; "12.5" is refused as a whole and gives 0, not 12.
    const std::pair<Value, int> cases[] = {{Value(), 0}, {7, 7},      {2.9, 2},      {-2.9, -2}, {" +12 ", 12},
                                           {"+-5", 0},   {"12.5", 0}, {"twelve", 0}, {true, 0}};
    for (const auto& [value, number] : cases) {
        EXPECT_EQ(ToInt(value), number);
    }
}

TEST(MarbleColors, OnlyWhatLooksWrongIsCalibrated) {
    const PinBall::PinBallColorCalibrationProfile profile;
    // Grey and pure blue come back as they were; red and orange are moved.
    const std::pair<glm::vec3, glm::vec3> cases[] = {{{0.5f, 0.5f, 0.5f}, {0.5f, 0.5f, 0.5f}},
                                                     {{0, 0, 1}, {0, 0, 1}},
                                                     {{1, 0, 0}, {0.936f, 0.142f, 0.101f}},
                                                     {{1, 0.5f, 0}, {0.999f, 0.5f, 0.004f}}};
    for (const auto& [color, shown] : cases) {
        const glm::vec4 result = PinBall::PinBallDisplayColorService::Calibrate(glm::vec4(color, 0.3f), &profile);
        // The tolerance is for the three channels together, while alpha has to pass through
        // exactly.
        EXPECT_LT(glm::distance(glm::vec3(result), shown), 0.002f) << color.r << " " << color.g;
        EXPECT_EQ(result.a, 0.3f);
    }
}

TEST_F(SceneTest, LuckyShotsFollowTheBlocksThatAreLeft) {
    auto& game = Engine::SceneObject::Create("game")->Add<PinBallGameManager>();
    // Each inner list is begin, end and percent. 20 to 10 is dropped, and 0 to 10 comes out first
    // although it was given second. The bonus asks for more than 10 tokens, so with exactly 10
    // spent the chance stays at 95 percent.
    game.SetStageLuckyShotRules(List(List(List(30, 40, 5), List(0, 10, 95), List(20, 10, 50)), List(10, 5, 20), 10));
    auto rules = game.GetStageLuckyShotRules();
    ASSERT_EQ(rules.size(), 2u) << "one ends before it begins";
    EXPECT_EQ(rules[0].name, "区间 0-10");
    EXPECT_FLOAT_EQ(rules[0].chance, 0.95f);
    // With 11 spent the bonus of 20 applies; it would lift 95 percent past the whole, so the
    // chance stops at 1.
    game.SetStageLuckyShotRules(List(List(List(0, 10, 95)), List(10, 5, 20), 11));
    EXPECT_FLOAT_EQ(game.GetStageLuckyShotRules()[0].chance, 1) << "more tokens spent than 10, at most 5 blocks left";

    // A count of marbles below one is raised to 1; the 2 tokens are kept as given.
    game.SetStagePerShotConfig(-3, 2);
    EXPECT_EQ(game.GetStageMarblesPerShot(), 1);
    EXPECT_EQ(game.GetStageTokensPerShot(), 2);
    // Text in place of a list switches the tendency rule off instead of throwing.
    game.SetStageDynamicDeflectionRules(List(8, 12, 35), "nothing");
    EXPECT_EQ(game.DynamicDeviateRule().triggerBallCostThreshold, 8);
    EXPECT_EQ(game.DynamicDeviateRule().normalDeflectDeg, 12);
    EXPECT_FALSE(game.DynamicTendencyRule().enable);
}

TEST_F(SceneTest, HitsShakeThePictureTheNearerTheMore) {
    Engine::SceneObject* target = Engine::SceneObject::Create("target");
    auto& shake = Engine::SceneObject::Create("shake")->Add<PinBall::PinBallShakeController>();
    shake.shakeTarget = target;
    shake.decayPerFrame = 1;
    // How far the picture gets within a while, at most.
    const auto reach = [&] {
        float farthest = 0;
        // Two seconds in steps of 0.01. The picture swings both ways, hence the absolute value,
        // and a step may miss the peak a little, hence the tolerances below.
        for (int i = 0; i < 200; ++i) {
            Engine::Clock::Tick(0.01);
            Engine::World::Update();
            farthest = std::max(farthest, std::abs(shake.Offset().x));
        }
        shake.PrepareForCameraAdjustment();
        return farthest;
    };
    // Half of the radius away leaves half of the strength: 0.6 * (1 - 3 / 6) = 0.3. The height of
    // 7 does not count, or the hit would lie outside the radius of 6. The 0.1 that follows is
    // neither added nor put in its place.
    shake.TriggerShakeAt({3, 7, 0}, 0.6f, 6);
    shake.TriggerShake(0.1f);
    EXPECT_NEAR(reach(), 0.3f, 0.02f) << "the weaker one changes nothing";
    // A plain shake of 2 is held at 0.35.
    shake.TriggerShake(2);
    EXPECT_NEAR(reach(), 0.35f, 0.02f);
    // Neither a negative strength nor a hit 7 away with a radius of 6 moves anything. The exact 0
    // also needs the earlier shakes to be over.
    shake.TriggerShake(-1);
    shake.TriggerShakeAt({7, 0, 0}, 0.6f, 6);
    EXPECT_EQ(reach(), 0);
    // A radius of 0 right at the hit must still give a finite shake.
    shake.TriggerShakeAt({0, 0, 0}, 2, 0, 1, 1, 0);
    EXPECT_NEAR(reach(), 1, 0.05f);
}

TEST_F(SceneTest, ThePusherDoesWhatWaitsAndThenGoesOnAsUsual) {
    using namespace Tolvar::CoinPusher;
    Engine::SceneObject* root = Engine::SceneObject::Create("world");
    auto& world = root->Add<Engine::PhysicsWorld>();
    // The world moves only by the Step calls in run, so the seconds below are exact.
    world.Manual = true;
    Engine::SceneObject* object = Engine::SceneObject::Create("pusher", root);
    // Kept inactive until the body and both moves are there, so that the pusher never becomes
    // active with an empty list.
    object->SetActive(false);
    object->Add<Engine::Body>().SetKinematic(true);
    auto& pusher = object->Add<PusherSync>();
    for (const float end : {1.0f, 3.0f}) {
        PusherMotionCurve move;
        move.EndPos = {0, 0, end};
        move.Duration = 2;
        pusher.MovePosList.push_back(move);
    }
    object->SetActive(true);
    const auto run = [&](float pSeconds) {
        for (int i = 0; i < static_cast<int>(pSeconds * 100); ++i) {
            // The pusher sets its target before the world steps, so the body follows within the
            // same step.
            pusher.SyncPusher(0.01f);
            world.Step(0.01f);
        }
        return object->Position().z;
    };
    EXPECT_NEAR(run(1), 1, 0.1f);
    // The timer starts over after these 4 seconds: it reads 3 after three seconds and 1 after
    // five.
    EXPECT_EQ(pusher.GetCurrentMoveFullDuration(), 4);
    run(2);
    EXPECT_NEAR(pusher.GetRTimer(), 3, 0.02f);
    run(2);
    EXPECT_NEAR(pusher.GetRTimer(), 1, 0.02f);
    EXPECT_THROW(pusher.AddMoveIndexToQueue(5), std::out_of_range);
    // Five seconds in, the first move is half done. One second ends it and another brings the
    // second move to its far point, z = 3; two more reach the middle of the first one again.
    pusher.AddMoveIndexToQueue(1);
    EXPECT_NEAR(run(2), 3, 0.1f) << "half of the next move";
    EXPECT_NEAR(run(2), 1, 0.1f) << "the first one again";
    pusher.pause = true;
    EXPECT_NEAR(run(1), 1, 0.1f);
}

TEST(CleanMask, IsTheSameAfterASavedGame) {
    using Tolvar::CleanupMiniGame::CleanMask;
    const auto area = Engine::Texture::Create(CleanMask::Size, CleanMask::Size);
    area->Write(std::vector<uint8_t>(4 * CleanMask::Size * CleanMask::Size, 255));
    CleanMask mask(area.get());
    for (int x = 0; x < CleanMask::Size; x += 5) {
        // Four strokes at each place, since one does not clean the edge of a circle fully.
        for (int stroke = 0; stroke < 4; ++stroke) {
            mask.DrawCleanCircle(x, x * x / CleanMask::Size, 12);
        }
    }
    CleanMask next(area.get());
    // The saved text is coarser than the mask, so the progress may differ slightly. Saving again
    // must give the same text, or a game would drift with each load.
    next.SetCleanSpots(mask.GetCleanSpots());
    EXPECT_GT(mask.Progress(), 0.1f);
    EXPECT_NEAR(next.Progress(), mask.Progress(), 0.02f);
    EXPECT_EQ(next.GetCleanSpots(), mask.GetCleanSpots()) << "nor does it change the next time";

    CleanMask other(area.get());
    other.SetCleanSpots("");
    // Text that holds no spots must neither throw nor clean anything.
    other.SetCleanSpots(std::string(256, 'x'));
    EXPECT_EQ(other.Progress(), 0);
}

TEST(CleanMask, SpotsCountOnceAndOnlyWhereTheyAreWanted) {
    using Tolvar::CleanupMiniGame::CleanMask;
    const auto area = Engine::Texture::Create(CleanMask::Size, CleanMask::Size);
    std::vector<uint8_t> pixels(4 * CleanMask::Size * CleanMask::Size, 0);
    // Rows start at the bottom, so the first half of the bytes is the lower half of the picture.
    std::fill(pixels.begin(), pixels.begin() + static_cast<ptrdiff_t>(pixels.size() / 2),
              uint8_t{255});  // the lower half
    area->Write(pixels);
    CleanMask mask(area.get());
    EXPECT_EQ(mask.DrawCleanCircle(64, 120, 5), 0) << "above it";
    // Most of this circle lies beyond the corner, which must not reach outside the mask.
    const int first = mask.DrawCleanCircle(0, 0, 20);
    EXPECT_GT(first, 0);
    EXPECT_GT(mask.DrawCleanCircle(0, 0, 20), 0) << "the edge needs more than one stroke";
    for (int i = 0; i < 40; ++i) {
        mask.DrawCleanCircle(64, 20, 127);
    }
    // Progress is measured against the wanted half alone, so it gets to exactly 1 with the upper
    // half left out.
    EXPECT_EQ(mask.Progress(), 1);
    mask.Blacken();
    EXPECT_EQ(mask.Progress(), 0);
    // The same count as the very first stroke shows that Blacken leaves no half-cleaned edge
    // behind.
    EXPECT_EQ(mask.DrawCleanCircle(0, 0, 20), first);
}
