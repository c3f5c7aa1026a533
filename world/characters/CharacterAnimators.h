#pragma once

#include "engine/animation/Animator.h"
#include "world/characters/IAnimator.h"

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

private:
    EntityView& mView;
    Engine::SceneObject& mRoot;
    int mWait = 0;  // the view's routine that waits for the end
};

}  // namespace Tolvar::Visitor
