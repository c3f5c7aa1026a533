#pragma once

#include <functional>
#include <string>

namespace Engine {
class SceneObject;
}

namespace Tolvar::Visitor {

/// How a character of the home world moves, whoever does it: the engine, or the graphics device for all at once. Nodes of
/// its skeleton have numbers: 0 head, 1 root, 2 right foot, 3 left foot, 4 left hand, 5 right hand.
class IAnimator {
public:
    virtual ~IAnimator() = default;

    /// The callback comes once, at the end; never when something else is played before. The time of the transition is
    /// one in seconds on the graphics device, else a part of the state's length.
    virtual void PlayAnimation(const std::string& pName, float pTransition, std::function<void()> pCompleted,
                               float pSpeed) = 0;
    virtual void Hide(bool pHide) = 0;
    /// True fades out.
    virtual void FadeInOut(bool pOut) = 0;
    virtual Engine::SceneObject* OnGetSkeleton(int pIndex) = 0;
    virtual void AddAttachment(Engine::SceneObject&, int /*pSkeletonIndex*/) {}
    virtual void RemoveAttachment(int /*pSkeletonIndex*/) {}
};

}  // namespace Tolvar::Visitor
