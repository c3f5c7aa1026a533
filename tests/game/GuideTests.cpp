/*
 * Plays the tutorials as a new player would, with touches sent through InputFeed, and checks when
 * a lesson appears, what it lets through, what ends it and whether it comes again. GuidedGame
 * clears the settings before each test; lessons are noted there by number, and RefreshGuideTasks
 * makes the module read those notes again. Begin brings up a level, the helpers act on its board,
 * and IsTaught tells whether a lesson is running. Many tests depend on frame counts, since lessons
 * wait for the board, for windows and for fingers that are still down.
 */
#include "board/rules/RewardApi.h"
#include "guide/GuideApi.h"
#include "guide/GuideMasks.h"
#include "guide/GuideModule.h"
#include "level/DDAModule.h"
#include "lua/LuaMgr.h"
#include "replay/record/OperationRecorderMgr.h"
#include "tests/game/PlayedGame.h"
#include "world/camera/BuildCameraView.h"
#include "world/map/BuildMapMgr.h"

using namespace Tolvar;
using Eliminate::GridPosition;

namespace {

/// A new player in the hall.
class GuidedGame : public PlayedGame {
protected:
    // The hall comes first, because a running game is needed for the rest. The tasks are refreshed
    // after the deletion, or the module would go on with what it had read before.
    void SetUp() override {
        ASSERT_TRUE(InHall());
        Engine::Settings::Get().DeleteAll();
        Guide().RefreshGuideTasks(4);
    }

    static Guide::GuideModule& Guide() { return *Guide::GuideModule::Instance(); }
    static bool IsTaught() { return Guide().CheckIsRunningGuideTask(); }
    static bool IsNotedAsTaught() { return DDAModule::Instance()->Board->Recorder.CurrentData()->IsGuideLevel; }
    // Returns with either a lesson on show or a board that can be played. The first 30 frames let
    // the previous level go, as it could otherwise satisfy the condition at once; the last 30 give
    // the new one time to settle.
    static void Begin(int pLevel) {
        EliminateModule::Instance().RestartLevel(pLevel);
        Frames(30);
        EXPECT_TRUE(Until([] { return IsIn(GameState::LevelGoing) && (IsTaught() || CanPlay()); }));
        Frames(30);
    }
    /// A level in which nothing is taught of the moves that its board offers by itself.
    static void BeginWithoutOffers() {
        // Noted as finished before the refresh, which is what makes the module leave them out.
        for (int move = 1101; move <= 1104; ++move) {
            Guide::GuideApi::SetGuideTaskFinished(move);
        }
        Guide().RefreshGuideTasks(4);
        Begin(17);
    }
    // Each phase gets two frames, so the game sees the press, the move and the release one by one.
    // With equal places it is a tap, as in Touch.
    static void Drag(GridPosition pFrom, GridPosition pTo) {
        Engine::InputFeed::Press(PlaceOf(pFrom));
        Frames(2);
        Engine::InputFeed::Move(PlaceOf(pTo));
        Frames(2);
        Engine::InputFeed::Release();
        Frames(2);
    }
    static void Touch(GridPosition pPlace) { Drag(pPlace, pPlace); }
    /// A move with them is taught as soon as the board rests.
    static void PlaceTwoRockets() {
        // Looks for a normal piece whose right neighbour is normal as well and turns both into
        // rockets, which makes a swap of two special pieces possible. The board must have such a
        // pair, since the result of the search is used at once.
        const std::vector<GridPosition> pieces = Env().LogicApi->GetNormalGrids_Normal1Priority(false);
        const auto beside = [&](GridPosition pPlace) {
            return std::ranges::count(pieces, pPlace + GridPosition::Right) > 0;
        };
        const GridPosition rocket = *std::ranges::find_if(pieces, beside);
        for (GridPosition place : {rocket, rocket + GridPosition::Right}) {
            Env().RewardApi->ReleasePropCell(place, Eliminate::CellType::Row, {.IsShown = false});
        }
    }
    /// A lesson that went unread does not come again at once.
    static void MakeAFewMoves() {
        for (int move = 0; move < 3; ++move) {
            // Counts as a move without a swap on the board, so the pieces stay where they are.
            Env().LogicApi->UseStep(0);
        }
    }
    // Both parts are needed: the move is chosen before it is shown, so for a moment CurHintData is
    // set while nothing is taught yet.
    static bool IsMoveTaught() { return Guide().DynamicGuide.CurHintData.has_value() && IsTaught(); }
    /// The player can pay for his first building, and has heard and learned these already.
    static void Know(std::initializer_list<int> pLessons) {
        // Written straight into the Player table, without Player.Change; level 2 stands for a
        // first level that has been won.
        LuaMgr::LuaEnv->Run("Player.level, Player.cash = 2, 600", "test");
        for (int known : pLessons) {
            Guide::GuideApi::SaveDataInt(known, 1);
        }
    }
    static glm::vec2 Middle() {
        return glm::vec2(Engine::Device::Get().ScreenWidth, Engine::Device::Get().ScreenHeight) / 2.0f;
    }
    static glm::vec3 CameraPlace() { return Build::BuildMapMgr::Instance().Camera()->Owner().Position(); }
    static bool IsRunning() { return Env().LogicApi->GetLevelState() == Eliminate::LevelState::Running; }
};

}  // namespace

