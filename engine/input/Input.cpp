/*
 * Collects what fingers, mouse and keys do in a queue and hands it out frame by frame to one of
 * two states, the game's or the overlay's, from which the Input functions answer. Events come from
 * SDL through Take, from direct calls, or from a script that Play plans by frames. Update puts
 * planned events that are due into the queue, begins a new frame in both states and applies events
 * in order, until one would hide something that the same frame shows. Presses near a place that
 * has just changed are held back until they prove to be swipes. All state is shared and has no
 * lock.
 */
#include "engine/input/Input.h"

#include "engine/core/Clock.h"
#include "engine/core/Device.h"

#include <SDL2/SDL_events.h>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <algorithm>
#include <bitset>
#include <deque>
#include <optional>
#include <sstream>
#include <stdexcept>
#include <utility>
#include <vector>

namespace Engine {
namespace {

enum class Kind { Press, Move, Release, Cancel, ButtonDown, ButtonUp, KeyDown, KeyUp, Type, Scroll };

struct Event {
    Kind mKind;
    int mNumber = 0;  // finger, button or key
    glm::vec2 mPosition = glm::vec2(0);
    std::string mText = {};
    bool mIsSwipe = false;  // a press that was ignored until its finger moved away
};

// Play sorts these by frame, and Update takes them from the front.
struct Planned {
    int64_t mFrame;
    Event mEvent;
};

// What is held now, and what has changed in this frame. The index must be below Count, since the
// brackets of a bitset do not check it.
template <size_t Count>
struct Buttons {
    std::bitset<Count> mHeld, mDown, mUp;

    void Set(size_t pIndex, bool pHeld) {
        // A repeated key-down, as systems send while a key is held, changes nothing and so does
        // not count as a new press.
        if (mHeld[pIndex] != pHeld) {
            mHeld[pIndex] = pHeld;
            (pHeld ? mDown : mUp)[pIndex] = true;
        }
    }
    void BeginFrame() {
        mDown.reset();
        mUp.reset();
    }
};

// Such touches stay in the list until the next BeginFrame, so that everybody can see their end for
// one frame.
bool Over(const Touch& pTouch) {
    return pTouch.Phase == TouchPhase::Ended || pTouch.Phase == TouchPhase::Canceled;
}

void MoveTo(Touch& pTouch, const glm::vec2& pPosition) {
    // Several moves in one frame add up: from x = 10 to 14 and then to 20 makes a Delta of 10.
    pTouch.Delta += pPosition - pTouch.Position;
    pTouch.Position = pPosition;
    if (pTouch.Phase == TouchPhase::Stationary) {
        pTouch.Phase = TouchPhase::Moved;
    }
}

/// What somebody knows of fingers, mouse and keys.
struct State {
    // In the order of their presses. The front one moves the pointer, and a press into an empty
    // list also holds button 0.
    std::vector<Touch> mTouches;
    Buttons<8> mButtons;
    Buttons<512> mKeys;
    glm::vec2 mPointer = glm::vec2(0);
    float mWheel = 0;
    std::string mText;

