/*
 * A test fixture that opens the display at a fixed size and with a fixed clock, so that scenes can
 * be drawn and their pixels compared. It builds a temporary data folder out of links to the
 * shipped data and to the test scenes. Tests load a scene, let some frames pass and then look at
 * the whole screen or at the part an object covers.
 */
#pragma once

#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/scene/Scene.h"
#include "framework/core/ZelDriver.h"
#include "resources/AssetNames.h"
#include "resources/ResService.h"

#include <gtest/gtest.h>
#include <glm/common.hpp>

#include <unistd.h>

/// The scenes of tests/showroom beside the data that ships, on a screen of 540 by 960 pixels. When the environment
/// variable PICTURES names a folder, they can be looked at there.
class Showroom : public testing::Test {
protected:
    Showroom() {
        std::filesystem::create_directories(mData);
        for (const auto& entry : std::filesystem::directory_iterator(mShipped)) {
            // The target has to be absolute, since a relative one would be resolved from the
            // link's own folder. Creating a link throws if the name is taken, so the folder must
            // be gone after each test.
            std::filesystem::create_symlink(std::filesystem::absolute(entry.path()), mData / entry.path().filename());
        }
        // Found relative to the working directory, so the tests have to be started from the folder
        // that contains tests.
        std::filesystem::create_symlink(std::filesystem::absolute("tests/showroom"), mData / "showroom");
        Engine::Folders::Get().Data = mData;
        assetpack::RefreshAssetNames();
        Engine::Device::Get().ScreenWidth = 540;
        Engine::Device::Get().ScreenHeight = 960;
        Engine::Clock::StartFixed();
        ZelFramework::Core::ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>();
        EXPECT_TRUE(Engine::Display::Open(false));
    }
    ~Showroom() override {
        Engine::World::Quit();
        ZelFramework::Core::ZelDriver::GlobalResSvc = nullptr;
        Engine::Folders::Get().Data = mShipped;
        assetpack::RefreshAssetNames();
        // Removes the links and not what they point to, so the shipped data stays.
        std::filesystem::remove_all(mData);
    }

    static void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            Engine::Display::RunFrame();
        }
    }
    static std::vector<uint8_t> Look(const char* pName) {
        if (const char* folder = std::getenv("PICTURES")) {
            Engine::WriteFile(std::filesystem::path(folder) / pName, Engine::Display::Screen().ToPng());
        }
        return Engine::Display::Screen().ReadPixels();
    }

    /// What the screen shows where an object has its rectangle.
    static std::vector<uint8_t> Seen(const Engine::SceneObject& pObject) {
        const Engine::Texture& screen = Engine::Display::Screen();
        const std::vector<uint8_t> pixels = screen.ReadPixels();
        const glm::vec2 size(screen.Width(), screen.Height());
        // Starts with the box inside out and lets each corner widen it, within the screen. Corners
        // at x = -20 and 100 give 0 to 100. An object wholly beyond an edge gets a box without
        // area, and so no pixels.
        glm::vec2 low = size;
        glm::vec2 high(0);
        for (const glm::vec3& corner : pObject.Rect()->WorldCorners()) {
            const glm::vec2 place(Engine::Camera::Main()->WorldToScreen(corner));
            low = glm::clamp(place, glm::vec2(0), low);
            high = glm::clamp(place, high, size);
        }
        std::vector<uint8_t> seen;
        for (auto row = static_cast<int>(low.y); row < static_cast<int>(high.y); ++row) {
            // Four bytes for each pixel, rows one after the other.
            const auto start = pixels.begin() + 4 * (row * screen.Width() + static_cast<int>(low.x));
            seen.insert(seen.end(), start, start + 4 * static_cast<int>(high.x - low.x));
        }
        return seen;
    }
    /// Whether an object looks different some frames later.
    static bool Changes(const Engine::SceneObject& pObject, int pFrames) {
        // Compares what the screen shows there, so something moving in front of the object or
        // behind it counts as well. An object off the screen does not change.
        const std::vector<uint8_t> before = Seen(pObject);
        Frames(pFrames);
        return Seen(pObject) != before;
    }

    const std::filesystem::path mShipped = Engine::Folders::Get().Data;
    const std::filesystem::path mData = std::filesystem::temp_directory_path() / "showroom-test";
};
