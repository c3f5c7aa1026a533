/*
 * Checks that building the level's entrance puts the top bar and the camera at their starts, that
 * frames then carry them to their ends, and that both stand there even when the entrance is cut
 * short. The fixture makes the objects and the config with a fixed clock before each test. Frames
 * drives the update phase by hand, so a test decides how far the slide gets.
 */
#include "level/LevelEnterAnim.h"

#include "engine/core/Clock.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

using namespace Tolvar;
using Engine::SceneObject;

namespace {

struct LevelEnterAnimTest : testing::Test {
    LevelEnterAnimConfig mConfig;
    SceneObject* mView = SceneObject::Create("level");
    SceneObject* mTop = SceneObject::Create("Cav_top", mView);
    SceneObject* mCamera = SceneObject::Create("camera");
    void SetUp() override {
        Engine::Clock::StartFixed();
        mTop->AddRect();
        mCamera->SetPosition({4, 5, -10});
        mConfig.TopUI = {.BeginPos = {0, 400}, .EndPos = {0, -20}, .DelayEnterTime = 0.1f, .EnterTime = 0.2f};
        mConfig.Camera = {.BeginPos = {-14, 3}, .EnterTime = 0.1f};
    }
    void TearDown() override { Engine::World::Quit(); }
    static void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            Engine::Clock::Tick();
            Engine::Frame::Run(Engine::Phase::Update);
        }
    }
};

}  // namespace

TEST_F(LevelEnterAnimTest, PartsSlideToTheirPlaces) {
    LevelEnterAnim anim(mConfig, mView, mCamera);  // without the other bars
    EXPECT_EQ(mTop->Rect()->AnchoredPosition(), glm::vec2(0, 400));
    // The camera's start is relative: x is 4 - 14 = -10, while the 3 in BeginPos leaves y at 5.
    EXPECT_EQ(mCamera->Position(), glm::vec3(-10, 5, -10));
    Engine::Task<> play = anim.Play();
    Frames(4);
    EXPECT_EQ(mTop->Rect()->AnchoredPosition(), glm::vec2(0, 400));
    Frames(8);
    EXPECT_FALSE(play.Done());
    EXPECT_EQ(mCamera->Position(), glm::vec3(4, 5, -10));
    Frames(20);
    EXPECT_TRUE(play.Done());
    EXPECT_EQ(mTop->Rect()->AnchoredPosition(), glm::vec2(0, -20));
}

TEST_F(LevelEnterAnimTest, EndedEarlyItLeavesThemThere) {
    {
        LevelEnterAnim anim(mConfig, mView, mCamera);
        Engine::Task<> play = anim.Play();
        Frames(3);
    }
    // The task is destroyed before the animation, and these frames show that nothing moves either
    // part afterwards.
    Frames(3);
    EXPECT_EQ(mTop->Rect()->AnchoredPosition(), glm::vec2(0, -20));
    EXPECT_EQ(mCamera->Position(), glm::vec3(4, 5, -10));
}
