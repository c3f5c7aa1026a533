/*
 * Keeps the tutorials that are still to be learned, drives them on late updates and tells the
 * board which moves they allow. A refresh reads the configuration of a group and passes it to
 * Teach, which drops the old tasks and makes new ones for what is unfinished. Between updates,
 * events of the level break off running tasks, and a broken-off task is replaced at once by a
 * fresh one in the same place. DynamicGuide gets the same configurations and is updated after the
 * tasks. Until the overlay has been created, updates do nothing.
 */
#include "guide/GuideModule.h"

#include "board/model/BoardEvents.h"
#include "board/model/RunningLevel.h"
#include "board/model/components/Managers.h"
#include "board/pipeline/EcsController.h"
#include "engine/assets/Assets.h"
#include "engine/core/Settings.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "platform/SDKMgr.h"
#include "resources/IResService.h"

#include <algorithm>

using ZelFramework::GlobalEvent;
using ZelFramework::Value;
using ZelFramework::Core::IResService;
using ZelFramework::Core::LuaUIMgr;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Guide {

// The direction does not matter: if the step names A and B, both A to B and B to A match, while A
// to C does not.
bool IsSwapOf(const GuideSingleTaskConfig& pStep, GridPosition pBegin, GridPosition pEnd) {
    const GridPosition from = pStep.SwapGridPosBegin, to = pStep.SwapGridPosEnd;
    return (pBegin == from && pEnd == to) || (pBegin == to && pEnd == from);
}

void GuideModule::Internal_Init() {
    SDKMgr::EventRecord({"GuideModuleInit"});
    // The count outlives a session; a player without a stored value starts at 0.
    ChargeUseCount = GuideApi::GetDataInt(static_cast<int>(GuideDataType::ChargeUseCount), 0);
    ZelDriver::GlobalEventSvc->Subscribe<&GuideModule::OnBeforeChangeRelease>(GlobalEvent::Global_BeforeChangeRelease,
                                                                              *this);
    // One handler serves three endings and tells them apart by the event's number.
    for (int over :
         {GlobalEvent::Global_EliLevelSuccess, GlobalEvent::Global_EliLevelNoStep, GlobalEvent::Global_EliLevelDead}) {
        ZelDriver::GlobalEventSvc->Subscribe<&GuideModule::OnLevelOver>(over, *this);
    }
    RunningLevel::Get().EventSvc->Subscribe<&GuideModule::OnStepUse>(ZelFramework::EliminateEvent::Eli_Step_Use, *this);
    DynamicGuide.Init();
}

void GuideModule::Internal_Dispose() {
    // Tasks go while the event service is still there, because event observers unsubscribe from it
    // in their destructors.
    DynamicGuide.Dispose();
    mTaskLst.clear();
    // The overlay exists only if InitGuideView has been called.
    if (View) {
        View->Owner().Destroy();
    }
    ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
    RunningLevel::Get().EventSvc->UnsubscribeByTarget(this);
}

void GuideModule::InitGuideView(Eliminate::BoardView& pBoard) {
    View = LuaUIMgr::CreateIn(ZelFramework::HEnum::UILayer::Guide, "template_ui_guideview")->Get<GuideView>();
    View->Board = &pBoard;
}

// ---- The tasks

void GuideModule::RefreshGuideTasks(int pGroup) {
    const auto read = [](int pOfGroup) { return IResService::LoadText("GuideConfig" + std::to_string(pOfGroup)); };
    // For group 3 this tries GuideConfig3, then GuideConfig1, and at last an empty object, so that
    // missing data still gives something to parse.
    const std::optional<std::string> own = read(pGroup);
    Teach(Engine::DataFile(own ? *own : read(1).value_or("{}"), "GuideConfig").Root().As<GuideConfig>());
}

void GuideModule::Teach(GuideConfig pConfig) {
    // Running tasks are ended through Abort before the list is emptied; merely dropping them would
    // skip that. The list is emptied before mConfig is replaced, since observers keep references
    // into the configuration.
    AbortAllGuideTask();
    mTaskLst.clear();
    mConfig = std::make_shared<GuideConfig>(std::move(pConfig));
    // These pointers lead into mConfig, not into the parameter, which has been moved from. They
    // stay valid until the next call replaces mConfig.
    std::vector<const GuideTaskConfig*> left;
    for (const GuideTaskConfig& task : mConfig->TaskCfg) {
        if (!GuideApi::CheckGuideTaskFinished(task.GuideId)) {
            left.push_back(&task);
        }
    }
    DynamicGuide.RefreshGuideTasks(*mConfig, left);
    for (const GuideTaskConfig* task : left) {
        mTaskLst.push_back(std::make_shared<GuideCompositeTask>(*this, *task));
    }
}

/// Tasks are updated from the last to the first. One may do anything meanwhile, also replace the list.
void GuideModule::OnLateUpdate() {
    ModuleBase::OnLateUpdate();
    if (!IsEnable || !View) {
        return;
    }
    for (size_t i = mTaskLst.size(); i-- > 0;) {
        // The index is checked again because an update may have shortened the list. If three tasks
        // become one while the last is updated, index 1 is passed over and index 0 is the new
        // task. The copied pointer keeps a task alive even if its own update removes it from the
        // list.
        const auto task = i < mTaskLst.size() ? mTaskLst[i] : nullptr;
        if (task && task->OnUpdate() == GuideTaskState::Finished) {
            // Erased by identity, not by index, as the list may have changed during the update; if
            // the task is gone already, nothing happens.
            std::erase(mTaskLst, task);
        } else if (task && task->IsLost()) {
            AbortAllGuideTask();  // it begins again when it is asked for
        }
    }
    DynamicGuide.OnLateUpdate(std::ranges::any_of(mTaskLst, [](const auto& pTask) {
        return pTask->State == GuideTaskState::Running &&
               pTask->Config.ActivateCondition == GuideCondition::DynamicGuideInLevel;
    }));
    // Comes after the tasks, so that a tutorial which began in this update still holds the level
    // back.
    LetLevelBegin();
}

// Begins with each configured tutorial as finished and then overwrites those still in the list, so
// finished means configured but no longer listed. Without a configuration the map has just what
// the list gives.
std::map<int, GuideTaskState> GuideModule::GetTaskStates() const {
    std::map<int, GuideTaskState> states;
    for (const GuideTaskConfig& task : mConfig ? mConfig->TaskCfg : std::vector<GuideTaskConfig>()) {
        states[task.GuideId] = GuideTaskState::Finished;
    }
    for (const auto& task : mTaskLst) {
        states[task->Config.GuideId] = task->State;
    }
    return states;
}

bool GuideModule::CheckIsRunningGuideTask() const {
    return std::ranges::count(mTaskLst, GuideTaskState::Running, &GuideCompositeTask::State) > 0;
}

// The skip button stays while some running task can be skipped, and the overlay goes once none
// runs. View is used unchecked, so it must exist by then.
void GuideModule::OnTaskEnded() {
    const auto canSkip = [](const auto& pTask) {
        return pTask->State == GuideTaskState::Running && pTask->Config.IsCanSkip;
    };
    View->BtnSkip->SetActive(std::ranges::any_of(mTaskLst, canSkip));
    if (!CheckIsRunningGuideTask()) {
        View->Hide();
    }
}

void GuideModule::AbortAllGuideTask() {
    AbortAllBut([](const GuideCompositeTask&) { return false; });
}

// Replaces each running task that is not spared by a new one with the same configuration, so that
// it begins at its first step next time. Waiting tasks stay as they are. The loop walks mTaskLst
// itself, so Abort must neither add to the list nor remove from it. The test is a plain function
// pointer: a lambda passed here cannot capture anything.
void GuideModule::AbortAllBut(bool (*pIsSpared)(const GuideCompositeTask& pTask)) {
    for (auto& task : mTaskLst) {
        if (task->State == GuideTaskState::Running && !pIsSpared(*task)) {
            task->Abort();
            task = std::make_shared<GuideCompositeTask>(*this, task->Config);
            DynamicGuide.Add(task->Config);
        }
    }
}

void GuideModule::ClearGuideData() {
    // Lives to the end of the function and so spans both clearings.
    const Engine::Settings::OneWrite together;
    GuideApi::ClearData();
    ChargeUseCount = 0;
    DynamicGuide.ClearGuideData();
}

void GuideModule::OnBeforeChangeRelease(int, const Value&, const Value&) {
    if (RunningLevel::Get().GetLevelState() == Eliminate::LevelState::Running) {
        // Raised before it is saved: the first release stores 1, the value that the FirstCharge
        // observer looks for. Releases outside a running level do not count.
        GuideApi::SaveDataInt(static_cast<int>(GuideDataType::ChargeUseCount), ++ChargeUseCount);
    }
}

// ---- The level

/// A tutorial of its board would lie above whatever comes then, and wait for ever. What waits for a win has it.
void GuideModule::OnLevelOver(int pEventId, const Value&, const Value&) {
    if (pEventId != GlobalEvent::Global_EliLevelSuccess) {
        return AbortAllGuideTask();
    }
    AbortAllBut([](const GuideCompositeTask& pTask) {
        // A task may have no running step, and is then broken off like the rest.
        const GuideSingleTask* step = pTask.RunningStep();
        return step && step->Config.FinishCondition == GuideCondition::LevelSuccess;
    });
}

/// What is taught about moves does not stay over one. The player has touched the screen since he was shown it, or was
/// shown it when his move had begun, or is about to be shown it.
void GuideModule::OnStepUse(int, const Value&, const Value&) {
    if (!DynamicGuide.CurHintData || !View) {
        return;
    }
    if (View->IsTouched && !DynamicGuide.IsWaiting()) {
        // Steps that wait for ClickAnyWhere take this as their click and can end in the usual way;
        // nothing is aborted here.
        ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_ClickAnyWhere);
        return;
    }
    // Here the hint is withdrawn, and only tasks for DynamicGuideInLevel are broken off; other
    // tutorials go on over the move.
    DynamicGuide.TakeBack();
    AbortAllBut([](const GuideCompositeTask& pTask) {
        return pTask.Config.ActivateCondition != GuideCondition::DynamicGuideInLevel;
    });
}

