#include "board/pipeline/LevelSceneMgr.h"

#include "config/SchemeMgr.h"
#include "config/tables/Levels.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "framework/logging/HLog.h"

#include <charconv>

using ZelFramework::HLog;
using ZelFramework::HEnum::SchemeType;

namespace Tolvar::Eliminate {

void LevelSceneMgr::InitScene(int pLevel, std::string_view pScenes) {
    std::vector<int> scenes;
    for (size_t begin = 0; begin <= pScenes.size();) {
        const size_t end = std::min(pScenes.find('|', begin), pScenes.size());
        int scene = 0;
        const auto [last, error] = std::from_chars(pScenes.data() + begin, pScenes.data() + end, scene);
        if (error != std::errc() || last != pScenes.data() + end) {
            HLog::Error("Level 表中的 LevelScene 字段配置错误! LevelId:{0}", pLevel);
            scene = 1;
        }
        scenes.push_back(scene);
        begin = end + 1;
    }
    mCurSceneCfgId = scenes[static_cast<size_t>(Engine::Random::Range(0, static_cast<int>(scenes.size())))];
}

const ZelFramework::Scheme::LevelSceneItem& LevelSceneMgr::SceneFor(const char* pAsker) {
    const auto& scenes =
        mTables.GetScheme<ZelFramework::Scheme::LevelSceneScheme>(SchemeType::LevelScene)->LevelSceneList;
    if (mCurSceneCfgId < 1 || mCurSceneCfgId > static_cast<int>(scenes.size())) {
        HLog::Warning("{0} error! {1} is invalid.", pAsker, mCurSceneCfgId);
        mCurSceneCfgId = 1;
    }
    return scenes[static_cast<size_t>(mCurSceneCfgId - 1)];
}
int LevelSceneMgr::GetBoardId() {
    return SceneFor("GetBoardId").Board;
}
std::string LevelSceneMgr::GetBgName() {
    return std::string(SceneFor("GetBgName").Bg);
}

std::string LevelSceneMgr::GetBgPath() const {
    std::string path = mGetLevelBgPath ? mGetLevelBgPath() : "";
    if (path.empty()) {
        Engine::Log::Error("get level bg path error!");
        path = "Assets/GameData/TextureDynamic/Land/Radidodiz/LevelBg/tex_level_bg_radidodiz.png";
    }
    return path;
}

}  // namespace Tolvar::Eliminate
