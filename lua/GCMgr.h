#pragma once

#include "framework/core/Singleton.h"

#include <functional>

namespace Tolvar::GameHall {

/// When the memory of scripts is cleaned up: bit by bit after the player has come to the hall, and not while a level
/// runs, unless that takes very long.
class GCMgr : public ZelFramework::Utility::Singleton<GCMgr> {
public:
    /// What does it: a slice that no frame notices, and all at once. Those of LuaMgr's environment unless set.
    std::function<void()> Slice, Collect;
    GCMgr();

    /// Collects in small slices while the player is in the hall; the first time it is only begun.
    void StartIncrementalGCTime();
    void OnEnableGC();
    /// Called when a level begins.
    void OnDisableGC();
    bool OnIsGCEnabled() const { return !mIsGCDisabled; }
    void OnSwtichEnabled() { mIsGCDisabled ? OnEnableGC() : OnDisableGC(); }
    void OnForceGC();
    /// Called when the land has changed.
    void OnForceHardGC();
    void OnDispose();

private:
    static void Cancel(int& pTimer);

    int mIncrementalGCTimerId = -1;
    int mEnableGCTimerId = -1;
    bool mIsGCDisabled = false;
    bool mHasGCAfterLevel = true;
    bool mIsInit = false;
};

}  // namespace Tolvar::GameHall
