/*
 * Opens the marble game to the engine and to Lua scripts. Register names the components for the
 * engine and offers BindLevels and Bind to LuaMgr; those two describe the classes, tables and
 * functions that scripts see. Around them stand small adapters that turn script values into the
 * manager's types and back: saved blocks and marbles, lists of hit objects, scene objects that
 * have to carry a certain component. Level data read through PinBallMgr is handed over as copies.
 * Events run through the manager's signals, which scripts join and leave by pairs of methods and
 * can partly raise themselves.
 */
#include "minigames/pinball/Bindings.h"

#include "engine/scene/Scene.h"
#include "framework/logging/QsDebug.h"
#include "lua/LuaMgr.h"
#include "minigames/pinball/PinBallBlockShadows.h"
#include "minigames/pinball/PinBallDebugPanel.h"
#include "minigames/pinball/PinBallDisplayColorService.h"
#include "minigames/pinball/PinBallEffectManager.h"
#include "minigames/pinball/PinBallGameManager.h"
#include "minigames/pinball/PinBallMgr.h"
#include "minigames/pinball/PinBallPowerupManager.h"
#include "minigames/pinball/PinBallShakeController.h"
#include "minigames/pinball/TurretController.h"

using Engine::Script;
using Engine::ScriptRef;
using Tolvar::MiniGames::ScriptSignal;
using Tolvar::MiniGames::ToInt;
using Tolvar::MiniGames::ToList;
using ZelFramework::Value;

