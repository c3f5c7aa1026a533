/*
 * Gives the device a screen size, lets layout helpers fit rectangles to it and compares anchors,
 * margins, scales and draw orders with numbers worked out by hand. The screen's shape lives in one
 * shared device, which each test that changes it puts back. Some helpers act as soon as they are
 * added or called, others are given a frame first. Most tests build on a fixture whose screen
 * object has one unit per pixel.
 */
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/render/Sprite.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Layout.h"
#include "ui/layout/LayoutHelpers.h"
#include "ui/layout/NodeAutoScale.h"
#include "ui/layout/RectTransformExtension.h"
#include "ui/layout/SafeAreaRect.h"
#include "ui/layout/ScreenSizeAdapter.h"
#include "ui/layout/TopBottomAdapter.h"
#include "ui/layout/UIDepth.h"

#include <gmock/gmock.h>

using namespace Tolvar;
using Engine::SceneObject;
using testing::ElementsAre;

TEST(SafeAreaRect, FollowsTheScreen) {
    Engine::Device& device = Engine::Device::Get();
    const Engine::Device before = device;
    device.ScreenWidth = 1080;
    device.ScreenHeight = 2400;
    // The last two numbers are width and height: 102 / 2400 = 0.0425 is the lower anchor, (102 +
    // 2172) / 2400 = 0.9475 the upper.
    device.SafeArea = {0, 102, 1080, 2172};
    auto* object = Engine::SceneObject::Create("whole");
    const Engine::RectTransform& rect = object->AddRect();
    object->Add<SafeAreaRect>();
    EXPECT_EQ(rect.AnchorMin(), glm::vec2(0, 0.0425f));
    EXPECT_EQ(rect.AnchorMax(), glm::vec2(1, 0.9475f));
    EXPECT_EQ(rect.SizeDelta(), glm::vec2(0));

    // A width of 0 cannot be divided by, so the rectangle falls back to the whole parent.
    device.ScreenWidth = 0;
    Engine::World::Update();
    EXPECT_EQ(rect.AnchorMin(), glm::vec2(0));
    EXPECT_EQ(rect.AnchorMax(), glm::vec2(1));
    device = before;
    Engine::World::Quit();
}

TEST(UIDepth, StaysBesideItsWindow) {
    auto* window = SceneObject::Create("window");
    auto& canvas = window->Add<Engine::Canvas>();
    canvas.Order = 1000;
    auto* effect = SceneObject::Create("effect", window);
    auto& behind = effect->Add<Engine::SpriteRenderer>();
    auto& front = SceneObject::Create("front", effect)->Add<Engine::SpriteRenderer>();
    front.Order = 3;
    const auto orders = [&] { return std::vector<int>{behind.Order, front.Order}; };

    // The window's order is added to what each renderer had: 0 and 3 become 1000 and 1003. Those
    // first values stay the base, so later calls do not add up.
    auto& depth = effect->Add<UIDepth>();
    EXPECT_THAT(orders(), ElementsAre(1000, 1003));
    depth.OnSetOrder(10);
    effect->SetActive(false);
    effect->SetActive(true);  // does not raise it again
    EXPECT_THAT(orders(), ElementsAre(1010, 1013));
    canvas.Order = 2000;
    depth.OnUpdateOrder();
    EXPECT_THAT(orders(), ElementsAre(2010, 2013));
    depth.isSetEffectDepth = true;
    depth.OnUpdateOrder();
    EXPECT_THAT(orders(), ElementsAre(2010, 2010));

    auto* part = SceneObject::Create("part", window);
    auto& own = part->Add<UIDepth>();
    // As UI it gets a canvas of its own, at 2000 - 1 = 1999, which goes again with the component.
    own.IsUI = true;
    own.OnSetOrder(-1);
    EXPECT_EQ(part->Get<Engine::Canvas>()->Order, 1999);
    part->Remove(own);
    EXPECT_EQ(part->Get<Engine::Canvas>(), nullptr);
    Engine::World::Quit();
}

namespace {

/// A screen and a rectangle that fills it.
class LayoutTest : public testing::Test {
protected:
    LayoutTest() { Screen(1080, 1920); }
    ~LayoutTest() override {
        Engine::Device::Get() = mBefore;
        Engine::World::Quit();
    }
    void Screen(int pWidth, int pHeight) {
        Engine::Device& device = Engine::Device::Get();
        device.ScreenWidth = pWidth;
        device.ScreenHeight = pHeight;
        device.SafeArea = {0, 0, pWidth, pHeight};
        mScreen->AddRect().SetSize(glm::vec2(pWidth, pHeight));
    }
    /// Stretched over the screen but for margins: left, bottom, right, top.
    SceneObject& Stretched(const char* pName, const glm::vec4& pMargins = glm::vec4(0)) {
        SceneObject& object = *SceneObject::Create(pName, mScreen);
        object.AddRect().SetAnchors({0, 0}, {1, 1});
        // The far corner's offsets point inwards when negative, hence the signs: margins of 10 and
        // 40 become -10 and -40.
        object.Rect()->SetOffsets({pMargins[0], pMargins[1]}, {-pMargins[2], -pMargins[3]});
        return object;
    }
    static void Frame() {
        Engine::Clock::Tick(0.1);
        Engine::World::Update();
        Engine::World::EndFrame();
    }

