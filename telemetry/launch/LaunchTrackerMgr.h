#pragma once

#include <string>
#include <string_view>

namespace Tolvar {

enum class LaunchTrackerStage {
    GameLaunch,
    SDK,
    InitAssetPack,
    ReGengXin,
    LoadLogin,
    InitFramework,
    InitManagers,
    InitSchemeMgr,
    InitABTestMgr,
    InitLuaMgr,
    InitLuaUIMgr,
    InitSceneMgr,
    InitModules,
    GameInit,
    GameInitConfig,
    GameInitEscInit,
    GameInitPoolInit,
    GameInitLevelInit,
    GameInitInitShader,
    NetLogin,
    Hall,
    HallShow
};
enum class LaunchTrackerStageType { Start, End };

/// Tells in the log how long the stages of the start take, until the hall is shown.
namespace LaunchTrackerMgr {

/// The start begins.
void Init();
void Mark(LaunchTrackerStage pStage, LaunchTrackerStageType pType);
void Mark(const std::string& pStage, LaunchTrackerStageType pType);
// Stages that may also come after the start. One can begin only once.
void MarkStart(const std::string& pName);
void MarkEnd(const std::string& pName);

/// A stage that lasts as long as this object.
struct [[nodiscard]] Stage {
    explicit Stage(LaunchTrackerStage pStage) : mStage(pStage) { Mark(mStage, LaunchTrackerStageType::Start); }
    ~Stage() { Mark(mStage, LaunchTrackerStageType::End); }
    Stage(const Stage&) = delete;

private:
    const LaunchTrackerStage mStage;
};

}  // namespace LaunchTrackerMgr
}  // namespace Tolvar
