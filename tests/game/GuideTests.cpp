#include "guide/GuideModule.h"
#include "tests/game/PlayedGame.h"

using namespace Tolvar;
using Eliminate::GridPosition;

namespace {

/// A new player in the hall.
class GuidedGame : public PlayedGame {
protected:
    void SetUp() override {
        ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
        Engine::Settings::Get().DeleteAll();
        Guide().RefreshGuideTasks(4);
    }

    static Guide::GuideModule& Guide() { return *Guide::GuideModule::Instance(); }
    static bool IsTaught() { return Guide().CheckIsRunningGuideTask(); }
    static void Begin(int pLevel) {
        EliminateModule::Instance().RestartLevel(pLevel);
        Frames(30);
        EXPECT_TRUE(Until([] { return IsIn(GameState::LevelGoing) && (IsTaught() || CanPlay()); }));
        Frames(30);
    }
    static void Drag(GridPosition pFrom, GridPosition pTo) {
        Engine::InputFeed::Press(PlaceOf(pFrom));
        Frames(2);
        Engine::InputFeed::Move(PlaceOf(pTo));
        Frames(2);
        Engine::InputFeed::Release();
        Frames(2);
    }
    static void Touch(GridPosition pPlace) { Drag(pPlace, pPlace); }
    static bool IsRunning() { return Env().LogicApi->GetLevelState() == Eliminate::LevelState::Running; }
};

}  // namespace

TEST_F(GuidedGame, NewPlayersAreTaughtEachThingOnce) {
    Tap("GameHall", "Btn_Play");
    ASSERT_TRUE(Until(IsTaught));
    Begin(1);
    ASSERT_TRUE(IsTaught()) << "it was not finished";
    Look("guide1");
    EXPECT_FALSE(IsRunning()) << "the level waits";
    Drag({2, 2}, {2, 3});
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 0) << "another move than the one that is shown";
    Drag({3, 3}, {2, 3});
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 1);
    ASSERT_TRUE(Until([] { return Env().LogicApi->CheckBoardIsStable(); }));
    Frames(30);
    Look("guide1goals");
    EXPECT_TRUE(IsTaught());
    Touch({0, 2});
    EXPECT_FALSE(IsTaught());
    EXPECT_TRUE(Until(CanPlay));
    EXPECT_TRUE(IsRunning());
    Begin(1);
    EXPECT_FALSE(IsTaught());

    Begin(2);
    Look("guide2");
    Drag({0, 3}, {1, 3});
    ASSERT_TRUE(Until([] { return IsRunning() && CanPlay(); }));
    Frames(60);
    Look("guide2tap");
    EXPECT_TRUE(Eliminate::LogicApi::CheckHasProp(*Env().LogicApi->GetGrid({0, 3})));
    Touch({0, 3});
    EXPECT_FALSE(IsTaught());
    Touch({0, 3});
    Frames(10);
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 2) << "it went off";

    Begin(3);
    Look("guide3");
    EXPECT_TRUE(IsTaught());
    EliminateModule::Instance().BackToGameHall();
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    EXPECT_FALSE(IsTaught());
}
