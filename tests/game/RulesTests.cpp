/*
 * Runs small Lua scripts against the player's data in the running game, and checks a condition
 * after each. The first script defines the words that the cases use. The cases run in order on one
 * player and one set of globals, so a case finds the clock and the values that earlier ones have
 * left. At the end a real tap checks that the sound setting reaches both the native side and the
 * scripts.
 */
#include "audio/AudioController.h"
#include "lua/LuaMgr.h"
#include "tests/game/PlayedGame.h"

using namespace Tolvar;

/// What a player has after something has happened; all of it in the words of scripts. Tomorrow(days) moves the clock that
/// they see.
TEST_F(PlayedGame, ScriptsKeepTheRulesOfWhatIsOwned) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
    const auto run = [](const std::string& pScript, const char* pName) { LuaMgr::LuaEnv->Run(pScript, pName); };
    // With a date, os.time answers as before; without one, it adds the days set by Tomorrow.
    // Tomorrow sets the distance and does not add to it, so Tomorrow(0) is the true clock again.
    // RoundOf counts whole rounds since 1 January 2026: three days later, RoundOf(2, 2) is 3 // 2
    // = 1. Win sets both rounds by the present clock first, as if the level had begun just then.
    run(R"(
        local now, ahead = os.time, 0
        os.time = function(date) return date and now(date) or now() + ahead end
        function Tomorrow(days) ahead = days * 24 * 60 * 60 end
        function Event(id) return Rows("ActivityNew")[id] end
        function RoundOf(id, days) return (os.time() - os.time {year = 2026, month = 1, day = 1, hour = 0}) // (days * 86400) end
        function Win(steps)  -- a level that has begun just now
            Player.rounds = {RoundOf(1, 3), RoundOf(2, 2)}
            Activities.Win(steps)
        end
        function Boosters() return Player.magic[1] + Player.magic[2] + Player.magic[3] end
    )",
        "words");
    // Hearts show the arithmetic: 41 minutes hold two spans of 20, so 2 hearts become 4. In the
    // case of the wandering clock, day 30 is round 10 of three days, while days 3, 300, 6, 33 and
    // 9 fall into rounds 1, 100, 2, 11 and 3, so none of those wins may touch its points. The
    // streaks 0 to 5 give 0, 1, 2, 3, 0, 1. The last case changes rows of the asset table, which
    // cases after it would meet.
    const struct {
        // Happens holds statements and Holds a single expression, since it is put behind an equals
        // sign.
        const char *Name, *Happens, *Holds;
    } cases[] = {
        {"hearts grow", "Player.hearts, Player.heartTime = 2, os.time() - 41 * 60", "Player.Hearts() == 4"},
        {"hearts do not wait for a clock that was set back", "Player.hearts, Player.heartTime = 2, os.time() + 99999",
         "Player.Hearts() == 2 and Player.SecondsToHeart() <= 20 * 60"},
        {"a change that fails changes nothing, and nobody holds copies",
         "Tree = {id = 1, land = 100} Player.home.decorations = {Tree} Player.gold = 5 "
         "pcall(Player.Change, function() Player.AddGold(7) Player.home.decorations = {} Tree.id = 2 error('no') end)",
         "Player.gold == 5 and Player.home.decorations[1] == Tree and Tree.id == 1"},
        {"a race that is over pays the best",
         "Player.gold, Player.level = 0, 40 Player.magic = {0, 0, 0} "
         "Player.activities.a2 = {round = -1, points = 99999, seed = 1} Activities.Settle()",
         "Player.activities.a2.result.place == 1 and Player.gold + Boosters() > 0"},
        {"a race is paid once, whatever the clock says",
         "Player.activities.a2 = {round = RoundOf(2, 2), points = 99999, seed = 1} Tomorrow(3) Activities.Settle() "
         "Paid = Player.gold Tomorrow(0) Activities.Settle() Tomorrow(2) Activities.Settle()",
         "Player.gold == Paid"},
        {"a race that a wrong clock has ended goes on, and pays what a better place brings more",
         "Tomorrow(0) Player.activities.b2, Player.activities.a2 = nil, {round = RoundOf(2, 2), points = 2500, seed = "
         "2} Before = Player.gold "
         "Tomorrow(365) Activities.Settle() Third = Player.activities.a2.result.place Paid = Player.gold "
         "Tomorrow(0) Points = Activities.Progress(Event(2)) Player.activities.a2.points = 99999 "
         "Tomorrow(2) Activities.Settle()",
         "Third > 1 and Points == 2500 and Player.activities.a2.result.place == 1 and Paid > Before and "
         "Player.gold - Before == Activities.Prizes(Event(2))[1][1].count"},
        {"points are there again when a clock that was set back is right",
         "Tomorrow(30) Player.activities.a1 = {round = RoundOf(1, 3), points = 700, seed = 1} Tomorrow(3) "
         "Earlier = Activities.Progress(Event(1)) Win(0) Tomorrow(30)",
         "Earlier == 0 and Player.activities.a1.points == 0 and Activities.Progress(Event(1)) == 700"},
        {"a clock that wanders about takes nobody's points, and no race is paid twice",
         "Tomorrow(30) Player.activities = {} Player.activities.a1 = {round = RoundOf(1, 3), points = 6900, seed = 1} "
         "Player.activities.a2 = {round = RoundOf(2, 2), points = 99999, seed = 1} "
         "Tomorrow(60) Activities.Settle() Paid = Player.gold + Boosters() "
         "for _, days in ipairs {3, 300, 6, 33, 9} do "
         "Tomorrow(days) Win(1) end "
         "Tomorrow(60) Activities.Settle() Tomorrow(30)",
         "Activities.Progress(Event(1)) == 6900 and Activities.Progress(Event(2)) == 99999 and "
         "Player.gold + Boosters() == Paid"},
        {"another race has rivals and points of its own", "Other = setmetatable({Type = 4}, {__index = Event(2)})",
         "#Activities.Standings(Other) == 5 and Activities.Progress(Other) == 0"},
        {"a streak brings more after each of three wins",
         "Tomorrow(0) Player.level = 9 Gifts = '' "
         "for wins = 0, 5 do Player.streak = wins Gifts = Gifts .. LevelMgr.GetCurWinStreak() end",
         "Gifts == '012301'"},
        {"stages are stars", "for _, one in ipairs(Buildings.On(Ground.row)) do Player.home.buildings[one.Id] = 3 end",
         "Earnings.StarsOf(Ground.row) > 1"},
        {"guests pay", "Player.cash = 0 Buildings.ReceiveFrom(Rows('Building')[1])", "Player.cash == 3"},
        {"levels won at once are followed by harder ones", "Player.difficulty.first, Player.difficulty.lost = 10, 0",
         "DDAMgr.GetDDAIndex(5) == 1"},
        {"a house needs no parts that move",
         "Player.home.decorations = {} "
         "for _, one in ipairs(Buildings.On(Ground.row)) do Rows('MetaAsset')[one.AssetID].BuildPart = '' end "
         "HomeWorld.ShowLand(Ground.row.Id, true)",
         "Ground.isFinished"},
    };
    for (const auto& each : cases) {
        // The name of the case is also the name of the script, so that an error in Lua tells where
        // it belongs.
        run(std::string(each.Happens) + " Held = " + each.Holds, each.Name);
        // A result that cannot be read as a boolean counts as not held.
        EXPECT_TRUE(LuaMgr::LuaDriverEnv.Get<bool>("Held").value_or(false)) << each.Name;
    }
    Frames(10);
    Tap("GameHall", "Tra_Safe/Tra_Right/Btn_Setting");
    ASSERT_TRUE(Until([] { return IsShowing("Setting"); }));
    Tap("Setting", "Tra_Anim/Btn_Sound");
    EXPECT_TRUE(AudioController::Instance().IsMuteSound);
    // Here the default is true, so that a missing value fails as well.
    EXPECT_FALSE(LuaMgr::LuaDriverEnv.Get<bool>("Player.sound").value_or(true));
}
