/*
 * Gathers which types of settings each plugin allows, and keeps the catalog in which plugins are
 * looked up. RegisterPlugin files a plugin under its id, points mCurrent at the new entry and
 * calls the plugin's Register, which calls back into AddConfig to fill that entry. Once
 * RegisterPlugin is done, mCurrent is null again and AddConfig throws.
 */
#include "profiling/core/ProfilePlugins.h"

#include "engine/core/Strings.h"
#include "framework/util/Format.h"

#include <algorithm>

namespace GamePerformanceProfiling {
namespace {

using ZelFramework::Format;

// Skips null entries. The lambda holds a view, not a copy, so the text of the id must outlive the
// search.
auto IsCalled(std::string_view pPluginId) {
    return [=](const auto& pPlugin) { return pPlugin && pPlugin->descriptor.pluginId == pPluginId; };
}

}  // namespace

void ProfilePluginAsset::Describe(Engine::Fields& pFields) {
    descriptor.Describe(pFields);
    LIST_FIELDS(autoEnable, moduleConfigs, analyzerConfigs, exporterConfigs);
}

void ProfilePluginAsset::Register(ProfilePluginRegistration& pRegistration) {
    // Only the types are passed on, not the values. Each entry is dereferenced, so none may be
    // null.
    for (const auto& config : moduleConfigs) {
        pRegistration.AddModuleConfig(ProfileType::Of(*config));
    }
    for (const auto& config : analyzerConfigs) {
        pRegistration.AddAnalyzerConfig(ProfileType::Of(*config));
    }
    for (const auto& config : exporterConfigs) {
        pRegistration.AddExporterConfig(ProfileType::Of(*config));
    }
}

void ProfilePluginCatalog::AddOrUpdate(std::shared_ptr<ProfilePluginAsset> pAsset) {
    const auto old = std::ranges::find(plugins, FindPlugin(pAsset->descriptor.pluginId));
    if (old != plugins.end()) {
        *old = std::move(pAsset);
    } else {
        plugins.push_back(std::move(pAsset));
    }
}

std::shared_ptr<ProfilePluginAsset> ProfilePluginCatalog::FindPlugin(std::string_view pPluginId) const {
    const auto found = std::ranges::find_if(plugins, IsCalled(pPluginId));
    return found == plugins.end() ? nullptr : *found;
}

void ProfilePluginCatalog::RemovePlugin(std::string_view pPluginId) {
    const auto last = std::ranges::find_if(plugins.rbegin(), plugins.rend(), IsCalled(pPluginId));
    if (last != plugins.rend()) {
        // The base() of a reverse iterator is one place further on, hence std::next first. In [a,
        // b, a], removing a finds index 2, std::next(last).base() points to index 2 again, and [a,
        // b] is left.
        plugins.erase(std::next(last).base());
    }
}

void ProfilePluginRegistration::RegisterPlugin(std::shared_ptr<IProfilePlugin> pPlugin) {
    const std::string id = pPlugin->Descriptor().pluginId;
    if (Engine::Trimmed(id).empty()) {
        throw std::invalid_argument("Plugin descriptor requires a pluginId.");
    }
    // The entry has to exist before Register runs, because AddConfig writes into it.
    if (!mPlugins.TryAdd(id, {pPlugin, {}})) {
        throw std::logic_error(Format("Duplicate plugin id '{0}'.", id));
    }
    mCurrent = mPlugins.Find(id);
    try {
        pPlugin->Register(*this);
    } catch (...) {
        // Without this, a later AddConfig would still add to the plugin that failed.
        mCurrent = nullptr;
        throw;
    }
    mCurrent = nullptr;
}

void ProfilePluginRegistration::AddConfig(const ProfileType* pType, const ProfileType& pBase) {
    if (!mCurrent) {
        throw std::logic_error("No plugin is currently being registered. Call RegisterPlugin or BeginPlugin first.");
    }
    if (!pType) {
        throw std::invalid_argument("configType");
    }
    if (!pType->Is(pBase)) {
        throw std::invalid_argument(Format("'{0}' must derive from '{1}'.", pType->FullName, pBase.FullName));
    }
    if (pType->IsAbstract()) {
        throw std::invalid_argument(Format("'{0}' cannot be abstract.", pType->FullName));
    }
    // Types are compared by address, and a type that is named twice is kept once.
    if (std::ranges::find(mCurrent->ConfigTypes, pType) == mCurrent->ConfigTypes.end()) {
        mCurrent->ConfigTypes.push_back(pType);
    }
}

}  // namespace GamePerformanceProfiling
