#pragma once

#include "engine/scene/Component.h"
#include "framework/scene/DeveloperTool.h"
#include "profiling/core/ProfileRunner.h"

/// Components that profile a scene in which they stand.
namespace GamePerformanceProfiling::Samples {

/// Profiles from its start until it is destroyed.
class ProfileSamplerBehaviour : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::shared_ptr<ProfileFrameworkSettings> settings;
    std::shared_ptr<ProfilePlan> plan;
    OVERRIDE_FIELDS(settings, plan)

    const ProfileRunner* Runner() const { return mRunner.get(); }
    /// Ends the session, which judges and writes it, and lets go of the runner.
    virtual void StopSampling();
    /// "StopSampling" ends its object, too, so that the next call of the tool begins anew.
    std::vector<Operation> Operations() override;

    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override { StopSampling(); }

protected:
    /// Starts a session called pName, with the time behind it.
    void Start(const char* pName);

private:
    std::unique_ptr<ProfileRunner> mRunner;
};

/// Measures across scenes: from the moment it wakes, and only one at a time.
class ProfileSceneSampler : public ProfileSamplerBehaviour {
public:
    /// Another one may follow.
    void StopSampling() override;

    void OnWake() override;
    void OnStart() override {}

private:
    static inline Engine::Handle<ProfileSceneSampler> sInstance;
};

/// Runs two plans one after the other and writes a report that compares one of their series.
class ProfileABRunner : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::shared_ptr<ProfileFrameworkSettings> settings;
    std::shared_ptr<ProfilePlan> planA;
    std::shared_ptr<ProfilePlan> planB;
    std::string moduleId = "frame";
    std::string seriesName = "frameTimeMs";
    std::string unit = "ms";
    int sampleCount = 60;
    OVERRIDE_FIELDS(settings, planA, planB, moduleId, seriesName, unit, sampleCount)

    /// "Compare" does it again.
    std::vector<Operation> Operations() override;
    void OnStart() override;

private:
    struct RunResult {
        std::shared_ptr<ProfileSession> Session;
        std::shared_ptr<ProfileDataStore> Store;
    };
    RunResult Run(std::shared_ptr<ProfilePlan> pPlan, const std::string& pSessionId) const;
    Engine::Task<> Compare();
};

namespace ProfileABComparison {
struct Side {
    const ProfileSession& Session;
    const ProfileDataStore& Store;
};
std::string BuildReport(const Side& pA, const Side& pB, const std::string& pModuleId, const std::string& pSeriesName,
                        const std::string& pUnit);
}  // namespace ProfileABComparison

}  // namespace GamePerformanceProfiling::Samples
