/*
 * Plays whole levels while events run, and checks what the events count, pay and announce. The
 * tests write the player's state straight into the Lua tables, drive the game through taps, swaps
 * and wins, and read the results back from Lua or from labels on screen. Because the game advances
 * only when frames are run, steps are separated by Until or Frames. Several tests move the clock
 * or restart the game between a level's beginning and its end, as rounds depend on both.
 */
#include "engine/ui/Graphics.h"
#include "guide/GuideModule.h"
#include "lua/LuaMgr.h"
#include "platform/LocalNotifications.h"
#include "tests/game/PlayedGame.h"
#include "widgets/dialogs/TipsUtil.h"
#include "world/map/BrickStack.h"

#include <gmock/gmock.h>

using namespace Tolvar;
using namespace Tolvar::Eliminate;

namespace {

struct LevelWithEvents : PlayedGame {
    /// As a player who has come that far.
    void Begin(int pLevel, int pStreak) {
        // A failed assertion leaves only Begin, not the test that called it; the test then runs on
        // to its own first wait.
        ASSERT_TRUE(InHall());
        const auto player = LuaMgr::LuaDriverEnv.Get<Engine::ScriptRef>("Player");
        player->Set("level", pLevel);
        player->Set("streak", pStreak);
        // Who has taken part before still may.
        LuaMgr::LuaEnv->Run(
            "Player.activities = {a1 = {round = 0, points = 0, seed = 1}, a2 = {round = 0, points = 0, seed = 1}}",
            "test");
        // The level and the hall's buttons are set up again from the values just written, so this
        // has to come after them and before the tap on the play button.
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
            // A grid without a middle cell gives a null pointer and adds 0; otherwise the
            // condition adds 1 for a prop.
            count += cell && LogicApi::CheckIsProp(cell->Get<Cell>().CellType);
        });
        return count;
    }
    static void Run(const char* pScript) { LuaMgr::LuaEnv->Run(pScript, "test"); }
    static std::string Text(const char* pWindow, const char* pPath) {
        return Managers::LuaUI->GetWindow(pWindow)->Find<Engine::Label>(pPath)->Text();
    }
    static int Points(const std::string& pEvent) {
        // An event the player has no entry for reads as 0 points, so a result of 0 does not tell
        // whether the entry exists.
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
    // Setting the stored round back by one makes the race belong to a round that is over by the
    // time the level is won, and 100000 points are enough for first place.
    LuaMgr::LuaEnv->Run("local race = Player.activities.a2 race.round, race.points = race.round - 1, 100000",
                        "it ends meanwhile");
    // One point below the goal at 1500, so whatever the level brings must cross it and show up in
    // the gained text.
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
    }
}

