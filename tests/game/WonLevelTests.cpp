/*
 * Wins levels in the running game and compares three accounts of the result: what the windows
 * show, what the Lua player owns, and what is left on screen for the next level. Most tests begin
 * with Win, which remembers the gold and cash and forces the success state, and then call Reward,
 * which waits until the player can go on and reads the gold shown. The differences to mGold and
 * mCash mean something only after Win. A test that wins again has to be back in the hall first,
 * since Win starts there.
 */
#include "board/model/LevelData.h"
#include "engine/core/Settings.h"
#include "engine/ui/Graphics.h"
#include "lua/LuaMgr.h"
#include "tests/game/PlayedGame.h"
#include "tests/showroom/TextsInTheWay.h"
#include "widgets/dialogs/TipsUtil.h"

#include <gmock/gmock.h>

using namespace Tolvar;
using ZelFramework::HEnum::UIStateType;

namespace {

struct WonLevel : PlayedGame {
    int mGold = 0, mCash = 0;  // what the player had before the level

    /// Wins a level with these moves left.
    void Win(int pSteps) {
        ASSERT_TRUE(InHall());
        mGold = Gold();
        mCash = Cash();
        ASSERT_TRUE(EnterLevel());
        // The moves have to be set before the success state, because the show turns what is left
        // of them into coins.
        Env().Context.Get<Eliminate::StepMgr>().CurStep = pSteps;
        Env().LogicApi->SetLevelState(Eliminate::LevelState::Success);
    }
    // The window is used only behind IsShowing: && stops there, so without a shown level window
    // the answer is false and nothing is looked up in it.
    static bool IsActive(const char* pPath) {
        const Engine::SceneObject* window = Managers::LuaUI->GetWindow("Level");
        return IsShowing("Level") && window->Find(pPath)->Active();
    }
    // std::stoi reads the leading number and ignores what follows it; it throws when the text
    // doesn't begin with a number.
    static int Number(const char* pWindow, const char* pPath) {
        return std::stoi(Managers::LuaUI->GetWindow(pWindow)->Find<Engine::Label>(pPath)->Text());
    }
    // A balance that Lua doesn't give becomes -1, so it can't pass for an empty purse.
    static int Gold() { return LuaMgr::LuaDriverEnv.Get<int>("Player.gold").value_or(-1); }
    static int Cash() { return LuaMgr::LuaDriverEnv.Get<int>("Player.cash").value_or(-1); }
    /// The gold that the window says that the level has brought, once the player can go on.
    static int Reward() {
        // ASSERT_TRUE needs a void function, so a wait that runs out is recorded here and the
        // label is read all the same.
        EXPECT_TRUE(Until([] { return IsActive("Btn_continue"); }, 60));
        return Number("LevelReward", "Tra_Anim/Tra_Sub/template_ui_rewardsub(Clone)/cnt");
    }
};

}  // namespace

TEST_F(WonLevel, PaysWhatItShows) {
    Win(4);
    EXPECT_GT(Reward(), 10 + 4);  // each move has become a piece with coins
    EXPECT_EQ(Gold() - mGold, Reward());
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Player.streak"), 1);
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Player.tokens"), 20) << "ten of them from the beginning";
    // Gold is read from the rewardsub entry, cash from the rewardmain entry.
    EXPECT_EQ(Cash() - mCash, Number("LevelReward", "Tra_Anim/Tra_Main/template_ui_rewardmain(Clone)/cnt"));
    Look("reward");

    // What two events pay at once has its place above the button.
    LuaMgr::LuaEnv->Run(R"(
        local lines = {}
        for _, prize in ipairs {10, 14} do
            lines[#lines + 1] = "Starfish +120\n" .. Term("GoalReached", 2000, MiniGames.Name(MiniGames.Prize(prize)))
        end
        LevelRewardView:Write("Tra_Anim/Txt_Events", table.concat(lines, "\n")))",
                        "test");
    // Both windows are examined together, because the text belongs to LevelReward and the continue
    // button to Level.
    EXPECT_THAT(Engine::TextsInTheWay({Managers::LuaUI->GetWindow("LevelReward"), Managers::LuaUI->GetWindow("Level")}),
                testing::IsEmpty());

    // The next level may begin before everything has faded.
    Tap("Level", "Btn_continue");
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    EliminateModule::Instance().StartLevel(2, Eliminate::LevelProcessMode::SecondIn);
    ASSERT_TRUE(Until(CanPlay));
    // These frames give whatever is left of the old show time to touch the new level before the
    // buttons are checked.
    Frames(60);
    EXPECT_TRUE(IsShowing("Level"));
    EXPECT_FALSE(IsActive("Btn_continue"));
    EXPECT_TRUE(IsActive("Tra_Bottom/MagicGroup/Btn_Magic1"));
}

TEST_F(WonLevel, ShowsThatItsGoalsAreDone) {
    ASSERT_TRUE(InHall());
    ASSERT_TRUE(EnterLevel());
    // This win is played move by move instead of being forced. After each swap the board must
    // either take another move or be won, so a lost level fails here when the wait runs out.
    while (CanPlay()) {
        Swap();
        ASSERT_TRUE(Until([] { return CanPlay() || IsWon(); }));
    }
    ASSERT_TRUE(Until([] { return IsActive("Btn_skipSuccess"); }));
    Look("done");
    EXPECT_TRUE(IsActive("Cav_top/Goals/HorGrp_Goals/Tra_Goal1/Img_GoalCheck1"));
}

