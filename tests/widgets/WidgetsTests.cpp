/*
 * Checks bars, toggles, buttons, grey pictures, texts, emojis and short-lived effects one by one,
 * on small objects built from JSON. Most tests follow one path: build an object, start or change a
 * widget, let a number of frames pass, then compare its state. Callbacks write into one string of
 * the fixture, so a single comparison covers their order, their number and their arguments. That
 * string has to be cleared between runs, and widgets used for several cases must start afresh with
 * each new setup.
 */
#include "tests/widgets/lists/ListTest.h"

#include "engine/script/Script.h"
#include "lua/Bindings.h"
#include "ui/Feedback.h"
#include "widgets/Bindings.h"
#include "widgets/dialogs/TipsUtil.h"
#include "widgets/effects/Helpers.h"
#include "widgets/images/AddressedImages.h"
#include "widgets/images/ImageEffects.h"
#include "widgets/progress/CustomProgress.h"
#include "widgets/progress/MultiStageCustomProgress.h"
#include "widgets/progress/SegmentCustomProgress.h"
#include "widgets/text/CompositeEmojiConverter.h"
#include "widgets/text/TextEffects.h"
#include "widgets/toggles/Toggles.h"

using namespace Engine;
using namespace Tolvar;
using namespace Tolvar::Eliminate;

namespace {

struct WidgetsTest : ListTest {
    // What the callbacks told, in order, each entry followed by a space.
    std::string mTold;

    WidgetsTest() { RegisterWidgets(); }
    // Tell("stage") called with 8 adds "stage8 ". The pointer is kept and not the characters, so
    // pWhat must outlive the callback, as a literal does.
    std::function<void(int)> Tell(const char* pWhat) {
        return [this, pWhat](int pNumber) { mTold += pWhat + std::to_string(pNumber) + " "; };
    }

    // Builds a bar with its slider and label on one object and gives it short durations, so that a
    // run fits into a few dozen frames. Tests that listen to a slow bar raise the duration
    // afterwards.
    template <class Bar>
    Bar& AddBar() {
        SceneObject* object = Add(R"({"name": "bar", "rect": {"size": [200, 20]}, "Slider": {}, "Label": {}})");
        auto& bar = object->Add<Bar>();
        bar.Slider = object->Get<Slider>();
        bar.TextTextObj = object->Get<Label>();
        bar.FullDurationTime = 0.1f;
        bar.NotFullDurationTime = 0.2f;
        return bar;
    }
    // Joins the label and the slider's share in rounded percent, so both are checked together:
    // "150/300 at 50".
    static std::string Shown(const ProgressBar& pBar) {
        return pBar.TextTextObj->Text() + " at " + std::to_string(std::lround(pBar.Slider->Share() * 100));
    }
};

}  // namespace

TEST_F(WidgetsTest, ALadderOfStagesFillsOneAfterTheOther) {
    const std::vector<int> keys = {7, 8, 9, 10, 11}, values = {100, 200, 300, 400, 500};
    // Keys and values go in pairs, 8 with 200. From 120 the bar stands 20 into the stage from 100
    // to 200, hence "20/100". On the way to 440 it reaches 200, 300 and 400, told as 8, 9 and 10,
    // and stops 40 into the last stage. When the target is the last value or beyond, the bar ends
    // full, and a start at 500 still tells that it has finished.
    const struct {
        int From, To;
        const char *First, *Last, *Told;
    } cases[] = {
        {120, 440, "20/100 at 20", "40/100 at 40", "stage8 stage9 stage10 finish10 "},
        {300, 500, "0/100 at 0", "100/100 at 100", "final10 finish11 "},
        {450, 600, "50/100 at 50", "100/100 at 100", "stage11 finish11 "},
        {500, 500, "400/400 at 100", "400/400 at 100", "finish11 "},
    };
    auto& bar = AddBar<CustomProgress>();
    // One bar serves all cases, so Init also has to wipe what the run before left behind.
    for (const auto& test : cases) {
        mTold.clear();
        bar.Init(keys, values, test.From, test.To, false, Tell("stage"), Tell("final"), Tell("finish"));
        Frames(5);
        EXPECT_EQ(Shown(bar), test.First);
        bar.CanStart();
        Frames(60);
        EXPECT_EQ(Shown(bar), test.Last);
        EXPECT_EQ(mTold, test.Told);
    }
    mTold.clear();
    // With true the bar halts at the end of a stage: from 120 it fills up to 200, tells stage8 and
    // waits there full.
    bar.Init(keys, values, 120, 440, true, Tell("stage"), Tell("final"), Tell("finish"));
    bar.CanStart();
    Frames(60);
    EXPECT_EQ(Shown(bar) + " " + mTold, "100/100 at 100 stage8 ");
    // Empties the bar for the next stage but leaves it standing; twenty frames later it is still
    // at 0. Continue then fills that one stage and halts again.
    bar.SetNextStageAndPause();
    Frames(20);
    EXPECT_EQ(Shown(bar), "0/100 at 0");
    bar.Continue();
    Frames(20);
    EXPECT_EQ(mTold, "stage8 stage9 ");
    // Jumps to 440 at once. The stage passed by the jump, 10, is not told as a stage; the finish
    // is.
    bar.SkipAni();
    EXPECT_EQ(Shown(bar) + " " + mTold, "40/100 at 40 stage8 stage9 finish10 ");
}

