#pragma once

#include "profiling/core/ProfileRunner.h"
#include "profiling/extensions/quarn/QuarnIsolation.h"
#include "profiling/extensions/quarn/QuarnProviders.h"
#include "profiling/extensions/quarn/QuarnSamplingConfig.h"

namespace GamePerformanceProfiling::Extensions::Quarn {

/// Audits lands: shows each, waits until it has settled, profiles some frames of it and measures its parts one by one.
/// What goes wrong with a land stands in its report, and the next one follows; at the end the first land is shown again.
class QuarnSamplingCoordinator {
public:
    QuarnSamplingCoordinator(std::shared_ptr<const ProfileFrameworkSettings> pSettings,
                             std::shared_ptr<const ProfilePlan> pPlan,
                             std::shared_ptr<const QuarnSamplingConfig> pConfig,
                             std::shared_ptr<IQuarnSwitchProvider> pSwitchProvider,
                             std::shared_ptr<IQuarnProfileProvider> pProfileProvider);

    /// The audit, to be kept until its end: whoever destroys it stops it, and the land is as it was. One at a time; a
    /// second does nothing.
    Engine::Task<> Run();
    /// Ends it soon, with the first land.
    void Cancel() { mCancelRequested = true; }

    bool IsRunning() const { return mIsRunning; }
    /// The report of this run or the last.
    const QuarnSamplingRunReport& Report() const { return mReport; }

private:
    std::vector<int> ResolveTargets() const;
    /// Switches back to the first land as the player has built it; false when it is shown already.
    bool ShowOriginal();
    Engine::Task<> RunQuarnSafe(QuarnSamplingSessionReport& pSession);
    Engine::Task<> RunQuarn(QuarnSamplingSessionReport& pSession);
    Engine::Task<> FocusCamera(QuarnSamplingSessionReport& pSession);
    Engine::Task<> SampleHierarchy(QuarnSamplingSessionReport& pSession);
    Engine::Task<> SampleIsolatedRendering(QuarnSamplingSessionReport& pSession);
    Engine::Task<> SampleTarget(Engine::Camera& pCamera, const Engine::SceneObject& pTarget,
                                QuarnSamplingSessionReport& pSession, QuarnActivationIsolationScope& pSharedScope);
    Engine::Task<> WaitForStable(int pLandId);
    Engine::Task<> WaitForObjectCountsStable();
    /// False when the camera still moves after the time for it.
    Engine::Task<bool> WaitForCameraSettled(Engine::Camera& pCamera);

    std::shared_ptr<const ProfileFrameworkSettings> mSettings;
    std::shared_ptr<const ProfilePlan> mPlan;
    std::shared_ptr<const QuarnSamplingConfig> mConfig;
    std::shared_ptr<IQuarnSwitchProvider> mSwitchProvider;
    std::shared_ptr<IQuarnProfileProvider> mProfileProvider;
    ProfileServiceProvider mServices;
    QuarnSamplingRunReport mReport;
    bool mIsRunning = false;
    bool mCancelRequested = false;
};

}  // namespace GamePerformanceProfiling::Extensions::Quarn