    // The pointer holds only until a touch is added or removed.
    Touch* FindTouch(int pFinger) {
        const auto found = std::ranges::find(mTouches, pFinger, &Touch::Finger);
        return found == mTouches.end() ? nullptr : &*found;
    }
    bool MustWait(const Event& pEvent);
    void Apply(const Event& pEvent);
    void BeginFrame();
};

// In the order of arrival. What cannot be applied yet stays in front for the next frame.
std::deque<Event> sQueue;
std::vector<Planned> sPlanned;
State sGame, sWindows;  // the latter is the overlay's
// Which state the Input functions answer from; an AsOverlay turns it to the windows while it
// lives.
State* sRead = &sGame;
InputFeed::Overlay sOverlay;

/// The last place that has changed under a finger, see IgnoreFurtherTaps().
struct {
    glm::vec2 mPlace = glm::vec2(0);
    bool mIsEverywhere = false;
    // mPause runs from when the last finger has left, mAtMost from the last call that asked to
    // ignore taps.
    double mPause = 0, mAtMost = 2.5;  // seconds
    double mEnd = 0, mLatestEnd = 0;   // taps there count again at mEnd of sShortTime
} sChanged;
std::optional<Event> sIgnored;  // the last press that was nobody's, while its finger is down
/// Seconds, in which a long frame counts as a short one: taps made while a window was loading arrive only after it.
double sShortTime = 0;
// Where the game's finger was at the last press or release; GoOnIgnoringTaps takes this as the
// place that has changed.
glm::vec2 sLastTouched = glm::vec2(0);

bool HasChanged(glm::vec2 pPlace) {
    // Near means about a tenth of the screen's width: three times 0.035, so 105 pixels of 1000.
    return sShortTime < sChanged.mEnd &&
           (sChanged.mIsEverywhere || glm::distance(pPlace, sChanged.mPlace) < 3 * Input::TapReach());
}

/// The pause begins when no finger lies there any more: a slow tap is none.
void BeginPause() {
    // The limit keeps steady tapping from prolonging the pause for ever: with a pause of 0.3 and a
    // latest end of 10, a tap at 9.9 gives 10, not 10.2.
    sChanged.mEnd = std::min(sShortTime + sChanged.mPause, sChanged.mLatestEnd);
}

/// True when a finger's press is nobody's.
bool IsFurtherTap(const Event& pEvent) {
    // A press marked as a swipe has to pass: Update has just put it back before its move, and
    // ignoring it again would repeat that without end.
    if (pEvent.mKind != Kind::Press || pEvent.mIsSwipe || !HasChanged(pEvent.mPosition)) {
        return false;
    }
    sIgnored = pEvent;
    BeginPause();  // the finger may leave in the same frame
    return true;
}

/// True when the ignored press turns out to be no tap.
bool WasSwipe(const Event& pEvent) {
    // Only the finger of the ignored press matters; other fingers go on as usual.
    if (!sIgnored || pEvent.mNumber != sIgnored->mNumber) {
        return false;
    }
    // The release itself still goes on to Apply, which finds no touch for it and does nothing.
    if (pEvent.mKind == Kind::Release || pEvent.mKind == Kind::Cancel) {
        sIgnored.reset();
    }
    // Measured from where the press was, not from the last move, so that a slow swipe in small
    // steps counts, too.
    return pEvent.mKind == Kind::Move && glm::distance(pEvent.mPosition, sIgnored->mPosition) > Input::TapReach();
}

glm::vec2 sAreaPosition = glm::vec2(0);
glm::vec2 sAreaSize = glm::vec2(0), sWindowSize = glm::vec2(0);

// What would hide something that has happened in this very frame is left for the next one.
bool State::MustWait(const Event& pEvent) {
    auto index = static_cast<size_t>(pEvent.mNumber);
    const Touch* touch = FindTouch(pEvent.mNumber);
    switch (pEvent.mKind) {
        // Apply also drops a press whose finger is still in the list, so without this wait a quick
        // second tap of the same finger would be lost.
        case Kind::Press: return std::ranges::any_of(mTouches, Over);  // what it touches may change now
        case Kind::Move: return touch && touch->Phase == TouchPhase::Began;
        case Kind::Release:
        // A press, a move and a release that arrive together are thus seen as Began, Moved and
        // Ended in three frames, one after the other.
        case Kind::Cancel: return touch && (touch->Phase == TouchPhase::Began || touch->Phase == TouchPhase::Moved);
        case Kind::ButtonDown: return mButtons.mUp[index];
        case Kind::ButtonUp: return mButtons.mDown[index];
        // A key struck twice between two frames takes four: down, up, down, up.
        case Kind::KeyDown: return mKeys.mUp[index];
        case Kind::KeyUp: return mKeys.mDown[index];
        // Typed text and scrolling add up within a frame, so they hide nothing.
        default: return false;
    }
}

void State::Apply(const Event& pEvent) {
    Touch* touch = FindTouch(pEvent.mNumber);
    // Must be found out before a press adds its touch, as the list is no longer empty then.
    bool first = mTouches.empty() || touch == &mTouches.front();
    switch (pEvent.mKind) {
        case Kind::Press:
            if (!touch) {
                mTouches.push_back(
                    {pEvent.mNumber, TouchPhase::Began, pEvent.mPosition, glm::vec2(0), pEvent.mIsSwipe});
                if (first) {
                    mPointer = pEvent.mPosition;
                    mButtons.Set(0, true);
                }
            }
            break;
        case Kind::Move:
            if (touch && !Over(*touch)) {
                MoveTo(*touch, pEvent.mPosition);
            }
            // A mouse that moves with no button held has no touch; it still moves the pointer
            // while the list is empty.
            if (first) {
                mPointer = pEvent.mPosition;
            }
            break;
        case Kind::Release:
        case Kind::Cancel:
            if (touch && !Over(*touch)) {
                touch->Phase = pEvent.mKind == Kind::Release ? TouchPhase::Ended : TouchPhase::Canceled;
                // Another finger's end leaves button 0 as it is.
                if (first) {
                    mButtons.Set(0, false);
                }
            }
            break;
        case Kind::ButtonDown:
        case Kind::ButtonUp: mButtons.Set(static_cast<size_t>(pEvent.mNumber), pEvent.mKind == Kind::ButtonDown); break;
        case Kind::KeyDown:
        case Kind::KeyUp: mKeys.Set(static_cast<size_t>(pEvent.mNumber), pEvent.mKind == Kind::KeyDown); break;
        case Kind::Type: mText += pEvent.mText; break;
        case Kind::Scroll: mWheel += pEvent.mPosition.y; break;
    }
}

void State::BeginFrame() {
    // Goes first: once the loop has made every phase Stationary, ended touches could not be told
    // from the others and would stay.
    std::erase_if(mTouches, Over);
    for (Touch& touch : mTouches) {
        touch.Phase = TouchPhase::Stationary;
        touch.Delta = glm::vec2(0);
    }
    mButtons.BeginFrame();
    mKeys.BeginFrame();
    mWheel = 0;
    mText.clear();
}

/// Whom an event is for. What has begun with one of the two ends there, too.
State& ReceiverOf(const Event& pEvent) {
    const auto index = static_cast<size_t>(pEvent.mNumber);
    // Without an overlay that asks for touches, presses go to the game.
    const auto isOver = [](glm::vec2 pPosition) { return sOverlay.WantsTouch && sOverlay.WantsTouch(pPosition); };
    bool isForWindows = false;
    switch (pEvent.mKind) {
        case Kind::Press: isForWindows = isOver(pEvent.mPosition); break;
        // A finger belongs to the windows from its press to its end, wherever it moves meanwhile.
        case Kind::Move:
        case Kind::Release:
        case Kind::Cancel: isForWindows = sWindows.FindTouch(pEvent.mNumber); break;
        case Kind::ButtonDown:
        // This pointer is kept up to date even by moves that the game receives, see Update.
        case Kind::Scroll: isForWindows = isOver(sWindows.mPointer); break;
        // Where the button went down decides, not where the pointer is now; otherwise a button let
        // go outside a window would stay held in it.
        case Kind::ButtonUp: isForWindows = sWindows.mButtons.mHeld[index]; break;
        case Kind::KeyDown:
        case Kind::Type: isForWindows = sOverlay.WantsKeys && sOverlay.WantsKeys(); break;
        case Kind::KeyUp: isForWindows = sWindows.mKeys.mHeld[index]; break;
    }
    return isForWindows ? sWindows : sGame;
}

// Turns a place in the window, from its upper left, into the game's pixels.
glm::vec2 FromWindow(glm::vec2 pPlace) {
    const Device& device = Device::Get();
    // At least 1, so that an area without a size does not divide by zero.
    const glm::vec2 part = (pPlace - sAreaPosition) / glm::max(sAreaSize, glm::vec2(1));
    // The game's y grows upwards. With an area of 500 x 1000 at (0, 100) and a screen of 1000 x
    // 2000, the place (250, 350) is the part (0.5, 0.25) and becomes (500, 1500).
    return {part.x * static_cast<float>(device.ScreenWidth), (1 - part.y) * static_cast<float>(device.ScreenHeight)};
}

}  // namespace

// Looks into the state's own list, so it must not be kept beyond the next Update or Reset.
std::span<const Touch> Input::Touches() {
    return sRead->mTouches;
}
bool Input::ButtonDown(int pButton) {
    return sRead->mButtons.mDown[static_cast<size_t>(pButton)];
}
bool Input::ButtonHeld(int pButton) {
    return sRead->mButtons.mHeld[static_cast<size_t>(pButton)];
}
bool Input::ButtonUp(int pButton) {
    return sRead->mButtons.mUp[static_cast<size_t>(pButton)];
}
// A canceled touch lets button 0 go just as a release does; this tells the two apart during the
// frame in which the touch is still listed.
bool Input::IsTouchCanceled() {
    return ButtonUp() && !sRead->mTouches.empty() && sRead->mTouches.front().Phase == TouchPhase::Canceled;
}
glm::vec2 Input::Pointer() {
    return sRead->mPointer;
}
float Input::Wheel() {
    return sRead->mWheel;
}
float Input::TapReach() {
    // On a screen 1000 pixels wide, a finger may stray 35 pixels and still tap.
    return 0.035f * static_cast<float>(Device::Get().ScreenWidth);
}
bool Input::KeyDown(Key pKey) {
    return sRead->mKeys.mDown[static_cast<size_t>(pKey)];
}
bool Input::KeyHeld(Key pKey) {
    return sRead->mKeys.mHeld[static_cast<size_t>(pKey)];
}
bool Input::KeyUp(Key pKey) {
    return sRead->mKeys.mUp[static_cast<size_t>(pKey)];
}
bool Input::AnyHeld() {
    return sRead->mKeys.mHeld.any() || sRead->mButtons.mHeld.any();
}
const std::string& Input::Text() {
    return sRead->mText;
}

// Like the calls below, this only queues; nothing that Input answers changes before Update.
void InputFeed::Press(glm::vec2 pPosition, int pFinger) {
    sQueue.push_back({Kind::Press, pFinger, pPosition, {}});
}
void InputFeed::Move(glm::vec2 pPosition, int pFinger) {
    sQueue.push_back({Kind::Move, pFinger, pPosition, {}});
}
void InputFeed::Release(int pFinger) {
    sQueue.push_back({Kind::Release, pFinger});
}
void InputFeed::Cancel(int pFinger) {
    sQueue.push_back({Kind::Cancel, pFinger});
}
void InputFeed::CancelAll() {
    // Presses that nobody has seen yet are forgotten: their release may never come.
    sIgnored.reset();
    std::erase_if(sQueue, [](const Event& pEvent) { return pEvent.mKind == Kind::Press; });
    for (const State* state : {&sGame, &sWindows}) {
        for (const Touch& touch : state->mTouches) {
            // Queued behind what is there already: a finger whose release still waits ends with
            // that, and its Cancel then does nothing.
            Cancel(touch.Finger);
        }
    }
}
void InputFeed::Button(int pButton, bool pHeld) {
    sQueue.push_back({pHeld ? Kind::ButtonDown : Kind::ButtonUp, pButton});
}
void InputFeed::Key(Engine::Key pKey, bool pHeld) {
    sQueue.push_back({pHeld ? Kind::KeyDown : Kind::KeyUp, static_cast<int>(pKey)});
}
void InputFeed::Type(std::string pText) {
    sQueue.push_back({Kind::Type, 0, glm::vec2(0), std::move(pText)});
}
void InputFeed::Scroll(float pLines) {
    sQueue.push_back({Kind::Scroll, 0, {0, pLines}, {}});
}

void InputFeed::SetWindowArea(glm::vec2 pPosition, glm::vec2 pSize, glm::vec2 pWindow) {
    sAreaPosition = pPosition;
    sAreaSize = pSize;
    sWindowSize = pWindow;
}

void InputFeed::Take(const SDL_Event& pEvent) {
    // The mouse is finger 0; real fingers come after it.
    auto finger = [&pEvent] { return 1 + static_cast<int>(pEvent.tfinger.fingerId % 1000); };
    // SDL gives a finger's place as a part of the window from 0 to 1, but the mouse's in the
    // window's own units, hence the factor.
    auto place = [&pEvent] { return FromWindow(glm::vec2(pEvent.tfinger.x, pEvent.tfinger.y) * sWindowSize); };
    switch (pEvent.type) {
        case SDL_MOUSEMOTION:
            // SDL can also report a finger as a mouse. Taking both would make two touches of one.
            if (pEvent.motion.which != SDL_TOUCH_MOUSEID) {
                Move(FromWindow({pEvent.motion.x, pEvent.motion.y}));
            }
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            bool down = pEvent.type == SDL_MOUSEBUTTONDOWN;
            if (pEvent.button.which == SDL_TOUCH_MOUSEID) {
                break;
            }
            if (pEvent.button.button == SDL_BUTTON_RIGHT || pEvent.button.button == SDL_BUTTON_MIDDLE) {
                // The left button is missing here since it acts as finger 0, whose press holds
                // button 0 in Apply.
                Button(pEvent.button.button == SDL_BUTTON_RIGHT ? 1 : 2, down);
            } else if (pEvent.button.button == SDL_BUTTON_LEFT && down) {
                Press(FromWindow({pEvent.button.x, pEvent.button.y}));
            } else if (pEvent.button.button == SDL_BUTTON_LEFT) {
                Release();
            }
            break;
        }
        case SDL_MOUSEWHEEL: Scroll(pEvent.wheel.preciseY); break;
        case SDL_FINGERDOWN: Press(place(), finger()); break;
        case SDL_FINGERMOTION: Move(place(), finger()); break;
        case SDL_FINGERUP: Release(finger()); break;
        case SDL_KEYDOWN:
        case SDL_KEYUP: {
            const SDL_Scancode key = pEvent.key.keysym.scancode;  // a phone's way back is the keyboard's Escape
            Key(key == SDL_SCANCODE_AC_BACK ? Engine::Key::Escape : static_cast<Engine::Key>(key),
                pEvent.type == SDL_KEYDOWN);
            break;
        }
        case SDL_TEXTINPUT: Type(pEvent.text.text); break;
        default: break;
    }
}

