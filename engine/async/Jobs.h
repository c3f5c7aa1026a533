#pragma once

#include "engine/async/Task.h"

#include <chrono>
#include <memory>
#include <stop_token>

namespace Engine {

/// Work for another thread, out of one pool. Copies are the same job; it runs whether or not anybody keeps one.
class Job {
public:
    Job() = default;
    explicit Job(std::function<void()> pWork);

    bool Done() const;
    /// Returns when the work is done, and does it itself when no thread has begun it. Throws what the work threw.
    void Complete() const;

private:
    struct State;
    friend class Pool;
    std::shared_ptr<State> mState;
};

/// Returns when no Job waits or runs any more. The program calls it at its end: jobs use what is gone after that.
void FinishJobs();

/// Calls pWork for 0 to pCount - 1 on at most pThreads threads at a time, this one included, and returns when all are
/// done.
void ParallelFor(int pCount, int pThreads, const std::function<void(int)>& pWork);

/// Has this thread sleep; false when it was told to stop meanwhile, or before.
bool SleepUnlessStopped(std::chrono::milliseconds pTime, const std::stop_token& pStop);

/// A wait for the end of a job. On fixed frames it takes exactly one frame, however long the work takes.
Wait Finished(const Job& pJob);

/// Has pWork done by the pool and comes back to the main thread with its result. The work runs to its end even when the
/// task is stopped, so its captures must be values.
template <class Work, class Result = std::invoke_result_t<Work>>
Task<Result> OnWorker(Work pWork) {
    if constexpr (std::is_void_v<Result>) {
        Job job(std::move(pWork));
        co_await Finished(job);
        job.Complete();
    } else {
        auto result = std::make_shared<std::optional<Result>>();
        Job job([result, work = std::move(pWork)]() mutable { result->emplace(work()); });
        co_await Finished(job);
        job.Complete();
        co_return std::move(**result);
    }
}

}  // namespace Engine