namespace PinBall {
namespace {

// Scripts keep the blocks of a saved game as {{cellId = 3, hp = 2}, …}.
std::vector<SavedBlock> ReadBlocks(const Value& pList) {
    std::vector<SavedBlock> blocks;
    for (const Value& entry : ToList(pList)) {
        // Entries that hold no script reference are left out without a message; the rest of the
        // list is still read.
        if (!entry.Is<std::shared_ptr<ScriptRef>>()) {
            continue;
        }
        const auto record = entry.As<std::shared_ptr<ScriptRef>>();
        // A missing field becomes an empty optional instead of 0, so the manager can tell an
        // unknown hp from one that is 0: {cellId = 3} gives 3 and nothing.
        const auto read = [&](const char* pName) {
            const Value value = record->Get<Value>(pName).value_or(Value());
            return value ? std::optional(ToInt(value)) : std::nullopt;
        };
        // The order is that of SavedBlock's members. A record that lacks both fields is passed on
        // as well, so BuildLevelFromSave has to cope with empty ones.
        blocks.push_back({read("cellId"), read("hp")});
    }
    return blocks;
}

// The counterpart of ReadBlocks, with the same two keys. Both optionals are dereferenced
// unchecked, so ExportAliveBlocksForSave must fill cellId and hp in each block it returns.
std::vector<std::map<std::string, int>> WriteBlocks(const PinBallGameManager& pManager) {
    std::vector<std::map<std::string, int>> list;
    for (const SavedBlock& block : pManager.ExportAliveBlocksForSave()) {
        list.push_back({{"cellId", *block.cellId}, {"hp", *block.hp}});
    }
    return list;
}

// A saved marble is a list: type, place, velocity, colour.
using Record = std::vector<Value>;

// Flattens each marble to nine values: 0 is the type, 1 to 3 the place, 4 to 6 the velocity, 7 the
// colour's id and 8 its hex text. RestoreMarble reads by these positions, so both have to change
// together, and saved games with them.
std::vector<Record> WriteMarbles(const PinBallGameManager& pManager) {
    std::vector<Record> list;
    for (const auto& [type, place, velocity, colorId, colorHex] : pManager.ExportMarblesForSave()) {
        list.push_back({type, place.x, place.y, place.z, velocity.x, velocity.y, velocity.z, colorId, colorHex});
    }
    return list;
}

void RestoreMarble(PinBallGameManager& pManager, const Record& pMarble) {
    // A record of another length is skipped without a message, since the fixed positions below
    // would miss their values or run past the end.
    if (pMarble.size() == 9) {
        // Reads three numbers in a row from pAt on: vector(1) takes 1, 2 and 3 for the place,
        // vector(4) takes 4, 5 and 6 for the velocity.
        const auto vector = [&](size_t pAt) {
            return glm::vec3(pMarble[pAt].As<float>(), pMarble[pAt + 1].As<float>(), pMarble[pAt + 2].As<float>());
        };
        pManager.RestoreMarble({pMarble[0].As<PinBallType>(), vector(1), vector(4), pMarble[7].As<std::string>(),
                                pMarble[8].As<std::string>()});
    }
}

// Gives scripts the rules as tables with named fields. They are built anew for each call, so
// changing them does not change the manager's rules.
std::vector<std::map<std::string, Value>> WriteLuckyRules(const PinBallGameManager& pManager) {
    std::vector<std::map<std::string, Value>> list;
    for (const PinBallSuperChanceRule& rule : pManager.GetStageLuckyShotRules()) {
        list.push_back({{"name", rule.name},
                        {"minBlocks", rule.minBlocks},
                        {"maxBlocks", rule.maxBlocks},
                        {"chance", rule.chance}});
    }
    return list;
}

// An object without a PinBallBlock gives false and the manager is not asked. The marble is not
// checked here: the manager gets whatever Get finds for it.
bool TryOnSameColorHit(PinBallGameManager& pManager, Engine::ObjectOf pMarble, Engine::ObjectOf pBlock) {
    auto* block = pBlock.Get<PinBallBlock>();
    return block && pManager.TryOnSameColorHit(pMarble.Get<PinBallController>(), *block);
}

/// Does nothing with objects that are no marbles.
auto OfMarble(void (PinBallGameManager::*pMethod)(Engine::SceneObject&)) {
    // The method pointer is captured by value because the returned function is called long after
    // OfMarble has ended. The manager's method gets the scene object, not the controller, which is
    // only looked up as a test.
    return [pMethod](PinBallGameManager& pManager, Engine::ObjectOf pMarble) {
        if (pMarble.Get<PinBallController>()) {
            (pManager.*pMethod)(*pMarble.Object);
        }
    };
}

// The list has the numbers of objects that have been hit already, and gets those that are hit now.
void TriggerLineClear(PinBallGameManager& pManager, const std::string& pAxis, int pLine, int pSkippedId,
                      const ScriptRef& pHitIds, int pDepth) {
    // The reference itself is not converted; it is put into a helper table, because reading a
    // field as a vector also answers whether there is a list at all.
    const ScriptRef holder = Tolvar::LuaMgr::LuaEnv->NewTable();
    holder.Set("list", pHitIds);
    const auto known = holder.Get<std::vector<int>>("list");  // none for nil
    // The set drops duplicates and sorts, so the script's list may come back in another order: {7,
    // 3, 7} with 5 newly hit returns as {3, 5, 7}.
    std::set<int> hit;
    if (known) {
        hit.insert(known->begin(), known->end());
    }
    // Any axis but "col" gives false, so a misspelt one is treated like a row. Ids found here are
    // added to the set, which is why it is a variable of its own. Without a list from the script
    // it starts empty.
    pManager.TriggerLineClear({pAxis == "col", pLine, pSkippedId, glm::vec3(0)}, hit, pDepth);
    // Writes into the script's own table, so that a chain of clears sharing one list sees what
    // earlier ones have hit. With nil there is nothing to write to and the ids are dropped.
    if (known) {
        pHitIds.Assign(std::vector<int>(hit.begin(), hit.end()));
    }
}

// A copy: all games share what has been read.
std::shared_ptr<PinBallLevelData> CopyOf(const std::shared_ptr<const PinBallLevelData>& pLevel) {
    // The level holds its strings and lists by value, so the copy is complete and a script may
    // change it freely. No level stays null.
    return pLevel ? std::make_shared<PinBallLevelData>(*pLevel) : nullptr;
}

// Binds the data classes of a level and the table PinBallMgr. Functions that can be passed on
// unchanged are given directly; lambdas stand where a result has to be copied or an instance
// looked up.
void BindLevels(Script& pScript) {
    pScript.Class<PinBallBoardData>("PinBallBoardData").Fields();
    pScript.Class<PinBallPaletteEntry>("PinBallPaletteEntry").Fields();
    pScript.Class<PinBallBlockData>("PinBallBlockData").Fields();
    pScript.Class<PinBallLevelData>("PinBallLevelData").Fields();
    pScript.Class<PinBallBlockShadows, Engine::Component>("PinBallBlockShadows").Fields();

    pScript.Table("PinBallMgr")
        .Function("OnStart", [] { PinBallMgr::Instance(); })
        .Function("OnPreload", &PinBallMgr::OnPreload)
        .Function("OnGetBoardItemConfigInfo",
                  [](int pLevel, int pGuideLine) {
                      return CopyOf(PinBallMgr::Instance().OnGetBoardItemConfigInfo(pLevel, pGuideLine));
                  })
        .Function("OnLoadBoardItemConfigInfo",
                  [](int pLevel, int pGuideLine, const std::string& pJson) {
                      return CopyOf(PinBallMgr::Instance().OnLoadBoardItemConfigInfo(pLevel, pGuideLine, pJson));
                  })
        .Function("ReloadBoardItemConfigInfoForEditor",
                  [](int, int) {
                      // The function exists so that scripts can call it anywhere, but here it only
                      // logs that reloading needs the editor, and answers false whatever the level
                      // and guide line.
                      ZelFramework::QsDebug::LogWarning("======> [PinBall] 重新加载关卡 JSON 仅支持 Engine Editor",
                                                        "PinBall");
                      return false;
                  })
        .Function("OnGetBlockShadowLogic",
                  [] {
                      // Searches the scene at each call and takes the first one found, or null
                      // when there is none. Callers that need it often should keep the result.
                      const auto shadows = Engine::Scene::FindAll<PinBallBlockShadows>();
                      return shadows.empty() ? nullptr : shadows.front();
                  })
        .Function("GetPreloadCountPerFrame", &PinBallMgr::GetPreloadCountPerFrame)
        .Function("OnGetPinBallSparkMaxActiveCount", &PinBallMgr::OnGetPinBallSparkMaxActiveCount)
        .Function("OnGetColorBlockDestroyMaxActiveCount", &PinBallMgr::OnGetColorBlockDestroyMaxActiveCount)
        .Function("OnCanRecalculateBlockShadowOnDestroyed", &PinBallMgr::OnCanRecalculateBlockShadowOnDestroyed)
        .Function("OnGetBlockShadowRecalculateIntervalFrames", [] { return PinBallBlockShadows::RecalculateFrames; });
}

// Binds the manager with its events, then the panel, assets and settings around it. Lambdas adapt
// what scripts pass where a method's own signature does not fit.
void Bind(Script& pScript) {
    using Manager = PinBallGameManager;
    auto manager = pScript.Class<Manager, Engine::Component>("PinBallGameManager");
    // OnSameColorHit is TryOnSameColorHit without the answer, and ClearStagePerShotConfig sets
    // both numbers to 0. BallsFired and CanFire are bound read-only, with IncrementBallsFired and
    // SetCanFire for changing them. CurrentLevelData copies the whole level at each read, so
    // scripts should keep it in a local instead of reading it in a loop.
    manager.Function("Instance", [] { return Manager::Instance.Get(); })
        .Method("LoadLevel", &Manager::LoadLevel)
        .Method("BuildLevelFromSave",
                [](Manager& pManager, int pIndex, const Value& pBlocks) {
                    return pManager.BuildLevelFromSave(pIndex, ReadBlocks(pBlocks));
                })
        .Method("ExportAliveBlocksForSave", &WriteBlocks)
        .Method("ExportMarblesForSave", &WriteMarbles)
        .Method("RestoreMarble", &RestoreMarble)
        .ReadOnly("Config", &Manager::config)
        .Method("SetCurrentGuideLineVal", &Manager::SetCurrentGuideLineVal)
        .Method("GetCurrentGuideLineVal", &Manager::GetCurrentGuideLineVal)
        .Method("GetCurrentLevelTargetCountFromConfig", &Manager::GetCurrentLevelTargetCountFromConfig)
        .Field("CurrentLevelIndex", &Manager::CurrentLevelIndex)
        .Method("GetRemainingBlockCount", &Manager::GetRemainingBlockCount)
        .Method("GetTargetBlockCount", &Manager::GetTargetBlockCount)
        .Method("GetInitialTargetBlockCount", &Manager::GetInitialTargetBlockCount)
        .Method("GetComboCount", &Manager::GetComboCount)
        .Method("IncrementCombo", &Manager::IncrementCombo)
        .Method("DecrementRemainingBlockCount", &Manager::DecrementRemainingBlockCount)
        .ReadOnly("BallsFired", &Manager::BallsFired)
        .Method("IncrementBallsFired", [](Manager& pManager) { ++pManager.BallsFired; })
        .Property("CurrentLevelData", [](const Manager& pManager) { return CopyOf(pManager.CurrentLevelData()); })
        .Method("TryOnSameColorHit", &TryOnSameColorHit)
        .Method("OnSameColorHit", [](Manager& pManager, Engine::ObjectOf pMarble,
                                     Engine::ObjectOf pBlock) { TryOnSameColorHit(pManager, pMarble, pBlock); })
        .Method("NotifyBlockDestroyed",
                [](Manager& pManager, Engine::ObjectOf pBlock) {
                    // Objects without a PinBallBlock are ignored, so the manager can rely on a
                    // real block.
                    if (const auto* block = pBlock.Get<PinBallBlock>()) {
                        pManager.NotifyBlockDestroyed(*block);
                    }
                })
        .Method("TriggerLineClear", &TriggerLineClear)
        .Method(
            "OnPowerupHitByLaser",
            [](Manager& pManager, const std::string& pPowerup, const glm::vec3& pPosition, int pX, int pY, int pDepth) {
                // Parse turns an unknown name into Normal, so a misspelt powerup reaches the
                // manager as that and not as an error.
                pManager.OnPowerupHitByLaser(BlockTypeUtils::Parse(pPowerup), pPosition, {pX, pY}, pDepth);
            })
        .Method("RegisterMarble", OfMarble(&Manager::RegisterMarble))
        .Method("RemoveMarble", OfMarble(&Manager::RemoveMarble))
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
        .Method("GetStageLuckyShotRules", &WriteLuckyRules)
        .Method("ClearStageLuckyShotRules", &Manager::ClearStageLuckyShotRules)
        .Method("SetStageDynamicDeflectionRules", &Manager::SetStageDynamicDeflectionRules)
        .Method("ClearStageDynamicDeflectionRules", &Manager::ClearStageDynamicDeflectionRules)
        .Property("DynamicDeviateRule", [](const Manager& pManager) { return pManager.DynamicDeviateRule(); })
        .Property("DynamicTendencyRule", [](const Manager& pManager) { return pManager.DynamicTendencyRule(); })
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
            // Without a panel the call does nothing, so scripts need not ask first.
            if (PinBallDebugPanel* panel = PinBallDebugPanel::Instance) {
                panel->OnTitleClick();
            }
        });

