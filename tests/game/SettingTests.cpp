/*
 * Taps through the settings window as a player would, in the hall and in a level, and checks the
 * language, the way out of a level and the phone's back key. Player.Hearts shows what leaving
 * costs: nothing before the first move, one heart after it.
 */
#include "engine/ui/Graphics.h"
#include "lua/LuaMgr.h"
#include "tests/game/PlayedGame.h"

using namespace Tolvar;

TEST_F(PlayedGame, SpeaksAnotherLanguageAtOnce) {
    ASSERT_TRUE(InHall());
    Frames(10);  // its buttons find their places
    Tap("GameHall", "Tra_Safe/Tra_Right/Btn_Setting");
    ASSERT_TRUE(Until([] { return IsShowing("Setting"); }));
    // Reads a label of the hall behind the settings, so the check covers a window that was open
    // before the language changed.
    const auto play = [] {
        return Managers::LuaUI->GetWindow("GameHall")->Find<Engine::Label>("Btn_Play/Txt_Name")->Text();
    };
    EXPECT_EQ(play(), "Level 1");
    Tap("Setting", "Tra_Anim/Btn_Language");
    EXPECT_EQ(play(), "第 1 关");
    Look("language");
    Tap("Setting", "Tra_Anim/Btn_Language");
    EXPECT_EQ(play(), "Level 1");
    Tap("Setting", "Tra_Anim/Btn_Close");
    EXPECT_FALSE(IsShowing("Setting"));
}

TEST_F(PlayedGame, ALevelCanBeLeftByItsSettings) {
    ASSERT_TRUE(InHall());
    ASSERT_TRUE(EnterLevel());
    Tap("Level", "Tra_Bottom/Btn_Setting");
    Tap("Setting", "Tra_Anim/Btn_Quit");
    ASSERT_TRUE(InHall()) << "no move was made, so nothing is asked";
    EXPECT_EQ(LuaMgr::Call<int>("Player.Hearts"), 5);

    ASSERT_TRUE(EnterLevel());
    // A move makes leaving cost something, so from here on Btn_Quit brings up a question.
    Swap();
    // The order matters: Btn_Ok keeps playing, so the second round still finds the level going,
    // and Btn_Cancel then leaves it for one of the five hearts.
    for (const char* answer : {"Tra_Anim/Btn_Ok", "Tra_Anim/Btn_Cancel"}) {
        EXPECT_TRUE(IsIn(GameState::LevelGoing));
        Tap("Level", "Tra_Bottom/Btn_Setting");
        Tap("Setting", "Tra_Anim/Btn_Quit");
        ASSERT_TRUE(IsShowing("Message"));
        Tap("Message", answer);
        Frames(10);
    }
    EXPECT_TRUE(InHall());
    EXPECT_EQ(LuaMgr::Call<int>("Player.Hearts"), 4);
    LuaMgr::LuaEnv->Run("LevelMgr.GiveUp(LevelMgr.Again)", "an answer that comes too late");
    EXPECT_EQ(LuaMgr::Call<int>("Player.Hearts"), 4);
    EXPECT_TRUE(IsIn(GameState::Hall));
}

TEST_F(PlayedGame, APhonesWayBackLeavesWhatIsOnTop) {
    // Holds the key for two frames so that the press is noticed, then gives a window 40 frames to
    // close.
    const auto goBack = [] {
        Engine::InputFeed::Key(Engine::Key::Escape, true);
        Frames(2);
        Engine::InputFeed::Key(Engine::Key::Escape, false);
        Frames(40);
    };
    ASSERT_TRUE(InHall());
    Frames(10);  // its buttons find their places
    Tap("GameHall", "Tra_Safe/Tra_Right/Btn_Setting");
    ASSERT_TRUE(Until([] { return IsShowing("Setting"); }));
    Frames(30);
    goBack();
    EXPECT_FALSE(IsShowing("Setting"));
    // With only the hall left, the key must not open the settings, as it does in a level.
    goBack();
    EXPECT_FALSE(IsShowing("Setting"));

    // Questions get the answer that loses nothing: "No" to what costs gold, "Keep playing" to who wants to leave.
    LuaMgr::Call("Player.LoseHeart");
    Tap("GameHall", "Tra_Safe/Btn_Heart");
    ASSERT_TRUE(Until([] { return IsShowing("Message"); }));
    Frames(30);
    goBack();
    EXPECT_FALSE(IsShowing("Message"));
    ASSERT_TRUE(EnterLevel());
    Swap();
    goBack();
    ASSERT_TRUE(IsShowing("Setting"));
    Tap("Setting", "Tra_Anim/Btn_Quit");
    Frames(30);
    ASSERT_TRUE(IsShowing("Message"));
    goBack();
    EXPECT_FALSE(IsShowing("Message"));
    EXPECT_TRUE(IsIn(GameState::LevelGoing));
    // Only the heart taken by the script is missing: the purchase was declined and the level not
    // left.
    EXPECT_EQ(LuaMgr::Call<int>("Player.Hearts"), 4);
}