    // Copied while the members are set up, before the constructor's body changes the device.
    const Engine::Device mBefore = Engine::Device::Get();
    SceneObject* mScreen = SceneObject::Create("screen");
};

}  // namespace

TEST_F(LayoutTest, MarginsAreReadAndSetWhereThereAreSome) {
    SceneObject& object = Stretched("object", {10, 30, 10, 40});
    EXPECT_EQ(RectTransformExtension::GetMargins(object, 0), glm::vec2(10));
    EXPECT_EQ(RectTransformExtension::GetMargins(object, 1), glm::vec2(30, 40));
    const glm::vec2 size = object.Rect()->Rect().Size;
    const glm::vec3 place = object.LocalPosition();
    // Ten more on the left take 10 from the width and move the middle 5 to the right.
    RectTransformExtension::SetMargins(object, 0, {20, 10});
    EXPECT_EQ(object.Rect()->Rect().Size, size - glm::vec2(10, 0));
    EXPECT_EQ(object.LocalPosition(), place + glm::vec3(5, 0, 0));

    // Margins along an axis need anchors that lie apart; where they meet in a point, reading gives
    // nothing and setting refuses.
    object.Rect()->SetAnchors({0.5f, 0}, {0.5f, 1});
    EXPECT_EQ(RectTransformExtension::GetMargins(object, 0), std::nullopt);
    EXPECT_FALSE(RectTransformExtension::SetMargins(object, 0, {1, 1}));
    EXPECT_EQ(RectTransformExtension::GetMarginType(*object.Rect()), RectTransformExtension::MarginType::BottomAndTop);
    object.Rect()->SetAnchors({0.25f, 0}, {0.5f, 1});
    EXPECT_EQ(RectTransformExtension::GetMarginType(*object.Rect()), RectTransformExtension::MarginType::None);
    EXPECT_EQ(TransformExtension::RegularFloatVal(1.23456f), 1.235f);
}

TEST_F(LayoutTest, CorrectsPlacesByTheScreensShape) {
    struct Case {
        int Height;
        float Moved;
    };
    for (const Case& one : {Case{1920, 0}, Case{2400, 0.4444f * 40}, Case{1440, -0.4445f * 40}}) {
        Screen(1080, one.Height);
        SceneObject& object = *SceneObject::Create("object", mScreen);
        object.AddRect();
        auto& adapter = object.Add<ScreenSizeAdapter>();
        adapter.adaptationMode = ScreenSizeAdapter::AdaptationMode::PositionAndSizeAdaptation;
        // The offset is multiplied by how far height / width lies from 1920 / 1080: a height of
        // 2400 gives 2.2222 - 1.7778 = 0.4444 and a move of 17.8 up, 1440 a move down.
        adapter.ratio2PositionOffsets = {{2.5f, {0, 40, 0}}};
        Frame();
        EXPECT_NEAR(object.Rect()->AnchoredPosition().y, one.Moved, 0.01f) << one.Height;
    }
}

TEST_F(LayoutTest, InterpolatesMarginsBetweenScreens) {
    struct Case {
        int Height;
        float Top;
    };
    for (const Case& one : {Case{2160, 128.57f}, Case{1620, 84.37f}, Case{2484, 159.23f}}) {
        Screen(1080, one.Height);
        SceneObject& object = Stretched("object");
        auto& adapter = object.Add<ScreenSizeAdapter>();
        adapter.adaptationMode = ScreenSizeAdapter::AdaptationMode::MarginAdaptation;
        // The third number is the top margin here, unlike in Stretched. Between the entries the
        // margin is interpolated: 2160 has the ratio 2, so 100 + 50 * 0.5714 = 128.57. Outside
        // them it grows with the ratio from the nearest entry: 100 * 1.5 / 1.7778 = 84.37 and 150
        // * 2.3 / 2.1667 = 159.23.
        adapter.marginConfigs = {{"", {{1.7778f, {0, 0, 100, 0}}, {2.1667f, {0, 0, 150, 0}}}}};
        Frame();
        EXPECT_NEAR(RectTransformExtension::GetMargins(object, 1)->y, one.Top, 0.05f) << one.Height;
        EXPECT_FALSE(adapter.SetMarginConfig(5));
        EXPECT_NE(adapter.ratioMarginInfo().find("margin = (curRatio / 1.7778)"), std::string::npos);
    }
}