TEST_F(WidgetsTest, TheLastStageMayComeAgainAndAgain) {
    // The numbers given to this bar are lengths of stages, not borders: 100, 200 and 300 end at
    // 100, 300 and 600. So 450 lies 150 into the last stage. With the loop on, that stage starts
    // again after 600, and 1500 closes its fourth round, at 600, 900, 1200 and 1500, which leaves
    // the bar at 0. Where start and target are equal, nothing is told.
    const struct {
        int From, To;
        bool IsLoop;
        const char *Last, *Told;
    } cases[] = {
        {50, 450, false, "150/300 at 50", "stage0 stage1 finish450 "},
        {50, 600, false, "300/300 at 100", "stage0 stage1 final2 finish600 "},
        {50, 1500, true, "0/300 at 0", "stage0 stage1 final2 final2 final2 final2 finish1500 "},
        {700, 700, true, "100/300 at 33", ""},
    };
    auto& bar = AddBar<MultiStageCustomProgress>();
    for (const auto& test : cases) {
        mTold.clear();
        bar.InitProgress({100, 200, 300}, test.From, test.To, Tell("stage"), Tell("final"), Tell("finish"))
            ->EnableLastStageLoop(test.IsLoop);
        bar.PlayProgressAnim();
        Frames(120);
        EXPECT_EQ(Shown(bar), test.Last);
        EXPECT_EQ(mTold, test.Told);
    }
    mTold.clear();
    // The loop is not switched on again here; the last case left it on. From 600 to 1500 the
    // rounds end at 900, 1200 and 1500, hence three times final2.
    bar.InitProgress({100, 200, 300}, 600, 1500, Tell("stage"), Tell("final"), Tell("finish"));
    bar.PlayProgressAnim();
    Frames(3);
    // Tells what is still to come within the call, without a frame. The frames after it make sure
    // that the stopped animation doesn't tell it a second time.
    bar.InterruptAndJumpToEnd();
    EXPECT_EQ(mTold, "final2 final2 final2 finish1500 ");
    Frames(60);
    EXPECT_EQ(mTold, "final2 final2 final2 finish1500 ");

    mTold.clear();
    // The first 5 and the last 10 percent of the slider are set aside, so the values share the 85
    // between them: 99 of 100 stands at 5 + 0.99 * 85 = 89.15.
    bar.beforeFakeArea = 5;
    bar.afterFakeArea = 10;
    bar.InitProgress({100, 200, 300}, 99, 150, Tell("stage"), Tell("final"), Tell("finish"));
    EXPECT_EQ(Shown(bar), "99/100 at 89");
    // A pause set before the start holds as well: nothing is told until it is lifted, and then the
    // run passes 100 and finishes as usual.
    bar.PlayAndPause(true);
    bar.PlayProgressAnim();
    Frames(30);
    EXPECT_EQ(mTold, "");
    bar.PlayAndPause(false);
    Frames(60);
    EXPECT_EQ(mTold, "stage0 finish150 ");
}

