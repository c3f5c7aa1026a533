#pragma once

#include "framework/collections/PriorityList.h"

#include <cstdint>
#include <deque>
#include <functional>
#include <vector>

namespace ZelFramework::Core {

using TimerCallback = std::function<void(int pTimerId)>;

/// What all kinds of timer know of one. A loop below 1 never ends.
template <class Time>
struct TimerTask {
    int mId = 0;
    uint32_t mDelay = 0;
    TimerCallback mTask;
    TimerCallback mCancel;
    int mLoop = 0;
    Time mStart = 0;
    Time mDue = 0;
    uint64_t mFired = 0;
    bool mEnded = false;

    void SetNextDue(Time pNow);
};

/// Timers on a clock that the owner reads: frames in double, or milliseconds in float, whose rounding decides in which
/// frame a timer fires. It fires at every multiple of its delay after its start, however late the updates come. What a
/// callback adds is looked at in the next update; what it deletes never fires again.
template <class Time>
class TimerEngine {
public:
    /// Fires pLoop times, or until it is deleted when that is below 1. Returns its id, which is above 0.
    int AddTask(Time pNow, uint32_t pDelay, TimerCallback pTask, TimerCallback pCancel, int pLoop);
    /// Calls the cancel callback at once. Unknown ids are ignored.
    void DeleteTask(int pId);
    void Update(Time pNow);
    /// Forgets all timers without a call and begins with id 1 again.
    void Clear();
    /// Forgets all timers without a call; ids go on.
    void Reset();
    size_t ActiveTaskCount() const { return mLive.size(); }

private:
    using Task = TimerTask<Time>;
    struct DueEarlier {
        bool operator()(const Task* pLeft, const Task* pRight) const { return pLeft->mDue < pRight->mDue; }
    };

    auto Place(int pId);
    void End(Task& pTask);

    std::deque<Task> mTasks;  // all records, lent and free
    std::vector<Task*> mFree;
    std::vector<Task*> mLive;   // by id
    std::vector<Task*> mAdded;  // since the last update
    PriorityList<Task*, DueEarlier> mSchedule;
    int mLastId = 0;
    int mLife = 0;  // ends with Clear()
};

}  // namespace ZelFramework::Core
