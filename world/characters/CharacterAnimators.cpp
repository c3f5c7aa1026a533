#include "world/characters/CharacterAnimators.h"

#include "framework/logging/HLog.h"
#include "ui/anim/AnimatorExtension.h"
#include "world/characters/EntityView.h"

using ZelFramework::HLog;

namespace Tolvar::Visitor {

void EngineAnimator::PlayAnimation(const std::string& pName, float pTransition, std::function<void()> pCompleted,
                                   float pSpeed) {
    const auto complete = [&] {
        if (pCompleted) {
            pCompleted();
        }
    };
    auto* animator = mRoot.Get<Engine::Animator>();
    if (!animator || pName.empty()) {
        HLog::Error(animator ? "======> animationName = null {0}" : "======> 角色不存在mAnimator {0}", mRoot.Name);
        return complete();
    }
    if (mRoot.Active()) {
        mView.StopRoutine(mWait);
    }
    if (!animator->HasState(pName)) {
        return complete();
    }
    animator->Speed = pSpeed;
    const float length = AnimatorExtension::GetAnimationLength(*animator, pName).value_or(0);
    animator->CrossFade(pName, pTransition * length);
    if (!mRoot.Active()) {
        return complete();
    }
    if (pCompleted) {
        mWait = mView.StartRoutine(mView.PlayerCallback(animator, pName, std::move(pCompleted)));
    }
}

void EngineAnimator::Hide(bool pHide) {
    mView.HideByAnimator(pHide);
}

void EngineAnimator::FadeInOut(bool pOut) {
    mView.FadeInOutByAnimator(pOut);
}

Engine::SceneObject* EngineAnimator::OnGetSkeleton(int pIndex) {
    return mView.OnGetSkeletonByAnimator(pIndex);
}

}  // namespace Tolvar::Visitor
