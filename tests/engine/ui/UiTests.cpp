/*
 * Drives the UI with scripted fingers and keys and checks what gets drawn and which callbacks run.
 * The tests build objects from JSON templates under the fixture's canvas, let frames pass so that
 * layout, drawing and input take effect, then compare pixels, sizes or the notes left by handlers.
 * Positions are in pixels with y growing upwards, and an object without anchors or position sits
 * around (50, 50), so a size of 40 spans 30 to 70. Device, InputFeed and TextElement::Convert are
 * reached through static access: the fixture resets the feed for each test, and the tests that
 * change the other two put them back.
 */
#include "engine/core/Device.h"
#include "engine/input/Input.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "engine/ui/ScrollArea.h"
#include "tests/engine/render/Picture.h"

#include <gmock/gmock.h>

using namespace Engine;
using testing::ElementsAre;

namespace {

/// A canvas that fills the screen of 100 by 100 pixels, a unit a pixel.
struct UiTest : PictureTest {
    SceneObject* mRoot = nullptr;
    std::vector<std::string> mTold;

    // The feed is static and could carry a finger or key over from the test before, so it is reset
    // first. The closing frame runs with canvas and event system in place before a test adds
    // anything.
    UiTest() {
        InputFeed::Reset();
        RegisterUi();
        mRoot = SceneObject::Create("canvas");
        auto& canvas = mRoot->Add<Canvas>();
        canvas.ReferenceSize = {100, 100};
        mRoot->Add<EventSystem>();
        Frame();
    }

    // Returns the copy under the canvas. The parsed original is destroyed at once, so nothing may
    // keep a pointer into it. A later copy lies above an earlier one at the same place, which
    // several tests rely on.
    SceneObject* Add(const std::string& pTemplate) {
        SceneObject* made = Templates::Parse(pTemplate, "test");
        SceneObject* copy = Templates::Copy(*made, mRoot);
        made->DestroyNow();
        return copy;
    }
    void Frame() { Draw(); }
    // Press, each move and release get a frame of their own, so a touch takes pFrames + 2 frames.
    // The last step lands exactly on pTo: from x 40 to 60 in 4 frames the finger passes 45, 50, 55
    // and 60.
    void Touch(glm::vec2 pFrom, glm::vec2 pTo, int pFrames = 4) {
        InputFeed::Press(pFrom);
        Frame();
        for (int i = 1; i <= pFrames; ++i) {
            InputFeed::Move(pFrom + (pTo - pFrom) * static_cast<float>(i) / static_cast<float>(pFrames));
            Frame();
        }
        InputFeed::Release();
        Frame();
    }
    /// What is seen at a pixel.
    int Pixel(int pX, int pY) const {
        // Half a pixel is added to aim at the middle of the pixel rather than its edge, and ten
        // pixels make one unit of At: pixel 40 is read at 4.05.
        return At((static_cast<float>(pX) + 0.5f) / 10, (static_cast<float>(pY) + 0.5f) / 10);
    }
};

}  // namespace

TEST_F(UiTest, DrawsInTheOrderOfTheTreeWithinMasksAndGroups) {
    Add(R"({"name": "window", "rect": {"size": [40, 40]}, "RectMask": {}, "CanvasGroup": {"alpha": 0.5},
            "children": [{"name": "back", "rect": {"size": [80, 20]}, "Picture": {"color": "#ff0000"}},
                         {"name": "front", "rect": {"size": [10, 10]}, "Picture": {"color": "#0000ff"}}]})");
    Frame();
    // Half of full red over black gives 0x80. In the next check, half blue over that leaves red
    // 0x40 and adds blue 0x80, which shows that alpha applies to each picture in turn; fading the
    // finished group as a whole would give 0x000080.
    EXPECT_EQ(Pixel(40, 50), 0x800000);
    EXPECT_EQ(Pixel(50, 50), 0x400080);
    // Pixel 25 lies inside "back", which spans 10 to 90, but outside the mask of the window, which
    // begins at 30.
    EXPECT_EQ(Pixel(25, 50), 0x000000);
}