TEST_F(WonLevel, PaysNoLessWhenTheShowIsSkipped) {
    Win(6);
    ASSERT_TRUE(Until([] { return IsActive("Btn_skipSuccess"); }));
    const int colors =
        EliminateModule::Instance().Levels->GetLevelData(1, Eliminate::LevelProcessMode::Replay)->ColorCount;
    Frames(100);  // some pieces are on their way
    Tap("Level", "Btn_skipSuccess");
    // Reward waits for the end of the show, so it is called before the gold is read. With 6 moves
    // left it must exceed 16, skipped or not.
    const int reward = Reward();
    EXPECT_GT(reward, 10 + 6);
    EXPECT_EQ(Gold() - mGold, reward);
    Tap("Level", "Btn_continue");
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));

    // The bonus has had other colours than the level; those are as they were.
    EXPECT_EQ(EliminateModule::Instance().Levels->GetLevelData(1, Eliminate::LevelProcessMode::Replay)->ColorCount,
              colors);
    ASSERT_TRUE(EnterLevel());
    EXPECT_TRUE(IsActive("Cav_top/Goals")) << "it had made room for the reward";
    Look("after");
}

/// Coins on a stack, and counters that run down: scripts choose, and pay what is shown.
TEST_F(WonLevel, HasOtherFormsOfItsShow) {
    for (const int form : {1, 2}) {
        const std::string name = "form" + std::to_string(form);
        // The form has to be chosen before Win starts the show.
        Engine::Settings::Get().SetInt("LevelSuccessForm", form);
        Win(6);
        // At most 12 pictures, 30 frames apart, numbered from 10; those of the way home start at
        // 50. Two digits throughout keep them in order when sorted by name.
        for (int i = 0; i < 12 && !IsActive("Btn_continue"); ++i) {
            Frames(30);
            Look(name + "-" + std::to_string(i + 10));
        }
        const int reward = Reward();
        // Here each of the 6 moves must bring at least 2, so 22 is the least that passes.
        EXPECT_GE(reward, 10 + 6 * 2) << form;
        EXPECT_EQ(Gold() - mGold, reward) << form;
        Tap("Level", "Btn_continue");
        for (int i = 0; i < 8 && !IsIn(GameState::Hall); ++i) {
            Frames(12);
            Look(name + "-" + std::to_string(i + 50));
        }
        // The next round's Win needs the hall, so the way back must be complete.
        ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }, 20)) << form;
        // The second one has ended with the gold on its way to the player.
        EXPECT_EQ(LuaMgr::Call<bool>("GameHallView.IsGoldComing"), form == 1) << form;
    }

    // At once, too.
    Win(6);
    // The loop has left LevelSuccessForm at 2, so it is the second form that is skipped here.
    ASSERT_TRUE(Until([] { return IsActive("Btn_skipSuccess"); }));
    Frames(60);
    Tap("Level", "Btn_skipSuccess");
    EXPECT_EQ(Gold() - mGold, Reward());
}

TEST_F(WonLevel, ItsRewardDoesNotComeIntoTheNextLevel) {
    Win(0);
    // The restart must fall into the time when the window is asked for but not there yet; a load
    // that finishes afterwards must not show it over level 2.
    ASSERT_TRUE(Until([] { return Managers::LuaUI->GetUIState("LevelReward") == UIStateType::Loading; }, 60));
    EliminateModule::Instance().RestartLevel(2);
    Frames(60);
    EXPECT_FALSE(IsShowing("LevelReward"));
    EXPECT_TRUE(Until(CanPlay));
}

TEST_F(WonLevel, AStreakGivesTheNextLevelAHeadStart) {
    ASSERT_TRUE(InHall());
    // Each call sets level and streak, lets LevelMgr take them up, counts the props on the fresh
    // board and returns to the hall, so that calls can follow one another. Lua needs no separator
    // between the streak's number and the call after it.
    const auto props = [](int pStreak) {
        LuaMgr::LuaEnv->Run("Player.level, Player.streak = 6, " + std::to_string(pStreak) + " LevelMgr.SetLevel()",
                            "test");
        EXPECT_TRUE(EnterLevel());
        const size_t count = Env().LogicApi->GetAllPropInBoard().size();
        EXPECT_TRUE(ToHall());
        return count;
    };
    EXPECT_EQ(props(0), 0);
    EXPECT_EQ(props(1), 2);
    EXPECT_EQ(props(3), 4);
    EXPECT_EQ(props(4), 0) << "it begins anew";

    LuaMgr::LuaEnv->Run("Player.streak, Player.gold = 5, 150", "test");
    const auto isTold = [] { return TipsUtil::Showing() != ""; };
    ASSERT_TRUE(EnterLevel());
    ASSERT_TRUE(Until(isTold, 2));
    EXPECT_EQ(TipsUtil::Showing(), "Winning streak 5: a head start!") << "the levels won, not the stage of the gifts";
    // The first message must be gone before the moves are bought, or the last check would take it
    // for a new one.
    EXPECT_TRUE(Until([&] { return !isTold(); }));
    RunOutOfMoves();
    Tap("LevelFail", "Tra_Anim/Btn_More");
    ASSERT_TRUE(Until(CanPlay));
    // Here the wait is meant to run out: no message may appear at any time during it.
    EXPECT_FALSE(Until(isTold, 2)) << "bought moves bring no other head start";
}
