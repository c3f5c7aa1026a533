#pragma once

#include "framework/timers/TimerEngine.h"

#include <chrono>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

namespace ZelFramework::Core {

/// Timers for tools that have no TimerService. An update looks at all of them, and each fires at most once in it,
/// however late it is. The update in which one is over ends with its cancel callback.
template <class Time>
class ScanTimer {
public:
    virtual ~ScanTimer() = default;

    /// Fires pLoop times, or until it is deleted when that is below 1.
    int AddTask(uint32_t pDelay, TimerCallback pTask, TimerCallback pCancel = {}, int pLoop = 1);
    /// It does not fire any more. One that no update has seen yet is over at once.
    void DeleteTask(int pId);
    /// Forgets all without a call; not for use in a callback.
    void Reset();

protected:
    explicit ScanTimer(bool pCancelsAtEnd) : mCancelsAtEnd(pCancelsAtEnd) {}
    virtual Time Now() const = 0;
    void Update();
    bool Empty() const { return mTasks.empty() && mAdded.empty(); }

private:
    const bool mCancelsAtEnd;  // the cancel callback is called for those, too, that were not deleted
    std::map<int, TimerTask<Time>> mTasks;
    std::map<int, TimerTask<Time>> mAdded;  // since the last update
    int mLastId = 0;
};

/// Counts its own updates while there are timers.
class FrameTimer : public ScanTimer<double> {
public:
    FrameTimer() : ScanTimer(true) {}
    void UpdateFrameTask();

private:
    double Now() const override { return mFrameCount; }

    double mFrameCount = 0;
};

/// Counts milliseconds of game time.
class EngineTimer : public ScanTimer<float> {
public:
    EngineTimer() : ScanTimer(true) {}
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
    void UpdateTickTask();
    void UpdateTickHandle();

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
