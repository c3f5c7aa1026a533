/*
 * Steps a fixed clock by hand and checks what clips, animators and tweens have done to a small
 * object tree at exact times. The fixture owns the tree, and Wait turns a time span into one frame
 * of the world. Callbacks write words into mTold, so a test can compare which of them ran and in
 * what order. Nothing sleeps, so the expected values follow from key times and the sum of the
 * waits.
 */
#include "engine/animation/Animator.h"
#include "engine/animation/Skeleton.h"
#include "engine/animation/Tween.h"
#include "engine/core/Clock.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"

#include <gmock/gmock.h>

using namespace Engine;
using testing::ElementsAre;

namespace {

struct AnimationTest : testing::Test {
    SceneObject& mObject = *SceneObject::Create("object");
    SceneObject& mBody = *SceneObject::Create("body", &mObject);
    std::vector<std::string> mTold;

    AnimationTest() {
        Clock::StartFixed();
        // A set-up pose other than zero tells clips that add to it from clips that overwrite it:
        // "slide" at full weight gives x = 1 + 4.
        mBody.SetLocalPosition({1, 0, 0});
    }
    ~AnimationTest() override {
        Tweens::KillAll();
        mObject.DestroyNow();
        World::EndFrame();
    }

    // Runs a single frame however long the time is: Wait(10) is one step of ten seconds, and
    // whatever falls inside it has to be caught up with in one update.
    void Wait(double pSeconds) {
        Clock::Tick(pSeconds);
        World::Update();
        World::EndFrame();
    }
    std::function<void()> Tell(std::string pWhat) {
        return [this, pWhat] { mTold.push_back(pWhat); };
    }
    static std::shared_ptr<ClipSet> Clips() {
        return ClipSet::Read(R"({"clips": {
            "hop": {"length": 1, "nodes": {"body": {"y": [[0, 0], [0.5, 2], [1, 0]], "scale": [[0, 2]]}},
                    "events": [[0.5, "top"], [1, "end"]]},
            "slide": {"length": 2, "nodes": {"body": {"x": [[0, 4]]}}}}})",
                             "test");
    }
};

}  // namespace

TEST_F(AnimationTest, SkeletonMovesNodesFromTheirSetUpPose) {
    auto& skeleton = mObject.Add<Skeleton>();
    skeleton.Clips = Clips();
    skeleton.Events.Add([this](const Clip::Event& pEvent) { mTold.push_back(pEvent.Name); });
    EXPECT_FALSE(skeleton.Play("missing"));
    EXPECT_TRUE(skeleton.Play("hop", {.OnComplete = Tell("completed")}));
    EXPECT_EQ(mBody.LocalScale().x, 2);
    Wait(0.5);
    EXPECT_EQ(mBody.LocalPosition(), glm::vec3(1, 2, 0));
    Wait(0.1);
    EXPECT_THAT(mTold, ElementsAre("top"));

    // Half of the mix is over after 0.5 s. x is halfway from 1 to 5, so 3; "slide" has no scale,
    // so that goes back from 2 towards the set-up 1 and is at 1.5.
    skeleton.Play("slide", {.Mix = 1});
    Wait(0.5);
    EXPECT_FLOAT_EQ(mBody.LocalPosition().x, 3);
    EXPECT_FLOAT_EQ(mBody.LocalScale().x, 1.5f);
    Wait(10);
    EXPECT_THAT(mTold, ElementsAre("top"));  // what was replaced completes nothing
    skeleton.ClearTracks();
    skeleton.ResetPose();
    EXPECT_EQ(mBody.LocalPosition(), glm::vec3(1, 0, 0));
}

