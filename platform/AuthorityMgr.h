#pragma once

#include "framework/core/Singleton.h"

#include <deque>
#include <functional>

namespace Tolvar {

/// The steps of the start that may need the player's consent, one after the other.
class AuthorityMgr : public ZelFramework::Utility::Singleton<AuthorityMgr> {
public:
    using Action = std::function<void()>;
    /// Does its work and calls pNext when that is done, perhaps at once. One that throws is done, too.
    using TaskHandler = std::function<void(Action pNext)>;

    /// Takes the steps, and starts the notifications beside them.
    void OnInt(Action pCompleted);
    void RegisterTask(TaskHandler pTask);

private:
    void ExecuteNext();

    std::deque<TaskHandler> mTasks;
    Action mCompleted;
};

}  // namespace Tolvar
