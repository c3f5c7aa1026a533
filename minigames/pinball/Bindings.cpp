#include "minigames/pinball/Bindings.h"

#include "lua/LuaMgr.h"
#include "minigames/pinball/PinBallBlockShadows.h"
#include "minigames/pinball/PinBallDebugPanel.h"
#include "minigames/pinball/PinBallEffectManager.h"
#include "minigames/pinball/PinBallGameManager.h"
#include "minigames/pinball/PinBallMgr.h"
#include "minigames/pinball/PinBallPowerupManager.h"
#include "minigames/pinball/PinBallShakeController.h"
#include "minigames/pinball/TurretController.h"

using Engine::Script;
using Engine::ScriptRef;
using Tolvar::MiniGames::ToInt;
using Tolvar::MiniGames::ToList;
using ZelFramework::Value;

namespace PinBall {
namespace {

// Scripts keep the blocks of a saved game as {{cellId = 3, hp = 2}, …}.
std::vector<SavedBlock> ReadBlocks(const Value& pList) {
    std::vector<SavedBlock> blocks;
    for (const Value& entry : ToList(pList)) {
        if (!entry.Is<std::shared_ptr<ScriptRef>>()) {
            continue;
        }
        const auto record = entry.As<std::shared_ptr<ScriptRef>>();
        const auto read = [&](const char* pName) {
            const Value value = record->Get<Value>(pName).value_or(Value());
            return value ? std::optional(ToInt(value)) : std::nullopt;
        };
        blocks.push_back({read("cellId"), read("hp")});
    }
    return blocks;
}

std::vector<std::map<std::string, int>> WriteBlocks(const PinBallGameManager& pManager) {
    std::vector<std::map<std::string, int>> list;
    for (const SavedBlock& block : pManager.ExportAliveBlocksForSave()) {
        list.push_back({{"cellId", *block.cellId}, {"hp", *block.hp}});
    }
    return list;
}

void Bind(Script& pScript) {
    using Manager = PinBallGameManager;
    auto manager = pScript.Class<Manager, Engine::Component>("PinBallGameManager");
    manager.Function("Instance", [] { return Manager::Instance.Get(); })
        .Method("LoadLevel", &Manager::LoadLevel)
        .Method("BuildLevelFromSave",
                [](Manager& pManager, int pIndex, const Value& pBlocks) {
                    return pManager.BuildLevelFromSave(pIndex, ReadBlocks(pBlocks));
                })
        .Method("ExportAliveBlocksForSave", &WriteBlocks)
        .Method("SetCurrentGuideLineVal", &Manager::SetCurrentGuideLineVal)
        .Method("GetCurrentGuideLineVal", &Manager::GetCurrentGuideLineVal)
        .Method("GetCurrentLevelTargetCountFromConfig", &Manager::GetCurrentLevelTargetCountFromConfig)
        .ReadOnly("CurrentLevelIndex", &Manager::CurrentLevelIndex)
        .Method("GetRemainingBlockCount", &Manager::GetRemainingBlockCount)
        .Method("GetTargetBlockCount", &Manager::GetTargetBlockCount)
        .Method("GetInitialTargetBlockCount", &Manager::GetInitialTargetBlockCount)
        .Method("GetComboCount", &Manager::GetComboCount)
        .ReadOnly("BallsFired", &Manager::BallsFired)
        .Method("SetCanFire", [](Manager& pManager, bool pCan) { pManager.CanFire = pCan; })
        .ReadOnly("CanFire", &Manager::CanFire)
        .Method("RecycleAllMarbles", &Manager::RecycleAllMarbles)
        .Method("PauseAllMarbles", [](Manager& pManager) { pManager.PauseAllMarbles(true); })
        .Method("ResumeAllMarbles", [](Manager& pManager) { pManager.PauseAllMarbles(false); })
        .Method("GetMovingMarbleCount", &Manager::GetMovingMarbleCount)
        .Method("GetActiveMarbleCount", &Manager::GetActiveMarbleCount)
        .Method("ClearAimGuide", &Manager::ClearAimGuide)
        .Method("SetStagePerShotConfig", &Manager::SetStagePerShotConfig)
        .Method("GetStageMarblesPerShot", &Manager::GetStageMarblesPerShot)
        .Method("GetStageTokensPerShot", &Manager::GetStageTokensPerShot)
        .Method("ClearStagePerShotConfig", [](Manager& pManager) { pManager.SetStagePerShotConfig(0, 0); })
        .Method("SetStageLuckyShotRules", &Manager::SetStageLuckyShotRules)
        .Method("ClearStageLuckyShotRules", &Manager::ClearStageLuckyShotRules)
        .Method("SetStageDynamicDeflectionRules", &Manager::SetStageDynamicDeflectionRules)
        .Method("ClearStageDynamicDeflectionRules", &Manager::ClearStageDynamicDeflectionRules)
        .Method("RefreshCameraOrthographicSizes", &Manager::RefreshCameraOrthographicSizes)
        .Method("FitCamerasToUIRect",
                [](Manager& pManager, Engine::ObjectOf pTarget) { pManager.FitCamerasToUIRect(pTarget.Object); })
        .Method("RefreshPinBallFill", &Manager::RefreshPinBallFill)
        .Method("DarkenNextPinBallFill", &Manager::DarkenNextPinBallFill)
        .Method("ResetPinBallFill", &Manager::ResetPinBallFill)
        .Method("HideShowHiddenObjects", &Manager::HideShowHiddenObjects)
        .Method("PlaySwitchLevelEffect", &Manager::PlaySwitchLevelEffect)
        .Method("CompleteSwitchLevelEffect", &Manager::CompleteSwitchLevelEffect)
        .Method("ShowDebugPanel", [](Manager&) {
            if (PinBallDebugPanel* panel = PinBallDebugPanel::Instance) {
                panel->OnTitleClick();
            }
        });

    // Each event as SetOnLevelClearedCallback(function) and RemoveOnLevelClearedCallback(function).
    const auto event = [&](const std::string& pName, auto pSignal) {
        manager.Method(("Set" + pName + "Callback").c_str(),
                       [=](Manager& pManager, ScriptRef pHandler) { (pManager.*pSignal).Join(std::move(pHandler)); });
        manager.Method(("Remove" + pName + "Callback").c_str(),
                       [=](Manager& pManager, const ScriptRef& pHandler) { (pManager.*pSignal).Leave(pHandler); });
    };
    event("OnLevelRewardSettlement", &Manager::OnLevelRewardSettlement);
    event("OnLevelCleared", &Manager::OnLevelCleared);
    event("OnTargetBlockEliminated", &Manager::OnTargetBlockEliminated);
    event("OnComboChanged", &Manager::OnComboChanged);
    event("OnMarblesFired", &Manager::OnMarblesFired);
    event("OnAimStarted", &Manager::OnAimStarted);
    event("OnFireBlocked", &Manager::OnFireBlocked);
    event("OnMaxMarblesReached", &Manager::OnMaxMarblesReached);
    event("OnSuperBallFired", &Manager::OnSuperBallFired);
    event("OnPowerupTriggered", &Manager::OnPowerupTriggered);
    event("OnDynamicDeflectionResult", &Manager::OnDynamicDeflectionResult);
    event("OnMarbleKilled", &Manager::OnMarbleKilled);
    event("OnVisibilityChanged", &Manager::OnVisibilityChanged);
    pScript.Class<PinBallConfig, Engine::Asset>("PinBallConfig").Fields();
    pScript.Class<PinBallLevelLoader, Engine::Component>("PinBallLevelLoader").Fields();
    manager.Fields();

    pScript.Function("LuaHelper.PinBallLevelCount", [] {
        const Manager* game = Manager::Instance;  // none outside its scene
        return game && game->levelManifest ? game->levelManifest->Count() : 0;
    });
    pScript.Function("PinBallMgr.OnPreload", [](int pLevel, int pGuideLine, std::function<void()> pDone) {
        PinBallMgr::Instance().OnPreload(pLevel, pGuideLine, std::move(pDone));
    });
}

}  // namespace

void Register() {
    Engine::RegisterComponent<PinBallGameManager>("PinBallGameManager");
    Engine::RegisterComponent<PinBallLevelLoader>("PinBallLevelLoader");
    Engine::RegisterComponent<PinBallBlock>("PinBallBlock");
    Engine::RegisterComponent<PinBallBlockShadows>("PinBallBlockShadows");
    Engine::RegisterComponent<PinBallController>("PinBallController");
    Engine::RegisterComponent<PinBallDebugPanel>("PinBallDebugPanel");
    Engine::RegisterComponent<PinBallEffectManager>("PinBallEffectManager");
    Engine::RegisterComponent<PinBallPowerupManager>("PinBallPowerupManager");
    Engine::RegisterComponent<PinBallShakeController>("PinBallShakeController");
    Engine::RegisterComponent<TurretController>("TurretController");
    Engine::RegisterComponent<AimGuideController>("AimGuideController");
    Tolvar::LuaMgr::Offer(&Bind);
}

}  // namespace PinBall
