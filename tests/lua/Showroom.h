/*
 * Builds a data folder out of links, with a fixed clock and a screen, for tests that draw real
 * scenes, and takes it down again. The constructor fills the folder and points the engine at it
 * before it opens the display. A test then runs frames and looks at the screen, and the destructor
 * ends the world before the folder goes.
 */
#pragma once

#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/render/Display.h"
#include "engine/scene/Scene.h"
#include "framework/core/ZelDriver.h"
#include "resources/AssetNames.h"
#include "resources/ResService.h"

#include <gtest/gtest.h>

#include <unistd.h>

/// The scenes of tests/lua/showroom beside the data that ships, on a screen of 540 by 960 pixels. When the environment
/// variable PICTURES names a folder, they can be looked at there.
class Showroom : public testing::Test {
protected:
    Showroom() {
        std::filesystem::create_directories(mData);
        for (const auto& entry : std::filesystem::directory_iterator(mShipped)) {
            // The targets are made absolute because a relative link would be resolved from the
            // temporary folder, not from where the test runs.
            std::filesystem::create_symlink(std::filesystem::absolute(entry.path()), mData / entry.path().filename());
        }
        std::filesystem::create_symlink(std::filesystem::absolute("tests/lua/showroom"), mData / "showroom");
        Engine::Folders::Get().Data = mData;
        assetpack::RefreshAssetNames();
        Engine::Device::Get().ScreenWidth = 540;
        Engine::Device::Get().ScreenHeight = 960;
        Engine::Clock::StartFixed();
        ZelFramework::Core::ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>();
        // ASSERT_TRUE returns from its function in a way that a constructor does not allow.
        EXPECT_TRUE(Engine::Display::Open(false));
    }
    ~Showroom() override {
        Engine::World::Quit();
        Engine::Folders::Get().Data = mShipped;
        assetpack::RefreshAssetNames();
        // Removes the links, not the shipped files they point to.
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

    const std::filesystem::path mShipped = Engine::Folders::Get().Data;
    const std::filesystem::path mData = std::filesystem::temp_directory_path() / "showroom-test";
};
