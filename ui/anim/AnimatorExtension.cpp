/*
 * Starts animator states and skeleton clips and reports their end through callbacks or an awaited
 * result. On the animator side, a call passes CanPlay(), starts the state, then gives the animator
 * a coroutine that waits frame by frame and calls back; the returned number is what
 * StopPlayWithCallBack() takes. Enter and exit callbacks hang on the animator's Entered event
 * instead. On the skeleton side, clips start through PlayAnim(), and slots are found by name but
 * given pictures by their path below the skeleton's owner.
 */
#include "ui/anim/AnimatorExtension.h"

#include "engine/async/Wait.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <stdexcept>

using Engine::Animator;
using Engine::Call;
using Engine::Clock;
using Engine::Task;

namespace Tolvar::AnimatorExtension {
namespace {

bool CanPlay(const Animator* pAnimator) {
    const bool can = pAnimator && pAnimator->Owner().Active();
    if (!can) {
        Engine::Log::Info("======> animator is null or its sceneObject is not activeInHierarchy");
    }
    return can;
}

/// The time until the state begins counts as a part of it.
Task<> WaitForAnimation(Animator& pAnimator, std::string pState, Callback pCallback, float pLeadTime) {
    // pState and pCallback are taken by value because the coroutine runs on after its caller has
    // returned; references to the caller's objects could dangle.
    float waited = 0;
    do {
        co_await Engine::NextFrame();
        waited += Clock::UnscaledDeltaTime();
    } while (pAnimator.Current() != pState && waited <= CrossFadeMaxTime);
    // A length of 2 s, 0.1 s waited and a lead of 0.5 s leave 1.4 s. A negative lead counts as
    // none. If pState never came, the length is that of whichever state is current, and the
    // callback still comes.
    const float rest = pAnimator.CurrentLength() - waited - std::max(pLeadTime, 0.0f);
    if (rest > 0) {
        co_await Engine::Seconds(rest);
    }
    Call(pCallback);
}

Task<> WaitForTriggerStateEnd(Animator& pAnimator, std::string pState, Callback pCallback, float pLeadTime) {
    float elapsed = 0;
    do {
        co_await Engine::NextFrame();
        elapsed += Clock::DeltaTime();
    } while (pAnimator.Current() != pState && elapsed < CrossFadeMaxTime);
    if (pAnimator.Current() == pState) {
        const float begun = pAnimator.NormalizedTime();
        const float length = std::max(pAnimator.CurrentLength(), 0.0001f);
        // In normalized time, where 1 is one full run. A 2 s state with a lead of 0.5 s ends at
        // 0.75; a looping one first seen at 0.1 ends one run later less the lead, at 0.85.
        const float end = (pAnimator.CurrentLoops() ? begun + 1 : 1) - std::max(pLeadTime, 0.0f) / length;
        const float longest = std::max(3 * length, 10.0f);
        elapsed = 0;
        // A lead longer than the rest puts end before begun; the larger of the two then ends the
        // wait after one frame.
        do {
            co_await Engine::NextFrame();
            elapsed += Clock::DeltaTime();
        } while (pAnimator.Current() == pState && pAnimator.NormalizedTime() + 0.0001f < std::max(begun, end) &&
                 elapsed < longest);
    }
    Call(pCallback);
}

/// Knows what SetEnterExitCallback() has added to the animator beside it.
struct AnimationStateHandler : Engine::Component {
    int Listener = 0;
};

}  // namespace

int PlayWithCallback(Animator* pAnimator, const std::string& pState, Callback pCallback, float pLeadTime) {
    if (!CanPlay(pAnimator)) {
        Call(pCallback);
        return 0;
    }
    pAnimator->Play(pState);
    return pAnimator->StartRoutine(WaitForAnimation(*pAnimator, pState, std::move(pCallback), pLeadTime));
}

int PlayCrossFadeInFixedTimeWithCallback(Animator* pAnimator, const std::string& pState, float pSeconds,
                                         Callback pCallback, float pLeadTime, float pFrom) {
    // Unlike PlayWithCallback(), this drops the callback: only the 0 tells that nothing plays.
    if (!CanPlay(pAnimator)) {
        return 0;
    }
    pAnimator->CrossFade(pState, std::max(pSeconds, 0.0f), pFrom);
    return pAnimator->StartRoutine(WaitForAnimation(*pAnimator, pState, std::move(pCallback), pLeadTime));
}

int PlayCrossFadeWithCallback(Animator* pAnimator, const std::string& pState, float pShare, Callback pCallback,
                              float pLeadTime, float pFrom) {
    // A share of 0.25 of a 2 s state fades for 0.5 s. A null animator gives length 0 here and is
    // turned away by CanPlay() in the call below.
    const float length = pAnimator ? GetAnimationLength(*pAnimator, pState).value_or(0) : 0;
    return PlayCrossFadeInFixedTimeWithCallback(pAnimator, pState, pShare * length, std::move(pCallback), pLeadTime,
                                                pFrom);
}

int WaitForTriggerStateEndWithCallback(Animator* pAnimator, const std::string& pState, Callback pCallback,
                                       float pLeadTime) {
    if (!CanPlay(pAnimator)) {
        return 0;
    }
    pAnimator->SetTrigger(pState);
    return pAnimator->StartRoutine(WaitForTriggerStateEnd(*pAnimator, pState, std::move(pCallback), pLeadTime));
}

void StopPlayWithCallBack(Animator* pAnimator, int pRoutine) {
    if (pAnimator) {
        pAnimator->StopRoutine(pRoutine);
    }
}

void SetEnterExitCallback(Animator& pAnimator, const std::string& pState, Callback pEnter, Callback pExit) {
    int& listener = pAnimator.Owner().GetOrAdd<AnimationStateHandler>().Listener;
    pAnimator.Entered.Remove(listener);
    // inside starts from the present state, so a state that already runs at this call still gets
    // its pExit. Entering pState again from itself calls pExit and then pEnter.
    listener = pAnimator.Entered.Add([=, inside = pAnimator.Current() == pState](const std::string& pNow) mutable {
        const bool was = std::exchange(inside, pNow == pState);
        if (was) {
            Call(pExit);
        }
        if (pNow == pState) {
            Call(pEnter);
        }
    });
}

void PlayWithEnterExitCallback(Animator& pAnimator, const std::string& pState, Callback pEnter, Callback pExit) {
    // Listening comes before Play(), or an entry reported during Play() would be missed.
    SetEnterExitCallback(pAnimator, pState, std::move(pEnter), std::move(pExit));
    pAnimator.Play(pState);
}

void OverrideFrom(Animator& pAnimator, const Animator& pSource) {
    pAnimator.States = pSource.States;
    pAnimator.Speed = pSource.Speed;
    pAnimator.Unscaled = pSource.Unscaled;
    pAnimator.Rebind();
}

std::optional<float> GetAnimationLength(const Animator& pAnimator, const std::string& pState) {
    if (!pAnimator.HasState(pState)) {
        return std::nullopt;
    }
    const Engine::AnimatorStates::State& state = pAnimator.States->States.at(pState);
    const Engine::Clip* clip = pAnimator.States->Clips ? pAnimator.States->Clips->Find(state.Clip) : nullptr;
    // A state without a clip has length 0, not nullopt. A 3 s clip at state speed 1.5 takes 2 s;
    // the animator's own Speed is left out.
    return clip ? clip->Length / state.Speed : 0;
}

}  // namespace Tolvar::AnimatorExtension

