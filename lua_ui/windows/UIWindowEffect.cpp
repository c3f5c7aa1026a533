#include "lua_ui/windows/UIWindowEffect.h"

#include "engine/core/Data.h"

namespace ZelFramework::Core {

void UIWindowEffect::Play(const std::string& pState) {
    if (auto* animator = Owner().Get<Engine::Animator>()) {
        animator->SetEnabled(true);
        animator->Play(pState);
        mToldEndOf.clear();
    }
}

void UIWindowEffect::SetAnimatorEnable(bool pEnable) {
    if (auto* animator = Owner().Get<Engine::Animator>()) {
        animator->SetEnabled(pEnable);
        mToldEndOf.clear();
    }
}

void UIWindowEffect::OnUpdate() {
    const auto* animator = Owner().Get<Engine::Animator>();
    if (!animator || !animator->Live() || animator->Current() == mToldEndOf || animator->NormalizedTime() < 1) {
        return;
    }
    mToldEndOf = animator->Current();
    const bool opened = mToldEndOf == OpenStateName;
    if (const auto finish = opened ? openFinish : mToldEndOf == CloseStateName ? closeFinish : nullptr) {
        finish();
    }
    if (opened) {
        OnOpenFinished();
    }
}

void UIWindowEffect::Describe(Engine::Fields& pFields) {
    pFields("open", OpenStateName);
    pFields("close", CloseStateName);
}

}  // namespace ZelFramework::Core
