/*
 * Fires timers in the order of their due times from a schedule, so an update touches only those
 * that are due or over. A record is taken from the free list, stands in the list of live timers
 * sorted by id, and enters the schedule at the next update. Once ended it leaves the live list at
 * once, but is free again only when the schedule brings it to the front.
 */
#include "framework/timers/TimerEngine.h"

#include "engine/core/Call.h"
#include "engine/core/Log.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace ZelFramework::Core {

static void CallTimer(const TimerCallback& pCallback, int pId) {
    try {
        Engine::Call(pCallback, pId);
    } catch (...) {
        HLog::Error("FrameTimerTask callback error! tid : {0}\nexception:{1}", pId, Engine::CurrentExceptionText());
    }
}

template <class Time>
void TimerTask<Time>::SetNextDue(Time pNow) {
    const Time last = mDue;
    if (mLoop > 1) {
        --mLoop;
        mDue += static_cast<Time>(mDelay);
    } else {
        // Counted from the start, so rounding does not add up: start 0 and delay 100 give 100,
        // then 200 after the first firing.
        mDue = mStart + static_cast<Time>(mDelay * (++mFired + 1));
    }
    // Once an update, not for ever, also where so large a time no longer feels the delay.
    if (mDue <= last && (mLoop < 1 || mDelay > 0)) {
        // Just past now, so this update does not fire it again. In float, 16777216 + 1 is still
        // 16777216.
        mDue = std::nextafter(pNow, std::numeric_limits<Time>::max());
    }
}

// Ids rise, so that this is nearly always the end when one is added.
template <class Time>
auto TimerEngine<Time>::Place(int pId) {
    // Gives the first id not below pId: with 3 and 5 live, 4 leads to 5. Callers must compare the
    // id themselves.
    return std::lower_bound(mLive.begin(), mLive.end(), pId,
                            [](const Task* pTask, int pWanted) { return pTask->mId < pWanted; });
}

template <class Time>
int TimerEngine<Time>::AddTask(Time pNow, uint32_t pDelay, TimerCallback pTask, TimerCallback pCancel, int pLoop) {
    auto place = mLive.begin();
    do {
        mLastId = mLastId == std::numeric_limits<int>::max() - 1 ? 1 : mLastId + 1;
        place = Place(mLastId);
    } while (place != mLive.end() && (*place)->mId == mLastId);

    if (mFree.empty()) {
        // A deque keeps the addresses of its elements when it grows at the end, which the pointers
        // in the other lists rely on.
        mFree.push_back(&mTasks.emplace_back());
    }
    Task& task = *mFree.back();
    mFree.pop_back();
    // Replaces the whole record, so mFired and mEnded of an earlier timer are reset too.
    task = {.mId = mLastId,
            .mDelay = pDelay,
            .mTask = std::move(pTask),
            .mCancel = std::move(pCancel),
            .mLoop = pLoop,
            .mStart = pNow,
            .mDue = pNow + static_cast<Time>(pDelay)};
    mLive.insert(place, &task);
    mAdded.push_back(&task);
    return mLastId;
}

template <class Time>
void TimerEngine<Time>::DeleteTask(int pId) {
    auto place = Place(pId);
    if (place != mLive.end() && (*place)->mId == pId) {
        // Moved out because End empties the record. By the time of the call the id is gone, so
        // deleting it again inside the callback does nothing.
        TimerCallback cancel = std::move((*place)->mCancel);
        End(**place);
        CallTimer(cancel, pId);
    }
}

// The record stays in the schedule until it comes first there; nothing searches a heap.
template <class Time>
void TimerEngine<Time>::End(Task& pTask) {
    mLive.erase(Place(pTask.mId));
    pTask.mEnded = true;
    pTask.mTask = pTask.mCancel = nullptr;
}

template <class Time>
void TimerEngine<Time>::Update(Time pNow) {
    for (Task* task : mAdded) {
        mSchedule.Add(task);
    }
    mAdded.clear();

    int life = mLife;
    while (!mSchedule.Empty()) {
        Task& task = *mSchedule.First();
        if (task.mEnded) {
            mFree.push_back(mSchedule.RemoveFirst());
            continue;
        }
        if (task.mDue > pNow) {
            break;
        }
        bool last = task.mLoop == 1;
        // A late update catches up: start 0, delay 100 and an update at 350 fire three times and
        // leave 400 as the next due time.
        if (!last) {
            task.SetNextDue(pNow);
        }
        // Out of the record, which may end, or the whole engine be cleared, inside the call.
        TimerCallback callback = std::move(task.mTask);
        CallTimer(callback, task.mId);
        // The callback has cleared the engine, so task no longer exists and must not be touched.
        if (mLife != life) {
            return;
        }
        // A callback that deleted its own timer must not be put back into the ended record.
        if (!task.mEnded) {
            task.mTask = std::move(callback);
            if (last) {
                End(task);
            }
        }
        // SetNextDue has changed the due time of the record in front, so the schedule has to put
        // it in its new place.
        mSchedule.Update();
    }
}

template <class Time>
void TimerEngine<Time>::Clear() {
    // Tells an Update further up the call stack that its records are gone.
    ++mLife;
    mLastId = 0;
    mAdded.clear();
    mSchedule.Clear();
    mLive.clear();
    mFree.clear();
    mTasks.clear();
}

template <class Time>
void TimerEngine<Time>::Reset() {
    // Ids go on, so one kept from before does not soon name a new timer.
    const int last = mLastId;
    Clear();
    mLastId = last;
}

// ScanTimer uses SetNextDue as well, so the records are instantiated along with the engines.
template struct TimerTask<double>;
template struct TimerTask<float>;
template class TimerEngine<double>;
template class TimerEngine<float>;

}  // namespace ZelFramework::Core