// Plans the events of a script whose lines have a frame, an action and its arguments. Frames are
// those of Clock::Frame(), not counted from this call. The first wrong line throws, with the
// file's name and the line's number.
void InputFeed::Play(std::string_view pScript, std::string_view pFile) {
    std::istringstream lines{std::string(pScript)};
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        ++number;
        // Without a '#', find gives npos and the whole line stays. A '#' cuts off the text of a
        // "type", too.
        std::istringstream words(line.substr(0, line.find('#')));
        int64_t frame;
        std::string action;
        glm::vec2 from;
        int finger = 0;
        if ((words >> std::ws).eof()) {
            continue;
        }
        auto fail = [&](std::string_view pWhy) {
            throw std::runtime_error(std::string(pFile) + ":" + std::to_string(number) + ": " + std::string(pWhy));
        };
        auto plan = [&](int64_t pFrame, Kind pKind, int pNumber = 0, glm::vec2 pPosition = glm::vec2(0),
                        std::string pText = {}) {
            sPlanned.push_back({pFrame, {pKind, pNumber, pPosition, std::move(pText)}});
        };
        if (!(words >> frame >> action)) {
            fail("must begin with a frame and an action");
        }
        const auto require = [&](bool pGood) {
            if (!pGood) {
                fail(action + " has other arguments");
            }
        };
        if (action == "press" || action == "move") {
            require(static_cast<bool>(words >> from.x >> from.y));
            // The finger may be left out: a read at the end of the line leaves the 0 in place,
            // which is the mouse's number.
            words >> finger;
            plan(frame, action == "press" ? Kind::Press : Kind::Move, finger, from);
        } else if (action == "release") {
            words >> finger;
            plan(frame, Kind::Release, finger);
        } else if (action == "tap") {
            require(static_cast<bool>(words >> from.x >> from.y));
            plan(frame, Kind::Press, 0, from);
            plan(frame + 1, Kind::Release);
        } else if (action == "drag") {
            glm::vec2 to;
            int frames = 0;
            require(words >> from.x >> from.y >> to.x >> to.y >> frames && frames > 0);
            plan(frame, Kind::Press, 0, from);
            for (int i = 1; i <= frames; ++i) {
                // "10 drag 0 0 100 0 4" presses in frame 10, moves to 25, 50, 75 and 100 in frames
                // 11 to 14, and releases in 15.
                float part = static_cast<float>(i) / static_cast<float>(frames);
                plan(frame + i, Kind::Move, 0, from + (to - from) * part);
            }
            plan(frame + frames + 1, Kind::Release);
        } else if (action == "key" || action == "hold" || action == "let") {
            std::string name;
            // Takes the rest of the line, as names of keys may have spaces, such as "Left Shift".
            std::getline(words >> std::ws, name);
            // Also removes the carriage return of Windows line ends, with which SDL would not know
            // the name.
            name.erase(name.find_last_not_of(" \r\t") + 1);
            int key = SDL_GetScancodeFromName(name.c_str());
            require(key != SDL_SCANCODE_UNKNOWN);
            if (action != "let") {
                plan(frame, Kind::KeyDown, key);
            }
            if (action != "hold") {
                // The comparison counts as 1 or 0: "20 key Space" goes down in frame 20 and up in
                // 21, while "let" goes up in its own frame.
                plan(frame + (action == "key"), Kind::KeyUp, key);
            }
        } else if (action == "type") {
            std::string text;
            std::getline(words >> std::ws, text);
            plan(frame, Kind::Type, 0, glm::vec2(0), text);
        } else if (action == "scroll") {
            require(static_cast<bool>(words >> from.y));
            plan(frame, Kind::Scroll, 0, {0, from.y});
        } else {
            fail("there is no action " + action);
        }
    }
    // Stable, so that events of one frame keep the script's order. Sorting everything also merges
    // in what earlier scripts have left, and Update relies on the order.
    std::stable_sort(sPlanned.begin(), sPlanned.end(),
                     [](const Planned& pA, const Planned& pB) { return pA.mFrame < pB.mFrame; });
}

