/*
 * Checks helpers that act on a whole object tree or on the screen: sorting orders, render size by
 * quality, and graying. The screen tests draw real pictures and read pixels back.
 */
#include "engine/render/Particles.h"
#include "engine/ui/Graphics.h"
#include "framework/scene/ResolutionScale.h"
#include "framework/scene/ViewUtil.h"
#include "tests/engine/render/Picture.h"

namespace ZelFramework::Utility {
namespace {

TEST(ViewUtil, SortsWhatIsSwitchedOffToo) {
    Engine::SceneObject& root = *Engine::SceneObject::Create("root");
    auto& canvas = root.Add<Engine::Canvas>();
    Engine::SceneObject& child = *Engine::SceneObject::Create("child", &root);
    auto& particles = child.Add<Engine::ParticleSystem>();
    child.SetActive(false);
    ViewUtil::SetSortingOrder(root, 5);
    // The type argument limits the change to particle systems: the canvas keeps 5 while the
    // particles get 5 + 2 = 7, although their object is inactive.
    ViewUtil::AddSortingOrder<Engine::ParticleSystem>(root, 2);
    EXPECT_EQ(canvas.Order, 5);
    EXPECT_EQ(particles.Order, 7);
    ViewUtil::SetSortingOrder(root, HEnum::UILayer::Popup, 3);
    // The layer contributes 6000 and the given order 3; the earlier 7 is replaced, not added to.
    EXPECT_EQ(particles.Order, 6003);
    root.DestroyNow();
}

using ScreenTest = Engine::PictureTest;

TEST_F(ScreenTest, SmallScreensKeepEnoughPixels) {
    Engine::Device& device = Engine::Device::Get();
    // A copy by value, because the device is shared by the whole process and has to be put back
    // for the tests that follow.
    const Engine::Device old = device;
    for (auto [width, height, setQuality, pixels] :
         {std::tuple(480, 800, &SetLowQuality, glm::ivec2(360, 640)), {1080, 2400, &SetMediumQuality, {899, 1999}}}) {
        device.ScreenWidth = width;
        device.ScreenHeight = height;
        setQuality();
        // The two sides need not shrink alike: 480x800 becomes 360x640, factors 0.75 and 0.8,
        // while the larger screen shrinks by about 0.83 both ways.
        EXPECT_EQ(glm::ivec2(Engine::Display::Screen().Width(), Engine::Display::Screen().Height()), pixels);
    }
    device = old;
    Engine::Display::SetRenderSize(0, 0);
}

TEST_F(ScreenTest, TakesTheColoursAway) {
    Engine::SceneObject& root = *Engine::SceneObject::Create("canvas");
    auto& canvas = root.Add<Engine::Canvas>();
    canvas.ReferenceSize = {100, 100};
    Engine::SceneObject& object = *Engine::SceneObject::Create("picture", &root);
    object.AddRect().SetSizeDelta({50, 50});
    auto& picture = object.Add<Engine::Picture>();
    picture.Color = {1, 0, 0, 1};
    Draw();
    EXPECT_EQ(At(5, 5), 0xFF0000);
    ViewUtil::SetGrayEnabled(root, true);
    Draw();
    // Pure red becomes its brightness: 0.299 * 255 is about 76, or 0x4C in each channel.
    EXPECT_EQ(At(5, 5), 0x4C4C4C);
    ViewUtil::SetGrayEnabled(root, false);
    Draw();
    EXPECT_EQ(At(5, 5), 0xFF0000);
    EXPECT_FALSE(picture.RaycastTarget);
}

}  // namespace
}  // namespace ZelFramework::Utility
