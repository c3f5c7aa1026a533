/*
 * Makes the world's characters known to the engine and to Lua. RegisterCharacters() registers the
 * component types by name and hands BindVisitors() to LuaMgr; BindVisitors() then describes
 * EntityBase, EntityView, two enums and the functions that create and release characters. The
 * bindings are thin: a member pointer where the native signature fits, otherwise a lambda that
 * fills in omitted arguments, converts a value or copies a result. Callbacks arrive from scripts
 * as std::function and are moved on to the native side. Nothing here keeps state of its own.
 */
#include "world/Bindings.h"

#include "lua/LuaEnum.h"
#include "lua/LuaMgr.h"
#include "lua/LuaValues.h"
#include "world/characters/CharacterAnimators.h"
#include "world/characters/CharacterController.h"
#include "world/characters/EntityBase.h"
#include "world/characters/EntityView.h"
#include "world/characters/OtherView.h"
#include "world/characters/PathAgent.h"
#include "world/characters/QueryTest.h"
#include "world/map/BuildMapMgr.h"

using namespace Engine;

namespace Tolvar {
namespace {

using namespace Build;
using CallBack = std::function<void()>;
using Visitor::EntityView;

// A std::optional parameter in these lambdas marks an argument that a script may leave out. The
// lambda supplies the value with value_or(), because a member pointer carries no default
// arguments.
void BindVisitors(Script& pScript) {
    using Base = Visitor::EntityBase;
    auto base = pScript.Class<Base, Component>("EntityBase");
    // The first entry spells out std::pair so that the element type can be deduced; the braced
    // entries after it then convert to that type. All six members must therefore have the same
    // type, CallBack.
    for (const auto& [name, place] : {std::pair("OnSetStartCallBack", &Base::mStartCallBack),
                                      {"OnSetEnableCallBack", &Base::mEnableCallBack},
                                      {"OnSetDisableCallBack", &Base::mDisableCallBack},
                                      {"OnSetUpdateCallBack", &Base::mUpdateCallBack},
                                      {"OnSetLateUpdateCallBack", &Base::mLateUpdateCallBack},
                                      {"OnSetDestroyCallBack", &Base::mDestroyCallBack}}) {
        // The member pointer is copied into the lambda because the list that the loop walks is
        // gone once the loop ends, while the setter lives on. Setting a callback again replaces
        // the earlier one, so each event has one listener.
        base.Method(name, [place = place](Base& pBase, CallBack pCallBack) { pBase.*place = std::move(pCallBack); });
    }
    // Setting an update callback is not enough: EntityBase passes frames on only while the
    // matching flag is true, and both flags start as false. A script has to set IsNeedUpdate or
    // IsNeedLateUpdate as well.
    base.Field("IsNeedUpdate", &Base::IsNeedUpdate).Field("IsNeedLateUpdate", &Base::IsNeedLateUpdate);
    using View = EntityView;
    using Told = std::function<void(bool)>;
    BindEnum<Visitor::VisitorEntityType>(pScript, "VisitorEntityType");
    // What mPathState reports to scripts. Pathfinding() sets Start, SendPathRequest() sets
    // Pathfinding, and the outcome is PathComplete from HandlePath() or PathTimeout from
    // RetryPathfinding().
    BindEnum<Visitor::PathState>(pScript, "PathState");
    auto view = pScript.Class<View, Component>("EntityView");
    // Scripts may use either name; both get the same lambda, so a change to the arguments applies
    // to both.
    for (const char* name : {"OnPlayer", "Player"}) {
        view.Method(name, [](View& pView, const std::string& pName, float pCross, CallBack pCallBack,
                             std::optional<float> pSpeed) {
            // A speed that is left out counts as 1.
            pView.OnPlayer(pName, pCross, std::move(pCallBack), pSpeed.value_or(1));
        });
    }
    // Some entries are second names for one native method, such as GetTargetDistance and
    // OnGetTargetDistance, or rotateCoroExist and isLookAting; keep such pairs together when
    // changing them. RendererList builds a new vector on each read, so adding to or removing from
    // the result does not alter the view's own list. ActionName and Target are likewise returned
    // as copies.
    view.Property("mSkeletonList", Listed(&View::mSkeletonList))
        .Property(
            "RendererList",
            [](View& pView) { return std::vector<Renderer*>(pView.mRendererList.begin(), pView.mRendererList.end()); })
        .Property("Root", [](View& pView) { return pView.Owner().Find("Root"); })
        .Method("HideByAnimator", &View::HideByAnimator)
        .Method("FadeInOutByAnimator", &View::FadeInOutByAnimator)
        .Method("OnGetSkeletonByAnimator", &View::OnGetSkeletonByAnimator)
        .Method("OnHide",
                [](View& pView, bool pHide, CallBack pCallBack, std::optional<float> pDuration) {
                    // Without a duration the view is given 0.
                    pView.OnHide(pHide, std::move(pCallBack), pDuration.value_or(0));
                })
        .Method("OnLookAt", &View::OnLookAt)
        .Method("OnSetColor", &View::OnSetColor)
        .Method("OnEmployeeEffect", &View::OnEmployeeEffect)
        .Method("OnGetSkeleton", &View::OnGetSkeleton)
        .Method("AddBalloonController", &View::AddBalloonController)
        .Method("AddAttachment", &View::AddAttachment)
        .Method("RemoveAttachment", &View::RemoveAttachment)
        .Method("OnPathfinding",
                [](View& pView, const glm::vec3& pTarget, Told pFound, Told pArrived) {
                    // OnPathfinding is bound twice under one name: this form takes a world
                    // position, the next one a pair of cell indices. Both take the same two
                    // callbacks, first for the search result and then for the arrival.
                    pView.OnPathfinding(pTarget, std::move(pFound), std::move(pArrived));
                })
        .Method("OnPathfinding",
                [](View& pView, int pCellX, int pCellY, Told pFound, Told pArrived) {
                    // The cell is turned into a world position first, so from here on both forms
                    // run through the same native method.
                    pView.OnPathfinding(BuildMapMgr::Instance().OnCellePointTo3D(pCellX, pCellY), std::move(pFound),
                                        std::move(pArrived));
                })
        .Method("OnRefreshPathfinding", &View::OnRefreshPathfinding)
        .Method("OnCanMove", &View::OnCanMove)
        .Method("OnSpeed", &View::OnSpeed)
        .Method("OnSetStopPathfinding", &View::OnSetStopPathfinding)
        .Method("OnCancelPathfinding", &View::OnCancelPathfinding)
        .Method("CancelCurrentPathRequest", &View::CancelCurrentPathRequest)
        .Method("OnRefreshCurrentPos", &View::OnRefreshCurrentPos)
        .Method("OnSetPos", &View::OnSetPos)
        .Method("OnSetOffset",
                [](View& pView, float pX, float pY, float pZ) {
                    // Moves relative to the present position: from (1, 0, 2) an offset of (0, 0,
                    // 3) leads to (1, 0, 5). Unlike OnSetPos with its refresh flag, this does not
                    // clear the agent's path.
                    pView.Owner().SetPosition(pView.Owner().Position() + glm::vec3(pX, pY, pZ));
                })
        .Method("OnGetRealCell", &View::OnGetRealCell)
        .Method("OnGetDistance", &View::OnGetDistance)
        .Method("OnGetTargetDistance", &View::OnGetTargetDistance)
        .Method("GetTargetDistance", &View::OnGetTargetDistance)
        .Method("OnCheckReachTarget", &View::OnCheckReachTarget)
        .Method("CheckReachTarget", &View::OnCheckReachTarget)
        .Method("BoatsMove",
                [](View& pView, const std::vector<glm::vec3>& pPoints, bool pIsBoatsRoute, float pDuration,
                   bool pLookAt, std::optional<Curve> pCurve, CallBack pCallBack) {
                    pView.BoatsMove(pPoints, pIsBoatsRoute, pDuration, pLookAt, pCurve.value_or(Curve()),
                                    std::move(pCallBack));
                })
        .Method("RefreshEntityID", &View::RefreshEntityID)
        .Method("ResetState", &View::ResetState)
        .Property("AIStepState", &View::AIStepState, &View::SetAIStepState)
        .Property(
            "ActionName", [](View& pView) { return std::string(pView.ActionName()); }, &View::SetActionName)
        .Property("Target", [](View& pView) { return glm::vec3(pView.Target()); })
        .Property("isLookAting", &View::isLookAting)
        .Property("rotateCoroExist", &View::isLookAting)
        .Property("mPathState", &View::GetPathState)
        .Field("EntityType", &View::EntityType)
        .Field("AIStep", &View::AIStep)
        .Field("AnimationName", &View::AnimationName)
        .Field("NotExecutedAnimationName", &View::NotExecutedAnimationName)
        .Field("InteractionTargetIndex", &View::InteractionTargetIndex)
        .Field("InteractionTarget", &View::InteractionTarget)
        .Field("mleaveDate", &View::mleaveDate)
        .Field("mServerDate", &View::mServerDate)
        .Field("mLeaveTime", &View::mLeaveTime)
        .Field("mIsWish", &View::mIsWish)
        .Field("mIsDialogue", &View::mIsDialogue)
        .Field("mIsCelebrate", &View::mIsCelebrate)
        .Field("mIsInteractionAction", &View::mIsInteractionAction)
        .Field("mIsPendant", &View::mIsPendant)
        .Field("mIsIdleHide", &View::mIsIdleHide)
        .Fields();
    namespace Characters = Visitor::CharacterAnimationController;
    // The namespace functions are bound one by one under a dotted name. Here the world space flag
    // may be left out and then counts as false; the asynchronous form below requires it.
    pScript.Function("CharacterAnimationController.InstantiateSync",
                     [](const std::string& pAddress, SceneObject* pParent, std::optional<bool> pIsInWorldSpace) {
                         return Characters::InstantiateSync(pAddress, {pParent, pIsInWorldSpace.value_or(false)});
                     });
    pScript.Function("CharacterAnimationController.InstantiateAsync",
                     [](const std::string& pAddress, SceneObject* pParent, bool pIsInWorldSpace,
                        std::function<void(SceneObject*)> pCallback, std::optional<int> pPriority) {
                         // The priority falls back to the highest one when it is left out. The
                         // callback is also run when the character is null, so a script has to
                         // check what it receives.
                         Characters::InstantiateAsync(pAddress,
                                                      {.Parent = pParent,
                                                       .KeepWorldPose = pIsInWorldSpace,
                                                       .Priority = pPriority.value_or(Assets::HighestPriority)},
                                                      std::move(pCallback));
                     });
    pScript.Function("CharacterAnimationController.ReleaseInstance", &Characters::ReleaseInstance);
}

}  // namespace

// The names given here are separate from those in BindVisitors(), which exposes only EntityBase
// and EntityView as classes to scripts. A new component needs an entry here, and a binding there
// if scripts are to call it.
void RegisterCharacters() {
    RegisterComponent<CharacterController>("CharacterController");
    RegisterComponent<Visitor::EntityBase>("EntityBase");
    RegisterComponent<EntityView>("EntityView");
    RegisterComponent<Visitor::OtherView>("OtherView");
    RegisterComponent<QueryTest>("QueryTest");
    RegisterComponent<Visitor::PathAgent>("PathAgent");
    // Only the function's address is passed on, as there is no Script at hand here to bind to.
    LuaMgr::Offer(&BindVisitors);
}

}  // namespace Tolvar
