#include "engine/scene/Scene.h"
#include "engine/scene/RectTransform.h"
#include "ui/layout/SafeAreaRect.h"

#include <gtest/gtest.h>

using namespace Tolvar;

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
