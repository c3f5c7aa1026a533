/*
 * Starts a window's opening and closing animations and reports their ends. A QsAnimItemController
 * tells of its end by a callback, while an Animator is watched in OnUpdate(); both lead to
 * OnOpenFinish() or OnCloseFinish().
 */
#include "lua_ui/windows/UIWindowEffect.h"

#include "engine/core/Data.h"
#include "engine/input/Input.h"

namespace ZelFramework::Core {

void UIWindowEffect::Play(const std::string& pState, const std::string& pAnim, void (UIWindowEffect::*pFinish)()) {
    if (IsProgrammed()) {
        auto* anims = Controller();
        // Without the animation the end is reported at once, so that nobody waits for it in vain.
        if (!anims || !anims->CheckAnimIsExist(pAnim)) {
            (this->*pFinish)();
            return;
        }
        // The handle covers an effect that is destroyed while the animation plays; one that is
        // broken off reports no end.
        anims->Play(pAnim, [self = Engine::Handle<UIWindowEffect>(this), pFinish](bool pComplete) {
            if (self && pComplete) {
                (*self.*pFinish)();
            }
        });
    } else if (auto* animator = Animator()) {
        animator->SetEnabled(true);
        animator->Play(pState);
        // Forgotten so that a second run of the same state reports its end again.
        mToldEndOf.clear();
    }
}

void UIWindowEffect::SetAnimatorEnable(bool pEnable) {
    if (auto* animator = Animator()) {
        animator->SetEnabled(pEnable);
        mToldEndOf.clear();
    }
}

bool UIWindowEffect::IsOpening() const {
    if (IsProgrammed()) {
        const auto* anims = Controller();
        return anims && anims->PlayingName() == qsShowAnimName;
    }
    const auto* animator = Animator();
    return animator && animator->Live() && animator->Current() == OpenStateName && animator->NormalizedTime() < 1;
}

float UIWindowEffect::ClosingTime() const {
    const auto* anims = Controller();
    return IsProgrammed() && anims && anims->PlayingName() == qsHideAnimName ? anims->RemainingTime() : 0;
}

void UIWindowEffect::OnUpdate() {
    if (Engine::Input::ButtonDown() && !mIsAskedFor && IsOpening()) {
        // This tap was meant for what lay there before, and so are those that follow at once.
        Engine::InputFeed::GoOnIgnoringTaps();
    }
    const auto* animator = Animator();
    // At a normalized time of 0.4 the state still plays; from 1 on it has ended, which is told
    // once per run.
    if (!animator || !animator->Live() || animator->Current() == mToldEndOf || animator->NormalizedTime() < 1) {
        return;
    }
    // Noted before the callbacks, because one that calls Play() clears it again, and that must
    // last.
    mToldEndOf = animator->Current();
    if (mToldEndOf == OpenStateName) {
        OnOpenFinish();
    } else if (mToldEndOf == CloseStateName) {
        OnCloseFinish();
    }
}

void UIWindowEffect::OnOpenFinish() {
    // Copied first, as the script may replace openFinish while it runs.
    if (const auto finish = openFinish) {
        finish();
    }
    OnOpenFinished();
}

void UIWindowEffect::OnCloseFinish() {
    if (const auto finish = closeFinish) {
        finish();
    }
}

void UIWindowEffect::Describe(Engine::Fields& pFields) {
    pFields("open", OpenStateName);
    pFields("close", CloseStateName);
    LIST_FIELDS(useAnimFramework, qsShowAnimName, qsHideAnimName);
}

}  // namespace ZelFramework::Core
