#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace assetpack {

/// Code, tables and scripts call most assets by the bare name of their file. This finds where it lies: the path below
/// the data folder, "templates/cells/template_elicell_bird.json". A path, also one that begins with "Assets/", and an
/// unknown name stay what they are. Of two files with one name the first in the order of their paths counts.
std::string GetAssetPathByName(std::string_view pName);

/// The names of all files that lie in a folder itself, in their order: {"bonus", "title"}.
std::vector<std::string> GetAssetNamesIn(std::string_view pFolder);

/// Looks again what files there are; after a download.
void RefreshAssetNames();

}  // namespace assetpack
