#pragma once

#include "engine/async/Task.h"
#include "engine/scene/SceneObject.h"

#include <atomic>
#include <stop_token>

namespace Tolvar {

/// The buttons of the developers' panel that have the machine play the open level, unseen and on a board of its own: once
/// from where it is, or many times from its start.
class AutoTestButtons : public Engine::Component {
public:
    void OnWake() override;
    void OnUpdate() override;
    void OnDestroy() override { mStop.request_stop(); }

private:
    /// False when no level is open, or when one is being tried.
    Engine::Task<bool> AutoTestLogic();
    Engine::Task<> AutoTestLogicManyTimes(int pTimes);
    Engine::SceneObject& Node(const char* pName) const { return *Owner().FindDeep(pName); }

    std::shared_ptr<std::atomic<float>> mProgress;  // of the level that is being tried, 0 to 1; the machine counts it up
    std::stop_source mStop;
};

}  // namespace Tolvar
