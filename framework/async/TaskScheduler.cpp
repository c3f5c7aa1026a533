/*
 * Works through a queue of requests from the front, either within a time budget set by the length
 * of the last frame or until nothing is left. Both ways take each request through the same step.
 */
#include "framework/async/TaskScheduler.h"

#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <cmath>

namespace ZelFramework::Utils {

double TaskScheduler::FreeTime(double pLastFrame) {
    if (pLastFrame > SlowFrame) {
        mSlowFrames = mSlowFrames < MostSlowFrames ? mSlowFrames + 1 : 0;
        return mSlowFrames == 0 ? LeastTime : 0;
    }
    return std::max(QuickFrame - pLastFrame, LeastTime);
}

void TaskScheduler::OnLateUpdate() {
    const double begin = Engine::Clock::RealTime();
    const double free = FreeTime(Engine::Clock::UnscaledDeltaTime());
    // Time counts in whole milliseconds, so that even a slow frame has time for something.
    const auto passed = [&] { return std::floor((Engine::Clock::RealTime() - begin) * 1000) / 1000; };
    // After a frame of 15.5 ms, 4.5 ms are free; passed() drops fractions, so no task starts once
    // 5 ms are gone.
    for (int done = 0; !mTasks.empty() && done < MostInAFrame && passed() <= free; ++done) {
        RunNext();
    }
}

void TaskScheduler::WaitForCompletion() {
    while (!mTasks.empty()) {
        RunNext();
    }
}

void TaskScheduler::RunNext() {
    // Taken out of the queue before it runs, so that a step may add tasks or clear the queue.
    const Request request = std::move(mTasks.front());
    mTasks.pop_front();
    for (const Task& step : {request.Action, request.Completed}) {
        try {
            Engine::Call(step);
        } catch (...) {
            Engine::Log::CurrentException("a task that could wait");
        }
    }
}

}  // namespace ZelFramework::Utils
