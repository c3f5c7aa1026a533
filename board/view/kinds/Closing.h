#pragma once

#include "board/view/IEliminateView.h"

namespace Tolvar::Eliminate {

/// When a thing that throws closes: a while after it has thrown, or for good once nothing more is needed of it.
class Closing {
public:
    explicit Closing(float pDelay) : mDelay(pDelay) {}

    void Reset() {
        mWait.Stop();
        mSealing.Stop();
        mIsForGood = false;
    }
    void Start() { mWait.Start(mDelay); }
    void CallOff() { mWait.Stop(); }
    void StartForGood(float pLater) { mSealing.Start(pLater); }

    /// True once, when it is to close.
    bool IsDue(float pDeltaTime) {
        if (mSealing.IsOver(pDeltaTime)) {
            mIsForGood = true;
            Start();
        }
        return mWait.IsOver(pDeltaTime);
    }
    /// True from the moment it closes for good.
    bool IsForGood() const { return mIsForGood; }
    /// False once it closes for good or soon will: nothing opens it again.
    bool IsNeeded() const { return !mIsForGood && !mSealing.IsRunning; }

private:
    const float mDelay;
    ViewTimer mWait, mSealing;
    bool mIsForGood = false;
};

}  // namespace Tolvar::Eliminate