TEST_F(GuidedGame, NewPlayersAreTaughtEachThingOnce) {
    Tap("GameHall", "Btn_Play");
    ASSERT_TRUE(Until(IsTaught));
    // The lesson that was on show when the level was left is not noted as finished, so it has to
    // come again.
    Begin(1);
    ASSERT_TRUE(IsTaught()) << "it was not finished";
    Look("guide1");
    EXPECT_FALSE(IsRunning()) << "the level waits";
    EXPECT_TRUE(IsNotedAsTaught());
    Drag({2, 2}, {2, 3});
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 0) << "another move than the one that is shown";
    // A touch beside the taught move ends nothing, but brings up the mask that darkens the rest of
    // the board.
    Touch({0, 2});
    Frames(30);
    EXPECT_TRUE(Guide().View->Owner().Find("BoardHollowedMask")->Active()) << "it is dark beside the move";
    // The taught move goes through and is the first that counts. The next step of the lesson waits
    // until the board is stable.
    Drag({3, 3}, {2, 3});
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 1);
    ASSERT_TRUE(Until([] { return Env().LogicApi->CheckBoardIsStable(); }));
    Frames(30);
    Look("guide1goals");
    EXPECT_TRUE(IsTaught());
    // The step about the goals asks for no move, so a touch anywhere ends it and the level starts
    // to run.
    Touch({0, 2});
    EXPECT_FALSE(IsTaught());
    EXPECT_TRUE(Until(CanPlay));
    EXPECT_TRUE(IsRunning());
    Guide().RefreshGuideTasks(4);  // as the next start does
    Begin(1);
    EXPECT_FALSE(IsTaught());
    EXPECT_FALSE(IsNotedAsTaught());

    Begin(2);
    Look("guide2");
    // This move creates a special piece at {0, 3}, which the next step is about.
    Drag({0, 3}, {1, 3});
    ASSERT_TRUE(Until([] { return IsRunning() && CanPlay(); }));
    Frames(60);
    Look("guide2tap");
    EXPECT_TRUE(Eliminate::LogicApi::CheckHasProp(*Env().LogicApi->GetGrid({0, 3})));
    Touch({0, 3});
    // The second touch sets the piece off. That uses one move, and with the drag before it the
    // count is 2.
    Touch({0, 3});
    Frames(10);
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 2) << "it went off";
    EXPECT_FALSE(IsTaught());

    Begin(3);
    Look("guide3");
    EXPECT_TRUE(IsTaught());
    // Leaves in the middle of the lesson, which must not remain over the hall.
    EliminateModule::Instance().BackToGameHall();
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    EXPECT_FALSE(IsTaught());
}

TEST_F(GuidedGame, ASpecialPieceIsTaughtUntilItHasGoneOff) {
    // The special piece can be set off by two taps or by a swap, and the lesson must accept both.
    // The notes are cleared at the start of each round, as the first round finishes the lesson.
    for (const bool isTapped : {true, false}) {
        Guide::GuideApi::ClearData();
        Guide().RefreshGuideTasks(4);
        Begin(2);
        Drag({0, 3}, {1, 3});
        ASSERT_TRUE(Until([] { return IsRunning() && CanPlay(); }));
        Frames(60);
        if (isTapped) {
            Touch({0, 3});
            Frames(60);  // slow fingers
            // A swap elsewhere after the first tap neither counts as a move nor ends the lesson.
            Drag({0, 0}, {0, 1});
            EXPECT_TRUE(IsTaught()) << "it is still there";
            Touch({0, 3});
        } else {
            Drag({0, 3}, {0, 2});
        }
        Frames(20);
        // One move made the piece and one set it off, whichever way was taken.
        EXPECT_EQ(Env().LogicApi->GetUseStep(), 2) << isTapped;
        EXPECT_FALSE(IsTaught()) << isTapped;
    }
}

TEST_F(GuidedGame, ANewObstacleIsToldOfWhileThePlayerMayAct) {
    for (int move = 1101; move <= 1114; ++move) {  // otherwise taught as soon as the board offers it
        // Written directly as settings, for instance GuideModule_1101; the refresh below makes the
        // module notice them.
        Engine::Settings::Get().SetInt("GuideModule_" + std::to_string(move), 1);
    }
    Guide().RefreshGuideTasks(4);
    Begin(4);
    Look("guide4");
    EXPECT_TRUE(IsTaught());
    // This kind of hint lets the swap through: it counts as a move and takes the hint away.
    Swap();
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 1);
    EXPECT_FALSE(IsTaught());
    EXPECT_TRUE(Until(CanPlay));
    Guide().RefreshGuideTasks(4);  // as the next start does
    Begin(4);
    EXPECT_FALSE(IsTaught());

    Begin(5);
    // Level 5 has two hints in a row, and one double tap may take away no more than one of them.
    // The tap lies on a booster button on purpose: the index stays at -1, so the touch did not
    // reach what is below.
    for (const char* picture : {"guide5bottles", "guide5coconuts"}) {
        Look(picture);
        EXPECT_TRUE(IsTaught());
        Tap("Level", "Tra_Bottom/MagicGroup/Btn_Magic1");
        Engine::InputFeed::Press(Engine::Input::Pointer());  // a double tap
        Frames(2);
        Engine::InputFeed::Release();
        Frames(30);
        EXPECT_EQ(Env().Context.Get<Eliminate::MagicMgr>().CurSelectedMagicIndex, -1) << "meant for the hint";
    }
    EXPECT_FALSE(IsTaught());
    EXPECT_TRUE(Until(CanPlay));
}

TEST_F(GuidedGame, TheBoardTakesASwipeAsSoonAsAHintHasGone) {
    // The finger is down before the level begins and is lifted under the hint. Only a touch that
    // starts while the hint is there may close it.
    Engine::InputFeed::Press({200, 300});
    Begin(3);
    Engine::InputFeed::Release();
    Frames(5);
    EXPECT_TRUE(IsTaught()) << "a finger that was down before has not read it";
    Touch({0, 0});
    EXPECT_FALSE(IsTaught());
    const std::vector<Eliminate::HintData> moves = Env().HintApi->TryFindHints({});
    const glm::vec2 from = PlaceOf(moves.front().CurPos), to = PlaceOf(moves.front().CurPos + moves.front().Dir);
    Engine::InputFeed::Press(from);
    // The finger is lifted after 0.8 of the way to the neighbour, so the swipe counts without
    // reaching the middle of the next grid.
    for (const float way : {0.2f, 0.4f, 0.6f, 0.8f}) {
        Frames(2);
        Engine::InputFeed::Move(from + (to - from) * way);
    }
    Engine::InputFeed::Release();
    Frames(10);
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 1);
}

TEST_F(GuidedGame, NothingIsShownOnABoardThatIsGone) {
    for (int move = 1101; move <= 1114; ++move) {
        Engine::Settings::Get().SetInt("GuideModule_" + std::to_string(move), 1);
    }
    // Tries eight moments for the touch, from 0 to 7 frames after the restart, because the
    // dangerous one is just a frame or two long.
    for (int frames = 0; frames < 8; ++frames) {  // the touch ends the first of two steps on the way out of the level
        Guide().RefreshGuideTasks(4);
        Begin(5);
        EXPECT_TRUE(IsTaught());
        EliminateModule::Instance().RestartLevel(5);
        Frames(frames);
        Engine::InputFeed::Press({20, 20});
        Frames(1);
        Engine::InputFeed::Release();
        Frames(1);
    }
    EXPECT_TRUE(Until([] { return IsTaught() || CanPlay(); }));
}

TEST_F(GuidedGame, AnAreaOfTheBoardIsLeftOpen) {
    Guide::GuideApi::SetAllFinished();
    Guide().RefreshGuideTasks(4);
    Begin(7);
    auto& mask = *Guide().View->Owner().Find<Guide::BoardHollowedMask>("BoardHollowedMask");
    // The area is given by two opposite corners and includes them: both coordinates run from 2 to
    // 4. {3, 1} and {5, 3} lie one grid outside.
    mask.ShowByGPosArea(*Guide().View->Board, {{2, 4}, {4, 2}});
    // The mask takes a touch wherever it accepts the point, so a place is open where it does not.
    const auto isOpen = [&](GridPosition pPlace) { return !mask.Accepts(PlaceOf(pPlace), *Managers::LuaUI->UICamera); };
    EXPECT_TRUE(isOpen({2, 2}) && isOpen({3, 3}) && isOpen({4, 4}));
    EXPECT_FALSE(isOpen({3, 1}) || isOpen({5, 3}));
    mask.Hide();
}

TEST_F(GuidedGame, TextsAreSavedAndForgottenWithItsNumbers) {
    using namespace Guide::GuideApi;
    SaveDataStr(77, "Mara");
    EXPECT_EQ(GetDataStr(77, "nobody"), "Mara");
    ClearData();
    EXPECT_EQ(GetDataStr(77, "nobody"), "nobody");
}

TEST_F(GuidedGame, WhatWaitsForTheWinEndsWithIt) {
    using namespace Guide;
    GuideConfig config;
    // Builds two tasks that differ only in what ends their second step, and uses that condition's
    // number as the id, by which the states are looked up below.
    for (const GuideCondition end : {GuideCondition::LevelSuccess, GuideCondition::ClickMask}) {
        GuideTaskConfig& task = config.TaskCfg.emplace_back();
        task.GuideId = static_cast<int>(end);
        task.ActivateCondition = GuideCondition::EnterLevel;
        task.IsCanTriggerInOtherGuide = true;
        GuideSingleTaskConfig& begin = task.Tasks.emplace_back();
        begin.IsInLevelGoingGuide = begin.AllowSetLevelStateToRunningAfterFinished = true;
        // The first step waits and lets the level run, so the player can win while both tasks are
        // unfinished. The reference begin is not used after the next step is added, which may move
        // the steps in memory.
        begin.FinishCondition = GuideCondition::Wait;
        task.Tasks.emplace_back().FinishCondition = end;
    }
    Guide().Teach(config);
    Begin(7);
    ASSERT_TRUE(Until(CanPlay));
    EXPECT_TRUE(IsTaught());
    Win();
    Frames(3);
    EXPECT_FALSE(IsTaught());
    const std::map<int, GuideTaskState> states = Guide().GetTaskStates();
    EXPECT_EQ(states.at(static_cast<int>(GuideCondition::LevelSuccess)), GuideTaskState::Finished);
    EXPECT_EQ(states.at(static_cast<int>(GuideCondition::ClickMask)), GuideTaskState::Waiting) << "it begins again";
}

TEST_F(GuidedGame, ALevelThatIsPlayedAgainWaitsAsLongAsItsTutorialTook) {
    // Returns the tick at which the level begins to run, which is after the tutorial if there is
    // one.
    const auto beginning = [] {
        EXPECT_TRUE(Until([] { return IsIn(GameState::LevelGoing) && IsRunning(); }));
        return Env().LogicApi->GetCurTick();
    };
    Begin(1);
    // Taken during the level, as it is the key under which the level is played again below.
    const std::string key = EliminateModule::Instance().Recorder->GetCurKey();
    Drag({3, 3}, {2, 3});
    ASSERT_TRUE(Until([] { return Env().LogicApi->CheckBoardIsStable(); }));
    // Makes the tutorial long enough to notice whether the repeated level really waits for it.
    Frames(200);
    Touch({0, 2});
    const int played = beginning();
    EXPECT_TRUE(Until(CanPlay));
    EliminateModule::Instance().BackToGameHall();
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));

    ASSERT_TRUE(EliminateModule::Instance().ReshowLevel(key));
    // If the level first ran at tick 300, the repeated one runs at tick 301.
    EXPECT_EQ(beginning(), played + 1) << "what comes between two ticks is done in the next one";
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 1);
}

