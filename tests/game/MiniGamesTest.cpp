/*
 * Plays the marble game as a user would, with touches on a running game, and reads the results
 * from the game's manager. Enter() must come first: it goes from the hall into the game and waits
 * until marbles may be fired; Shoot() then aims and releases, and Blocks() gives a board that can
 * be compared. One test follows the count of targets through the levels, the other stops and
 * starts the whole game and expects the same board again.
 */
#include "engine/scene/Scene.h"
#include "lua/LuaMgr.h"
#include "minigames/Common.h"
#include "minigames/pinball/PinBallController.h"
#include "minigames/pinball/PinBallGameManager.h"
#include "tests/game/PlayedGame.h"

using namespace Tolvar;
using PinBall::PinBallGameManager;

namespace {

class MarbleGame : public PlayedGame {
protected:
    // Looked up at each call instead of being kept, so that nothing holds on to the manager from
    // before a Stop() and Start().
    static PinBallGameManager& Game() { return *PinBallGameManager::Instance; }
    static void Run(const std::string& pScript) { LuaMgr::LuaEnv->Run(pScript, "test"); }

    /// From the hall.
    void Enter() {
        ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
        Run("Player.Change(function() Player.level = 20 Player.tokens = 1000 end) GameHallView.ShowButtons()");
        Frames(30);
        Tap("GameHall", "Tra_Safe/Tra_Left/Btn_PinBall");
        ASSERT_TRUE(Until([] { return IsShowing("PinBall") && Game().CanFire; }));
    }
    static void Wait(int pFrames) {
        for (int i = 0; i < pFrames; ++i) {
            FrameUnseen();
        }
    }
    /// Towards a place given as parts of the screen.
    static void Shoot(float pX, float pY) {
        const Engine::Device& device = Engine::Device::Get();
        Engine::InputFeed::Press(
            {pX * static_cast<float>(device.ScreenWidth), pY * static_cast<float>(device.ScreenHeight)});
        Wait(3);
        Engine::InputFeed::Release();
        Wait(2);
    }
    // Cell ids with the hits each block still bears. The map is sorted by id, so two boards
    // compare equal whatever order the export has.
    static std::map<int, int> Blocks() {
        std::map<int, int> blocks;
        for (const auto& block : Game().ExportAliveBlocksForSave()) {
            blocks[*block.cellId] = *block.hp;
        }
        return blocks;
    }
};

}  // namespace

TEST_F(MarbleGame, TwoHundredShotsOverAllLevels) {
    Enter();
    MiniGames::Chance::Seed(7);
    const int levels = Game().levelManifest->Count();
    ASSERT_EQ(levels, 20);
    int targets = 0, broken = 0;
    // The listener lowers the test's own count before it compares: with 12 targets the first
    // report must say 11. A block reported twice would put the two counts apart.
    Game().OnTargetBlockEliminated.Add([&](int pLeft, int) {
        EXPECT_EQ(pLeft, --targets) << "each counts once";
        ++broken;
    });
    for (int level = 0; level < levels; ++level) {
        Run("Player.games.pinball = {level = " + std::to_string(level) + ", best = 0} PinBallView.Load(" +
            std::to_string(level) + ")");
        ASSERT_TRUE(Until([&] { return Game().CurrentLevelIndex == level && Game().CanFire; }));
        targets = Game().GetTargetBlockCount();
        EXPECT_GT(targets, 0);
        for (int shot = 0; shot < 10 && Game().CurrentLevelIndex == level && targets > 0; ++shot) {
            // Eight directions from 0.15 to 0.85 of the width; shots 8 and 9 repeat the first two.
            Shoot(0.15f + 0.1f * static_cast<float>(shot % 8), 0.55f);
            for (int i = 0; i < 60; ++i) {
                Wait(2);
                for (const auto* marble : Engine::Scene::FindAll<PinBall::PinBallController>()) {
                    const glm::vec3 place = marble->Owner().Position();
                    ASSERT_TRUE(std::abs(place.x) < 4.1f && place.z < 14.5f) << "through a wall in level " << level;
                }
            }
            if (shot == 4) {
                Look("marbles" + std::to_string(level));
            }
        }
        // A level may have ended with the last shot: the next one is there before this one's end is asked for.
        Until([&] { return targets > 0 || Game().CurrentLevelIndex != level; });
    }
    EXPECT_GT(broken, 100);
}

TEST_F(MarbleGame, AStoppedGameGoesOnAndEqualTouchesMakeEqualGames) {
    const auto play = [&] {
        Enter();
        MiniGames::Chance::Seed(3);
        for (int shot = 0; shot < 3; ++shot) {
            Shoot(0.3f + 0.2f * static_cast<float>(shot), 0.5f);
            Wait(120);
        }
        return Blocks();
    };
    const auto first = play();
    // Something must have been broken, or the comparison after the restart would prove nothing.
    EXPECT_LT(first.size(), Game().CurrentLevelData()->blocks.size());
    Stop();  // as if the phone had died: nobody leaves the game
    Start(0);
    Enter();
    EXPECT_EQ(Blocks(), first);

    Wait(5);
    // The saved game is put back to level 0, so that the second play() does not go on with the
    // broken board.
    Run("Player.Change(function() Player.games.pinball = {level = 0, best = 0} end)");
    Stop();
    Start(0);
    EXPECT_EQ(play(), first);
}