TEST_F(LayoutTest, TwoRegionsShareAHighScreen) {
    Screen(1080, 2400);
    SceneObject& top = Stretched("top", {0, 0, 0, 20});
    SceneObject& bottom = Stretched("bottom");
    auto& adapter = mScreen->Add<TopBottomAdapter>();
    adapter.globalRect = mScreen;
    adapter.topRect = &top;
    adapter.bottomRect = &bottom;
    for (int i = 0; i < 3; ++i) {  // again and again: nothing adds up
        EXPECT_TRUE(adapter.TryRefresh());
        // The scale is 2400 / 1920, yet the regions meet in the middle, and the top one keeps the
        // screen's width and its margin of 20, so its rect must itself become smaller by the same
        // factor: 1180 / 1.25 = 944 high.
        EXPECT_EQ(top.LocalScale(), glm::vec3(1.25f, 1.25f, 1));
        const auto corners = top.Rect()->WorldCorners();
        EXPECT_NEAR(corners[0].y, 0, 0.01f);  // the middle
        EXPECT_NEAR(corners[2].y, 1180, 0.01f);
        EXPECT_NEAR(corners[2].x, 540, 0.01f);
        EXPECT_NEAR(bottom.Rect()->WorldCorners()[0].y, -1200, 0.01f);
        EXPECT_NEAR(bottom.Rect()->WorldCorners()[1].y, 0, 0.01f);
    }
    top.Rect()->SetAnchors({0.5f, 0}, {0.5f, 1});
    EXPECT_FALSE(adapter.TryRefresh());
}

TEST_F(LayoutTest, NodesFitTheScreen) {
    struct Case {
        int Height;
        float Adjust;
        float Scale;
    };
    // At 1500 the height is the tightest: 1500 / 1600 = 0.9375. With room to spare and no
    // adjustment the scale stays 1, though 1080 / 1000 would allow more.
    for (const Case& one : {Case{1920, 0, 1}, Case{1500, 0, 0.9375f}, Case{1920, 0.5f, 1.3f}}) {
        Screen(1080, one.Height);
        SceneObject& object = *SceneObject::Create("object", mScreen);
        auto& scaler = object.Add<NodeAutoScale>();
        scaler.contentWidth = 1000;
        scaler.contentHeight = 1600;
        scaler.designHeight = 1920;
        scaler.scaleAdjust = one.Adjust;
        scaler.AjustScale();
        EXPECT_FLOAT_EQ(object.LocalScale().x, one.Scale);
    }
}

TEST_F(LayoutTest, WhatSticksOutShrinks) {
    SceneObject& content = *SceneObject::Create("content", mScreen);
    content.AddRect().SetSize({1296, 100});  // a fifth more than the screen
    content.Add<Engine::Picture>();
    auto& fit = content.Add<NodeOverflowScaleOffset>();
    fit.RefreshScaleOffset();
    // The second call must measure the unscaled size; taking the shrunken 1080 would find that it
    // fits and return to 1.
    fit.RefreshScaleOffset();
    EXPECT_NEAR(content.LocalScale().x, 1 / 1.2f, 1e-4f);
    content.Rect()->SetSize({540, 100});
    fit.RefreshScaleOffset();
    EXPECT_EQ(content.LocalScale().x, 1);
    // Filling may also enlarge: the width allows 1080 / 540 = 2, the height far more, and the
    // smaller wins.
    fit.fillAvailableArea = true;
    fit.RefreshScaleOffset();
    EXPECT_EQ(content.LocalScale().x, 2);
}

TEST_F(LayoutTest, ColumnsEndAboveTheirLimit) {
    SceneObject& limit = *SceneObject::Create("limit", mScreen);
    limit.SetLocalPosition({0, 0, 0});
    HallActivityColumnAdapter& adapter = mScreen->Add<HallActivityColumnAdapter>();
    const auto column = [&](const char* pName) {
        SceneObject* object = SceneObject::Create(pName, mScreen);
        // With the pivot on its upper edge a column keeps its top at 500 while it is scaled, so
        // only the lower end moves. Down to the limit at 0 there is room for 500, hence the
        // expected scale of 500 / 650, about 0.77.
        object->AddRect().SetPivot({0.5f, 1});
        object->SetLocalPosition({0, 500, 0});
        auto& group = object->Add<Engine::LayoutGroup>();
        group.Align = {0.5f, 1};
        group.Spacing = {0, 10};
        return object;
    };
    adapter.leftColumn = column("left");
    adapter.rightColumn = column("right");
    adapter.bottomLimit = &limit;
    adapter.RefreshLayout();
    EXPECT_NEAR(adapter.CurrentScale(), 500.0f / 650, 1e-4f);
    EXPECT_EQ(adapter.leftColumn->LocalScale().x, adapter.CurrentScale());
}
