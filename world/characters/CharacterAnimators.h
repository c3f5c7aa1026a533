#pragma once

#include "engine/animation/Animator.h"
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

/// Makes the characters of the home world: as figures that the graphics device animates, where the template has such a
/// form beside it (its name ends with "_gpu") and the stored setting "EnableGPUAnimation" is not 0, else as they are.
/// Either goes back like all objects from templates.
Engine::SceneObject* InstantiateCharacter(const std::string& pTemplate, Engine::SceneObject* pParent);

}  // namespace Tolvar::Visitor
