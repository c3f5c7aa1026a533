/*
 * Builds sequences of steps and runs them over several frames. The building methods append steps;
 * Run() works through them from mNext until one is not over yet, and takes up that same step in
 * the next frame. One kind of operator is driven by OnUpdate(), the other by a coroutine that
 * calls Run() once a frame. Since an action may delete, refill or execute its own operator, mLife
 * and mLending are compared before and after to notice that.
 */
#include "framework/async/AsyncOperator.h"

#include "engine/core/Call.h"
#include "engine/core/Log.h"
#include "framework/async/AsyncService.h"
#include "framework/core/ZelDriver.h"

namespace ZelFramework::Core {

/// One action and how far it is.
struct AsyncOperator::Step : AsyncAction {
    enum class Kind { Frames, Time, Test, TestEveryTime, TestEveryFrames };
    explicit Step(Kind pKind, uint32_t pInterval = 0, Predicate pTest = {})
        : mKind(pKind), mInterval(pInterval), mTest(std::move(pTest)) {}

    Kind mKind;
    uint32_t mInterval;  // frames or milliseconds
    Predicate mTest;     // none counts as true

    bool mBegun = false;
    // Frames counts its runs here; the timed kinds keep the moment of their next check or their
    // end.
    double mDue = 0;  // in frames, milliseconds of the wall clock or ticks

