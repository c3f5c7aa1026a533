/*
 * Tests both animation controllers by stepping the world in quarter seconds and comparing values
 * after a known number of frames. AnimationTest builds a panel from a template text; playing an
 * animation by name changes the panel or its child, and callbacks made by Telling note in mTold
 * what was completed or interrupted. The order in mTold is part of what is checked. The last test
 * gives two objects one shared configuration and expects them to keep separate times and targets.
 */
#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "ui/anim/AdvanceQsAnimController.h"
#include "ui/anim/QsAnimItemController.h"
#include "ui/widgets/CustomScaleAnimComp.h"

#include <gmock/gmock.h>

#include <cmath>

using Engine::SceneObject;
using testing::ElementsAre;
using testing::IsEmpty;

namespace Tolvar {
namespace {

/// A panel with three animations, stepped in frames of a quarter of a second.
class AnimationTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        Engine::RegisterUi();
        // Has to be done before a fixture exists, because mPanel is parsed from a template with
        // this component while the members are initialised.
        Engine::RegisterComponent<QsAnimItemController>("QsAnimItemController");
    }
    AnimationTest() { Engine::Clock::StartFixed(); }
    ~AnimationTest() override { Engine::World::Quit(); }

    // Returns a copy and destroys the parsed original, so the tests also depend on Copy carrying
    // over all the settings.
    static SceneObject* Make(const std::string& pTemplate) {
        SceneObject* made = Engine::Templates::Parse(pTemplate, "test");
        SceneObject* copy = Engine::Templates::Copy(*made);
        made->DestroyNow();
        return copy;
    }
    static void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            // A quarter has an exact binary form, so sums of frames are exact and many values can
            // be compared with EXPECT_EQ.
            Engine::Clock::Tick(0.25);
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    }
    AnimController::Callback Telling(const std::string& pName) {
        // "show+" means played to its end, "show-" interrupted.
        return [this, pName](bool pComplete) { mTold.push_back(pName + (pComplete ? "+" : "-")); };
    }

    // "show" and one round of "pulse" take a second. The curve from [0, 0, 1] to [1, 1, 1] is a
    // straight line, so a quarter of the time gives a quarter of the change.
    SceneObject* mPanel = Make(R"({"name": "panel", "rect": {"size": [100, 50]}, "CanvasGroup": {},
        "QsAnimItemController": {"animList": [
            {"animName": "show", "effects": [
                {"type": "CanvasGroup", "curve": [[0, 0, 1], [1, 1, 1]]},
                {"type": "Scale", "endScale": 2, "xScaleCurve": [[0, 0.5]], "resetType": "ResetOnStop"}]},
            {"animName": "pulse", "isLoop": true, "effects": [
                {"type": "RectSize", "rectSizeCtrlType": "TargetEndSize", "endSize": [200, 50],
                 "widthSizeCurve": [[0, 0, 1], [1, 1, 1]], "resetType": "ResetOnCompleteOrStop"}]},
            {"animName": "turn", "effects": [
                {"type": "Rotation", "isSelf": false, "otherNode": "wheel", "rotationCtrlType": "Shake",
                 "shakeRotation": [0, 0, 40], "z": [[0, 0, 1], [1, 1, 1]]},
                {"type": "TextText", "isSelf": false, "otherNode": "wheel", "animMode": "Fixed",
                 "fixedTextSetting": {"texts": ["a", "b", "c"], "interval": 0.5}},
                {"type": "Color", "isSelf": false, "otherNode": "wheel", "colorCtrlType": "Fade"}]}]},
        "children": [{"name": "wheel", "rect": {}, "angles": [0, 0, 10], "Label": {"text": "a"}}]})");
    // Must stay below mPanel, since members are initialised in the order of their declaration.
    QsAnimItemController& mAnims = *mPanel->Get<QsAnimItemController>();
    std::vector<std::string> mTold;
};

