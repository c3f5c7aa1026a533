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

void TakeRewardView(LSAgent& a) {
    Engine::SceneObject* window = LuaUIMgr::Instance()->GetWindow(Window);
    a.RewardView = window ? &window->GetOrAdd<LevelRewardView>() : nullptr;
}

Engine::Task<> Hide(Engine::Handle<LevelRewardView> pView, float pDelay, std::function<void()> pCompleted) {
    co_await Engine::Seconds(pDelay);
    pView ? pView->DoHide(pCompleted) : pCompleted();
}

}  // namespace

NodePtr OpenRewardView(LSAgent& a) {
    const auto begin = [&a] {
        LuaUIMgr& windows = *LuaUIMgr::Instance();
        if (windows.IsShowing(Window)) {
            TakeRewardView(a);
            return;
        }
        a.Env().AudioApi->PlaySound(Sound::LevelSuccess);
        windows.OpenWindowAsyncSafe(Window, [&a] {
            TakeRewardView(a);
            if (a.RewardView) {
                a.RewardView->Init(a.Game.GetRewards(a.GirlCoinCountEnd()));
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

NodePtr RewardShow(LSAgent& a) {
    return MakeStep({.Run = [&a](const std::function<void()>& pDone) {
        if (!a.RewardView) {
            pDone();
            return;
        }
        a.RewardView->Init(a.Game.GetRewards(a.GirlCoinCountEnd()));
        a.RewardView->PlayShowAnim(a.TotalCashCount, [pDone](bool pSkipped) {
            if (!pSkipped) {
                pDone();
            }
        });
        a.Env().AudioApi->PlaySound(Sound::LevelRewardsShowNoSkip);
    }});
}

NodePtr RewardShowSkip(LSAgent& a) {
    return MakeStep({.Begin = [&a] {
        if (a.RewardView) {
            if (!a.RewardView->IsPlayingAnim()) {
                a.RewardView->Init(a.Game.GetRewards(a.GirlCoinCountEnd()));
                a.RewardView->PlayShowAnim(a.TotalCashCount, {});
            }
            a.RewardView->SkipAnim();
            a.Env().AudioApi->PlaySound(Sound::LevelRewardsShowSkip);
        }
    }});
}

NodePtr PlayHFAnim() {
    return MakeStep({.Run = [](const std::function<void()>& pDone) {
        LuaMgr::Call("LevelView.SuccessAniVarInit");
        LuaMgr::Call("LevelView.ShowSettlementAni", std::function<void()>(), pDone);
    }});
}

NodePtr HFDestroy(LSAgent& a) {
    return MakeStep({.Begin = [&a] {
        if (Engine::SceneObject* progress = a.Node("Tra_Success/template_ui_hfprogresscomponent(Clone)")) {
            progress->Destroy();
        }
    }});
}

NodePtr LevelSuccessEnd(LSAgent& a) {
    return MakeStep({.Run = [&a](const std::function<void()>& pDone) {
        if (a.Env().Context.Has<Eliminate::Board>()) {  // it may have gone behind the window
            a.Env().MatchApi->UnlockMatch();
        }
        Tell(GlobalEvent::Global_LevelRewardCollect);
        const auto close = [pDone] {
            LuaUIMgr::Instance()->CloseWindow(Window, true, true);
            Tell(GlobalEvent::Global_LevelSuccessFinished);
            pDone();
        };
        a.Routines.Start(Hide(a.RewardView, a.Config.LevelSuccessEnd.DelayHideRewardViewTime, close));
        a.RewardView = nullptr;
    }});
}

}  // namespace Tolvar::LevelSuccess
