#include "profiling/extensions/quarn/QuarnSamplingRunner.h"

#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "profiling/extensions/quarn/QuarnProfileModule.h"
#include "profiling/extensions/quarn/SceneHierarchyQuarnProfileProvider.h"

namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter {

void QuarnSamplingRunner::OnWake() {
    if (waitEnterQuarnAutoStart > 0) {
        StartRoutine(WaitForQuarnEnter());
    }
}

void QuarnSamplingRunner::OnUpdate() {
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
    if (IsRunning() || !settings || !plan || !samplingConfig) {
        Engine::Log::Error("[Profiling] QuarnSamplingRunner requires settings, plan and config.",
                           Owner().InstanceId());
        return;
    }
    mCoordinator = std::make_unique<QuarnSamplingCoordinator>(settings, plan, samplingConfig,
                                                              std::make_shared<LuaQuarnSwitchProvider>(),
                                                              std::make_shared<SceneHierarchyQuarnProfileProvider>());
    StartRoutine(RunCoordinator());
}

void QuarnSamplingRunner::StopSampling() {
    if (mCoordinator) {
        mCoordinator->Cancel();
    }
}

Engine::Task<> QuarnSamplingRunner::RunCoordinator() {
    Engine::Log::Info("[QuarnSampling] QuarnSamplingRunner started.");
    co_await mCoordinator->Run();
    QuarnRenderSampleExporter::Export(mCoordinator->Report(), settings->ResolveExportRoot());
    co_await Engine::Seconds(2);
    Engine::Log::Info("[QuarnSampling] QuarnSamplingRunner completed.");
    Completed(mCoordinator->Report());
}

}  // namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter
