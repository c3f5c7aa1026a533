/*
 * Plays a level by touches, stops the game in the middle of it, starts it again and checks that
 * the level goes on from its record, or that its costs come back where it cannot. Typically a test
 * notes the board as text, calls Stop, changes settings, files or the day, calls Start, and waits
 * until Recover has finished before it compares. The setting PauseTimeSaver has to be "0" after a
 * return to the hall, or the next start would enter the level again. The helpers read the live
 * game, so they need a level that is loaded.
 */
#include "devtools/tools/LevelRecovery.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "guide/GuideModule.h"
#include "lua/LuaMgr.h"
#include "replay/record/OperationRecorderMgr.h"
#include "tests/game/PlayedGame.h"

using namespace Tolvar;
using namespace Tolvar::Eliminate;

namespace {

// The helpers are static, so that the lambdas without captures that Until polls can call them.
struct StoppedLevel : PlayedGame {
    /// What lies where, with what is still to be done.
    static std::string Board() {
        std::string text;
        Env().LogicApi->EachGrid([&](Entity& pGrid) {
            const Entity* cell = pGrid.CellIn<Mid>();
            // Keeps the digits of the id between the last two and the hundred thousands: 1234567
            // gives 34567, and then 345. A place without a middle cell still gets its dash, so
            // that pieces cannot change places unnoticed.
            text += cell ? std::to_string(cell->Get<CellCfg>().Id % 100'000 / 100) + " " : "- ";
        });
        text += "steps " + std::to_string(Env().LogicApi->GetRemainStep());
        for (const auto& [goal, count] : Env().Context.Get<GoalMgr>().Data) {
            text += " " + std::to_string(goal) + "x" + std::to_string(count);
        }
        return text;
    }
    /// What the player is told of it.
    static std::string Goals() {
        std::string text;
        // Two labels are read, each followed by a space; ShowsWhatIsLeftAlsoWhereNewGoalsGrow
        // builds its text in the same form.
        for (const char* goal : {"Goal1", "Goal2"}) {
            const auto path = "Cav_top/Goals/HorGrp_Goals/Tra_" + std::string(goal) + "/Txt_GoalCount";
            text += Managers::LuaUI->GetWindow("Level")->Find<Engine::Label>(path)->Text() + " ";
        }
        return text;
    }

    static bool IsTaught() { return Guide::GuideModule::Instance()->CheckIsRunningGuideTask(); }
    /// Does what the introduction asks for until it has no more to say.
    static void FollowIntroduction() {
        const Guide::GuideModule& guide = *Guide::GuideModule::Instance();
        // Twenty rounds at most, so that an introduction that never ends fails the test instead of
        // hanging it.
        for (int steps = 0; IsTaught() && steps < 20; ++steps) {
            const auto moves = Env().HintApi->TryFindHints({});
            // A hint whose Dir is the default is a piece that goes off where it is, not a swap, so
            // it is passed over here.
            const auto wanted = std::ranges::find_if(moves, [&](const HintData& pMove) {
                return pMove.Dir != GridPosition() &&
                       guide.CheckIsAllowLevelOperation_Swap(pMove.CurPos, pMove.CurPos + pMove.Dir);
            });
            if (wanted != moves.end()) {
                Make(*wanted);
            } else {
                // Without an allowed swap, the places that may be clicked are tried. IsTaught is
                // asked again at each place, as the click before may have ended the introduction.
                // Make gets no Dir, and so taps the place twice.
                Env().LogicApi->EachGrid([&](const Entity& pGrid) {
                    const GridPosition place = pGrid.Get<GridPos>().Value;
                    if (IsTaught() && guide.CheckIsAllowLevelOperation_Click(place)) {
                        Make({.CurPos = place});
                    }
                });
            }
            Until([] { return Env().LogicApi->CheckBoardIsStable(); });
            Frames(60);
        }
    }
};

}  // namespace

TEST_F(StoppedLevel, GoesOnAtTheNextStart) {
    ASSERT_TRUE(InHall());
    EliminateModule::Instance().StartLevel(5, LevelProcessMode::FirstIn);
    for (int i = 0; i < 4; ++i) {
        ASSERT_TRUE(Until(CanPlay));
        Swap();
    }
    ASSERT_TRUE(Until(CanPlay));
    Frames(30);
    // Noted before the fifth move. That move is cut off 30 frames after the finger has lifted, and
    // the recovered level is expected to stand where it stood before it.
    const std::string board = Board(), goals = Goals();
    Look("stopped");
    Swap();  // is not over when the game is
    Stop();
    // Written while the game is stopped. A mark that is no number must not keep the level from
    // going on.
    Engine::Settings::Get().SetText("PauseTimeSaver", "damaged");

    Start(1);
    // Waits for the recovering itself first, so that its progress can be seen before it is done.
    ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing) && EliminateModule::Instance().Recover->IsRecover(); }));
    const auto isHalfThere = [] {
        const Engine::SceneObject* window = Managers::LuaUI->GetWindow("Loading");
        return window && window->Find<Engine::Slider>("Sld_Progress")->Value() > 0.5f;
    };
    EXPECT_TRUE(Until(isHalfThere));
    Look("recovering");
    ASSERT_TRUE(Until([] { return CanPlay() && !EliminateModule::Instance().Recover->IsRecover(); }));
    Frames(30);
    Look("recovered");
    EXPECT_EQ(Board(), board);
    EXPECT_EQ(Goals(), goals);
    EXPECT_FALSE(IsShowing("Loading"));
    // One more move shows that the recovered level takes touches again.
    Swap();
    ASSERT_TRUE(Until(CanPlay));
    EXPECT_NE(Board(), board);

    // The record shows it as often as one likes.
    EliminateModule& module = EliminateModule::Instance();
    Frames(60);
    const std::string last = Board(), key = module.Recorder->Data.Key;
    module.BackToGameHall();
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    EXPECT_EQ(Engine::Settings::Get().GetText("PauseTimeSaver"), "0") << "the next start would go back to it";
    ASSERT_TRUE(module.ReshowLevel(key));
    ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing); }));
    module.SetGameRatio(16);
    // The replay uses up Datas, so an empty list and a board at rest mean that the whole record
    // has been shown.
    EXPECT_TRUE(Until([&] { return module.Recorder->Data.Datas.empty() && CanPlay(); }));
    EXPECT_EQ(Board(), last);
    EXPECT_EQ(Engine::Settings::Get().GetText("PauseTimeSaver"), "0") << "nobody plays it";

    // It is tried three times, unless the player plays on; the clock may have been set back meanwhile.
    module.RestartLevel(5);
    // CanPlay alone could still be true for the level that was just shown, so the mode is asked as
    // well.
    ASSERT_TRUE(Until([] { return Env().ProcessMode == LevelProcessMode::Replay && CanPlay(); }));
    // Three starts without a move in between, the second of them a day before the first. The
    // fourth start, on day 3, must stay in the hall.
    for (int day : {2, 1, 2}) {
        Stop();
        Start(day);
        ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing) && CanPlay(); }));
    }
    Stop();
    Start(3);
    ASSERT_TRUE(InHall());
    // A level that came up late would be noticed within these frames.
    Frames(60);
    EXPECT_TRUE(IsIn(GameState::Hall));

    // Developers go on with any record, and again with the same.
    const auto recover = LevelRecovery().Operations().front().Run;
    // The empty key stands for the record used last, so both rounds must end on the same board.
    for (const std::string& which : {key, std::string()}) {
        recover(which);
        ASSERT_TRUE(Until([] { return CanPlay() && !EliminateModule::Instance().Recover->IsRecover(); }));
        Frames(30);
        EXPECT_EQ(Board(), last);
        EliminateModule::Instance().BackToGameHall();
        ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    }
}

