/*
 * Keeps timers in a map and walks through all of it at each update, calling those that are due.
 * FrameTimer and EngineTimer call straight from that walk, so a timer added meanwhile waits in a
 * second map and a deleted one is only marked until the walk is over. TickTimer is shared between
 * threads: its walk runs under a mutex and only queues the callbacks, which UpdateTickHandle calls
 * once the mutex is free.
 */
#include "framework/timers/ScanTimers.h"

#include "engine/async/Jobs.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "framework/logging/HLog.h"
#include "framework/logging/QsDebug.h"
#include "framework/timers/TimerService.h"

#include <limits>

namespace ZelFramework::Core {

// An exception ends here, so the remaining timers still get their turn and none escapes from
// TickTimer's thread, which would end the program.
static void CallSafely(const TimerCallback& pCallback, int pId) {
    try {
        Engine::Call(pCallback, pId);
    } catch (...) {
        QsDebug::LogError(Format("[Safe] (tid:{0}): {1}", pId, Engine::CurrentExceptionText()), "Log");
    }
}

static constexpr std::string_view CallsLeft = "Reset 计时器 error! 尚有未执行完的计时任务";

template <class Time>
int ScanTimer<Time>::AddTask(uint32_t pDelay, TimerCallback pTask, TimerCallback pCancel, int pLoop) {
    do {
        // After 2147483646 comes 0. Ids in use in either map are passed over, so Update can merge
        // the maps without a clash.
        mLastId = mLastId == std::numeric_limits<int>::max() - 1 ? 0 : mLastId + 1;
    } while (mTasks.contains(mLastId) || mAdded.contains(mLastId));
    const Time now = Now();
    New()[mLastId] = {.mDelay = pDelay,
                      .mTask = std::move(pTask),
                      .mCancel = std::move(pCancel),
                      .mLoop = pLoop,
                      .mStart = now,
                      .mDue = now + static_cast<Time>(pDelay)};
    return mLastId;
}

template <class Time>
void ScanTimer<Time>::DeleteTask(int pId) {
    if (const auto fresh = New().extract(pId)) {
        CallSafely(fresh.mapped().mCancel, pId);
    } else if (const auto live = mTasks.find(pId); live != mTasks.end()) {
        // Only marked, because the call may come from a callback while Update walks this map.
        live->second.mEnded = true;
    }
}

template <class Time>
void ScanTimer<Time>::FinishTask(int pId) {
    if (const auto task = mTasks.extract(pId)) {
        CallSafely(task.mapped().mTask, pId);
    }
}

template <class Time>
void ScanTimer<Time>::Reset() {
    mTasks.clear();
    mAdded.clear();
}

template <class Time>
void ScanTimer<Time>::Update() {
    const Time now = Now();
    for (auto& [id, task] : mTasks) {
        if (task.mDue > now) {
            continue;
        }
        if (task.mLoop == 1) {
            task.mEnded = true;
            if (mAtOnce) {
                // Where timers end at once, one that has run out hears no cancel callback; this
                // keeps the pass below from calling it.
                task.mCancel = nullptr;
            }
        } else {
            task.SetNextDue(now);
        }
        CallSafely(task.mTask, id);
    }
    // After the walk, so a timer added by a callback is first looked at in the next update.
    mTasks.merge(mAdded);
    for (auto task = mTasks.begin(); task != mTasks.end();) {
        if (task->second.mEnded) {
            CallSafely(task->second.mCancel, task->first);
            task = mTasks.erase(task);
        } else {
            ++task;
        }
    }
}

// The member templates are defined here, so other sources can link only against these two clocks.
template class ScanTimer<double>;
template class ScanTimer<float>;

void FrameTimer::UpdateFrameTask() {
    if (!Empty()) {
        Update();
        // Counted after the update: a timer added at count 0 with delay 2 is merged in the first
        // update and fires in the third, when the count is 2.
        ++mFrameCount;
    }
}

void FrameTimer::Reset() {
    ScanTimer::Reset();
    mFrameCount = 0;
}

float EngineTimer::Now() const {
    return static_cast<float>(Engine::Clock::Time()) * 1000;
}

TickTimer::TickTimer(std::chrono::milliseconds pInterval, bool pSetHandle) : ScanTimer(true), mSetHandle(pSetHandle) {
    if (pInterval.count() > 0) {
        mThread = std::jthread([this, pInterval](std::stop_token pStop) {
            do {
                UpdateTickTask();
            } while (Engine::SleepUnlessStopped(pInterval, pStop));
            HLog::Warning("TickTimerThread abort exception：{0}.", "the timer has ended");
        });
    }
}

TickTimer::~TickTimer() {
    // Stops and joins the thread while the members that it uses still exist.
    mThread = {};
    if (!mHandles.empty()) {
        HLog::Warning(CallsLeft);
    }
}

void TickTimer::Reset() {
    std::lock_guard lock(mMutex);
    if (!mHandles.empty()) {
        QsDebug::Log(CallsLeft, "Timer");
    }
    ScanTimer::Reset();
}

double TickTimer::Now() const {
    return TimerUtil::GetUTCMilliseconds();
}

TimerCallback TickTimer::Later(TimerCallback pCallback) {
    if (!pCallback) {
        return {};
    }
    // This runs with mMutex held, so it only queues. Calling directly would deadlock a callback
    // that adds a timer, as the mutex is not recursive.
    return [this, callback = std::move(pCallback)](int pId) { mHandles.emplace_back(callback, pId); };
}

template <class Work>
void TickTimer::Locked(Work pWork) {
    {
        std::lock_guard lock(mMutex);
        pWork();
    }
    if (!mSetHandle) {
        // Must stay outside the scope above, since UpdateTickHandle takes the mutex itself.
        UpdateTickHandle();
    }
}

int TickTimer::AddTask(uint32_t pDelay, TimerCallback pTask, TimerCallback pCancel, int pLoop) {
    std::lock_guard lock(mMutex);
    return ScanTimer::AddTask(pDelay, Later(std::move(pTask)), Later(std::move(pCancel)), pLoop);
}

void TickTimer::DeleteTask(int pId) {
    Locked([&] { ScanTimer::DeleteTask(pId); });
}

void TickTimer::FinishTask(int pId) {
    Locked([&] { ScanTimer::FinishTask(pId); });
}

void TickTimer::UpdateTickTask() {
    Locked([&] { Update(); });
}

void TickTimer::UpdateTickHandle() {
    std::vector<std::pair<TimerCallback, int>> calls;
    {
        std::lock_guard lock(mMutex);
        // Takes the whole queue, so callbacks can cause further entries while the loop below runs
        // over its own list.
        calls.swap(mHandles);
    }
    for (const auto& [callback, id] : calls) {
        CallSafely(callback, id);
    }
}

}  // namespace ZelFramework::Core
