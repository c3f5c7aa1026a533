/*
 * Turns a condition from the configuration into an object that says, when asked, whether it has
 * been met. CreateObserver chooses among three kinds: one listens for an event and tests it by a
 * row of the Events table, one asks a function each time, and one watches a special piece and
 * helps to set it off. The listening kinds subscribe at their first question and unsubscribe when
 * destroyed. A new condition therefore needs either a row in the table or a case in
 * CreateObserver.
 */
#include "guide/GuideObserver.h"

#include "board/model/RunningLevel.h"
#include "engine/core/Clock.h"
#include "engine/core/Strings.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "guide/GuideApi.h"
#include "guide/GuideModule.h"
#include "ids/GlobalEvent.h"

#include <algorithm>

using ZelFramework::GlobalEvent;
using ZelFramework::Value;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Guide {
namespace {

/// An event, and for whom it may be what was waited for.
struct Happening {
    GuideModule& Context;
    const GuideTaskConfig& Task;
    // Null for conditions of a whole task, so only tests for conditions of a step may use it.
    const GuideSingleTaskConfig* Step;
    const Value& First;
    const Value& Second;
};

// Zero or less stands for any level; 12 matches level 12 alone.
bool IsLevel(int pLevel) {
    return pLevel <= 0 || GuideApi::GetLevel() == pLevel;
}

// Both ends of the range belong to it: 5 to 10 takes levels 5 and 10 too. A first level above the
// last, such as 1 and 0, lifts the limit. The window's name is compared without regard to case.
bool IsWindow(const Happening& pEvent) {
    const auto [first, last] = pEvent.Task.LevelRange;
    const int level = GuideApi::GetLevel();
    return (first > last || (level >= first && level <= last)) &&
           Engine::EqualIgnoringCase(pEvent.First.As<std::string>(), pEvent.Task.UIName);
}

// For conditions where the event itself is enough, whatever it carries.
bool IsAnything(const Happening&) {
    return true;
}

struct Awaited {
    GuideCondition Id;
    int EventId;
    bool (*Is)(const Happening&);
};
// The rows are searched by condition, so several may share one event, as ClickGrid and
// ClickAnyGrid do. Observers keep a reference to their row, which holds because the table lives as
// long as the program.
constexpr Awaited Events[] = {
    {GuideCondition::EnterLevel, GlobalEvent::Global_AfterPlayLevelEnterAnim,
     [](const Happening& pEvent) { return IsLevel(pEvent.Task.LevelId); }},
    {GuideCondition::FirstCharge, GlobalEvent::Global_ChangeChargeState,
     [](const Happening& pEvent) {
         constexpr int Released = 2;
         // The count must be exactly 1, so later releases do not match unless the count has been
         // set back.
         return pEvent.First.As<int>() == Released && pEvent.Context.ChargeUseCount == 1;
     }},
    {GuideCondition::EnterGameHall, GlobalEvent::Global_ChangeGameState,
     [](const Happening& pEvent) {
         return pEvent.First.As<GameState>() == GameState::Hall && IsLevel(pEvent.Task.LevelId);
     }},
    {GuideCondition::OpenUIView, GlobalEvent::Global_OpenUIView, &IsWindow},
    {GuideCondition::OpenUIViewBeforeOpenAnim, GlobalEvent::Global_OpenUIViewBeforeOpenAnim, &IsWindow},
    {GuideCondition::RemainStep, GlobalEvent::Global_SetStep,
     [](const Happening& pEvent) {
         constexpr int FewSteps = 5;
         // Exactly 5: an event that carries 4 does not match, even if none with 5 came before it.
         return pEvent.First.As<int>() == FewSteps;
     }},
    {GuideCondition::CreateActivityItem, GlobalEvent::Global_CreateActivityItem,
     [](const Happening& pEvent) {
         return pEvent.First.As<int>() == pEvent.Task.ActivityId && IsLevel(pEvent.Task.LevelId);
     }},
    {GuideCondition::ColorfulGenerate, GlobalEvent::Global_EliColorfulGenerate, &IsAnything},
    {GuideCondition::ClickMask, GlobalEvent::Global_ClickGuideMask, &IsAnything},
    {GuideCondition::ClickButton, GlobalEvent::Global_ClickButton,
     [](const Happening& pEvent) { return pEvent.First.As<std::string>() == pEvent.Step->SingleClickBtnPath; }},
    {GuideCondition::ClickToggle, GlobalEvent::Global_ClickToggle,
     [](const Happening& pEvent) { return pEvent.First.As<std::string>() == pEvent.Step->SingleClickTogglePath; }},
    {GuideCondition::ClickGrid, GlobalEvent::Global_Eli_SingleClick,
     [](const Happening& pEvent) { return pEvent.First.As<GridPosition>() == pEvent.Step->SingleClickGridPos; }},
    {GuideCondition::ClickAnyGrid, GlobalEvent::Global_Eli_SingleClick,
     [](const Happening& pEvent) {
         return std::ranges::count(pEvent.Step->SingleClickGrids, pEvent.First.As<GridPosition>()) > 0;
     }},
    {GuideCondition::SwapGrid, GlobalEvent::Global_Eli_Swap,
     [](const Happening& pEvent) {
         return IsSwapOf(*pEvent.Step, pEvent.First.As<GridPosition>(), pEvent.Second.As<GridPosition>());
     }},
    {GuideCondition::ClickAnyWhere, GlobalEvent::Global_ClickAnyWhere, &IsAnything},
    {GuideCondition::LevelSuccess, GlobalEvent::Global_ChangeLevelState,
     [](const Happening& pEvent) {
         return pEvent.First.As<Eliminate::LevelState>() == Eliminate::LevelState::Success;
     }},
    {GuideCondition::Skip, GlobalEvent::Global_ClickGuideSkip, &IsAnything}};

class EventObserver final : public IGuideObserver {
public:
    // Keeps references to the row, the module and the configuration and copies none of them, so
    // they must outlive it.
    EventObserver(const Awaited& pAwaited, GuideModule& pContext, const GuideTaskConfig& pTask,
                  const GuideSingleTaskConfig* pStep)
        : IGuideObserver(pAwaited.Id), mAwaited(pAwaited), mContext(pContext), mTask(pTask), mStep(pStep) {}
    ~EventObserver() override { ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this); }

    // The first question subscribes, so earlier events are missed. Once the event has come, the
    // answer stays true however late it is asked again, except for FirstCharge.
    bool CheckCondition() override {
        if (!std::exchange(mHasInit, true)) {
            ZelDriver::GlobalEventSvc->Subscribe<&EventObserver::OnEvent>(mAwaited.EventId, *this);
        }
        // A charge is not waited for: a task that cannot begin now does so with the next one.
        if (mTrigger && Id == GuideCondition::FirstCharge && Engine::Clock::Frame() > mTriggerFrame + 1) {
            // A release in frame 100 still counts when asked in frames 100 and 101; in frame 102
            // it is withdrawn. The count goes back to 0 so that the next release makes it 1 again
            // and can match.
            mTrigger = false;
            mContext.ChargeUseCount = 0;
        }
        return mTrigger;
    }

private:
    void OnEvent(int, const Value& pFirst, const Value& pSecond) {
        if (mAwaited.Is({mContext, mTask, mStep, pFirst, pSecond})) {
            // Only noted here; the task learns of it at its next question, not in the middle of
            // the event.
            mTrigger = true;
            mTriggerFrame = Engine::Clock::Frame();
        }
    }

    const Awaited& mAwaited;
    GuideModule& mContext;
    const GuideTaskConfig& mTask;
    const GuideSingleTaskConfig* mStep;
    bool mHasInit = false;
    bool mTrigger = false;
    int64_t mTriggerFrame = 0;
};

/// Waits until the special piece on a grid has gone off. The second tap sees to that, however slow the fingers are.
class SetOffObserver final : public IGuideObserver {
public:
    explicit SetOffObserver(GridPosition pPlace) : IGuideObserver(GuideCondition::SetOff), mPlace(pPlace) {}
    ~SetOffObserver() override { ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this); }

    bool CheckCondition() override {
        if (!std::exchange(mHasInit, true)) {
            ZelDriver::GlobalEventSvc->Subscribe<&SetOffObserver::OnClick>(GlobalEvent::Global_Eli_SingleClick, *this);
        }
        // The board decides, not the taps: the condition also holds if the piece went off by a
        // swap, or if there was none from the start.
        return !GuideApi::HasSpecialPiece(mPlace);
    }

private:
    void OnClick(int, const Value& pPlace, const Value&) {
        // The exchange gives the earlier value: the first tap on the grid yields false and is
        // remembered, the second yields true and sets the piece off. Taps elsewhere are not
        // counted and do not reset the first.
        if (pPlace.As<GridPosition>() == mPlace && std::exchange(mIsClicked, true)) {
            GuideApi::SetOff(mPlace);
        }
    }

    const GridPosition mPlace;
    bool mHasInit = false;
    bool mIsClicked = false;
};

