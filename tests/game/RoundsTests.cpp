/*
 * Goes twice through the small games and a level, and compares the root objects of all scenes
 * after each round. What stays behind shows up as a new name or a higher count.
 */
#include "engine/scene/Scene.h"
#include "lua/LuaMgr.h"
#include "tests/game/PlayedGame.h"

#include <map>

using namespace Tolvar;

namespace {

/// Counts the root objects of all scenes by name. Pooled objects lie below roots, and do not count.
std::map<std::string, int> Roots() {
    std::map<std::string, int> roots;
    for (const auto& scene : Engine::Scene::All()) {
        for (const Engine::SceneObject* root : scene->Roots()) {
            ++roots[root->Name];
        }
    }
    return roots;
}

}  // namespace

TEST_F(PlayedGame, GoingAroundLeavesNothingBehind) {
    ASSERT_TRUE(InHall());
    // Raises the level and marks the introductions as seen, so that the three buttons are there
    // and nothing covers the games.
    LuaMgr::LuaEnv->Run(
        "Player.Change(function() Player.level = 20 Player.introduced = {pinball = true, coinpusher = true, "
        "cleanup = true} end) GameHallView.ShowButtons()",
        "test");
    Frames(30);
    std::map<std::string, int> before;
    for (int round = 0; round < 2; ++round) {
        for (const char* game : {"PinBall", "CoinPusher", "Cleanup"}) {
            Tap("GameHall", (std::string("Tra_Safe/Tra_Left/Btn_") + game).c_str());
            ASSERT_TRUE(Until([&] { return IsShowing(game); }));
            Frames(30);
            Tap(game, "Tra_Safe/Btn_Back");
            ASSERT_TRUE(Until([] { return IsShowing("GameHall"); }));
            Frames(30);
        }
        ASSERT_TRUE(EnterLevel());
        LuaMgr::Call("LuaHelper.BackToGameHall");
        ASSERT_TRUE(InHall());
        // Gives objects that are on their way out time to go.
        Frames(120);
        // The first round only sets the measure, as a first visit may create things that are meant
        // to stay.
        if (round > 0) {
            EXPECT_EQ(Roots(), before);
        }
        before = Roots();
    }
}
