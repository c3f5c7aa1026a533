#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace ZelFramework {
namespace Core {
class SchemeMgr;
}
namespace Scheme {
struct LevelSceneItem;
}
}  // namespace ZelFramework

namespace Tolvar::Eliminate {

/// What a level looks like: its background and the skin of its board.
class LevelSceneMgr {
public:
    /// The player's scripts choose the background's address.
    LevelSceneMgr(const ZelFramework::Core::SchemeMgr& pTables, std::function<std::string()> pGetLevelBgPath)
        : mTables(pTables), mGetLevelBgPath(std::move(pGetLevelBgPath)) {}

    /// pScenes is the level's LevelScene in the level table: "2", or "2|5" to draw one from.
    void InitScene(int pLevel, std::string_view pScenes);
    int GetBoardId();
    std::string GetBgName();
    std::string GetBgPath() const;

private:
    const ZelFramework::Scheme::LevelSceneItem& SceneFor(const char* pAsker);

    const ZelFramework::Core::SchemeMgr& mTables;
    std::function<std::string()> mGetLevelBgPath;
    int mCurSceneCfgId = 0;
};

}  // namespace Tolvar::Eliminate
