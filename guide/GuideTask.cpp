/*
 * Runs tutorials as two nested state machines, both going from Waiting over Running to Finished.
 * The tutorial waits for its own condition, shows the shared GuideView and then updates its
 * present step once a frame until the last one ends, it is skipped or it is aborted. A step shows
 * its things on the view and sets locks on the level through GuideApi and the module's
 * DynamicGuide. An ordinary finish may leave locks, mask and finger in place for the next step, as
 * the configuration says, while an abort opens the level again. The order matters: states change
 * before things are taken away and before events go out.
 */
#include "guide/GuideTask.h"

#include "board/model/RunningLevel.h"
#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "guide/GuideModule.h"
#include "guide/GuideView.h"
#include "ids/GlobalEvent.h"
#include "lua/LuaMgr.h"
#include "lua_ui/windows/LuaUIMgr.h"

using ZelFramework::GlobalEvent;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Guide {

using Engine::NameOf;
using ZelFramework::Format;
using ZelFramework::HLog;

// A missing observer gives an empty text, so its line drops out of the dump altogether.
static std::string Describe(const char* pText, const std::unique_ptr<IGuideObserver>& pObserver) {
    return pObserver ? Format(pText, NameOf(pObserver->Id)) : "";
}

// ---- A step

GuideSingleTask::GuideSingleTask(GuideModule& pContext, const GuideTaskConfig& pTask, int pIndex)
    : Config(pTask.Tasks[static_cast<size_t>(pIndex)]), mContext(pContext), mTask(pTask), mIndex(pIndex) {
    // Without a condition the observer stays null, and OnUpdate takes null as already met. The
    // finish observer is treated likewise: a step whose one is null ends in the very update in
    // which it begins.
    if (Config.ActivateCondition != GuideCondition::None) {
        mActivateObserver = CreateObserver(pContext, Config.ActivateCondition, pTask, &Config);
    }
    mFinishObserver = CreateObserver(pContext, Config.FinishCondition, pTask, &Config);
}

std::string GuideSingleTask::ToString() const {
    return Format("子任务({0}):\nState: {1}\nBelongTask: {2}\n", mIndex, NameOf(State), mTask.GuideId) +
           Describe("ActivateObserver: {0}\n", mActivateObserver) + Describe("FinishObserver: {0}\n", mFinishObserver);
}

bool GuideSingleTask::Guides() const {
    // Asked anew on each call, so once the game state is no longer LevelGoing, HoldLocks, Finish
    // and Abort leave the level's locks alone.
    return Config.IsInLevelGoingGuide && RunningLevel::Get().GetGameState() == GameState::LevelGoing;
}

bool GuideSingleTask::CanBeDone() const {
    const auto* windows = ZelFramework::Core::LuaUIMgr::Instance();
    // Only the hall is judged. In another game state, or before there is a window manager, the
    // step counts as one that can be done.
    if (!windows || RunningLevel::Get().GetGameState() != GameState::Hall) {
        return true;
    }
    const std::string& button = Config.FinishCondition == GuideCondition::ClickToggle ? Config.SingleClickTogglePath
                                                                                      : Config.SingleClickBtnPath;
    // The window is the first part of the path: "Shop/List/BtnBuy" gives "Shop", and a path
    // without a slash is taken whole because find then returns npos. With no path at all the
    // tutorial's own UIName stands in.
    const std::string window = button.empty() ? mTask.UIName : button.substr(0, button.find('/'));
    // The && belongs to the last branch alone. A name the manager does not know is taken for
    // something on the land, so GameHall has to be on top and the script has to report the ground
    // as seen.
    return windows->Knows(window) ? windows->IsOnTop(window)
                                  : windows->IsOnTop("GameHall") && LuaMgr::Call<bool>("Ground.IsSeen");
}

GuideTaskState GuideSingleTask::OnUpdate() {
    // CanShow comes first, so the activation condition is not even asked while the board that the
    // step needs is missing.
    if (State == GuideTaskState::Waiting && mContext.View->CanShow(Config) &&
        (!mActivateObserver || mActivateObserver->CheckCondition())) {
        // A step that is covered at this moment stays Waiting with IsLost set. Nothing has been
        // shown yet, so the next update simply tries again.
        IsLost = !CanBeDone();
        if (IsLost) {
            return State;
        }
        Begin();
    }
    if (State == GuideTaskState::Running) {
        HoldLocks();
        if (!mFinishObserver || mFinishObserver->CheckCondition()) {
            // Finish comes before the event, so when it is published the step is already Finished
            // and has cleared the view.
            Finish();
            ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_GuideSingleTaskFinish, mTask.GuideId, mIndex);
        } else {
            IsLost = !CanBeDone();
        }
    }
    return State;
}

