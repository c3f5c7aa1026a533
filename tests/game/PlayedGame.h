#pragma once

#include "tests/game/RunningGame.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace Tolvar {

/// Whatever the game logs as an error fails the test. When the environment variable PICTURES names a folder, Look()
/// puts what is seen there.
class PlayedGame : public testing::Test, protected RunningGame {
protected:
    ~PlayedGame() override { EXPECT_TRUE(mErrors.empty()) << mErrors.front(); }

    /// With a few pieces of each goal.
    static void Win() {
        using namespace Eliminate;
        for (auto& [goal, count] : Env().Context.Get<GoalMgr>().Data) {
            count = 3;
        }
        const auto isOver = [] { return Env().Context.Get<LevelStateMgr>().State == LevelState::Success; };
        while (CanPlay()) {
            Swap();
            Until([&] { return CanPlay() || isOver(); });
        }
        ASSERT_TRUE(isOver());
    }

    static void Look(const std::string& pName) {
        if (const char* folder = std::getenv("PICTURES")) {
            Engine::Display::RunFrame();
            Engine::WriteFile(std::filesystem::path(folder) / (pName + ".png"), Engine::Display::Screen().ToPng());
        }
    }
};

}  // namespace Tolvar
