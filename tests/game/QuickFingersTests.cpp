/*
 * Checks that hurried taps do not press what the player has not yet seen, and that taps and swipes
 * he means still count. A window that has just opened or closed lets taps pass without effect for
 * a while, above all repeated ones on the same place; the tests tap in a fixed rhythm across such
 * changes and then look at windows, money and moves. The rhythm is counted in frames:
 * PressAndRelease uses four of them, and the loops wait for the rest. Several tests set gold,
 * levels or whole script functions first, so that a wrong tap would show.
 */
#include "engine/ui/Controls.h"
#include "lua/LuaMgr.h"
#include "lua_ui/localization/LanguageSource.h"
#include "tests/game/PlayedGame.h"
#include "widgets/dialogs/TipsUtil.h"
#include "world/buildings/Building3DView.h"
#include "world/camera/BuildCameraView.h"
#include "world/map/BuildMapMgr.h"

namespace Tolvar {
namespace {

struct QuickFingers : PlayedGame {
    QuickFingers() {
        // EXPECT and not ASSERT, because a fatal assertion returns from the function, which a
        // constructor does not allow.
        EXPECT_TRUE(InHall());
        Frames(60);  // all of it is in its place
    }

    static void Open() { LuaMgr::LuaEnv->Run("UIMgr.Open('Setting')", "test"); }
    static Engine::SceneObject& Close() { return *Managers::LuaUI->GetWindow("Setting")->Find("Tra_Anim/Btn_Close"); }
    // A window can be showing and still refuse touches while it opens, so both are asked.
    static bool TakesTouches() {
        return IsShowing("Setting") && Engine::UiState::Of(*Managers::LuaUI->GetWindow("Setting")).Interactable;
    }
    // Two frames down and two frames up, so that both the press and the release are seen by frames
    // of their own. Callers subtract these four from their interval.
    static void PressAndRelease(glm::vec2 pPlace) {
        Engine::InputFeed::Press(pPlace);
        Frames(2);
        Engine::InputFeed::Release();
        Frames(2);
    }
};

TEST_F(QuickFingers, TouchNothingInAWindowThatOpensByItself) {
    Engine::InputFeed::Press({5, 5});
    Frames(2);
    Engine::InputFeed::Release();
    Frames(1);
    ASSERT_TRUE(Engine::Input::ButtonUp()) << "a finger that has asked for nothing";
    Open();
    ASSERT_TRUE(Until([] { return IsShowing("Setting"); }));
    Frames(1);
    ASSERT_FALSE(TakesTouches());
    // Pressed while the window still refuses touches and let go long after it takes them. It is
    // the beginning of the press that decides, so there must be no click.
    Engine::InputFeed::Press(PlaceOf(Close()));
    Frames(60);
    Engine::InputFeed::Move(PlaceOf(Close()));  // it has grown meanwhile
    Engine::InputFeed::Release();
    Frames(5);
    EXPECT_TRUE(TakesTouches() && IsShowing("Setting")) << "a press that began while it opened is no click";
    const glm::vec2 close = PlaceOf(Close());
    PressAndRelease(close);
    EXPECT_FALSE(IsShowing("Setting"));

    PressAndRelease({5, 5});  // elsewhere, so that the next tap there is the first
    Frames(60);
    Open();
    ASSERT_TRUE(Until([] { return IsShowing("Setting"); }));
    // This tap comes too early and has no effect. The next one on the same place is taken for its
    // continuation and must be passed over too, even though the window takes touches by then.
    PressAndRelease(close);
    ASSERT_TRUE(Until(TakesTouches));
    PressAndRelease(close);
    EXPECT_TRUE(IsShowing("Setting")) << "nor is the next tap, of who goes on with what he did";
    Managers::LuaUI->GoBack();
    EXPECT_FALSE(IsShowing("Setting")) << "the phone's back key need not wait";
}

TEST_F(QuickFingers, TapTwiceWhereAWindowCloses) {
    const auto& play = *Managers::LuaUI->GetWindow("GameHall")->Find("Btn_Play");
    const glm::vec2 place = PlaceOf(play);
    const glm::vec3 middle = Middle(play);
    Open();
    ASSERT_TRUE(Until(TakesTouches));
    // Puts the close button exactly over the play button of the hall. Only the difference of the
    // two middles is added, as a node's position need not be its middle.
    Close().SetPosition(Close().Position() + middle - Middle(Close()));
    PressAndRelease(place);
    ASSERT_FALSE(IsShowing("Setting"));
    // Seven more taps, 14 + 4 = 18 frames apart. Each must be passed over, however long the row
    // gets; only the pause of 40 frames below ends it.
    for (int taps = 2; taps <= 8; ++taps) {
        Frames(14);
        PressAndRelease(place);
        ASSERT_TRUE(IsShowing("GameHall")) << "tap " << taps << " was meant for the window";
    }
    Frames(40);
    PressAndRelease(place);
    EXPECT_FALSE(IsShowing("GameHall")) << "a level begins";
}

/// One to five taps a second on one place, through a window and on.
TEST_F(QuickFingers, BuyAndBeginOnlyWhatTheyHaveSeen) {
    const glm::vec2 play = PlaceOf(*Managers::LuaUI->GetWindow("GameHall")->Find("Btn_Play"));
    // Taps until pIsOver has held for pFramesAfter frames, so the taps go on into whatever has
    // just appeared. At 12 frames a tap takes 4 and the wait 8, and 120 frames after the goal mean
    // ten more taps. The limit of 3000 frames ends a row that never gets there, and the check
    // below then fails.
    const auto tapOn = [](glm::vec2 pPlace, int pEvery, const std::function<bool()>& pIsOver, int pFramesAfter = 120) {
        for (int frames = 0, after = 0; frames < 3000 && after < pFramesAfter; frames += pEvery) {
            PressAndRelease(pPlace);
            Frames(pEvery - 4);
            after += pIsOver() ? pEvery : 0;
        }
        EXPECT_TRUE(pIsOver()) << "each " << pEvery << " frames";
    };
    // The shop is made to look open, and a purchase only counts up paid, so each tap that would
    // have cost money can be seen.
    LuaMgr::LuaEnv->Run(R"(
        paid = 0
        function Shop.IsOpen() return true end
        function Shop.Purchase() paid = paid + 1 end
        IAPManager = {GetProductInfo = function() return {Price = "$1"} end})",
                        "test");
    for (const int every : {12, 27}) {
        Engine::InputFeed::Press(play);  // the dialogue comes under a finger that is tapping already
        Frames(2);
        Engine::InputFeed::Cancel();
        LuaMgr::LuaEnv->Run(R"(UIMgr.Open("Dialogue", {id = 1, lines = {
            {"Pip", "glad", "Story1Land"}, {"Mara", "sad", "Story1Island"}}}, function() end))",
                            "test");
        tapOn(play, every, [] { return IsShowing("GameHall"); });
        ASSERT_TRUE(IsIn(GameState::Hall)) << "a dialogue, each " << every << " frames";

        Frames(50);
        ASSERT_TRUE(EnterLevel());
        RunOutOfMoves();
        ASSERT_TRUE(IsShowing("LevelFail"));
        LuaMgr::LuaEnv->Run("Player.gold = 0", "test");
        const Engine::SceneObject& more = *Managers::LuaUI->GetWindow("LevelFail")->Find("Tra_Anim/Btn_More");
        Engine::InputFeed::Press(PlaceOf(more));
        // Press, move and release come without a frame between them. An eighth of the screen's
        // width is too far for a tap, so the button must not open the shop.
        Engine::InputFeed::Move(PlaceOf(more) + glm::vec2(Engine::Device::Get().ScreenWidth / 8, 0));
        Engine::InputFeed::Release();
        Frames(60);
        ASSERT_FALSE(IsShowing("Shop")) << "a swipe for the board";
        // There are offers below its right half.
        for (const auto& [side, pause] : {std::pair(0.0f, every), {0.2f, every}, {0.2f, 60}}) {
            tapOn(
                PlaceOf(more) + glm::vec2(side * static_cast<float>(Engine::Device::Get().ScreenWidth), 0), pause,
                [] { return IsShowing("Shop"); }, 300);
            EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("paid"), 0) << "each " << pause << " frames";
            // Two presses of the back key, close together: the first closes the shop, the second
            // must not reach the window beneath it.
            Engine::InputFeed::Play("0 key Escape\n9 key Escape", "test");
            Frames(60);
            EXPECT_FALSE(IsShowing("Shop"));
            ASSERT_TRUE(IsShowing("LevelFail")) << "the second key would have given the level up";
        }
        LuaMgr::LuaEnv->Run("LuaHelper.CloseWindow('LevelFail')", "test");
        Env().LogicApi->SetLevelState(Eliminate::LevelState::Success);
        Frames(60);
        tapOn(play, every, [] { return IsShowing("GameHall"); });
        ASSERT_TRUE(IsIn(GameState::Hall)) << "a reward, each " << every << " frames";
        Frames(50);
    }
    // The taps go on for 120 frames after the board can be played, over the place where the play
    // button was. No booster may be selected by them.
    tapOn(play, 40, [] { return IsIn(GameState::LevelGoing) && CanPlay(); });
    EXPECT_EQ(Env().Context.Get<Eliminate::MagicMgr>().CurSelectedMagicIndex, -1) << "a booster lies there";
}

