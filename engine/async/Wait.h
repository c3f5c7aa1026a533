#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <stop_token>

namespace Engine {

class TaskPromise;

/// Where in the frame a waiting coroutine goes on.
enum class Phase { Update, EndOfFrame };

/// What a Task waits for on the main thread: a test made once in every frame. `co_await` gives false when the wait was
/// cancelled, and the caller then decides; it throws what the test throws.
class [[nodiscard]] Wait {
public:
    /// pFinish brings about what is waited for, blocking; it serves tasks that are completed by hand.
    explicit Wait(std::function<bool()> pTest, std::stop_token pCancel = {}, std::function<void()> pFinish = {},
                  Phase pPhase = Phase::Update);
    ~Wait();
    Wait(const Wait&) = delete;
    Wait& operator=(const Wait&) = delete;

    bool await_ready() const { return mCancel.stop_requested(); }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> pTask) {
        Suspend(pTask.promise(), pTask);
    }
    bool await_resume();

    /// Ends the wait now: finishes what it waits for, then runs the task on.
    void Finish();

private:
    friend class Frame;
    void Suspend(TaskPromise& pPromise, std::coroutine_handle<> pTask);
    void Resume();
    void Leave();

    std::function<bool()> mTest;
    std::function<void()> mFinish;
    std::stop_token mCancel;
    std::exception_ptr mError;
    Phase mPhase;
    size_t mSlot;
    TaskPromise* mPromise = nullptr;
    std::coroutine_handle<> mTask;
};

Wait NextFrame(std::stop_token pCancel = {});
Wait Frames(int pCount, std::stop_token pCancel = {});
/// Waits until this frame has been drawn.
Wait EndOfFrame(std::stop_token pCancel = {});

/// Waits at least until the next frame; the first counts game time, the second time that no time scale touches.
Wait Seconds(double pSeconds, std::stop_token pCancel = {});
Wait UnscaledSeconds(double pSeconds, std::stop_token pCancel = {});

Wait Until(std::function<bool()> pTest, std::stop_token pCancel = {});

/// What the main loop calls.
class Frame {
public:
    /// Runs on every task whose wait in this phase is over, in the order in which they began to wait. Phase::Update
    /// first runs what other threads have posted.
    static void Run(Phase pPhase);

    /// Has the main thread call pAction in its next frame. From any thread.
    static void Post(std::function<void()> pAction);
};

}  // namespace Engine