/// Grass grows below flower beds, and is another goal then.
TEST_F(StoppedLevel, ShowsWhatIsLeftAlsoWhereNewGoalsGrow) {
    ASSERT_TRUE(InHall());
    EliminateModule::Instance().StartLevel(74, LevelProcessMode::FirstIn);
    const auto isRight = [] {
        if (!CanPlay()) {
            return false;
        }
        const auto& goals = Env().Context.Get<GoalMgr>().Data;
        std::string left;
        // Sorted by goal, as the labels are expected to be: counts of 12 and 3 give "12 3 ".
        for (const auto& [goal, count] : std::map(goals.begin(), goals.end())) {
            left += std::to_string(count) + " ";
        }
        return Goals() == left;
    };
    int grass = 0;
    for (int moves = 0; moves < 30 && grass == 0; ++moves) {
        // The labels may lag behind the board, so they get time to agree instead of being compared
        // once.
        ASSERT_TRUE(Until(isRight)) << Goals();
        grass = Env().Context.Get<GoalMgr>().Data.At(LogicApi::PurpleGrassGoal);
        int& steps = Env().Context.Get<StepMgr>().CurStep;
        // Writes into the running level: with at least two steps left, the next swap cannot use up
        // the last one while grass is still awaited.
        steps = std::max(steps, 2);
        Swap();
    }
    EXPECT_GT(grass, 0);
    Stop();
    Start(1);
    ASSERT_TRUE(Until([] { return CanPlay() && !EliminateModule::Instance().Recover->IsRecover(); }));
    Swap();
    EXPECT_TRUE(Until(isRight)) << Goals();
}

