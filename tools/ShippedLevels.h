/*
 * Turns a level's JSON into LevelData: the text is parsed with the cell scheme, serialized, and
 * read back with the shipped configs.
 */
#pragma once

#include "board/model/LevelData.h"
#include "board/pipeline/LevelFile.h"
#include "board/pipeline/LevelText.h"
#include "framework/util/RuntimeUtil.h"
#include "tools/ShippedTables.h"

namespace Tolvar::Eliminate {

/// A level as its file says it, always with the same seed.
inline LevelData LevelOf(const std::string& pText, const std::string& pName) {
    // Loaded on the first call and kept, so that later levels share one set of tables.
    static const auto sTables = SchemeTables().Load();
    const auto file = ParseLevelText(
        pText, pName, *sTables->GetScheme<ZelFramework::Scheme::CellScheme>(ZelFramework::HEnum::SchemeType::Cell));
    LevelData level = ReadLevel(ZelFramework::Utility::RuntimeUtil::SerializePB(file, true), *ShippedConfigs());
    level.RandSeed = 1;
    return level;
}

inline LevelData ShippedLevel(const std::string& pName) {
    return LevelOf(ReadSource("assets/GameData/LevelMaps/" + pName + ".json"), pName);
}

}  // namespace Tolvar::Eliminate
