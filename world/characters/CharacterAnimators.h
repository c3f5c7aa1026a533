#pragma once

#include "engine/animation/Animator.h"
#include "resources/IResService.h"
#include "world/characters/IAnimator.h"
#include "world/gpu_animation/GPUAnimationComponent.h"

namespace Tolvar::Visitor {

class EntityView;

/// Plays the states of the engine's animator on the rig.
class EngineAnimator : public IAnimator {
public:
    EngineAnimator(EntityView& pView, Engine::SceneObject& pRoot) : mView(pView), mRoot(pRoot) {}

    void PlayAnimation(const std::string& pName, float pTransition, std::function<void()> pCompleted,
                       float pSpeed) override;
    void Hide(bool pHide) override;
    void FadeInOut(bool pOut) override;
    Engine::SceneObject* OnGetSkeleton(int pIndex) override;

protected:
    EntityView& mView;
    Engine::SceneObject& mRoot;

private:
    int mWait = 0;  // the view's routine that waits for the end
};

/// Plays what was baked; always at the usual speed.
class GPUAnimator final : public EngineAnimator {
public:
    using EngineAnimator::EngineAnimator;

    void PlayAnimation(const std::string& pName, float pTransition, std::function<void()> pCompleted,
                       float pSpeed) override;
    void Hide(bool pHide) override;
    Engine::SceneObject* OnGetSkeleton(int pIndex) override;
    void AddAttachment(Engine::SceneObject& pAttachment, int pSkeletonIndex) override;
    void RemoveAttachment(int pSkeletonIndex) override;
};

/// Makes and releases the characters of the home world. A template's faster forms are used where they exist: the one
/// with all parts in one mesh (its name ends with "_Combined"), and of either the one that the graphics device animates
/// ("_gpu"), unless the stored setting "EnableGPUAnimation" is 0.
namespace CharacterAnimationController {

Engine::SceneObject* InstantiateSync(const std::string& pAddress, const ZelFramework::Core::SpawnPlace& pPlace = {});
void InstantiateAsync(const std::string& pAddress, const ZelFramework::Core::SpawnPlace& pPlace,
                      ZelFramework::Core::IResService::Spawned pCallback);
/// Also releases characters that were handed to the CharacterMeshBakeController.
void ReleaseInstance(Engine::SceneObject* pCharacter);

}  // namespace CharacterAnimationController

}  // namespace Tolvar::Visitor
