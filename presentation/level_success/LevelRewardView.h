#pragma once

#include "engine/async/Task.h"
#include "engine/scene/Component.h"

#include <functional>

namespace Tolvar::LevelSuccess {

/// The window with what a won level has brought: its parts jump up one after the other, and the sum is counted up.
class LevelRewardView : public Engine::Component {
public:
    void Init(int pCoinCount);
    /// pCompleted is told whether it was skipped.
    void PlayShowAnim(int pMainRewardCount, std::function<void(bool pSkipped)> pCompleted);
    bool IsPlayingAnim() const { return mShowing; }
    /// Everything at once as it will be.
    void SkipAnim();
    void DoHide(std::function<void()> pCompleted);

private:
    Engine::Task<> Show();
    void SetCount(int pCount) const;
    void End(bool pSkipped);

    int mCoinCount = 0;
    int mTotal = 0;
    int mShowing = 0;  // the routine, while it runs
    std::function<void(bool)> mCompleted;
};

}  // namespace Tolvar::LevelSuccess
