/*
 * Gives scripts the functions for downloading, measuring and removing asset packs, under
 * AssetPackManager. The bindings keep no state: they forward to the one manager instance, to free
 * functions or to Engine::Packages. Names converts the argument first, so the lambdas that take it
 * see a list whether the script passed one string or a table. Plain queries return their answer,
 * while downloads and removals report through callbacks.
 */
#include "engine/assets/Packages.h"
#include "engine/core/Call.h"
#include "engine/script/Script.h"
#include "framework/async/Routine.h"
#include "lua/Bindings.h"
#include "resources/AssetNames.h"
#include "resources/hotupdate/AssetPackManager.h"

using assetpack::AssetPackManager;

namespace {

/// Scripts give one name or a list of them.
struct Names : std::vector<std::string> {};

// Looked up at each call from a script, so that registering the functions does not itself need the
// instance.
AssetPackManager& Groups() {
    return AssetPackManager::Instance();
}

}  // namespace

// Must stand before BindDownloads, whose lambdas take Names and so make use of this conversion.
template <>
struct Engine::ScriptValue<Names> {
    using List = ScriptValue<std::vector<std::string>>;
    static bool Is(lua_State* pState, int pIndex) {
        return ScriptValue<std::string>::Is(pState, pIndex) || List::Is(pState, pIndex);
    }
    static Names Read(lua_State* pState, int pIndex) {
        // The list is tried first. A lone "a" becomes the list {"a"}.
        return {List::Is(pState, pIndex) ? List::Read(pState, pIndex)
                                         : std::vector{ScriptValue<std::string>::Read(pState, pIndex)}};
    }
};

namespace Tolvar {

void BindDownloads(Engine::Script& pScript) {
    pScript.Function("AssetPackManager.GetAssetPathByName",
                     [](std::string_view pName) { return assetpack::GetAssetPathByName(pName); });
    pScript.Function("AssetPackManager.SetDownloadGroups", [](const Names& pGroups, std::function<void()> pFinished) {
        Groups().SetDownloadGroups(pGroups);
        Engine::Call(pFinished);
    });
    pScript.Function("AssetPackManager.GetDownloadSize", [](const Names& pGroups, std::function<void(float)> pDone) {
        pDone(static_cast<float>(AssetPackManager::GetDownloadSize(pGroups)));
    });
    pScript.Function("AssetPackManager.Download", [](const Names& pGroups, std::function<void(bool)> pDone) {
        // One name goes to Download, any other count, zero included, to DownloadAll. pDone is
        // captured by value because the parameter is gone when this lambda returns, while the
        // download may still run.
        ZelFramework::Routine::Wait<bool>(
            pGroups.size() == 1 ? Groups().Download(pGroups.front()) : Groups().DownloadAll(pGroups),
            [pDone](bool pUsable) { Engine::Call(pDone, pUsable); });
    });
    pScript.Function("AssetPackManager.IsDownloaded", [](const Names& pGroups) {
        // all_of is true for an empty list, so the first test makes an empty list answer false.
        return !pGroups.empty() && std::ranges::all_of(pGroups, [](const auto& p) { return Groups().IsDownloaded(p); });
    });
    pScript.Function("AssetPackManager.IsDownloading", [](const Names& pGroups) {
        // One group under way is enough; an empty list answers false.
        return std::ranges::any_of(pGroups, [](const auto& p) { return Groups().IsDownloading(p); });
    });
    pScript.Function("AssetPackManager.GetDownloadProgress",
                     [](const std::string& pGroup) { return Groups().GetDownloadProgress(pGroup); });
    pScript.Function("AssetPackManager.GetDownloadProgressByArray",
                     [](const Names& pGroups) { return Groups().GetDownloadProgress(pGroups); });

    // Both removals differ only in what the names stand for, so this builds the binding around
    // either. One of the two callbacks runs, before the call returns. A result of 1 for three
    // names already counts as removed; only when nothing went does the script get the failure
    // text.
    const auto remove = [](auto pRemove) {
        return
            [pRemove](std::function<void()> pRemoved, std::function<void(std::string)> pFailed, const Names& pNames) {
                if (pRemove(pNames) > 0) {
                    pRemoved();
                } else {
                    pFailed("无资源可删除");
                }
            };
    };
    pScript.Function("AssetPackManager.RemoveAssetsByGroupWithCallback",
                     remove([](const Names& pGroups) { return Groups().RemoveAssetsByGroup(pGroups); }));
    pScript.Function("AssetPackManager.RemoveAssetsByPaths",
                     remove([](const Names& pPaths) { return Engine::Packages::RemoveAssets(pPaths); }));

    pScript.Function("AssetPackManager.OnSetCurrentLandId",
                     [](int pCurrent, int pNewest) { Groups().OnSetCurrentLandId(pCurrent, pNewest); });
    pScript.Function("AssetPackManager.AddDownloadQuarnDic",
                     [](int pLand, const Names& pGroups) { Groups().AddDownloadQuarnDic(pLand, pGroups); });
    pScript.Function("AssetPackManager.ToDownloadSizeString", &assetpack::ToDownloadSizeString);
}

}  // namespace Tolvar
