/*
 * Picks a scene row for a level and answers questions about its board skin and background from
 * that row. InitScene draws the row's id, and SceneFor turns it into a row of the scene table. The
 * background path takes another way: it comes from a callback and ignores the drawn id.
 */
#include "board/pipeline/LevelSceneMgr.h"

#include "config/SchemeMgr.h"
#include "config/tables/Levels.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"
#include "framework/logging/HLog.h"

using ZelFramework::HLog;
using ZelFramework::HEnum::SchemeType;

namespace Tolvar::Eliminate {

void LevelSceneMgr::InitScene(int pLevel, std::string_view pScenes) {
    std::vector<int> scenes;
    for (const std::string& text : Engine::Split(pScenes, '|')) {
        const auto scene = Engine::ReadNumber<int>(text);
        if (!scene) {
            HLog::Error("Level 表中的 LevelScene 字段配置错误! LevelId:{0}", pLevel);
        }
        // An unreadable entry is logged but keeps its place as scene 1, so "2|x" draws from 2 and
        // 1.
        scenes.push_back(scene.value_or(1));
    }
    mCurSceneCfgId = scenes[static_cast<size_t>(Engine::Random::Range(0, static_cast<int>(scenes.size())))];
}

const ZelFramework::Scheme::LevelSceneItem& LevelSceneMgr::SceneFor(const char* pAsker) {
    const auto& scenes =
        mTables.GetScheme<ZelFramework::Scheme::LevelSceneScheme>(SchemeType::LevelScene)->LevelSceneList;
    // Ids count from 1, so id 3 is the row at index 2. The initial 0, before InitScene, is out of
    // range too. Resetting the id to 1 means the warning comes once, not on each question.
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
    // An unset callback and an empty answer both end here, with a fixed picture in place of the
    // chosen one.
    if (path.empty()) {
        Engine::Log::Error("get level bg path error!");
        path = "Assets/GameData/TextureDynamic/Land/Radidodiz/LevelBg/tex_level_bg_radidodiz.png";
    }
    return path;
}

}  // namespace Tolvar::Eliminate