TEST_F(GuidedGame, TheStoryLeadsThroughTheFirstLevelToTheFirstBuilding) {
    // Reads a dialogue to its end and waits for the lesson after it. The limit of 20 touches keeps
    // a dialogue that never closes from hanging the test.
    const auto read = [](const char* pName) {
        ASSERT_TRUE(Until([] { return IsShowing("Dialogue"); }));
        Frames(100);
        Look(pName);
        for (int touches = 0; IsShowing("Dialogue") && touches < 20; ++touches) {
            Tap("Dialogue", "Btn_Next");
        }
        ASSERT_TRUE(Until(IsTaught)) << "what to do now";
        Frames(60);
    };
    LuaMgr::Call("Story.GoOn");
    read("story1");
    Look("story1play");
    Tap("GameHall", "Tra_Safe/Tra_Right/Btn_Setting");
    EXPECT_FALSE(IsShowing("Setting")) << "in the dark";
    const glm::vec2 play = PlaceOf(*Managers::LuaUI->GetWindow("GameHall")->Find("Btn_Play"));
    Engine::InputFeed::Press(play);
    Frames(2);
    // The press is cancelled and further taps are ignored for a while, as after a quick run
    // through the story. The repeated taps must still get through in the end, or the player would
    // be stuck in the hall.
    Engine::InputFeed::Cancel();
    Engine::InputFeed::IgnoreFurtherTaps(0.8);
    for (int taps = 0; taps < 20 && IsIn(GameState::Hall); ++taps) {  // as through the story, without a pause
        Engine::InputFeed::Press(play);
        Frames(2);
        Engine::InputFeed::Release();
        Frames(10);
    }
    ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing) && IsTaught(); }));
    Frames(60);
    Drag({3, 3}, {2, 3});
    ASSERT_TRUE(Until([] { return IsTaught() && Env().LogicApi->CheckBoardIsStable(); }));
    Frames(40);
    Touch({0, 2});
    ASSERT_TRUE(Until(CanPlay));
    Win();
    ASSERT_TRUE(Until([] { return IsShowing("LevelReward"); }, 60));
    // How many touches the rewards take is left open, up to 20.
    for (int i = 0; i < 20 && !IsIn(GameState::Hall); ++i) {
        Tap("Level", "Btn_continue");
        Frames(60);
    }
    Look("storyback");

    read("story2");
    Look("story2place");
    Engine::InputFeed::Press(Middle());  // the land is moved
    for (int i = 1; i <= 10; ++i) {
        // Each step takes off 5 percent: at i = 10 the finger is at half of the middle's
        // coordinates. Moving the land must not count as the tap that opens the building menu.
        Engine::InputFeed::Move(Middle() * (1 - 0.05f * static_cast<float>(i)));
        Frames(1);
    }
    Engine::InputFeed::Release();
    Frames(120);
    Look("story2moved");
    Engine::InputFeed::Press(Middle());
    Frames(2);
    Engine::InputFeed::Release();
    ASSERT_TRUE(Until([] { return IsShowing("Building"); }));
    Frames(60);
    Look("story2build");
    Tap("Building", "Tra_Anim/Btn_Build");
    Frames(5);
    EXPECT_FALSE(IsTaught());
    for (int lesson : {1010, 1011}) {
        EXPECT_TRUE(Guide::GuideApi::CheckGuideTaskFinished(lesson)) << lesson;
    }
    // The dialogue that follows must leave time to look at the building, so it may not be open
    // after these frames.
    Frames(120);
    EXPECT_FALSE(IsShowing("Dialogue")) << "the building is seen first";
    Frames(60);
    Look("story2built");
}

TEST_F(GuidedGame, LessonsOfTheLandGiveWayToWhatThePlayerOpens) {
    Know({2001, 1010, 2002, 2003, 2030});
    LuaMgr::Call("Player.LoseHeart");
    // Waits for the lesson, opens something over it and closes that again: the lesson has to leave
    // and to return. The close button is sought in the message if one has opened, otherwise in the
    // hall itself.
    const auto opensBefore = [](const char* pOpen, const char* pClose) {
        ASSERT_TRUE(Until(IsTaught));
        Tap("GameHall", pOpen);
        Frames(60);
        EXPECT_FALSE(IsTaught()) << pOpen;
        Tap(IsShowing("Message") ? "Message" : "GameHall", pClose);
        EXPECT_TRUE(Until(IsTaught)) << "what is taught comes again";
        EXPECT_TRUE(Managers::LuaUI->IsOnTop("GameHall"));
    };
    LuaMgr::Call("Story.GoOn");
    opensBefore("Tra_Safe/Btn_Heart", "Tra_Anim/Btn_Cancel");
    Guide().AbortAllGuideTask();
    // The building is written directly into the table, so the buttons of the hall have to be
    // refreshed by hand.
    LuaMgr::LuaEnv->Run("Player.home.buildings = {[1] = 1}; GameHallView.ShowButtons()", "test");
    opensBefore("Tra_Safe/Tra_Left/Btn_Travel", "Tra_Safe/Tra_Left/Btn_Back");
    Frames(120);
    Engine::InputFeed::Press(Middle());
    Frames(2);
    Engine::InputFeed::Release();
    Frames(5);
    EXPECT_TRUE(IsShowing("Message"));
    EXPECT_TRUE(Guide::GuideApi::CheckGuideTaskFinished(1012)) << "what it has taught lies above it";
}