// Looks at unfinished tutorials whatever their state, so one that has not yet begun counts too.
// The level number must be equal.
bool GuideModule::CheckIsValidEnterLevelGuide(int pLevel) const {
    return std::ranges::any_of(mTaskLst, [&](const auto& pTask) {
        return pTask->Config.ActivateCondition == GuideCondition::EnterLevel && pTask->Config.LevelId == pLevel;
    });
}

/// One that waits for a tutorial which does not come, or is over: another one held it back, or the level has several
/// boards and waits at each. One that is played again goes on when it did.
void GuideModule::LetLevelBegin() const {
    Eliminate::EcsEnv* env = Eliminate::EcsController::MainEnv();
    // Called on each update that gets this far, so it must do nothing unless the level is really
    // waiting.
    if (!env || !env->Context.Has<Eliminate::GuideMgr>() || !env->Context.Get<Eliminate::GuideMgr>().IsWaited) {
        return;
    }
    // A record to be played again decides for itself when the level goes on.
    if (const auto* record = env->Game.GetReshowDatas(); record && !record->empty()) {
        return;
    }
    const int level = GuideApi::GetLevel();
    if (std::ranges::none_of(mTaskLst, [&](const auto& pTask) {
            // A tutorial holds the level back while it runs or once its condition has been met;
            // one that merely waits for its event does not.
            return pTask->Config.ActivateCondition == GuideCondition::EnterLevel && pTask->Config.LevelId == level &&
                   (pTask->State == GuideTaskState::Running || pTask->IsActivated());
        })) {
        GuideApi::ContinueLevelStart();
    }
}