/// Asks, in place of listening.
class PollingObserver final : public IGuideObserver {
public:
    PollingObserver(GuideCondition pId, std::function<bool()> pHolds)
        : IGuideObserver(pId), mHolds(std::move(pHolds)) {}
    // Nothing is remembered between questions, so the answer may turn false again if the function
    // says so.
    bool CheckCondition() override { return mHolds(); }

private:
    const std::function<bool()> mHolds;
};

// Counts down by one frame's time at each question, so it keeps time only if asked once a frame,
// and it starts with the first question, not when it is made. With 1 second and frames of 0.4, the
// rest goes 0.6, 0.2, -0.2 and the third question is answered with true. With 0 the first one is.
std::function<bool()> After(float pSeconds) {
    return [rest = pSeconds]() mutable { return (rest -= Engine::Clock::DeltaTime()) <= 0; };
}

}  // namespace

// pStep must be given for WaitBefore, Wait and SetOff, which read it here, and for the table's
// tests that compare with a button, toggle or grid.
std::unique_ptr<IGuideObserver> CreateObserver(GuideModule& pContext, GuideCondition pId, const GuideTaskConfig& pTask,
                                               const GuideSingleTaskConfig* pStep) {
    const auto polling = [pId](std::function<bool()> pHolds) {
        return std::make_unique<PollingObserver>(pId, std::move(pHolds));
    };
    switch (pId) {
        // Capturing by reference works after the return because pContext and pTask are references
        // themselves, to objects that live on. A parameter passed by value, such as pId, must be
        // copied instead, as polling does.
        case GuideCondition::DynamicGuideInLevel: return polling([&] { return pContext.DynamicGuide.IsChosen(pTask); });
        case GuideCondition::BoardStable: return polling(&GuideApi::CheckEliBoardIsStable);
        // The time is copied from the step now; WaitBefore and Wait differ only in the field they
        // read.
        case GuideCondition::WaitBefore: return polling(After(pStep->AC_WaitTime));
        case GuideCondition::Wait: return polling(After(pStep->WaitTime));
        case GuideCondition::SetOff: return std::make_unique<SetOffObserver>(pStep->SingleClickGridPos);
        default: break;
    }
    const auto* awaited = std::ranges::find(Events, pId, &Awaited::Id);
    // The caller has to expect null here.
    if (awaited == std::end(Events)) {
        ZelFramework::HLog::Error("CreateObserver error! 尚未实现的 observerId: {0} GuideTask Id : {1}", pId,
                                  pTask.GuideId);
        return nullptr;
    }
    return std::make_unique<EventObserver>(*awaited, pContext, pTask, pStep);
}

}  // namespace Tolvar::Guide
