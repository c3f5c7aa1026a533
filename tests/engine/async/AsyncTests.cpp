/*
 * Drives coroutine tasks, worker jobs and posted actions frame by frame and checks when their
 * parts run. Run advances the fixed clock by 0.1 s a frame and then runs the phases Update and
 * EndOfFrame, in which waiting tasks go on. The shared coroutines write letters to mDone around
 * their waits, so the text shows how far a task got and in which order; errors nobody waits for
 * show up in mLog.
 */
#include "engine/async/Jobs.h"
#include "engine/async/Task.h"
#include "engine/core/Clock.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>

#include <atomic>
#include <memory>
#include <numeric>
#include <stdexcept>
#include <string>
#include <thread>

namespace Engine {
namespace {

class Async : public testing::Test {
protected:
    Async() { Clock::StartFixed(); }
    // Forgotten tasks write into the members below, so they have to end before these are
    // destroyed.
    ~Async() override { StopForgotten(); }

    void Run(int pFrames) {
        for (int i = 0; i < pFrames; ++i) {
            Clock::Tick(0.1);
            Frame::Run(Phase::Update);
            Frame::Run(Phase::EndOfFrame);
        }
    }

    std::string mDone;
    LogLines mLog;
    std::function<void()> mAct;

    // The name is taken by value, because the coroutine still needs it after the caller's argument
    // is gone.
    Task<> Step(std::string pName, int pFrames = 1) {
        mDone += pName;
        co_await Frames(pFrames);
        mDone += pName;
    }

    Task<> Cleaning() {
        // A shared_ptr calls its deleter even for a null pointer, so "!" is written whenever this
        // coroutine's frame goes, finished or not. A full run gives "aabccd!".
        std::shared_ptr<void> last(nullptr, [this](void*) { mDone += "!"; });
        co_await Step("a");
        mAct();
        mDone += "b";
        co_await Step("c");
        mDone += "d";
    }