TEST_F(GuidedGame, WhoBuildsBeforeHeIsTaughtToLooksWhereHeLikes) {
    Know({2001, 1010, 2002, 2003, 2030, 1012});
    LuaMgr::Call("Story.GoOn");
    ASSERT_TRUE(Until(IsTaught));
    // Builds behind the back of the running lesson, which is then aborted. From here on nothing
    // may pull the camera to the place of the building.
    LuaMgr::LuaEnv->Run("Player.home.buildings = {[1] = 1}", "test");
    Guide().AbortAllGuideTask();
    Frames(60);
    const glm::vec3 before = CameraPlace();
    Engine::InputFeed::Press(Middle());
    Frames(2);
    Engine::InputFeed::Move(Middle() * 0.5f);
    Frames(10);
    // Taken while the finger is still down. After the release and 120 frames the camera must be
    // exactly there, neither drawn back nor gliding on.
    const glm::vec3 chosen = CameraPlace();
    EXPECT_NE(chosen, before);
    Engine::InputFeed::Release();
    Frames(120);
    EXPECT_EQ(CameraPlace(), chosen);
}

TEST_F(GuidedGame, WithoutTutorialsDevelopersLookWhereTheyLike) {
    Know({2001, 1010, 2002});
    // Switched off before the story goes on, so the lesson that would hold the camera never
    // begins.
    Guide().IsEnable = false;
    LuaMgr::Call("Story.GoOn");
    Frames(120);
    const glm::vec3 place = CameraPlace();
    LuaMgr::LuaEnv->Run("HomeWorld.LookAtAll()", "test");
    Frames(180);
    EXPECT_NE(CameraPlace(), place) << "the camera has gone back to the building";
}

TEST_F(GuidedGame, ALessonAboutAWindowIsGivenOverIt) {
    using namespace Guide;
    GuideConfig config;
    GuideTaskConfig& task = config.TaskCfg.emplace_back();
    task.GuideId = 1;
    task.ActivateCondition = GuideCondition::OpenUIView;
    task.UIName = "Setting";
    // The first step ends with a click on the mask, the second with the toggle at the given path,
    // which begins with the name of the window.
    task.Tasks.emplace_back().FinishCondition = GuideCondition::ClickMask;
    GuideSingleTaskConfig& toggle = task.Tasks.emplace_back();
    // Safe to fill in through the reference, since no further step is added after this one.
    toggle.FinishCondition = GuideCondition::ClickToggle;
    toggle.SingleClickTogglePath = "Setting/Tra_Anim/Btn_Sound";
    Guide().Teach(config);
    Tap("GameHall", "Tra_Safe/Tra_Right/Btn_Setting");
    EXPECT_TRUE(Until(IsTaught, 3));
    Frames(30);
    EXPECT_TRUE(IsTaught());
    Guide().View->Owner().Find<FullMask>("FullMask")->Clicked();
    Frames(30);
    // The click on the mask ended just the first step; the toggle is still to be taught.
    EXPECT_TRUE(IsTaught());
    Tap("Setting", "Tra_Anim/Btn_Sound");
    Frames(5);
    EXPECT_EQ(Guide().GetTaskStates().at(1), GuideTaskState::Finished);
}

TEST_F(GuidedGame, WhatALessonHasLockedEndsWithIt) {
    BeginWithoutOffers();
    Begin(1);
    Drag({3, 3}, {2, 3});
    ASSERT_TRUE(IsTaught());  // the second step waits for the board
    // Aborted between two steps, while the board is locked for the lesson. The swap afterwards
    // shows that it is free again: one taught move and this one make 2.
    Guide().AbortAllGuideTask();
    ASSERT_TRUE(Until(CanPlay));
    Swap();
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 2);

    Begin(2);
    Drag({0, 3}, {1, 3});
    ASSERT_TRUE(IsTaught());
    // Starts another level in the middle of a lesson. Boosters and the settings button must answer
    // there, although the lesson had blocked them.
    Begin(17);
    Tap("Level", "Tra_Bottom/MagicGroup/Btn_Magic1");
    ASSERT_EQ(Env().Context.Get<Eliminate::MagicMgr>().CurSelectedMagicIndex, 1);
    Managers::LuaUI->GoBack();
    Tap("Level", "Tra_Bottom/Btn_Setting");
    EXPECT_TRUE(IsShowing("Setting"));
}

TEST_F(GuidedGame, WhoBeginsTheFirstLevelBeforeTheStoryHearsItAfterwards) {
    // The level is past while the beginning of the story is not noted. Both parts are then told in
    // turn, and each is noted when it is skipped.
    LuaMgr::LuaEnv->Run("Player.level = 2", "test");
    LuaMgr::Call("Story.GoOn");
    ASSERT_TRUE(Until([] { return IsShowing("Dialogue"); }));
    Tap("Dialogue", "Tra_Safe/Btn_Skip");
    EXPECT_EQ(Guide::GuideApi::GetDataInt(2001, 0), 1);
    ASSERT_TRUE(Until([] { return IsShowing("Dialogue"); })) << "how to build";
    Tap("Dialogue", "Tra_Safe/Btn_Skip");
    EXPECT_EQ(Guide::GuideApi::GetDataInt(2002, 0), 1);
}

