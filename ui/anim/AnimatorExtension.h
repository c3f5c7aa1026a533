#pragma once

#include "engine/animation/Animator.h"
#include "engine/animation/Skeleton.h"

#include <functional>
#include <optional>
#include <stop_token>

/// Plays states of an animator and tells when they are over, so much earlier as the lead time says. The waits belong to
/// the animator: they end when it is switched off. 0 when there was nothing to start.
namespace Tolvar::AnimatorExtension {

using Callback = std::function<void()>;

/// Seconds in which a state must have begun.
constexpr float CrossFadeMaxTime = 5;

/// Where it cannot play, the callback comes at once.
int PlayWithCallback(Engine::Animator* pAnimator, const std::string& pState, Callback pCallback = {},
                     float pLeadTime = 0);
int PlayCrossFadeInFixedTimeWithCallback(Engine::Animator* pAnimator, const std::string& pState, float pSeconds,
                                         Callback pCallback = {}, float pLeadTime = 0, float pFrom = 0);
/// Fades over for a share of the state's length.
int PlayCrossFadeWithCallback(Engine::Animator* pAnimator, const std::string& pState, float pShare,
                              Callback pCallback = {}, float pLeadTime = 0, float pFrom = 0);
/// Sets the trigger that is called like the state that it leads to.
int WaitForTriggerStateEndWithCallback(Engine::Animator* pAnimator, const std::string& pState, Callback pCallback = {},
                                       float pLeadTime = 0);
void StopPlayWithCallBack(Engine::Animator* pAnimator, int pRoutine);

/// Tells from now on when a state begins and ends; a later call takes the place of this one.
void SetEnterExitCallback(Engine::Animator& pAnimator, const std::string& pState, Callback pEnter, Callback pExit);
void PlayWithEnterExitCallback(Engine::Animator& pAnimator, const std::string& pState, Callback pEnter, Callback pExit);
/// Moves like another one from now on.
void OverrideFrom(Engine::Animator& pAnimator, const Engine::Animator& pSource);
/// Seconds; nothing for a missing state.
std::optional<float> GetAnimationLength(const Engine::Animator& pAnimator, const std::string& pState);

}  // namespace Tolvar::AnimatorExtension

/// Plays clips of a skeleton on its first track.
namespace Tolvar::SkeletalUtil {

struct PlayOptions {
    bool isLoop = false;
    std::function<void()> complete;
    float animSpeed = 1;
    bool clearAndReset = false;  ///< begins from the set-up pose, with nothing else playing
    float startTime = 0;
};
/// False, and nothing changed, for a missing clip.
bool PlayAnim(Engine::Skeleton& pSkeleton, std::string_view pAnim, PlayOptions pOptions = {});
/// Plays a clip to its end; true when it was cancelled, which cuts it off. A missing clip throws std::invalid_argument.
Engine::Task<bool> PlayAnimAsync(Engine::Handle<Engine::Skeleton> pSkeleton, std::string pAnim, float pAnimSpeed = 1,
                                 bool pClearAndReset = false, std::stop_token pCancel = {});
void StopAnim(Engine::Skeleton& pSkeleton, float pMixDuration = 0);

/// The first part of this name, wherever it is in the skeleton, or null.
Engine::SceneObject* GetSlot(const Engine::Skeleton& pSkeleton, std::string_view pSlot);
/// The picture that a skin has for a slot; null for none.
std::shared_ptr<Engine::Sprite> GetAttachment(const Engine::Skeleton& pSkeleton, std::string_view pSlot,
                                              std::string_view pAttachment);
/// What a slot shows from now on, unless a clip changes it.
void SetAttachment(const Engine::SceneObject& pSlot, std::shared_ptr<Engine::Sprite> pAttachment);
/// Shows in all slots of a name what a skin has for another slot; nothing when it has none.
void SetAttachments(const Engine::Skeleton& pSkeleton, std::string_view pSlot, std::string_view pSlotOfAttachment,
                    std::string_view pAttachment);
void ClearCompleteCallback(Engine::Skeleton& pSkeleton);
/// Seconds since the beginning of the clip that plays.
float GetCurrentAnimElapsedTime(Engine::Skeleton& pSkeleton);

}  // namespace Tolvar::SkeletalUtil
