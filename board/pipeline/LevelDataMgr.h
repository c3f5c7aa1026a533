#pragma once

#include "board/model/EcsEnv.h"
#include "board/pipeline/LevelDataLoader.h"

namespace ZelFramework::Core {
class SchemeMgr;
}

namespace Tolvar::Eliminate {

/// Levels as they are played: which exist, and with which seed each play begins. Usable from every thread.
class LevelDataMgr {
public:
    /// What it asks of the game around the levels.
    struct Game {
        std::function<int()> GetRecordedSeed;  ///< of the record that is loaded
        std::function<void(const std::string& pText)> ShowTip;
        std::function<int()> GetTestSeed = [] { return 1; };  ///< of the next level that is tested
    };
    LevelDataMgr(LevelDataLoader& pLoader, const ZelFramework::Core::SchemeMgr& pTables, Game pGame)
        : mLoader(pLoader), mTables(pTables), mGame(std::move(pGame)) {}

    /// Starting a level again keeps its seed, and so its board, unless the player replays it. Otherwise each start
    /// draws a new one.
    bool EnableCache = false;
    ELevelMode LevelMode = ELevelMode::None;
    /// Developers may play levels that are not released.
    bool IsUnlimitedMaxLevel = false;

    /// A level with its number and the seed for this play, for PrepareLevelData; null when it cannot be had.
    std::shared_ptr<const LevelData> GetLevelData(int pLevel, LevelProcessMode pMode);

    /// Reads levels beforehand, so that they open without reading their files.
    void PreloadLevelDatas(int pStartLevel, int pCount);

    bool CheckLevelExist(int pLevel) const;
    /// 0 when there is none.
    int GetMinExistLevel() const;
    /// Whether the level exists; if not, the player and the log are told.
    bool IsValidLevel(int pLevel) const;
    void ReportInvalidLevel(int pLevel) const;

private:
    int SeedFor(int pLevel, LevelProcessMode pMode);

    LevelDataLoader& mLoader;
    const ZelFramework::Core::SchemeMgr& mTables;
    const Game mGame;
    std::mutex mMutex;
    std::map<std::string, int> mSeeds;  // of the levels played before, by address
};

}  // namespace Tolvar::Eliminate
