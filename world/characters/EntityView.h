#pragma once

#include "engine/animation/Tween.h"
#include "engine/core/NamedEnum.h"
#include "engine/physics/Collider.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Poolable.h"
#include "ui/widgets/BalloonStringController.h"
#include "world/characters/IAnimator.h"
#include "world/characters/PathAgent.h"

#include <optional>
#include <string>

namespace Tolvar::Visitor {

NAMED_ENUM(VisitorEntityType, Visitor = 1, GuideVisitor, Npc, Employee, Boats, BuildVisitor, Airplane, Other, Vip,
           AnimalVip);
enum class PathState { Node, Start, Pathfinding, PathComplete, PathTimeout };

/// A visitor of the home world, or whoever else scripts send around there. Scripts decide what it does; it plays, fades,
/// turns and walks as they say, tells them when that is done, and keeps what they note of it. Its object is named after
/// its number.
class EntityView : public Engine::Component, public Engine::Poolable {
public:
    using CallBack = std::function<void()>;

    // ---- Moving on the spot

    /// Plays an animation. Nothing plays on an inactive object, and nothing is called back.
    void OnPlayer(const std::string& pName, float pCross, CallBack pCallBack = {}, float pSpeed = 1);
    /// Fades when it may take some time. Those who ask for the same again are called back together.
    void OnHide(bool pHide, CallBack pCallBack = {}, float pDuration = 0);
    void OnLookAt(const glm::vec3& pPoint);
    /// Red, or as it is.
    void OnSetColor(bool pUsual);
    /// A sweep of light, as over what has just been cleaned.
    void OnEmployeeEffect(bool pIsEffect, float pTime);
    Engine::SceneObject* OnGetSkeleton(int pIndex);

    /// Has a string ready for the next attachment, which then is a balloon.
    void AddBalloonController();
    void AddAttachment(Engine::SceneObject& pAttachment, int pSkeletonIndex);
    void RemoveAttachment(int pSkeletonIndex);

    // ---- Walking (EntityView.Movement.cpp)

    using Told = std::function<void(bool)>;
    /// Tells whether there is a way, and when it has arrived.
    void OnPathfinding(const glm::vec3& pTarget, Told pPathCompleteCallBack, Told pMoveEndCallBack);
    /// Goes to the same target again.
    void OnRefreshPathfinding() { Pathfinding(mTarget); }
    void OnCanMove(bool pCanMove);
    /// 0 changes nothing.
    void OnSpeed(float pSpeed);
    void OnSetStopPathfinding(bool pStop);
    /// Nobody is called back any more.
    void OnCancelPathfinding();
    void CancelCurrentPathRequest();
    void OnRefreshCurrentPos();
    void OnSetPos(const glm::vec3& pPosition, bool pRefreshStartPos);
    Build::CellPoint OnGetRealCell() const;
    float OnGetDistance(const glm::vec3& pTarget) const;
    /// Along the way; the square of the distance while it is on none.
    float OnGetTargetDistance() const;
    bool OnCheckReachTarget() const;

    /// Along a route, through all points; not at all when it is at the end already.
    void BoatsMove(const std::vector<glm::vec3>& pPoints, bool pIsBoatsRoute, float pDuration, bool pLookAt,
                   Engine::Curve pCurve, CallBack pCallBack);

    // ---- What scripts note

    VisitorEntityType EntityType = VisitorEntityType::Visitor;
    int AIStep = 0;
    std::string AnimationName, NotExecutedAnimationName;
    int InteractionTargetIndex = 0, InteractionTarget = 0;
    std::string mleaveDate = "未知", mServerDate = "未知", mLeaveTime = "未知";
    bool mIsWish = false, mIsDialogue = false, mIsCelebrate = false, mIsInteractionAction = false, mIsPendant = false,
         mIsIdleHide = false;
    int AIStepState() const { return mAIStepState; }
    void SetAIStepState(int pState);
    const std::string& ActionName() const { return mActionName; }
    void SetActionName(const std::string& pName);
    // What both are called, for developers.
    std::string aiStepPrefixLabel = "AI步骤状态:", actionNamePrefixLabel;

    const glm::vec3& Target() const { return mTarget; }
    PathState GetPathState() const { return mPathState; }
    bool isLookAting() const { return IsRunning(mTurn); }
    /// Called when its object has got its name.
    void RefreshEntityID();

    // ---- For those who animate it

    /// Made at the first use; null without the child "Root".
    IAnimator* Animator();
    /// Makes what takes the place of the engine's animator.
    std::function<std::unique_ptr<IAnimator>(EntityView& pView, Engine::SceneObject& pRoot)> CreateAnimatorEvent;
    /// Waits for the end of a state.
    Engine::Task<> PlayerCallback(Engine::Handle<Engine::Component> pAnimator, std::string pState, CallBack pCallBack);
    void HideByAnimator(bool pHide);
    void FadeInOutByAnimator(bool pOut) { SetColor(pOut, true); }
    Engine::SceneObject* OnGetSkeletonByAnimator(int pIndex) const;

    // Set while the character is part of a combined mesh, which then does this for it: see ICharacterMeshCombined.
    int MeshCombineIndex = 0;
    std::function<void(bool pIsHide, int pMeshCombineIndex)> HideEvent;
    std::function<void(bool pIsFadeOut, Engine::Property pColor, float pDuration)> FadeInOutEvent;

    std::vector<Engine::Handle<Engine::MeshRenderer>> mRendererList;
    std::vector<Engine::Handle<Engine::SceneObject>>
        mSkeletonList;  ///< by their numbers, 4 being the hand with balloons

    OVERRIDE_FIELDS(mRendererList, mSkeletonList)
    void OnWake() override;
    void OnStart() override;
    void OnEnable() override { RemoveBalloon(); }
    void OnDestroy() override;
    /// Makes it as new for the next visitor.
    void ResetState() override;
    void OnRecycled() override { SetEntityId(0); }

private:
    void SetEntityId(int pId);
    void EndPendingHide();
    void Hide(bool pHide);
    void FadeInOut(bool pOut, float pDuration);
    void SetColor(bool pOut, bool pAnimated);
    Engine::Task<> Turn(glm::vec3 pDirection);
    void StopTurning();
    void HangBalloon(Engine::SceneObject& pAttachment);
    void RemoveBalloon();

    void Pathfinding(const glm::vec3& pTarget);
    void SendPathRequest();
    void HandlePath(const PathAgent::Path& pPath);
    void RetryPathfinding();
    void Arrive();

    Engine::SceneObject* mRoot = nullptr;  // the rig, a child of its object
    PathAgent* mAgent = nullptr;           // beside it
    std::unique_ptr<IAnimator> mAnimator;
    int mEntityId = 0;
    int mAIStepState = 0;
    std::string mActionName;

    std::optional<bool> mPendingHide;
    std::vector<CallBack> mPendingHideCallbacks;
    Engine::Tween mHideDelayedCall;
    std::vector<Engine::Tween> mColorTween;
    glm::vec3 mLookTarget = glm::vec3(0);
    int mTurn = 0;
    Engine::Handle<BalloonStringController> mBalloonStringController;
    bool mCanHangBalloon = false;

    glm::vec3 mTarget = glm::vec3(0);
    PathState mPathState = PathState::Node;
    bool mIsWaitingForPath = false;
    bool mIsPathfinding = false;  // walks, and its arrival is to be told
    Told mPathCompleteCallBack, mPathMoveCallBack;
    int mPathWaitCount = 0;
    float mSpeed = 0;
    Engine::Tween mPathDelayedCall, mPathTimeOutDelayedCall;
};

}  // namespace Tolvar::Visitor
