/*
 * Gives tutorials their access to the interface and the played level, and saves their progress.
 * HighlighUI raises a node found by FindNode and returns a record, which the caller keeps and
 * hands to ResetHighlighUI to undo it. Functions that act on the level ask Level() first and do
 * nothing, or answer false, when it is null. Saved entries share one key prefix, and the entry
 * OfAll stands in for numbers that have none of their own.
 */
#include "guide/GuideApi.h"

#include "board/model/LevelData.h"
#include "board/model/RunningLevel.h"
#include "board/pipeline/EcsController.h"
#include "board/pipeline/LevelStages.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/RewardApi.h"
#include "engine/core/Settings.h"
#include "engine/render/Particles.h"
#include "engine/ui/Canvas.h"
#include "framework/logging/HLog.h"
#include "lua_ui/windows/LuaUIMgr.h"

#include <algorithm>

using Engine::Canvas;
using Engine::SceneObject;
using ZelFramework::HLog;

namespace Tolvar::Guide {

using namespace Eliminate;

// ---- The interface

SceneObject* GuideApi::FindNode(const std::string& pUIPath) {
    const auto* windows = ZelFramework::Core::LuaUIMgr::Instance();
    // "Level/Cav_top" is split into the window "Level" and the path "Cav_top" in it. A name
    // without a slash finds no node, even if the window exists.
    const size_t slash = pUIPath.find('/');
    const SceneObject* window = windows ? windows->GetWindow(pUIPath.substr(0, slash)) : nullptr;
    SceneObject* node = window && slash != std::string::npos ? window->Find(pUIPath.substr(slash + 1)) : nullptr;
    if (!node) {
        HLog::Error("路径错误, uiPath : {0}", pUIPath);
    }
    return node;
}

HighlighUIData GuideApi::HighlighUI(const std::string& pUIPath, int pSortingOrder) {
    HighlighUIData data;
    data.Node = FindNode(pUIPath);
    // The record then has an empty Node and no particles, and ResetHighlighUI can take it without
    // effect.
    if (!data.Node) {
        return data;
    }
    // Has to be asked before GetOrAdd, after which there is a canvas in either case.
    data.HasCanvas = data.Node->Get<Canvas>();
    auto& canvas = data.Node->GetOrAdd<Canvas>();
    data.IsOverrideSorting = std::exchange(canvas.OverrideSorting, true);
    data.SortingOrder = std::exchange(canvas.Order, pSortingOrder);
    data.AddParticalOrder = pSortingOrder;
    for (auto* particles : data.Node->GetAllInChildren<Engine::ParticleSystem>()) {
        // Adds instead of setting, so particles keep their order among themselves: 1 and 3 raised
        // by 100 become 101 and 103.
        particles->Order += pSortingOrder;
        data.Particles.emplace_back(particles);
    }
    return data;
}

// If a node with a canvas of its own was raised twice, undo the later raise first, because its
// record holds the values of the earlier one.
void GuideApi::ResetHighlighUI(const HighlighUIData& pData) {
    for (const auto& particles : pData.Particles) {
        // The particles or the node may have gone since they were raised, so each handle is
        // tested.
        if (particles) {
            particles->Order -= pData.AddParticalOrder;
        }
    }
    auto* canvas = pData.Node ? pData.Node->Get<Canvas>() : nullptr;
    if (canvas && pData.HasCanvas) {
        canvas->OverrideSorting = pData.IsOverrideSorting;
        canvas->Order = pData.SortingOrder;
    } else if (canvas) {
        // The canvas was added by HighlighUI, so it goes away again.
        pData.Node->Remove(*canvas);
    }
}

// ---- The level

/// Null outside levels.
static EcsEnv* Level() {
    EcsEnv* env = EcsController::MainEnv();
    const bool isPlayed = RunningLevel::Get().GetGameState() == GameState::LevelGoing;
    // An environment alone is not enough: the game must be in a level, and its context must
    // already hold the level's state.
    return env && isPlayed && env->Context.Has<LevelStateMgr>() ? env : nullptr;
}

int GuideApi::GetLevel() {
    // Falls back to the running level's number also when the level's data is not there yet.
    return Level() && Level()->CurLevelData ? Level()->CurLevelData->Level : RunningLevel::Get().GetLevel();
}

// False can mean a moving board or no level at all.
bool GuideApi::CheckEliBoardIsStable() {
    return Level() && Level()->LogicApi->CheckBoardIsStable();
}

bool GuideApi::HasSpecialPiece(GridPosition pPosition) {
    const Entity* grid = Level() ? Level()->LogicApi->GetGrid(pPosition) : nullptr;
    return grid && LogicApi::CheckHasProp(*grid);
}

void GuideApi::SetOff(GridPosition pPosition) {
    if (Level()) {
        Level()->InputApi->ProcessOperation(pPosition, GridPosition::Zero);
    }
}

void GuideApi::LockEliminateOperation() {
    if (Level()) {
        Level()->InputApi->LockOperation();
    }
}

void GuideApi::UnlockEliminateOperation() {
    if (Level() && !Level()->LogicApi->CheckGoalsAllComplete()) {
        Level()->InputApi->UnlockOperation();
    }
}

void GuideApi::AllowEliminateLogic(bool pAllow) {
    if (Level()) {
        EcsController::Main()->AllowLogicFrameLoop = pAllow;
    }
}

void GuideApi::AllowGiveReward(bool pAllow) {
    if (Level()) {
        Level()->RewardApi->State.EnableGiveReward = pAllow;
    }
}

void GuideApi::ContinueLevelStart() {
    // A level that does not wait for the guide must not be told that its guide stage is complete.
    if (Level() && Level()->Context.Get<GuideMgr>().IsWaited) {
        LevelStages::OnGuideStageCompleted(*Level());
    }
}

void GuideApi::SetMatchHint(bool pOn) {
    if (EcsEnv* env = Level()) {
        if (!pOn) {
            // Cancels the current hint before hints are disabled.
            env->HintApi->HintCancel();
        }
        env->HintApi->EnableHint(pOn);
    }
}

void GuideApi::PlayHint(const HintData& pHint) {
    // The animation plays only if the hint was accepted as the selection.
    if (Level() && Level()->HintApi->SelectHints({pHint})) {
        Level()->HintApi->PlayHintAnim();
    }
}

int GuideApi::GetMaxGridRow(const HintData& pHint) {
    // A swap from row 4 with a Dir.Row of -1 and points in rows 4 and 6 gives 6.
    int highest = std::max(pHint.CurPos.Row, pHint.CurPos.Row + pHint.Dir.Row);
    for (GridPosition point : pHint.Points) {
        highest = std::max(highest, point.Row);
    }
    return highest;
}

// ---- What is saved

constexpr std::string_view SavePrefix = "GuideModule_";

static std::string SaveKey(std::string_view pKeyId) {
    return std::string(SavePrefix).append(pKeyId);
}
/// Holds for all numbers that are not saved themselves.
static const std::string OfAll = SaveKey("All");

int GuideApi::GetDataInt(int pKeyId, int pDefault) {
    const Engine::Settings& settings = Engine::Settings::Get();
    // The number's own entry wins, then OfAll, then pDefault. After SetAllFinished, a task that
    // has no entry gives 1.
    return settings.GetInt(SaveKey(std::to_string(pKeyId)), settings.GetInt(OfAll, pDefault));
}

void GuideApi::SaveDataInt(int pKeyId, int pValue) {
    Engine::Settings::Get().SetInt(SaveKey(std::to_string(pKeyId)), pValue);
}

std::string GuideApi::GetDataStr(int pKeyId, std::string_view pDefault) {
    // Texts have no common entry: without one of its own, a number gives pDefault.
    return Engine::Settings::Get().GetText(SaveKey(std::to_string(pKeyId)), pDefault);
}

void GuideApi::SaveDataStr(int pKeyId, std::string_view pValue) {
    Engine::Settings::Get().SetText(SaveKey(std::to_string(pKeyId)), pValue);
}

bool GuideApi::CheckGuideTaskFinished(int pTaskId) {
    return GetDataInt(pTaskId, 0) == 1;
}

void GuideApi::SetGuideTaskFinished(int pTaskId) {
    SaveDataInt(pTaskId, 1);
}

void GuideApi::SetAllFinished() {
    // One entry covers all tasks without their own, including any added to the configuration
    // later.
    Engine::Settings::Get().SetInt(OfAll, 1);
}

void GuideApi::ClearData() {
    Engine::Settings& settings = Engine::Settings::Get();
    // Lives to the end of the function and so spans all the writes of the loop.
    const Engine::Settings::OneWrite together;
    // OfAll and the entries of SaveDataStr have the prefix too. They are set to 0, not removed, so
    // afterwards a number that had an entry gives 0 and not the caller's default.
    for (const std::string& saved : settings.Keys(SavePrefix)) {
        settings.SetInt(saved, 0);
    }
}

}  // namespace Tolvar::Guide