    bool Test() const { return !mTest || mTest(); }
    /// True when it is over.
    bool Run() {
        if (State != AsyncActionState::Pause) {
            State = AsyncActionState::Running;
            // State is read again after IsOver(), so a Pause that the test itself has set survives
            // unless the step is over.
            State = IsOver() ? AsyncActionState::Success : State;
        }
        return State == AsyncActionState::Success;
    }
    bool IsOver();
};

bool AsyncOperator::Step::IsOver() {
    const bool first = !std::exchange(mBegun, true);
    const double now = mKind == Kind::TestEveryFrames ? ZelDriver::CurEngineTick : TimerUtil::GetUTCMilliseconds();
    switch (mKind) {
        // With an interval of 2 the first run counts 1 and goes on waiting, the second counts 2
        // and is over. Intervals of 0 and 1 are both over in the first run.
        case Kind::Frames: return ++mDue >= mInterval;
        // The delay counts from the step's first run, not from when it was appended.
        case Kind::Time: mDue = first ? now + mInterval : mDue; return now >= mDue;
        case Kind::Test: return Test();
        case Kind::TestEveryTime: {
            mDue = first ? now : mDue;
            bool over = false;
            // Catches up on missed intervals: with 100 ms, a first test at 0 and the next run at
            // 250, it tests for 100 and for 200, and 300 is due next. A true result does not cut
            // the round short.
            while (now >= mDue) {
                mDue += mInterval;
                over |= Test();
                // An interval of 0 never moves mDue past now, so the loop would not end; it tests
                // once per run instead.
                if (mInterval == 0) {
                    break;
                }
            }
            return over;
        }
        case Kind::TestEveryFrames:
            // The tick may have been set back since.
            if (first || mDue <= now || mDue - now > mInterval) {
                // If 105 is due with an interval of 5 and the tick falls back to 0, the gap of 105
                // exceeds 5: it tests at once and 5 is due next.
                mDue = now + mInterval;
                return Test();
            }
            return false;
    }
    return true;
}

AsyncOperator& AsyncOperator::Append(Step pStep) {
    mSteps.push_back(std::make_shared<Step>(std::move(pStep)));
    return *this;
}

AsyncOperator& AsyncOperator::DelayTime(float pTime, TimeUnit pUnit) {
    return Append(Step(Step::Kind::Time, TimerUtil::ToMillisecond(pTime, pUnit)));
}

AsyncOperator& AsyncOperator::DelayFrame(uint32_t pFrames) {
    return Append(Step(Step::Kind::Frames, pFrames));
}

AsyncOperator& AsyncOperator::Do(Action pAction) {
    // An action is a test that always passes, so the next step follows in the same frame.
    return Until([action = std::move(pAction)] {
        Engine::Call(action);
        return true;
    });
}

AsyncOperator& AsyncOperator::DoUntil(float pInterval, TimeUnit pUnit, Predicate pPredicate) {
    uint32_t interval = pInterval > 0 ? TimerUtil::ToMillisecond(pInterval, pUnit) : 0;
    return Append(Step(Step::Kind::TestEveryTime, interval, std::move(pPredicate)));
}

AsyncOperator& AsyncOperator::DoUntil(int pIntervalFrames, Predicate pPredicate) {
    // A negative count would turn into a huge unsigned interval.
    return Append(
        Step(Step::Kind::TestEveryFrames, static_cast<uint32_t>(std::max(pIntervalFrames, 0)), std::move(pPredicate)));
}

AsyncOperator& AsyncOperator::Until(Predicate pPredicate) {
    return Append(Step(Step::Kind::Test, 0, std::move(pPredicate)));
}

AsyncOperator& AsyncOperator::Repeat(int pCount) {
    // The count is taken before anything is appended: 2 actions with pCount 3 get two more rounds
    // and make 6. A pCount of 1 or less changes nothing.
    for (size_t count = mSteps.size(); pCount > 1; --pCount) {
        AppendCopies(*this, count);
    }
    return *this;
}

AsyncOperator& AsyncOperator::Merge(const AsyncOperator& pOther) {
    AppendCopies(pOther, pOther.mSteps.size());
    return *this;
}

void AsyncOperator::AppendCopies(const AsyncOperator& pOther, size_t pCount) {
    for (size_t i = 0; i < pCount; ++i) {
        // Refers to the step itself, not to its place in the vector, which may move when an
        // operator is merged into itself. Copies start unbegun, whatever the progress of the
        // original.
        const Step& step = *pOther.mSteps[i];
        Append(Step(step.mKind, step.mInterval, step.mTest));
    }
}

bool AsyncOperator::Run(const Action& pOnCompleted) {
    const int lending = mLending;
    try {
        // The size is read anew in each round, so steps that an action appends still run in this
        // pass. A changed mLife means that mSteps and mNext belong to another filling, and mNext
        // must not be advanced.
        for (const int life = mLife; HasNext(); ++mNext) {
            const std::shared_ptr<Step> step = mSteps[mNext];  // which may delete the operator
            if (!step->Run() || life != mLife) {
                return false;
            }
        }
        Engine::Call(pOnCompleted);
    } catch (...) {
        Engine::Log::CurrentException("sequence of actions");
        // Somebody else may have borrowed the operator by now, and their sequence must not be
        // emptied.
        if (lending == mLending) {
            Delete();
        }
    }
    return lending == mLending;
}

std::vector<std::shared_ptr<AsyncAction>> AsyncOperator::GetModel() const {
    return {mSteps.begin(), mSteps.end()};
}

void AsyncOperator::Delete() {
    // Tells a Run() or Sequence() further up the stack that its steps are gone.
    ++mLife;
    mRoutines.StopAll();
    mSteps.clear();
    mNext = 0;
}

void AsyncOperator_OnUpdate::Execute(bool pAutoDelete, Action pOnCompleted) {
    mIsRunning = true;
    mAutoDelete = pAutoDelete;
    mOnCompleted = std::move(pOnCompleted);
    OnUpdate();
}

void AsyncOperator_OnUpdate::StartRoutine(Engine::Task<> pRoutine) {
    mRoutines.StopAll();
    mRoutines.Start(std::move(pRoutine));
}

void AsyncOperator_OnUpdate::OnUpdate() {
    // Copied first, since the completion may execute the operator again with another choice.
    const bool autoDelete = mAutoDelete;
    const auto complete = [this] {
        mIsRunning = false;  // the completion may fill and execute it again
        // Taken out before the call, so that a new Execute() can store its own completion without
        // destroying the one that is running.
        if (const Action completed = std::exchange(mOnCompleted, nullptr)) {
            completed();
        }
    };
    if (mIsRunning && Run(complete) && autoDelete) {
        mService.DeleteAsyncOperatorOnUpdate(*this);
    }
}

void AsyncOperator_OnUpdate::Delete() {
    AsyncOperator::Delete();
    mIsRunning = false;
    mOnCompleted = nullptr;
}

void AsyncOperator_OnRoutine::Execute(bool pAutoDelete, Action pOnCompleted) {
    // Makes an earlier Sequence() leave its loop, so that two never drive the same steps.
    ++mLife;
    mRoutines.StopAll();
    mRoutines.Start(Sequence(pAutoDelete, std::move(pOnCompleted)));
}

void AsyncOperator_OnRoutine::StartRoutine(Engine::Task<> pRoutine) {
    ++mLife;
    mRoutines.StopAll();
    mRoutines.Start(std::move(pRoutine));
}

Engine::Task<> AsyncOperator_OnRoutine::Sequence(bool pAutoDelete, Action pOnCompleted) {
    for (int life = mLife; life == mLife;) {
        // Without HasNext() the completion would be called again in every frame after the end.
        if (HasNext() && Run(pOnCompleted) && pAutoDelete) {
            mService.DeleteAsyncOperatorOnRoutine(*this);
        }
        co_await Engine::NextFrame();
    }
}

}  // namespace ZelFramework::Core
