/*
 * Checks the timer service and the simpler scanning timers by comparing notes of the form frame,
 * mark and id. Time comes from a variable or from the engine's fixed clock, so nearly all the
 * results are exact; one test uses real time and a thread. The two kinds differ on purpose: the
 * service makes up for missed periods and ends silently, whereas the scanning timers fire once per
 * update and call the cancel callback at their natural end too.
 */
#include "engine/core/Clock.h"
#include "framework/logging/HLog.h"
#include "framework/timers/ScanTimers.h"
#include "framework/timers/TimerService.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>

#include <future>
#include <stdexcept>

namespace ZelFramework::Core {
namespace {

using testing::ElementsAre;

// mSeconds is the clock that the service reads, and mFrame counts the updates separately for the
// notes. Since mFrame starts at 0, a timer with a delay of one frame fires in the second update.
class Timers : public testing::Test {
protected:
    /// Writes down the frame and the id.
    TimerCallback Note(char pMark = ' ') {
        return [this, pMark](int pId) { mNotes.push_back(std::to_string(mFrame) + pMark + std::to_string(pId)); };
    }

    /// Runs updates, pSeconds before each.
    std::vector<std::string> Run(int pFrames, double pSeconds = 0) {
        for (int i = 0; i < pFrames; ++i) {
            mSeconds += pSeconds;
            mTimers.OnTimerUpdate();
            ++mFrame;
        }
        // Empties the notes, so each Run returns what happened since the one before.
        return std::exchange(mNotes, {});
    }

