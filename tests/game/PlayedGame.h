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

    /// Plays the level until it is won. Its goals are made small, and it always has moves left.
    static void Win() {
        using namespace Eliminate;
        // The developers' button lies on the first column of broad boards.
        Managers::LuaUI->GetLayerTrans(ZelFramework::HEnum::UILayer::Test)->SetActive(false);
        for (auto& [goal, count] : Env().Context.Get<GoalMgr>().Data) {
            count = 3;
        }
        for (int moves = 0; moves < 60 && CanPlay(); ++moves) {
            int& steps = Env().Context.Get<StepMgr>().CurStep;
            steps = std::max(steps, 2);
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

    /// Another program is in front meanwhile.
    static void StayAway(double pSeconds) {
        Engine::World::Pause(true);
        const float scale = Engine::Clock::TimeScale();
        Engine::Clock::SetTimeScale(0);  // only the real time goes on
        Engine::Clock::Tick(pSeconds);
        Engine::Clock::SetTimeScale(scale);
        Engine::World::Pause(false);
    }

    static void Look(const std::string& pName) {
        if (const char* folder = std::getenv("PICTURES")) {
            Engine::Display::RunFrame();
            Engine::WriteFile(std::filesystem::path(folder) / (pName + ".png"), Engine::Display::Screen().ToPng());
        }
    }
};

}  // namespace Tolvar
