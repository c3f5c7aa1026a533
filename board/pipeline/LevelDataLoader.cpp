/*
 * Turns a level number and mode into a file address and keeps each level read from there in a
 * cache that all callers share. The address is the mode's folder plus a name made from the editor
 * id. Only the cache is locked; building an address takes no lock.
 */
#include "board/pipeline/LevelDataLoader.h"

#include "board/pipeline/LevelFile.h"
#include "board/rules/EliminateConfigs.h"

#include <cstdio>

namespace Tolvar::Eliminate {

std::shared_ptr<const LevelData> LevelDataLoader::GetLevelDataFromCache(int pLevel, ELevelMode pMode) {
    const std::string address = GetLevelMapPath(pLevel, pMode);
    const std::lock_guard lock(mMutex);
    // The slot stays null when both reads fail, so a later call tries again. Holding the lock
    // while reading keeps two threads from loading the same level twice.
    std::shared_ptr<const LevelData>& level = mCache[address];
    if (!level) {
        const auto read = [this](const std::string& pBytes) { return ReadLevel(pBytes, mConfigs); };
        auto file = ReadFile(address, read);
        if (!file) {
            file = ReadFile("@" + address, read);  // what ships stands in for a downloaded file that cannot be read
        }
        if (file) {
            level = std::make_shared<LevelData>(*std::move(file));
        }
    }
    return level;
}

std::string LevelDataLoader::GetLevelFolder(ELevelMode pMode) {
    return pMode == ELevelMode::TopLevels ? "Assets/GameData/LevelMaps/TopLevels/" : "Assets/GameData/LevelMaps/";
}

// Ids are padded to three digits but not cut: normal id 7 gives level_001_007.bytes, top level id
// 1234 gives level_002_1234.bytes.
std::string LevelDataLoader::GetLevelNameByEditorLevelId(int pEditorId, ELevelMode pMode) {
    char name[32];
    std::snprintf(name, sizeof name, "level_%03d_%03d.bytes", pMode == ELevelMode::TopLevels ? 2 : 1, pEditorId);
    return name;
}

int LevelDataLoader::GetEditorLevelId(int pLevel, ELevelMode pMode) const {
    return pMode == ELevelMode::TopLevels || IsLevelIdMode ? pLevel : mSource.GetLevelEditorId(pLevel);
}

std::string LevelDataLoader::GetLevelName(int pLevel, ELevelMode pMode) const {
    return GetLevelNameByEditorLevelId(GetEditorLevelId(pLevel, pMode), pMode);
}

std::string LevelDataLoader::GetLevelMapPath(int pLevel, ELevelMode pMode) const {
    return GetLevelFolder(pMode) + GetLevelName(pLevel, pMode);
}

}  // namespace Tolvar::Eliminate
