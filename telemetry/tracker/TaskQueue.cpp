/*
 * Runs functions one after another on a single worker thread. Add puts an Item into the shared
 * State, Run takes it out and works on it without the lock, and Finish wakes whoever waits for it
 * through Done; Check then throws the stored error on the waiting side. State's mutex guards its
 * fields, and Changed is signalled for new items, finished work, disposal and the thread's end.
 * Dispose refuses items that have not begun and waits a limited time for the one that runs.
 */
#include "telemetry/tracker/TaskQueue.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"

#include <pthread.h>

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <stdexcept>
#include <thread>

namespace KELV_SDK {

struct TaskQueue::Item {
    std::function<void()> Work;
    std::exception_ptr Error;
    std::atomic<bool> IsDone = false;

    // Error has to be set before this, as a waiter may read it as soon as IsDone is true. Work is
    // dropped first, so what it captured is released before the waiter goes on.
    void Finish() {
        Work = nullptr;
        IsDone = true;
        IsDone.notify_all();
    }
    void Refuse() {
        Error = std::make_exception_ptr(std::runtime_error("the task queue has ended"));
        Finish();
    }
};

/// Shared with the thread, which may outlive the queue.
struct TaskQueue::State {
    std::mutex Mutex;
    std::condition_variable Changed;
    std::deque<std::shared_ptr<Item>> Items;
    std::thread Thread;
    bool IsWorking = false;
    bool IsDisposed = false;
    bool HasEnded = false;
};

namespace {

/// Threads that nobody could wait for. The program's end does, before what they use is gone.
struct LateThreads {
    std::vector<std::thread> Threads;
    ~LateThreads() {
        for (std::thread& thread : Threads) {
            thread.join();
        }
    }
};

}  // namespace

TaskQueue::TaskQueue() : mState(std::make_shared<State>()) {
    // Holds the new thread back at its first lock until Thread is assigned; otherwise a task could
    // ask RunningOnWorkerThread too early and get the wrong answer.
    const std::lock_guard lock(mState->Mutex);
    mState->Thread = std::thread(&TaskQueue::Run, mState);
    pthread_setname_np(mState->Thread.native_handle(), "TaskQueue");
}

void TaskQueue::Run(const std::shared_ptr<State>& pState) {
    std::unique_lock lock(pState->Mutex);
    for (;;) {
        pState->Changed.wait(lock, [&] { return pState->IsDisposed || !pState->Items.empty(); });
        if (pState->IsDisposed) {
            break;
        }
        const std::shared_ptr<Item> item = std::move(pState->Items.front());
        pState->Items.pop_front();
        // The queue is already empty while its last item runs, so Wait needs this flag to know
        // that work goes on.
        pState->IsWorking = true;
        // Work may call the queue itself, which takes this same mutex and would block for ever if
        // it were still held.
        lock.unlock();
        try {
            item->Work();
        } catch (...) {
            item->Error = std::current_exception();
        }
        item->Finish();
        lock.lock();
        pState->IsWorking = false;
        pState->Changed.notify_all();
    }
    pState->HasEnded = true;
    pState->Changed.notify_all();
}

std::shared_ptr<TaskQueue::Item> TaskQueue::Add(std::function<void()> pWork) {
    const auto item = std::make_shared<Item>();
    item->Work = std::move(pWork);
    const std::lock_guard lock(mState->Mutex);
    if (mState->IsDisposed) {
        // The caller gets an item that is already done and carries the error, so waiting for it
        // ends at once.
        item->Refuse();
    } else {
        mState->Items.push_back(item);
        mState->Changed.notify_all();
    }
    return item;
}

void TaskQueue::EnqueueTask(std::function<void()> pWork) {
    const auto guarded = [work = std::move(pWork)] {
        try {
            work();
        } catch (...) {
            Engine::Log::CurrentException("Task执行失败");
        }
    };
    // On the worker the function runs right here, ahead of what is queued. Errors are logged in
    // the wrapper because nobody looks at this item afterwards.
    RunningOnWorkerThread() ? guarded() : void(Add(guarded));
}

// Work takes one frame on fixed frames, however long it is.
Engine::Wait TaskQueue::Done(const std::shared_ptr<Item>& pItem) {
    const auto finish = [pItem] { pItem->IsDone.wait(false); };
    const auto test = [pItem, finish] {
        // On fixed frames the test itself blocks until the work is done, so the first test already
        // succeeds and the frame count does not depend on the work's speed.
        if (Engine::Clock::IsFixed()) {
            finish();
        }
        return pItem->IsDone.load();
    };
    return Engine::Wait(test, {}, finish);
}

void TaskQueue::Check(const Item& pItem) {
    if (pItem.Error) {
        std::rethrow_exception(pItem.Error);
    }
}

bool TaskQueue::RunningOnWorkerThread() const {
    const std::lock_guard lock(mState->Mutex);
    return mState->Thread.get_id() == std::this_thread::get_id();
}

// False when the time runs out first. Called from a task it cannot succeed, as that task itself
// counts as working.
bool TaskQueue::Wait(double pSeconds) {
    std::unique_lock lock(mState->Mutex);
    return mState->Changed.wait_for(lock, std::chrono::duration<double>(pSeconds),
                                    [this] { return mState->Items.empty() && !mState->IsWorking; });
}

bool TaskQueue::Dispose() {
    std::unique_lock lock(mState->Mutex);
    if (!std::exchange(mState->IsDisposed, true)) {
        for (const std::shared_ptr<Item>& item : mState->Items) {
            item->Refuse();
        }
        mState->Items.clear();
        mState->Changed.notify_all();
    }
    const bool ended =
        mState->Changed.wait_for(lock, std::chrono::milliseconds(1200), [this] { return mState->HasEnded; });
    // Taken out under the lock, so a second Dispose finds no thread left to join.
    std::thread thread = std::move(mState->Thread);
    lock.unlock();
    if (ended && thread.joinable()) {
        thread.join();
    } else if (thread.joinable()) {
        Engine::Log::Warning("TaskQueue worker did not exit within timeout during dispose.");
        // Destroying a std::thread that is still joinable ends the program, so the late one is
        // kept here and joined at exit.
        static LateThreads sLate;
        sLate.Threads.push_back(std::move(thread));
    }
    return ended;
}

}  // namespace KELV_SDK
