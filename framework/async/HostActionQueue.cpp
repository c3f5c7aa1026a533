#include "framework/async/HostActionQueue.h"

namespace ZelFramework::Utils {

void HostActionQueue::Play() {
    std::weak_ptr<void> alive = mAlive;
    while (!alive.expired() && mType == HostActionQueueType::Trigger && !mActions.empty()) {
        auto next = std::move(mActions.front());
        mActions.pop_front();
        if (auto* action = std::get_if<LongAction>(&next)) {
            (*action)([this, alive] {
                if (!alive.expired()) {
                    Play();
                }
            });
            return;
        }
        std::get<Action>(next)();
    }
}

void HostActionQueue::Update() {
    if (mType == HostActionQueueType::Update && !mActions.empty()) {
        auto next = std::move(mActions.front());
        mActions.pop_front();
        if (auto* action = std::get_if<LongAction>(&next)) {
            (*action)([] {});
        } else {
            std::get<Action>(next)();
        }
    }
}

}  // namespace ZelFramework::Utils
