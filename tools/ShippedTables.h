#pragma once

#include "board/rules/EliminateConfigs.h"
#include "board/rules/Settings.h"
#include "config/LevelTables.h"
#include "engine/core/Files.h"

#include <filesystem>
#include <map>

namespace Tolvar::Eliminate {

/// A file's text; throws when there is none.
inline std::string ReadSource(const std::string& pPath) {
    auto text = Engine::ReadFile(pPath);
    return text ? *std::move(text) : throw std::runtime_error("cannot read " + pPath);
}

/// The rules that the game ships with.
inline std::shared_ptr<const BoardSettings> ShippedSettings() {
    static const auto sSettings = BoardSettings::Read(ReadSource("assets/GameData/Config/BoardRules.json"),
                                                      ReadSource("assets/GameData/Config/FlightCurves.json"));
    return sSettings;
}

/// The tables that the game ships with; a test may replace some by its own.
class SchemeTables : public std::map<std::string, std::string> {
public:
    std::unique_ptr<ZelFramework::Core::SchemeMgr> Load() const {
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