TEST_F(AnimationTest, PlaysFromTheNextFrameToItsEnd) {
    const auto& group = *mPanel->Get<Engine::CanvasGroup>();
    mAnims.Play("show", [&](bool pComplete) {
        Telling("show")(pComplete);
        // The callback comes while the animation still counts as playing; it no longer does after
        // the frame.
        EXPECT_TRUE(mAnims.IsPlaying());
    });
    // The starting values are set before anything is drawn, so the panel is never seen in its old
    // state.
    Engine::World::BeforeDraw();  // of the same frame
    EXPECT_EQ(group.Alpha, 0);
    EXPECT_EQ(mPanel->LocalScale(), glm::vec3(0));
    Frames(1);
    EXPECT_EQ(group.Alpha, 0.25f);
    EXPECT_EQ(mPanel->LocalScale(), glm::vec3(0.5f, 1, 1));
    Frames(2);
    EXPECT_THAT(mTold, IsEmpty());
    Frames(1);
    EXPECT_THAT(mTold, ElementsAre("show+"));
    EXPECT_EQ(group.Alpha, 1);
    EXPECT_EQ(mPanel->LocalScale(), glm::vec3(2));
    EXPECT_FALSE(mAnims.IsPlaying());
}

TEST_F(AnimationTest, WhatInterruptsOneIsToldFirst) {
    // A name that isn't there is passed over without calling back.
    mAnims.Play("missing", Telling("missing"));
    mAnims.Play("pulse", Telling("pulse"));
    Frames(5);
    // Five frames are one whole round and a quarter: 100 + (200 - 100) × 0.25 = 125.
    EXPECT_EQ(mPanel->Rect()->SizeDelta().x, 125);
    mAnims.Play("show", Telling("show"));
    // Interrupting "pulse" resets the width at once, and its "-" is told before anything of
    // "show".
    EXPECT_EQ(mPanel->Rect()->SizeDelta().x, 100);
    mPanel->SetActive(false);  // does not stop it
    Frames(4);
    EXPECT_THAT(mTold, ElementsAre("pulse+", "pulse-", "show+"));
}

TEST_F(AnimationTest, CallbacksMayPlayAndStop) {
    mAnims.Play("pulse", [&](bool pComplete) {
        Telling("pulse")(pComplete);
        // Stopping from within its own callback ends the loop without a further "pulse-".
        mAnims.Stop();
    });
    Frames(6);
    EXPECT_THAT(mTold, ElementsAre("pulse+"));
    EXPECT_FALSE(mAnims.IsPlaying());
    // The function refers to itself, so it must live as long as it may be called. Here the call
    // for "show-" asks for "show" once more.
    std::function<void(bool)> again = [&](bool pComplete) {
        Telling("show")(pComplete);
        mAnims.Play("show", again);
    };
    mTold.clear();
    mAnims.Play("show", again);
    Frames(5);
    EXPECT_THAT(mTold, ElementsAre("show+"));
    mAnims.Play("turn", Telling("turn"));  // wins over what the interrupted one would play
    Frames(4);
    EXPECT_THAT(mTold, ElementsAre("show+", "show-", "turn+"));
}

TEST_F(AnimationTest, ChangesOtherObjects) {
    const auto& wheel = *mPanel->Find("wheel");
    mAnims.Play("turn");
    Frames(2);
    // Half a second gives half the shake on top of the wheel's own angle: 10 + 40 × 0.5 = 30. The
    // text changes after the same half second.
    EXPECT_NEAR(wheel.LocalAngles().z, 30, 1e-3);
    EXPECT_EQ(wheel.Get<Engine::Label>()->Text(), "b");
    EXPECT_EQ(wheel.Get<Engine::Label>()->Color.a, 0.5f);
}

TEST_F(AnimationTest, TheLastOneOutlivesItsObject) {
    SceneObject* lamp = SceneObject::Create("lamp");
    SceneObject* leaver =
        Make(R"({"name": "leaver", "QsAnimItemController": {"playAnimOnDestroyName": "off", "animList": [
        {"animName": "off", "effects": [{"type": "GoActive", "isSelf": false, "otherNode": "", "curve": [[0, 1], [1, 0]]},
                                        {"type": "Scale", "endScale": 3}]}]}})");
    // Destroying the object sets off "off", which then runs without its owner. The lamp has
    // nothing to do with it and must stay active.
    leaver->DestroyNow();
    Frames(5);
    EXPECT_TRUE(lamp->ActiveSelf());
}