// Takes the first running task, in the order of the list, whose step waits for one of four actions
// on the board. Steps with other conditions restrict nothing, and null means that everything is
// allowed.
const GuideSingleTaskConfig* GuideModule::DecidingStep() const {
    for (const auto& task : mTaskLst) {
        const GuideSingleTask* step = task->State == GuideTaskState::Running ? task->RunningStep() : nullptr;
        if (step && (step->Config.FinishCondition == GuideCondition::ClickGrid ||
                     step->Config.FinishCondition == GuideCondition::SetOff ||
                     step->Config.FinishCondition == GuideCondition::SwapGrid ||
                     step->Config.FinishCondition == GuideCondition::ClickAnyGrid)) {
            return &step->Config;
        }
    }
    return nullptr;
}

bool GuideModule::CheckIsAllowLevelOperation_Swap(GridPosition pBegin, GridPosition pEnd) const {
    const GuideSingleTaskConfig* step = DecidingStep();
    // A SwapGrid step allows its own pair, in either direction. A SetOff step allows a swap that
    // has its grid at one end. While a step waits for ClickGrid or ClickAnyGrid, no swap is
    // allowed.
    return !step || (step->FinishCondition == GuideCondition::SwapGrid && IsSwapOf(*step, pBegin, pEnd)) ||
           (step->FinishCondition == GuideCondition::SetOff &&
            (pBegin == step->SingleClickGridPos || pEnd == step->SingleClickGridPos));
}

bool GuideModule::CheckIsAllowLevelOperation_Click(GridPosition pPosition) const {
    const GuideSingleTaskConfig* step = DecidingStep();
    if (!step) {
        return true;
    }
    switch (step->FinishCondition) {
        case GuideCondition::ClickGrid:
        case GuideCondition::SetOff: return step->SingleClickGridPos == pPosition;
        case GuideCondition::ClickAnyGrid: return std::ranges::count(step->SingleClickGrids, pPosition) > 0;
        // What is left is SwapGrid, during which clicks are refused.
        default: return false;
    }
}

}  // namespace Tolvar::Guide