void GuideSingleTask::Begin() {
    State = GuideTaskState::Running;
    // Operation is set either way, so a lock left by the step before ends here unless this step
    // wants it too. Logic and the dynamic guide are only closed at this point; opening them again
    // is left to the end of a step.
    Config.LockLevelOperation ? GuideApi::LockEliminateOperation() : GuideApi::UnlockEliminateOperation();
    if (Config.LockLevelLogic) {
        GuideApi::AllowEliminateLogic(false);
    }
    if (Config.LockLevelDynamicGuide) {
        mContext.DynamicGuide.IsCanProcessDynamicGuide = false;
    }
    GuideView& view = *mContext.View;
    view.SetUIMaskInLevel(Config.LockUIOperationInLevel);
    if (Config.HideSkipButton) {
        // No step switches the button on again. Only the start of a tutorial does that, so hiding
        // it here also holds for the steps that follow.
        view.BtnSkip->SetActive(false);
    }
    ShowPopWnd();
    view.ShowArrow(Config.Arrow, Config.ArrowUpPosition, Config.ArrowDownPosition);
    view.ShowMask(Config, mContext.DynamicGuide.FillHintGPos());
    if (Config.IsHighlightUI) {
        for (const std::string& path : Config.HighlightUIPaths) {
            // What HighlighUI returns is kept because Clear needs it to put the part of the
            // interface back.
            mHighlightDataCache.push_back(GuideApi::HighlighUI(path, view.GetHighlightUIOrder()));
        }
    }
    if (Config.FingerAnimType != FingerAnim::None) {
        view.PlayFingerAnim(Config.FingerAnimType, GetFingerPosition());
    }
    if (Config.IsDynamicGuideInLevel) {
        GuideApi::SetMatchHint(false);
    }
    ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_GuideSingleTaskBegin, mTask.GuideId, mIndex);
}

void GuideSingleTask::ShowPopWnd() {
    if (Config.PopWnd.empty()) {
        return;
    }
    GuideView& view = *mContext.View;
    const auto& hint = mContext.DynamicGuide.CurHintData;
    if (Config.IsDynamicGuideInLevel && hint) {
        // Only the height of the converted grid is used and x stays 0, the middle of the view. If
        // the highest row of the hint lies at y 120 and the offset is 150, the window is placed at
        // (0, 270).
        const float above = view.GPos2AnchoredPos({GuideApi::GetMaxGridRow(*hint), 0}).y;
        view.ShowPopWnd(Config.PopWnd, Config.TxtContent, {0, above + Config.PopWndPositionYOffset});
    } else if (Config.HighlightBoardType == BoardHighlight::Obstacle) {
        const std::vector<GridPosition> grids = view.HighlightedGrids(Config);
        // Obstacles in rows 2, 5 and 3 give row 5. The maximum of an empty range is undefined, so
        // a board without the obstacle falls back to row 0.
        const int top = grids.empty() ? 0 : std::ranges::max(grids, {}, &GridPosition::Row).Row;
        view.ShowPopWnd(Config.PopWnd, Config.TxtContent,
                        {0, view.GPos2AnchoredPos({top, 0}).y + Config.PopWndPositionYOffset});
    } else {
        // Only this place was written down by hand and has to be fitted to the screen; the two
        // above are computed from the board as it stands.
        view.ShowPopWnd(Config.PopWnd, Config.TxtContent, view.AdjustAnchoredPos(Config.PopWndPosition));
    }
}