TEST_F(GuidedGame, WhoHasBuiltDoesNotHearHowItBegan) {
    // A building that stands makes the beginning pointless: 2001 stays unnoted, and the dialogue
    // that opens is the one noted as 2003.
    LuaMgr::LuaEnv->Run("Player.level, Player.home.buildings = 2, {[1] = 1}", "test");
    LuaMgr::Call("Story.GoOn");
    ASSERT_TRUE(Until([] { return IsShowing("Dialogue"); }));
    Tap("Dialogue", "Tra_Safe/Btn_Skip");
    EXPECT_EQ(Guide::GuideApi::GetDataInt(2001, 0), 0);
    EXPECT_EQ(Guide::GuideApi::GetDataInt(2003, 0), 1);
}

TEST_F(GuidedGame, SpeakersFadeWithTheirDialogueAndAreNotHeardInTheNextOne) {
    const auto open = [](const std::string& pName) {
        LuaMgr::LuaEnv->Run(
            "UIMgr.Open('Dialogue', {id = 1, lines = {{'" + pName + "', 'glad', 'Story1Land'}}}, function() end)",
            "test");
        // A handle turns empty when its object is destroyed, so the first window can be asked
        // about after it has gone.
        return Engine::Handle<Engine::SceneObject>(Managers::LuaUI->GetWindow("Dialogue"));
    };
    const auto first = open("Pip");
    Frames(25);  // about to speak
    Tap("Dialogue", "Tra_Safe/Btn_Skip");
    const auto next = open("Mara");
    const Engine::SceneObject& plate = *next->Find("Img_Panel/Img_Name");
    // For 15 frames both windows exist. The old speaker must still be in his window while the name
    // plate of the new one stays hidden, or the end of the first dialogue would set off the
    // second.
    for (int i = 0; i < 15; ++i) {
        EXPECT_TRUE(first && first->Find("Tra_Stage/Pip"));
        EXPECT_FALSE(plate.Active()) << "Pip is heard";
        Frames(1);
    }
    Frames(60);
    EXPECT_FALSE(first);
    EXPECT_TRUE(plate.Active());
}

TEST_F(GuidedGame, MovesWithSpecialPiecesAreTaughtWhereTheBoardOffersThem) {
    using namespace Eliminate;
    // In the first round the move is shown but not made. Begin then leaves the level, and the
    // lesson must come again in the second.
    for (const char* when : {"at first", "again, after the level was left"}) {
        Begin(17);
        ASSERT_TRUE(Until(CanPlay));
        PlaceTwoRockets();
        ASSERT_TRUE(Until(IsMoveTaught)) << when;
        Frames(60);
    }
    Look("guidedynamic");
    // Copied before the drag, because the module drops or replaces its hint once a move is made.
    const HintData hint = *Guide().DynamicGuide.CurHintData;
    Drag(hint.CurPos, hint.CurPos + hint.Dir);
    Frames(10);
    EXPECT_FALSE(IsTaught());
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 1);
}

TEST_F(GuidedGame, ABoosterThatIsSelectedAsItIsTaughtStaysInTheLight) {
    Begin(7);
    ASSERT_TRUE(Until(IsTaught));
    Frames(60);
    Tap("Level", "Tra_Bottom/MagicGroup/Btn_Magic1");
    ASSERT_EQ(Env().Context.Get<Eliminate::MagicMgr>().CurSelectedMagicIndex, 1);
    EXPECT_FALSE(IsTaught());
    // The lesson has ended, but its view may not fade: the selected booster still uses the dark
    // around the board.
    EXPECT_EQ(Guide().View->Owner().Get<Engine::CanvasGroup>()->Alpha, 1) << "the dark beside the board";
}

TEST_F(GuidedGame, NothingIsTaughtUnderAFingerThatIsDown) {
    BeginWithoutOffers();
    ASSERT_TRUE(Until(CanPlay));
    // The finger goes down before there is anything to teach and stays there for 200 frames. The
    // lesson is held back until it is lifted.
    Engine::InputFeed::Press(PlaceOf({0, 0}));
    PlaceTwoRockets();
    Frames(200);
    EXPECT_FALSE(IsTaught()) << "it would take the swipe";
    Engine::InputFeed::Release();
    EXPECT_TRUE(Until(IsMoveTaught));
}

