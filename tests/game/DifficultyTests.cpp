/*
 * Plays levels from the hall to their end and checks what they leave behind: the state of
 * DDAModule, the Player table of the scripts, a recorded event, JSON files on disk and an upload
 * to a server. Settings that a test depends on are written before the level is entered. Results
 * are then polled with Until, since they appear over several frames. The last test needs no level
 * and answers the two questions of a TagView through its toggles.
 */
#include "engine/core/Files.h"
#include "engine/ui/Controls.h"
#include "ids/LevelFolders.h"
#include "level/DDAModule.h"
#include "level/GameFacts.h"
#include "lua/LuaMgr.h"
#include "platform/HttpUtil.h"
#include "platform/SDKMgr.h"
#include "replay/record/OperationRecorderMgr.h"
#include "tests/game/PlayedGame.h"
#include "tests/game/ServersHere.h"
#include "widgets/dialogs/TagView.h"

using namespace Tolvar;

TEST_F(PlayedGame, LevelsFollowTheirPlayer) {
    ASSERT_TRUE(InHall());
    const auto player = *LuaMgr::LuaDriverEnv.Get<Engine::ScriptRef>("Player");
    const auto difficulty = *player.Get<Engine::ScriptRef>("difficulty");
    player.Set("level", 12);
    difficulty.Set("version", 1);
    difficulty.Set("lost", 4);
    // The three fields are in place before the scripts take up the level. With version 1 and 4
    // lost tries, the index checked below is -2.
    LuaMgr::Call("LevelMgr.SetLevel");
    ASSERT_TRUE(EnterLevel());
    EXPECT_TRUE(DDAModule::Instance()->GetState().IsEnable);
    EXPECT_EQ(DDAModule::Instance()->GetState().DDAIndex, -2);
    // Each swap is waited out, because the next one needs a board that can be played. Seven swaps
    // give seven entries in StepDataList.
    for (int move = 0; move < 7; ++move) {
        Swap();
        ASSERT_TRUE(Until(CanPlay));
    }
    // Taken during the level and kept, because the name of the saved file is read from it after
    // the return to the hall.
    const auto data = DDAModule::Instance()->Board->Recorder.CurrentData();
    ASSERT_EQ(data->StepDataList.size(), 7);
    EXPECT_TRUE(data->StepDataList.back().IsEnableDDA);
    EXPECT_GT(data->StepDataList.back().PredictStepCountByDT, 6);

    // A lost try is kept, and counts.
    RunOutOfMoves();
    Tap("LevelFail", "Tra_Anim/Btn_Quit");
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    EXPECT_EQ(difficulty.Get<int>("lost"), 5);
    const auto& events = SDKMgr::Recorded();
    // Searched from the back, so an event of an earlier level cannot be taken for this one.
    const auto told = std::find_if(events.rbegin(), events.rend(),
                                   [](const SDKMgr::Event& pEvent) { return pEvent.Name == "LevelDifficulty"; });
    // Must stop the test here, as the end iterator cannot be dereferenced.
    ASSERT_NE(told, events.rend());
    EXPECT_EQ(told->Fields.At("index").ToText(), "-2");
    const std::string saved =
        Engine::ReadFile(LevelFolders::LevelPlayDataDetail() / (data->RecordableDataFileName + ".json")).value_or("");
    EXPECT_NE(saved.find("\"ResultState\":2"), std::string::npos);
}

TEST_F(PlayedGame, DevelopersGetARecordOfEachMove) {
    ASSERT_TRUE(InHall());
    DDAModule::Instance()->DDAConfig.IsRecordEliminateData = true;
    GameFacts::Get().IsDevelopment = true;
    ASSERT_TRUE(EnterLevel());
    Swap();
    ASSERT_TRUE(Until(CanPlay));
    RunOutOfMoves();
    Tap("LevelFail", "Tra_Anim/Btn_Quit");
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    const auto file = LevelFolders::EliminateData() / EliminateModule::Instance().Recorder->Data.Key;
    // The hall can be reached before the file is there, so its appearance is awaited before it is
    // read.
    ASSERT_TRUE(Until([&] { return std::filesystem::exists(file); }));
    const std::string record = Engine::ReadFile(file).value_or("");
    EXPECT_NE(record.find("\"ResultState\":2"), std::string::npos) << record;
    EXPECT_NE(record.find("\"UseStep\":2"), std::string::npos) << record;
}

TEST_F(PlayedGame, TellsItsServerHowALevelWent) {
    Stop();
    // Created between Stop and Start, so the game finds the servers from its first request on.
    ServersHere servers;
    Start(0);
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
    // A token of "0" does not count as a login, just as an empty one does not.
    ASSERT_TRUE(Until([] { return !HttpUtil::Token.empty() && HttpUtil::Token != "0"; }));
    DDAModule::Instance()->DDAConfig.IsRecordEliminateData = true;
    Tap("GameHall", "Btn_Play");
    ASSERT_TRUE(Until(CanPlay));
    Win();
    EXPECT_TRUE(Until([&] { return servers.Peers.Kept("Plays").size() == 1; }));
    // Stops the game while the servers still exist; they are destroyed at the end of the scope.
    Stop();
}

TEST_F(PlayedGame, TestersAnswerBothQuestions) {
    ASSERT_TRUE(InHall());
    const TagView questions;
    // The view is found as the newest child of the Test layer, so nothing else may be added to
    // that layer in between.
    const Engine::SceneObject& view =
        *Managers::LuaUI->GetLayerTrans(ZelFramework::HEnum::UILayer::Test)->Children().back();
    Frames(2);
    Look("tags");
    const auto choose = [&](const std::string& pToggle) { view.Find<Engine::Toggle>(pToggle + "/Toggle")->Set(true); };
    const auto confirm = [&] { view.Find<Engine::Button>("Btn_Ok")->Clicked(); };
    // Two choices in one group: the later one, 5, is the answer. Confirming without an interest is
    // refused.
    choose("difficulty/group/3");
    choose("difficulty/group/5");
    confirm();
    EXPECT_FALSE(questions.IsConfirmed());
    choose("interest/group/9");
    confirm();
    EXPECT_TRUE(questions.IsConfirmed());
    EXPECT_EQ(questions.Difficulty(), 5);
    EXPECT_EQ(questions.Interest(), 9);
}
