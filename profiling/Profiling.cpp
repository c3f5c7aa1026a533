/*
 * Enters the profiling types in the type registry and the profiling behaviours in the engine's
 * component registry, all in one function. It has to run before anything looks these types up by
 * name, such as a plan or a template being loaded.
 */
#include "profiling/Profiling.h"

#include "profiling/analysis/SeriesAnalyzers.h"
#include "profiling/export/ProfileExporters.h"
#include "profiling/export/ProfileRemoteUploader.h"
#include "profiling/extensions/quarn/QuarnProfileModule.h"
#include "profiling/extensions/quarn/QuarnSamplingRunner.h"
#include "profiling/modules/BuiltInModules.h"
#include "profiling/modules/MarkerModule.h"
#include "profiling/samples/ProfileSamplers.h"

namespace GamePerformanceProfiling {

void RegisterProfiling() {
    using namespace Analysis;
    using namespace BuiltIn;
    using namespace Export;
    using namespace Extensions::Marker;
    // The calls are grouped by kind: general settings, modules, analyzers, exporters, marker
    // providers, and the Quarn extension, which is written with its full namespace because no
    // using directive covers it.
    ProfileType::Register<ProfileFrameworkSettings, ProfilePlan, ProfilePluginAsset, ProfilePluginCatalog,
                          ProfileServiceAsset, ProfileRemoteUploadConfig>();
    ProfileType::Register<Audio::AudioModuleConfig, Environment::EnvironmentModuleConfig, Frame::FrameModuleConfig,
                          Memory::MemoryModuleConfig, Physics::PhysicsModuleConfig, Rendering::RenderingModuleConfig,
                          MarkerModuleConfig>();
    ProfileType::Register<CompareAnalyzerConfig, GrowthAnalyzerConfig, ObjectPoolLeakAnalyzerConfig,
                          PercentileAnalyzerConfig, RegressionAnalyzerConfig, SessionRegressionAnalyzerConfig,
                          ThresholdAnalyzerConfig>();
    ProfileType::Register<CsvExporterConfig, JsonExporterConfig, MarkdownExporterConfig, InfluxExporterConfig,
                          SqlExporterConfig, IncrementalExporterConfig, AutoUploadExporterConfig>();
    // The provider interface is registered along with its two implementations.
    ProfileType::Register<IMarkerProfileProvider, DefaultMarkerProfileProvider, GameMarkerProfileProvider>();
    ProfileType::Register<Extensions::Quarn::QuarnModuleConfig, Extensions::Quarn::QuarnSamplingConfig>();

    // Components are entered under a fixed string. Templates refer to that string, so renaming a
    // class here is harmless to them, but changing the string would break the link.
    Engine::RegisterComponent<ProfileUploads>("ProfileUploads");
    Engine::RegisterComponent<Samples::ProfileSamplerBehaviour>("ProfileSamplerBehaviour");
    Engine::RegisterComponent<Samples::ProfileSceneSampler>("ProfileSceneSampler");
    Engine::RegisterComponent<Samples::ProfileABRunner>("ProfileABRunner");
    Engine::RegisterComponent<Extensions::Quarn::ProjectAdapter::QuarnSamplingRunner>("QuarnSamplingRunner");
}

}  // namespace GamePerformanceProfiling
