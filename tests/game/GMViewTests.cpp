/*
 * Drives the developer tools in the ways a developer does: by the buttons of GMView, by typed
 * commands and by keys. Each test acts on the running game and reads the effect from the level's
 * LogicApi, the game state, the tip on show or the returned text. The order of steps matters
 * throughout, since commands and buttons switch states that later ones find.
 */
#include "devtools/board_tools/GMCommands.h"
#include "devtools/board_tools/GMSvc.h"
#include "engine/ui/Controls.h"
#include "guide/GuideModule.h"
#include "tests/game/PlayedGame.h"
#include "widgets/dialogs/TipsUtil.h"

#include <gmock/gmock.h>

using namespace Tolvar;
using testing::HasSubstr;
using testing::Not;

TEST_F(PlayedGame, DevelopersGoToAnyLevel) {
    ASSERT_TRUE(InHall());
    GMView view;
    view.Show();
    // Finds the button by name at any depth and calls its handler directly, so neither its place
    // on the screen nor what covers it plays a part.
    const auto press = [&](const char* pButton) { view.Go()->FindDeep(pButton)->Get<Engine::Button>()->Clicked(); };
    press("Btn_Switch");
    press("Btn_OpenJumpLevelView");
    Frames(2);
    Look("gmview");
    view.Go()->FindDeep("Ipt_Level")->Get<Engine::InputField>()->Set("7");
    press("Btn_JumpLevel");
    ASSERT_TRUE(Until(CanPlay));
    EXPECT_EQ(Env().CurLevelData->Level, 7);
    const int moves = Env().LogicApi->GetRemainStep();
    press("Btn_AddStep5");
    // Read right after the press: the moves are added within the call, without a frame in between.
    EXPECT_EQ(Env().LogicApi->GetRemainStep(), moves + 5);
    press("Btn_Shuffle");
    press("Btn_Shuffle");  // while the pieces fly
    ASSERT_TRUE(Until(CanPlay));

    // The machine plays the level on a board of its own, so the player's moves remain.
    const int left = Env().LogicApi->GetRemainStep();
    const auto* slider = view.Go()->FindDeep("Sli_AutoTestLogicProgress")->Get<Engine::Slider>();
    press("Btn_AutoTestLogicSwitch");
    // A full slider is awaited before an empty one, because 0 alone would not show that a run had
    // taken place.
    EXPECT_TRUE(Until([&] { return slider->Value() == 1; }));
    Look("autotest");
    EXPECT_EQ(Env().LogicApi->GetRemainStep(), left);
    EXPECT_TRUE(Until([&] { return slider->Value() == 0; }));
    view.Go()->FindDeep("Ipt_AutoTestLogicManyTimes")->Get<Engine::InputField>()->Set("2");
    press("Btn_AutoTestLogicManyTimes");
    // The tip names the number of runs, so it is the end of both runs that is awaited here.
    EXPECT_TRUE(Until([&] { return TipsUtil::Showing() == "自动测试2次完成！"; }));
    EXPECT_TRUE(Until(CanPlay));

    press("Btn_BackToHall");
    EXPECT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    press("Btn_OpenReshowView");
    EXPECT_GE(view.Go()->FindDeep("Btn_ReshowItem")->Parent()->Children().size(), 2u);  // the first item and its copies
}

