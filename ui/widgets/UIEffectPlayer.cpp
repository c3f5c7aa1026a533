/*
 * Turns frame time into progress for an effect's callback. OnEnable hooks Step up before each draw
 * and OnDisable unhooks it; Play and Stop merely switch the counting, so Play has no effect on
 * screen until the player is enabled.
 */
#include "ui/widgets/UIEffectPlayer.h"

#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"

#include <utility>

namespace UI::Effect {

/// The settings alone: each effect is switched on for itself.
UIEffectPlayer& UIEffectPlayer::operator=(const UIEffectPlayer& pOther) {
    Engine::Fields::Copy(pOther, *this);
    return *this;
}

void UIEffectPlayer::OnEnable(Callback pCallback) {
    // Drops an earlier listener first, or Step would run twice per frame.
    OnDisable();
    mListener = Engine::World::BeforeDraw.Add([this] { Step(); });
    mCallback = std::move(pCallback);
    mTime = play ? -initialPlayDelay : 0;
}

void UIEffectPlayer::OnDisable() {
    if (mListener) {
        Engine::World::BeforeDraw.Remove(std::exchange(mListener, 0));
    }
    mCallback = nullptr;
}

void UIEffectPlayer::Play(bool pReset, Callback pCallback) {
    mTime = pReset ? 0 : mTime;
    play = true;
    if (pCallback) {
        mCallback = std::move(pCallback);
    }
}

void UIEffectPlayer::Stop(bool pReset) {
    play = false;
    if (pReset) {
        mTime = 0;
        if (const Callback callback = mCallback) {
            callback(0);
        }
    }
}

void UIEffectPlayer::Step() {
    // A copy, because the callback may itself call OnDisable or Play and so replace mCallback.
    const Callback callback = mCallback;
    if (!play || !callback) {
        return;
    }
    mTime += unscaled ? Engine::Clock::UnscaledDeltaTime() : Engine::Clock::DeltaTime();
    // Taken before the reset below, so the last call of a round still gets 1 or slightly more.
    const float progress = CurPercent();
    if (mTime >= duration) {
        play = loop;
        mTime = loop ? -loopDelay : 0;
    }
    callback(progress);
}

void UIEffectPlayer::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(play, initialPlayDelay, duration, loop, loopDelay, unscaled);
    pFields.Check(duration > 0, "needs a duration above 0");
}

}  // namespace UI::Effect