// Meant to run once a frame: each call ends what the last one showed as down, up, typed or
// scrolled.
void InputFeed::Update() {
    // Events of frames that have already passed are due as well, so none is skipped.
    auto due = std::find_if(sPlanned.begin(), sPlanned.end(),
                            [](const Planned& pPlanned) { return pPlanned.mFrame > Clock::Frame(); });
    for (auto planned = sPlanned.begin(); planned != due; ++planned) {
        sQueue.push_back(std::move(planned->mEvent));
    }
    sPlanned.erase(sPlanned.begin(), due);

    // Asked before the time goes on and before ended touches are removed: a finger that lay there
    // until now prolongs the pause, even if this frame is longer than what was left of it.
    const bool isTouched = sIgnored || std::ranges::any_of(sGame.mTouches, HasChanged, &Touch::Position);
    // If MaxDelta were 0.1, a window that loads for 2 seconds would use up only 0.1 of the pause.
    sShortTime += std::min(Clock::UnscaledDeltaTime(), Clock::MaxDelta);
    if (isTouched) {
        BeginPause();
    }
    sGame.BeginFrame();
    sWindows.BeginFrame();
    while (!sQueue.empty()) {
        const Event& event = sQueue.front();
        State& receiver = ReceiverOf(event);
        if (receiver.MustWait(event)) {
            // Everything behind it waits, too, even what is for the other state, so that the order
            // is kept.
            break;
        }
        if (&receiver == &sGame && IsFurtherTap(event)) {
            sQueue.pop_front();
            continue;
        }
        if (WasSwipe(event)) {
            sIgnored->mIsSwipe = true;
            // Its press goes in front of the move, which is still queued. The game thus sees the
            // touch begin where the finger really came down, and the move in the next frame.
            // Emptying sIgnored keeps that move from counting as a swipe again.
            sQueue.push_front(*std::exchange(sIgnored, {}));
            continue;
        }
        receiver.Apply(event);
        // Comes after Apply, as a press has no touch before. The place is the touch's because a
        // release event carries none.
        if (const Touch* touch = sGame.FindTouch(event.mNumber);
            touch && (event.mKind == Kind::Press || event.mKind == Kind::Release)) {
            sLastTouched = touch->Position;
        }
        if (event.mKind == Kind::Move && &receiver == &sGame) {
            sWindows.mPointer = event.mPosition;  // a mouse shows what it is over
        }
        // Only now, since event is a reference into the queue.
        sQueue.pop_front();
    }
}

