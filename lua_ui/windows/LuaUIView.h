#pragma once

#include "engine/async/Task.h"
#include "engine/core/Signal.h"
#include "engine/ui/Canvas.h"
#include "framework/core/HEnum.h"
#include "lua/LuaMgr.h"

namespace Engine {
class AssetRequest;
}

namespace ZelFramework::Core {

class UIWindowEffect;

/// What is seen of a window: an object made from its template, on a canvas of its own, and the functions of its script
/// that hear of its life: NAMEView.OnInit(name, object, canvasGroup), OnShow(), OnResume(), OnHide(uiType) and
/// OnDestroy(exitGame). Those that the script lacks are skipped.
class LuaUIView {
public:
    explicit LuaUIView(const std::string& pName);

    /// Makes the object, still invisible, and tells whether that went well; at once with ResLoadMode::Sync.
    void Init(const std::string& pAddress, Engine::SceneObject& pParent, HEnum::ResLoadMode pLoadMode,
              std::function<void(bool pLoaded)> pCompleted);
    void Show();
    /// Whatever was added to a control by AddListener() goes.
    void Hide(HEnum::UIType pUiType);
    void Resume() const { mLua.OnResume.Send(); }
    void StopLoading();
    void Destroy(bool pExitGame);

    Engine::SceneObject* Transform() const { return mTransform; }
    /// See LuaUIMgr.
    std::optional<bool> HasWorked() const { return mHasWorked; }
    bool HasWindowAnim() const;
    /// Called when the window has opened: after its animation, or at the end of Show() without one.
    std::function<void()> OnWindowAnimCompleted;

    void SetSortingOrder(int pOrder);
    int GetSortingOrder() const;

    /// Listens to a control until the window is hidden.
    template <class Control, class... Args>
    void AddListener(Control& pControl, Engine::Signal<Args...> Control::*pEvent,
                     std::type_identity_t<std::function<void(Args...)>> pListener) {
        (pControl.*pEvent).Add(std::move(pListener));
        mStopListening.push_back([control = Engine::Handle<Control>(&pControl), pEvent] {
            if (control) {
                (control->*pEvent).RemoveAll();
            }
        });
    }

private:
    Engine::Task<> Load(std::shared_ptr<Engine::AssetRequest> pTemplate, Engine::Handle<Engine::SceneObject> pParent,
                        HEnum::ResLoadMode pLoadMode, std::function<void(bool)> pCompleted);
    void Prepare();
    /// False, with a line in the log, when the script fails.
    template <class... Args>
    bool Tell(const Engine::ScriptRef& pFunction, const Args&... pArgs) const;
    void SetVisible(bool pVisible);
    /// Null for a window that an Animator opens and closes, or nothing. One that closes is seen for a moment longer.
    UIWindowEffect* ProgrammedEffect() const;

    std::string mName;
    struct {
        Engine::ScriptRef OnInit, OnShow, OnHide, OnResume, OnDestroy;
    } mLua;

    Engine::Routines mLoading;
    std::shared_ptr<Engine::AssetRequest> mTemplate;
    Engine::Handle<Engine::SceneObject> mTransform;
    Engine::Handle<Engine::CanvasGroup> mCanvasGroup;
    bool mAdaptsToSafeArea = false;
    bool mIsReady = false;  // its script has taken it
    std::optional<bool> mHasWorked;
    std::vector<std::function<void()>> mStopListening;
};

}  // namespace ZelFramework::Core
