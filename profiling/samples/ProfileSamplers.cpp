/*
 * Drives profiling sessions from scene components. The samplers build a runner from settings and a
 * plan, feed it one sample per update and close its session when they stop or are destroyed; the
 * scene sampler also holds a static slot that admits one instance. The A/B runner instead performs
 * two complete sessions in a coroutine, and turns one numeric series of each into a Markdown table
 * with a verdict.
 */
#include "profiling/samples/ProfileSamplers.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
#include "framework/util/Format.h"
#include "profiling/export/ProfileDataSerializer.h"
#include "profiling/export/ProfileExportFiles.h"

#include <cmath>

namespace GamePerformanceProfiling::Samples {
namespace {

using ZelFramework::Format;

std::string TimeStamp() {
    return Export::UtcText(Engine::Clock::UtcMilliseconds(), "%Y%m%d%H%M%S{0:000}");
}

std::unique_ptr<ProfileRunner> MakeRunner(std::shared_ptr<ProfileFrameworkSettings> pSettings,
                                          std::shared_ptr<ProfilePlan> pPlan) {
    ProfileServiceProvider services;
    // Has to read the plan before the next statement moves the pointer away.
    services.ActivateFromPlan(*pPlan);
    return std::make_unique<ProfileRunner>(std::move(pSettings), std::move(pPlan), std::move(services));
}

}  // namespace

// Does not check settings and plan, which MakeRunner dereferences; both callers do so first.
void ProfileSamplerBehaviour::Start(const char* pName) {
    mRunner = MakeRunner(settings, plan);
    mRunner->StartSession(pName + TimeStamp());
}

void ProfileSamplerBehaviour::OnStart() {
    // Without both, no runner is made, and OnUpdate then does nothing.
    if (!settings || !plan) {
        Engine::Log::Error("[Profiling] Assign ProfileFrameworkSettings and ProfilePlan before starting.",
                           Owner().InstanceId());
        return;
    }
    Start("gameplay-");
}

void ProfileSamplerBehaviour::OnUpdate() {
    if (mRunner) {
        mRunner->Sample();
    }
}

// May be called repeatedly: a session is stopped only while it runs, and after the reset a further
// call, such as the one from OnDestroy, finds no runner.
void ProfileSamplerBehaviour::StopSampling() {
    if (mRunner && mRunner->State() == ProfileLifecycleState::Running) {
        mRunner->StopSession();
    }
    mRunner.reset();
}

std::vector<ZelFramework::DeveloperTool::Operation> ProfileSamplerBehaviour::Operations() {
    // The session is not stopped here but in OnDestroy, when the object goes.
    return {{"StopSampling", [this](const std::string&) { Owner().Destroy(); }}};
}

void ProfileSceneSampler::OnWake() {
    // A second sampler gives up its own object and never gets a runner; the first keeps the slot
    // and its session.
    if (sInstance) {
        Owner().Destroy();
        return;
    }
    sInstance = this;
    Owner().KeepAcrossScenes();
    if (settings && plan) {
        Start("scene-");
    }
}

void ProfileSceneSampler::StopSampling() {
    // A rejected second sampler comes through here too when it is destroyed, and must not clear
    // the slot of the one that is running.
    if (sInstance == this) {
        sInstance = nullptr;
    }
    ProfileSamplerBehaviour::StopSampling();
}

void ProfileABRunner::OnStart() {
    if (!settings || !planA || !planB) {
        Engine::Log::Error("[Profiling] ProfileABRunner requires settings, Plan A and Plan B.", Owner().InstanceId());
        return;
    }
    StartRoutine(Compare());
}

std::vector<ZelFramework::DeveloperTool::Operation> ProfileABRunner::Operations() {
    return {{"Compare", [this](const std::string&) { OnStart(); }}};
}

/// All samples are taken within one frame.
ProfileABRunner::RunResult ProfileABRunner::Run(std::shared_ptr<ProfilePlan> pPlan,
                                                const std::string& pSessionId) const {
    const std::unique_ptr<ProfileRunner> runner = MakeRunner(settings, std::move(pPlan));
    runner->StartSession(pSessionId);
    for (int i = 0; i < sampleCount; ++i) {
        runner->Sample();
    }
    runner->StopSession();
    // The result shares ownership of session and data, which therefore outlive the runner that
    // ends with this function.
    return {runner->Session(), runner->DataStore()};
}

Engine::Task<> ProfileABRunner::Compare() {
    const RunResult a = Run(planA, "ab-a");
    // Puts the second run into a later frame than the first.
    co_await Engine::Frames(1);
    const RunResult b = Run(planB, "ab-b");
    co_await Engine::Frames(1);
    const std::string report =
        ProfileABComparison::BuildReport({*a.Session, *a.Store}, {*b.Session, *b.Store}, moduleId, seriesName, unit);
    const std::string name = "profile_ab_compare_" + TimeStamp() + ".md";
    const std::string text = std::string(Export::ByteOrderMark) + report;
    const std::string file = Export::WriteExport(settings->ResolveExportRoot(), name, text);
    Engine::Log::Info("[Profiling] A/B comparison report: " + file);
}

std::string ProfileABComparison::BuildReport(const Side& pA, const Side& pB, const std::string& pModuleId,
                                             const std::string& pSeriesName, const std::string& pUnit) {
    // Values this close to zero count as zero, both as a divisor and for the verdict.
    constexpr double Nothing = 0.0001;
    struct Stat {
        double average = 0, min = 0, max = 0;
    };
    const auto stat = [&](const ProfileDataStore& pStore) {
        const std::vector<ProfileNumericSample> samples = pStore.GetNumericSeries(pModuleId, pSeriesName);
        if (samples.empty()) {
            return Stat();
        }
        // Minimum and maximum start from the first value, as a start from 0 would give positive
        // series a minimum of 0. Values 10 and 20 give an average of 5 + 10 = 15, a minimum of 10
        // and a maximum of 20.
        Stat result = {0, samples.front().value, samples.front().value};
        for (const ProfileNumericSample& sample : samples) {
            result.average += sample.value / static_cast<double>(samples.size());
            result.min = std::min(result.min, sample.value);
            result.max = std::max(result.max, sample.value);
        }
        return result;
    };
    const Stat a = stat(pA.Store), b = stat(pB.Store);
    std::string report = Format(
        "# A/B Session Comparison\n\n- Plan A: {0}\n- Plan B: {1}\n- Series: {2}/{3}\n\n"
        "| Metric | A | B | Delta |\n|---|---|---|---|\n",
        pA.Session.PlanName, pB.Session.PlanName, pModuleId, pSeriesName);
    const auto row = [&](const char* pMetric, double pOfA, double pOfB) {
        // The change relative to A: from 10 to 12 is 20, from 10 to 8 is -20. If A is about 0
        // there is no base to divide by, and 0 is shown.
        const double delta = std::abs(pOfA) > Nothing ? (pOfB - pOfA) / pOfA * 100 : 0;
        const std::string text = Format("{0:0.##}", delta);
        // Judged by the rounded text as well, so that a delta of 0.001, shown as "0", gets no
        // plus. A negative number brings its own sign.
        const char* plus = delta > 0 && text != "0" ? "+" : "";
        report += Format("| {0} | {1:0.##} {3} | {2:0.##} {3} | {4}{5}% |\n", pMetric, pOfA, pOfB, pUnit, plus, text);
    };
    row("average", a.average, b.average);
    row("min", a.min, b.min);
    row("max", a.max, b.max);
    // The emptiness test has to come first, or two series without samples, both averaging 0, would
    // be called equal.
    const char* verdict = std::abs(a.average) <= Nothing && std::abs(b.average) <= Nothing ? "No data"
                          : a.average > b.average ? "B is lower (improvement if lower is better)"
                          : a.average < b.average ? "B is higher (regression if lower is better)"
                                                  : "Equal";
    return report + "\nVerdict: " + verdict + "\n";
}

}  // namespace GamePerformanceProfiling::Samples