    double mSeconds = 100;
    int mFrame = 0;
    // Declared after mSeconds, so the clock has its value before the service can ask for it.
    TimerService mTimers{[this] { return mSeconds; }};
    std::vector<std::string> mNotes;
};

TEST_F(Timers, FireAtTheMultiplesOfTheirDelay) {
    mTimers.AddFrame(2, Note(), Note('x'));
    mTimers.AddFrame(1, Note(), Note('x'), 3);
    mTimers.AddFrame(3, Note(), Note('x'), 0);
    // The last argument of AddFrame is the number of rounds, where 0 means without end and the
    // default is 1. No 'x' appears, because a timer that runs out is not cancelled.
    EXPECT_THAT(Run(8), ElementsAre("1 2", "2 2", "2 1", "3 3", "3 2", "6 3"));
}

TEST_F(Timers, EqualOnesFireInTheOrderOfTheHeap) {
    for (int i = 0; i < 5; ++i) {
        mTimers.AddFrame(1, Note());
    }
    // Taking the first entry from a binary heap moves the last one to the top, and equal entries
    // do not sink, so 5, 4, 3 and 2 follow the 1.
    EXPECT_THAT(Run(3), ElementsAre("1 1", "1 5", "1 4", "1 3", "1 2"));
}

TEST_F(Timers, CatchUpOnceForEveryMissedPeriod) {
    mTimers.AddTimer(100, TimeUnit::Millisecond, Note(), {}, 0);
    mTimers.AddTimer(0.35f, TimeUnit::Second, Note('s'));
    // The single step of 350 ms contains three periods of 100 ms. The next one is due at 400 ms:
    // nothing happens at 390, and it fires at 410.
    EXPECT_THAT(Run(1, 0.35), ElementsAre("0 1", "0 1", "0 1", "0s2"));
    EXPECT_THAT(Run(1, 0.04), ElementsAre());
    EXPECT_THAT(Run(1, 0.02), ElementsAre("2 1"));
}

TEST_F(Timers, FireOnceAnUpdateWhereTheirDelayIsLostInTheTime) {
    // 40 days are 3,456,000,000 ms, where neighbouring floats are 256 apart, so adding 100 in
    // single precision gives the same number. A loop that fires until the due time has passed
    // would not get ahead there.
    mSeconds = 40 * 24 * 3600;
    mTimers.AddTimer(100, TimeUnit::Millisecond, Note(), {}, 3);
    EXPECT_THAT(Run(4, 0.5), ElementsAre("0 1", "1 1", "2 1"));
}

TEST_F(Timers, WithoutDelayNeedAnEnd) {
    const Engine::LogLines log;
    // Without delay and without end a timer would fire forever in one update, so it is refused
    // with -1. A negative number of rounds is refused as well.
    EXPECT_EQ(mTimers.AddTimer(0, TimeUnit::Second, Note(), {}, 0), -1);
    EXPECT_EQ(mTimers.AddFrame(0, Note(), {}, -5), -1);
    EXPECT_THAT(log, ElementsAre("AddTimer计时器创建警告! delay = 0, timeUnit = Second, Loop = 0",
                                 "AddTimer计时器创建错误! delay = 0", "AddFrame计时器创建警告! delay = 0, Loop = -5",
                                 "AddFrame计时器创建错误! delay = 0"));

    // Two rounds without delay both happen in the first update. The refused timers used up no id,
    // and frame timers and time timers are numbered separately.
    EXPECT_EQ(mTimers.AddFrame(0, Note(), {}, 2), 1);
    // 0.1 ms is cut to 0 but is accepted without end. It fires once per update, although 10 ms
    // pass each time.
    EXPECT_EQ(mTimers.AddTimer(0.1f, TimeUnit::Millisecond, Note('t'), {}, 0), 1);
    EXPECT_THAT(Run(2, 0.01), ElementsAre("0t1", "0 1", "0 1", "1t1"));
}

TEST_F(Timers, MayBeDeletedAndAddedInsideCallbacks) {
    int victim = 0;
    mTimers.AddFrame(
        1,
        [&](int pSelf) {
            mTimers.DeleteFrame(pSelf);
            // The second call finds nothing: the cancel callback is noted once for id 1.
            mTimers.DeleteFrame(pSelf);
            mTimers.DeleteFrame(victim);
            // A timer added inside a callback waits for the next update even without a delay, or a
            // callback that adds itself again could keep one update busy for good.
            mTimers.AddFrame(0, Note('+'));
        },
        Note('x'), 0);
    // The callback holds victim by reference because its id is known only now.
    victim = mTimers.AddFrame(2, Note(), Note('x'));
    EXPECT_THAT(Run(5), ElementsAre("1x1", "1x2", "2+3"));
}

TEST_F(Timers, AFailingCallbackIsLoggedAndChangesNothing) {
    const Engine::LogLines log;
    HLog::Setup({});
    mTimers.AddFrame(1, [](int) { throw std::runtime_error("no luck"); });
    mTimers.AddFrame(1, Note());
    EXPECT_THAT(Run(2), ElementsAre("1 2"));
    EXPECT_THAT(log, ElementsAre(testing::StartsWith("FrameTimerTask callback error! tid : 1\nexception:no luck")));
    HLog::Dispose();
}

TEST_F(Timers, TheServiceMayEndInsideACallback) {
    auto captured = std::make_shared<int>();
    mTimers.AddFrame(1, [&, captured](int) {
        mTimers.Dispose();
        // One count is the local pointer, the other the running callback, which must stay alive
        // although Dispose has dropped the timers. After the run the count is back to 1.
        EXPECT_EQ(captured.use_count(), 2);
    });
    mTimers.AddFrame(1, Note(), Note('x'));
    EXPECT_THAT(Run(3), ElementsAre());
    EXPECT_EQ(captured.use_count(), 1);
    // Dispose also starts the ids from 1 again.
    EXPECT_EQ(mTimers.AddFrame(1, Note()), 1);
}

TEST(TimerUtil, ConvertsInSinglePrecision) {
    EXPECT_EQ(TimerUtil::ToMillisecond(1.5f, TimeUnit::Minute), 90'000u);
    // Fractions of a millisecond are cut, not rounded: 0.4 becomes 0 and 2.9 becomes 2.
    EXPECT_EQ(TimerUtil::ToMillisecond(0.0004f, TimeUnit::Second), 0u);
    EXPECT_EQ(TimerUtil::ToMillisecond(2.9f, TimeUnit::Millisecond), 2u);
    // Negative times wrap around: 2^32 - 1000. Times that are too long, such as 5000 hours, stop
    // at the largest 32-bit value instead.
    EXPECT_EQ(TimerUtil::ToMillisecond(-1, TimeUnit::Second), 4'294'966'296u);
    EXPECT_EQ(TimerUtil::ToMillisecond(5000, TimeUnit::Hour), 4'294'967'295u);
}

// Replaces Run by one that takes the timer and its update method, so that different timer classes
// can share it.
class ScanTimers : public Timers {
protected:
    template <class Timer>
    std::vector<std::string> Run(Timer& pTimer, void (Timer::*pUpdate)(), int pUpdates) {
        for (int i = 0; i < pUpdates; ++i) {
            (pTimer.*pUpdate)();
            ++mFrame;
        }
        return std::exchange(mNotes, {});
    }
};

TEST_F(ScanTimers, EndWithTheirCancelCallback) {
    FrameTimer frames;
    frames.AddTask(1, Note(), Note('x'));
    const int endless = frames.AddTask(2, Note(), Note('x'), 0);
    frames.DeleteTask(frames.AddTask(0, Note(), Note('x')));
    EXPECT_THAT(Run(frames, &FrameTimer::UpdateFrameTask, 5), ElementsAre("0x3", "1 1", "1x1", "2 2", "4 2"));
    frames.DeleteTask(endless);
    EXPECT_THAT(Run(frames, &FrameTimer::UpdateFrameTask, 5), ElementsAre("5x2"));

    const int due = frames.AddTask(1, Note(), Note('x'), 0);
    // This update is not counted in mFrame, so whatever it notes and the notes of the next update
    // both carry frame 10. The firing has to come before the cancel callback, and nothing may
    // follow.
    frames.UpdateFrameTask();
    frames.DeleteTask(due);
    EXPECT_THAT(Run(frames, &FrameTimer::UpdateFrameTask, 2), ElementsAre("10 4", "10x4"));
}

TEST_F(ScanTimers, GoOnAfterAFailure) {
    const Engine::LogLines log;
    FrameTimer frames;
    frames.AddTask(0, [](int) { throw std::runtime_error("no luck"); });
    frames.AddTask(0, Note());
    // Even without a delay a new task fires in the second update at the earliest.
    EXPECT_THAT(Run(frames, &FrameTimer::UpdateFrameTask, 2), ElementsAre("1 2"));
    EXPECT_THAT(log, ElementsAre("[Safe] (tid:1): no luck"));
}

TEST_F(ScanTimers, CatchUpOnceAnUpdate) {
    Engine::Clock::StartFixed();
    EngineTimer timer;
    timer.AddTask(100, Note(), Note('x'), 2);
    timer.UpdateEngineTimerTask();
    // One second covers ten periods of 100 ms, yet each update fires once until both rounds are
    // used up.
    Engine::Clock::Tick(1);
    EXPECT_THAT(Run(timer, &EngineTimer::UpdateEngineTimerTask, 3), ElementsAre("0 1", "1 1", "1x1"));
}

TEST_F(ScanTimers, OfTheWallClockWaitForWhoeverOwnsTheCallbacks) {
    Engine::Clock::StartFixed();
    TickTimer timer(std::chrono::milliseconds(0), true);
    timer.AddTask(100, Note(), Note('x'));
    Engine::Clock::Tick(0.1);
    // Notices that the task is due but calls nothing: the callbacks wait in a queue until
    // UpdateTickHandle runs them, in the order in which they came up.
    timer.UpdateTickTask();
    timer.DeleteTask(timer.AddTask(100, Note(), Note('x')));
    EXPECT_THAT(mNotes, ElementsAre());
    timer.UpdateTickHandle();
    EXPECT_THAT(mNotes, ElementsAre("0 1", "0x2"));
    // FinishTask ends the task with its normal callback, where DeleteTask uses the cancel
    // callback.
    timer.FinishTask(timer.AddTask(100, Note(), Note('x')));
    timer.UpdateTickHandle();
    EXPECT_THAT(mNotes, ElementsAre("0 1", "0x2", "0 3"));
}

TEST_F(ScanTimers, OfTheWallClockMayHaveAThread) {
    Engine::Clock::StartReal();
    // Declared before the timer, so it outlives the timer's thread. The callback passes its own id
    // on because it may run before AddTask has returned.
    std::promise<int> fired;
    TickTimer timer(std::chrono::milliseconds(1), false);
    const int id = timer.AddTask(1, [&](int pId) { fired.set_value(pId); });
    EXPECT_EQ(fired.get_future().get(), id);
}

}  // namespace
}  // namespace ZelFramework::Core