TEST_F(WidgetsTest, OneBarForAllStagesGoesBothWays) {
    // Here the numbers are borders on one bar that ends at 600. With equal segments each takes a
    // third, so 50 of the first 100 is a sixth, 17 percent, and 450 is two and a half thirds, 83.
    // Otherwise the share is the plain value, 450 / 600. Going up, a border tells the segment it
    // ends; going down, the segment that is left, so passing 300 tells 2 or 3.
    const struct {
        bool IsEqual;
        int From, To;
        const char *First, *Last, *Told;
    } cases[] = {
        {true, 50, 450, "50/600 at 17", "450/600 at 83", "stage1 stage2 finish450 "},
        {true, 50, 600, "50/600 at 17", "600/600 at 100", "stage1 stage2 final3 finish600 "},
        {true, 450, 50, "450/600 at 83", "50/600 at 17", "stage3 stage2 finish50 "},
        {false, 150, 450, "150/600 at 25", "450/600 at 75", "stage2 finish450 "},
        {false, 450, 0, "450/600 at 75", "0/600 at 0", "stage3 stage2 stage1 finish0 "},
    };
    auto& bar = AddBar<SegmentCustomProgress>();
    for (const auto& test : cases) {
        mTold.clear();
        bar.useEqualSegmentDivision = test.IsEqual;
        bar.InitProgress({100, 300, 600}, test.From, test.To, Tell("stage"), Tell("final"), Tell("finish"));
        EXPECT_EQ(Shown(bar), test.First);
        bar.PlayProgressAnim();
        Frames(60);
        EXPECT_EQ(Shown(bar), test.Last);
        EXPECT_EQ(mTold, test.Told);
    }
    mTold.clear();
    bar.InitProgress({100, 300, 600}, 50, 600, Tell("stage"), Tell("final"), Tell("finish"))->PlayProgressAnim();
    // No frame runs between start and check: the stages, the final one and the finish are told
    // inside this call, in their usual order.
    bar.ForceCompleteProgressAnimWithStageAction();
    EXPECT_EQ(mTold, "stage1 stage2 final3 finish600 ");
    mTold.clear();
    // A target above the last border stays in the label and in the finish, while the slider stops
    // at 100 percent.
    bar.InitProgress({100}, 20, 250, Tell("stage"), Tell("final"), Tell("finish"))->PlayProgressAnim();
    Frames(60);
    EXPECT_EQ(Shown(bar) + " " + mTold, "250/100 at 100 final1 finish250 ");
    bar.useEqualSegmentDivision = true;
    bar.fakeArea = 10;
    bar.InitProgress({100, 300, 600}, 0, 50, {}, {}, {});
    // A tenth of the first of three equal segments is set aside, 0.1 / 3, so even the value 0
    // shows a thirtieth of the bar.
    EXPECT_NEAR(bar.GetValueRatio(0), 1.0f / 30, 0.001f);
}

TEST_F(WidgetsTest, SoundsMarkEveryTenthOfABar) {
    int sounds = 0;
    // Counts calls with the number 2428 and passes over other sounds. The comparison binds tighter
    // than the addition, so 1 or 0 is added.
    Feedback::Get().PlaySound = [&](int pSound) { return sounds += pSound == 2428; };
    auto& bar = AddBar<MultiStageCustomProgress>();
    bar.NotFullDurationTime = 1;
    bar.InitProgress({100}, 0, 95, {}, {}, {})->PlayProgressAnim();
    Frames(70);
    // Between 0 and 95 lie nine tenths, 10 to 90; the ten sounds are one more than these.
    EXPECT_EQ(sounds, 10);
    for (const bool isEqual : {true, false}) {  // segments as long as their values have no tenths
        auto& segments = AddBar<SegmentCustomProgress>();
        segments.useEqualSegmentDivision = isEqual;
        segments.NotFullDurationTime = 1;
        segments.InitProgress({100}, 0, 95, {}, {}, {})->PlayProgressAnim();
        // Set back after the start, so what is counted comes from the frames that follow. The bars
        // before have reached their ends by then and add nothing.
        sounds = 0;
        Frames(70);
        EXPECT_EQ(sounds, isEqual ? 10 : 0);
    }
    // The callback refers to a local counter, while the Feedback object outlives this test; it
    // must be emptied before the counter goes.
    Feedback::Get() = {};
}