TEST_F(QuickFingers, BeginALevelAndNothingElse) {
    LuaMgr::LuaEnv->Run("Player.level = 40 LevelMgr.SetLevel() GameHallView.ShowButtons()", "test");
    Frames(2);
    const Engine::SceneObject& hall = *Managers::LuaUI->GetWindow("GameHall");
    const glm::vec2 game = PlaceOf(*hall.Find("Tra_Safe/Tra_Left/Btn_CoinPusher"));
    PressAndRelease(PlaceOf(*hall.Find("Btn_Play")));
    // The place was read before the first tap, while the hall was certain to be there. If this tap
    // counted, something else would open over the level.
    PressAndRelease(game);  // with another finger, before the hall is gone
    ASSERT_TRUE(Until(CanPlay));
    Swap();
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 1) << "the board is in sight";
}

TEST_F(QuickFingers, TapAboutOnTheBoardWhenItIsOutOfMoves) {
    ASSERT_TRUE(EnterLevel());
    RunOutOfMoves();
    const Engine::SceneObject& window = *Managers::LuaUI->GetWindow("LevelFail");
    const glm::vec2 again = PlaceOf(*window.Find("Tra_Anim/Btn_Again"));
    const glm::vec2 more = PlaceOf(*window.Find("Tra_Anim/Btn_More"));
    for (const int every : {12, 27}) {
        LuaMgr::LuaEnv->Run("LuaHelper.CloseWindow('LevelFail')", "test");
        Frames(200);
        LuaMgr::LuaEnv->Run("UIMgr.Open('LevelFail')", "test");
        for (int frames = 0; frames < 120; frames += every) {
            // Even taps go to More and odd ones to Again, so passing over repeated taps on one
            // place is not enough here. At 12 frames this makes ten taps, at 27 five.
            PressAndRelease(frames / every % 2 ? again : more);
            Frames(every - 4);
            ASSERT_TRUE(IsShowing("LevelFail")) << "after " << frames << " frames, a tap each " << every;
        }
    }
    Frames(40);
    PressAndRelease(again);
    EXPECT_FALSE(IsShowing("LevelFail")) << "after a pause he means it";
}

TEST_F(QuickFingers, TapAboutOnTheLandWithoutPayingForIt) {
    const Build::BuildMapMgr& map = Build::BuildMapMgr::Instance();
    const glm::vec2 house(map.Camera()->WorldToScreen(map.mBuilding3DViewIdDic.Find(1)->OnGetFocusCellPos()));
    const glm::vec2 clouds = map.Camera()->PixelSize() * glm::vec2(0.75f, 0.8f);
    const auto money = [] { return *LuaMgr::LuaDriverEnv.Get<int>("Player.cash"); };
    LuaMgr::LuaEnv->Run("Player.cash = 5000", "test");
    for (const auto& [place, window, button] :
         {std::tuple(house, "Building", "Tra_Anim/Btn_Build"), {clouds, "Message", "Tra_Anim/Btn_Ok"}}) {
        for (const int every : {12, 27}) {
            PressAndRelease(place);
            ASSERT_TRUE(Until([&] { return IsShowing(window); }, 1)) << window;
            for (int frames = 0; frames < 120; frames += every) {
                // The button is looked up anew for each tap, so the tap meets it even if the
                // window is still moving.
                PressAndRelease(PlaceOf(*Managers::LuaUI->GetWindow(window)->Find(button)));
                Frames(every - 4);
                ASSERT_EQ(money(), 5000) << window << " after " << frames << " frames, a tap each " << every;
            }
            Managers::LuaUI->GoBack();
            Frames(200);
        }
    }
    PressAndRelease(clouds);
    // The same button as in the loop, but after 50 quiet frames. Now the tap must pay, or the
    // checks above would also hold for a button that does nothing.
    Frames(50);
    PressAndRelease(PlaceOf(*Managers::LuaUI->GetWindow("Message")->Find("Tra_Anim/Btn_Ok")));
    EXPECT_LT(money(), 5000) << "he has seen it";
}

TEST_F(QuickFingers, SoonGoOnWhereNothingCostsAnything) {
    const glm::vec2 place = PlaceOf(*Managers::LuaUI->GetWindow("GameHall")->Find("Btn_Play"));
    // Declared out here because the handlers added in wait() keep a reference to it after wait()
    // has returned.
    int clicks = 0;
    // Seconds that a button is there until somebody who taps five times a second has pressed it.
    const auto wait = [&](const char* pWindow, const char* pButton) {
        double begin = 0;
        clicks = 0;
        for (int taps = 0; taps < 100 && clicks == 0; ++taps) {
            PressAndRelease(place);
            Frames(8);
            Engine::SceneObject* button =
                IsShowing(pWindow) ? Managers::LuaUI->GetWindow(pWindow)->Find(pButton) : nullptr;
            // Taken once, at the first look that finds the button active. The counter is added at
            // the same moment, and the time runs from here to the click.
            if (begin == 0 && button && button->Active()) {
                begin = Engine::Clock::Time();
                button->Get<Engine::Button>()->Clicked.Add([&] { ++clicks; });
            }
        }
        EXPECT_EQ(clicks, 1) << pWindow;
        return Engine::Clock::Time() - begin;
    };
    PressAndRelease({5, 5});  // the next tap, on another place, comes while the dialogue opens
    LuaMgr::LuaEnv->Run(R"(UIMgr.Open("Dialogue", {id = 1, lines = {{"Pip", "glad", "Story1Land"}}}, function() end))",
                        "test");
    EXPECT_LE(wait("Dialogue", "Btn_Next"), 1.5);
    Tap("Dialogue", "Tra_Safe/Btn_Skip");
    LuaMgr::LuaEnv->Run("UIMgr.Open('BuildReward', Decorations.All()[1])", "test");
    EXPECT_LE(wait("BuildReward", "Btn_Next"), 1.5);
    ASSERT_TRUE(Until([] { return !IsShowing("BuildReward"); }));
    ASSERT_TRUE(EnterLevel());
    Env().LogicApi->SetLevelState(Eliminate::LevelState::Success);
    EXPECT_LE(wait("Level", "Btn_continue"), 1.01);
}

