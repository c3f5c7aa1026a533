/*
 * Paces the cleanup of script memory with frame timers. In the hall a burst of slices runs, and a
 * level cancels it and blocks bursts and forced collections until OnEnableGC, called from outside
 * or by a long timer. mHasGCAfterLevel tells OnDisableGC whether a slice has run since the last
 * level or whether it must run one itself.
 */
#include "lua/GCMgr.h"

#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "framework/timers/TimerService.h"
#include "lua/LuaMgr.h"

#include <utility>

using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::GameHall {
namespace {

constexpr uint32_t FramesBetweenSlices = 5;
constexpr int Slices = 10;
// At 60 frames a second this is five minutes, at 30 it is ten.
constexpr uint32_t LongestLevelFrames = 18000;

}  // namespace

// The environment is looked up at each run, so this object may exist before it and after it.
GCMgr::GCMgr()
    : Slice([] {
          if (LuaMgr::LuaEnv) {
              LuaMgr::LuaEnv->CollectStep();
          }
      }),
      Collect([] {
          if (LuaMgr::LuaEnv) {
              LuaMgr::LuaEnv->Collect();
          }
      }) {}

void GCMgr::Cancel(int& pTimer) {
    if (pTimer != -1 && ZelDriver::GlobalTimerSvc) {
        ZelDriver::GlobalTimerSvc->DeleteFrame(std::exchange(pTimer, -1));
    }
}

void GCMgr::OnDispose() {
    Cancel(mIncrementalGCTimerId);
    Cancel(mEnableGCTimerId);
}

void GCMgr::StartIncrementalGCTime() {
    // The first call runs one slice and starts no burst.
    if (!std::exchange(mIsInit, true)) {
        Slice();
        return;
    }
    if (mIsGCDisabled) {
        return;
    }
    Cancel(mIncrementalGCTimerId);
    const auto slice = [this](int) {
        if (mIsGCDisabled) {
            Cancel(mIncrementalGCTimerId);
            return;
        }
        Slice();
        mHasGCAfterLevel = true;
    };
    // Ten slices five frames apart spread a burst over about 50 frames.
    mIncrementalGCTimerId = ZelDriver::GlobalTimerSvc->AddFrame(FramesBetweenSlices, slice, {}, Slices);
    HLog::Info("======> [GC] 开始逐帧增量GC burst");
}

void GCMgr::OnEnableGC() {
    HLog::Info("=======> [GC] 开启GC");
    Cancel(mEnableGCTimerId);
    mIsGCDisabled = false;
}

void GCMgr::OnDisableGC() {
    HLog::Info("======> [GC] 关闭GC");
    if (!std::exchange(mHasGCAfterLevel, false)) {
        HLog::Info("======> [GC] 兜底：gen-0 非阻塞GC");
        Slice();
    }
    mIsGCDisabled = true;
    // Cancels the old limit too, or it could enable collection early in a later level.
    OnDispose();
    mEnableGCTimerId = ZelDriver::GlobalTimerSvc->AddFrame(LongestLevelFrames, [this](int) { OnEnableGC(); });
}

void GCMgr::OnForceGC() {
    if (!mIsGCDisabled) {
        Cancel(mIncrementalGCTimerId);
        Slice();
        HLog::Info("======> [GC] 触发自增gc");
        mHasGCAfterLevel = true;
    }
}

void GCMgr::OnForceHardGC() {
    if (!mIsGCDisabled) {
        Cancel(mIncrementalGCTimerId);
        HLog::Info("======> [GC] 切换大陆");
        Collect();
    }
}

}  // namespace Tolvar::GameHall