TEST_F(StoppedLevel, GoesOnAfterItsIntroduction) {
    ASSERT_TRUE(InHall());
    int day = 0;
    for (const int level : {2, 4}) {
        SCOPED_TRACE(level);
        // The fixture marks all guides as finished when it is set up. Without clearing that, no
        // introduction would run.
        Guide::GuideApi::ClearData();
        Guide::GuideModule::Instance()->RefreshGuideTasks(4);
        EliminateModule::Instance().StartLevel(level, LevelProcessMode::FirstIn);
        ASSERT_TRUE(Until(IsTaught));
        Frames(30);
        FollowIntroduction();
        Guide::GuideApi::SetAllFinished();
        // This is 625,600 seconds, a little over seven days, before the first start. The level
        // must still go on tomorrow, because the player has moved since.
        Engine::Settings::Get().SetText("PauseTimeSaver", "1766600000");  // it began a week ago
        Swap();
        ASSERT_TRUE(Until(CanPlay));
        Frames(30);
        const std::string board = Board();
        Stop();
        Start(++day);
        ASSERT_TRUE(Until([] { return CanPlay() && !EliminateModule::Instance().Recover->IsRecover(); }));
        Frames(30);
        EXPECT_EQ(Board(), board);
        // The next round starts another level, and does so from the hall.
        ASSERT_TRUE(ToHall());
    }
}

TEST_F(StoppedLevel, ShowsItsIntroductionNoMoreOnceItHasBegun) {
    ASSERT_TRUE(InHall());
    Guide::GuideApi::ClearData();
    Guide::GuideModule::Instance()->RefreshGuideTasks(4);
    EliminateModule::Instance().StartLevel(2, LevelProcessMode::FirstIn);
    ASSERT_TRUE(Until(IsTaught));
    Frames(30);
    Make({.CurPos = {1, 3}, .Dir = GridPosition::Down});
    // The introduction must still be running when the game stops, or its absence after the start
    // would prove nothing.
    ASSERT_TRUE(Until([] { return IsTaught() && Env().LogicApi->GetLevelState() == LevelState::Running; }));
    Frames(60);
    const std::string board = Board();
    Stop();
    Start(1);
    ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing) && !EliminateModule::Instance().Recover->IsRecover(); }));
    Frames(120);
    EXPECT_EQ(Board(), board);
    EXPECT_FALSE(IsTaught());
}

TEST_F(StoppedLevel, GoesOnAgainWhereNoOtherRecordCanBeWritten) {
    ASSERT_TRUE(InHall());
    EliminateModule::Instance().StartLevel(5, LevelProcessMode::FirstIn);
    ASSERT_TRUE(Until(CanPlay));
    Swap();
    ASSERT_TRUE(Until(CanPlay));
    Frames(30);
    // The board is noted once and not again after the swaps below: with no new record to write to,
    // each start is expected to go back to this same one.
    const std::string board = Board(), key = RecoverLevelMgr::MarkedKey();
    for (int day : {1, 2}) {
        Stop();
        // The key ends in a time in seconds. For day 1 the folders take 1767312000 to 1767312059,
        // the first minute after that start, so that no file can be created under these names.
        for (int second = 0; second < 60; ++second) {  // folders have the names that its file could have
            const int64_t time = 1'767'225'600 + 86'400 * day + second;
            std::filesystem::create_directory(RecordableOperationDataLoader::Folder() /
                                              (key.substr(0, key.rfind('_') + 1) + std::to_string(time)));
        }
        Start(day);
        ASSERT_TRUE(Until([] { return CanPlay() && !EliminateModule::Instance().Recover->IsRecover(); }));
        Frames(30);
        EXPECT_EQ(Board(), board);
        Swap();
        ASSERT_TRUE(Until(CanPlay));
    }
}

