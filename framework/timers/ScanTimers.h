#pragma once

#include "framework/timers/TimerEngine.h"

#include <chrono>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

namespace ZelFramework::Core {

/// Timers for tools that have no TimerService. An update looks at all of them, and each fires at most once in it,
/// however late it is.
template <class Time>
class ScanTimer {
public:
    virtual ~ScanTimer() = default;

    /// Fires pLoop times, or until it is deleted when that is below 1.
    int AddTask(uint32_t pDelay, TimerCallback pTask, TimerCallback pCancel = {}, int pLoop = 1);
    /// Ends a timer: at once when no update has seen it yet, otherwise at the end of the next update, where it may
    /// still fire.
    void DeleteTask(int pId);
    /// Forgets all without a call; not for use in a callback.
    void Reset();

protected:
    explicit ScanTimer(bool pAtOnce) : mAtOnce(pAtOnce) {}
    virtual Time Now() const = 0;
    void Update();
    /// Fires a timer for the last time, now.
    void FinishTask(int pId);
    bool Empty() const { return mTasks.empty() && mAdded.empty(); }

private:
    using Tasks = std::map<int, TimerTask<Time>>;
    // The timers that no update has seen yet.
    Tasks& New() { return mAtOnce ? mTasks : mAdded; }

    // Nothing waits for the end of an update, where otherwise those that are over have their cancel callback called,
    // deleted or not.
    const bool mAtOnce;
    Tasks mTasks;
    Tasks mAdded;
    int mLastId = 0;
};

/// Counts its own updates while there are timers. Whoever is over, deleted or not, hears its cancel callback.
class FrameTimer : public ScanTimer<double> {
public:
    FrameTimer() : ScanTimer(false) {}
    void UpdateFrameTask();
    void Reset();

private:
    double Now() const override { return mFrameCount; }

    double mFrameCount = 0;
};

/// Timers in milliseconds of game time.
class EngineTimer : public ScanTimer<float> {
public:
    EngineTimer() : ScanTimer(false) {}
    void UpdateEngineTimerTask() { Update(); }

private:
    float Now() const override;
};

/// Counts milliseconds of the wall clock, for any number of threads. With an interval it updates itself on a thread of
/// its own, where the callbacks run then, unless they shall wait for UpdateTickHandle().
class TickTimer : ScanTimer<double> {
public:
    TickTimer(std::chrono::milliseconds pInterval, bool pSetHandle);
    ~TickTimer() override;

    int AddTask(uint32_t pDelay, TimerCallback pTask, TimerCallback pCancel = {}, int pLoop = 1);
    void DeleteTask(int pId);
    void FinishTask(int pId);
    void UpdateTickTask();
    void UpdateTickHandle();
    /// Forgets all timers; those that have fired are still called.
    void Reset();

private:
    double Now() const override;
    TimerCallback Later(TimerCallback pCallback);
    template <class Work>
    void Locked(Work pWork);

    const bool mSetHandle;
    std::mutex mMutex;
    std::vector<std::pair<TimerCallback, int>> mHandles;  // called without the lock
    std::jthread mThread;
};

}  // namespace ZelFramework::Core
