#pragma once

#include "profiling/extensions/quarn/QuarnProviders.h"
#include "profiling/modules/SamplingModule.h"

namespace GamePerformanceProfiling::Extensions::Quarn {

class QuarnProfileModule;
struct QuarnModuleConfig : SamplingModuleConfig<QuarnModuleConfig, QuarnProfileModule, 30> {
    static constexpr const char* ModuleIdConst = "quarn";
    float renderProbeIntervalSeconds = 2;  ///< counting renderers takes long
    float RenderProbeIntervalSeconds() const { return std::max(0.1f, renderProbeIntervalSeconds); }
    OVERRIDE_FIELDS_AND(SamplingModuleConfig, renderProbeIntervalSeconds)
};

/// Follows the land that is shown.
class QuarnProfileModule : public SamplingModule<QuarnProfileModule, QuarnModuleConfig> {
public:
    using SamplingModule::SamplingModule;
    void Initialize(const ProfileContext& pContext) override;
    QuarnProfileSnapshot CaptureSnapshot();
    void Measure(const ProfileSampleContext& pContext);
    void OnSessionStop(const ProfileSession& pSession) override;

private:
    void AddNumericValues(const ProfileSampleContext& pContext, const QuarnProfileSample& pSample);

    IQuarnProfileProvider* mProvider = nullptr;
    QuarnRendererCounts mRenderers;
    double mNextRenderProbeTime = -1;
};

namespace QuarnRenderSampleExporter {
/// Writes a CSV and a JSON file for each land that was measured part by part, in place of older ones.
void Export(const QuarnSamplingRunReport& pReport, const std::string& pExportRoot);
}  // namespace QuarnRenderSampleExporter

}  // namespace GamePerformanceProfiling::Extensions::Quarn
