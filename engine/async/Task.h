#pragma once

#include "engine/async/Wait.h"

#include <coroutine>
#include <exception>
#include <optional>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

namespace Engine {

class Routines;

/// What every coroutine keeps beside its result. Only Task, Wait and Routines use it.
class TaskPromise {
public:
    std::suspend_never initial_suspend() const noexcept { return {}; }
    auto final_suspend() const noexcept { return End(); }
    void unhandled_exception() { mError = std::current_exception(); }

    /// The task stops running here; false when it was stopped meanwhile and is gone now.
    bool Suspend(std::coroutine_handle<> pSelf);
    /// Runs on the innermost wait, see Task::Complete.
    void Step();

    std::coroutine_handle<> mContinuation;
    TaskPromise* mChild = nullptr;  ///< the task that this one waits for, or
    Wait* mWait = nullptr;          ///< its wait
    Routines* mOwner = nullptr;
    std::exception_ptr mError;
    bool mRunning = true;
    bool mStopped = false;

private:
    struct End {
        bool await_ready() const noexcept { return false; }
        template <class Promise>
        std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> pSelf) const noexcept {
            return pSelf.promise().Finish(pSelf);
        }
        void await_resume() const noexcept {}
    };
    std::coroutine_handle<> Finish(std::coroutine_handle<> pSelf) noexcept;
};

/// A routine of the main thread, written as a coroutine:
///
///     Task<int> CountDown(Label& pLabel) {
///         for (int i = 3; i > 0; --i) {
///             pLabel.SetText(std::to_string(i));
///             co_await Seconds(1);
///         }
///         co_return 7;
///     }
///
/// Its first part runs inside the call. Other tasks may co_await it, once; an exception goes to the one that waits.
/// It lives as long as the Task object: destroying that stops it where it waits and runs its destructors. A task that
/// stops itself runs on to its next wait. Give it to Routines to have it live as long as an owner.
///
/// Arguments taken by reference must outlive the task; a lambda's captures die with the lambda. What a co_await
/// expression may not contain is told, and checked, in tools/check_coroutines.py.
template <class T = void>
class [[nodiscard]] Task {
    static constexpr bool HasResult = !std::is_void_v<T>;
    using Stored = std::conditional_t<HasResult, T, std::monostate>;

    struct VoidPromise : TaskPromise {
        std::optional<Stored> mResult;
        void return_void() { mResult.emplace(); }
    };
    struct ValuePromise : TaskPromise {
        std::optional<Stored> mResult;
        template <class Value>
        void return_value(Value&& pValue) {
            mResult.emplace(std::forward<Value>(pValue));
        }
    };

public:
    struct promise_type : std::conditional_t<HasResult, ValuePromise, VoidPromise> {
        Task get_return_object() { return Task(std::coroutine_handle<promise_type>::from_promise(*this)); }
    };

    Task() = default;
    Task(Task&& pOther) noexcept : mSelf(std::exchange(pOther.mSelf, nullptr)) {}
    Task& operator=(Task&& pOther) noexcept {
        std::swap(mSelf, pOther.mSelf);
        pOther.Stop();
        return *this;
    }
    ~Task() { Stop(); }

    /// Also true for an empty Task.
    bool Done() const { return !mSelf || mSelf.done(); }

    /// What the finished task returned; throws what it threw. To be taken once.
    T Result() {
        promise_type& promise = mSelf.promise();
        if (promise.mError) {
            std::rethrow_exception(promise.mError);
        }
        if constexpr (HasResult) {
            return std::move(*promise.mResult);
        }
    }

    /// Runs the task to its end now. Waits for time or a test end at once; waits for a worker, a load or an answer
    /// block until it is there.
    T Complete() {
        while (!mSelf.done()) {
            mSelf.promise().Step();
        }
        return Result();
    }

    void Stop() {
        if (auto self = std::exchange(mSelf, nullptr)) {
            promise_type& promise = self.promise();
            if (promise.mRunning) {
                promise.mStopped = true;
                promise.mContinuation = nullptr;
                promise.mOwner = nullptr;
            } else {
                self.destroy();
            }
        }
    }

    struct Awaiter {
        Task& mTask;
        TaskPromise* mWaiting = nullptr;
        bool await_ready() const { return mTask.Done(); }
        template <class Promise>
        void await_suspend(std::coroutine_handle<Promise> pWaiting) {
            mWaiting = &pWaiting.promise();
            mWaiting->mChild = &mTask.mSelf.promise();
            mWaiting->mChild->mContinuation = pWaiting;
            mWaiting->Suspend(pWaiting);
        }
        T await_resume() {
            if (mWaiting) {
                mWaiting->mChild = nullptr;
                mWaiting->mRunning = true;
            }
            return mTask.Result();
        }
    };
    Awaiter operator co_await() { return {*this}; }

private:
    friend class Routines;
    explicit Task(std::coroutine_handle<promise_type> pSelf) : mSelf(pSelf) {}
    std::coroutine_handle<promise_type> mSelf;
};

/// Ends when all have; throws what the first of them in the list threw, and stops the others then.
template <class T>
Task<std::vector<T>> WhenAll(std::vector<Task<T>> pTasks) {
    std::vector<T> results;
    for (Task<T>& task : pTasks) {
        results.push_back(co_await task);
    }
    co_return results;
}
Task<> WhenAll(std::vector<Task<>> pTasks);

/// Running tasks with a common owner: they end with it. What they throw is logged.
class Routines {
public:
    Routines() = default;
    Routines(const Routines&) = delete;
    Routines& operator=(const Routines&) = delete;
    ~Routines() { StopAll(); }

    /// Returns the number to stop it with, never 0.
    int Start(Task<> pTask);
    void Stop(int pId);
    void StopAll();
    bool IsRunning(int pId) const;

private:
    friend class TaskPromise;
    void Finished(std::coroutine_handle<> pTask);

    struct Entry {
        int mId;
        Task<> mTask;
    };
    std::vector<Entry> mEntries;
};

/// Calls pStep in every frame with the share of the time that has passed: first with 0, at last with 1. A step that
/// returns false ends it.
Task<> Over(double pSeconds, std::function<bool(float pShare)> pStep);
template <class Step>
requires std::is_void_v<std::invoke_result_t<Step&, float>> Task<> Over(double pSeconds, Step pStep) {
    return Over(pSeconds, std::function<bool(float)>([step = std::move(pStep)](float pShare) mutable {
                    step(pShare);
                    return true;
                }));
}

/// Starts a task that nobody waits for; it ends with the program. What it throws is logged.
int Forget(Task<> pTask);
/// Stops everything given to Forget(); for the program's end and for tests.
void StopForgotten();

}  // namespace Engine
