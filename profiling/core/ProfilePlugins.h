#pragma once

#include "framework/OrderedMap.h"
#include "profiling/core/ProfileSettings.h"

namespace GamePerformanceProfiling {

class ProfilePluginRegistration;

/// What a plugin says of itself. The library reads its id and the services that it requires, tools the rest.
struct ProfilePluginDescriptor {
    std::string pluginId;
    std::string displayName;
    std::string pluginVersion;
    int schemaVersion = 0;
    std::string category;
    std::string description;
    std::string minimumFrameworkVersion;
    std::string minimumEngineVersion;
    std::vector<std::string> providedModuleIds;
    std::vector<std::string> requiredPluginIds;
    std::vector<std::string> requiredServiceTypes;
    std::vector<std::string> optionalServiceTypes;
    std::vector<std::string> supportedPlatforms;
    bool supportsEditor = false;
    bool supportsDevelopmentBuild = false;
    bool runtimeSupported = false;
    std::vector<std::string> replacesPluginIds;
    FIELDS(pluginId, displayName, pluginVersion, schemaVersion, category, description, minimumFrameworkVersion,
           minimumEngineVersion, providedModuleIds, requiredPluginIds, requiredServiceTypes, optionalServiceTypes,
           supportedPlatforms, supportsEditor, supportsDevelopmentBuild, runtimeSupported, replacesPluginIds)
};

/// Brings settings of modules, analyzers and exporters that belong together: of a plan's selection, only settings
/// of the types that the plugin has registered are accepted.
struct IProfilePlugin {
    virtual ~IProfilePlugin() = default;
    virtual ProfilePluginDescriptor Descriptor() const = 0;
    virtual void Register(ProfilePluginRegistration& pRegistration) = 0;
};

using ProfileTypes = std::vector<const ProfileType*>;

/// A plugin that is data.
struct ProfilePluginAsset : ProfileObject, IProfilePlugin {
    ProfilePluginDescriptor descriptor = {.pluginVersion = "1.0.0",
                                          .schemaVersion = 1,
                                          .supportsEditor = true,
                                          .supportsDevelopmentBuild = true,
                                          .runtimeSupported = true};
    bool autoEnable = false;
    // The plugin registers the types of these settings.
    ProfileConfigs<ProfileModuleConfig> moduleConfigs;
    ProfileConfigs<ProfileAnalyzerConfig> analyzerConfigs;
    ProfileConfigs<ProfileExporterConfig> exporterConfigs;

    void Describe(Engine::Fields& pFields) override;
    ProfilePluginDescriptor Descriptor() const override { return descriptor; }
    void Register(ProfilePluginRegistration& pRegistration) override;
};

/// The list in which plans find their plugins. Ids are compared exactly; of equal ones the first counts.
struct ProfilePluginCatalog : ProfileObject {
    std::string frameworkVersion;
    std::string engineVersion;
    std::string catalogVersion;
    std::vector<std::shared_ptr<ProfilePluginAsset>> plugins;
    OVERRIDE_FIELDS(frameworkVersion, engineVersion, catalogVersion, plugins)

    /// Adds it in place of the one with its id, if there is one.
    void AddOrUpdate(std::shared_ptr<ProfilePluginAsset> pAsset);
    /// Null when there is none.
    std::shared_ptr<ProfilePluginAsset> FindPlugin(std::string_view pPluginId) const;
    /// Removes the plugin; of equal ids the last.
    void RemovePlugin(std::string_view pPluginId);
};

struct ProfileRegisteredPlugin {
    std::shared_ptr<IProfilePlugin> Plugin;
    ProfileTypes ConfigTypes;
};

/// The plugins of one session and what they bring.
class ProfilePluginRegistration {
public:
    /// Throws for a second one with the same id. When the plugin itself throws, it stays with what it had added.
    void RegisterPlugin(std::shared_ptr<IProfilePlugin> pPlugin);
    // A plugin names the types of its settings with these while it is registered.
    void AddModuleConfig(const ProfileType* pType) { AddConfig(pType, ProfileType::Of<ProfileModuleConfig>()); }
    void AddAnalyzerConfig(const ProfileType* pType) { AddConfig(pType, ProfileType::Of<ProfileAnalyzerConfig>()); }
    void AddExporterConfig(const ProfileType* pType) { AddConfig(pType, ProfileType::Of<ProfileExporterConfig>()); }

    const ProfileRegisteredPlugin* TryGetPlugin(const std::string& pPluginId) const { return mPlugins.Find(pPluginId); }
    bool ContainsPlugin(const std::string& pPluginId) const { return mPlugins.Contains(pPluginId); }
    const ZelFramework::OrderedMap<std::string, ProfileRegisteredPlugin>& Plugins() const { return mPlugins; }

private:
    void AddConfig(const ProfileType* pType, const ProfileType& pBase);

    ZelFramework::OrderedMap<std::string, ProfileRegisteredPlugin> mPlugins;
    ProfileRegisteredPlugin* mCurrent = nullptr;  // the one being registered
};

}  // namespace GamePerformanceProfiling
