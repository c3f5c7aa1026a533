/*
 * Plays animations on a character's rig in two ways and creates the characters that use them.
 * EngineAnimator drives the engine's Animator and leaves hiding, fading and skeleton lookup to the
 * EntityView; GPUAnimator drives a GPUAnimationComponent and inherits only the fading. Both report
 * the end of an animation at once when the root is inactive, so callers are not left waiting.
 * Creation picks the best existing form of a template, loads it and passes it through SetUp(),
 * which decides which animator the view will make. ReleaseInstance() undoes this, starting with
 * the avoidance entry.
 */
#include "world/characters/CharacterAnimators.h"

#include "engine/core/Call.h"
#include "engine/core/Settings.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "resources/IResService.h"
#include "ui/anim/AnimatorExtension.h"
#include "world/animator_override/AnimatorOverride.h"
#include "world/buildings/LightSystemSetting.h"
#include "world/characters/CharacterController.h"
#include "world/characters/EntityView.h"
#include "world/mesh_combine/CharacterMeshBakeController.h"

using GPUAnimationLib::GPUAnimationComponent;
using ZelFramework::HLog;
using ZelFramework::Core::IResService;
using ZelFramework::Core::SpawnPlace;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Visitor {

// The early exits run pCompleted themselves, so a caller that chains animations goes on even when
// nothing can be played. The local lambda refers to pCompleted and must not be used after the move
// into the routine at the end.
void EngineAnimator::PlayAnimation(const std::string& pName, float pTransition, std::function<void()> pCompleted,
                                   float pSpeed) {
    const auto complete = [&] { Engine::Call(pCompleted); };
    auto* animator = mRoot.Get<Engine::Animator>();
    if (!animator || pName.empty()) {
        HLog::Error(animator ? "======> animationName = null {0}" : "======> 角色不存在mAnimator {0}", mRoot.Name);
        return complete();
    }
    // Ends the wait for the previous animation, so its completion callback does not fire in the
    // middle of the new one.
    if (mRoot.Active()) {
        mView.StopRoutine(mWait);
    }
    if (!animator->HasState(pName)) {
        return complete();
    }
    animator->Speed = pSpeed;
    mRoot.GetOrAdd<AnimatorOverrideTool::AnimatorOverrideBehaviour>().ApplyStateNameSync(pName);
    // pTransition is a share of the clip, not seconds: 0.25 of a clip of length 2 gives a fade of
    // 0.5. An unknown length counts as 0, which means no fade. The length is read after the
    // override has been applied.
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
    // The callback goes either to the component or, for an inactive root, is called directly
    // below, but never both. The component is not checked for null: SetUp() installs this animator
    // only where the root has one.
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
    // The table covers indices 0 to 5, so 6 or -1 is logged and gives null. AddAttachment() and
    // RemoveAttachment() rely on that null to do nothing.
    if (pIndex < 0 || static_cast<size_t>(pIndex) >= std::size(Parts)) {
        HLog::Error("OnGetSkeleton error! 尚未实现的SkeletonIndex: {0}", pIndex);
        return nullptr;
    }
    return &mRoot.Get<GPUAnimationComponent>()->Anchor(Parts[pIndex]);
}

void GPUAnimator::AddAttachment(Engine::SceneObject& pAttachment, int pSkeletonIndex) {
    if (Engine::SceneObject* anchor = OnGetSkeleton(pSkeletonIndex)) {
        // The local pose is reset after the change of parent, so the attachment sits exactly on
        // the anchor whatever pose it had before.
        pAttachment.SetParent(anchor, false);
        pAttachment.SetLocalPosition(glm::vec3(0));
        pAttachment.SetLocalAngles(glm::vec3(0));
        pAttachment.SetLocalScale(1);
    }
}

void GPUAnimator::RemoveAttachment(int pSkeletonIndex) {
    // Attachments are not destroyed but moved to the root, and this applies to every child of the
    // anchor. The root itself is excluded: its children would be moved back to it and the loop
    // would never end.
    if (Engine::SceneObject* anchor = OnGetSkeleton(pSkeletonIndex); anchor && anchor != &mRoot) {
        while (!anchor->Children().empty()) {
            anchor->Children().front()->SetParent(&mRoot);
        }
    }
}

// ---- Making characters

/// The best form of a template that exists: combined rather than in parts, baked rather than not.
static std::string FormOf(const std::string& pAddress) {
    // For "Cat" the choice is first between "Cat_Combined" and "Cat", then whether that name also
    // exists with "_gpu". If "Cat_Combined" exists without a baked form, it is used even when
    // "Cat_gpu" exists.
    const std::string combined = pAddress + "_Combined", &name = IResService::Has(combined) ? combined : pAddress;
    const std::string baked = name + "_gpu";
    return Engine::Settings::Get().GetInt("EnableGPUAnimation", 1) == 1 && IResService::Has(baked) ? baked : name;
}

// Accepts null and returns it unchanged. The address is the plain template name, not the form that
// was loaded, so avoidance sees one name for all forms.
static Engine::SceneObject* SetUp(Engine::SceneObject* pCharacter, const std::string& pAddress) {
    if (pCharacter) {
        CharacterController::Instance().Avoidance.TryAddAvoidanceAgent(*pCharacter, pAddress);
    }
    const Engine::SceneObject* root = pCharacter ? pCharacter->Find("Root") : nullptr;
    auto* view = root && root->Get<GPUAnimationComponent>() ? pCharacter->Get<EntityView>() : nullptr;
    if (view) {
        view->CreateAnimatorEvent = [](EntityView& pView, Engine::SceneObject& pRoot) {
            return std::make_unique<GPUAnimator>(pView, pRoot);
        };
    } else if (root) {
        // Reached without a GPU component on the root, and also when there is one but the
        // character has no EntityView.
        pCharacter->GetOrAdd<LitParts>();
    }
    return pCharacter;
}

Engine::SceneObject* CharacterAnimationController::InstantiateSync(const std::string& pAddress,
                                                                   const SpawnPlace& pPlace) {
    return SetUp(ZelDriver::GlobalResSvc->Instantiate(FormOf(pAddress), pPlace), pAddress);
}

void CharacterAnimationController::InstantiateAsync(const std::string& pAddress, const SpawnPlace& pPlace,
                                                    IResService::Spawned pCallback) {
    // The lambda captures nothing on purpose: a coroutine keeps its parameters in its own frame,
    // whereas captures would die with the lambda when this function returns.
    const auto load = [](std::string pName, SpawnPlace pWhere, IResService::Spawned pDone) -> Engine::Task<> {
        co_await ZelDriver::GlobalResSvc->InstantiateAsync(std::move(pName), pWhere, std::move(pDone));
    };
    Engine::Forget(
        load(FormOf(pAddress), pPlace, [pAddress, done = std::move(pCallback)](Engine::SceneObject* pCharacter) {
            // The character is set up before the caller sees it.
            SetUp(pCharacter, pAddress);
            Engine::Call(done, pCharacter);
        }));
}

void CharacterAnimationController::ReleaseInstance(Engine::SceneObject* pCharacter) {
    if (!pCharacter) {
        return;
    }
    // Done first, while the object surely still exists. After that exactly one side releases it:
    // the bake controller if it reports success, otherwise the resource service.
    ORCAController::RemoveAvoidanceAgent(*pCharacter);
    if (!MeshCombineLib::CharacterMeshBakeController::Instance().DestroyInstance(*pCharacter)) {
        ZelDriver::GlobalResSvc->ReleaseInstance(pCharacter);
    }
}

}  // namespace Tolvar::Visitor
