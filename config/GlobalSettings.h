#pragma once

#include "config/SchemeMgr.h"
#include "config/tables/Board.h"

namespace ZelFramework::Scheme {

/// What the game reads of the table GlobalConfigData, by row.
enum class GlobalSetting : size_t {
    LevelRange = 14,   ///< the lowest and the highest level
    CoinCount,         ///< what a piece that is a coin is worth
    TestGroupWeights,  ///< how often a new player comes into each test group
};

/// Null when the table does not have it.
inline const GlobalConfigDataItem* FindSetting(const Core::SchemeMgr& pTables, GlobalSetting pSetting) {
    const auto* table = pTables.GetScheme<GlobalConfigDataScheme>(HEnum::SchemeType::GlobalConfigData);
    const auto row = static_cast<size_t>(pSetting);
    return table && row < table->GlobalConfigDataList.size() ? &table->GlobalConfigDataList[row] : nullptr;
}

}  // namespace ZelFramework::Scheme
