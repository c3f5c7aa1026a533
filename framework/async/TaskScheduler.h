#pragma once

#include <deque>
#include <functional>

namespace ZelFramework::Utils {

/// Does what can wait, in its order: a few tasks late in each frame, as far as a quick frame leaves time, and next to
/// none in slow ones. A task that fails is logged, and the next one follows.
class TaskScheduler {
public:
    using Task = std::function<void()>;

    /// pCompleted follows at once, also without a task.
    void AddTask(Task pTask, Task pCompleted = {}) { mTasks.push_back({std::move(pTask), std::move(pCompleted)}); }
    bool Empty() const { return mTasks.empty(); }
    void Clear() { mTasks.clear(); }

    void OnLateUpdate();
    /// All that wait, now.
    void WaitForCompletion();

private:
    static constexpr double QuickFrame = 1.0 / 50;
    static constexpr double SlowFrame = 1.0 / 40;
    static constexpr double LeastTime = 0.0005;
    static constexpr int MostInAFrame = 16;
    static constexpr int MostSlowFrames = 16;

    double FreeTime(double pLastFrame);
    void RunNext();

    struct Request {
        Task Action, Completed;
    };
    std::deque<Request> mTasks;
    int mSlowFrames = 0;
};

}  // namespace ZelFramework::Utils
