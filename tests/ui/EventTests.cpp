/*
 * Feeds presses, moves and releases into a small canvas and checks which callbacks answer and in
 * what order. Squares get an event owner and perhaps a helper that holds back, passes on or limits
 * the clicks; a frame then moves the clock, the input and the world on, in that order. Callbacks
 * append words to one list, which is emptied when it is read. The last two tests use the same list
 * for sounds bound to an object's life and for texts that change over time.
 */
#include "engine/core/Device.h"
#include "engine/input/Input.h"
#include "tests/engine/render/Picture.h"
#include "ui/Feedback.h"
#include "ui/events/NonModelClickCheckHandler.h"
#include "ui/text/TextExtension.h"
#include "ui/widgets/GuideMasker.h"
#include "ui/widgets/LifeComponents.h"

#include <gmock/gmock.h>

using Engine::InputFeed;
using Engine::PointerEvent;
using Engine::SceneObject;
using testing::ElementsAre;
using testing::IsEmpty;

namespace Tolvar {
namespace {

/// A canvas of 100 by 100 pixels, in frames of a twentieth of a second.
struct EventTest : Engine::PictureTest {
    SceneObject* mRoot = SceneObject::Create("canvas");
    std::vector<std::string> mTold;

    EventTest() {
        mRoot->Add<Engine::Canvas>().ReferenceSize = {100, 100};
        mRoot->Add<Engine::EventSystem>();
        Frame();
    }
    static void Frame(int pCount = 1) {
        for (int i = 0; i < pCount; ++i) {
            Engine::Clock::Tick(0.05);
            InputFeed::Update();
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    }
    // Press and release get a frame each, since the feed is updated once per frame; a tap thus
    // lasts 0.1 s.
    static void Tap(glm::vec2 pPlace) {
        InputFeed::Press(pPlace);
        Frame();
        InputFeed::Release();
        Frame();
    }
    SceneObject& Square(const char* pName, glm::vec2 pPlace, float pSize) {
        SceneObject& object = *SceneObject::Create(pName, mRoot);
        object.AddRect().SetSizeDelta(glm::vec2(pSize));
        // Places are counted from the canvas's corner but anchored positions from its middle: {70,
        // 70} becomes {20, 20}.
        object.Rect()->SetAnchoredPosition(pPlace - 50.0f);
        object.Add<Engine::Picture>();
        return object;
    }
    UIEventOwner::Callback Telling(const std::string& pWhat) {
        return [this, pWhat](SceneObject&, PointerEvent&) { mTold.push_back(pWhat); };
    }
    std::vector<std::string> Told() { return std::exchange(mTold, {}); }
};

}  // namespace

TEST_F(EventTest, ClicksRestForAMoment) {
    auto& owner = Square("button", {50, 50}, 40).Add<UIEventOwner>();
    owner.On(UIEventOwner::Click) = Telling("click");
    owner.On(UIEventOwner::DoubleClick) = Telling("double");
    Frame(10);
    // The two releases lie 2 frames or 0.1 s apart, so the second tap makes the double click but
    // no click of its own. After ten idle frames a tap is a single click again.
    Tap({50, 50});
    Tap({50, 50});  // too soon
    EXPECT_THAT(Told(), ElementsAre("click", "double"));
    Frame(10);
    Tap({50, 50});
    EXPECT_THAT(Told(), ElementsAre("click"));
    Frame(4);
    owner.On(UIEventOwner::Click) = nullptr;
    owner.On(UIEventOwner::DoubleClick) = nullptr;
    Tap({50, 50});
    EXPECT_THAT(Told(), IsEmpty());
}

TEST_F(EventTest, AGuideTakesOverTheClicks) {
    SceneObject& button = Square("button", {50, 50}, 40);
    button.Add<UIEventOwner>().On(UIEventOwner::Click) = Telling("click");
    auto& guide = button.Add<GuideSystemPointerClickHandler>();
    // With the handler present and nothing queued, the owner's click is held back; a queued
    // callback lets it through and runs after it.
    Tap({50, 50});
    EXPECT_THAT(Told(), IsEmpty());
    Frame(4);
    guide.AddClickCallBack2Queue([this] { mTold.push_back("guide"); });
    Tap({50, 50});
    EXPECT_THAT(Told(), ElementsAre("click", "guide"));
    button.Remove(guide);
    Frame(4);
    Tap({50, 50});
    EXPECT_THAT(Told(), ElementsAre("click"));
}

TEST_F(EventTest, APanelLetsWhatLiesBelowItAnswer) {
    SceneObject& below = Square("below", {50, 50}, 60);
    below.Add<UIEventOwner>().On(UIEventOwner::PointerDown) = Telling("below");
    SceneObject& panel = Square("panel", {50, 50}, 40);
    panel.Add<UIEventOwner>().On(UIEventOwner::PointerDown) = Telling("panel");
    panel.Get<UIEventOwner>()->On(UIEventOwner::PointerUp) = Telling("up");
    auto& check = panel.Add<NonModelClickCheckHandler>();
    Frame();
    Tap({50, 50});
    EXPECT_THAT(Told(), ElementsAre("panel", "up"));

    InputFeed::Press({40, 50});  // a drag is no click
    Frame();
    // The pointer ends at x = 55, still inside the panel's 30 to 70, so it is the distance moved
    // that withholds "up", not leaving the panel.
    for (int i = 0; i < 4; ++i) {
        InputFeed::Move({40 + 5 * i, 50});
        Frame();
    }
    InputFeed::Release();
    Frame();
    EXPECT_THAT(Told(), ElementsAre("panel"));
    InputFeed::Press({50, 50});
    Frame();
    InputFeed::Cancel();
    Frame();
    EXPECT_THAT(Told(), ElementsAre("panel"));

    check.nonModelType = NonModelClickCheckHandler::NonModelType::ConsiderRaycast2Execute;
    // One object below the panel may answer as well. Both the owner and the button on it do,
    // between the panel's down and its up.
    check.triggerLowSortUIEvent = true;
    check.triggerLowOrderUINum = 1;
    below.Add<Engine::Button>().Clicked.Add([this] { mTold.push_back("button"); });
    Engine::Device::Get().ScreenWidth = 100;
    Frame(4);
    Tap({50, 50});
    EXPECT_THAT(Told(), ElementsAre("panel", "below", "button", "up"));

    check.nonModelType = NonModelClickCheckHandler::NonModelType::ClickMustExecute;
    SceneObject& forbidden = Square("forbidden", {60, 50}, 10);
    // Not being a raycast target, this square lets the press fall on the panel and counts only by
    // its rectangle, 55 to 65 across. There the panel's own callbacks stay silent while what lies
    // below still answers.
    forbidden.Get<Engine::Picture>()->RaycastTarget = false;
    check.forbidAreas = {&forbidden};
    Frame(4);
    Tap({60, 50});
    EXPECT_THAT(Told(), ElementsAre("below", "button"));
    Engine::Device::Get() = Engine::Device();
}

TEST_F(EventTest, AMaskIsOpenInOnePlace) {
    SceneObject& target = Square("target", {70, 70}, 20);
    target.Add<UIEventOwner>().On(UIEventOwner::Click) = Telling("target");
    SceneObject& cover = Square("cover", {50, 50}, 100);
    auto& mask = cover.Add<GuideMasker>();
    mask.clickCanClickAreaCallBack = [this] { mTold.push_back("within"); };
    mask.clickNotCanClickAreaCallBack = [this] { mTold.push_back("beside"); };
    mask.ShowDefaultMask(glm::vec4(0));
    // The hole lies over the target, which reaches from 60 to 80 both ways. A tap in it tells the
    // mask first and then reaches the target; one at {20, 20} stops at the mask.
    mask.ShowRectangleHollowMask(&target);
    Tap({70, 70});
    EXPECT_THAT(Told(), ElementsAre("within", "target"));
    Tap({20, 20});
    EXPECT_THAT(Told(), ElementsAre("beside"));
    Draw();
    EXPECT_EQ(At(7, 7), 0xffffff);
    EXPECT_EQ(At(7, 8.3f), 0x000000);  // beyond the margin of 5
}

TEST_F(EventTest, SoundsFollowAnObjectsLife) {
    Feedback& feedback = Feedback::Get();
    // A copy, because the functions set below capture this test and must be gone from the shared
    // object before it ends.
    const Feedback before = feedback;
    feedback.PlaySound = [this](int pSound) {
        mTold.push_back("+" + std::to_string(pSound));
        // The sound's number doubles as the number of its play, so "-1" means that sound 1 was
        // stopped.
        return pSound;
    };
    feedback.StopSound = [this](int pPlay) { mTold.push_back("-" + std::to_string(pPlay)); };
    SceneObject& lamp = *SceneObject::Create("lamp");
    auto& sounds = lamp.Add<QsSoundPlayComponent>();
    using Timing = QsSoundPlayComponent::DestroyTiming;
    sounds.enableSound = {.enabled = true, .soundId = 1, .destroyTiming = Timing::OnDisable};
    sounds.disableSound = {.enabled = true, .soundId = 2, .destroyTiming = Timing::OnDestroy};
    sounds.destroySound = {.enabled = true, .soundId = 3};
    lamp.SetActive(false);
    lamp.SetActive(true);
    lamp.SetActive(false);
    lamp.SetActive(true);
    EXPECT_THAT(Told(), ElementsAre("+2", "+1", "-1", "+1"));  // what is switched off sounds once in a life
    // Recycling stops what still plays, even sound 1 that was to end on disabling, before the
    // destroy sound starts.
    sounds.OnRecycled();
    EXPECT_THAT(Told(), ElementsAre("-2", "-1", "+3"));
    feedback = before;
}

TEST_F(EventTest, TextsAreTypedAndNumbersRoll) {
    SceneObject& object = *SceneObject::Create("text", mRoot);
    object.AddRect();
    auto& text = object.Add<Engine::Label>();
    const auto done = [this] { mTold.push_back("done"); };
    // Ten letters a second is one per two frames, the first at once. The ñ takes two bytes in
    // UTF-8 but counts as one letter, so it is not cut in half.
    TextExtension::TypeText(text, "añb", 10, done);
    std::vector<std::string> seen = {text.Text()};
    for (int i = 0; i < 3; ++i) {
        Frame(2);
        seen.push_back(text.Text());
    }
    EXPECT_THAT(seen, ElementsAre("a", "añ", "añb", "añb"));
    EXPECT_THAT(Told(), ElementsAre("done"));

    TextExtension::TypeTextByWord_TotalDuration(text, " two  words ", 1, 20, done);
    EXPECT_EQ(text.Text(), "two ");
    Frame(1);
    EXPECT_EQ(text.Text(), "two words");
    Frame(2);
    EXPECT_THAT(Told(), ElementsAre("done"));

    TextExtension::PlayNumberAnimation(text, 5, 5, 1, done);
    EXPECT_THAT(Told(), ElementsAre("done"));
    // Two of four frames make 100000000.5. A float moves in steps of 16 at this size and would end
    // on 200000000, so the last digit shows that the rolling keeps more precision.
    TextExtension::PlayNumberAnimation(text, 0, 200'000'001, 0.2f, done);
    Frame(2);
    EXPECT_EQ(text.Text(), "100000000");  // halves to even
    Frame(3);
    EXPECT_EQ(text.Text(), "200000001");
    EXPECT_THAT(Told(), ElementsAre("done"));

    TextExtension::FadeOutText(text, 0, done);
    EXPECT_EQ(text.Layout().Meshes[0].Vertices[0].Color.A, 0);
    TextExtension::OutputCharactersFading(text, 100, done);
    Frame(30);
    EXPECT_EQ(text.Layout().Meshes[0].Vertices[0].Color.A, 255);
    EXPECT_THAT(Told(), ElementsAre("done", "done"));
    // Both names are checked before either is set: "Left" is valid, yet the wrong case of "top"
    // must leave the alignment as it was.
    for (const auto& [horizontal, vertical] : {std::pair("Nowhere", "Top"), {"Left", "top"}}) {
        EXPECT_THROW(TextExtension::SetAlignment(text, horizontal, vertical), std::invalid_argument);
        EXPECT_EQ(text.Style.Horizontal, Engine::HorizontalAlign::Center);
    }
}

}  // namespace Tolvar