TEST_F(GuidedGame, NothingIsTaughtOverWhatAFingerOpens) {
    for (const auto& [button, window] : {std::pair("Btn_Setting", "Setting"), {"MagicGroup/Btn_Magic1", "Message"}}) {
        BeginWithoutOffers();
        ASSERT_TRUE(Until(CanPlay));
        // With no boosters left, the button opens a message instead of selecting one, so both
        // rounds end with a window over the level.
        LuaMgr::LuaEnv->Run("Player.magic = {0, 0, 0}", "test");
        // The press comes before the rockets and the release after them, so the lesson becomes due
        // while the finger rests on the button.
        Engine::InputFeed::Press(
            PlaceOf(*Managers::LuaUI->GetWindow("Level")->Find("Tra_Bottom/" + std::string(button))));
        PlaceTwoRockets();
        Frames(200);
        Engine::InputFeed::Release();
        Frames(60);
        EXPECT_TRUE(IsShowing(window));
        EXPECT_FALSE(IsTaught()) << window;
    }
}

TEST_F(GuidedGame, NothingIsTaughtWhileABoosterIsSelected) {
    BeginWithoutOffers();
    ASSERT_TRUE(Until(CanPlay));
    // Selected before the rockets are there, so the lesson meets a selection already made.
    Env().LogicApi->SelectMagic(1);
    PlaceTwoRockets();
    Frames(200);
    EXPECT_FALSE(IsTaught());
}

TEST_F(GuidedGame, WhatIsTaughtOverARunningMoveComesAgain) {
    BeginWithoutOffers();
    ASSERT_TRUE(Until(CanPlay));
    PlaceTwoRockets();
    ASSERT_TRUE(Until(IsMoveTaught));
    Env().LogicApi->UseStep(0);  // of a move that had begun before
    Frames(5);
    EXPECT_FALSE(IsTaught());
    Swap();
    // Here the wait is expected to fail: Until runs its full time without the lesson coming back.
    EXPECT_FALSE(Until(IsMoveTaught, 5)) << "it would flicker";
    MakeAFewMoves();
    Swap();
    // Waits for the choice alone and not for the lesson, to hit the short moment between the two.
    // A move that is counted then must keep the lesson from being shown at all.
    ASSERT_TRUE(Until([] { return Guide().DynamicGuide.CurHintData.has_value(); }));
    EXPECT_FALSE(IsTaught());
    Env().LogicApi->UseStep(0);  // in the frame between the choice and its show
    Frames(5);
    EXPECT_FALSE(IsTaught());
    // That lesson was never seen, so it may come with the very next swap, without the pause that
    // follows one that was shown.
    Swap();
    ASSERT_TRUE(Until(IsMoveTaught));

    Frames(5);
    const Eliminate::HintData move = *Guide().DynamicGuide.CurHintData;
    Engine::InputFeed::Press(PlaceOf(move.CurPos));
    Frames(2);
    // The swap happens on the way, before the finger is lifted, so the lesson has to go at once
    // and not with the release.
    Engine::InputFeed::Move(PlaceOf(move.CurPos + move.Dir));
    Frames(10);
    EXPECT_FALSE(IsTaught()) << "pieces burst there, though the finger is still down";
    Engine::InputFeed::Release();
    // After the taught move was made the lesson is finished, and again the wait must run out.
    EXPECT_FALSE(Until(IsMoveTaught, 5)) << "the player has seen it";
}

TEST_F(GuidedGame, PlayersMayMakeAnotherMoveThanTheOneThatIsTaught) {
    BeginWithoutOffers();
    ASSERT_TRUE(Until(CanPlay));
    PlaceTwoRockets();
    for (const int frames : {5, 60}) {  // before and after they can have noticed it
        ASSERT_TRUE(Until(IsMoveTaught));
        Frames(frames);
        const Eliminate::HintData taught = *Guide().DynamicGuide.CurHintData;
        const std::vector<Eliminate::HintData> moves = Env().HintApi->TryFindHints({});
        const auto own = std::ranges::find_if(moves, [&](const Eliminate::HintData& pMove) {
            // The two grids of the taught move. A move of the player's own may begin or end on
            // neither, or it could touch the rockets.
            const GridPosition ends[] = {taught.CurPos, taught.CurPos + taught.Dir};
            return std::ranges::count(ends, pMove.CurPos) + std::ranges::count(ends, pMove.CurPos + pMove.Dir) == 0;
        });
        ASSERT_NE(own, moves.end());
        const int before = Env().LogicApi->GetUseStep();
        // Must count at once, whether the lesson had been on show for 5 frames or for 60.
        Drag(own->CurPos, own->CurPos + own->Dir);
        Frames(5);
        EXPECT_EQ(Env().LogicApi->GetUseStep(), before + 1) << frames;
        EXPECT_FALSE(IsTaught()) << frames;
        // Without these moves the second round would wait in vain, since a lesson that was passed
        // over pauses first.
        MakeAFewMoves();
    }
}
