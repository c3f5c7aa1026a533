/*
 * Drives profiling sessions from a plan: StartSession builds modules, analyzers and exporters into
 * mRegistry, Sample calls the modules, and StopSession ends them, runs the analyzers and may
 * export. mState decides which of these calls is allowed, and RequireState checks it. Module calls
 * during a session go through ForEachModule, which drops a module after its first exception, while
 * analysis, export and disposal go through Guard, which notes an exception and goes on. Both
 * report through Note, to mErrorStore and the log. Modules stay in the registry after a stop,
 * until the next start or Dispose.
 */
#include "profiling/core/ProfileRunner.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/Random.h"
#include "engine/core/Strings.h"
#include "framework/util/Format.h"

#include <algorithm>

namespace GamePerformanceProfiling {
namespace {

using Engine::Clock;
using ZelFramework::Format;

// A runner enters at the end of StartSession and leaves at the end of StopSession or in Dispose.
// The pointers own nothing, so a runner has to be erased before it is destroyed.
std::vector<ProfileRunner*> sActive;

// The engine's own frame number, unlike mFrameIndex, which counts the samples of a session from 1.
int EngineFrame() {
    return static_cast<int>(Clock::Frame());
}

std::string RandomId() {
    std::string id;
    std::generate_n(std::back_inserter(id), 32, [] { return "0123456789abcdef"[Engine::Random::Next() % 16]; });
    return id;
}

bool IsBlank(std::string_view pText) {
    return Engine::Trimmed(pText).empty();
}

void Tell(const ProfileAnalysisResult& pResult) {
    std::string text = "[Profiling] " + pResult.summary;
    for (const ProfileMetricRecord& metric : pResult.metrics) {
        text += Format("\n  {0}: {1:0.##} {2}", metric.name, metric.value, metric.unit);
    }
    // The number of the level is passed on as it is, so the values of the two enums have to keep
    // matching.
    Engine::Log::Write(static_cast<Engine::LogLevel>(pResult.level), text);
}

}  // namespace

double ProfileSession::DurationSeconds() const {
    // Until the session has an end time, this measures up to now. The cast comes before the
    // division to keep the fraction: from 1000 to 2500 ms gives 1.5, not 1.
    return static_cast<double>(EndTimeUtc.value_or(Clock::UtcMilliseconds()) - StartTimeUtc) / 1000;
}

bool ProfileRegistry::AddModule(std::unique_ptr<IProfileModule> pModule) {
    // Read before the move, since pModule may be empty afterwards.
    const std::string id = pModule->ModuleId();
    return !IsBlank(id) && Modules.TryAdd(id, std::move(pModule));
}

void ProfileRegistry::Clear() {
    *this = {};
}

ProfileRunner::ProfileRunner(std::shared_ptr<const ProfileFrameworkSettings> pSettings,
                             std::shared_ptr<const ProfilePlan> pPlan, ProfileServiceProvider pServices,
                             std::vector<std::shared_ptr<IProfilePlugin>> pPlugins)
    : mSettings(std::move(pSettings)),
      mPlan(std::move(pPlan)),
      mServices(std::move(pServices)),
      mPlugins(std::move(pPlugins)),
      mDataStore(std::make_shared<ProfileDataStore>(mSettings->MaxSamplesPerModule(),
                                                    mSettings->MaxNumericSamplesPerSeries())) {}

std::vector<ProfileRunner*> ProfileRunner::ActiveRunners() {
    return sActive;
}

ProfileRunner* ProfileRunner::TryGetRunningRunner() {
    const auto running = std::ranges::find(sActive, ProfileLifecycleState::Running, &ProfileRunner::State);
    return running == sActive.end() ? nullptr : *running;
}

void ProfileRunner::RequireState(bool pGood, const std::string& pMessage) const {
    // Tested first because Dispose leaves mState at Stopped, from which StartSession would
    // otherwise be allowed.
    if (mDisposed) {
        throw std::logic_error("ProfileRunner has been disposed.");
    }
    if (!pGood) {
        throw ProfileSessionStateException(pMessage);
    }
}

// Needs a session, as the state is written to both the session and the runner.
void ProfileRunner::SetState(ProfileLifecycleState pState) {
    mState = mSession->State = pState;
}

// The id may also be that of a plugin, an analyzer or an exporter; the store keeps it as the
// moduleId all the same.
void ProfileRunner::Note(std::string_view pId, std::string_view pPhase, const std::exception& pError) {
    mErrorStore.Record(pId, mFrameIndex, pPhase, pError);
    Engine::Log::Warning(Format("[Profiling] {0}, {1}: {2}", pId, pPhase, pError.what()));
}

/// Notes what the call throws under this id, and goes on.
template <class Call>
void ProfileRunner::Guard(std::string_view pId, std::string_view pPhase, Call pCall) {
    try {
        pCall();
    } catch (const std::exception& error) {
        Note(pId, pPhase, error);
    }
}

/// Calls each that is enabled and has not thrown before.
template <class Call>
void ProfileRunner::ForEachModule(std::string_view pPhase, Call pCall) {
    for (const auto& [id, module] : mRegistry.Modules) {
        if (!module->IsEnabled() || mFaulted.contains(module.get())) {
            continue;
        }
        try {
            pCall(*module);
        } catch (const std::exception& error) {
            // Remembered by address, so that each later phase of the session skips the module,
            // even OnSessionStop.
            mFaulted.insert(module.get());
            Note(id, pPhase, error);
            if (auto* base = dynamic_cast<ProfileModuleBase*>(module.get())) {
                base->MarkFaulted();
            }
            if (!mSettings->isolateModuleExceptions) {
                // The exception has been noted by now. Passing it on ends the loop, so the modules
                // after this one are not called.
                throw;
            }
        }
    }
}

void ProfileRunner::StartSession(const std::string& pSessionId) {
    RequireState(mState == ProfileLifecycleState::Idle || mState == ProfileLifecycleState::Stopped,
                 Format("Cannot start a session while state is '{0}'.", Engine::NameOf(mState)));
    mErrorStore.Clear();
    // Comes after the error store is cleared, so what an old module throws in Dispose shows up
    // among the new session's errors.
    DisposeModules();
    mDataStore->Clear();
    mAnalysisResults.clear();
    mFrameIndex = 0;
    // This can throw, for example when the plan enables the same plugin asset twice. The state has
    // not changed yet, so StartSession may be called again, but the data of the previous session
    // are gone.
    const ProfilePluginRegistration plugins = BuildRegistrationFromPlan();

    mSession = std::make_shared<ProfileSession>();
    mSession->SessionId = IsBlank(pSessionId) ? RandomId() : pSessionId;
    mSession->PlanName = IsBlank(mPlan->planName) ? "Default" : mPlan->planName;
    mSession->StartFrameIndex = EngineFrame();
    mSession->StartTimeUtc = Clock::UtcMilliseconds();
    mContext.emplace(ProfileContext{*mSettings, *mPlan, *mSession, *mDataStore, mErrorStore, mServices});
    SetState(ProfileLifecycleState::Starting);

    for (const ProfilePluginSelection& selection : mPlan->plugins) {
        if (selection.enabled) {
            RegisterPluginSelection(selection, plugins);
        }
    }
    for (const auto& config : mPlan->analyzerConfigs) {
        CreateAnalyzer(*config);
    }
    for (const auto& config : mPlan->exporterConfigs) {
        CreateExporter(*config);
    }
    // Two passes, so that all Initialize calls are over before the first OnSessionStart. A module
    // that threw in the first pass is left out of the second.
    ForEachModule("Initialize", [&](IProfileModule& pModule) { pModule.Initialize(*mContext); });
    ForEachModule("OnSessionStart", [&](IProfileModule& pModule) { pModule.OnSessionStart(*mSession); });
    sActive.push_back(this);
    SetState(ProfileLifecycleState::Running);
}

ProfilePluginRegistration ProfileRunner::BuildRegistrationFromPlan() const {
    ProfilePluginRegistration registration;
    for (const ProfilePluginSelection& selection : mPlan->plugins) {
        // Without an asset, mPlugins may still bring the plugin; if it doesn't,
        // RegisterPluginSelection notes the id later.
        const auto asset = selection.enabled ? mPlan->GetPluginAsset(selection.pluginId) : nullptr;
        if (asset) {
            registration.RegisterPlugin(asset);
        }
    }
    // These fill only ids that are still free, and they take effect only where the plan has an
    // enabled selection with their id.
    for (const auto& plugin : mPlugins) {
        if (!registration.ContainsPlugin(plugin->Descriptor().pluginId)) {
            registration.RegisterPlugin(plugin);
        }
    }
    return registration;
}

void ProfileRunner::RegisterPluginSelection(const ProfilePluginSelection& pSelection,
                                            const ProfilePluginRegistration& pPlugins) {
    const std::string& id = pSelection.pluginId;
    const ProfileRegisteredPlugin* plugin = pPlugins.TryGetPlugin(id);
    if (!plugin) {
        Note(id, "ResolvePlugin",
             std::logic_error(Format("Plan references plugin '{0}' but no matching plugin asset is assigned.", id)));
        return;
    }
    // Listed before the services are checked, so a plugin that lacks one stays in Plugins although
    // none of its settings are used.
    mRegistry.Plugins.push_back(id);
    for (const std::string& service : plugin->Plugin->Descriptor().requiredServiceTypes) {
        if (!mServices.ContainsServiceTypeName(service)) {
            Note(id, "RequiredService", ProfileServiceMissingException(service));
            return;
        }
    }
    // Only settings of exactly the types that the plugin brings are used.
    const auto use = [&](const auto& pConfigs, std::string_view pKind, const std::string& pPhase, auto pCreate) {
        // Each config is judged by itself: of three with one foreign type, two are passed to
        // pCreate and one is noted.
        for (const auto& config : pConfigs) {
            if (std::ranges::find(plugin->ConfigTypes, ProfileType::Of(*config)) != plugin->ConfigTypes.end()) {
                (this->*pCreate)(*config);
            } else {
                Note(id, pPhase,
                     std::logic_error(Format("Plugin '{0}' does not register {1} config type '{2}'.", id, pKind,
                                             ProfileType::NameOf(typeid(*config)))));
            }
        }
    };
    use(pSelection.moduleConfigs, "module", "ModuleConfigMismatch", &ProfileRunner::AddModule);
    use(pSelection.analyzerConfigs, "analyzer", "AnalyzerConfigMismatch", &ProfileRunner::CreateAnalyzer);
    use(pSelection.exporterConfigs, "exporter", "ExporterConfigMismatch", &ProfileRunner::CreateExporter);
}

void ProfileRunner::AddModule(const ProfileModuleConfig& pConfig) {
    std::unique_ptr<IProfileModule> module = pConfig.CreateModule();
    // Kept for the note, as the module has been given away by then. A module that is turned down
    // has not been initialized yet.
    const std::string id = module->ModuleId();
    if (!mRegistry.AddModule(std::move(module))) {
        Note(id, "DuplicateModule", std::logic_error(Format("Duplicate module id '{0}'.", id)));
    }
}

void ProfileRunner::CreateAnalyzer(const ProfileAnalyzerConfig& pConfig) {
    // The push_back runs only once CreateAnalyzer has returned, so a failed one leaves no entry.
    Guard(pConfig.AnalyzerId(), "AnalyzerCreate", [&] { mRegistry.Analyzers.push_back(pConfig.CreateAnalyzer()); });
}

void ProfileRunner::CreateExporter(const ProfileExporterConfig& pConfig) {
    Guard(pConfig.ExporterId(), "ExporterCreate", [&] { mRegistry.Exporters.push_back(pConfig.CreateExporter()); });
}

void ProfileRunner::Sample() {
    RequireState(mState == ProfileLifecycleState::Running, "Sample() requires a running session.");
    // Raised before the modules are called, so the first sample is 1 and errors from OnSample
    // carry the number of their sample. Errors from Initialize and OnSessionStart carry 0.
    ++mFrameIndex;
    ++mSession->SampleCount;
    const ProfileSampleContext context = {mFrameIndex, Clock::RealTime(), Clock::DeltaTime()};
    ForEachModule("OnSample", [&](IProfileModule& pModule) { pModule.OnSample(context); });
}

void ProfileRunner::StopSession() {
    RequireState(mState == ProfileLifecycleState::Running, "StopSession() requires a running session.");
    // From here on, a module that calls Sample or StopSession is refused.
    mState = ProfileLifecycleState::Stopping;
    mSession->EndFrameIndex = EngineFrame();
    ForEachModule("OnSessionStop", [&](IProfileModule& pModule) { pModule.OnSessionStop(*mSession); });
    // Set before the analyzers run, so DurationSeconds no longer grows while they work.
    mSession->EndTimeUtc = Clock::UtcMilliseconds();
    SetState(ProfileLifecycleState::Stopped);
    RunAnalyzers();
    if (mSettings->autoExportOnStop) {
        Export();
    }
    std::erase(sActive, this);
}

void ProfileRunner::RunAnalyzers() {
    const ProfileDataSet data = {*mSession, *mDataStore, *mSettings};
    for (const auto& analyzer : mRegistry.Analyzers) {
        Guard(analyzer->AnalyzerId(), "Analyze", [&] {
            if (analyzer->CanAnalyze(data)) {
                Tell(mAnalysisResults.emplace_back(analyzer->Analyze(data)));
            }
        });
    }
}

void ProfileRunner::Export() {
    RequireState(mSession != nullptr, "Export() requires a session. Start a session first.");
    const ProfileDataSet data = {*mSession, *mDataStore, *mSettings};
    ProfileExportContext context = {data, mSettings->ResolveExportRoot(), {}};
    for (const auto& exporter : mRegistry.Exporters) {
        Guard(exporter->ExporterId(), "Export", [&] { exporter->Export(context); });
    }
}

void ProfileRunner::DisposeModules() {
    // Guarded one by one, so a module that throws doesn't keep the others from being disposed.
    for (const auto& [id, module] : mRegistry.Modules) {
        Guard(id, "Dispose", [&] { module->Dispose(); });
    }
    mRegistry.Clear();
    // Addresses can be used again, so an entry left here could silence a new module.
    mFaulted.clear();
}

void ProfileRunner::Dispose() {
    if (mDisposed) {
        return;
    }
    if (mState == ProfileLifecycleState::Running) {
        try {
            StopSession();
        } catch (const std::exception&) {  // it is in the error store
        }
    }
    DisposeModules();
    // Needed when StopSession threw before its own erase; otherwise there is nothing left to
    // remove.
    std::erase(sActive, this);
    mContext.reset();
    // The data store, the errors and the analysis results are kept and can still be read.
    mSession.reset();
    mState = ProfileLifecycleState::Stopped;
    mDisposed = true;
}

}  // namespace GamePerformanceProfiling