namespace Tolvar::SkeletalUtil {

using Engine::SceneObject;
using Engine::Skeleton;

namespace {

/// As clips and skins name a part.
std::string PathFrom(const SceneObject& pRoot, const SceneObject& pPart) {
    // Walks up from the part: an arm under a body under the root gives "body/arm". pPart must lie
    // below pRoot, or the walk runs past the top to a null parent.
    return pPart.Parent() == &pRoot ? pPart.Name : PathFrom(pRoot, *pPart.Parent()) + "/" + pPart.Name;
}

void SetAttachmentsBelow(const SceneObject& pRoot, std::string_view pSlot,
                         const std::shared_ptr<Engine::Sprite>& pAttachment) {
    for (const SceneObject* part : pRoot.Children()) {
        if (part->Name == pSlot) {
            SetAttachment(*part, pAttachment);
        }
        SetAttachmentsBelow(*part, pSlot, pAttachment);
    }
}

}  // namespace

bool PlayAnim(Skeleton& pSkeleton, std::string_view pAnim, PlayOptions pOptions) {
    // Cleared only when the clip exists, so that a missing one leaves the present tracks alone.
    if (pOptions.clearAndReset && pSkeleton.Has(pAnim)) {
        pSkeleton.ClearTracks();
    }
    const bool plays = pSkeleton.Play(pAnim, {.Loop = pOptions.isLoop,
                                              .Speed = pOptions.animSpeed,
                                              .ResetPose = pOptions.clearAndReset,
                                              .StartTime = pOptions.startTime,
                                              .OnComplete = std::move(pOptions.complete)});
    pSkeleton.Advance(0);
    return plays;
}

Task<bool> PlayAnimAsync(Engine::Handle<Skeleton> pSkeleton, std::string pAnim, float pAnimSpeed, bool pClearAndReset,
                         std::stop_token pCancel) {
    PlayOptions options;
    options.animSpeed = pAnimSpeed;
    options.clearAndReset = pClearAndReset;
    if (!PlayAnim(*pSkeleton, pAnim, std::move(options))) {
        throw std::invalid_argument("There is no clip " + pAnim);
    }
    // Used for the wait alone; PlayAnim() has had the speed as given. It keeps the division from
    // zero and negative speeds: a 3 s clip at 1.5 waits 2 s.
    const float speed = pAnimSpeed > 0 ? pAnimSpeed : 1;
    Engine::Wait end = Engine::Seconds(pSkeleton->Length(pAnim) / speed, pCancel);
    const bool ended = co_await end;
    if (!ended) {
        Engine::Log::Info("取消动画");
        // The handle is tested again, since the skeleton may have gone during the wait.
        if (pSkeleton) {
            pSkeleton->PlayEmpty();
        }
    }
    co_return !ended;
}

Engine::SceneObject* GetSlot(const Skeleton& pSkeleton, std::string_view pSlot) {
    return pSkeleton.Owner().FindDeep(pSlot);
}

std::shared_ptr<Engine::Sprite> GetAttachment(const Skeleton& pSkeleton, std::string_view pSlot,
                                              std::string_view pAttachment) {
    const SceneObject* slot = GetSlot(pSkeleton, pSlot);
    if (!slot || !pSkeleton.Clips) {
        return nullptr;
    }
    const auto& skins = pSkeleton.Clips->Skins;
    // pAttachment names a skin, and a skin is a list of pairs of part path and sprite; the slot's
    // path picks the pair.
    const auto skin = skins.find(pAttachment);
    if (skin == skins.end()) {
        return nullptr;
    }
    const std::string path = PathFrom(pSkeleton.Owner(), *slot);
    const auto found = std::ranges::find(skin->second, path, [](const auto& pOne) { return pOne.first; });
    return found == skin->second.end() ? nullptr : found->second;
}

void SetAttachment(const SceneObject& pSlot, std::shared_ptr<Engine::Sprite> pAttachment) {
    // Looks from the parent up, so the skeleton's owner is above the slot, as PathFrom() requires.
    // Without a skeleton nothing happens.
    if (auto* skeleton = pSlot.Parent() ? pSlot.Parent()->GetInParents<Skeleton>() : nullptr) {
        skeleton->SetSprite(PathFrom(skeleton->Owner(), pSlot), std::move(pAttachment));
    }
}

void SetAttachments(const Skeleton& pSkeleton, std::string_view pSlot, std::string_view pSlotOfAttachment,
                    std::string_view pAttachment) {
    SetAttachmentsBelow(pSkeleton.Owner(), pSlot, GetAttachment(pSkeleton, pSlotOfAttachment, pAttachment));
}

void StopAnim(Skeleton& pSkeleton, float pMixDuration) {
    pSkeleton.PlayEmpty(pMixDuration);
}

void ClearCompleteCallback(Skeleton& pSkeleton) {
    pSkeleton.Current().Completed = nullptr;
}

float GetCurrentAnimElapsedTime(Skeleton& pSkeleton) {
    return pSkeleton.Current().Time;
}

}  // namespace Tolvar::SkeletalUtil