TEST_F(UiTest, PicturesFillInSeveralWays) {
    Add(R"({"name": "bar", "rect": {"size": [100, 20], "position": [0, -40]},
            "Picture": {"type": "horizontal", "fill": 0.3, "color": "#00ff00"}})");
    Add(R"({"name": "clock", "rect": {"size": [40, 40]}, "Picture": {"type": "radial", "fill": 0.25, "color": "#00ff00"}})");
    Frame();
    // The bar is 100 wide, so a fill of 0.3 ends at x 30, between the two pixels checked. The
    // quarter of the clock covers the upper right only: lower right and upper left stay empty.
    EXPECT_EQ(Pixel(28, 10), 0x00ff00);
    EXPECT_EQ(Pixel(32, 10), 0);
    EXPECT_EQ(Pixel(65, 65), 0x00ff00);
    EXPECT_EQ(Pixel(65, 35), 0);
    EXPECT_EQ(Pixel(35, 65), 0);
}

TEST_F(UiTest, ButtonsTakeClicksUnlessTheListUnderThemMoves) {
    // The list spans 20 to 80 both ways. The rows hang from its top edge, so "a" covers y 80 to 50
    // and, after a gap of 10, "b" covers 40 to 10, of which the mask shows the part above 20.
    SceneObject* list = Add(R"({"name": "list", "rect": {"size": [60, 60]}, "Picture": {"color": "#333333"},
        "RectMask": {}, "ScrollArea": {"content": "rows", "vertical": true},
        "children": [{"name": "rows", "rect": {"size": [60, 200], "anchorMin": [0.5, 1], "anchorMax": [0.5, 1], "pivot": [0.5, 1]},
            "LayoutGroup": {"spacing": [0, 10]},
            "children": [{"name": "a", "rect": {"size": [60, 30]}, "Picture": {}, "Button": {}},
                         {"name": "b", "rect": {"size": [60, 30]}, "Picture": {}, "Button": {}}]}]})");
    Frame();
    for (const char* name : {"a", "b"}) {
        list->Find<Button>(std::string("rows/") + name)->Clicked.Add([this, name] { mTold.push_back(name); });
    }
    Touch({50, 70}, {50, 73});
    EXPECT_THAT(mTold, ElementsAre("a")) << "a finger is never quite still";
    // Starts on "b" and drags 40 pixels up, 4 a frame. The drag belongs to the list, so "b" must
    // not be clicked although it took the press.
    Touch({50, 35}, {50, 75}, 10);
    EXPECT_THAT(mTold, ElementsAre("a"));
    EXPECT_GT(list->Find("rows")->Rect()->AnchoredPosition().y, 15);
    // The content is 200 high in a view of 60, which leaves 140 to scroll; the 15 units checked
    // above are already more than a tenth of that.
    EXPECT_LT(list->Get<ScrollArea>()->NormalizedPosition().y, 0.9f);
    // The group sits on the list, yet it has to silence the buttons further down the tree.
    list->Add<CanvasGroup>().Interactable = false;
    Touch({50, 50}, {50, 50});
    EXPECT_THAT(mTold, ElementsAre("a"));
}

TEST_F(UiTest, ASwipePushesASwitchButPressesNoButton) {
    // How far a finger may stray is tested against a screen of this width: 6 pixels still count as
    // a tap, 20 as a swipe.
    Device::Get().ScreenWidth = 100;
    SceneObject* object = Add(R"({"name": "switch", "rect": {"size": [50, 50]}, "Picture": {}, "Toggle": {}})");
    Touch({40, 50}, {60, 50});
    EXPECT_TRUE(object->Get<Toggle>()->IsOn());
    // Lies exactly over the switch and was added later, so it takes the touches from here on.
    object = Add(R"({"name": "button", "rect": {"size": [50, 50]}, "Picture": {}, "Button": {}})");
    int clicks = 0;
    object->Get<Button>()->Clicked.Add([&] { ++clicks; });
    // The finger starts and ends inside the button, which spans 25 to 75, so only the length of
    // the way can prevent the click.
    Touch({40, 50}, {60, 50});
    EXPECT_EQ(clicks, 0);
    Touch({40, 50}, {46, 50});
    EXPECT_EQ(clicks, 1) << "a finger is never quite still";
    InputFeed::IgnoreFurtherTaps();
    Touch({40, 50}, {46, 50});
    EXPECT_EQ(clicks, 1) << "nor does one that may have been meant for something else";
    // The device is shared with the tests that run later, so it goes back to its defaults.
    Device::Get() = Device();
}

