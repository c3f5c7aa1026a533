#pragma once

#include "engine/animation/Animator.h"
#include "engine/scene/Templates.h"

#include <functional>
#include <string>
#include <vector>

namespace Tolvar::Build {

/// The points of a building at which visitors and staff do something, and the animator of its model. Templates name the
/// points by paths and numbers below "Root": AutoBindPartNodes finds them.
class BuildPartView : public Engine::Component {
public:
    using Node = Engine::Handle<Engine::SceneObject>;
    using Nodes = std::vector<Node>;

    Nodes mFormulaStartNodes, mFormulaEndNodes;
    std::vector<Nodes> mTakeoutNodes;  ///< sets of counters; at least one, which may be empty
    Nodes mDineInNodes, mDineInQueueUpNodes, mWaitingToDineNodes;
    Nodes mSitNodes, mSitStandNodes, mBuildVisitorNodes;
    struct UpDownVisitorPoint {
        Node UpPoint, DownPoint;
    };
    std::vector<UpDownVisitorPoint> mUpVisitorPoints;  ///< one for each set of counters
    Nodes mBuildingPlayNodes;
    Node mSpendingBoxNode, mBuildEffectNode, mEmotionRoot;
    Engine::Handle<Engine::Animator> modelAnimator;

    /// Finds everything anew; what is missing is told in the log.
    void AutoBindPartNodes();

    /// Plays a state; without an animator the callback comes at once.
    void PlayAni(const std::string& pState, std::function<void()> pCallBack);
    /// Plays the state by the trigger of that name. Returns what to stop the wait with.
    int WaitAniEndAfterTrigger(const std::string& pState, std::function<void()> pCallBack, float pLeadTime);

    void OnWake() override { AutoBindPartNodes(); }

private:
    void BindTakeout(const Engine::SceneObject* pRoot);
    void BindSeats(const Engine::SceneObject* pDineIn);
    void BindPlaces(Engine::SceneObject* pPart);
    void WarnOfMissing() const;
    void Warn(const std::string& pWhat) const;
};

}  // namespace Tolvar::Build
