/*
 * Maps bare file names to paths below the data folder. The map is built at the first lookup, from
 * the asset lists of the bundles and the files in the data folder, and serves both lookups until a
 * refresh drops it. References into it end there, so callers get copies.
 */
#include "resources/AssetNames.h"

#include "engine/assets/Packages.h"
#include "engine/core/Files.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <optional>
#include <vector>

namespace assetpack {

namespace {

using Names = std::map<std::string, std::string, std::less<>>;

Names FindNames() {
    std::vector<std::string> paths;
    for (const Engine::Manifest::Entry& bundle : Engine::Packages::Current().Bundles) {
        paths.insert(paths.end(), bundle.Assets.begin(), bundle.Assets.end());
    }
    const std::filesystem::path& shipped = Engine::Folders::Get().Data;
    constexpr auto Links = std::filesystem::directory_options::follow_directory_symlink;
    std::error_code error;
    for (const auto& file : std::filesystem::recursive_directory_iterator(shipped, Links, error)) {
        if (file.is_regular_file()) {
            paths.push_back(file.path().lexically_relative(shipped).generic_string());
        }
    }

    // emplace keeps the entry that is already there, so the sorting decides: of "a/coin.png" and
    // "b/coin.json" the first gets the name "coin".
    std::ranges::sort(paths);
    Names names;
    for (const std::string& path : paths) {
        names.emplace(std::filesystem::path(path).stem().string(), path);
    }
    return names;
}

std::optional<Names> sNames;  // none until somebody asks

const Names& AllNames() {
    if (!sNames) {
        sNames = FindNames();
    }
    return *sNames;
}

}  // namespace

std::string GetAssetPathByName(std::string_view pName) {
    constexpr std::string_view Root = "Assets/";
    // "@Assets/ui/a.png" gives "@ui/a.png": the mark comes off, the rest is resolved as usual, and
    // the mark goes back on.
    if (pName.starts_with('@')) {  // what ships
        return "@" + GetAssetPathByName(pName.substr(1));
    }
    if (pName.starts_with(Root)) {
        return std::string(pName.substr(Root.size()));
    }
    const auto at = AllNames().find(pName);
    return at == AllNames().end() ? std::string(pName) : at->second;
}

std::vector<std::string> GetAssetNamesIn(std::string_view pFolder) {
    std::vector<std::string> names;
    for (const auto& [name, path] : AllNames()) {
        if (std::filesystem::path(path).parent_path() == pFolder) {
            names.push_back(name);
        }
    }
    return names;
}

void RefreshAssetNames() {
    sNames.reset();
}

}  // namespace assetpack