    Task<int> Failing() {
        co_await NextFrame();
        throw std::runtime_error("no luck");
    }
};

TEST_F(Async, FirstPartRunsInTheCallAndTheRestFrameByFrame) {
    Task<> task = Step("x", 2);
    EXPECT_EQ(mDone, "x");
    Run(1);
    EXPECT_FALSE(task.Done());
    Run(1);
    EXPECT_EQ(mDone, "xx");
    EXPECT_TRUE(task.Done());
}

TEST_F(Async, TimedWaitsFollowTheirClock) {
    auto wait = [](Wait (*pWait)(double, std::stop_token), double pSeconds) -> Task<> {
        co_await pWait(pSeconds, std::stop_token());
    };
    Clock::SetTimeScale(0.5f);
    Task<> scaled = wait(Seconds, 1);
    Task<> unscaled = wait(UnscaledSeconds, 1);
    Task<> none = wait(Seconds, 0);
    // The clock has not moved since the waits began, and even a wait of zero does not end yet.
    Frame::Run(Phase::Update);
    EXPECT_FALSE(none.Done());
    // At half speed a frame of 0.1 s counts 0.05 for Seconds: the unscaled wait takes 10 frames,
    // the scaled one 20.
    Run(9);
    EXPECT_TRUE(none.Done());
    EXPECT_FALSE(unscaled.Done());
    Run(1);
    EXPECT_TRUE(unscaled.Done());
    Run(9);
    EXPECT_FALSE(scaled.Done());
    Run(1);
    EXPECT_TRUE(scaled.Done());
}

TEST_F(Async, EndsWithItsOwnerAndCleansUp) {
    mAct = [] {};
    {
        Routines owner;
        owner.Start(Cleaning());
        Run(1);
        EXPECT_EQ(mDone, "aabc");
    }
    EXPECT_EQ(mDone, "aabc!");
    Run(2);
    EXPECT_EQ(mDone, "aabc!");
}

TEST_F(Async, StopsItselfAtItsNextWait) {
    Routines owner;
    int id = 0;
    // Called from inside the running task, which cannot be destroyed while it runs. It goes on
    // through "b" and "c" and ends at that wait. id is already set, as mAct comes after the first
    // frame.
    mAct = [&] { owner.Stop(id); };
    id = owner.Start(Cleaning());
    Run(3);
    EXPECT_EQ(mDone, "aabc!");
    EXPECT_FALSE(owner.IsRunning(id));
}

TEST_F(Async, OwnerMayDieInsideItsOwnRoutine) {
    auto owner = std::make_unique<Routines>();
    auto outer = [](Task<> pInner) -> Task<> { co_await pInner; };
    mAct = [&] { owner.reset(); };
    owner->Start(outer(Cleaning()));
    Run(3);
    EXPECT_EQ(mDone, "aabc!");
}

TEST_F(Async, ErrorsGoToTheOneWhoWaitsOrToTheLog) {
    // A named lambda, since the coroutine uses its captured this after the first wait; the closure
    // must outlive the task.
    auto catching = [this]() -> Task<> {
        try {
            co_await Failing();
        } catch (const std::runtime_error& error) {
            mDone += error.what();
        }
        throw std::runtime_error("mine");
    };
    Forget(catching());
    Run(1);
    EXPECT_EQ(mDone, "no luck");
    EXPECT_THAT(mLog, testing::ElementsAre("task: mine"));
}

TEST_F(Async, ThrowingTestsEndTheirTaskAlone) {
    auto waiting = []() -> Task<> { co_await Until([]() -> bool { throw std::runtime_error("test"); }); };
    Forget(waiting());
    Forget(Step("x"));
    Run(2);
    EXPECT_EQ(mDone, "xx");
    EXPECT_THAT(mLog, testing::ElementsAre("task: test"));
}

TEST_F(Async, CancelledWaitsSaySo) {
    auto wait = [](std::stop_token pCancel) -> Task<bool> { co_return co_await Seconds(100, pCancel); };
    std::stop_source cancel;
    Task<bool> early = wait(cancel.get_token());
    Run(1);
    cancel.request_stop();
    Run(1);
    ASSERT_TRUE(early.Done());
    EXPECT_FALSE(early.Result());
    // A token cancelled beforehand ends the wait without any frame.
    EXPECT_FALSE(wait(cancel.get_token()).Result());
}

TEST_F(Async, CompletesByHand) {
    auto load = [this]() -> Task<std::string> {
        co_await Step("s", 1000);
        std::string text = co_await OnWorker([] { return std::string("worker"); });
        co_await Until([] { return false; });
        co_return text;
    };
    // No frames are run here: Complete gets past the 1000 frames and the condition that never
    // comes true, but does bring the worker's result.
    EXPECT_EQ(load().Complete(), "worker");
    EXPECT_EQ(mDone, "ss");
}

TEST_F(Async, WhenAllWaitsForTheSlowest) {
    std::vector<Task<>> steps;
    steps.push_back(Step("1", 3));
    steps.push_back(Step("2", 1));
    Task<> all = WhenAll(std::move(steps));
    Run(2);
    EXPECT_EQ(mDone, "122");
    EXPECT_FALSE(all.Done());
    Run(1);
    EXPECT_TRUE(all.Done());
}

TEST_F(Async, StepsOverATimeMayEndIt) {
    std::vector<float> shares, fewer;
    // The shares are 0.1 / 0.25 = 0.4, then 0.8, then 1.2 cut to 1. A step that returns a bool
    // ends the whole with false.
    const Task<> whole = Over(0.25, [&](float pShare) { shares.push_back(pShare); });
    const Task<> ended = Over(0.25, [&](float pShare) {
        fewer.push_back(pShare);
        return fewer.size() < 2;
    });
    Run(5);
    EXPECT_THAT(shares, testing::ElementsAre(0, testing::FloatEq(0.4F), testing::FloatEq(0.8F), 1));
    EXPECT_EQ(fewer.size(), 2u);
    EXPECT_TRUE(ended.Done());
}

TEST_F(Async, ThreadsSleepUntilTheyAreStopped) {
    const std::stop_source source;
    EXPECT_TRUE(SleepUnlessStopped(std::chrono::milliseconds(1), source.get_token()));
    // The jthread asks its thread to stop and joins it when it is destroyed, which cuts the hour
    // short.
    std::jthread sleeping(
        [](const std::stop_token& pStop) { EXPECT_FALSE(SleepUnlessStopped(std::chrono::hours(1), pStop)); });
}

TEST_F(Async, WorkerResultsAndErrorsComeBackToTheMainThread) {
    Task<int> counting = OnWorker([] { return 5; });
    Task<> failing = OnWorker([] { throw std::runtime_error("worker"); });
    EXPECT_FALSE(counting.Done());
    Run(1);
    ASSERT_TRUE(counting.Done());
    EXPECT_EQ(counting.Result(), 5);
    EXPECT_THROW(failing.Result(), std::runtime_error);
}

TEST_F(Async, PostedActionsRunInTheNextFrame) {
    std::thread([this] { Frame::Post([this] { mDone += "posted"; }); }).join();
    EXPECT_EQ(mDone, "");
    Run(1);
    EXPECT_EQ(mDone, "posted");
}

TEST_F(Async, ParallelForDoesEachPartOnce) {
    std::vector<std::atomic<int>> done(1000);
    std::atomic<int> now = 0;
    std::atomic<int> most = 0;
    ParallelFor(1000, 3, [&](int i) {
        int running = ++now;
        // Raises most to running unless another thread has stored as much or more. A failed
        // exchange loads the present value into seen, so the comparison is made anew.
        for (int seen = most; running > seen && !most.compare_exchange_weak(seen, running);) {
        }
        ++done[static_cast<size_t>(i)];
        --now;
    });
    EXPECT_TRUE(std::all_of(done.begin(), done.end(), [](const auto& pCount) { return pCount == 1; }));
    EXPECT_LE(most, 3);
    EXPECT_THROW(ParallelFor(5, 2, [](int) { throw std::runtime_error("part"); }), std::runtime_error);
}

TEST(Jobs, AreDoneBeforeTheProgramEnds) {
    // The jobs refer to this local, so FinishJobs may return only when all of them have ended.
    std::atomic<int> done = 0;
    for (int i = 0; i < 50; ++i) {
        Job([&done] {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            ++done;
        });
    }
    FinishJobs();
    EXPECT_EQ(done, 50);
}

}  // namespace
}  // namespace Engine
