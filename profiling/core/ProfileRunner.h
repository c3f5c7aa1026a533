#pragma once

#include "profiling/core/ProfileContracts.h"
#include "profiling/core/ProfilePlugins.h"

#include <set>

namespace GamePerformanceProfiling {

/// What one session runs, each kind in the order in which it came.
class ProfileRegistry {
public:
    /// False for a blank id, and for one that is taken.
    bool AddModule(std::unique_ptr<IProfileModule> pModule);
    void Clear();

    ZelFramework::OrderedMap<std::string, std::unique_ptr<IProfileModule>> Modules;
    std::vector<std::unique_ptr<IProfileAnalyzer>> Analyzers;
    std::vector<std::unique_ptr<IProfileExporter>> Exporters;
    std::vector<std::string> Plugins;  ///< their ids
};

/// Runs one profiling session after the other, each as its plan says:
///
///     ProfileRunner runner(settings, plan, services);
///     runner.StartSession();
///     runner.Sample();       // in each frame
///     runner.StopSession();  // judges what was measured and writes it down
///
/// Faults in the plan and exceptions of modules, analyzers and exporters are logged and noted in the ErrorStore, and
/// the rest goes on. The analyzers' findings are logged, too. Calls that the runner's state doesn't allow throw
/// ProfileSessionStateException. Main thread only.
class ProfileRunner {
public:
    /// pPlugins come beside those of the plan's catalog, which go first.
    ProfileRunner(std::shared_ptr<const ProfileFrameworkSettings> pSettings, std::shared_ptr<const ProfilePlan> pPlan,
                  ProfileServiceProvider pServices = {}, std::vector<std::shared_ptr<IProfilePlugin>> pPlugins = {});
    /// Ends as Dispose does.
    ~ProfileRunner() { Dispose(); }

    /// Starts a session; without an id it gets a random one.
    void StartSession(const std::string& pSessionId = "");
    void Sample();
    void StopSession();
    /// Again, or before the end.
    void Export();
    /// Stops a running session and lets go of everything but the data and the errors.
    void Dispose();

    ProfileLifecycleState State() const { return mState; }
    /// Null before the first one.
    const std::shared_ptr<ProfileSession>& Session() const { return mSession; }
    const std::shared_ptr<ProfileDataStore>& DataStore() const { return mDataStore; }
    const ProfileErrorStore& ErrorStore() const { return mErrorStore; }
    const ProfileRegistry& Registry() const { return mRegistry; }
    const std::vector<ProfileAnalysisResult>& AnalysisResults() const { return mAnalysisResults; }

    /// All that live, the first to be made first.
    static std::vector<ProfileRunner*> ActiveRunners();
    /// The first of those that measures now, or null.
    static ProfileRunner* TryGetRunningRunner();

private:
    void RequireState(bool pGood, const std::string& pMessage) const;
    void SetState(ProfileLifecycleState pState);
    ProfilePluginRegistration BuildRegistrationFromPlan() const;
    void RegisterPluginSelection(const ProfilePluginSelection& pSelection, const ProfilePluginRegistration& pPlugins);
    void AddModule(const ProfileModuleConfig& pConfig);
    void CreateAnalyzer(const ProfileAnalyzerConfig& pConfig);
    void CreateExporter(const ProfileExporterConfig& pConfig);
    template <class Call>
    void ForEachModule(std::string_view pPhase, Call pCall);
    void RunAnalyzers();
    void DisposeModules();

    template <class Call>
    void Guard(std::string_view pId, std::string_view pPhase, Call pCall);
    void Note(std::string_view pId, std::string_view pPhase, const std::exception& pError);

    std::shared_ptr<const ProfileFrameworkSettings> mSettings;
    std::shared_ptr<const ProfilePlan> mPlan;
    ProfileServiceProvider mServices;
    std::vector<std::shared_ptr<IProfilePlugin>> mPlugins;
    ProfileRegistry mRegistry;
    std::shared_ptr<ProfileDataStore> mDataStore;
    ProfileErrorStore mErrorStore;
    std::set<const IProfileModule*> mFaulted;
    std::vector<ProfileAnalysisResult> mAnalysisResults;
    std::shared_ptr<ProfileSession> mSession;
    std::optional<ProfileContext> mContext;
    ProfileLifecycleState mState = ProfileLifecycleState::Idle;
    int mFrameIndex = 0;
    bool mDisposed = false;
};

}  // namespace GamePerformanceProfiling
