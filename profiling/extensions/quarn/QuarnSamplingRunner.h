#pragma once

#include "engine/scene/Component.h"
#include "framework/scene/DeveloperTool.h"
#include "profiling/extensions/quarn/QuarnSamplingCoordinator.h"

namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter {

/// Starts audits of the home world's lands and writes what came out.
class QuarnSamplingRunner : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::shared_ptr<ProfileFrameworkSettings> settings;
    std::shared_ptr<ProfilePlan> plan;
    std::shared_ptr<QuarnSamplingConfig> samplingConfig;
    int startKey = 0;                   ///< see Engine::Key; 0 for none
    float waitEnterQuarnAutoStart = 0;  ///< seconds after the first land is shown; 0 for never
    OVERRIDE_FIELDS(settings, plan, samplingConfig, startKey, waitEnterQuarnAutoStart)

    void StartSampling();
    void StopSampling();
    bool IsRunning() const { return mCoordinator && mCoordinator->IsRunning(); }
    /// Null before the first start.
    const QuarnSamplingRunReport* LastReport() const { return mCoordinator ? &mCoordinator->Report() : nullptr; }
    /// The report is finished, and its files are written.
    Engine::Signal<const QuarnSamplingRunReport&> Completed;

    std::vector<Operation> Operations() override;
    void OnWake() override;
    void OnUpdate() override;

private:
    Engine::Task<> RunCoordinator(std::shared_ptr<QuarnSamplingCoordinator> pCoordinator);
    Engine::Task<> WaitForQuarnEnter();
    std::shared_ptr<QuarnSamplingCoordinator> mCoordinator;  // of the latest start
};

}  // namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter
