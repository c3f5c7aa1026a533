/*
 * Carries out what a scene character is told to show: it plays animations, hides and fades, turns
 * towards a point, tints, and holds a balloon by a string. Animations, attachments and skeleton
 * lookups go through one IAnimator, made on demand, while HideEvent and FadeInOutEvent take its
 * place for hiding and fading when set. A hide or show under way lives in three fields together:
 * mPendingHide is its direction, mPendingHideCallbacks are those waiting, and mHideDelayedCall
 * ends it. ResetState brings all running work to an end, on destruction as well as for reuse.
 */
#include "world/characters/EntityView.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/Format.h"
#include "ui/anim/AnimatorExtension.h"
#include "world/characters/CharacterAnimators.h"
#include "world/map/BuildMapMgr.h"
#include "world/map/NumberUtil.h"

#include <glm/gtc/quaternion.hpp>

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

using Engine::Clock;
using Engine::SceneObject;
using Engine::Tweens;
using Tolvar::Build::BuildMapMgr;
using ZelFramework::Format;
using ZelFramework::QsDebug;

namespace Tolvar::Visitor {
namespace {

// IAnimator::FadeInOut takes no duration, so a fade that ends up in SetColor lasts this many
// seconds whatever time OnHide was given.
constexpr float FadeInOutTime = 0.5f;
// The string is tied to this skeleton node whichever index the attachment itself was given.
constexpr int BalloonHand = 4;

// Used for the label alone. A number missing here is shown in digits: 5 reads "Move", 3 reads "3".
const std::map<int, const char*> EntityActionStateMap = {{1, "None"},
                                                         {2, "Start"},
                                                         {5, "Move"},
                                                         {10, "MoveInterrupted"},
                                                         {15, "Queue"},
                                                         {16, "QueueMove"},
                                                         {17, "DineInMove"},
                                                         {20, "ReachTarget"},
                                                         {22, "MoveEndAction"},
                                                         {24, "Interaction"},
                                                         {25, "Stop"},
                                                         {26, "LoadMountContinueEnd"},
                                                         {36, "EndEvent"},
                                                         {50, "Idle"},
                                                         {51, "IdleHide"},
                                                         {52, "DineInWait"},
                                                         {54, "DineIn"},
                                                         {64, "BuildIdle"},
                                                         {66, "SitIdle"},
                                                         {68, "PendantIdle"},
                                                         {69, "Stay"},
                                                         {70, "OrganizationDialogue"},
                                                         {80, "InterruptedEnd"},
                                                         {85, "ConditionEnd"},
                                                         {90, "End"}};

// Keys are text and match only as a whole: "10" is Build, while "010" is not found and
// SetActionName shows it unchanged.
const std::map<std::string, const char*, std::less<>> ActionNameMap = {{"1", "Celebrate"},
                                                                       {"2", "Idle"},
                                                                       {"3", "IdleLoop"},
                                                                       {"4", "Walk"},
                                                                       {"5", "Wait"},
                                                                       {"6", "Greet"},
                                                                       {"7", "Run"},
                                                                       {"8", "WalkSingle"},
                                                                       {"10", "Build"},
                                                                       {"106", "BuildIdle"},
                                                                       {"107", "BuildIdleLoop"},
                                                                       {"108", "PendantRelease"},
                                                                       {"201", "SitDown"},
                                                                       {"202", "SitIdle"},
                                                                       {"203", "SitIdleLoop"},
                                                                       {"204", "Hold"},
                                                                       {"205", "Organization"},
                                                                       {"206", "DineInQueueUp"},
                                                                       {"207", "DineInWait"},
                                                                       {"208", "DineIn"}};

}  // namespace

// ---- Its life

void EntityView::OnWake() {
    // Animator() makes nothing while mRoot is null, so this has to come before the first
    // animation.
    mRoot = Owner().Find("Root");
    mAgent = Owner().Get<PathAgent>();
    if (mAgent) {
        mAgent->ReachedTarget.Add([this] { Arrive(); });
    }
    std::erase_if(mRendererList, [](const auto& pRenderer) { return !pRenderer; });
    SetColor(false, false);
}

void EntityView::OnStart() {
    RefreshEntityID();
    // Called for its side effect: the animator is made now if nothing has asked for it earlier.
    Animator();
}

void EntityView::OnDestroy() {
    SetEntityId(0);
    ResetState();
}

// 0 means no number; a view gets it on destruction, on recycling, and when its name yields no
// positive one.
void EntityView::SetEntityId(int pId) {
    BuildMapMgr& map = BuildMapMgr::Instance();
    map.mEntityViewIdDic.Move(mEntityId, pId, *this);
    // With 0 the parent is not looked at, so a view that is leaving cannot change mPlayerRoot.
    SceneObject* parent = pId > 0 ? Owner().Parent() : nullptr;
    if (parent && parent->Name == "PlayerRoot") {
        map.mPlayerRoot = parent;
    }
}

void EntityView::RefreshEntityID() {
    // A negative number in the name becomes 0, which is no number.
    SetEntityId(std::max(NumberUtil::Parse(Owner().Name, 0), 0));
}

void EntityView::ResetState() {
    // These tweens have the renderers' objects as targets, which may differ from this one, so
    // Tweens::Kill at the end cannot be relied on to reach them.
    for (const Engine::Tween& fade : mColorTween) {
        fade.Kill();
    }
    OnCancelPathfinding();
    // The timer goes first, or it could still hide the object after the reset. The waiting
    // callbacks are then run, not dropped, so whoever waits for a fade hears of its end even when
    // it is cut short.
    mHideDelayedCall.Kill();
    EndPendingHide();
    RemoveBalloon();
    Tweens::Kill(Owner());
}

// ---- What scripts note

void EntityView::SetAIStepState(int pState) {
    // The label is rebuilt only on a change. Since the state begins as 0, setting 0 on a new view
    // leaves the bare prefix.
    if (std::exchange(mAIStepState, pState) != pState) {
        const auto name = EntityActionStateMap.find(pState);
        aiStepPrefixLabel =
            "AI步骤状态: " + (name == EntityActionStateMap.end() ? std::to_string(pState) : name->second);
    }
}

void EntityView::SetActionName(const std::string& pName) {
    if (std::exchange(mActionName, pName) != pName) {
        const auto name = ActionNameMap.find(pName);
        actionNamePrefixLabel =
            pName.empty() ? "动作名称:" : "动作名称: " + (name == ActionNameMap.end() ? pName : name->second);
    }
}

// ---- Animations

IAnimator* EntityView::Animator() {
    // CreateAnimatorEvent counts only if it is set before the animator exists; setting it later
    // replaces nothing. Should it return null, the next call tries again.
    if (!mAnimator && mRoot) {
        mAnimator =
            CreateAnimatorEvent ? CreateAnimatorEvent(*this, *mRoot) : std::make_unique<EngineAnimator>(*this, *mRoot);
    }
    return mAnimator.get();
}

void EntityView::OnPlayer(const std::string& pName, float pCross, CallBack pCallBack, float pSpeed) {
    if (!Owner().Active() || !Animator()) {
        return;
    }
    // A standard exception from the animator ends here as a log line, so the caller carries on.
    // The callback has been moved into the call by then and is not run from here.
    try {
        mAnimator->PlayAnimation(pName, pCross, std::move(pCallBack), pSpeed);
    } catch (const std::exception& error) {
        QsDebug::LogError(Format("======> 播放动画失败 {0} {1} {2}", Owner().Name, pName, error.what()), "Log");
    }
}

// The arguments are taken by value because the coroutine goes on after the caller's own have gone.
// An empty state name, or a component that is no Engine::Animator, leads straight to the callback,
// which must not be empty.
Engine::Task<> EntityView::PlayerCallback(Engine::Handle<Engine::Component> pAnimator, std::string pState,
                                          CallBack pCallBack) {
    // Without this limit, a state that never begins would hold the callback back for good.
    constexpr float LongestSearch = 2;
    const Engine::Handle<Engine::Animator> animator = dynamic_cast<Engine::Animator*>(pAnimator.Get());
    if (!pState.empty()) {
        float searched = 0;
        // The handle is tested again after each frame, as the animator may go away meanwhile; the
        // callback still comes then.
        while (animator && searched < LongestSearch && animator->Current() != pState) {
            co_await Engine::NextFrame();
            searched += Clock::UnscaledDeltaTime();
        }
        if (animator && animator->CurrentLength() > searched) {
            // The search counts towards the length: a state of 1.5 seconds found after 0.1 is
            // waited for another 1.4. If the search ran out, the length is that of whichever state
            // is playing.
            co_await Engine::Seconds(animator->CurrentLength() - searched);
        }
    }
    pCallBack();
}

SceneObject* EntityView::OnGetSkeleton(int pIndex) {
    // Animator() in the condition also fills mAnimator, so it must be evaluated before the pointer
    // is used.
    return Owner().Active() && Animator() ? mAnimator->OnGetSkeleton(pIndex) : nullptr;
}

SceneObject* EntityView::OnGetSkeletonByAnimator(int pIndex) const {
    return pIndex >= 0 && static_cast<size_t>(pIndex) < mSkeletonList.size()
               ? mSkeletonList[static_cast<size_t>(pIndex)].Get()
               : nullptr;
}

// ---- Hiding

void EntityView::EndPendingHide() {
    // Both fields are emptied before anything is called, because a callback may call OnHide again.
    // Its new request then goes into a fresh list and not into the one being walked through.
    mPendingHide.reset();
    for (const CallBack& done : std::exchange(mPendingHideCallbacks, {})) {
        done();
    }
}

void EntityView::OnHide(bool pHide, CallBack pCallBack, float pDuration) {
    // An empty mPendingHide equals neither value, so this holds only during a fade in the same
    // direction. The first duration stands: after OnHide(true, a, 0.5f), a call OnHide(true, b, 2)
    // has b run together with a at 0.5 seconds.
    if (mPendingHide == pHide) {
        if (pCallBack) {
            mPendingHideCallbacks.push_back(std::move(pCallBack));
        }
        return;
    }
    // Reached with a fade under way only when the direction is reversed. Those who waited for the
    // old one are called back now, before it has finished.
    EndPendingHide();
    if (mHideDelayedCall.Active()) {
        QsDebug::Log("游客 " + std::to_string(mEntityId) + " 移除回调", "Visitor");
        // Left running, the timer of an earlier hide would hide a character that has just been
        // told to show.
        mHideDelayedCall.Kill();
    }
    mPendingHide = pHide;
    if (pCallBack) {
        mPendingHideCallbacks.push_back(std::move(pCallBack));
    }
    if (auto* touched = Owner().Get<Engine::Collider>()) {
        // Touch follows the request at once, not the end of the fade.
        touched->SetEnabled(!pHide);
    }
    if (mBalloonStringController) {
        mBalloonStringController->SetLineVisibility(!pHide);
    }
    // To show, the renderers must be on before the fade begins; to hide with a fade, they stay on
    // until the timer below.
    if (!pHide || pDuration <= 0) {
        Hide(pHide);
    }
    if (pDuration <= 0) {
        if (!pHide) {
            SetColor(false, false);  // a fade has left it invisible, or is still running
        }
        // Without a duration the callbacks run before OnHide returns.
        EndPendingHide();
        return;
    }
    FadeInOut(pHide, pDuration);
    // Unscaled, so it ends even while game time stands still. The target lets
    // Tweens::Kill(Owner()) find it, and ResetState kills it on destruction, so the captured this
    // is not used afterwards.
    mHideDelayedCall = Tweens::DelayedCall(pDuration,
                                           [this, pHide] {
                                               if (pHide) {
                                                   Hide(true);
                                               }
                                               EndPendingHide();
                                           })
                           .SetUnscaled()
                           .SetTarget(&Owner());
}

void EntityView::Hide(bool pHide) {
    if (HideEvent) {
        HideEvent(pHide, MeshCombineIndex);
    } else if (Animator()) {
        mAnimator->Hide(pHide);
    }
}

void EntityView::FadeInOut(bool pOut, float pDuration) {
    // Only the event is given the duration. On an inactive object without the event nothing fades,
    // yet the timer in OnHide still runs and calls back.
    if (FadeInOutEvent) {
        FadeInOutEvent(pOut, "_Color", pDuration);
    } else if (Owner().Active() && Animator()) {
        mAnimator->FadeInOut(pOut);
    }
}

// Leaves colours alone: after a fade-out alpha remains 0 even with the renderers on, hence the
// SetColor in OnHide.
void EntityView::HideByAnimator(bool pHide) {
    for (const auto& renderer : mRendererList) {
        if (renderer) {
            renderer->SetEnabled(!pHide);
        }
    }
}

// ---- Colours

void EntityView::SetColor(bool pOut, bool pAnimated) {
    // A fade still running would write over the colour set below.
    for (const Engine::Tween& fade : std::exchange(mColorTween, {})) {
        fade.Kill();
    }
    const glm::vec4 seen(1), unseen(1, 1, 1, 0);  // only alpha fades: darker colours would look like a shadow
    for (const auto& renderer : mRendererList) {
        if (!renderer) {
            continue;
        }
        if (!pAnimated) {
            renderer->Color = pOut ? unseen : seen;
            continue;
        }
        // Captures a copy of the handle, since the tween outlives this loop.
        const auto set = [renderer](const glm::vec4& pColor) { renderer->Color = pColor; };
        // The ends are fixed: in runs from alpha 0 to 1, out from 1 to 0, whatever colour the
        // renderer has at the moment.
        const glm::vec4 &from = pOut ? seen : unseen, &to = pOut ? unseen : seen;
        mColorTween.push_back(Tweens::Value<glm::vec4>(from, to, FadeInOutTime, set).SetTarget(&renderer->Owner()));
    }
}

// Both colours have alpha 1, so this also sets a faded renderer opaque.
void EntityView::OnSetColor(bool pUsual) {
    for (const auto& renderer : mRendererList) {
        if (renderer) {
            renderer->Color = pUsual ? glm::vec4(1) : glm::vec4(1, 0, 0, 1);
        }
    }
}

void EntityView::OnEmployeeEffect(bool pIsEffect, float pTime) {
    static const Engine::Property Clean = "_Clean";
    // A sweep begins at -20, and switching the effect off puts the value back there.
    constexpr float Begin = -20, End = 20;
    for (const auto& renderer : mRendererList) {
        if (!renderer) {
            QsDebug::LogWarning("无效的Renderer: " + Owner().Name, "Visitor");
        } else if (pIsEffect) {
            const auto set = [renderer](const float& pValue) { renderer->Block.Set(Clean, pValue); };
            Tweens::Value<float>(Begin, End, pTime, set).SetTarget(&renderer->Owner());
        } else {
            renderer->Block.Set(Clean, Begin);
        }
    }
}

// ---- Turning

void EntityView::StopTurning() {
    StopRoutine(mTurn);
}

void EntityView::OnLookAt(const glm::vec3& pPoint) {
    const glm::vec3 off = pPoint - mLookTarget;
    // Being told the same point repeatedly during a turn does not restart it. The limit is a
    // squared distance, so points within 0.00001 count as the same. Once the turn is over the same
    // point is accepted again, as the character may have moved.
    if (isLookAting() && glm::dot(off, off) < 1e-10f) {
        return;
    }
    StopTurning();
    mLookTarget = pPoint;
    const glm::vec3 way = pPoint - Owner().Position();
    const float length = glm::length(way);
    // Height is dropped, but the length still includes it: a way of (3, 4, 0) has length 5 and
    // gives (0.6, 0, 0), which is normalized later. A point straight above gives zero and causes
    // no turn, as zero cannot be normalized.
    const glm::vec3 direction = length > 1e-5f ? glm::vec3(way.x, 0, way.z) / length : glm::vec3(0);
    if (glm::length(direction) > 1e-5f) {
        if (Owner().Active()) {
            mTurn = StartRoutine(Turn(direction));
        } else {
            Owner().SetRotation(glm::quatLookAtLH(glm::normalize(direction), glm::vec3(0, 1, 0)));
        }
    }
}

Engine::Task<> EntityView::Turn(glm::vec3 pDirection) {
    constexpr float Duration = 0.3f, NearEnough = 1;
    // Walking is halted for the turn, and Turn does not lift this when it ends.
    OnSetStopPathfinding(true);
    const glm::quat from = Owner().Rotation(), to = glm::quatLookAtLH(glm::normalize(pDirection), glm::vec3(0, 1, 0));
    const auto step = [&](float pShare) {
        const glm::quat now = glm::slerp(from, to, pShare);
        Owner().SetRotation(now);
        // A quaternion and its negative are the same rotation, hence the absolute value. Rounding
        // may push it just above 1, where acos gives no number, hence the minimum. A cosine of
        // 0.7071 means 90 degrees are left.
        const float cosine = std::min(std::abs(glm::dot(now, to)), 1.0f);
        return glm::degrees(2 * std::acos(cosine)) >= NearEnough;
    };
    co_await Engine::Over(Duration, step);
    // The steps may end up to a degree short, so the exact rotation is set last.
    Owner().SetRotation(to);
}

// ---- What it holds

void EntityView::AddBalloonController() {
    // Call this after the object is enabled, because OnEnable clears the flag through
    // RemoveBalloon. The flag outlasts the first balloon: until RemoveBalloon, a further
    // attachment with a "Root" takes over the string.
    mBalloonStringController = &Owner().GetOrAdd<BalloonStringController>();
    mCanHangBalloon = true;
}

void EntityView::AddAttachment(SceneObject& pAttachment, int pSkeletonIndex) {
    if (Animator()) {
        mAnimator->AddAttachment(pAttachment, pSkeletonIndex);
    }
    HangBalloon(pAttachment);
}

void EntityView::RemoveAttachment(int pSkeletonIndex) {
    if (Animator()) {
        mAnimator->RemoveAttachment(pSkeletonIndex);
    }
    // Lets the balloon go whichever index was removed; the next one needs AddBalloonController
    // again.
    RemoveBalloon();
}

void EntityView::HangBalloon(SceneObject& pAttachment) {
    SceneObject* root = pAttachment.Find("Root");
    if (!mBalloonStringController || !mCanHangBalloon || !root) {
        return;
    }
    BalloonStringController& balloon = *mBalloonStringController;
    root->SetLocalPosition(balloon.Offset);
    SceneObject* bottom = root->Find("Bottom");
    // The string ends at the child "Bottom", or at the root if there is none.
    balloon.balloonAnchorPoint = bottom ? bottom : root;
    balloon.balloon = &pAttachment;
    // Null on an inactive object or without an animator; the string is then not switched on.
    balloon.handAnchor = OnGetSkeleton(BalloonHand);
    if (!balloon.handAnchor) {
        Engine::Log::Error("气球手部锚点为空");
        return;
    }
    balloon.SetLineVisibility(true);
    balloon.IsEnable = true;
}

void EntityView::RemoveBalloon() {
    mCanHangBalloon = false;
    if (mBalloonStringController) {
        // Only the links are cleared. The component stays on the object, where GetOrAdd finds it
        // for the next balloon.
        mBalloonStringController->handAnchor = mBalloonStringController->balloon =
            mBalloonStringController->balloonAnchorPoint = nullptr;
        mBalloonStringController->IsEnable = false;
    }
}

}  // namespace Tolvar::Visitor
