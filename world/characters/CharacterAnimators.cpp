#include "world/characters/CharacterAnimators.h"

#include "engine/core/Settings.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "resources/IResService.h"
#include "ui/anim/AnimatorExtension.h"
#include "world/animator_override/AnimatorOverride.h"
#include "world/characters/CharacterController.h"
#include "world/characters/EntityView.h"

using GPUAnimationLib::GPUAnimationComponent;
using ZelFramework::HLog;
using ZelFramework::Core::IResService;
using ZelFramework::Core::ZelDriver;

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
    mRoot.GetOrAdd<AnimatorOverrideTool::AnimatorOverrideBehaviour>().ApplyStateNameSync(pName);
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

// ---- On the graphics device

void GPUAnimator::PlayAnimation(const std::string& pName, float pTransition, std::function<void()> pCompleted, float) {
    const bool isSeen = mRoot.Active();
    mRoot.Get<GPUAnimationComponent>()->PlayAnimation(pName, pTransition, isSeen ? pCompleted : nullptr);
    if (!isSeen && pCompleted) {
        pCompleted();
    }
}

/// What it plays goes on, and whoever waits for its end is told.
void GPUAnimator::Hide(bool pHide) {
    mRoot.Get<GPUAnimationComponent>()->Visible = !pHide;
}

Engine::SceneObject* GPUAnimator::OnGetSkeleton(int pIndex) {
    constexpr const char* Parts[] = {"Body/Head", "", "LegR", "LegL", "Body/ArmL", "Body/ArmR"};
    if (pIndex < 0 || static_cast<size_t>(pIndex) >= std::size(Parts)) {
        HLog::Error("OnGetSkeleton error! 尚未实现的SkeletonIndex: {0}", pIndex);
        return nullptr;
    }
    return &mRoot.Get<GPUAnimationComponent>()->Anchor(Parts[pIndex]);
}

void GPUAnimator::AddAttachment(Engine::SceneObject& pAttachment, int pSkeletonIndex) {
    if (Engine::SceneObject* anchor = OnGetSkeleton(pSkeletonIndex)) {
        pAttachment.SetParent(anchor, false);
        pAttachment.SetLocalPosition(glm::vec3(0));
        pAttachment.SetLocalAngles(glm::vec3(0));
        pAttachment.SetLocalScale(1);
    }
}

void GPUAnimator::RemoveAttachment(int pSkeletonIndex) {
    if (Engine::SceneObject* anchor = OnGetSkeleton(pSkeletonIndex); anchor && anchor != &mRoot) {
        while (!anchor->Children().empty()) {
            anchor->Children().front()->SetParent(&mRoot);
        }
    }
}

Engine::SceneObject* InstantiateCharacter(const std::string& pTemplate, Engine::SceneObject* pParent) {
    const std::string baked = pTemplate + "_gpu";
    const bool isBaked = Engine::Settings::Get().GetInt("EnableGPUAnimation", 1) == 1 && IResService::Has(baked);
    Engine::SceneObject* character =
        ZelDriver::GlobalResSvc->Instantiate(isBaked ? baked : pTemplate, {pParent, false});
    if (character) {
        CharacterController::Instance().Avoidance.TryAddAvoidanceAgent(*character, pTemplate);
    }
    if (auto* view = character && isBaked ? character->Get<EntityView>() : nullptr) {
        view->CreateAnimatorEvent = [](EntityView& pView, Engine::SceneObject& pRoot) {
            return std::make_unique<GPUAnimator>(pView, pRoot);
        };
    }
    return character;
}

}  // namespace Tolvar::Visitor
