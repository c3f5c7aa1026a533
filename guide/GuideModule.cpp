#include "guide/GuideModule.h"

#include "board/model/LevelData.h"
#include "board/model/components/Managers.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "board/view/BoardView.h"
#include "engine/assets/Assets.h"
#include "engine/core/Settings.h"
#include "framework/core/EventIds.h"
#include "framework/events/EventService.h"
#include "guide/GuideView.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "resources/AssetNames.h"

#include <algorithm>

using ZelFramework::GlobalEvent;
using ZelFramework::Value;
using ZelFramework::Core::LuaUIMgr;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Guide {

using namespace Eliminate;

namespace {

std::string SaveKey(int pGuideId) {
    return "GuideModule_" + std::to_string(pGuideId);
}

/// With nothing above the board.
bool HasBegun(EcsEnv& pEnv) {
    return pEnv.Context.Has<LevelStateMgr>() && pEnv.LogicApi->GetLevelState() == LevelState::Running &&
           pEnv.LogicApi->GetUseStep() == 0 && LuaUIMgr::Instance()->GetCurrentPopupCount() == 0;
}

}  // namespace

GuideModule::GuideModule() {
    sInstance = this;
}
GuideModule::~GuideModule() {
    sInstance = nullptr;
}

void GuideModule::Internal_Init() {
    ZelDriver::GlobalEventSvc->Subscribe<&GuideModule::OnSwap>(GlobalEvent::Global_Eli_Swap, *this);
    ZelDriver::GlobalEventSvc->Subscribe<&GuideModule::OnClickMask>(GlobalEvent::Global_ClickGuideMask, *this);
}

void GuideModule::Internal_Dispose() {
    ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
    View = nullptr;
}

void GuideModule::InitGuideView(BoardView& pBoard) {
    mEnv = &pBoard.GetPool().Env;
    View = std::make_unique<GuideView>(pBoard);
}

void GuideModule::RefreshGuideTasks(int pABTestId) {
    AbortAllGuideTask();
    const std::string path = assetpack::GetAssetPathByName("GuideConfig");
    const Engine::DataFile file(Engine::LoadAsset(path).value_or("{}"), path);
    mTaskLst = file.Root().As<GuideConfig>().TaskCfg;
    std::erase_if(mTaskLst, [&](const GuideTaskConfig& pTask) {
        const bool isForAll = pTask.ABTestIds.empty() || std::ranges::count(pTask.ABTestIds, pABTestId) > 0;
        return !isForAll || Engine::Settings::Get().GetInt(SaveKey(pTask.GuideId)) == 1;
    });
}

bool GuideModule::CheckIsAllowLevelOperation_Swap(GridPosition pBegin, GridPosition pEnd) const {
    const GridPosition from = mMove ? mMove->CurPos : pBegin, to = mMove ? mMove->CurPos + mMove->Dir : pEnd;
    return (pBegin == from && pEnd == to) || (pBegin == to && pEnd == from);
}

void GuideModule::OnLateUpdate() {
    ModuleBase::OnLateUpdate();
    if (!View || mTaskLst.empty()) {
        return;
    }
    const bool hasBegun = HasBegun(*mEnv);
    if (mRunning && !hasBegun) {
        AbortAllGuideTask();
    } else if (!mRunning && hasBegun && mEnv->InputApi->AllowInputFrameLoop() && mEnv->FallDownApi->State.IsBoardStable) {
        const auto task = std::ranges::find_if(mTaskLst, [&](const GuideTaskConfig& pTask) {
            return pTask.LevelId <= 0 || pTask.LevelId == mEnv->CurLevelData->Level;
        });
        if (task != mTaskLst.end()) {
            Begin(*task);
        }
    }
}

void GuideModule::Begin(const GuideTaskConfig& pTask) {
    if (pTask.FinishCondition == GuideTaskConfig::Finish::Swap) {
        HintApi& hints = *mEnv->HintApi;
        const std::vector<HintData> moves = hints.TryFindHints({});
        std::vector<HintData> simple = moves;
        std::erase_if(simple, [](const HintData& pMove) { return pMove.HintType != HintType::Synthetise_Normal; });
        if (!hints.SelectHints(simple) && !hints.SelectHints(moves)) {
            return;
        }
        mMove = hints.State.Shown.front();
        hints.EnableHint(false);  // other moves
        hints.PlayHintAnim();
    }
    mRunning = &pTask;
    View->Show(pTask, mMove ? &*mMove : nullptr);
    ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_GuideBegin, pTask.GuideId);
}

void GuideModule::AbortAllGuideTask() {
    if (mMove) {
        mEnv->HintApi->HintCancel();
        mEnv->HintApi->EnableHint(true);
        mMove.reset();
    }
    mRunning = nullptr;
    if (View) {
        View->Hide();
    }
}

void GuideModule::OnSwap(int, const Value&, const Value&) {
    if (mMove) {
        Finish(GlobalEvent::Global_GuideFinish);
    }
}

void GuideModule::OnClickMask(int, const Value&, const Value&) {
    if (mRunning) {
        Finish(mMove ? GlobalEvent::Global_GuideSkip : GlobalEvent::Global_GuideFinish);
    }
}

void GuideModule::Finish(int pEventId) {
    const int id = mRunning->GuideId;
    AbortAllGuideTask();
    std::erase_if(mTaskLst, [&](const GuideTaskConfig& pTask) { return pTask.GuideId == id; });
    if (pEventId == GlobalEvent::Global_GuideFinish) {
        Engine::Settings::Get().SetInt(SaveKey(id), 1);
    }
    ZelDriver::GlobalEventSvc->Publish(pEventId, id);
}

}  // namespace Tolvar::Guide
