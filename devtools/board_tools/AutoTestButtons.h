#pragma once

#include "engine/async/Task.h"
#include "engine/scene/SceneObject.h"

#include <atomic>
#include <stop_token>

namespace Tolvar {

/// The buttons of the developers' panel that let the machine play the open level on an unseen board of its own: once
/// from its present state, or many times from its start.
class AutoTestButtons : public Engine::Component {
public:
    void OnWake() override;
    void OnUpdate() override;
    void OnDestroy() override { mStop.request_stop(); }

private:
    /// Lets the machine play the open level once. Gives false when no level is open, or when the machine plays already.
    Engine::Task<bool> AutoTestLogic();
    Engine::Task<> AutoTestLogicManyTimes(int pTimes);
    Engine::SceneObject& Node(const char* pName) const { return *Owner().FindDeep(pName); }

    std::shared_ptr<std::atomic<float>> mProgress;  // how far the machine is in its level, 0 to 1
    std::stop_source mStop;
};

}  // namespace Tolvar
