#pragma once

#include <string>

namespace Tolvar::DynamicDifficultyAdjustment {

/// Where a player's levels are kept for the developers.
class DataUploader {
public:
    /// "Release/ANDROID/LevelPlayData/1.0.2/7/u1/K.json" for the version 1.0.2.7, the player u1 and the file K.json.
    static std::string GetRemotePath(const std::string& pGameMode, const std::string& pPlatform,
                                     const std::string& pType, const std::string& pFullVersion, const std::string& pUid,
                                     const std::string& pFileName);
};

}  // namespace Tolvar::DynamicDifficultyAdjustment
