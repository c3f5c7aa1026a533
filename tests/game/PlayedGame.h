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
        while (CanPlay()) {
            Swap();
            Until([] { return CanPlay() || IsWon(); });
        }
        ASSERT_TRUE(IsWon());
    }
    static bool IsWon() {
        using namespace Eliminate;
        return Env().Context.Has<LevelStateMgr>() && Env().LogicApi->GetLevelState() == LevelState::Success;
    }
    /// The next move is the last one; it may still win the level.
    static void RunOutOfMoves() {
        Env().Context.Get<Eliminate::StepMgr>().CurStep = 1;
        Swap();
        ASSERT_TRUE(Until([] { return IsShowing("LevelFail") || IsWon(); }));
        Frames(30);
    }

    static void Look(const std::string& pName) {
        if (const char* folder = std::getenv("PICTURES")) {
            Engine::Display::RunFrame();
            Engine::WriteFile(std::filesystem::path(folder) / (pName + ".png"), Engine::Display::Screen().ToPng());
        }
    }
};

}  // namespace Tolvar
