/*
 * Looks up and edits the lists of a plan, and works out where exports go. Selections of plugins
 * and services live in plain vectors, searched from the front by exact id through one pair of
 * templates, so the lookups, the enabled checks and the setters in the header agree on which entry
 * counts. Lookups hand out pointers or references into those vectors, which the next added or
 * removed selection can make invalid.
 */
#include "profiling/core/ProfileSettings.h"

#include "engine/core/Files.h"
#include "engine/core/Strings.h"
#include "framework/util/Format.h"
#include "profiling/core/ProfilePlugins.h"
#include "profiling/core/ProfileServices.h"

#include <algorithm>

namespace GamePerformanceProfiling {
namespace {

template <class Selection>
const Selection* Find(const std::vector<Selection>& pSelections, std::string Selection::*pId,
                      std::string_view pWanted) {
    const auto found = std::ranges::find(pSelections, pWanted, pId);
    return found == pSelections.end() ? nullptr : &*found;
}

template <class Selection>
Selection& FindOrAdd(std::vector<Selection>& pSelections, std::string Selection::*pId, const std::string& pWanted) {
    if (const Selection* found = Find(pSelections, pId, pWanted)) {
        // The cast is allowed because pSelections itself isn't const; Find only adds the const.
        return const_cast<Selection&>(*found);
    }
    Selection& added = pSelections.emplace_back();
    added.*pId = pWanted;
    return added;
}

// Compares pointers, not contents: the same object is listed once, but two objects with equal
// settings both stay. Null is dropped.
template <class Config>
void AddOnce(ProfileConfigs<Config>& pConfigs, std::shared_ptr<Config> pConfig) {
    if (pConfig && std::ranges::find(pConfigs, pConfig) == pConfigs.end()) {
        pConfigs.push_back(std::move(pConfig));
    }
}

}  // namespace

std::string ProfileFrameworkSettings::ResolveExportRoot() const {
    const std::string_view stored = Engine::Trimmed(exportRootPath);
    const std::filesystem::path root = stored.empty() ? "Profiling/Exports" : stored;
    // An absolute root replaces the folder before it, as operator/ of paths does; a relative one
    // such as "A/../B" ends below it as "B".
    return std::filesystem::absolute(Engine::Folders::Get().Persistent / root).lexically_normal().string();
}

std::shared_ptr<ProfileModuleConfig> ProfilePluginSelection::GetModuleConfig(const ProfileType& pType) const {
    // ProfileType::Of gives null for an object whose type isn't registered, so such a config never
    // matches. Null entries are passed over before they are dereferenced.
    const auto found = std::ranges::find_if(
        moduleConfigs, [&](const auto& pConfig) { return pConfig && ProfileType::Of(*pConfig) == &pType; });
    return found == moduleConfigs.end() ? nullptr : *found;
}

// Defined here because the header only declares ProfileServiceAsset, and reading a pointer to it
// needs the whole type.
void ProfileServiceSelection::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(serviceId, enabled, serviceAsset);
}
void ProfilePlan::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(planName, catalog, plugins, analyzerConfigs, exporterConfigs, services);
}

void ProfilePlan::SetPlanName(const std::string& pName) {
    // Only the test trims: " A " is stored with its spaces.
    if (!Engine::Trimmed(pName).empty()) {
        planName = pName;
    }
}

const ProfilePluginSelection* ProfilePlan::TryGetSelection(std::string_view pPluginId) const {
    return Find(plugins, &ProfilePluginSelection::pluginId, pPluginId);
}
const ProfileServiceSelection* ProfilePlan::TryGetServiceSelection(std::string_view pServiceId) const {
    return Find(services, &ProfileServiceSelection::serviceId, pServiceId);
}
ProfilePluginSelection& ProfilePlan::GetOrCreateSelection(const std::string& pPluginId) {
    return FindOrAdd(plugins, &ProfilePluginSelection::pluginId, pPluginId);
}
ProfileServiceSelection& ProfilePlan::GetOrCreateServiceSelection(const std::string& pServiceId) {
    return FindOrAdd(services, &ProfileServiceSelection::serviceId, pServiceId);
}

bool ProfilePlan::IsPluginEnabled(std::string_view pPluginId) const {
    const ProfilePluginSelection* selection = TryGetSelection(pPluginId);
    return selection && selection->enabled;
}
bool ProfilePlan::IsServiceEnabled(std::string_view pServiceId) const {
    const ProfileServiceSelection* selection = TryGetServiceSelection(pServiceId);
    return selection && selection->enabled;
}

void ProfilePlan::RemovePlugin(std::string_view pPluginId) {
    // A reverse iterator's base() is one place behind its element, so it is moved on first: for a
    // match at index 1, last.base() is index 2 and std::next(last).base() is index 1.
    const auto last = std::ranges::find(plugins.rbegin(), plugins.rend(), pPluginId, &ProfilePluginSelection::pluginId);
    if (last != plugins.rend()) {
        plugins.erase(std::next(last).base());
    }
}

void ProfilePlan::AddAnalyzerConfig(std::shared_ptr<ProfileAnalyzerConfig> pConfig) {
    AddOnce(analyzerConfigs, std::move(pConfig));
}
void ProfilePlan::AddExporterConfig(std::shared_ptr<ProfileExporterConfig> pConfig) {
    AddOnce(exporterConfigs, std::move(pConfig));
}

std::shared_ptr<ProfilePluginAsset> ProfilePlan::GetPluginAsset(std::string_view pPluginId) const {
    return catalog ? catalog->FindPlugin(pPluginId) : nullptr;
}

}  // namespace GamePerformanceProfiling