TEST_F(UiTest, WhatAClickChangesStaysWhenTheButtonIsLetGo) {
    SceneObject* object = Add(R"({"name": "switch", "rect": {"size": [50, 50]}, "Picture": {"color": "#ff0000"},
                                  "Button": {"pressedColor": "#808080", "pressedScale": 0.5}})");
    // The click changes the very two properties that the pressed look has altered. A button that
    // put back what it remembered from before the press would undo both.
    object->Get<Button>()->Clicked.Add([&] {
        object->Get<Picture>()->Color = {0, 1, 0, 1};
        object->SetLocalScale(glm::vec3(1.5f));
    });
    InputFeed::Press({50, 50});
    Frame();
    // The grey of 0x80 multiplies the red of the picture. At half scale the button spans only 37.5
    // to 62.5, which leaves pixel 30 black.
    EXPECT_EQ(Pixel(50, 50), 0x800000);
    EXPECT_EQ(Pixel(30, 50), 0x000000);
    InputFeed::Release();
    Frame();
    // Full green, so the pressed tint is gone, and at scale 1.5 the object spans 12.5 to 87.5,
    // which takes in pixel 20.
    EXPECT_EQ(Pixel(50, 50), 0x00ff00);
    EXPECT_EQ(Pixel(20, 50), 0x00ff00);
}

TEST_F(UiTest, NoTouchIsLostWhateverAClickDoes) {
    SceneObject* object = Add(R"({"name": "button", "rect": {"size": [50, 50]}, "Picture": {}, "Button": {}})");
    EventSystem& events = *mRoot->Get<EventSystem>();
    int clicks = 0;
    // The first click throws, the second leaves the event system off, and later ones switch it off
    // and on again within the click. The exception must not escape from Frame(), or the test would
    // end there.
    object->Get<Button>()->Clicked.Add([&] {
        if (++clicks == 1) {
            throw std::runtime_error("on purpose");
        }
        events.SetEnabled(false);
        events.SetEnabled(clicks > 2);
    });
    Touch({50, 50}, {50, 50});
    InputFeed::Press({50, 60}, 1);  // a second finger lies there when the first one switches them off
    Frame();
    Touch({50, 50}, {50, 50});
    EXPECT_EQ(clicks, 2);
    // The second finger is let go only after the system is on again. Its release adds no click,
    // and the two touches that follow must count as usual: 2 + 2 = 4.
    events.SetEnabled(true);
    InputFeed::Release(1);
    Frame();
    Touch({50, 50}, {50, 50});
    Touch({50, 50}, {50, 50});
    EXPECT_EQ(clicks, 4);
}

TEST_F(UiTest, OnlyTheTopmostIsTouched) {
    SceneObject* below = Add(R"({"name": "below", "rect": {"size": [50, 50]}, "Picture": {}, "Button": {}})");
    // Has no picture, so it covers the button without being seen. Raycast still reports both
    // objects, while the click goes to neither the button nor past the cover.
    SceneObject* cover = Add(R"({"name": "cover", "rect": {"size": [50, 50]}, "TouchArea": {}})");
    below->Get<Button>()->Clicked.Add([this] { mTold.push_back("below"); });
    Touch({50, 50}, {50, 50});
    EXPECT_TRUE(mTold.empty());
    EXPECT_EQ(EventSystem::Raycast({50, 50}).size(), 2u);
    cover->SetActive(false);
    Touch({50, 50}, {50, 50});
    EXPECT_THAT(mTold, ElementsAre("below"));
    // The point is outside both squares, and the canvas itself does not count as UI under the
    // finger.
    EXPECT_FALSE(EventSystem::IsOverUi({5, 5}));
}

TEST_F(UiTest, LayoutsShareTheirRoom) {
    SceneObject* row = Add(R"({"name": "row", "rect": {"size": [100, 20]},
        "LayoutGroup": {"direction": "horizontal", "controlSize": true, "spacing": [5, 0], "padding": [5, 0, 5, 0]},
        "children": [{"name": "a", "rect": {}, "LayoutElement": {"preferred": [20, 10]}},
                     {"name": "b", "rect": {}, "LayoutElement": {"preferred": [10, 10], "flexible": [1, 1]}}]})");
    Frame();
    // Padding and spacing take 15 of the 100 units, and the preferred widths 20 + 10 more. The 55
    // left go to "b", the only flexible one, making it 65 wide; being flexible upwards too, it
    // fills the height of 20 while "a" keeps its 10.
    EXPECT_EQ(row->Find("a")->Rect()->Rect().Size, glm::vec2(20, 10));
    EXPECT_EQ(row->Find("b")->Rect()->Rect().Size, glm::vec2(65, 20));
    // The right padding puts the edge of "b" at 45 from the middle of the row, and its centre is
    // half its width to the left.
    EXPECT_FLOAT_EQ(row->Find("b")->LocalPosition().x, 45 - 32.5f);
}

