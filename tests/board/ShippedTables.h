#pragma once

#include "board/rules/EliminateConfigs.h"
#include "tests/board/ShippedSettings.h"

#include <filesystem>
#include <map>

namespace Tolvar::Eliminate {

/// The tables that the game ships with; a test may replace some by its own.
class SchemeTables : public std::map<std::string, std::string> {
public:
    std::unique_ptr<ZelFramework::Core::SchemeMgr> Load() const {
        auto tables = std::make_unique<ZelFramework::Core::SchemeMgr>(
            [*this](const std::string& pKey) -> std::optional<std::string> {
                const std::string name = std::filesystem::path(pKey).stem();
                const auto own = find(name);
                return own != end() ? own->second : ReadSource("assets/GameData/Scheme/Json/" + name + ".json");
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