void InputFeed::SetOverlay(Overlay pOverlay) {
    sOverlay = std::move(pOverlay);
}
// The end of one goes back to the game whatever was read before, so one should not live within
// another.
InputFeed::AsOverlay::AsOverlay() {
    sRead = &sWindows;
}
InputFeed::AsOverlay::~AsOverlay() {
    sRead = &sGame;
}

void InputFeed::IgnoreFurtherTaps(double pPause, double pAtMost) {
    sChanged.mAtMost = pAtMost;
    // Has to come before GoOnIgnoringTaps, which moves mEnd ahead: after it, an old "everywhere"
    // would seem to be still running.
    sChanged.mIsEverywhere &= sShortTime < sChanged.mEnd;  // a change beside it does not end one
    GoOnIgnoringTaps(pPause);
}

void InputFeed::IgnoreFurtherTapsEverywhere() {
    IgnoreFurtherTaps();
    // Set after the call, which clears it when no pause is running.
    sChanged.mIsEverywhere = true;
}

void InputFeed::GoOnIgnoringTaps(double pPause) {
    // At time 5 with an end at 5.5, a pause of 0.3 at the same place changes nothing; at another
    // place it replaces the old one and ends at 5.3.
    if (sChanged.mPlace != sLastTouched || sChanged.mEnd < sShortTime + pPause) {  // else a longer pause goes on
        sChanged.mPlace = sLastTouched;
        sChanged.mPause = pPause;
        sChanged.mEnd = sShortTime + pPause;
    }
    // Renewed even where the longer pause stays, so the limit counts from the latest call.
    sChanged.mLatestEnd = sShortTime + sChanged.mAtMost;
}

// Keys and touches are forgotten without an up or an end that anybody could see. The overlay, the
// window's area and sShortTime stay; with mEnd back at 0, no place counts as changed.
void InputFeed::Reset() {
    sChanged = {};
    sIgnored.reset();
    sLastTouched = glm::vec2(0);
    sQueue.clear();
    sPlanned.clear();
    sGame = sWindows = {};
}

}  // namespace Engine
