#pragma once

#include <deque>
#include <functional>

namespace ZelFramework::Utils {

/// Does what can wait, in its order: a few tasks late in each frame, as far as a quick frame leaves time, and next to
/// none in slow ones. A task that fails is logged, and the next one follows.
class TaskScheduler {
public:
    using Task = std::function<void()>;

    void AddTask(Task pTask) { mTasks.push_back(std::move(pTask)); }
    bool Empty() const { return mTasks.empty(); }
    void Clear() { mTasks.clear(); }

    void OnLateUpdate();
    /// All that wait, now.
    void WaitForCompletion();

private:
    static constexpr double kQuickFrame = 1.0 / 50;
    static constexpr double kSlowFrame = 1.0 / 40;
    static constexpr double kLeastTime = 0.0005;
    static constexpr int kMostInAFrame = 16;
    static constexpr int kMostSlowFrames = 16;

    double FreeTime(double pLastFrame);
    void RunNext();

    std::deque<Task> mTasks;
    int mSlowFrames = 0;
};

}  // namespace ZelFramework::Utils
