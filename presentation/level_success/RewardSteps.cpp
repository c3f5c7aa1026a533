#include "board/rules/MatchApi.h"
#include "engine/async/Wait.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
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
    const auto completed = std::make_shared<bool>(false);
    const auto begin = [&a, completed] {
        *completed = !a.RewardView;
        if (a.RewardView) {
            a.RewardView->Init(a.Game.GetRewards(a.GirlCoinCountEnd()));
            a.RewardView->PlayShowAnim(a.TotalCashCount, [completed](bool pSkipped) { *completed = !pSkipped; });
            a.Env().AudioApi->PlaySound(Sound::LevelRewardsShowNoSkip);
        }
    };
    return MakeStep({.Begin = begin, .IsOver = [completed](float) { return *completed; }});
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

NodePtr PlayHFAnim(LSAgent& a) {
    const auto completed = std::make_shared<bool>(false);
    const auto begin = [&a, completed] {
        *completed = false;
        LuaMgr::Call("LevelView.SuccessAniVarInit");
        const std::function<void()> none;
        // Scripts may call it after the show.
        const std::function<void()> done = [&a, completed = std::weak_ptr(completed)] {
            if (const auto stillThere = completed.lock()) {
                *stillThere = true;
                a.GetSelfState().Set(BT::EState::LevelSuccessHFRewardCompleted, true);
            }
        };
        LuaMgr::Call("LevelView.ShowSettlementAni", none, done);
    };
    return MakeStep({.Begin = begin, .IsOver = [completed](float) { return *completed; }});
}

NodePtr HFDestroy(LSAgent& a) {
    return MakeStep({.Begin = [&a] {
        if (Engine::SceneObject* progress = a.Node("Tra_Success/template_ui_hfprogresscomponent(Clone)")) {
            progress->Destroy();
        }
    }});
}

NodePtr LevelSuccessEnd(LSAgent& a) {
    const auto completed = std::make_shared<bool>(false);
    const auto begin = [&a, completed] {
        *completed = false;
        if (a.Env().Context.Has<Eliminate::Board>()) {  // it may have gone behind the window
            a.Env().MatchApi->UnlockMatch();
        }
        Tell(GlobalEvent::Global_LevelRewardCollect);
        const auto close = [completed] {
            LuaUIMgr::Instance()->CloseWindow(Window, true, true);
            Tell(GlobalEvent::Global_LevelSuccessFinished);
            *completed = true;
        };
        const auto hide = [](Engine::Handle<LevelRewardView> pView, float pSeconds,
                             std::function<void()> pClose) -> Engine::Task<> {
            co_await Engine::Seconds(pSeconds);
            if (pView) {
                pView->DoHide(pClose);
            } else {
                pClose();
            }
        };
        a.Routines.Start(hide(a.RewardView, a.Config.LevelSuccessEnd.DelayHideRewardViewTime, close));
        a.RewardView = nullptr;
    };
    return MakeStep({.Begin = begin, .IsOver = [completed](float) { return *completed; }});
}

}  // namespace Tolvar::LevelSuccess
