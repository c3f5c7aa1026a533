#pragma once

#include "engine/core/Data.h"

#include <functional>

namespace UI::Effect {

/// The clock of an effect that goes over a part of the interface again and again, such as a shine. It belongs to the
/// effect, which switches it on and off with itself.
class UIEffectPlayer {
public:
    bool play = false;
    float initialPlayDelay = 0;  ///< when it is switched on while it plays
    float duration = 1;
    bool loop = false;
    float loopDelay = 0;
    bool unscaled = false;

    UIEffectPlayer() = default;
    UIEffectPlayer(const UIEffectPlayer& pOther) { *this = pOther; }
    UIEffectPlayer& operator=(const UIEffectPlayer& pOther);
    ~UIEffectPlayer() { OnDisable(); }

    /// Told the progress before each picture in which it plays: from 0 to about 1, and below 0 while it waits.
    using Callback = std::function<void(float pProgress)>;
    void OnEnable(Callback pCallback);
    void OnDisable();
    void Play(bool pReset, Callback pCallback = {});
    void Stop(bool pReset);
    float CurPercent() const { return mTime / duration; }

    void Describe(Engine::Fields& pFields);

private:
    void Step();

    float mTime = 0;
    Callback mCallback;
    int mListener = 0;
};

}  // namespace UI::Effect