TEST_F(WidgetsTest, WhatFollowsTogglesIsSeenWithThem) {
    SceneObject* object = Add(R"({"name": "panel", "rect": {}, "UITogglePanel": {"toggles": ["a", "b"]}, "children": [
        {"name": "a", "rect": {}, "Picture": {}, "Toggle": {}, "UIToggleActive": {"onSceneObject": "pageA", "offSceneObject": "hintA"}},
        {"name": "b", "rect": {}, "Picture": {}, "Toggle": {}, "UIToggleExtension": {"forbidSwitch2off": true}},
        {"name": "pageA", "rect": {}}, {"name": "hintA", "rect": {}}]})");
    auto& panel = *object->Get<UITogglePanel>();
    panel.OnChange = Tell("tab");
    EXPECT_FALSE(object->Find("pageA")->Active());
    panel.SetSelectedIndex(0);
    EXPECT_TRUE(object->Find("pageA")->Active());
    EXPECT_FALSE(object->Find("hintA")->Active());
    panel.SetSelectedIndex(1);
    // Neither choosing the chosen toggle again nor an index beyond the two toggles tells anything:
    // the string below holds one entry for each real change.
    panel.SetSelectedIndex(1);
    panel.SetSelectedIndex(5);
    EXPECT_FALSE(object->Find("pageA")->Active());
    // The toggle that forbids being switched off can't be pressed while it is on.
    EXPECT_FALSE(object->Find("b")->Get<Toggle>()->Interactable);
    EXPECT_EQ(mTold, "tab0 tab1 ");

    SceneObject* pages = Add(R"({"name": "pages", "rect": {}, "QsToggleUI": {"uiList": ["x", "y", "z"]}, "children": [
        {"name": "x", "rect": {}, "active": false}, {"name": "y", "rect": {}}, {"name": "z", "rect": {}}]})");
    pages->Get<QsToggleUI>()->OnChange = Tell("page");
    // Of the pages that start active, y and z, the first one stays after a frame and the other
    // goes.
    Frame();
    EXPECT_TRUE(pages->Find("y")->Active());
    EXPECT_FALSE(pages->Find("z")->Active());
    mTold.clear();
    // A page may also be shown from outside. The rest follow at once, without a frame, and its
    // place in the list is told.
    pages->Find("x")->SetActive(true);
    EXPECT_FALSE(pages->Find("y")->Active());
    EXPECT_EQ(mTold, "page0 ");
}

TEST_F(WidgetsTest, ButtonsShrinkWhileTheyArePressed) {
    SceneObject* broad = Add(R"({"name": "broad", "rect": {"size": [300, 100]}, "Picture": {}, "Button": {},
                                 "ClickScale": {"localWidthScale": 0.9}})");
    InputFeed::Press({200, 200});
    Frames(20);
    EXPECT_NEAR(broad->LocalScale().x, 0.9f, 0.001f);
    // Both sides lose the same length, not the same share: 0.9 of 300 takes away 30, and 30 of a
    // height of 100 leaves 0.7.
    EXPECT_NEAR(broad->LocalScale().y, 0.7f, 0.001f);
    InputFeed::Release();
    Frames(10);
    EXPECT_EQ(broad->LocalScale(), glm::vec3(1));
}

