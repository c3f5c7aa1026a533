/*
 * Takes a window through its states: Init loads the view, Show waits until it is loaded and the
 * gate agrees, ShowNow makes it visible, and Hide and Dispose lead back. The operator in
 * mAsyncShow marks the window as initialised, so Show and Dispose do nothing without it. Scripts
 * and listeners run inside these steps and may call back in, which is why the state changes before
 * the view is told.
 */
#include "lua_ui/windows/LuaUIController.h"

#include "engine/core/Call.h"
#include "framework/async/AsyncService.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
#include "lua_ui/windows/LuaUIMgr.h"

using ZelFramework::HEnum::UIStateType;

namespace ZelFramework::Core {

void LuaUIController::Init(Engine::SceneObject& pParent, HEnum::ResLoadMode pLoadMode, Callback pCompleted,
                           Gate pUntilBeforeShow) {
    if (mAsyncShow) {
        return;
    }
    mHasSortingOrder = false;
    UiStateType = UIStateType::Loading;
    UntilBeforeShow = std::move(pUntilBeforeShow);
    // Made before the view starts to load, because the callback may already need it: a failed load
    // deletes it, and pCompleted may lead to Show.
    mAsyncShow = &ZelDriver::GlobalAsyncSvc->CreateAsyncOperatorOnUpdate();
    View.Init(Config.Address, pParent, pLoadMode, [this, pCompleted](bool pLoaded) {
        if (!pLoaded) {
            DesiredVisible = false;
            ZelDriver::GlobalAsyncSvc->DeleteAsyncOperatorOnUpdate(*std::exchange(mAsyncShow, nullptr));
        }
        // The state must be Loaded before pCompleted runs, since ChangeSortingOrder ignores a
        // window that is not loaded.
        UiStateType = pLoaded ? UIStateType::Loaded : UIStateType::Unload;
        if (pLoaded && pCompleted) {
            pCompleted();
        }
    });
}

void LuaUIController::Show(Callback pCompleted, Callback pWindowAnimCompleted) {
    if (!mAsyncShow || UiStateType == UIStateType::Show) {
        return;
    }
    mAsyncShow->Delete();
    mAsyncShow->Until([this] { return IsLoaded() && (!UntilBeforeShow || UntilBeforeShow()); })
        .Do([this, pCompleted, pWindowAnimCompleted] { ShowNow(pCompleted, pWindowAnimCompleted); })
        .Execute(false);
}

void LuaUIController::ShowNow(const Callback& pCompleted, const Callback& pWindowAnimCompleted) {
    UntilBeforeShow = nullptr;
    if (!DesiredVisible) {
        ReleaseSlot();
        return;
    }
    View.OnWindowAnimCompleted = pWindowAnimCompleted;
    // Set before the view runs its script, so that a close from there finds a shown window and
    // Hide takes effect.
    UiStateType = UIStateType::Show;
    View.Show();
    if (UiStateType != UIStateType::Show) {  // its script has closed it
        return;
    }
    Engine::Call(pCompleted);
    Publish(GlobalEvent::Global_OpenUIViewBeforeOpenAnim);
    if (!View.HasWindowAnim()) {
        Publish(GlobalEvent::Global_OpenUIView);
    }
    Publish(GlobalEvent::Global_ShowUIView);
}

void LuaUIController::CancelPendingShow() {
    if (mAsyncShow) {
        mAsyncShow->Delete();
    }
    ReleaseSlot();
    UntilBeforeShow = nullptr;
}

void LuaUIController::Hide() {
    if (UiStateType != UIStateType::Show) {
        return;
    }
    View.OnWindowAnimCompleted = nullptr;
    // State and place go back before the script runs. If that opens the window again, it takes a
    // new place, which a later release would give away.
    UiStateType = UIStateType::Loaded;
    ReleaseSlot();
    View.Hide(Config.UiType);  // its script may open it again
    Publish(GlobalEvent::Global_HideUIView);
}

void LuaUIController::Resume() {
    if (UiStateType == UIStateType::Show) {
        View.Resume();
    }
}

void LuaUIController::Dispose(const Callback& pCompleted, bool pExitGame) {
    if (!mAsyncShow) {
        return;
    }
    DesiredVisible = false;
    CancelPendingShow();
    ZelDriver::GlobalAsyncSvc->DeleteAsyncOperatorOnUpdate(*std::exchange(mAsyncShow, nullptr));
    // Read before the state becomes Unloading, which no longer counts as loaded.
    const bool wasLoaded = IsLoaded();
    UiStateType = UIStateType::Unloading;
    wasLoaded ? View.Destroy(pExitGame) : View.StopLoading();
    UiStateType = UIStateType::Unload;
    Engine::Call(pCompleted);
}

void LuaUIController::ChangeSortingOrder(int pOrder, bool pIgnoreAutoManage) {
    if (IsLoaded()) {
        IgnoreAutoManageOrder = pIgnoreAutoManage;
        View.SetSortingOrder(pOrder);
        mSortingOrder = pOrder;
        mHasSortingOrder = true;
    }
}

void LuaUIController::ReleaseSlot() {
    // The exchange lets a place go back once, however often this is called.
    if (std::exchange(mHasSortingOrder, false)) {
        mMgr.DespawnSortingOrder(Config.UiLayer, View.GetSortingOrder());
    }
}

void LuaUIController::Publish(int pEventId) const {
    ZelDriver::GlobalEventSvc->PublishImmediately(pEventId, Name);
}

}  // namespace ZelFramework::Core
