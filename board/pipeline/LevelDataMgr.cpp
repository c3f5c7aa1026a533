/*
 * Hands out playable copies of cached levels, each stamped with its number and a seed, and decides
 * which level numbers exist. Seeds are remembered by file address under this class's own mutex,
 * apart from the loader's. Existence is checked in two steps: first the released range, then the
 * file itself.
 */
#include "board/pipeline/LevelDataMgr.h"

#include "config/GlobalSettings.h"
#include "framework/logging/HLog.h"

using ZelFramework::Core::SchemeMgr;

namespace Tolvar::Eliminate {

std::shared_ptr<const LevelData> LevelDataMgr::GetLevelData(int pLevel, LevelProcessMode pMode) {
    const auto file = mLoader.GetLevelDataFromCache(pLevel, LevelMode);
    if (!file) {
        return nullptr;
    }
    // The cached level is shared and const, so number and seed go into a copy of this play's own.
    auto level = std::make_shared<LevelData>(*file);
    level->Level = pLevel;
    level->RandSeed = SeedFor(pLevel, pMode);
    return level;
}

int LevelDataMgr::SeedFor(int pLevel, LevelProcessMode pMode) {
    const std::lock_guard lock(mMutex);
    // The lock is held while the game's callbacks below run, so they must not ask for a level on
    // the same thread. Whatever seed wins is stored, and a later start with EnableCache finds it
    // here.
    const auto [seed, isNew] = mSeeds.try_emplace(mLoader.GetLevelMapPath(pLevel, LevelMode));
    if (isNew || !EnableCache) {
        seed->second = EliminateRand::GenerateRandSeed(pLevel);
    }
    if (pMode == LevelProcessMode::Replay) {
        seed->second = EliminateRand::RefreshRandSeed(pLevel);
    } else if (FollowsRecord(pMode)) {
        seed->second = mGame.GetRecordedSeed();
    } else if (pMode == LevelProcessMode::AutoPlay) {
        seed->second = mGame.GetTestSeed();
    }
    return seed->second;
}

void LevelDataMgr::PreloadLevelDatas(int pStartLevel, int pCount) {
    // Start 5 with count 3 covers 5, 6 and 7. This also draws and stores their seeds, which is of
    // use only with EnableCache.
    for (int level = pStartLevel; EnableCache && level < pStartLevel + pCount; ++level) {
        if (IsValidLevel(level)) {
            GetLevelData(level, LevelProcessMode::FirstIn);
        }
    }
}

int LevelDataMgr::GetMinExistLevel() const {
    for (int level = 1; level < 9'999; ++level) {
        if (CheckLevelExist(level)) {
            return level;
        }
    }
    const std::string text = "不存在关卡文件!";
    mGame.ShowTip(text);
    ZelFramework::HLog::Error(text);
    return 0;
}

bool LevelDataMgr::CheckLevelExist(int pLevel) const {
    if (LevelMode == ELevelMode::Normal && !IsUnlimitedMaxLevel) {
        const auto* setting = FindSetting(mTables, ZelFramework::Scheme::GlobalSetting::LevelRange);
        const auto range = setting ? SchemeMgr::Trans2ArrayT<int>(setting->ArrayIntVal) : std::vector<int>();
        // Both ends belong to the range: with {1, 300}, level 300 passes and 301 does not. A
        // missing or short setting releases no normal level.
        if (range.size() < 2 || pLevel < range[0] || pLevel > range[1]) {
            return false;
        }
    }
    return mLoader.Exists(pLevel, LevelMode);
}

bool LevelDataMgr::IsValidLevel(int pLevel) const {
    const bool exists = CheckLevelExist(pLevel);
    if (!exists) {
        ReportInvalidLevel(pLevel);
    }
    return exists;
}

void LevelDataMgr::ReportInvalidLevel(int pLevel) const {
    const std::string text = std::to_string(pLevel) + " is invalid level !  ";
    mGame.ShowTip(text);
    ZelFramework::HLog::Warning(text);
    ZelFramework::HLog::Error(
        "======> 策划快看看!!!!! GlobalConfig 表关卡是否设置 ? ,关卡资源是否存在?, gameRoot 关卡是否设置 ?");
}

}  // namespace Tolvar::Eliminate