TEST_F(WidgetsTest, GreyPicturesGetTheirLookBack) {
    SceneObject* object =
        Add(R"({"name": "box", "rect": {"size": [100, 100]}, "Picture": {"color": "#ff0000"}, "UIEffectGrey": {},
        "children": [{"name": "text", "rect": {}, "Label": {"text": "Text"}, "UIEffectGrey": {"uIEffectGreyType": "Child"}}]})");
    auto& grey = *object->Get<UIEffectGrey>();
    // A material of its own shows that the picture gets back what it had, and not merely a
    // default.
    const auto own = Material::FromShader("Sprite");
    object->Get<Picture>()->Material = own;
    grey.SetUIGreyContainChildren(true);
    // The second call finds the picture grey already. It must not take the grey material for the
    // original, or the check for the own material below would fail.
    grey.SetUIGreyContainChildren(true);
    EXPECT_NE(object->Get<Picture>()->Material, own);
    EXPECT_TRUE(object->Find("text")->Get<UIEffectGrey>()->IsGrey());
    // While grey, the picture no longer catches the finger.
    EXPECT_FALSE(EventSystem::IsOverUi({200, 200}));
    Frame();
    const std::vector<uint8_t> pixels = Display::Screen().ReadPixels();
    // The screen is 400 wide with four bytes to a pixel, and the box covers 150 to 250, so (160,
    // 160) lies inside it. The box is pure red; equal red and green there mean that its colour is
    // gone.
    const size_t middle = (160 * 400 + 160) * 4;
    EXPECT_EQ(pixels[middle], pixels[middle + 1]);
    grey.SetUIGreyContainChildren(false);
    EXPECT_EQ(object->Get<Picture>()->Material, own);
    EXPECT_TRUE(EventSystem::IsOverUi({200, 200}));
}

TEST_F(WidgetsTest, TextsBendAndAreTyped) {
    SceneObject* object =
        Add(R"({"name": "text", "rect": {"size": [300, 100]}, "Label": {"text": "WWWWW", "style": {"size": 40}},
        "TextCurvedTextEffect": {"m_baseRadius": 150, "m_startAngle": 90, "m_anglePerWidth": -0.4}})");
    Frame();
    // The height of a character's first vertex. The layout is asked for anew with each call, so it
    // fits the text as it is then.
    const auto height = [&](size_t pCharacter) {
        const TextLayout& layout = object->Get<Label>()->Layout();
        const auto& character = layout.Characters[pCharacter];
        return layout.Meshes[static_cast<size_t>(character.Mesh)]
            .Vertices[static_cast<size_t>(character.FirstVertex)]
            .Position.y;
    };
    // Of five equal letters the third is the middle one and sits at the top of the arc; the first
    // must lie clearly lower.
    EXPECT_GT(height(2), 120);
    EXPECT_LT(height(0), height(2) - 5);

    int done = 0;
    auto& typing = object->Add<Tolvar::UI::TextTypeTextWithFade>();
    typing.Play(*object->Get<Label>(), "Twenty characters!!!", 10, 5, [&] { ++done; });
    // Twenty characters at 10 a second take two seconds, which fits an end between frame 100 and
    // frame 130.
    Frames(100);
    EXPECT_EQ(done, 0);
    Frames(30);
    EXPECT_EQ(done, 1);
    typing.Play(*object->Get<Label>(), "A long text that never gets to its end", 10, 1, [&] { ++done; });
    // Skipping doesn't report the end at once: the callback is still missing after 30 frames and
    // has come after 60.
    typing.SkipTypingEffectKeepDuration();
    Frames(30);
    EXPECT_EQ(done, 1);
    Frames(30);
    EXPECT_EQ(done, 2);
}

TEST_F(WidgetsTest, ScriptsSetATextOfSeveralLooks) {
    SceneObject* object = Add(R"({"name": "text", "rect": {"size": [400, 200]}})");
    Script script;
    BindScene(script);
    BindWidgets(script);
    script.Globals().Set("text", &object->Add<ColorfulText>());
    script.Run(R"(
        text.text, text.fontSize, text.fontSizeMin, text.enableAutoSizing = 'two words\nand more', 40, 20, false
        text.raycastTarget = false
        text:SetAlignment('Left', 'Top')
        text:SetSize(600, 300)
    )",
               "test");
    const auto& label = *object->Get<Label>();
    EXPECT_EQ(label.Text(), "two words\nand more");
    EXPECT_EQ(label.Style.MinSize, 20);
    EXPECT_FALSE(label.RaycastTarget);
    EXPECT_EQ(object->Rect()->Rect().Size, glm::vec2(600, 300));
    // Kept as a copy, since the layout changes with the spacings set next.
    const glm::vec2 before = object->Get<Label>()->Layout().Extent.Size;
    script.Run("text.wordSpacing = 0.5 text.paragraphSpacing = 1 text.lineSpacing = 0.5", "test");
    const glm::vec2 after = object->Get<Label>()->Layout().Extent.Size;
    // The spacings are shares of the font size, 40. The longest line has one gap between words, so
    // it grows by 0.5 * 40 = 20; the one line break adds 1 * 40 for the paragraph and 0.5 * 40 for
    // the line.
    EXPECT_NEAR(after.x - before.x, 20, 0.1);
    EXPECT_NEAR(after.y - before.y, 60, 0.1);
}

