/*
 * Moves one object at a time from a start to an end, shaped by curves per axis. The Play methods
 * look up a config and end in Begin, which stores the flight; OnUpdate then turns elapsed time
 * into a share from 0 to 1 for Apply to place and scale the object. Finish closes a flight, with
 * or without its callback. A set mConfig is what marks a flight as running.
 */
#include "presentation/rewards/ConfigurableFlyController.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"
#include "ui/ConfigAsset.h"

#include <algorithm>

using Engine::SceneObject;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace {

struct TransformFlyConfigAsset : ConfigAsset<TransformFlyConfigAsset> {
    std::vector<TransformFlyConfig> Configs;
    FIELDS(Configs)
};

}  // namespace

const TransformFlyConfig* TransformFlyConfig::TryGetConfig(int pId) {
    // Kept for the whole run once loaded; a failed load leaves it null, so the next call tries
    // again.
    static std::shared_ptr<TransformFlyConfigAsset> asset;
    if (!asset) {
        asset = ZelDriver::GlobalResSvc->LoadAsset<TransformFlyConfigAsset>("TransformFlyConfig");
    }
    if (asset) {
        const auto found = std::ranges::find(asset->Configs, pId, &TransformFlyConfig::Id);
        if (found != asset->Configs.end()) {
            // Points into the vector of the static asset, which stays loaded, so callers may hold
            // on to it.
            return &*found;
        }
    }
    Engine::Log::Error("TransformFlyConfig does not contain config id: " + std::to_string(pId));
    return nullptr;
}

bool ConfigurableFlyController::Play(SceneObject* pMoved, const glm::vec3& pStart, SceneObject* pTarget, int pConfigId,
                                     std::function<void()> pCompleted) {
    const TransformFlyConfig* config = TransformFlyConfig::TryGetConfig(pConfigId);
    return config && PlayWithConfig(pMoved, pStart, pTarget, *config, std::move(pCompleted));
}

bool ConfigurableFlyController::Play(SceneObject* pMoved, const glm::vec3& pStart, const glm::vec3& pEnd, int pConfigId,
                                     std::function<void()> pCompleted) {
    const TransformFlyConfig* config = TransformFlyConfig::TryGetConfig(pConfigId);
    return config && Begin(pMoved, pStart, nullptr, pEnd, *config, std::move(pCompleted));
}

bool ConfigurableFlyController::PlayWithConfig(SceneObject* pMoved, const glm::vec3& pStart, SceneObject* pTarget,
                                               const TransformFlyConfig& pConfig, std::function<void()> pCompleted) {
    if (!pTarget) {
        Engine::Log::Error("ConfigurableFlyController targetTransform is null.");
        return false;
    }
    // The present position serves as the end when the config does not follow the target.
    return Begin(pMoved, pStart, pTarget, pTarget->Position(), pConfig, std::move(pCompleted));
}

bool ConfigurableFlyController::Begin(SceneObject* pMoved, const glm::vec3& pStart, SceneObject* pTarget,
                                      const glm::vec3& pEnd, const TransformFlyConfig& pConfig,
                                      std::function<void()> pCompleted) {
    // Comes before the null check, so the flight under way ends without its callback even if the
    // new one cannot start.
    Finish(false);
    if (!pMoved) {
        Engine::Log::Error("ConfigurableFlyController moveTransform or config is null.");
        return false;
    }
    mMoved = pMoved;
    mTarget = pTarget;
    mConfig = pConfig;
    mStart = pStart;
    mEnd = pEnd;
    mInitialScale = pMoved->LocalScale();
    mCompleted = std::move(pCompleted);
    mElapsed = 0;
    pMoved->SetPosition(pStart);
    // With no delay and no duration the object jumps to its end, and the callback runs before
    // Begin returns.
    if (pConfig.Delay <= 0 && pConfig.Duration <= 0) {
        Apply(1);
        Finish(true);
    }
    return true;
}

void ConfigurableFlyController::OnUpdate() {
    if (!mConfig) {
        return;
    }
    // A lost target matters just to a flight that follows it; others go on to the stored end.
    if (!mMoved || (mConfig->FollowTarget && mTarget.Gone())) {
        Finish(false);
        return;
    }
    mElapsed += mConfig->UseUnscaledTime ? Engine::Clock::UnscaledDeltaTime() : Engine::Clock::DeltaTime();
    if (mElapsed < mConfig->Delay) {
        return;
    }
    // With Delay 0.5 and Duration 2, 1.5 seconds give a share of 0.5. The cap makes the last share
    // exactly 1, which the test below relies on.
    const float share = mConfig->Duration > 0 ? std::min((mElapsed - mConfig->Delay) / mConfig->Duration, 1.0f) : 1;
    Apply(share);
    if (share == 1) {
        Finish(true);
    }
}

void ConfigurableFlyController::Apply(float pShare) const {
    const glm::vec3 end = mConfig->FollowTarget && mTarget ? mTarget->Position() : mEnd;
    const glm::vec3 progress = {mConfig->XProgressCurve.Evaluate(pShare, pShare),
                                mConfig->YProgressCurve.Evaluate(pShare, pShare),
                                mConfig->ZProgressCurve.Evaluate(pShare, pShare)};
    const glm::vec3 offset = {mConfig->XOffsetCurve.Evaluate(pShare), mConfig->YOffsetCurve.Evaluate(pShare),
                              mConfig->ZOffsetCurve.Evaluate(pShare)};
    // Works axis by axis: from 0 to 10 with progress 0.5, offset 0.2 and OffsetScale 5, the place
    // is 5 + 1 = 6.
    mMoved->SetPosition(mStart + (end - mStart) * progress + offset * mConfig->OffsetScale);
    mMoved->SetLocalScale(mInitialScale * mConfig->ScaleCurve.Evaluate(pShare, 1));
}

void ConfigurableFlyController::Finish(bool pInvokeCallback) {
    if (!mConfig) {
        return;
    }
    // All state is cleared before the callback runs, so the callback can start the next flight
    // without having it wiped here.
    mConfig.reset();
    mMoved = mTarget = nullptr;
    const auto completed = std::exchange(mCompleted, nullptr);
    if (pInvokeCallback && completed) {
        completed();
    }
}

void TweenCurveConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(EaseCurve, Delay, Duration, UseUnscaledTime);
    // Runs after the fields are listed, so values taken from data are corrected as well.
    Delay = std::max(0.0f, Delay);
    Duration = std::max(0.0f, Duration);
    if (EaseCurve.Empty()) {
        EaseCurve = Engine::Curve::Linear(0, 0, 1, 1);
    }
}

}  // namespace Tolvar
