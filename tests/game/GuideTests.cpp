#include "guide/GuideModule.h"
#include "tests/game/PlayedGame.h"

using namespace Tolvar;

TEST_F(PlayedGame, NewPlayersAreTaughtEachThingOnce) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
    Guide::GuideModule& guide = *Guide::GuideModule::Instance();
    const auto isTaught = [&] { return guide.CheckIsRunningGuideTask(); };
    const auto begin = [](int pLevel) {
        EliminateModule::Instance().RestartLevel(pLevel);
        Frames(5);
        EXPECT_TRUE(Until(CanPlay));
        Frames(30);
    };
    const auto drag = [](Eliminate::GridPosition pFrom, Eliminate::GridPosition pTo) {
        Engine::InputFeed::Press(PlaceOf(pFrom));
        Frames(2);
        Engine::InputFeed::Move(PlaceOf(pTo));
        Frames(2);
        Engine::InputFeed::Release();
        Frames(2);
    };
    Engine::Settings::Get().DeleteAll();
    guide.RefreshGuideTasks(4);
    Tap("GameHall", "Btn_Play");
    ASSERT_TRUE(Until(isTaught));
    begin(1);
    ASSERT_TRUE(isTaught()) << "it was not finished";
    Look("guide1");

    const Eliminate::HintData move = Env().HintApi->State.Shown.front();
    const Eliminate::GridPosition to = move.CurPos + move.Dir;
    EXPECT_FALSE(guide.CheckIsAllowLevelOperation_Swap(move.CurPos, move.CurPos + move.Dir * -1));
    drag(move.CurPos, to);
    EXPECT_FALSE(isTaught());
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 1);
    begin(1);
    EXPECT_FALSE(isTaught());

    begin(2);
    EXPECT_TRUE(isTaught());
    Look("guide2");
    drag(move.CurPos, to);
    EXPECT_FALSE(isTaught()) << "any touch will do";
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 0);

    begin(3);
    Look("guide3");
    Managers::LuaUI->OpenWindowSync("Setting");
    Frames(2);
    EXPECT_FALSE(isTaught()) << "under a window";
    Managers::LuaUI->CloseWindow("Setting", false);
    EXPECT_TRUE(Until(isTaught));
    EliminateModule::Instance().BackToGameHall();
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    EXPECT_FALSE(isTaught());
}
