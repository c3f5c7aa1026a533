#pragma once

#include "profiling/core/ProfileType.h"

#include <vector>

namespace GamePerformanceProfiling {

class IProfileAnalyzer;
class IProfileExporter;
class IProfileModule;
struct ProfilePluginAsset;
struct ProfilePluginCatalog;
struct ProfileServiceAsset;

/// The version of this library.
namespace ProfileFrameworkInfo {
constexpr const char* Version = "1.0.0";
constexpr const char* CatalogVersion = "1";
}  // namespace ProfileFrameworkInfo

/// The switches and limits of the whole library.
struct ProfileFrameworkSettings : ProfileObject {
    std::string frameworkVersion = ProfileFrameworkInfo::Version;
    std::string exportRootPath = "Profiling/Exports";
    int defaultSampleInterval = 1;        ///< frames
    bool isolateModuleExceptions = true;  ///< a module's errors stay inside the runner
    bool autoExportOnStop = true;
    int maxSamplesPerModule = 4096;
    int maxNumericSamplesPerSeries = 4096;
    int maxExportFilesPerType = 20;  ///< 0: all are kept

    int DefaultSampleInterval() const { return std::max(1, defaultSampleInterval); }
    int MaxSamplesPerModule() const { return std::max(1, maxSamplesPerModule); }
    int MaxNumericSamplesPerSeries() const { return std::max(1, maxNumericSamplesPerSeries); }
    int MaxExportFilesPerType() const { return std::max(0, maxExportFilesPerType); }
    /// The folder of all export files, below that of saved games unless it is absolute.
    std::string ResolveExportRoot() const;

    OVERRIDE_FIELDS(frameworkVersion, exportRootPath, defaultSampleInterval, isolateModuleExceptions, autoExportOnStop,
                    maxSamplesPerModule, maxNumericSamplesPerSeries, maxExportFilesPerType)
};

// The settings of a module, an analyzer or an exporter make what they set up, anew for each session.

struct ProfileModuleConfig : ProfileObject {
    using ProfileBase = ProfileModuleConfig;
    virtual std::string ModuleId() const = 0;
    virtual std::string DisplayName() const { return ModuleId(); }
    virtual int DefaultSampleInterval() const { return 1; }
    virtual std::unique_ptr<IProfileModule> CreateModule() const = 0;
};
struct ProfileAnalyzerConfig : ProfileObject {
    using ProfileBase = ProfileAnalyzerConfig;
    virtual std::string AnalyzerId() const = 0;
    virtual std::unique_ptr<IProfileAnalyzer> CreateAnalyzer() const = 0;
};
struct ProfileExporterConfig : ProfileObject {
    using ProfileBase = ProfileExporterConfig;
    virtual std::string ExporterId() const = 0;
    virtual std::unique_ptr<IProfileExporter> CreateExporter() const = 0;
};

template <class Config>
using ProfileConfigs = std::vector<std::shared_ptr<Config>>;

/// Whether, and with which settings, a plugin takes part.
struct ProfilePluginSelection {
    std::string pluginId;
    bool enabled = false;
    ProfileConfigs<ProfileModuleConfig> moduleConfigs;
    ProfileConfigs<ProfileAnalyzerConfig> analyzerConfigs;
    ProfileConfigs<ProfileExporterConfig> exporterConfigs;
    FIELDS(pluginId, enabled, moduleConfigs, analyzerConfigs, exporterConfigs)

    /// The first of exactly this type.
    std::shared_ptr<ProfileModuleConfig> GetModuleConfig(const ProfileType& pType) const;
};

struct ProfileServiceSelection {
    std::string serviceId;
    bool enabled = false;
    std::shared_ptr<ProfileServiceAsset> serviceAsset;
    void Describe(Engine::Fields& pFields);
};

/// What one session measures, judges and writes. Ids are compared exactly; of equal ones the first counts.
struct ProfilePlan : ProfileObject {
    std::string planName = "Default";
    std::shared_ptr<ProfilePluginCatalog> catalog;  ///< where its plugins are looked up
    std::vector<ProfilePluginSelection> plugins;
    ProfileConfigs<ProfileAnalyzerConfig> analyzerConfigs;  ///< these and the next for the whole plan
    ProfileConfigs<ProfileExporterConfig> exporterConfigs;
    std::vector<ProfileServiceSelection> services;
    void Describe(Engine::Fields& pFields) override;

    /// A blank name changes nothing.
    void SetPlanName(const std::string& pName);

    // Null where there is none.
    const ProfilePluginSelection* TryGetSelection(std::string_view pPluginId) const;
    const ProfileServiceSelection* TryGetServiceSelection(std::string_view pServiceId) const;
    // New ones are not enabled.
    ProfilePluginSelection& GetOrCreateSelection(const std::string& pPluginId);
    ProfileServiceSelection& GetOrCreateServiceSelection(const std::string& pServiceId);

    bool IsPluginEnabled(std::string_view pPluginId) const;
    bool IsServiceEnabled(std::string_view pServiceId) const;
    void SetPluginEnabled(const std::string& pPluginId, bool pEnabled) {
        GetOrCreateSelection(pPluginId).enabled = pEnabled;
    }
    void SetServiceEnabled(const std::string& pServiceId, bool pEnabled) {
        GetOrCreateServiceSelection(pServiceId).enabled = pEnabled;
    }
    /// Removes the selection; of equal ids the last.
    void RemovePlugin(std::string_view pPluginId);

    // Each is listed once.
    void AddAnalyzerConfig(std::shared_ptr<ProfileAnalyzerConfig> pConfig);
    void AddExporterConfig(std::shared_ptr<ProfileExporterConfig> pConfig);

    /// Null without a catalog, too.
    std::shared_ptr<ProfilePluginAsset> GetPluginAsset(std::string_view pPluginId) const;
};

}  // namespace GamePerformanceProfiling