TEST_F(QuickFingers, TapFourTimesASecondWhereverTheyLike) {
    // 4 + 11 frames, so a tap every 15.
    const auto tap = [](const Engine::SceneObject& pButton) {
        PressAndRelease(PlaceOf(pButton));
        Frames(11);
    };
    const auto gold = [] { return LuaMgr::LuaDriverEnv.Get<int>("Player.gold"); };
    LuaMgr::LuaEnv->Run("Player.gold = 1000", "test");
    tap(*Managers::LuaUI->GetWindow("GameHall")->Find("Tra_Safe/Btn_Gold"));
    ASSERT_TRUE(IsShowing("Shop"));
    const Engine::SceneObject& shop = *Managers::LuaUI->GetWindow("Shop");
    std::vector<Engine::SceneObject*> goods;
    for (Engine::Button* button : shop.Find("Tra_Anim/Tra_List")->GetAllInChildren<Engine::Button>()) {
        if (button->Owner().Active()) {
            goods.push_back(&button->Owner());
        }
    }
    ASSERT_GT(goods.size(), 1u);
    tap(*goods.back());
    EXPECT_EQ(gold(), 1000) << "he has not seen yet what it is";
    Frames(30);
    // Neighbouring taps fall on different goods, also from the last back to the first, as there
    // are at least two. None of them repeats a place, so each must buy.
    for (int round = 0; round < 2; ++round) {
        for (const Engine::SceneObject* one : goods) {
            const int before = *gold();
            tap(*one);
            EXPECT_LT(gold(), before);
        }
    }
    Frames(15);
    const int before = *gold();
    tap(*goods.back());
    EXPECT_LT(gold(), before) << "the same after half a second";
    const glm::vec2 last = PlaceOf(*goods.back()), close = PlaceOf(*shop.Find("Tra_Anim/Btn_Close"));
    PressAndRelease(close);
    EXPECT_FALSE(IsShowing("Shop"));
    const int left = *gold();
    // The shop is opened again right after it closed, and tapped once where its close button was
    // and once on the last of the goods. Neither tap may buy.
    for (const glm::vec2 next : {close, last}) {
        Frames(11);
        tap(*Managers::LuaUI->GetWindow("GameHall")->Find("Tra_Safe/Btn_Gold"));
        ASSERT_TRUE(IsShowing("Shop"));
        PressAndRelease(next);
    }
    EXPECT_EQ(gold(), left) << "nor when the shop opens again at once";
}

TEST_F(QuickFingers, SelectABoosterWithADoubleTap) {
    ASSERT_TRUE(EnterLevel());
    const glm::vec2 hammer = PlaceOf(*Managers::LuaUI->GetWindow("Level")->Find("Tra_Bottom/MagicGroup/Btn_Magic1"));
    PressAndRelease(hammer);
    // The second tap must not undo the first: the booster stays selected.
    PressAndRelease(hammer);
    EXPECT_EQ(Env().Context.Get<Eliminate::MagicMgr>().CurSelectedMagicIndex, 1);
    EXPECT_EQ(TipsUtil::Showing(), Localization::Translate("Magic1"));
    const auto places = Env().LogicApi->GetGridsInCurBoard(Eliminate::LogicApi::Pieces::Normal);
    PressAndRelease(PlaceOf(places[places.size() / 2]));
    EXPECT_TRUE(Env().LogicApi->CheckIsMagicUsing());
    EXPECT_EQ(TipsUtil::Showing(), "") << "it is done";
}