TEST_F(PlayedGame, DevelopersTypeCommands) {
    ASSERT_TRUE(InHall());
    constexpr const char* Undone = "未执行";
    // Run from top to bottom in one game, and some entries depend on earlier ones: activerootbg1
    // appears twice, as it hides the node and then shows it again. The second text needs only to
    // be part of the answer. An empty text stands for a command that answers nothing, which is
    // also true of addnpc5, the last one.
    const std::pair<const char*, const char*> commands[] = {
        {"levelidmode set 2", Undone},
        {"levelidmode", "：0\n"},
        {"levelmax set 0", "Set 最大关卡：无限制"},
        {"levelmax set x", Undone},
        {"levelmax", "最大关卡：无限制"},
        {"levelmax set 5", "Set 最大关卡：有限制"},
        {"setscreen_720", "valid code is setscreen_xxx_xxx"},
        {"setscreen_frame", "valid code is setscreen_xxx_xxx"},  // about the screen, which comes first
        {"frame", "targetFrameRate: "},
        {"vibration_7_3", Undone},
        {"vibration_1_3", ""},
        {"specialswap", "是否启用特殊交换机制:"},
        {"specialswap_1_2", "参数错误：specialswap_1_2"},
        {"specialswap_1_0.25_0.5_0.5_0", "检测交换的最小拖拽距离:0.25"},
        {"what", "尚不支持该命令：what"},
        {"Water1", "尚不支持该命令：Water1"},
        {"water3101", ""},
        {"water3102", Undone},
        {"bloom2", ""},
        {"hallscreen", "hallscreen width: "},
        {"SetHallScreen_5", "valid code is sethallscreen_xxx"},
        {"sethallscreen_1", "set hallscreen width: "},
        {"sethallscreen_0", "set hallscreen width: "},
        {"activerootbg1", "切换主要背景节点：隐藏"},
        {"activerootbg1", "切换主要背景节点：显示"},
        {"activerootbg4", "切换水面遮罩背景节点：显示"},
        {"man0", "开启未优化的老头Skeletal"},
        {"addnpc5", ""},
    };
    for (const auto& [command, answer] : commands) {
        const std::string told = RunGMCommand(command);
        // Every string contains the empty one, so the substring check below could not fail for
        // commands that should stay silent. Emptiness is therefore compared separately.
        EXPECT_EQ(told.empty(), *answer == 0) << command;
        EXPECT_THAT(told, HasSubstr(answer)) << command;
    }
    // The result of addnpc5 is not returned but appears in the label of the view some frames
    // later.
    Frames(20);
    const Engine::SceneObject* told = GMSvc::Instance()->View.Go()->FindDeep("Txt_CommandResult");
    EXPECT_EQ(told->Get<Engine::Label>()->Text(), "添加5个游客");
    // The answer tells how many things were changed. With the visitors just added, that number may
    // not be 0.
    EXPECT_THAT(RunGMCommand("shader1"), Not(HasSubstr("修改0个")));  // of the new visitors
    Look("gmcommands");
    EXPECT_EQ(RunGMCommand(""), "");
}

TEST_F(PlayedGame, DevelopersPlayWithKeys) {
    using Engine::InputFeed, Engine::Key, Engine::KeyOf;
    ASSERT_TRUE(InHall());
    EliminateModule::Instance().ForceJumpLevel(7);
    ASSERT_TRUE(Until(CanPlay));
    // Holds the key for two frames and lets two more pass after it, so the game sees both the
    // press and the release.
    const auto press = [](Key pKey) {
        InputFeed::Key(pKey, true);
        Frames(2);
        InputFeed::Key(pKey, false);
        Frames(2);
    };
    const int moves = Env().LogicApi->GetRemainStep();
    press(KeyOf('A'));
    EXPECT_EQ(Env().LogicApi->GetRemainStep(), moves - 1);

    // A piece on the grid that the pointer is on
    constexpr auto Keypad4 = static_cast<Key>(92);
    // The place of a possible move is certain to hold a piece. With no move on the board, at would
    // throw.
    const Eliminate::GridPosition place = Env().HintApi->TryFindHints({}).at(0).CurPos;
    // The key stays down around the whole click and is released after the button, since the two
    // work together.
    InputFeed::Key(Keypad4, true);
    InputFeed::Move(PlaceOf(place));
    InputFeed::Button(1, true);
    Frames(2);
    InputFeed::Button(1, false);
    InputFeed::Key(Keypad4, false);
    Frames(2);
    const auto* piece = Env().LogicApi->GetGrid(place)->CellIn<Eliminate::Mid>();
    // Ends the test if the grid is empty, as the piece is used in the next line.
    ASSERT_TRUE(piece);
    EXPECT_EQ(piece->Get<Eliminate::Cell>().CellType, Eliminate::CellType::Rainbow);

    press(Key::Space);
    EXPECT_TRUE(Until([] { return EliminateModule::Instance().GetLevelState() != Eliminate::LevelState::Running; }));

    // While a level's first lesson is shown, it cannot be won yet.
    ASSERT_TRUE(ToHall());
    // Forgets what was taught and rebuilds the tasks, so the lesson of level 2 is due again.
    Guide::GuideApi::ClearData();
    Guide::GuideModule::Instance()->RefreshGuideTasks(4);
    EliminateModule::Instance().StartLevel(2, Eliminate::LevelProcessMode::FirstIn);
    ASSERT_TRUE(Until([] { return Guide::GuideModule::Instance()->CheckIsRunningGuideTask(); }));
    // The same key that ended the level above now gives just a tip. Once the lesson is aborted, it
    // wins.
    press(Key::Space);
    EXPECT_NE(TipsUtil::Showing(), "");
    Guide::GuideModule::Instance()->AbortAllGuideTask();
    ASSERT_TRUE(Until(CanPlay));
    press(Key::Space);
    EXPECT_TRUE(Until(IsWon));
}
