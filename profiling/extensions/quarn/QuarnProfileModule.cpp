/*
 * Samples the land that is shown, for the profiler. Measure takes the provider's sample, fills in
 * renderer counts and the engine's figures for the last frame, sends the numbers out as value
 * series and then stores the whole sample. Counting renderers is slow, so mRenderers keeps the
 * last counts between probes, and CaptureSnapshot refreshes that same copy. Initialize has to come
 * first, because it fetches the provider that both of them use. The exporter stands apart from the
 * module and turns an audit's finished report into files.
 */
#include "profiling/extensions/quarn/QuarnProfileModule.h"

#include "engine/render/Display.h"
#include "framework/util/Format.h"
#include "profiling/export/ProfileExportFiles.h"

namespace GamePerformanceProfiling::Extensions::Quarn {

void QuarnProfileModule::Initialize(const ProfileContext& pContext) {
    ProfileModuleBase::Initialize(pContext);
    // Borrowed, not owned: the services behind the context must outlive this module.
    mProvider = &pContext.GetRequiredService<IQuarnProfileProvider>();
}

QuarnProfileSnapshot QuarnProfileModule::CaptureSnapshot() {
    const QuarnProfileSnapshot snapshot = mProvider->CaptureSnapshot();
    // The snapshot's counts are fresh, so later samples can reuse them. The time of the next probe
    // stays as it was.
    mRenderers = snapshot.renderers;
    return snapshot;
}

void QuarnProfileModule::Measure(const ProfileSampleContext& pContext) {
    QuarnProfileSample sample = mProvider->CaptureSample();
    // Starts at -1, so the first sample probes. With an interval of 2, a probe at 10.0 sets the
    // next to 12.0: a sample at 11.5 reuses the counts, one at 12.1 probes again.
    if (pContext.RealtimeSeconds >= mNextRenderProbeTime) {
        mRenderers = mProvider->CaptureRendererCounts();
        mNextRenderProbeTime = pContext.RealtimeSeconds + mConfig.RenderProbeIntervalSeconds();
    }
    sample.renderers = mRenderers;
    const Engine::Display::Statistics& frame = Engine::Display::LastFrame();
    sample.drawCalls = frame.DrawCalls;
    sample.setPassCalls = frame.MaterialChanges;
    sample.triangles = frame.Triangles;
    sample.vertices = frame.Vertices;
    // Must come before Store, which is handed the sample by move and may leave its layers empty.
    AddNumericValues(pContext, sample);
    Store(pContext, std::move(sample));
}

void QuarnProfileModule::AddNumericValues(const ProfileSampleContext& pContext, const QuarnProfileSample& pSample) {
    // All values are ints so that one loop can send them; the warning flag becomes 0 or 1.
    const std::pair<const char*, int> values[] = {
        {"landId", pSample.landId},
        {"layerCount", pSample.layerCount},
        {"objectCount", pSample.objectCount},
        {"buildingCount", pSample.buildingCount},
        {"visitorCount", pSample.characters.visitorCount},
        {"obstacleCount", pSample.obstacleCount},
        {"terrainCount", pSample.terrainCount},
        {"rendererCount", pSample.renderers.activeRendererCount},
        {"skinnedRendererCount", pSample.renderers.skinnedRendererCount},
        {"particleRendererCount", pSample.renderers.particleRendererCount},
        {"hiddenRendererCount", pSample.hiddenRenderers.total},
        {"hiddenBuildingRendererCount", pSample.hiddenRenderers.building},
        {"hiddenVisitorRendererCount", pSample.hiddenRenderers.visitor},
        {"hiddenRendererWarning", pSample.hiddenRenderers.warning},
        {"drawCalls", pSample.drawCalls},
        {"setPassCalls", pSample.setPassCalls},
        {"triangles", pSample.triangles},
        {"vertices", pSample.vertices},
    };
    for (const auto& [series, value] : values) {
        AddValue(pContext, series, value);
    }
    for (const QuarnLayerSample& layer : pSample.layers) {
        // A layer "trees" with 12 objects gives the series "layer:trees:objectCount" the value 12.
        const std::string series = "layer:" + layer.layerName;
        AddValue(pContext, series + ":objectCount", layer.objectCount);
        AddValue(pContext, series + ":rendererCount", layer.activeRendererCount);
        AddValue(pContext, series + ":materialSlots", layer.materialSlotCount);
        AddValue(pContext, series + ":hiddenRenderers", layer.hiddenRendererCount);
    }
}

void QuarnProfileModule::OnSessionStop(const ProfileSession& pSession) {
    ProfileModuleBase::OnSessionStop(pSession);
    // Taken at the stop, so the stored snapshot shows the land as the session left it.
    Context().DataStore.SetSnapshot(ModuleId(), CaptureSnapshot());
}

void QuarnRenderSampleExporter::Export(const QuarnSamplingRunReport& pReport, const std::string& pExportRoot) {
    using ZelFramework::Format;
    for (const QuarnSamplingSessionReport& session : pReport.sessions) {
        // A land without render samples gets no files.
        if (session.renderSamples.empty()) {
            continue;
        }
        std::string csv = "landId,targetName,targetPath,drawCalls,setPassCalls,triangles,vertices,frameTimeMs,valid\n";
        std::string json;
        for (const QuarnRenderSample& sample : session.renderSamples) {
            // At most three decimals: 16.66667 becomes 16.667, and 16.5 stays 16.5.
            const std::string time = Format("{0:0.###}", sample.frameTimeMs);
            // The order of these values must match the header line above.
            csv += Format("{0},{1},{2},{3},{4},{5},{6},{7},{8}\n", session.landId, Export::CsvCell(sample.targetName),
                          Export::CsvCell(sample.targetPath), sample.drawCalls, sample.setPassCalls, sample.triangles,
                          sample.vertices, time, sample.valid ? 1 : 0);
            // Empty text marks the first record, which opens the array; later ones put a comma
            // before themselves. Since lands without samples are skipped, the bracket closed below
            // has been opened.
            json += json.empty() ? "[\n" : ",\n";
            json +=
                Format(R"(  {"landId":{0},"targetName":{1},"targetPath":{2},"drawCalls":{3},"setPassCalls":{4},)"
                       R"("triangles":{5},"vertices":{6},"frameTimeMs":{7},"valid":{8}})",
                       session.landId, Export::JsonString(sample.targetName), Export::JsonString(sample.targetPath),
                       sample.drawCalls, sample.setPassCalls, sample.triangles, sample.vertices, time, sample.valid);
        }
        const std::string name = Format("profile_render_quarn-audit-{0}", session.landId);
        Export::WriteExport(pExportRoot, name + ".csv", csv);
        Export::WriteExport(pExportRoot, name + ".json", json + "\n]\n");
    }
}

}  // namespace GamePerformanceProfiling::Extensions::Quarn
