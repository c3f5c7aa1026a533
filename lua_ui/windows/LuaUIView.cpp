/*
 * Takes one window from its template to its end. Init() requests the template and starts Load(),
 * which copies it below the parent; Prepare() then hides the copy and hands it to the script's
 * OnInit. Show() and Hide() switch the canvas group, play a programmed effect and tell the script.
 * Destroy() tells the script first, while the object still exists, and then lets the object go.
 */
#include "lua_ui/windows/LuaUIView.h"

#include "engine/async/Wait.h"
#include "engine/input/Input.h"
#include "engine/scene/Templates.h"
#include "framework/logging/HLog.h"
#include "lua_ui/windows/SafeAreaAdapter.h"
#include "lua_ui/windows/UIWindowEffect.h"
#include "resources/IResService.h"

using Engine::SceneObject;

namespace ZelFramework::Core {

LuaUIView::LuaUIView(const std::string& pName) : mName(pName) {
    const auto find = [&](const char* pFunction) { return Tolvar::LuaMgr::Find(pName + "View." + pFunction); };
    mLua = {find("OnInit"), find("OnShow"), find("OnHide"), find("OnResume"), find("OnDestroy")};
}

void LuaUIView::Init(const std::string& pAddress, SceneObject& pParent, HEnum::ResLoadMode pLoadMode,
                     std::function<void(bool)> pCompleted) {
    mTemplate = IResService::Request<Engine::Template>(pAddress);
    mLoading.Start(Load(mTemplate, &pParent, pLoadMode, std::move(pCompleted)));
}

// The coroutine owns its share of the request, and the handle lets it notice after the wait that
// the parent has gone.
Engine::Task<> LuaUIView::Load(std::shared_ptr<Engine::AssetRequest> pTemplate, Engine::Handle<SceneObject> pParent,
                               HEnum::ResLoadMode pLoadMode, std::function<void(bool)> pCompleted) {
    // Default waits as well. The same flag decides below whether the position is reset and whether
    // Show() fits the window to the safe area.
    const bool waits = pLoadMode != HEnum::ResLoadMode::Sync;
    if (waits) {
        Engine::Wait arrival = Engine::Until([pTemplate] { return pTemplate->Done(); });
        co_await arrival;
    } else {
        pTemplate->Complete();
    }
    const auto loaded = pTemplate->Get<Engine::Template>();
    // A parent that went during the wait counts as a failed load, like a missing template.
    if (loaded && pParent) {
        mTransform = Engine::Templates::Copy(loaded->Object(), pParent);
        mTransform->Name = loaded->Name() + "(Clone)";
        SpawnPlace{.Parent = pParent}.Put(*mTransform);
        if (waits) {
            mTransform->SetLocalPosition(glm::vec3(0));
        }
        mAdaptsToSafeArea = waits;
        Prepare();
    } else {
        HLog::Error("======> 资源加载失败 InstantiateSync  path =  {0}", pTemplate->Address());
        mHasWorked = false;
    }
    // Runs on success and on failure alike; on success OnInit has been called by now.
    pCompleted(mTransform);
}

void LuaUIView::Prepare() {
    mCanvasGroup = &mTransform->GetOrAdd<Engine::CanvasGroup>();
    mTransform->GetOrAdd<Engine::Canvas>().OverrideSorting = true;
    if (auto* effect = mTransform->Get<UIWindowEffect>()) {
        effect->OnOpenFinished.Add([this] {
            // Looked up only when the animation ends, so the callback set at that time counts. The
            // copy keeps the function alive if it destroys the window, since Destroy() clears the
            // member.
            if (const auto completed = OnWindowAnimCompleted) {
                completed();
            }
        });
    }
    // Needs mCanvasGroup from above, and comes before OnInit so that the script receives a window
    // that is still invisible.
    SetVisible(false);
    mIsReady = Tell(mLua.OnInit, mName, mTransform.Get(), mCanvasGroup.Get());
}

template <class... Args>
bool LuaUIView::Tell(const Engine::ScriptRef& pFunction, const Args&... pArgs) const {
    try {
        pFunction.Call(pArgs...);
        return true;
    } catch (const std::exception& error) {
        HLog::Error("{0}: {1}", mName, error.what());
        return false;
    }
}

void LuaUIView::SetVisible(bool pVisible) {
    // There is no canvas group until Prepare() has run.
    if (!mCanvasGroup) {
        return;
    }
    mCanvasGroup->Alpha = pVisible ? 1.0f : 0.0f;
    mCanvasGroup->Interactable = mCanvasGroup->BlocksRaycasts = pVisible;
    if (auto* effect = mTransform->Get<UIWindowEffect>()) {
        effect->SetAnimatorEnable(pVisible);
    }
}

UIWindowEffect* LuaUIView::ProgrammedEffect() const {
    auto* effect = mTransform ? mTransform->Get<UIWindowEffect>() : nullptr;
    return effect && effect->IsProgrammed() ? effect : nullptr;
}

void LuaUIView::Show() {
    Engine::InputFeed::IgnoreFurtherTaps();
    SetVisible(true);
    // An Animator needs no start here, as SetVisible() has just switched it on. If a programmed
    // effect lacks its opening animation, it finishes within this call, so OnWindowAnimCompleted
    // then runs before OnShow.
    if (UIWindowEffect* effect = ProgrammedEffect()) {
        effect->PlayEffectOpen();
    }
    auto* adapter = mAdaptsToSafeArea && mTransform ? mTransform->Get<SafeAreaAdapter>() : nullptr;
    if (adapter) {
        adapter->Adapt();
    }
    // OnShow is called even if OnInit failed, but the result is true only if both went without an
    // error and the script has an OnShow.
    mHasWorked = Tell(mLua.OnShow) && mLua.OnShow && mIsReady;
    const auto completed = OnWindowAnimCompleted;
    // With an effect on the window, OnOpenFinished reports the end instead; calling here too would
    // report it twice.
    if (completed && !HasWindowAnim()) {
        completed();
    }
}

void LuaUIView::Hide(HEnum::UIType pUiType) {
    Engine::InputFeed::IgnoreFurtherTaps();
    SetVisible(false);
    if (UIWindowEffect* effect = ProgrammedEffect()) {
        effect->PlayEffectClose();
    }
    // The list is emptied before the first entry runs, so a listener added meanwhile goes to a
    // fresh list and does not disturb this loop.
    for (const auto& stop : std::exchange(mStopListening, {})) {
        stop();
    }
    mLua.OnHide.Send(pUiType);
}

void LuaUIView::StopLoading() {
    mLoading.StopAll();
    mTemplate = nullptr;
}

void LuaUIView::Destroy(bool pExitGame) {
    mLua.OnDestroy.Send(pExitGame);
    OnWindowAnimCompleted = nullptr;
    if (mTransform) {
        const UIWindowEffect* effect = ProgrammedEffect();
        mTransform->Name += " (closed)";  // who looks for it by its path finds the next one
        // With 0.3 seconds of a programmed closing left, the object stays that long; otherwise the
        // delay is 0. The view forgets it at once in either case.
        mTransform->Destroy(effect ? effect->ClosingTime() : 0);
        mTransform = nullptr;
    } else {
        HLog::Warning("Destroy {0} view error! Transform is null", mName);
    }
    mTemplate = nullptr;
}

bool LuaUIView::HasWindowAnim() const {
    return mTransform && mTransform->Get<UIWindowEffect>();
}

void LuaUIView::SetSortingOrder(int pOrder) {
    // Needs a loaded window, unlike GetSortingOrder(), which answers 0 without one.
    auto& canvas = mTransform->GetOrAdd<Engine::Canvas>();
    canvas.OverrideSorting = true;
    canvas.Order = pOrder;
}

int LuaUIView::GetSortingOrder() const {
    const auto* canvas = mTransform ? mTransform->Get<Engine::Canvas>() : nullptr;
    if (!canvas) {
        HLog::Warning("GetSortingOrder error! view is {0}", mName);
    }
    return canvas ? canvas->Order : 0;
}

}  // namespace ZelFramework::Core