    // Each event as SetOnLevelClearedCallback(function) and RemoveOnLevelClearedCallback(function).
    const auto join = [&](const std::string& pAdd, const std::string& pRemove, auto pSignal) {
        manager.Method(pAdd.c_str(),
                       [=](Manager& pManager, ScriptRef pHandler) { (pManager.*pSignal).Join(std::move(pHandler)); });
        // Leaving takes the handler itself, so a script has to keep the function it joined with.
        manager.Method(pRemove.c_str(),
                       [=](Manager& pManager, const ScriptRef& pHandler) { (pManager.*pSignal).Leave(pHandler); });
    };
    // Builds the names from the event's: "OnAimStarted" gives SetOnAimStartedCallback and
    // RemoveOnAimStartedCallback. Renaming an event here therefore breaks the scripts that use it.
    const auto event = [&](const std::string& pName, auto pSignal) {
        join("Set" + pName + "Callback", "Remove" + pName + "Callback", pSignal);
    };
    // Scripts can tell most of them, too.
    const auto notify = [&]<class... Args>(const char* pName, ScriptSignal<Args...> Manager::*pSignal) {
        // The parameters are deduced from the signal's type, so the script method takes exactly
        // what the signal passes on and follows it when that changes.
        manager.Method(pName, [=](Manager& pManager, Args... pArgs) { (pManager.*pSignal)(pArgs...); });
    };
    event("OnLevelRewardSettlement", &Manager::OnLevelRewardSettlement);
    event("OnLevelCleared", &Manager::OnLevelCleared);
    event("OnTargetBlockEliminated", &Manager::OnTargetBlockEliminated);
    event("OnBlocksHit", &Manager::OnBlocksHit);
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
    // A second pair of names for the signal bound just above. Both pairs reach the same handlers.
    join("AddVisibilityChangedListener", "RemoveVisibilityChangedListener", &Manager::OnVisibilityChanged);
    // Reward settlement, cleared levels, eliminated targets, hit blocks, combo changes and killed
    // marbles get no such method: scripts can listen to these but not raise them by a Notify call.
    notify("NotifyMarblesFired", &Manager::OnMarblesFired);
    notify("NotifyAimStarted", &Manager::OnAimStarted);
    notify("NotifyFireBlocked", &Manager::OnFireBlocked);
    notify("NotifySuperBallFired", &Manager::OnSuperBallFired);
    notify("NotifyPowerupTriggered", &Manager::OnPowerupTriggered);
    notify("NotifyDynamicDeflectionResult", &Manager::OnDynamicDeflectionResult);
    notify("NotifyVisibilityChanged", &Manager::OnVisibilityChanged);
    // Not bound through notify, because the script gives no number: listeners get the manager's
    // own count of active marbles at that moment.
    manager.Method("NotifyMaxMarblesReached",
                   [](Manager& pManager) { pManager.OnMaxMarblesReached(pManager.GetActiveMarbleCount()); });
    pScript.Class<PinBallDebugPanel, Engine::Component>("PinBallDebugPanel");
    // Looked up at each read, so scripts see the current panel, or none.
    manager.Property("debugPanel", [](const Manager&) { return PinBallDebugPanel::Instance.Get(); });
    pScript.Class<PinBallLevelManifest, Engine::Asset>("PinBallLevelManifest").Fields();
    pScript.Class<PinBallBlockTemplateMap, Engine::Asset>("PinBallBlockTemplateMap").Fields();
    pScript.Class<PinBallBlockMeshConfig, Engine::Asset>("PinBallBlockMeshConfig").Fields();
    pScript.Class<PinBallColorCalibrationProfile, Engine::Asset>("PinBallColorCalibrationProfile").Fields();
    pScript.Class<PinBallFillLayout>("PinBallFillLayout").Fields();
    pScript.Class<DynamicDeflectionRule>("DynamicDeflectionRule").Fields();
    pScript.Class<PinBallShakeProfile>("PinBallShakeProfile").Fields();
    pScript.Class<PinBallConfig, Engine::Asset>("PinBallConfig").Fields();
    pScript.Class<PinBallLevelLoader, Engine::Component>("PinBallLevelLoader").Fields();
    manager.Fields();

    pScript.Function("LuaHelper.PinBallLevelCount", [] {
        // Counts the manifest's entries, not the highest level number: entries for levels 1, 2 and
        // 5 give 3. Without a game or manifest it is 0.
        const Manager* game = Manager::Instance;  // none outside its scene
        return game && game->levelManifest ? game->levelManifest->Count() : 0;
    });
}

}  // namespace

// The names given here equal those in the Class calls for the types that have both, and should
// stay equal. The two binders are handed over as functions; nothing here runs them.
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
    Tolvar::LuaMgr::Offer(&BindLevels);
    Tolvar::LuaMgr::Offer(&Bind);
}

}  // namespace PinBall