TEST_F(AnimationTest, WhatTurnsStillDoesAfterWeeks) {
    mPanel->Add<Rotate>();
    // Nearly 35 days. At 100 degrees a second that makes 3e8, where neighbouring floats lie 32
    // apart, so a turn of 25 would be lost in a sum that is never wrapped.
    Engine::Clock::Tick(3e6);
    Engine::World::Update();
    const float before = mPanel->Angles().y;
    Frames(1);
    // The remainder brings the difference into -180 to 180, so passing 360 does no harm.
    EXPECT_NEAR(std::remainder(mPanel->Angles().y - before, 360), 25, 0.01f);
}

TEST_F(AnimationTest, SharedAnimationsHaveTheirOwnTimesAndObjects) {
    // One of the nodes names an object that doesn't exist, which must not disturb the other. The
    // card's parent has a slash in its own name and is found all the same.
    auto deal = AdvanceAnimConfig::Read(R"({"animName": "deal", "animDuration": 2, "nodes": [
        {"targetRelativePath": "a/b/card", "effects": [
            {"type": "CanvasGroup", "curves": [{"curve": [[0.25, 0, 2], [0.75, 1, 2]]}]},
            {"type": "GoMove", "moveCtrlType": "TargetStartPositionNode", "moveDistance": [4, 0], "x": true}]},
        {"targetRelativePath": "missing", "effects": [{"type": "Scale"}]}]})",
                                        "deal");
    struct Table {
        SceneObject* Object = Make(R"({"name": "table", "position": [1, 0], "children": [
            {"name": "a/b", "children": [{"name": "card", "position": [7, 0], "CanvasGroup": {}}]}]})");
        AdvanceQsAnimController& Anims = Object->Add<AdvanceQsAnimController>();
        SceneObject& Card = *Object->FindDeep("card");
    } first, second;
    // Both controllers hold the same configuration; the null entry before it is skipped.
    first.Anims.animConfigs = second.Anims.animConfigs = {nullptr, deal};
    EXPECT_THAT(first.Anims.GetAnimNames(), ElementsAre("deal"));

    first.Anims.Play("deal", Telling("first"));
    // This controller does call back for an unknown name, with false, and leaves "deal" running.
    first.Anims.Play("missing", Telling("missing"));
    EXPECT_EQ(first.Card.Get<Engine::CanvasGroup>()->Alpha, 0);
    Frames(4);
    second.Anims.Play("deal");
    Frames(1);
    EXPECT_FLOAT_EQ(first.Anims.GetPlayProgress(), 0.625f);
    // 1.25 of 2 seconds are 0.625, the second one's 0.25 are 0.125. The card moves from the
    // table's place at 1, not from its own, and so stands at 3.5.
    EXPECT_FLOAT_EQ(first.Card.Position().x, 1 + 4 * 0.625f);
    EXPECT_FLOAT_EQ(second.Card.Position().x, 1 + 4 * 0.125f);
    // The curve's first point lies at 0.25 with the value 0, so nothing shows yet.
    EXPECT_EQ(second.Card.Get<Engine::CanvasGroup>()->Alpha, 0);

    first.Anims.Pause();
    Frames(3);
    EXPECT_FALSE(first.Anims.IsPlaying());
    // A paused animation doesn't count as playing but keeps its name and progress. The 0.75
    // seconds left are just the three frames after Resume.
    EXPECT_EQ(first.Anims.PlayingName(), "deal");
    EXPECT_FLOAT_EQ(first.Anims.GetPlayProgress(), 0.625f);
    first.Anims.Resume();
    Frames(3);
    EXPECT_THAT(mTold, ElementsAre("missing-", "first+"));
}

}  // namespace
}  // namespace Tolvar
