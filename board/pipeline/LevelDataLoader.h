#pragma once

#include "board/model/LevelData.h"
#include "framework/util/RuntimeUtil.h"

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>

namespace Tolvar::Eliminate {

class EliminateConfigs;

/// Which levels are played. They are counted apart.
enum class ELevelMode { None, Normal, TopLevels };

/// Finds the files of levels by the levels' numbers, and reads each once. Usable from every thread.
class LevelDataLoader {
public:
    /// Where the files are, and which ones belong to the player's test group.
    struct Source {
        ZelFramework::Utility::RuntimeUtil::AssetLoader Load;
        std::function<bool(const std::string& pAddress)> Exists;
        std::function<int(int pLevel)> GetLevelEditorId;
    };
    LevelDataLoader(Source pSource, const EliminateConfigs& pConfigs)
        : mSource(std::move(pSource)), mConfigs(pConfigs) {}

    /// Developers may call levels by the numbers of their files.
    bool IsLevelIdMode = false;

    /// Null, with the reason in the log, when there is no such level or it cannot be played.
    std::shared_ptr<const LevelData> GetLevelDataFromCache(int pLevel, ELevelMode pMode);

    static std::string GetLevelFolder(ELevelMode pMode);
    static std::string GetLevelNameByEditorLevelId(int pEditorId, ELevelMode pMode);
    int GetEditorLevelId(int pLevel, ELevelMode pMode) const;
    std::string GetLevelName(int pLevel, ELevelMode pMode) const;
    std::string GetLevelMapPath(int pLevel, ELevelMode pMode) const;
    bool Exists(int pLevel, ELevelMode pMode) const { return mSource.Exists(GetLevelMapPath(pLevel, pMode)); }

    /// What pRead makes of the bytes at an address; nothing, and a line in the log, when it cannot.
    template <class Read>
    auto ReadFile(const std::string& pAddress, const Read& pRead) const {
        return ZelFramework::Utility::RuntimeUtil::ReadAsset(mSource.Load, pAddress, pRead);
    }

private:
    const Source mSource;
    const EliminateConfigs& mConfigs;
    std::mutex mMutex;
    std::map<std::string, std::shared_ptr<const LevelData>> mCache;  // by address
};

}  // namespace Tolvar::Eliminate
