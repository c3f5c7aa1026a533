/*
 * Runs jobs on one pool of threads and lets other threads wait for them or take them over.
 * Handles, queue and worker share a job's state, and whoever first moves it from Waiting to
 * Running does the work, be it a worker or the caller of Complete(). ParallelFor() and Finished()
 * build on that.
 */
#include "engine/async/Jobs.h"

#include "engine/core/Clock.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace Engine {

struct Job::State {
    enum Progress { Waiting, Running, Done };
    std::function<void()> mWork;
    std::atomic<Progress> mProgress = Waiting;
    std::exception_ptr mError;

    void RunUnlessBegun() {
        Progress expected = Waiting;
        // Succeeds for one thread only. A job that Complete() took over stays queued, and the
        // worker that takes it out later returns here.
        if (!mProgress.compare_exchange_strong(expected, Running)) {
            return;
        }
        try {
            mWork();
        } catch (...) {
            mError = std::current_exception();
        }
        // The captures die before Done is published, so whoever sees the job done knows that they
        // are gone.
        mWork = nullptr;
        mProgress = Done;
        mProgress.notify_all();
    }
};

class Pool {
public:
    static Pool& Get() {
        static Pool sPool;
        return sPool;
    }

    void Add(std::shared_ptr<Job::State> pJob) {
        {
            std::lock_guard lock(mMutex);
            mJobs.push_back(std::move(pJob));
        }
        mAdded.notify_one();
    }

    void Finish() {
        std::unique_lock lock(mMutex);
        mIdle.wait(lock, [this] { return mJobs.empty() && mWorking == 0; });
    }

private:
    Pool() {
        // The count is 0 when unknown: 0, 1 and 2 all give one worker, 8 gives seven.
        for (unsigned i = 0, count = std::max(std::thread::hardware_concurrency(), 2u) - 1; i < count; ++i) {
            mThreads.emplace_back([this](const std::stop_token& pStop) { Work(pStop); });
        }
    }

    void Work(const std::stop_token& pStop) {
        while (true) {
            std::shared_ptr<Job::State> job;
            {
                std::unique_lock lock(mMutex);
                // After a stop request this still returns true while jobs are queued, so a worker
                // leaves only when the queue is empty.
                if (!mAdded.wait(lock, pStop, [this] { return !mJobs.empty(); })) {
                    return;
                }
                job = std::move(mJobs.front());
                mJobs.pop_front();
                // Under the same lock as the removal, or Finish() could see an empty queue and no
                // working thread while this job is about to run.
                ++mWorking;
            }
            job->RunUnlessBegun();
            job = nullptr;  // what it holds may end with it
            const std::lock_guard lock(mMutex);
            --mWorking;
            mIdle.notify_all();
        }
    }

    std::mutex mMutex;
    std::condition_variable_any mAdded, mIdle;
    int mWorking = 0;  // threads with a job
    std::deque<std::shared_ptr<Job::State>> mJobs;
    // Declared last and so destroyed first: the threads are stopped and joined while the mutex,
    // conditions and queue still exist.
    std::vector<std::jthread> mThreads;
};

Job::Job(std::function<void()> pWork) : mState(std::make_shared<State>()) {
    mState->mWork = std::move(pWork);
    Pool::Get().Add(mState);
}

void FinishJobs() {
    Pool::Get().Finish();
}

bool Job::Done() const {
    return !mState || mState->mProgress == State::Done;
}

void Job::Complete() const {
    if (!mState) {
        return;
    }
    mState->RunUnlessBegun();
    // The state is Running or Done by now, so this blocks only while another thread has the work.
    mState->mProgress.wait(State::Running);
    if (mState->mError) {
        std::rethrow_exception(mState->mError);
    }
}

void ParallelFor(int pCount, int pThreads, const std::function<void(int)>& pWork) {
    std::atomic<int> next = 0;
    auto work = [&] {
        for (int i = next++; i < pCount; i = next++) {
            pWork(i);
        }
    };
    std::vector<Job> others;
    for (int i = 1; i < std::min(pThreads, pCount); ++i) {
        others.emplace_back(work);
    }
    std::exception_ptr error;
    auto attempt = [&error](const auto& pPart) {
        try {
            pPart();
        } catch (...) {
            error = std::current_exception();
        }
    };
    attempt(work);
    for (const Job& job : others) {
        // Every job is completed even after an error, because the jobs refer to locals of this
        // function. Of several errors the last one caught is rethrown.
        attempt([&job] { job.Complete(); });
    }
    if (error) {
        std::rethrow_exception(error);
    }
}

bool SleepUnlessStopped(std::chrono::milliseconds pTime, const std::stop_token& pStop) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any stopped;
    // The constant false keeps spurious wake-ups from ending the sleep; only the time or a stop
    // request does.
    stopped.wait_for(lock, pStop, pTime, [] { return false; });
    return !pStop.stop_requested();
}

Wait Finished(const Job& pJob) {
    // Errors are for the one who completes the job afterwards, not for the test.
    auto finish = [pJob] {
        try {
            pJob.Complete();
        } catch (...) {
        }
    };
    return Wait(
        [pJob, finish] {
            // On fixed frames the first test completes the job itself. An error swallowed there
            // stays in the state, and the next Complete() throws it again.
            if (Clock::IsFixed()) {
                finish();
            }
            return pJob.Done();
        },
        {}, finish);
}

}  // namespace Engine