TEST_F(LevelWithEvents, ALevelCountsForTheRoundInWhichItBeganAndIsWonWhateverIsWrongWithAnEvent) {
    // Waits only for the Activities table, not for the hall: the wrapper below has to be in place
    // before the game calls Init.
    ASSERT_TRUE(Until([] { return LuaMgr::LuaEnv && LuaMgr::LuaDriverEnv.Get<Engine::ScriptRef>("Activities"); }));
    // The wrapper spoils a condition of the third row and a reward of the first, then adds a
    // fourth that takes everything but type and date from the first through __index. Only then
    // does the real Init read the rows.
    Run("local init = Activities.Init function Activities.Init() local events = Rows('ActivityNew') "
        "events[3].OpenCondition, events[1].StageReward = 'soon', '10|999|12' "
        "events[4] = setmetatable({Type = 4, Date = '2030-01-01'}, {__index = events[1]}) init() end");  // next season
    Begin(6, 0);
    ASSERT_TRUE(Until(CanPlay));
    Swap();
    ASSERT_TRUE(Until(CanPlay));
    // The points are tied to the round that is current now. After three days away, a total above
    // 3999 shows that the win was added to this round and not to a new one.
    Run("Player.activities.a1 = {round = Player.rounds[1], points = 3999, seed = 1}");
    Run("Player.activities.a2.points = 100000 Gold = Player.gold");
    StayAway(3 * 86'400);
    Win();
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Player.level"), 7);
    EXPECT_GT(Points("a1"), 3999);
    EXPECT_GT(Points("a2"), 100'000);
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Player.activities.a2.result.place"), 1)
        << "paid with what this level brought";
    ASSERT_TRUE(ToHall());

    Run("Player.activities = {}");
    ASSERT_TRUE(EnterLevel());
    Swap();
    ASSERT_TRUE(Until(CanPlay));
    // The clock now stands 27 days before where the test began, yet the level began while the
    // event ran and must still count.
    StayAway(-30 * 86'400);
    Win();
    EXPECT_GT(Points("a1"), 0) << "the clock was set to before the event";
    // The added event starts in 2030 and must not collect anything.
    EXPECT_EQ(Points("a4"), 0);
    EXPECT_TRUE(ToHall());
    mErrors.clear();  // the log tells of the third event, and of the prize that is not there
}

TEST_F(LevelWithEvents, ALevelThatBeganWithOlderScriptsCounts) {
    Begin(6, 0);
    ASSERT_TRUE(Until(CanPlay));
    Swap();
    ASSERT_TRUE(Until(CanPlay));
    // Puts rounds keyed by name where the test above reads them by number, then restarts, so the
    // level is recovered with a table of the older shape.
    Run("Player.Change(function() Player.rounds = {Strawberries = 0, Race = 0} end)");
    Stop();
    Start(0);
    // Being able to play is not enough here, as the win must not fall into the recovery of the
    // level.
    ASSERT_TRUE(Until([] { return CanPlay() && !EliminateModule::Instance().Recover->IsRecover(); }));
    Win();
    EXPECT_GT(Points("a1"), 0);
}

TEST_F(LevelWithEvents, WhoStaysAwayForDaysFindsTheHallAsItIsNow) {
    ASSERT_TRUE(InHall());
    auto phone = std::make_unique<LocalNotifications>();
    // The service takes ownership in the next line, so the reference is kept beforehand. It is
    // valid until Use(nullptr) at the end of the test.
    const LocalNotifications& plans = *phone;
    NotificationService::Use(std::move(phone));
    const auto bricks = [] {
        int count = 0;
        for (const Build::BrickStack* stack : Engine::Scene::FindAll<Build::BrickStack>()) {
            count += stack->OnGetCurrentBrickCount();
        }
        return count;
    };
    Run("Player.Change(function() DDAMgr.OnWon(0) end)");
    // Leaves something for each later check: a lost heart that can grow back, a building whose
    // bricks can pile up, a race with points, and an open window with a running time.
    Run("Player.level = 16 Player.home.buildings = {[1] = 1} Player.LoseHeart() "
        "Player.activities = {a2 = {round = 0, points = 99999, seed = 1}} "
        "UIMgr.Open('Activity', Rows('ActivityNew')[2])");
    Frames(60);
    const std::string left = Text("Activity", "Tra_Anim/Txt_Time");
    EXPECT_EQ(bricks(), 0);
    StayAway(3 * 86'400 + 3600);
    EXPECT_TRUE(plans.Scheduled.empty()) << "the player sees the hearts that have grown";
    EXPECT_EQ(Text("GameHall", "Tra_Safe/Btn_Heart/Txt_Time"), "Full");
    EXPECT_GT(bricks(), 0);
    Run("Player.Change(function() DDAMgr.OnWon(0) end)");
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Player.difficulty.sessions"), 2) << "another day, another session";
    Frames(70);
    EXPECT_NE(Text("Activity", "Tra_Anim/Txt_Time"), left);
    // Closing the window has to bring up one for the race that ended meanwhile. The wait alone
    // cannot tell the two apart; the text "is over" below does.
    Tap("Activity", "Tra_Anim/Btn_Close");
    ASSERT_TRUE(Until([] { return IsShowing("Activity"); }));
    Frames(60);
    Look("returned");
    EXPECT_THAT(Text("Activity", "Tra_Anim/Txt_About"), testing::HasSubstr("is over"));
    NotificationService::Use(nullptr);
}

TEST_F(LevelWithEvents, WhoWinsTheLevelBeforeAnEventHearsOfIt) {
    // Level and cash are set directly before each win, so the second call can jump from 6 to 15
    // without playing what lies between.
    const auto winLevel = [](int pLevel) {
        Run(("Player.level, Player.cash = " + std::to_string(pLevel) + ", 1000 LevelMgr.SetLevel()").c_str());
        ASSERT_TRUE(EnterLevel());
        Win();
        ASSERT_TRUE(ToHall());
    };
    const auto hears = [](const char* pLine) {
        ASSERT_TRUE(Until([] { return IsShowing("Dialogue"); })) << pLine;
        Frames(200);
        EXPECT_THAT(Text("Dialogue", "Img_Panel/Txt_Speak"), testing::HasSubstr(pLine));
        Tap("Dialogue", "Tra_Safe/Btn_Skip");
        ASSERT_TRUE(InHall());
    };
    ASSERT_TRUE(InHall());
    for (const int untold : {2013, 2014, 2015, 1012}) {
        // Marks these guides as not yet told. RefreshGuideTasks must follow, so that the tasks are
        // chosen by the new values.
        Guide::GuideApi::SaveDataInt(untold, 0);
    }
    Guide::GuideModule::Instance()->RefreshGuideTasks(1);
    winLevel(5);
    ASSERT_TRUE(Until([] { return Guide::GuideModule::Instance()->CheckIsRunningGuideTask(); })) << "of the clouds";
    Frames(120);
    const Engine::Device& device = Engine::Device::Get();
    Engine::InputFeed::Press(glm::vec2(device.ScreenWidth, device.ScreenHeight) * 0.5f);  // their price
    Frames(2);
    Engine::InputFeed::Release();
    ASSERT_TRUE(Until([] { return IsShowing("Message"); }));
    Frames(120);
    // The event's dialogue has to wait its turn: first the question about the price, then the tip,
    // and only after both the line about strawberries.
    EXPECT_FALSE(IsShowing("Dialogue"));
    Tap("Message", "Tra_Anim/Btn_Ok");
    ASSERT_TRUE(Until([] { return TipsUtil::Showing() == "Room for something new!"; }));
    EXPECT_FALSE(IsShowing("Dialogue"));
    hears("Strawberries are ripe");
    winLevel(15);
    hears("grandfather's marbles");
    Frames(90);
    EXPECT_FALSE(IsShowing("Dialogue")) << "the button of the marbles jumps";
    // Winning level 15 brings two dialogues in a fixed order, with a pause between them in which
    // none may show.
    hears("Four neighbours");
}
