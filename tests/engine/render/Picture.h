#pragma once

#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace Engine {

constexpr glm::vec4 Red = {1, 0, 0, 1};
constexpr glm::vec4 Green = {0, 1, 0, 1};
constexpr glm::vec4 Blue = {0, 0, 1, 1};

/// A screen of 100 by 100 pixels that shows the world from (0, 0) to (10, 10), and what it looks like there.
class PictureTest : public testing::Test {
protected:
    PictureTest() {
        Device::Get().ScreenWidth = Device::Get().ScreenHeight = 100;
        Clock::StartFixed();
        EXPECT_TRUE(Display::Open(false));
        SceneObject* eye = SceneObject::Create("camera");
        eye->Tag = "MainCamera";
        eye->SetPosition({5, 5, -10});
        mCamera = &eye->Add<Camera>();
    }
    ~PictureTest() override { World::Quit(); }

    /// Draws a frame. When the environment variable PICTURES names a folder, the picture can be looked at there.
    void Draw() {
        Display::RunFrame();
        mPixels = Display::Screen().ReadPixels();
        if (const char* folder = std::getenv("PICTURES")) {
            auto* test = testing::UnitTest::GetInstance()->current_test_info();
            WriteFile(std::filesystem::path(folder) / (std::string(test->name()) + ".png"), Display::Screen().ToPng());
        }
    }
    /// The colour at a place in the world, as 0xrrggbb.
    int At(float pX, float pY) const {
        size_t pixel = (static_cast<size_t>(pY * 10) * 100 + static_cast<size_t>(pX * 10)) * 4;
        return mPixels[pixel] << 16 | mPixels[pixel + 1] << 8 | mPixels[pixel + 2];
    }

    static std::shared_ptr<Sprite> White() {
        auto texture = Texture::Create(2, 2);
        texture->Write(std::vector<uint8_t>(16, 255));
        auto sprite = Sprite::Create(texture);
        sprite->PixelsPerUnit = 2;
        return sprite;
    }
    /// A square around a place.
    template <class T = SpriteRenderer>
    T& Square(glm::vec2 pPlace, float pSize, const glm::vec4& pColor = glm::vec4(1), int pOrder = 0) {
        SceneObject* object = SceneObject::Create("square");
        object->SetPosition({pPlace, 0});
        object->SetLocalScale(pSize);
        T& square = object->Add<T>();
        square.Sprite = mWhite;
        square.Color = pColor;
        square.Order = pOrder;
        return square;
    }

    Camera* mCamera;
    std::shared_ptr<Sprite> mWhite = White();
    std::vector<uint8_t> mPixels;
};

}  // namespace Engine
