/*
 * Carries tasks from one suspension to the next and decides what happens at their end: a finished
 * task hands control to the one that awaits it, or else to the Routines that own it, which log its
 * error and destroy it. A task stopped while it runs is only marked, and is destroyed when it next
 * suspends. All of this works without locks, so tasks must stay on one thread.
 */
#include "engine/async/Task.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <stdexcept>

namespace Engine {
namespace {

void LogError(const std::exception_ptr& pError) {
    if (!pError) {
        return;
    }
    try {
        std::rethrow_exception(pError);
    } catch (...) {
        Log::CurrentException("task");
    }
}

// Never destroyed: what still runs when the program ends must not run its destructors among dying statics.
Routines& sForgotten = *new Routines;
// Counts for all Routines together, so a number given to the wrong owner finds nothing there.
int sLastId = 0;

}  // namespace

bool TaskPromise::Suspend(std::coroutine_handle<> pSelf) {
    mRunning = false;
    if (mStopped) {
        // Destroys the promise, too: after false, callers must not touch any member.
        pSelf.destroy();
        return false;
    }
    return true;
}

std::coroutine_handle<> TaskPromise::Finish(std::coroutine_handle<> pSelf) noexcept {
    // A stopped task has neither continuation nor owner left, so its error can only be logged, and
    // that before Suspend() destroys it.
    if (mStopped) {
        LogError(mError);
    }
    if (!Suspend(pSelf)) {
        return std::noop_coroutine();
    }
    if (mContinuation) {
        return mContinuation;
    }
    if (mOwner) {
        // Destroys this coroutine; nothing of the promise may be used afterwards.
        mOwner->Finished(pSelf);
    }
    return std::noop_coroutine();
}

void TaskPromise::Step() {
    TaskPromise* innermost = this;
    // If A awaits B and B awaits a Wait, only B's wait can be finished; A goes on once B ends.
    while (innermost->mChild) {
        innermost = innermost->mChild;
    }
    if (innermost->mRunning || !innermost->mWait) {
        throw std::logic_error("a task cannot complete itself");
    }
    innermost->mWait->Finish();
}

Task<> WhenAll(std::vector<Task<>> pTasks) {
    for (Task<>& task : pTasks) {
        // The tasks already run, so awaiting them in turn costs no extra time: 1, 3 and 2 seconds
        // take 3. An error in a later task shows only when its turn comes.
        co_await task;
    }
}

int Routines::Start(Task<> pTask) {
    int id = ++sLastId;
    // A task that ended within its first part had no owner to report to, so its error is logged
    // here and it gets no entry.
    if (pTask.Done()) {
        if (pTask.mSelf) {
            LogError(pTask.mSelf.promise().mError);
        }
        return id;
    }
    pTask.mSelf.promise().mOwner = this;
    mEntries.push_back({id, std::move(pTask)});
    return id;
}

void Routines::Stop(int pId) {
    auto found =
        std::find_if(mEntries.begin(), mEntries.end(), [pId](const Entry& pEntry) { return pEntry.mId == pId; });
    if (found != mEntries.end()) {
        // Out of the list first: what dies with the task may start and stop others.
        Task<> task = std::move(found->mTask);
        mEntries.erase(found);
    }
}

void Routines::StopAll() {
    // Destructors of stopped tasks may start new ones here, hence the loop until none are left.
    while (!mEntries.empty()) {
        std::vector<Entry> stopped = std::move(mEntries);
        mEntries.clear();
    }
}

bool Routines::IsRunning(int pId) const {
    return std::any_of(mEntries.begin(), mEntries.end(), [pId](const Entry& pEntry) { return pEntry.mId == pId; });
}

void Routines::Finished(std::coroutine_handle<> pTask) {
    auto found = std::find_if(mEntries.begin(), mEntries.end(),
                              [pTask](const Entry& pEntry) { return pEntry.mTask.mSelf == pTask; });
    // The entry must exist: stopping a task takes away its mOwner or destroys it, so only listed
    // tasks get here.
    Task<> task = std::move(found->mTask);
    mEntries.erase(found);
    LogError(task.mSelf.promise().mError);
}

Task<> Over(double pSeconds, std::function<bool(float)> pStep) {
    // With 1 second and frames of 0.25 the steps are 0, 0.25, 0.5, 0.75 and 1. For 0 seconds the
    // loop is skipped, so nothing is divided by 0 and only the step with 1 is made.
    for (double time = 0; time < pSeconds; time += Clock::DeltaTime()) {
        if (!pStep(static_cast<float>(time / pSeconds))) {
            co_return;
        }
        co_await NextFrame();
    }
    pStep(1);
}

int Forget(Task<> pTask) {
    return sForgotten.Start(std::move(pTask));
}
void StopForgotten() {
    sForgotten.StopAll();
}

}  // namespace Engine
