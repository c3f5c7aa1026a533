/*
 * Runs queued actions in order, either in a chain or one per Update(); a long action gets a
 * callback that leads to LeaveActioning(), which continues a Trigger queue.
 */
#include "framework/async/HostActionQueue.h"

namespace ZelFramework::Utils {

HostActionQueue::Item HostActionQueue::Pop() {
    Item oldest = std::move(mActions.front());
    mActions.pop_front();
    return oldest;
}

void HostActionQueue::Play() {
    if (mType == HostActionQueueType::Trigger) {
        Execute();
    }
}

void HostActionQueue::Update() {
    if (mType == HostActionQueueType::Update) {
        Execute();
    }
}

void HostActionQueue::LeaveActioning() {
    mIsInAnyActioning = false;
    Play();
}

void HostActionQueue::Execute() {
    std::weak_ptr<void> alive = mAlive;
    while (!mIsInAnyActioning && !mActions.empty()) {
        // Moved out of the queue first, so the action outlives its entry even if it destroys the
        // queue.
        Item next = Pop();
        if (auto* action = std::get_if<LongAction>(&next)) {
            (*action)([this, alive] {
                if (!alive.expired()) {
                    LeaveActioning();
                }
            });
            return;
        }
        std::get<Action>(next)();
        // The action may have destroyed the queue, after which no member can be touched.
        if (alive.expired()) {
            return;
        }
        mIsInAnyActioning = false;
        if (mType == HostActionQueueType::Update) {
            return;
        }
    }
}

}  // namespace ZelFramework::Utils
