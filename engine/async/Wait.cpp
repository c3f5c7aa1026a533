/*
 * Keeps suspended tasks in a queue for each phase of the frame and resumes them when their tests
 * come true. Awaiting puts a Wait into its queue, Frame::Run() tests it and resumes the task, and
 * await_resume() then reports a cancellation or throws the error of the test. The queues have no
 * lock and belong to one thread; other threads get in through Frame::Post(), whose actions run at
 * the start of the Update phase.
 */
#include "engine/async/Wait.h"

#include "engine/async/Task.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"

#include <array>
#include <mutex>

namespace Engine {
namespace {

constexpr size_t NoSlot = static_cast<size_t>(-1);
// Frame times are sums of fractions; a wait must not take a frame more because of their rounding.
constexpr double Rounding = 1e-6;

// Leaving nulls an entry instead of erasing it, because each wait's mSlot and the index of any
// Run() in progress point into the list.
struct Queue {
    std::vector<Wait*> mWaits;  // those that left are null until the outermost Run ends
    int mRunning = 0;
};
// Never destroyed: tasks in static objects may still leave it when the program ends.
std::array<Queue, 2>& sQueues = *new std::array<Queue, 2>;

std::mutex sPostedMutex;
// Never destroyed, either: what hears the log posts, and static objects log when they end.
std::vector<std::function<void()>>& sPosted = *new std::vector<std::function<void()>>;

void RunPosted() {
    std::vector<std::function<void()>> posted;
    {
        std::lock_guard lock(sPostedMutex);
        // Swapped out so that the actions run without the lock: one that posts again does not
        // block, and its new action waits for the next Update.
        posted.swap(sPosted);
    }
    for (auto& action : posted) {
        try {
            action();
        } catch (...) {
            Log::CurrentException("posted action");
        }
    }
}

}  // namespace

Wait::Wait(std::function<bool()> pTest, std::stop_token pCancel, std::function<void()> pFinish, Phase pPhase)
    : mTest(std::move(pTest)),
      mFinish(std::move(pFinish)),
      mCancel(std::move(pCancel)),
      mPhase(pPhase),
      mSlot(NoSlot) {}

Wait::~Wait() {
    // A task destroyed while it waits takes its Wait along, and the queue must not keep a pointer
    // to it.
    Leave();
}

void Wait::Suspend(TaskPromise& pPromise, std::coroutine_handle<> pTask) {
    mPromise = &pPromise;
    mPromise->mWait = this;
    mTask = pTask;
    auto& waits = sQueues[static_cast<size_t>(mPhase)].mWaits;
    mSlot = waits.size();
    waits.push_back(this);
    // Must come last: a task stopped while running is destroyed here together with this Wait,
    // whose destructor clears the slot just taken.
    pPromise.Suspend(pTask);
}

bool Wait::await_resume() {
    if (mPromise) {
        mPromise->mWait = nullptr;
        mPromise->mRunning = true;
    }
    if (mError) {
        std::rethrow_exception(mError);
    }
    return !mCancel.stop_requested();
}

void Wait::Finish() {
    // The test is not asked. mFinish first brings about what the task relies on; in Finished() it
    // completes the job.
    Call(mFinish);
    Resume();
}

void Wait::Resume() {
    // Before resuming, since the task may destroy this Wait as it goes on; nothing of it may be
    // touched after resume().
    Leave();
    mTask.resume();
}

void Wait::Leave() {
    if (mSlot != NoSlot) {
        sQueues[static_cast<size_t>(mPhase)].mWaits[mSlot] = nullptr;
        mSlot = NoSlot;
    }
}

void Frame::Run(Phase pPhase) {
    if (pPhase == Phase::Update) {
        RunPosted();
    }
    Queue& queue = sQueues[static_cast<size_t>(pPhase)];
    ++queue.mRunning;
    // The count is fixed beforehand, so waits added by resumed tasks are first tested in the next
    // run of this phase.
    for (size_t i = 0, count = queue.mWaits.size(); i < count; ++i) {
        Wait* wait = queue.mWaits[i];
        if (!wait) {
            continue;
        }
        // Stays true when the test throws, so that the task is resumed and gets the error.
        bool over = true;
        try {
            over = wait->mCancel.stop_requested() || wait->mTest();
        } catch (...) {
            wait->mError = std::current_exception();
        }
        // The test may have stopped the task or resumed it through a nested run; the slot is null
        // then and the wait may be gone.
        if (over && queue.mWaits[i] == wait) {
            wait->Resume();
        }
    }
    // Only the outermost run closes the gaps: [A, null, C] becomes [A, C], and C's slot changes
    // from 2 to 1.
    if (--queue.mRunning > 0) {
        return;
    }
    std::erase(queue.mWaits, nullptr);
    for (size_t i = 0; i < queue.mWaits.size(); ++i) {
        queue.mWaits[i]->mSlot = i;
    }
}

void Frame::Post(std::function<void()> pAction) {
    std::lock_guard lock(sPostedMutex);
    sPosted.push_back(std::move(pAction));
}

Wait NextFrame(std::stop_token pCancel) {
    return Frames(1, std::move(pCancel));
}

Wait Frames(int pCount, std::stop_token pCancel) {
    // Three frames from frame 10 end in frame 13.
    return Wait([until = Clock::Frame() + pCount] { return Clock::Frame() >= until; }, std::move(pCancel));
}

Wait EndOfFrame(std::stop_token pCancel) {
    // The test always passes; the phase alone does the waiting.
    return Wait([] { return true; }, std::move(pCancel), {}, Phase::EndOfFrame);
}

Wait Seconds(double pSeconds, std::stop_token pCancel) {
    // Comparing the frame as well makes even Seconds(0) last until a later frame.
    return Wait([until = Clock::Time() + pSeconds - Rounding,
                 frame = Clock::Frame()] { return Clock::Time() >= until && Clock::Frame() > frame; },
                std::move(pCancel));
}

Wait UnscaledSeconds(double pSeconds, std::stop_token pCancel) {
    return Wait([until = Clock::UnscaledTime() + pSeconds - Rounding,
                 frame = Clock::Frame()] { return Clock::UnscaledTime() >= until && Clock::Frame() > frame; },
                std::move(pCancel));
}

Wait Until(std::function<bool()> pTest, std::stop_token pCancel) {
    return Wait(std::move(pTest), std::move(pCancel));
}

}  // namespace Engine
