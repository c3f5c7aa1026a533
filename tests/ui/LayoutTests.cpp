#include "engine/render/Sprite.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "ui/layout/SafeAreaRect.h"
#include "ui/layout/UIDepth.h"

#include <gmock/gmock.h>

using namespace Tolvar;
using Engine::SceneObject;
using testing::ElementsAre;

TEST(SafeAreaRect, FollowsTheScreen) {
    Engine::Device& device = Engine::Device::Get();
    const Engine::Device before = device;
    device.ScreenHeight = 2400;
    device.SafeArea = {0, 102, 1080, 2172};
    auto* object = Engine::SceneObject::Create("whole");
    const Engine::RectTransform& rect = object->AddRect();
    object->Add<SafeAreaRect>();
    EXPECT_EQ(rect.AnchorMin(), glm::vec2(0, 0.0425f));
    EXPECT_EQ(rect.AnchorMax(), glm::vec2(1, 0.9475f));
    EXPECT_EQ(rect.SizeDelta(), glm::vec2(0));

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
    own.IsUI = true;
    own.OnSetOrder(-1);
    EXPECT_EQ(part->Get<Engine::Canvas>()->Order, 1999);
    part->Remove(own);
    EXPECT_EQ(part->Get<Engine::Canvas>(), nullptr);
    Engine::World::Quit();
}
