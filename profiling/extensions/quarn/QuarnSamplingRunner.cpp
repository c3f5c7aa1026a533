/*
 * Starts, stops and reports land audits, on a key press, as a tool operation or by itself once the
 * scene root exists. Each start makes a new coordinator and a routine that runs it, exports its
 * report and then raises Completed. The member points to the latest coordinator, while the routine
 * holds its own, so a later start doesn't take the report away from a run that is still finishing.
 */
#include "profiling/extensions/quarn/QuarnSamplingRunner.h"

#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "profiling/extensions/quarn/QuarnProfileModule.h"
#include "profiling/extensions/quarn/SceneHierarchyQuarnProfileProvider.h"

namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter {

std::vector<ZelFramework::DeveloperTool::Operation> QuarnSamplingRunner::Operations() {
    return {{"StartSampling", [this](const std::string&) { StartSampling(); }},
            {"StopSampling", [this](const std::string&) { StopSampling(); }}};
}

void QuarnSamplingRunner::OnWake() {
    // Zero or less starts no wait at all. With 5, sampling begins five seconds after the root has
    // been found.
    if (waitEnterQuarnAutoStart > 0) {
        StartRoutine(WaitForQuarnEnter());
    }
}

void QuarnSamplingRunner::OnUpdate() {
    // The key is asked for on every update, so holding the check on startKey first keeps 0 from
    // being read as a key.
    if (startKey > 0 && Engine::Input::KeyDown(static_cast<Engine::Key>(startKey))) {
        StartSampling();
    }
}

Engine::Task<> QuarnSamplingRunner::WaitForQuarnEnter() {
    co_await Engine::Until([] { return Engine::Scene::Find(RootName) != nullptr; });
    co_await Engine::Seconds(waitEnterQuarnAutoStart);
    StartSampling();
}

void QuarnSamplingRunner::StartSampling() {
    // A start during a run is turned down here too, with the same message, and leaves the running
    // coordinator in place.
    if (IsRunning() || !settings || !plan || !samplingConfig) {
        Engine::Log::Error("[Profiling] QuarnSamplingRunner requires settings, plan and config.", Owner().InstanceId());
        return;
    }
    mCoordinator = std::make_shared<QuarnSamplingCoordinator>(settings, plan, samplingConfig,
                                                              std::make_shared<LuaQuarnSwitchProvider>(),
                                                              std::make_shared<SceneHierarchyQuarnProfileProvider>());
    StartRoutine(RunCoordinator(mCoordinator));
}

void QuarnSamplingRunner::StopSampling() {
    // Before the first start there is nothing to cancel. The routine isn't stopped: it goes on to
    // export and announce what the coordinator has reported until then.
    if (mCoordinator) {
        mCoordinator->Cancel();
    }
}

/// Another run may begin before the end of this one has been told.
Engine::Task<> QuarnSamplingRunner::RunCoordinator(std::shared_ptr<QuarnSamplingCoordinator> pCoordinator) {
    Engine::Log::Info("[QuarnSampling] QuarnSamplingRunner started.");
    co_await pCoordinator->Run();
    QuarnRenderSampleExporter::Export(pCoordinator->Report(), settings->ResolveExportRoot());
    co_await Engine::Seconds(2);
    Engine::Log::Info("[QuarnSampling] QuarnSamplingRunner completed.");
    Completed(pCoordinator->Report());
}

}  // namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter
