#pragma once

#include "engine/core/Files.h"
#include "tests/widgets/lists/ListScene.h"

#include <gmock/gmock.h>

#include <cstdlib>

/// When the environment variable PICTURES names a folder, the last picture of each test can be looked at there.
struct ListTest : testing::Test, ListScene {
    ~ListTest() override {
        if (const char* folder = std::getenv("PICTURES")) {
            const char* name = testing::UnitTest::GetInstance()->current_test_info()->name();
            Engine::WriteFile(std::filesystem::path(folder) / (std::string(name) + ".png"),
                              Engine::Display::Screen().ToPng());
        }
    }
};