TEST_F(AnimationTest, RectanglesStayAtTheirEdgeWhenThereIsMoreRoom) {
    RectTransform& room = mObject.AddRect();
    RectTransform& sign = mBody.AddRect();
    sign.SetAnchors({0.5f, 1}, {0.5f, 1});
    sign.SetAnchoredPosition({0, -10});
    auto& skeleton = mObject.Add<Skeleton>();
    skeleton.Clips = Clips();
    skeleton.Play("hop");
    // The room grows after the clip has begun. The clip's 2 goes on top of the anchored -10, and
    // the upper edge lies at 200 / 2 = 100, so the local y is 100 - 8 = 92. A local position
    // remembered from Play would be wrong here.
    room.SetSize({100, 200});
    Wait(0.5);
    EXPECT_EQ(sign.AnchoredPosition(), glm::vec2(0, -8));
    EXPECT_EQ(mBody.LocalPosition().y, 92);
}

TEST_F(AnimationTest, SkeletonTellsEachLoopAndMayGoMeanwhile) {
    auto& skeleton = mObject.Add<Skeleton>();
    skeleton.Clips = Clips();
    int loops = 0;
    skeleton.Play("hop", {.Loop = true, .OnComplete = [&] { loops += 1; }});
    Wait(2.25);
    EXPECT_EQ(loops, 2);
    EXPECT_FLOAT_EQ(skeleton.Current().Time, 0.25f);
    skeleton.Play("hop", {.Loop = true, .Speed = 1e30f});
    Wait(1);  // which has an end
    // The callback removes the skeleton in the middle of that skeleton's own update.
    skeleton.Play("hop", {.OnComplete = [&] { mObject.Remove(skeleton); }});
    Wait(1);
    EXPECT_EQ(mObject.Get<Skeleton>(), nullptr);
}

TEST_F(AnimationTest, OnlyClipsThatSwitchANodeDecideWhetherItIsOn) {
    SceneObject& lamp = *SceneObject::Create("lamp", &mObject);
    auto& skeleton = mObject.Add<Skeleton>();
    skeleton.Clips = ClipSet::Read(R"({"clips": {
        "swing": {"length": 1, "nodes": {"lamp": {"angle": [[0, 0], [1, 90]]}}},
        "flash": {"length": 1, "nodes": {"lamp": {"active": [[0, 1], [0.4, 1], [0.5, 0]]}}}}})",
                                   "test");
    skeleton.Play("swing");
    // Switched off after "swing" began: what comes back at the end is the state the flash found,
    // not the one the skeleton started with.
    lamp.SetActive(false);
    Wait(0.1);
    EXPECT_FALSE(lamp.ActiveSelf());
    skeleton.Play("flash");
    EXPECT_TRUE(lamp.ActiveSelf());
    lamp.SetActive(false);
    Wait(0.1);
    EXPECT_TRUE(lamp.ActiveSelf());
    skeleton.Play("swing", {.ResetPose = true});
    EXPECT_FALSE(lamp.ActiveSelf());  // as it was before the flash
}

TEST_F(AnimationTest, WhatACallbackThrowsHoldsNobodyUp) {
    const auto fail = [] { throw std::runtime_error("on purpose"); };
    auto& skeleton = mObject.Add<Skeleton>();
    skeleton.Clips = Clips();
    skeleton.Play("hop", {.OnComplete = fail});
    SceneObject& other = *SceneObject::Create("other", &mObject);
    SceneObject::Create("body", &other);
    other.Add<Skeleton>().Clips = skeleton.Clips;
    other.Get<Skeleton>()->Play("hop", {.OnComplete = Tell("clip")});
    Tweens::DelayedCall(0.5f, fail).OnUpdate(fail).OnComplete(Tell("tween"));
    Sequence().AppendCallback(fail).AppendInterval(0.5f).AppendCallback(Tell("sequence"));
    // Tween and sequence are due at 0.5 s, the clips at 1 s. Two waits put them in different
    // frames, so their order does not depend on what the world updates first.
    Wait(0.9);
    Wait(0.2);
    EXPECT_THAT(mTold, ElementsAre("tween", "sequence", "clip"));
}

TEST_F(AnimationTest, AnimatorFollowsItsTransitions) {
    auto states = std::make_shared<AnimatorStates>();
    states->Clips = Clips();
    states->Start = "Rest";
    states->States = {{"Rest", {"slide", true, 1}}, {"Hop", {"hop", false, 2}}};
    states->Transitions.resize(2);
    states->Transitions[0].From = "Rest";
    states->Transitions[0].To = "Hop";
    states->Transitions[0].Trigger = "Go";
    states->Transitions[1].From = "Hop";
    states->Transitions[1].To = "Rest";
    states->Transitions[1].AtEnd = true;
    auto& animator = mObject.Add<Animator>();
    animator.Entered.Add([this](const std::string& pState) { mTold.push_back(pState); });
    animator.States = states;
    animator.Rebind();
    Wait(3);
    EXPECT_FLOAT_EQ(animator.NormalizedTime(), 1.5f);
    animator.SetTrigger("Go");
    // Hop runs at speed 2, so 0.25 s bring its clip to the top at 0.5. The next wait reaches the
    // end, and one more gives the AtEnd transition a frame to act.
    Wait(0.25);
    EXPECT_FLOAT_EQ(mBody.LocalPosition().y, 2);
    Wait(0.25);
    Wait(0.25);
    EXPECT_THAT(mTold, ElementsAre("Rest", "Hop", "Rest"));
}

TEST_F(AnimationTest, TweensRunInSequences) {
    Sequence sequence;
    sequence
        .Append(Tweens::MoveLocal(mBody, {1, 4, 0}, 1).SetEase(Ease::Linear).OnComplete([&] {
            // Runs at 1 s, while the sequence is playing, and makes it longer. The new callback
            // lands behind the interval, at 2 s, and still ahead of "done".
            Tell("moved")();
            sequence.AppendCallback(Tell("appended"));
        }))
        .Join(Tweens::DelayedCall(0.5f, Tell("joined")))
        .AppendInterval(1)
        .OnComplete(Tell("done"));
    Wait(0.25);
    EXPECT_EQ(mBody.LocalPosition().y, 1);
    Wait(0.5);
    Wait(0.3);
    EXPECT_THAT(mTold, ElementsAre("joined", "moved"));
    Wait(1);
    EXPECT_THAT(mTold, ElementsAre("joined", "moved", "appended", "done"));
}

TEST_F(AnimationTest, TweensEndWithTheirTarget) {
    SceneObject* coin = SceneObject::Create("coin");
    Tween move = Tweens::Move(*coin, {9, 0, 0}, 1).SetLoops(-1, true).OnComplete(Tell("never"));
    Tweens::Scale(mBody, glm::vec3(3), 1).OnComplete(Tell("killed"));
    Wait(0.5);
    coin->DestroyNow();
    // With true the tween jumps from halfway to its end value and completes.
    Tweens::Kill(mBody, true);
    Wait(0.5);
    EXPECT_FALSE(move.Active());
    EXPECT_EQ(mBody.LocalScale().x, 3);
    EXPECT_THAT(mTold, ElementsAre("killed"));
}

TEST(EaseTest, EveryEaseGoesFromZeroToOne) {
    // Relies on InOutBounce being the last enumerator; one added behind it would go unchecked.
    for (int i = 0; i <= static_cast<int>(Ease::InOutBounce); ++i) {
        EXPECT_NEAR(Evaluate(static_cast<Ease>(i), 0), 0, 1e-3) << i;
        EXPECT_NEAR(Evaluate(static_cast<Ease>(i), 1), 1, 1e-3) << i;
    }
    EXPECT_FLOAT_EQ(Evaluate(Ease::OutQuad, 0.5f), 0.75f);
    EXPECT_GT(Evaluate(Ease::OutBack, 0.8f), 1);
    EXPECT_NEAR(Evaluate(Ease::OutBounce, 0.5f), 0.765625f, 1e-5);
}
