#pragma once

#include "config/SchemeMgr.h"
#include "engine/core/Data.h"

#include <filesystem>

namespace ZelFramework::Core {

/// A level in GameData/Levels.json, which lists them in the order in which they are played:
///
///     {"file": 33, "wins": 88, "round": -4, "adjusts": true}
struct LevelRow {
    int File = 0;   ///< its drawing, level_001_033.json
    int Wins = 0;   ///< so many of a hundred casual players are to win it at their first try; few make it a hard one
    int Round = 0;  ///< moves more, when it comes back in the rounds after the last level
    bool Adjusts = false;  ///< itself to the player; tools/difficulty/make knows how

    void Describe(Engine::Fields& pFields);
    int Hard() const { return Wins > 60 ? 1 : Wins > 40 ? 2 : 3; }
};

/// Throws std::runtime_error when the list is damaged. pAssets is the folder in which GameData lies.
std::vector<LevelRow> ReadLevelList(const std::filesystem::path& pAssets);

/// Every other time that a level comes back in the rounds, it is mirrored: its number is then higher by this.
constexpr int MirroredLevels = 1000;

/// The tables that follow from the list, by name, as JSON: Level1 to 4, TopLevel1 to 4, TopLevelSetting, and
/// GlobalConfigData with the range of levels. Rounds come in groups of 15, so the first levels may have none.
std::map<std::string, std::string> LevelTables(const std::filesystem::path& pAssets);

/// Reads every table from the sources in that folder, or from the list.
SchemeMgr::Loader TableSources(const std::filesystem::path& pAssets);

}  // namespace ZelFramework::Core
