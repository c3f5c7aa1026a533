#pragma once

#include <glm/vec2.hpp>

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

union SDL_Event;

namespace Engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

struct Touch {
    int Finger;
    TouchPhase Phase;
    glm::vec2 Position;
    glm::vec2 Delta;
    bool IsSwipe = false;  ///< its press was ignored until it moved away: it clicks nothing
};

/// Numbered as on USB keyboards; any other key can be had by its number.
enum class Key : uint16_t {
    A = 4,
    Z = 29,
    Digit1 = 30,
    Digit0 = 39,
    Enter = 40,
    Escape,
    Backspace,
    Tab,
    Space,
    F1 = 58,
    F12 = 69,
    Home = 74,
    PageUp,
    Delete,
    End,
    PageDown,
    Right,
    Left,
    Down,
    Up,
    LeftControl = 224,
    LeftShift,
    LeftAlt,
};

constexpr Key KeyOf(char pLetter) {
    return static_cast<Key>(static_cast<int>(Key::A) + pLetter - 'A');
}

/// What fingers, mouse and keys did, constant within a frame. Positions are pixels of the game's screen, from the lower
/// left. The primary mouse button is a finger and the first finger is the primary button, so either can be asked for.
class Input {
public:
    /// All touches, with those that ended in this frame.
    static std::span<const Touch> Touches();

    /// 0 is the primary button, 1 the secondary, 2 the middle one. Down and Up hold for one frame; Held begins with
    /// Down.
    static bool ButtonDown(int pButton = 0);
    static bool ButtonHeld(int pButton = 0);
    static bool ButtonUp(int pButton = 0);
    /// ButtonUp() holds because the phone has taken the finger for itself: nothing was tapped.
    static bool IsTouchCanceled();
    static glm::vec2 Pointer();
    static float Wheel();
    /// How far a finger may slide in a tap, in pixels: on every screen the same part of its width.
    static float TapReach();

    static bool KeyDown(Key pKey);
    static bool KeyHeld(Key pKey);
    static bool KeyUp(Key pKey);
    static bool AnyHeld();
    /// Typed in this frame, as UTF-8.
    static const std::string& Text();
};

/// Where input comes from: the window, a script, a test. It counts from the next frame on. A finger that comes down,
/// moves and leaves within a frame does each in a frame of its own.
class InputFeed {
public:
    static void Press(glm::vec2 pPosition, int pFinger = 0);
    static void Move(glm::vec2 pPosition, int pFinger = 0);
    static void Release(int pFinger = 0);
    static void Cancel(int pFinger = 0);
    static void CancelAll();
    static void Button(int pButton, bool pHeld);
    static void Key(Engine::Key pKey, bool pHeld);
    static void Type(std::string pText);
    static void Scroll(float pLines);

    /// What lies under the finger has changed: further taps on the same place are nobody's until there were none for
    /// pPause seconds, as it takes half a second to see what has come there. After pAtMost seconds they count in any
    /// case: who still taps means what he sees. A finger that moves away is no tap.
    static void IgnoreFurtherTaps(double pPause = 0.6, double pAtMost = 2.5);
    /// The same for taps on all places: who taps about on a board could hit anything in a window that covers it.
    static void IgnoreFurtherTapsEverywhere();
    /// More of the last change has come: for how long at most, and whether everywhere, still holds.
    static void GoOnIgnoringTaps(double pPause = 0.6);

    /// Developers' windows, which come before the game: a touch that begins where they want it, and keys while they
    /// want those, reach only them.
    struct Overlay {
        std::function<bool(glm::vec2)> WantsTouch;
        std::function<bool()> WantsKeys;
    };
    static void SetOverlay(Overlay pOverlay);
    /// While one lives, Input tells what has reached the overlay.
    class [[nodiscard]] AsOverlay {
    public:
        AsOverlay();
        ~AsOverlay();
        AsOverlay(const AsOverlay&) = delete;
    };

    /// The part of the window that shows the game's screen, from its upper left, and the whole window's size.
    static void SetWindowArea(glm::vec2 pPosition, glm::vec2 pSize, glm::vec2 pWindow);
    static void Take(const SDL_Event& pEvent);

    /// Plays a text with an action a line: the frame, what happens, and its arguments.
    ///
    ///     10 press 540 960       # pixels from the lower left; one more number is the finger
    ///     12 move 540 1200
    ///     15 release
    ///     20 tap 100 200
    ///     30 drag 540 960 700 960 10    # from, to, frames
    ///     50 key Escape
    ///     55 hold Space                 # until it is let
    ///     58 let Space
    ///     60 type hello
    ///     70 scroll -3
    ///
    /// Throws std::runtime_error with file and line when it cannot be read.
    static void Play(std::string_view pScript, std::string_view pFile);

    /// Begins a frame; the main loop calls it after Clock::Tick.
    static void Update();
    static void Reset();
};

}  // namespace Engine
