/*
 * Takes the player from the finished level through the reward window: it is opened, its show is
 * played or skipped, and it is hidden and closed. The steps share pAgent.RewardView, which
 * OpenRewardView fills and LevelSuccessEnd clears. They test it for null, so that the tree gets
 * through even when there is no window.
 */
#include "board/rules/MatchApi.h"
#include "engine/async/Wait.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
#include "ids/SoundIds.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "presentation/level_success/LSAgent.h"
#include "presentation/level_success/LSBT.h"
#include "presentation/rewards/LevelRewardView.h"

using BT::NodePtr;
using Tolvar::Eliminate::LevelRewardView;
using ZelFramework::GlobalEvent;
using ZelFramework::Core::LuaUIMgr;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::LevelSuccess {
namespace {

constexpr const char* Window = "LevelReward";

void Tell(int pEventId) {
    ZelDriver::GlobalEventSvc->PublishImmediately(pEventId);
}

void TakeRewardView(LSAgent& pAgent) {
    Engine::SceneObject* window = LuaUIMgr::Instance()->GetWindow(Window);
    pAgent.RewardView = window ? &window->GetOrAdd<LevelRewardView>() : nullptr;
}

// The handle and the callback come by value because the coroutine uses them after the wait. If the
// view has gone by then, the callback is called directly, so the closing is not lost.
Engine::Task<> Hide(Engine::Handle<LevelRewardView> pView, float pDelay, std::function<void()> pCompleted) {
    co_await Engine::Seconds(pDelay);
    pView ? pView->DoHide(pCompleted) : pCompleted();
}

}  // namespace

NodePtr OpenRewardView(LSAgent& pAgent) {
    const auto begin = [&pAgent] {
        LuaUIMgr& windows = *LuaUIMgr::Instance();
        // A window that is already open is only taken over: no sound, no Init and no event.
        if (windows.IsShowing(Window)) {
            TakeRewardView(pAgent);
            return;
        }
        pAgent.Env().AudioApi->PlaySound(Sound::LevelSuccess);
        windows.OpenWindowAsyncSafe(Window, [&pAgent] {
            TakeRewardView(pAgent);
            if (pAgent.RewardView) {
                pAgent.RewardView->Init(pAgent.Game.GetRewards(pAgent.GirlCoinCountEnd()));
            }
            Tell(GlobalEvent::Global_OnShowLevelRewardView);
        });
    };
    // A window without a template must not hold up the player.
    const auto isOver = [](float) {
        return LuaUIMgr::Instance()->GetUIState(Window) != ZelFramework::HEnum::UIStateType::Loading;
    };
    return MakeStep({.Begin = begin, .IsOver = isOver});
}

NodePtr RewardShow(LSAgent& pAgent) {
    return MakeStep({.Run = [&pAgent](const std::function<void()>& pDone) {
        // Without a view nothing would ever call pDone, so the step reports its end itself.
        if (!pAgent.RewardView) {
            pDone();
            return;
        }
        // Needed here too, since OpenRewardView does no Init for a window that was already open.
        pAgent.RewardView->Init(pAgent.Game.GetRewards(pAgent.GirlCoinCountEnd()));
        pAgent.RewardView->PlayShowAnim(pAgent.TotalCashCount, [pDone](bool pSkipped) {
            // A skipped show does not count as done; RewardShowSkip takes care of that case.
            if (!pSkipped) {
                pDone();
            }
        });
        pAgent.Env().AudioApi->PlaySound(Sound::LevelRewardsShowNoSkip);
    }});
}

NodePtr RewardShowSkip(LSAgent& pAgent) {
    return MakeStep({.Begin = [&pAgent] {
        if (pAgent.RewardView) {
            // The skip may come before the show has started. It is then filled and started first,
            // with no callback, so that SkipAnim has something to bring to its end.
            if (!pAgent.RewardView->IsPlayingAnim()) {
                pAgent.RewardView->Init(pAgent.Game.GetRewards(pAgent.GirlCoinCountEnd()));
                pAgent.RewardView->PlayShowAnim(pAgent.TotalCashCount, {});
            }
            pAgent.RewardView->SkipAnim();
            pAgent.Env().AudioApi->PlaySound(Sound::LevelRewardsShowSkip);
        }
    }});
}

NodePtr PlayHFAnim() {
    return MakeStep({.Run = [](const std::function<void()>& pDone) {
        // The variables are set up before the animation is started. Lua receives pDone, and the
        // step depends on it being called.
        LuaMgr::Call("LevelView.SuccessAniVarInit");
        LuaMgr::Call("LevelView.ShowSettlementAni", std::function<void()>(), pDone);
    }});
}

NodePtr HFDestroy(LSAgent& pAgent) {
    return MakeStep({.Begin = [&pAgent] {
        if (Engine::SceneObject* progress = pAgent.Node("Tra_Success/template_ui_hfprogresscomponent(Clone)")) {
            progress->Destroy();
        }
    }});
}

NodePtr LevelSuccessEnd(LSAgent& pAgent) {
    return MakeStep({.Run = [&pAgent](const std::function<void()>& pDone) {
        if (pAgent.Env().Context.Has<Eliminate::Board>()) {  // it may have gone behind the window
            pAgent.Env().MatchApi->UnlockMatch();
        }
        Tell(GlobalEvent::Global_LevelRewardCollect);
        // Runs after the delay and the hiding, so it holds its own copy of pDone. The window is
        // closed before the finish is announced, and pDone comes last, when listeners have been
        // told.
        const auto close = [pDone] {
            LuaUIMgr::Instance()->CloseWindow(Window, true, true);
            Tell(GlobalEvent::Global_LevelSuccessFinished);
            pDone();
        };
        pAgent.Routines.Start(Hide(pAgent.RewardView, pAgent.Config.LevelSuccessEnd.DelayHideRewardViewTime, close));
        // Hide already has its own copy of the handle, so clearing this one does not disturb it,
        // and later steps no longer find the view.
        pAgent.RewardView = nullptr;
    }});
}

}  // namespace Tolvar::LevelSuccess
