#pragma once

#include "lua_ui/windows/LuaUIView.h"
#include "lua_ui/windows/UIConfig.h"

namespace ZelFramework::Core {

class AsyncOperator;
class LuaUIMgr;

/// How far a window is: loaded, wanted, shown, and where it lies among the others. Only the manager uses it; it lives
/// as long as that, through any number of loads.
class LuaUIController {
public:
    using Callback = std::function<void()>;
    using Gate = std::function<bool()>;

    LuaUIController(LuaUIMgr& pMgr, const std::string& pName, const UIConfigItem& pConfig)
        : Name(pName), Config(pConfig), View(pName), mMgr(pMgr) {}

    const std::string Name;
    const UIConfigItem Config;
    LuaUIView View;

    HEnum::UIStateType UiStateType = HEnum::UIStateType::Unload;
    /// Somebody has opened it and nobody has closed it since. Decides whether what is loading will be shown.
    bool DesiredVisible = false;
    /// The window's order was set by hand.
    bool IgnoreAutoManageOrder = false;
    /// Shown only when this says so; asked in every frame. Goes when the window is shown or closed.
    Gate UntilBeforeShow;

    bool IsLoaded() const {
        return UiStateType == HEnum::UIStateType::Loaded || UiStateType == HEnum::UIStateType::Show;
    }
    /// Whether closing it destroys it.
    bool EndsWhenClosed(bool pIgnoreUiType) const { return pIgnoreUiType || Config.UiType == HEnum::UIType::Once; }

    /// pCompleted is not called when the template cannot be loaded; the window is unloaded again then.
    void Init(Engine::SceneObject& pParent, HEnum::ResLoadMode pLoadMode, Callback pCompleted, Gate pUntilBeforeShow);
    /// pCompleted comes before the events that tell of it, pWindowAnimCompleted after the opening animation.
    void Show(Callback pCompleted, Callback pWindowAnimCompleted);
    void CancelPendingShow();
    void Hide();
    void Resume();
    void Dispose(const Callback& pCompleted, bool pExitGame = false);

    void ChangeSortingOrder(int pOrder, bool pIgnoreAutoManage = false);
    int GetSortingOrder() const { return IsLoaded() ? mSortingOrder : 0; }

private:
    void ShowNow(const Callback& pCompleted, const Callback& pWindowAnimCompleted);
    void ReleaseSlot();
    void Publish(int pEventId) const;

    LuaUIMgr& mMgr;
    AsyncOperator* mAsyncShow = nullptr;  // while it is initialised
    bool mHasSortingOrder = false;        // one of its layer's places is taken
    int mSortingOrder = 0;
};

}  // namespace ZelFramework::Core