TEST_F(UiTest, TextsAreAsHighAsTheirWidthNeeds) {
    // Spliced into two objects below, so that the same text is measured at two widths.
    const std::string text = R"("Label": {"text": "one two three four", "style": {"size": 10}})";
    SceneObject* column = Add(R"({"name": "column", "rect": {"size": [50, 0]}, "SizeFitter": {"horizontal": false},
        "LayoutGroup": {"controlSize": true}, "children": [
            {"name": "short", "rect": {}, "Label": {"text": "one", "style": {"size": 10}}},
            {"name": "long", "rect": {"size": [5, 5]}, )" +
                              text + R"(},
            {"name": "inner", "rect": {}, "LayoutGroup": {"direction": "horizontal", "controlSize": true}, "children": [
                {"name": "mark", "rect": {}, "LayoutElement": {"preferred": [20, 5], "min": [20, 5]}},
                {"name": "narrow", "rect": {}, )" +
                              text + R"(}]}]})");
    Frame();
    const auto size = [&](const char* pName) { return column->Find(pName)->Rect()->Rect().Size; };
    // Heights are compared in lines measured here, which keeps the numbers free of the font's own
    // metrics.
    const float line = size("short").y;
    EXPECT_FLOAT_EQ(size("long").y, 2 * line);
    // The mark takes 20 of the column's 50, and in the remaining 30 each word needs its own line.
    // The heights must therefore be worked out after the widths: 1 + 2 + 4 lines give the column
    // its 7.
    EXPECT_FLOAT_EQ(size("inner/narrow").x, 30);
    EXPECT_FLOAT_EQ(size("inner").y, 4 * line);
    EXPECT_FLOAT_EQ(column->Rect()->Rect().Size.y, 7 * line);

    TextElement::Convert = [](const std::string&) { return std::string("one"); };
    // Replacing the hook does not touch labels that are already laid out, so this one is told to
    // measure itself again.
    column->Find<Label>("long")->Changed();
    Frame();
    EXPECT_FLOAT_EQ(size("long").y, line);
    TextElement::Convert = nullptr;
}

TEST_F(UiTest, ControlsKeepTheirValues) {
    SceneObject* slider = Add(R"({"name": "slider", "rect": {"size": [80, 10], "position": [0, 30]}, "Picture": {},
                                  "Slider": {"max": 4, "wholeNumbers": true}})");
    // The slider spans x 10 to 90. The finger ends 61 of 80 units along, which is 3.05 of the
    // maximum 4 and rounds to 3.
    Touch({12, 80}, {71, 80});
    EXPECT_EQ(slider->Get<Slider>()->Value(), 3);

    SceneObject* group = Add(R"({"name": "group", "rect": {}, "ToggleGroup": {}, "children": [
        {"name": "a", "rect": {"size": [20, 20], "position": [-20, 0]}, "Picture": {}, "Toggle": {"on": true, "group": ""}},
        {"name": "b", "rect": {"size": [20, 20], "position": [20, 0]}, "Picture": {}, "Toggle": {"group": ""}}]})");
    group->Find<Toggle>("a")->Changed.Add([this](bool pOn) { mTold.push_back(pOn ? "a on" : "a off"); });
    group->Find<Toggle>("b")->Changed.Add([this](bool pOn) { mTold.push_back(pOn ? "b on" : "b off"); });
    // Switching "b" on turns "a" off first, in that order. The second touch on "b" changes
    // nothing, since the one that is on in a group cannot be switched off by touching it.
    Touch({70, 50}, {70, 50});
    Touch({70, 50}, {70, 50});
    EXPECT_THAT(mTold, ElementsAre("a off", "b on"));

    SceneObject* field = Add(R"({"name": "field", "rect": {"size": [80, 10], "position": [0, -30]}, "Picture": {},
                                 "InputField": {"maxLength": 4}, "children": [{"name": "text", "rect": {}, "Label": {}}]})");
    auto& input = *field->Get<InputField>();
    input.Text = field->Find<Label>("text");
    Touch({50, 20}, {50, 20});
    // The limit of 4 counts characters, not bytes: the four that are kept take 7 bytes in UTF-8.
    InputFeed::Type("añ糖bc");
    Frame();
    EXPECT_EQ(input.Value(), "añ糖b");
    // The key is down for one frame and removes one character.
    InputFeed::Key(Key::Backspace, true);
    Frame();
    InputFeed::Key(Key::Backspace, false);
    Frame();
    EXPECT_EQ(input.Value(), "añ糖");
}
