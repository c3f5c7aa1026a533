/*
 * Turns the passed share of a timer into the index of a picture, and calls back once when the last
 * one is reached. A single picture gives a timer of length 0, which ends with the next update.
 */
#include "board/view/FrameAnimView.h"

#include "engine/render/Sprite.h"

namespace Tolvar::Eliminate {

void FrameAnimView::PlayFrameAnim(float pSeconds, std::function<void()> pCompleted) {
    // It ends when the last picture comes.
    mTimer.Start(pSeconds * mLast / (mLast + 1));
    mCompleted = std::move(pCompleted);
    SetSkin(0);
}

void FrameAnimView::OnEngineUpdate(float pDeltaTime) {
    if (!mTimer.IsRunning) {
        return;
    }
    constexpr float Rounding = 0.001f;
    const float share = mTimer.Step(pDeltaTime);
    // Four pictures in 1 second run for 0.75, and a third of that gives index 1. Rounding helps
    // where the product falls just short of a whole number.
    SetSkin(static_cast<size_t>(share * mLast + Rounding));
    if (!mTimer.IsRunning && mCompleted) {
        // Emptied before the call, so the callback can start another play with its own callback.
        std::exchange(mCompleted, {})();
    }
}

void FrameAnimView::SetSkin(size_t pFrame) {
    if (pFrame < mFrames.size()) {
        mSkin.Sprite = mFrames[pFrame];
    }
}

void FrameAnimView::Reset() {
    mTimer.Stop();
    mCompleted = nullptr;
    mSkin.Sprite = nullptr;
}

}  // namespace Tolvar::Eliminate
