#pragma once

#include "profiling/core/ProfileDataStore.h"
#include "profiling/core/ProfileErrorStore.h"
#include "profiling/core/ProfileServices.h"

namespace GamePerformanceProfiling {

enum class ProfileLifecycleState { Idle, Starting, Running, Stopping, Stopped, Faulted };

struct ProfileSession {
    std::string SessionId;
    std::string PlanName;
    // Frames of the program:
    int StartFrameIndex = 0;
    int EndFrameIndex = 0;
    // Milliseconds since 1970:
    int64_t StartTimeUtc = 0;
    std::optional<int64_t> EndTimeUtc;
    int SampleCount = 0;
    ProfileLifecycleState State = ProfileLifecycleState::Starting;

    /// The session's length; until now while it runs.
    double DurationSeconds() const;
};

/// One sampled frame; they count from 1 in each session.
struct ProfileSampleContext {
    int FrameIndex;
    double RealtimeSeconds;
    float DeltaTime;
};

/// Misuse of a runner, in a state that doesn't allow it.
struct ProfileSessionStateException : std::logic_error {
    using std::logic_error::logic_error;
};
struct ProfileServiceMissingException : std::runtime_error {
    explicit ProfileServiceMissingException(const std::string& pTypeName)
        : std::runtime_error("Required profiling service '" + pTypeName + "' is not registered.") {}
};

/// What a module is given for a session.
struct ProfileContext {
    const ProfileFrameworkSettings& Settings;
    const ProfilePlan& Plan;
    const ProfileSession& Session;
    ProfileDataStore& DataStore;
    ProfileErrorStore& ErrorStore;
    const ProfileServiceProvider& Services;

    /// Throws ProfileServiceMissingException.
    template <class T>
    T& GetRequiredService() const {
        T* service = Services.TryGetService<T>();
        return service ? *service : throw ProfileServiceMissingException(ProfileType::Of<T>().FullName);
    }
};

/// What a session has measured, for those who judge and write it.
struct ProfileDataSet {
    const ProfileSession& Session;
    const ProfileDataStore& DataStore;
    const ProfileFrameworkSettings& Settings;
};

/// One for all exporters of a pass.
struct ProfileExportContext {
    const ProfileDataSet& DataSet;
    std::string ExportRootPath;
    std::string OutputPath;  ///< what the last exporter wrote
};

/// Measures something. Its calls come in this order, OnSample once for each sampled frame. One that throws is left out
/// for the rest of the session.
class IProfileModule {
public:
    virtual ~IProfileModule() = default;
    virtual std::string ModuleId() const = 0;
    virtual bool IsEnabled() const = 0;
    virtual void Initialize(const ProfileContext& pContext) = 0;
    virtual void OnSessionStart(const ProfileSession& pSession) = 0;
    virtual void OnSample(const ProfileSampleContext& pContext) = 0;
    virtual void OnSessionStop(const ProfileSession& pSession) = 0;
    /// Lets go of what it holds; the last call, after an error, too.
    virtual void Dispose() = 0;
};

enum class ProfileModuleState { Pending, Initialized, Running, Stopped, Faulted, Disposed };

/// A module that knows where it stands. Who overrides a call calls the base's first.
class ProfileModuleBase : public IProfileModule {
public:
    ProfileModuleState State() const { return mState; }
    /// The runner calls it after an error.
    void MarkFaulted() { mState = mState == ProfileModuleState::Disposed ? mState : ProfileModuleState::Faulted; }

    bool IsEnabled() const override { return true; }
    void Initialize(const ProfileContext& pContext) override {
        mContext = &pContext;
        mState = ProfileModuleState::Initialized;
    }
    void OnSessionStart(const ProfileSession&) override { mState = ProfileModuleState::Running; }
    void OnSample(const ProfileSampleContext&) override {}
    void OnSessionStop(const ProfileSession&) override { mState = ProfileModuleState::Stopped; }
    void Dispose() override {
        mContext = nullptr;
        mState = ProfileModuleState::Disposed;
    }

protected:
    /// The session's data and services, from Initialize to Dispose.
    const ProfileContext& Context() const { return *mContext; }

private:
    ProfileModuleState mState = ProfileModuleState::Pending;
    const ProfileContext* mContext = nullptr;
};

/// Judges a session that has stopped.
class IProfileAnalyzer {
public:
    virtual ~IProfileAnalyzer() = default;
    virtual std::string AnalyzerId() const = 0;
    virtual bool CanAnalyze(const ProfileDataSet& pDataSet) const = 0;
    virtual ProfileAnalysisResult Analyze(const ProfileDataSet& pDataSet) const = 0;
};

class IProfileExporter {
public:
    virtual ~IProfileExporter() = default;
    virtual std::string ExporterId() const = 0;
    virtual void Export(ProfileExportContext& pContext) const = 0;
};

}  // namespace GamePerformanceProfiling
