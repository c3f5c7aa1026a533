/*
 * Steps a fixed clock by hand and checks what skeletons and animators have done after a known
 * number of frames. The tests hang a component on the fixture's object, give it the shared clips,
 * run frames and compare the outcome. Callbacks write words into one list, and reading that list
 * empties it, so an expectation sees just what was told since the reading before.
 */
#include "engine/core/Clock.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "ui/anim/AnimatorExtension.h"

#include <gmock/gmock.h>

using Engine::SceneObject;
using testing::ElementsAre;
using testing::IsEmpty;

namespace Tolvar {
namespace {

// The expected moments are reckoned from these lengths: 30 frames for a wave at normal speed, 20
// for a nod.
constexpr const char* Clips = R"({
    "clips": {
        "wave": {"length": 3, "nodes": {"": {"angle": [[0, 0], [3, 90]]}}},
        "nod": {"length": 2, "nodes": {"": {"x": [[0, 0], [2, 1]]}}}
    }
})";

/// Somebody who waves and nods, in frames of a tenth of a second.
class AnimatorTest : public testing::Test {
protected:
    AnimatorTest() { Engine::Clock::StartFixed(); }
    // Shuts the world down in the body, while mTold still exists; members go only after it, so a
    // callback run by the shutdown would still find its list.
    ~AnimatorTest() override { Engine::World::Quit(); }
    static void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            Engine::Clock::Tick(0.1);
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    }
    std::function<void()> Telling(const std::string& pWhat) {
        return [this, pWhat] { mTold.push_back(pWhat); };
    }
    std::vector<std::string> Told() { return std::exchange(mTold, {}); }

    SceneObject* mObject = SceneObject::Create("friend");
    std::shared_ptr<Engine::ClipSet> mClips = Engine::ClipSet::Read(Clips, "clips");
    std::vector<std::string> mTold;
};

TEST_F(AnimatorTest, SlotsOfSkeletonsAreFoundByNameAndShowOtherPictures) {
    auto& skeleton = mObject->Add<Engine::Skeleton>();
    skeleton.Clips = mClips;
    const auto addGlove = [&](const char* pArm) -> auto& {
        return SceneObject::Create("hand", SceneObject::Create(pArm, mObject))->Add<Engine::SpriteRenderer>();
    };
    auto &left = addGlove("left"), &right = addGlove("right");
    const auto red = std::make_shared<Engine::Sprite>();
    // Keyed by the path below the skeleton, so only the left hand has a red picture of its own;
    // the right one gets it later because SetAttachments goes by the bare name.
    mClips->Skins["red"] = {{"left/hand", red}};
    SceneObject* hand = SkeletalUtil::GetSlot(skeleton, "hand");
    ASSERT_EQ(hand, &left.Owner());
    SkeletalUtil::SetAttachment(*hand, SkeletalUtil::GetAttachment(skeleton, "hand", "red"));
    EXPECT_EQ(left.Sprite, red);
    EXPECT_EQ(right.Sprite, nullptr);
    skeleton.Play("wave");
    Frames(2);
    EXPECT_EQ(left.Sprite, red);
    SkeletalUtil::SetAttachments(skeleton, "hand", "hand", "red");
    EXPECT_EQ(right.Sprite, red);
    // An attachment that the skin does not hold clears the slots: both pictures become null rather
    // than staying red.
    SkeletalUtil::SetAttachments(skeleton, "hand", "foot", "red");
    EXPECT_EQ(left.Sprite, nullptr);
    EXPECT_EQ(right.Sprite, nullptr);
}

TEST_F(AnimatorTest, SkeletonsAreWaitedFor) {
    auto& skeleton = mObject->Add<Engine::Skeleton>();
    skeleton.Clips = mClips;
    // A length of 3 at speed 2 takes 1.5 s, or 15 frames: not done after 14, done after 16. False
    // means that it ran to its end; the cancelled nod below gives true.
    Engine::Task<bool> wave = SkeletalUtil::PlayAnimAsync(&skeleton, "wave", 2);
    Frames(14);
    EXPECT_FALSE(wave.Done());
    Frames(2);
    EXPECT_FALSE(wave.Result());

    std::stop_source cancel;
    Engine::Task<bool> nod = SkeletalUtil::PlayAnimAsync(&skeleton, "nod", 1, true, cancel.get_token());
    Frames(3);
    EXPECT_NEAR(SkeletalUtil::GetCurrentAnimElapsedTime(skeleton), 0.3f, 1e-4f);
    cancel.request_stop();
    Frames(1);
    EXPECT_TRUE(nod.Result());
    EXPECT_EQ(skeleton.Current().Clip, nullptr);
    EXPECT_THROW(SkeletalUtil::PlayAnimAsync(&skeleton, "jump").Result(), std::invalid_argument);
}

TEST_F(AnimatorTest, StatesTellTheirEnds) {
    auto& animator = mObject->Add<Engine::Animator>();
    animator.States = std::make_shared<Engine::AnimatorStates>();
    animator.States->Clips = mClips;
    animator.States->States = {{"Wave", {.Clip = "wave"}}, {"Nod", {.Clip = "nod", .Loop = true}}};
    animator.States->Transitions = {{.To = "Nod", .Trigger = "Nod"}};
    EXPECT_EQ(AnimatorExtension::GetAnimationLength(animator, "Nod"), 2);
    std::vector<std::string> entered;
    animator.Entered.Add([&](const std::string& pState) { entered.push_back(pState); });
    AnimatorExtension::SetEnterExitCallback(animator, "Wave", Telling("replaced"), {});
    AnimatorExtension::SetEnterExitCallback(animator, "Wave", Telling("in"), Telling("out"));

    // The 0.5 comes off the 3 s of the wave, so the end is due after about 2.5 s: not yet after 23
    // frames, told by frame 27.
    AnimatorExtension::PlayWithCallback(&animator, "Wave", Telling("over"), 0.5f);
    Frames(23);
    EXPECT_THAT(Told(), ElementsAre("in"));
    Frames(4);
    EXPECT_THAT(Told(), ElementsAre("over"));

    // Nod loops, so one pass of 2 s counts as its end: still missing after 15 frames, there after
    // 23. Leaving Wave is what tells "out".
    AnimatorExtension::WaitForTriggerStateEndWithCallback(&animator, "Nod", Telling("nodded"));
    Frames(15);
    EXPECT_THAT(Told(), ElementsAre("out"));
    Frames(8);
    EXPECT_THAT(Told(), ElementsAre("nodded"));
    EXPECT_THAT(entered, ElementsAre("Wave", "Nod")) << "others go on listening";

    mObject->SetActive(false);
    EXPECT_EQ(AnimatorExtension::PlayWithCallback(&animator, "Wave", Telling("at once")), 0);
    EXPECT_THAT(Told(), ElementsAre("at once"));
    // On an inactive object both calls return 0, but the plain play still tells its callback while
    // the cross-fade drops it.
    EXPECT_EQ(AnimatorExtension::PlayCrossFadeInFixedTimeWithCallback(&animator, "Wave", 1, Telling("never")), 0);
    EXPECT_THAT(Told(), IsEmpty());
}

}  // namespace
}  // namespace Tolvar
