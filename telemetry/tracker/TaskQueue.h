#pragma once

#include "engine/async/Task.h"

#include <functional>
#include <memory>
#include <optional>

namespace KELV_SDK {

/// One thread that does what it is given in that order. Who waits for a result goes on in a later frame of the main
/// thread.
class TaskQueue {
public:
    TaskQueue();
    TaskQueue(const TaskQueue&) = delete;
    ~TaskQueue() { Dispose(); }

    /// Work from work is done at once. What it throws is logged.
    void EnqueueTask(std::function<void()> pWork);
    /// A task with the work's result; throws what the work throws, or std::runtime_error when the queue ends before.
    template <class Work, class Result = std::invoke_result_t<Work>>
    Engine::Task<Result> EnqueueTaskFor(Work pWork) {
        const auto result = std::make_shared<std::optional<Result>>();
        const std::shared_ptr<Item> item = Add([result, work = std::move(pWork)] { result->emplace(work()); });
        co_await Done(item);
        Check(*item);
        co_return std::move(**result);
    }
    bool RunningOnWorkerThread() const;

    /// Waits until all that was queued so far is done, but no longer than this. False when it was not.
    bool Wait(double pSeconds);
    /// Drops what has not begun. False when the thread still works after 1.2 seconds: it is left to itself, with what
    /// its work shares.
    bool Dispose();

private:
    struct Item;
    struct State;
    static void Run(const std::shared_ptr<State>& pState);
    std::shared_ptr<Item> Add(std::function<void()> pWork);
    static Engine::Wait Done(const std::shared_ptr<Item>& pItem);
    static void Check(const Item& pItem);

    std::shared_ptr<State> mState;
};

}  // namespace KELV_SDK
