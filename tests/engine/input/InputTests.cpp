/*
 * Feeds presses, moves, window events and scripts into InputFeed and checks what the game then
 * sees through Input. What is fed waits until NextFrame ticks the clock and updates the feed, so a
 * test must advance a frame before it looks. A large part concerns taps that are ignored after
 * something on the screen has changed, and what ends this: a pause, another place or a swipe.
 * Tests that replace the shared Device put a fresh one back at their end.
 */
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/input/Input.h"

#include <SDL2/SDL_events.h>
#include <gtest/gtest.h>

#include <stdexcept>

namespace Engine {
namespace {

class InputTest : public testing::Test {
protected:
    // Clock and InputFeed are static and keep their state between tests, so each test starts them
    // anew.
    InputTest() {
        Clock::StartFixed();
        InputFeed::Reset();
    }
    // The clock goes first, so that the update already sees the time of the new frame.
    void NextFrame() {
        Clock::Tick();
        InputFeed::Update();
    }
    /// Each touch's phase, then the primary button's state.
    std::string Seen() {
        std::string seen;
        for (const Touch& touch : Input::Touches()) {
            // The phase's number picks its letter, so the letters must stay in the order of the
            // enum. "0B" is finger 0 beginning.
            seen += std::to_string(touch.Finger) + "BMSEC"[static_cast<int>(touch.Phase)];
        }
        return seen + (Input::ButtonDown() ? " down" : "") + (Input::ButtonHeld() ? " held" : "") +
               (Input::ButtonUp() ? " up" : "");
    }
};

TEST_F(InputTest, AFastTapIsSeenOverTwoFrames) {
    // Press, release and press arrive before one frame. Each gets a frame of its own, since a
    // button that goes down and up within the same one would be easy to miss.
    InputFeed::Press({5, 6});
    InputFeed::Release();
    InputFeed::Press({50, 60});
    NextFrame();
    EXPECT_EQ(Seen(), "0B down held");
    EXPECT_EQ(Input::Pointer(), glm::vec2(5, 6));
    NextFrame();
    EXPECT_EQ(Seen(), "0E up");
    NextFrame();
    EXPECT_EQ(Seen(), "0B down held");
    EXPECT_EQ(Input::Pointer(), glm::vec2(50, 60));
}

TEST_F(InputTest, AFastSwipeIsSeenToMove) {
    InputFeed::Press({10, 10});
    InputFeed::Move({40, 10});
    // Both moves fall together into one frame, but not into that of the press, so a game sees the
    // beginning at 10 and then the jump to 90.
    InputFeed::Move({90, 10});
    InputFeed::Release();
    for (const char* expected : {"0B down held", "0M held", "0E up"}) {
        NextFrame();
        EXPECT_EQ(Seen(), expected);
    }
    EXPECT_EQ(Input::Pointer(), glm::vec2(90, 10));
}

TEST_F(InputTest, FurtherTapsWhereSomethingHasChangedAreNobodysUntilTheyPause) {
    const auto wait = [&](int pFrames) {
        for (int i = 0; i < pFrames; ++i) {
            NextFrame();
        }
    };
    // Taps once and tells whether the game saw the button go down. It takes two frames and those
    // for which the finger is held.
    const auto tap = [&](float pX, int pFinger = 0, int pHeld = 0) {
        InputFeed::Press({pX, 10}, pFinger);
        NextFrame();
        const bool isSeen = Input::ButtonDown();
        wait(pHeld);
        InputFeed::Release(pFinger);
        NextFrame();
        return isSeen;
    };
    Device::Get().ScreenWidth = 1080;
    EXPECT_TRUE(tap(500));
    InputFeed::IgnoreFurtherTaps(0.5);
    // One long frame right after the change must not use up the pause: the taps at 510 below are
    // still ignored.
    Clock::Tick(2);  // what appears is long in loading
    InputFeed::Update();
    // Each ignored tap begins the pause anew. The five rounds take 14 frames each, 70 in all,
    // which is longer than the wait that ends it afterwards.
    for (int taps = 0; taps < 5; ++taps) {
        EXPECT_FALSE(tap(510, taps % 2));
        EXPECT_TRUE(tap(800)) << "elsewhere";
        wait(10);
    }
    wait(30);
    EXPECT_TRUE(tap(500));
    InputFeed::IgnoreFurtherTaps(0.5);
    // The pause counts from the release. The 40 frames for which the finger lies there don't
    // belong to it.
    EXPECT_FALSE(tap(500, 0, 40));
    wait(10);
    EXPECT_FALSE(tap(500)) << "a slow tap is no pause";
    wait(40);
    InputFeed::Press({500, 10});
    NextFrame();
    InputFeed::IgnoreFurtherTaps(0.5);
    wait(40);
    InputFeed::Release();
    wait(10);
    EXPECT_FALSE(tap(500)) << "nor is a finger that lay there before";
    wait(25);
    // This tap is never seen, but it still begins the pause anew. Without it, the 25 frames before
    // and the 10 after would be pause enough.
    InputFeed::Press({500, 10});
    InputFeed::Release();
    wait(10);
    EXPECT_FALSE(tap(500)) << "nor is a tap within a frame";
    wait(30);
    EXPECT_TRUE(tap(500));
    InputFeed::IgnoreFurtherTapsEverywhere();
    InputFeed::GoOnIgnoringTaps(0.5);
    EXPECT_FALSE(tap(900)) << "what belongs to a change everywhere is one, too";
    InputFeed::IgnoreFurtherTaps(0.5);
    EXPECT_FALSE(tap(900)) << "nor does a change beside it end it";
    wait(40);
    InputFeed::IgnoreFurtherTaps(0.5);
    EXPECT_TRUE(tap(900)) << "another change";
    wait(40);
    EXPECT_TRUE(tap(500));
    InputFeed::IgnoreFurtherTaps(0.5);
    InputFeed::IgnoreFurtherTaps(0.1);
    wait(10);
    EXPECT_FALSE(tap(500)) << "the longer pause counts";
    EXPECT_TRUE(tap(800));
    InputFeed::IgnoreFurtherTaps(0.5);
    // The change before this belongs to the tap at 800, the last one seen, so 500 is free again.
    EXPECT_TRUE(tap(500)) << "what has opened is closed, and may be opened again";
    for (const auto& [atMost, expected] : {std::pair(1.0, 5), {1e9, 50}}) {
        wait(60);
        EXPECT_TRUE(tap(500));
        InputFeed::IgnoreFurtherTaps(0.5, 1e9);
        // A round is 12 frames, two for the tap and ten of waiting. Five ignored rounds make 60
        // frames and use up the one second; with 1e9 the loop ends at its own bound of 50.
        InputFeed::IgnoreFurtherTaps(0.1, atMost);  // how long in all, the last change tells
        InputFeed::GoOnIgnoringTaps(0.1);
        int ignored = 0;
        for (; ignored < 50 && !tap(500); ++ignored) {
            wait(10);
        }
        EXPECT_EQ(ignored, expected) << "without a pause, for " << atMost << " seconds at most";
    }
    Device::Get() = Device();
}

TEST_F(InputTest, ASwipeFromAPlaceThatHasChangedCounts) {
    Device::Get().ScreenWidth = 100;
    InputFeed::Press({50, 10});
    NextFrame();
    InputFeed::Release();
    NextFrame();
    InputFeed::IgnoreFurtherTaps();
    InputFeed::Press({51, 10});
    // With a screen 100 wide, 3 pixels from 51 to 54 still count as a tap, and the fourth makes it
    // a swipe. It then begins where the finger came down, at 51, and the way since follows as a
    // move in the next frame.
    InputFeed::Move({54, 10});
    NextFrame();
    EXPECT_EQ(Seen(), "");
    InputFeed::Move({55, 10});
    NextFrame();
    EXPECT_EQ(Seen(), "0B down held");
    EXPECT_EQ(Input::Pointer(), glm::vec2(51, 10));
    NextFrame();
    EXPECT_EQ(Seen(), "0M held");
    InputFeed::Release();
    NextFrame();
    InputFeed::Press({50, 10});
    NextFrame();
    EXPECT_EQ(Seen(), "") << "a tap is still nobody's";
    InputFeed::CancelAll();
    // A move without a press must not bring back the touch that was cancelled.
    InputFeed::Move({90, 10});
    NextFrame();
    EXPECT_EQ(Seen(), "") << "the mouse was let go somewhere else";
    Device::Get() = Device();
}

TEST_F(InputTest, AFingerThatComesAsAnotherLeavesFindsWhatThatHasChanged) {
    InputFeed::Press({10, 10}, 1);
    NextFrame();
    InputFeed::Release(1);
    // The new finger comes in the frame in which the other lifts, and its beginning is held back.
    // So a change made in answer to the first tap can still have it ignored.
    InputFeed::Press({12, 10}, 2);
    NextFrame();
    EXPECT_EQ(Seen(), "1E up");
    InputFeed::IgnoreFurtherTaps();
    NextFrame();
    EXPECT_EQ(Seen(), "");

    InputFeed::Press({900, 900}, 3);
    NextFrame();
    InputFeed::Release(3);
    // Finger 2 has been down since the first half. Its long way now makes it a swipe, which begins
    // one frame after finger 3 has ended.
    InputFeed::Move({900, 10}, 2);
    NextFrame();
    EXPECT_EQ(Seen(), "3E up");
    NextFrame();
    EXPECT_EQ(Seen(), "2B down held") << "it was a swipe";
}

TEST_F(InputTest, TheFirstFingerIsThePointer) {
    InputFeed::Press({10, 10}, 3);
    InputFeed::Press({90, 90}, 4);
    NextFrame();
    InputFeed::Move({20, 10}, 3);
    InputFeed::Move({30, 10}, 3);
    InputFeed::Release(4);
    NextFrame();
    EXPECT_EQ(Seen(), "3M4E held");
    // Both moves of the frame add up: from 10 over 20 to 30 is 20.
    EXPECT_EQ(Input::Touches()[0].Delta, glm::vec2(20, 0));
    EXPECT_EQ(Input::Pointer(), glm::vec2(30, 10));
    // Pressed and cancelled before a frame has shown it, so it must not appear at all.
    InputFeed::Press({50, 50}, 5);
    InputFeed::CancelAll();
    NextFrame();
    EXPECT_EQ(Seen(), "3C up") << "nor does one that nobody has seen yet stay for ever";
    EXPECT_TRUE(Input::IsTouchCanceled());
    InputFeed::Press({10, 10}, 3);
    InputFeed::Press({90, 90}, 4);
    NextFrame();
    NextFrame();
    InputFeed::Release(3);
    InputFeed::Cancel(4);
    NextFrame();
    EXPECT_EQ(Seen(), "3E4C up");
    EXPECT_FALSE(Input::IsTouchCanceled()) << "the first one has tapped";
}

TEST_F(InputTest, WindowEventsBecomePixelsOfTheGame) {
    Device::Get().ScreenWidth = 1000;
    Device::Get().ScreenHeight = 2000;
    // The game begins at x 100 and is 500 wide in a window of 700. The click at 350 is (350 − 100)
    // / 500 = 0.5 of the width, thus 500. Its y is a quarter from the top, and as the game counts
    // from the bottom, that is 0.75 · 2000 = 1500.
    InputFeed::SetWindowArea({100, 0}, {500, 1000}, {700, 1000});  // with black bars beside it
    SDL_Event event = {};
    event.type = SDL_MOUSEBUTTONDOWN;
    event.button.button = SDL_BUTTON_LEFT;
    event.button.x = 350;
    event.button.y = 250;
    InputFeed::Take(event);
    event = {};
    event.type = SDL_KEYDOWN;
    event.key.keysym.scancode = SDL_SCANCODE_ESCAPE;
    InputFeed::Take(event);
    NextFrame();
    EXPECT_EQ(Input::Pointer(), glm::vec2(500, 1500));
    EXPECT_TRUE(Input::KeyDown(Key::Escape));
    event = {};
    event.type = SDL_FINGERDOWN;
    // SDL gives fingers as parts of the whole window: 0.5 · 700 = 350 and 0.25 · 1000 = 250, the
    // same point as the click. The mouse button is still held, so the finger is the second touch.
    event.tfinger.x = 0.5f;
    event.tfinger.y = 0.25f;
    InputFeed::Take(event);
    NextFrame();
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_EQ(Input::Touches()[1].Position, glm::vec2(500, 1500));
    Device::Get() = Device();
}

TEST_F(InputTest, ScriptsPlayAtTheirFrames) {
    // Lines need not be in the order of their frames. The drag begins in frame 2, moves for two
    // frames and ends in frame 5, together with the key and the text.
    InputFeed::Play(R"(
        # a comment
        5 type grüße dich
        2 drag 0 0 10 20 2   # and another
        5 key Escape)",
                    "script.txt");
    std::string seen;
    for (int frame = 1; frame <= 6; ++frame) {
        NextFrame();
        seen += Seen() + "|" + (Input::KeyDown(Key::Escape) ? "esc" : "") + Input::Text();
    }
    EXPECT_EQ(seen, "|0B down held|0M held|0M held|0E up|escgrüße dich|");
}

TEST_F(InputTest, BadScriptsAreRefusedWithTheirLine) {
    for (const char* script :
         {"1 jump 3", "x tap 1 1", "1 tap 4", "1 key Nonsense", "1 drag 1 1 2 2 0", "1 drag 1 1 2 2 99999999999"}) {
        try {
            InputFeed::Play(std::string("\n") + script, "script.txt");
            ADD_FAILURE() << script;
        } catch (const std::runtime_error& error) {
            EXPECT_EQ(std::string(error.what()).substr(0, 13), "script.txt:2:");
        }
    }
}

}  // namespace
}  // namespace Engine
