/*
 * Keeps the two edge buttons of a scroll list in step with where the list stands. The base
 * component finds the list on its own object and registers with it. Scroll callbacks, enabling and
 * the auto-hide check then all lead to SyncEdgeVisible, which decides for both buttons and leaves
 * switching or fading to Apply. Each button has its own EdgeBinding with its click listener,
 * running fade and last visibility applied.
 */
#include "widgets/lists/ListExtraEffects.h"

#include "engine/core/Clock.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "framework/logging/QsDebug.h"
#include "ui/events/UIEventOwner.h"
#include "widgets/lists/QsLuaListScrollView.h"

#include <cmath>

using Engine::SceneObject;
using Tolvar::UIEventOwner;
using ZelFramework::QsDebug;

namespace Orvale::UI {

void QsListExtraEffectComponent::OnWake() {
    mScrollView = Owner().Get<QsLuaListScrollView>();
    if (mScrollView) {
        mScrollView->AddExtraEffect(this);
    } else {
        QsDebug::LogWarning(Type().Name + ": 所在物体缺少 QsLuaListScrollView，扩展效果不生效", "Log");
    }
}

void QsListExtraEffectComponent::OnDestroy() {
    if (mScrollView) {
        mScrollView->RemoveExtraEffect(this);
    }
}

void ScrollEdgeButtonEffectComponent::OnEnable() {
    BindEdge(mStart, edgeStartButtonGo, false);
    BindEdge(mEnd, edgeEndButtonGo, true);
    // An unset Shown equals neither true nor false, so the sync below applies a state to both
    // buttons even if nothing has changed since the last time.
    mStart.Shown = mEnd.Shown = std::nullopt;
    SyncEdgeVisible();
}

void ScrollEdgeButtonEffectComponent::OnUpdate() {
    // Syncs only when the time-out flips, not in each frame; SyncEdgeVisible stores the new value
    // in mAutoHideActive.
    if (enableAutoHide && ScrollView() && IsTimedOut() != mAutoHideActive) {
        SyncEdgeVisible();
    }
}

void ScrollEdgeButtonEffectComponent::OnDisable() {
    StopRoutine(std::exchange(mStart.Fade, 0));
    StopRoutine(std::exchange(mEnd.Fade, 0));
    mAutoHideActive = false;
}

void ScrollEdgeButtonEffectComponent::OnDestroy() {
    UnbindEdge(mStart);
    UnbindEdge(mEnd);
    QsListExtraEffectComponent::OnDestroy();
}

bool ScrollEdgeButtonEffectComponent::IsTimedOut() const {
    // Reads the list without a null check, so callers test ScrollView() first.
    return enableAutoHide && Engine::Clock::Time() - ScrollView()->LastInteractTime() > autoHideDelay;
}

void ScrollEdgeButtonEffectComponent::SyncEdgeVisible() {
    if (!ScrollView()) {
        return;
    }
    mAutoHideActive = IsTimedOut();
    const double position = ScrollView()->LastScrollNormPos();
    const bool scrolls = ScrollView()->IsScrollable();
    // The position is 1 at the start and 0 at the end. With a threshold of 0.01 the start button
    // shows below 0.99 and the end button above 0.01, so both show in the middle.
    const auto isShown = [&](bool pIsAway) { return !mAutoHideActive && (scrolls ? pIsAway : !hideWhenNotScrollable); };
    Apply(mStart, edgeStartButtonGo, isShown(position < 1 - showThreshold));
    Apply(mEnd, edgeEndButtonGo, isShown(position > showThreshold));
}

void ScrollEdgeButtonEffectComponent::Apply(EdgeBinding& pBinding, SceneObject* pButton, bool pVisible) {
    // The exchange records the new state and compares it with the old one in one go. With no
    // button nothing is recorded.
    if (!pButton || std::exchange(pBinding.Shown, pVisible) == pVisible) {
        return;
    }
    if (!useHideAnim) {
        return pButton->SetActive(pVisible);
    }
    StopRoutine(std::exchange(pBinding.Fade, 0));
    auto& group = pButton->GetOrAdd<Engine::CanvasGroup>();
    // Clicks stop as soon as a fade-out begins, not when it is over.
    group.BlocksRaycasts = pVisible;
    if (pVisible) {
        pButton->SetActive(true);
    }
    pBinding.Fade = StartRoutine(FadeEdge(pBinding, &group, pVisible));
}

Engine::Task<> ScrollEdgeButtonEffectComponent::FadeEdge(EdgeBinding& pBinding,
                                                         Engine::Handle<Engine::CanvasGroup> pGroup, bool pVisible) {
    // Starts from the present alpha, so a fade that replaces a running one goes on without a jump.
    const float from = pGroup->Alpha;
    const float to = pVisible ? 1 : 0;
    // Both curves are read as progress from 0 to 1; the direction comes from the sign of to -
    // from.
    const Engine::Curve curve = to > from ? fadeInCurve : fadeOutCurve;
    const auto step = [&](float pTime) {
        if (pGroup) {
            pGroup->Alpha = from + (to - from) * curve.Evaluate(pTime);
        }
        return !!pGroup;
    };
    co_await Engine::Over(hideAnimDuration, step);
    pBinding.Fade = 0;
    if (pGroup) {
        pGroup->Alpha = to;
        pGroup->Owner().SetActive(pVisible);
    }
}

void ScrollEdgeButtonEffectComponent::BindEdge(EdgeBinding& pBinding, SceneObject* pButton, bool pToEnd) {
    // OnEnable runs again after each disabling, and without this test the same button would get a
    // second listener.
    if (pButton == pBinding.BoundGo) {
        return;
    }
    UnbindEdge(pBinding);
    if (!pButton) {
        return;
    }
    pBinding.BoundGo = pButton;
    const auto scroll = [this, pToEnd] {
        if (ScrollView() && ScrollView()->Owner().Active()) {
            ScrollView()->ScrollToEdge(pToEnd, scrollDuration, {});
        }
    };
    pBinding.Button = pButton->Get<Engine::Button>();
    pBinding.Owner = pBinding.Button ? nullptr : pButton->Get<UIEventOwner>();
    if (pBinding.Button) {
        pBinding.Listener = pBinding.Button->Clicked.Add(scroll);
    } else if (pBinding.Owner) {
        pBinding.Owner->On(UIEventOwner::Click) = [scroll](auto&, auto&) { scroll(); };
    } else {
        QsDebug::LogWarning(Type().Name + ": 按钮 " + pButton->Name + " 缺少 Button 或 UIEventOwner，无法绑定点击",
                            "Log");
    }
}

void ScrollEdgeButtonEffectComponent::UnbindEdge(EdgeBinding& pBinding) {
    StopRoutine(pBinding.Fade);
    if (pBinding.Button) {
        pBinding.Button->Clicked.Remove(pBinding.Listener);
    }
    if (pBinding.Owner) {
        pBinding.Owner->On(UIEventOwner::Click) = nullptr;
    }
    // Also clears Shown and Fade, so the next button starts without a remembered state.
    pBinding = {};
}

void ScrollEdgeButtonEffectComponent::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(edgeStartButtonGo, edgeEndButtonGo, scrollDuration, showThreshold, hideWhenNotScrollable,
                enableAutoHide, autoHideDelay, useHideAnim, hideAnimDuration, fadeInCurve, fadeOutCurve);
}

}  // namespace Orvale::UI
