#pragma once

#include "engine/scene/Component.h"

#include <deque>
#include <functional>

namespace Tolvar::Guide {

/// What scripts want to be told when an object of the scene is tapped while they teach something about it.
class GuideSystem3DObjectNotify : public Engine::Component {
public:
    void CallFuncEnterQueue(std::function<void()> pCallback) {
        if (pCallback) {
            callFuncQueue.push_back(std::move(pCallback));
        }
    }
    /// Calls and forgets all, also what is added meanwhile.
    void TriggerClickCallFunc() {
        while (!callFuncQueue.empty()) {
            const auto callback = std::move(callFuncQueue.front());
            callFuncQueue.pop_front();
            callback();
        }
    }
    void ClearCallFuncQueue() { callFuncQueue.clear(); }

private:
    std::deque<std::function<void()>> callFuncQueue;
};

}  // namespace Tolvar::Guide