TEST_F(QuickFingers, SelectABoosterOverTheLastMove) {
    ASSERT_TRUE(EnterLevel());
    Env().Context.Get<Eliminate::StepMgr>().CurStep = 1;
    // The booster is tapped while the last move is still running, so it is selected when the level
    // is lost.
    Swap();
    PressAndRelease(PlaceOf(*Managers::LuaUI->GetWindow("Level")->Find("Tra_Bottom/MagicGroup/Btn_Magic1")));
    ASSERT_EQ(Env().Context.Get<Eliminate::MagicMgr>().CurSelectedMagicIndex, 1);
    ASSERT_TRUE(Until([] { return IsShowing("LevelFail"); }));
    Frames(60);
    PressAndRelease(PlaceOf(*Managers::LuaUI->GetWindow("LevelFail")->Find("Tra_Anim/Btn_Close")));
    EXPECT_FALSE(IsShowing("LevelFail")) << "it lies in the dark of the booster";
}

TEST_F(QuickFingers, SwapPiecesWithAShortSwipeWhereAWindowHasClosed) {
    ASSERT_TRUE(EnterLevel());
    const Eliminate::HintData move = Env().HintApi->TryFindHints({}).front();
    const glm::vec2 from = PlaceOf(move.CurPos);
    const glm::vec2 to = PlaceOf({move.CurPos.Row + move.Dir.Row, move.CurPos.Column + move.Dir.Column});
    PressAndRelease(from);
    // Puts the input into the state after a window has closed. Taps are passed over then, but a
    // swipe must still get through.
    Engine::InputFeed::IgnoreFurtherTaps();
    // A reference, so it follows the count as the swipe uses a move; before is a copy taken ahead
    // of it.
    const int& steps = Env().Context.Get<Eliminate::StepMgr>().CurStep;
    const int before = steps;
    Engine::InputFeed::Press(from);
    // Half the way to the neighbouring cell has to be enough for a swap.
    Engine::InputFeed::Move(from + (to - from) * 0.5f);
    Engine::InputFeed::Release();
    Frames(10);
    EXPECT_EQ(steps, before - 1);
}

TEST_F(QuickFingers, MoveTheLandWithinAFrame) {
    const Engine::SceneObject& eye = Build::BuildMapMgr::Instance().GetBuildCameraView()->Owner();
    const glm::vec3 before = eye.Position();
    const auto& device = Engine::Device::Get();
    const glm::vec2 middle(device.ScreenWidth / 2, device.ScreenHeight / 2 - 60);
    Engine::InputFeed::Press(middle);
    // Press, move and release arrive before a single frame has run, and the way between them must
    // not be lost.
    Engine::InputFeed::Move(middle + glm::vec2(40, 40));
    Engine::InputFeed::Release();
    Frames(4);
    EXPECT_NE(eye.Position(), before);

    // A flick over the clouds moves the land as well, and does not ask whether to pay for them.
    const glm::vec2 clouds = middle + glm::vec2(0, device.ScreenHeight / 3);
    // Measured against TapReach: 1.1 times as far is a swipe and must not bring up the question,
    // 0.9 times is still a tap and must.
    for (const float reach : {1.1f, 0.9f}) {
        Frames(60);
        Engine::InputFeed::Press(clouds);
        Engine::InputFeed::Move(clouds - glm::vec2(0, reach * Engine::Input::TapReach()));
        Frames(60);
        Engine::InputFeed::Release();
        EXPECT_EQ(Until([] { return IsShowing("Message"); }, 1), reach < 1);
    }
}

TEST_F(QuickFingers, WaitEquallyLongForAWindowWhetherItIsDrawnOrNot) {
    const auto frames = [](bool pIsDrawn) {
        Open();
        int count = 0;
        for (; count < 1000 && !TakesTouches(); ++count) {
            // The wait is counted in frames run, drawn or not, so leaving out the drawing must not
            // change the count.
            Engine::Display::RunFrame(pIsDrawn);
        }
        Managers::LuaUI->GoBack();
        Frames(60);
        return count;
    };
    frames(false);  // the first time it is loaded
    const int unseen = frames(false);
    // Without this the comparison below would also hold if there were no wait at all.
    EXPECT_GT(unseen, 5);
    EXPECT_EQ(frames(true), unseen);
}

}  // namespace
}  // namespace Tolvar