TEST_F(WidgetsTest, OneCharacterStandsForAnEmojiOfMany) {
    SceneObject* object =
        Add(R"({"name": "text", "rect": {"size": [300, 100]}, "Label": {"text": "I \u2764\uFE0F it"}})");
    // The heart and the selector behind it count as one character, next to two letters of "it",
    // the "I" and two spaces.
    EXPECT_EQ(object->Get<Label>()->Layout().Characters.size(), 6u);

    CompositeEmojiMappingSO mapping;
    // The target may be written with or without 0x. The third entry has no joiner, 200D, and is
    // passed over; the fourth repeats the first, and the first one stays in force.
    mapping.mappingEntries = {{"1F468-200D-1F469", "E000"},
                              {"1F468-200D-1F469-200D-1F467", "0xE001"},
                              {"1F600-1F601", "E002"},
                              {"1F468-200D-1F469", "E003"}};
    CompositeEmojiConverter::Init(mapping);
    const std::string couple = "\U0001F468\u200D\U0001F469";
    // The longest sequence wins: a couple followed by a joiner and a girl becomes E001, not E000
    // with a rest. Bytes that are no valid UTF-8, such as FF or a cut-off E2, go through unchanged
    // and don't hide the emoji between them.
    for (const auto& [text, converted] :
         std::map<std::string, std::string>{{"plain", "plain"},
                                            {"a" + couple + "b", "a\uE000b"},
                                            {couple + "\u200D\U0001F467", "\uE001"},
                                            {"\U0001F600\U0001F601" + couple, "\U0001F600\U0001F601\uE000"},
                                            {"\xFF" + couple + "\xE2", "\xFF\uE000\xE2"}}) {
        EXPECT_EQ(CompositeEmojiConverter::ConvertString(text), converted);
    }
}

TEST_F(WidgetsTest, EffectsGoWhenTheirTimeHasCome) {
    // A handle turns false once its object is destroyed, so it can be asked after the end, where a
    // plain pointer would dangle.
    const Handle<SceneObject> object = Add(R"({"name": "spark", "DelayedSelfDestroy": {"Delay": 0.5}})");
    Frames(20);
    EXPECT_TRUE(object);
    Frames(20);
    EXPECT_FALSE(object);
    SceneObject* info = Add(
        R"({"name": "info", "rect": {}, "CanvasGroup": {}, "PopInfoAnim": {"CanvasGroup": "", "EndPos": [0, 100]}})");
    // The three times add up to 0.9: after 20 frames it has arrived and is fully visible, after 80
    // it has faded out.
    info->Get<PopInfoAnim>()->Process_Anim(0.2f, 0.5f, 0.2f);
    Frames(20);
    EXPECT_EQ(info->Rect()->AnchoredPosition().y, 100);
    EXPECT_EQ(info->Get<CanvasGroup>()->Alpha, 1);
    Frames(60);
    EXPECT_EQ(info->Get<CanvasGroup>()->Alpha, 0);
}

TEST_F(WidgetsTest, TheMoreToastsWaitTheSoonerEachGoes) {
    // Pairs of toasts still waiting and the seconds one stays. They are compared exactly, so the
    // durations have to be these very floats.
    for (const auto& [waiting, seconds] :
         std::map<size_t, float>{{0, 1.7f}, {2, 1.3f}, {4, 0.9f}, {8, 0.4f}, {50, 0.2f}}) {
        EXPECT_EQ(TipsUtil::GetTipsDuration(waiting), seconds);
    }
}
