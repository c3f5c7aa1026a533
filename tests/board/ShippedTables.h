/*
 * Looks a table up by the stem of its key, first among the entries of the map and then in the
 * sources under "assets". The shipped configs are built once per process, on first use, and shared
 * from then on.
 */
#pragma once

#include "board/rules/EliminateConfigs.h"
#include "config/LevelTables.h"
#include "tests/board/ShippedSettings.h"

#include <filesystem>
#include <map>

namespace Tolvar::Eliminate {

/// The tables that the game ships with; a test may replace some by its own.
class SchemeTables : public std::map<std::string, std::string> {
public:
    std::unique_ptr<ZelFramework::Core::SchemeMgr> Load() const {
        // The lambda holds a copy of the map, so the manager may outlive the map it came from,
        // such as the temporary in ShippedConfigs.
        auto tables = std::make_unique<ZelFramework::Core::SchemeMgr>(
            [*this, sources = ZelFramework::Core::TableSources("assets")](const std::string& pKey) {
                const auto own = find(std::filesystem::path(pKey).stem());
                return own != end() ? std::optional(own->second) : sources(pKey);
            },
            false);
        tables->Init();
        return tables;
    }
};

inline std::shared_ptr<const EliminateConfigs> ShippedConfigs() {
    static const auto sTables = SchemeTables().Load();
    static const auto sConfigs = std::make_shared<const EliminateConfigs>(*sTables);
    return sConfigs;
}

}  // namespace Tolvar::Eliminate