glm::vec2 GuideSingleTask::GetFingerPosition() const {
    const GuideView& view = *mContext.View;
    switch (Config.FinishCondition) {
        case GuideCondition::ClickButton:
        case GuideCondition::ClickToggle:
            // Here FingerPosition is an offset from the node. Without the automatic placing it is
            // the place itself and goes through AdjustAnchoredPos at the end.
            if (Config.IsAutoSetFingerPositionByUIPath) {
                return view.GetUIAnchoredPos(Config.AutoSetFingerPositionByUIPath) + Config.FingerPosition;
            }
            break;
        case GuideCondition::ClickGrid:
        case GuideCondition::SetOff:
            if (Config.IsAutoSetFingerPosition) {
                return view.GPos2AnchoredPos(Config.SingleClickGridPos);
            }
            break;
        case GuideCondition::SwapGrid:
            if (Config.IsAutoSetFingerPosition) {  // on the upper or right one, from where the animations are drawn
                // The same pair gives the same grid whichever way it is written: a swap upwards
                // returns its end, the same swap downwards its beginning, and both are the upper
                // grid.
                const GridPosition way = Config.SwapGridPosEnd - Config.SwapGridPosBegin;
                const bool isUpOrRight = way == GridPosition::Up || way == GridPosition::Right;
                return view.GPos2AnchoredPos(isUpOrRight ? Config.SwapGridPosEnd : Config.SwapGridPosBegin);
            }
            break;
        default:
            // The remaining conditions name no grid or button from which a place could be derived,
            // so asking for one is reported and the finger goes to the middle.
            if (Config.IsAutoSetFingerPosition) {
                HLog::Error("手指动画相关配置参数设置有误! FinishCondition:{0}, FingerAnimType:{1}",
                            Config.FinishCondition, Config.FingerAnimType);
                return glm::vec2(0);
            }
    }
    return view.AdjustAnchoredPos(Config.FingerPosition);
}

// Repeated in each update while the step runs, so a lock that something else has opened in the
// meantime is closed again. It only tightens, except for rewards, which are set to the configured
// value both ways.
void GuideSingleTask::HoldLocks() {
    if (Guides()) {
        if (Config.LockLevelOperation) {
            GuideApi::LockEliminateOperation();
        }
        if (Config.LockLevelLogic) {
            GuideApi::AllowEliminateLogic(false);
        }
        if (Config.LockUIOperationInLevel) {
            mContext.View->SetUIMaskInLevel(true);
        }
        if (Config.LockLevelDynamicGuide) {
            mContext.DynamicGuide.IsCanProcessDynamicGuide = false;
        }
        if (Config.HideMatchHint) {
            GuideApi::SetMatchHint(false);
        }
        GuideApi::AllowGiveReward(Config.AllowGiveReward);
    }
    constexpr float HintInterval = 3;
    const auto& hint = mContext.DynamicGuide.CurHintData;
    // The order of the conditions counts. Time runs down only while there is a hint, and the level
    // is asked last, so a hint that falls due while the level is busy plays as soon as it is
    // Running again. The time starts at 0, hence the first hint comes at once; later, 0.01 s left
    // and a frame of 0.016 s give -0.006, the hint plays and the wait is 3 s again.
    if (Config.ShowDynamicGuide && hint && (mHintTime -= Engine::Clock::DeltaTime()) <= 0 &&
        RunningLevel::Get().GetLevelState() == Eliminate::LevelState::Running) {
        mHintTime = HintInterval;
        GuideApi::PlayHint(*hint);
    }
}

