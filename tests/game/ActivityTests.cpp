#include "lua/LuaMgr.h"
#include "tests/game/PlayedGame.h"

#include <gmock/gmock.h>

using namespace Tolvar;
using namespace Tolvar::Eliminate;

namespace {

struct LevelWithEvents : PlayedGame {
    /// As a player who has come that far.
    void Begin(int pLevel, int pStreak) {
        ASSERT_TRUE(InHall());
        const auto player = LuaMgr::LuaDriverEnv.Get<Engine::ScriptRef>("Player");
        player->Set("level", pLevel);
        player->Set("streak", pStreak);
        // Who has taken part before still may.
        LuaMgr::LuaEnv->Run(
            "Player.activities = {a1 = {round = 0, points = 0, seed = 1}, a2 = {round = 0, points = 0, seed = 1}}",
            "test");
        LuaMgr::Call("LevelMgr.SetLevel");
        LuaMgr::Call("GameHallView.ShowButtons");
        Frames(2);
        Look("hall-events");
        Tap("GameHall", "Btn_Play");
    }
    static int CountProps() {
        int count = 0;
        Env().LogicApi->EachGrid([&](Entity& pGrid) {
            const Entity* cell = pGrid.CellIn<Mid>();
            count += cell && LogicApi::CheckIsProp(cell->Get<Cell>().CellType);
        });
        return count;
    }
    static int Points(const std::string& pEvent) {
        return LuaMgr::LuaDriverEnv.Get<int>("Player.activities." + pEvent + ".points").value_or(0);
    }
};

}  // namespace

TEST_F(LevelWithEvents, AWinningStreakBringsSpecialPiecesOutOfABox) {
    Begin(5, 3);
    ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing) && Env().Context.Has<LevelStateMgr>(); }));
    for (int i = 0; i < 12; ++i) {
        Frames(20);
        Look("streak" + std::to_string(i));
    }
    ASSERT_TRUE(Until(CanPlay));
    EXPECT_GE(CountProps(), 4);
}

TEST_F(LevelWithEvents, AWonLevelPaysWhatItsEventsHaveCounted) {
    Begin(6, 0);
    ASSERT_TRUE(Until(CanPlay));
    Swap();
    Look("counted");
    ASSERT_TRUE(Until(CanPlay));
    LuaMgr::LuaEnv->Run("local race = Player.activities.a2 race.round, race.points = race.round - 1, 100000",
                        "it ends meanwhile");
    LuaMgr::LuaEnv->Run("Player.activities.a1.points = 1499", "a goal is near");
    Win();
    Frames(100);
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Player.activities.b2.result.place"), 1);
    LuaMgr::LuaEnv->Run("Player.activities.b2.result = nil", "seen");
    EXPECT_GT(Points("a1"), 1499);  // strawberries
    EXPECT_THAT(LuaMgr::LuaDriverEnv.Get<std::vector<std::string>>("Activities.gained")->front(),
                testing::HasSubstr("\n1500 reached:  +50 gold"));
    EXPECT_GT(Points("a2"), 0);  // for moves that are left
    ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing) && IsShowing("LevelReward"); }, 60));
    Frames(120);
    Look("events-shown");
    ASSERT_TRUE(ToHall());
    Frames(30);
    for (const char* button : {"Strawberries", "Race"}) {
        Tap("GameHall", ("Tra_Safe/Tra_Right/Btn_" + std::string(button)).c_str());
        ASSERT_TRUE(Until([] { return IsShowing("Activity"); }));
        Frames(30);
        Look(button);
        Tap("Activity", "Tra_Anim/Btn_Close");
        Frames(30);
    }
}
