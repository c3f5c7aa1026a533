/*
 * Fills in the steps that ZelDriver leaves to the game: its services, managers and modules, its
 * content, configuration and audio, and the marks for launch tracking. Each override hands its
 * step to the object in charge.
 */
#include "game/GameDriver.h"

#include "audio/AudioController.h"
#include "engine/assets/Packages.h"
#include "game/GameRoot.h"
#include "game/Managers.h"
#include "guide/GuideModule.h"
#include "level/DDAModule.h"
#include "level/EliminateModule.h"
#include "lua/LuaMgr.h"
#include "resources/AssetNames.h"
#include "resources/PoolResService.h"
#include "telemetry/launch/LaunchTrackerMgr.h"

namespace Tolvar {

void GameDriver::Internal_RegisterAll_Services() {
    Register_Service<Res::PoolResService>();
    // GlobalResSvc is resolved from the registration just above, so that must come first;
    // CameraMgr loads its pictures through it.
    GlobalResSvc = CreateIocContainer(ZelFramework::HEnum::ContextType::Global)
                       .Resolve<ZelFramework::Core::IService, Res::PoolResService>();
}

void GameDriver::Internal_RegisterAll_Managers() {
    Register_Manager<Managers>();
}

void GameDriver::Internal_RegisterAll_Modules() {
    Register_Module<EliminateModule>();
    Register_Module<Guide::GuideModule>();
    Register_Module<DDAModule>();
}

void GameDriver::Internal_InitAssetPack(std::function<void(std::string)> pCompleted) {
    // The cleanup precedes the start of the packages, and bad content is dropped after it.
    GameRoot::Instance().Versions().CoverInstallCleanup();
    Engine::Packages::Start();  // without downloads, what ships counts
    GameRoot::Instance().Versions().DropBadContent();
    // An empty error text reports success, before this function returns.
    pCompleted("");
}

void GameDriver::Internal_InitAssetNames() {
    assetpack::RefreshAssetNames();
}

void GameDriver::Internal_LoadConfig() {
    GameRoot::Instance().LoadConfig();
}

void GameDriver::Internal_InitAudio() {
    AudioController::Instance().Init();
}

void GameDriver::Internal_BeginStage(const std::string& pStage) {
    LaunchTrackerMgr::Mark(pStage, LaunchTrackerStageType::Start);
}

void GameDriver::Internal_EndStage(const std::string& pStage) {
    LaunchTrackerMgr::Mark(pStage, LaunchTrackerStageType::End);
}

// GameRoot::OnQuit gets here through the driver's Dispose.
void GameDriver::Internal_Dispose() {
    LuaMgr::DisposeLuaEnv();
}

}  // namespace Tolvar