void GuideSingleTask::Finish() {
    // Skipping also calls this on steps that have not begun. Their settings for afterwards still
    // reach the level, in the order of the steps, so the last one that guides in the level
    // decides. Clear is kept for a step that was Running, as the others have put nothing on the
    // view.
    const bool hasBegun = std::exchange(State, GuideTaskState::Finished) == GuideTaskState::Running;
    if (Guides()) {
        Config.LockLevelOperationAfterFinished ? GuideApi::LockEliminateOperation()
                                               : GuideApi::UnlockEliminateOperation();
        GuideApi::AllowEliminateLogic(!Config.LockLevelLogicAfterFinished);
        mContext.View->SetUIMaskInLevel(Config.LockUIOperationInLevelAfterFinished);
        mContext.DynamicGuide.IsCanProcessDynamicGuide = !Config.LockLevelDynamicGuideAfterFinished;
        GuideApi::SetMatchHint(true);
        GuideApi::AllowGiveReward(Config.AllowGiveRewardAfterFinished);
        if (Config.AllowSetLevelStateToRunningAfterFinished) {
            GuideApi::ContinueLevelStart();
        }
    }
    if (hasBegun) {
        Clear(true);
    }
}

void GuideSingleTask::Abort() {
    // The tutorial aborts its finished steps too. Those may still release the level, but their
    // things on the view are not cleared a second time.
    const bool hasBegun = std::exchange(State, GuideTaskState::Finished) == GuideTaskState::Running;
    if (Guides()) {  // also what an earlier step has left locked for this one
        GuideApi::UnlockEliminateOperation();
        GuideApi::AllowEliminateLogic(true);
        mContext.View->SetUIMaskInLevel(false);
        GuideApi::SetMatchHint(true);
        GuideApi::AllowGiveReward(true);
        if (Config.AllowSetLevelStateToRunningAfterFinished) {
            GuideApi::ContinueLevelStart();
        }
    }
    if (hasBegun) {
        Clear(false);
    }
}

// With true, mask and finger may stay for the next step if the configuration says so; with false
// they go regardless. Window, arrows and highlights go in both cases.
void GuideSingleTask::Clear(bool pKeepsWhatItMay) {
    GuideView& view = *mContext.View;
    view.HidePopWnd(Config.PopWnd);
    view.ShowArrow(ArrowType::None);
    if (!pKeepsWhatItMay || Config.IsHideMaskAfterFinish) {
        view.HideMask(Config.Mask);
    }
    if (Config.FinishCondition == GuideCondition::ClickAnyWhere) {
        // ShowMask only ever raises this flag, so without lowering it here later taps would still
        // be told as Global_ClickAnyWhere.
        view.IsClickAnyWhereObserved = false;
        Engine::InputFeed::IgnoreFurtherTaps();  // a double tap that closes the hint would select a booster below it
    }
    for (const HighlighUIData& data : mHighlightDataCache) {
        GuideApi::ResetHighlighUI(data);
    }
    mHighlightDataCache.clear();
    if (!pKeepsWhatItMay || Config.IsHideFingerAfterFinish) {
        view.PlayFingerAnim(FingerAnim::None);
    }
    if (Config.IsDynamicGuideInLevel) {
        mContext.DynamicGuide.OnHintCompleted(mTask);
    }
}

// ---- The tutorial

GuideCompositeTask::GuideCompositeTask(GuideModule& pContext, const GuideTaskConfig& pConfig)
    : Config(pConfig),
      mContext(pContext),
      mActivateObserver(CreateObserver(pContext, pConfig.ActivateCondition, pConfig)),
      mSkipObserver(pConfig.IsCanSkip ? CreateObserver(pContext, GuideCondition::Skip, pConfig) : nullptr) {
    // The steps create their observers in their constructors, so the observers of later steps
    // exist from the start, long before their turn.
    for (size_t i = 0; i < pConfig.Tasks.size(); ++i) {
        mChildren.push_back(std::make_unique<GuideSingleTask>(pContext, pConfig, static_cast<int>(i)));
    }
}