TEST_F(StoppedLevel, GivesBackWhatItHadCostWhereItCannotGoOn) {
    const auto record = [] { return RecordableOperationDataLoader::Folder() / RecoverLevelMgr::MarkedKey(); };
    // Finds the first swap in the loaded record, and replaces its number in the file's text by
    // that of a swap at row 90, column 90. The rest of the file stays as it is, so the record
    // still loads and only the operation is refused.
    const auto breakSwap = [&] {  // onto another place
        std::string text = Engine::ReadFile(record()).value();
        RecordableOperationData data;
        EXPECT_TRUE(RecordableOperationDataLoader::Load(record(), data));
        const auto first =
            std::ranges::find(data.Datas, RecordableOperationDataType::Swap, &RecordableOperationDataItem::DataType);
        ASSERT_NE(first, data.Datas.end());
        const std::string line = std::to_string(RecordableOperationDataLoader::LinkData(*first));
        first->Pos1 = {90, 90};
        text.replace(text.find(line), line.size(), std::to_string(RecordableOperationDataLoader::LinkData(*first)));
        Engine::WriteFile(record(), text);
    };
    struct Case {
        const char* What;
        std::function<void()> Happens;
        // Added to the days so far: the starts fall on days 1, 2, 6 and 7.
        int DaysLater;
    };
    ASSERT_TRUE(InHall());
    LuaMgr::Call("Player.AddGold", 100);
    int day = 0;
    for (const Case& one :
         {Case{"an update", [] { Engine::Settings::Get().SetText("LevelRecoverRulesSaver", "other"); }, 1},
          Case{"a lost record", [&] { std::filesystem::remove(record()); }, 1}, Case{"a long time", [] {}, 4},
          Case{"an operation that is refused", breakSwap, 1}}) {
        SCOPED_TRACE(one.What);
        ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
        EliminateModule::Instance().StartLevel(5, LevelProcessMode::FirstIn);
        ASSERT_TRUE(Until(CanPlay));
        Swap();
        ASSERT_TRUE(Until(CanPlay));
        LuaMgr::Call("LevelMgr.UseMagic", 1);
        LuaMgr::Call("LevelMgr.BuySteps");
        Swap();
        ASSERT_TRUE(Until(CanPlay));
        // Each round begins with 200 gold, and the bought steps cost 150.
        EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Player.gold"), 50);
        Stop();
        one.Happens();
        Start(day += one.DaysLater);
        // Some cases may enter the level before they give up, others may go to the hall directly.
        // Either is accepted here; after 60 more frames only the hall is.
        ASSERT_TRUE(
            Until([] { return IsIn(GameState::LevelGoing) || (IsIn(GameState::Hall) && IsShowing("GameHall")); }));
        Frames(60);
        ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
        Look(std::string("anew") + std::to_string(day));
        // The 150 gold and the booster are back, which also gives the next round the same start.
        EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Player.gold"), 200);
        EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<std::vector<int>>("Player.magic"), (std::vector{3, 3, 3}));
        // A recovery that breaks off must not leave the game running at another speed.
        EXPECT_EQ(Engine::Clock::TimeScale(), 1);
        mErrors.clear();  // the log tells of it
    }
}

TEST_F(StoppedLevel, CountsItsTicksFromWhenItIsReady) {
    ASSERT_TRUE(InHall());
    EliminateModule::Instance().StartLevel(5, LevelProcessMode::FirstIn);
    // The state may be asked only once the level has its LevelStateMgr, hence the order.
    const auto isReady = [] {
        return Env().Context.Has<LevelStateMgr>() && Env().LogicApi->GetLevelState() != LevelState::None;
    };
    ASSERT_TRUE(Until(isReady));
    // Until looks after each single frame, so the tick is read soon after the level has got its
    // state.
    EXPECT_LE(Env().LogicApi->GetCurTick(), 3) << "however long it has taken to come in";
}