std::string GuideCompositeTask::ToString() const {
    std::string text = Format("引导任务({0}):\nState: {1}\nRunningTaskIndex: {2}\nSubTask:\n", Config.GuideId,
                              NameOf(State), mRunningTaskIndex);
    for (const auto& step : mChildren) {
        text += step->ToString();
    }
    return text + Describe("ActivateObserver: {0}\n", mActivateObserver) +
           Describe("SkipObserver: {0}\n", mSkipObserver);
}

const GuideSingleTask* GuideCompositeTask::RunningStep() const {
    // After the last step the index equals the number of steps, which is why it is checked before
    // it is used.
    const GuideSingleTask* step = mRunningTaskIndex < mChildren.size() ? mChildren[mRunningTaskIndex].get() : nullptr;
    return step && step->State == GuideTaskState::Running ? step : nullptr;
}

// Needs at least one step, and must not be called again once it has returned Finished, because the
// index then lies behind the last step.
GuideTaskState GuideCompositeTask::OnUpdate() {
    if (State == GuideTaskState::Waiting) {
        // Unless it may start during another tutorial, a running one holds this back before its
        // own condition is looked at. Once begun, it goes on to its first step in the same update.
        if ((!Config.IsCanTriggerInOtherGuide && mContext.CheckIsRunningGuideTask()) || !IsActivated()) {
            return State;
        }
        State = GuideTaskState::Running;
        mContext.View->Show();
        if (Config.IsCanSkip) {  // else the button may belong to another one
            mContext.View->BtnSkip->SetActive(true);
        }
        ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_GuideBegin, Config.GuideId);
        HLog::Debug("{0}", ToString());
    }
    // Skipping is looked at first, so it wins in a frame in which the step would have finished as
    // well.
    if (mSkipObserver && mSkipObserver->CheckCondition()) {
        OnSkip();
    } else if (GuideSingleTask& step = *mChildren[mRunningTaskIndex]; step.OnUpdate() == GuideTaskState::Finished) {
        // At most one step ends per update, and the next one has its first update a frame later.
        // With three steps the index goes from 2 to 3 at the end, which equals the size and means
        // over.
        const bool isOver = ++mRunningTaskIndex == mChildren.size();
        // A level that has begun may go on after a restart, on a board for which the first steps no longer hold.
        if (isOver || step.Config.AllowSetLevelStateToRunningAfterFinished) {
            GuideApi::SetGuideTaskFinished(Config.GuideId);
        }
        if (isOver) {
            End(GlobalEvent::Global_GuideFinish);
        }
    }
    return State;
}

void GuideCompositeTask::OnSkip() {
    // Starts at the present step, so those already finished are not finished twice. The index ends
    // behind the last step, and RunningStep returns null from then on.
    for (; mRunningTaskIndex < mChildren.size(); ++mRunningTaskIndex) {
        mChildren[mRunningTaskIndex]->OnSkip();
    }
    End(GlobalEvent::Global_GuideSkip);
}

void GuideCompositeTask::End(int pEventId) {
    // Set before the module is told, so that OnTaskEnded finds this tutorial already Finished. The
    // event goes out last.
    State = GuideTaskState::Finished;
    mContext.OnTaskEnded();
    ZelDriver::GlobalEventSvc->Publish(pEventId, Config.GuideId);
}

void GuideCompositeTask::Abort() {
    // A tutorial that still waits just becomes Finished: it has shown nothing and locked nothing.
    // Unlike End, this publishes no event.
    if (std::exchange(State, GuideTaskState::Finished) == GuideTaskState::Running) {
        for (const auto& step : mChildren) {
            step->Abort();
        }
        mContext.OnTaskEnded();
    }
}

}  // namespace Tolvar::Guide
