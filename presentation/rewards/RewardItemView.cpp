/*
 * Moves one pooled object along a Bezier curve, scaling and fading it on the way. PlayFlyAnim()
 * stores a flight that OnEngineUpdate() carries on; the Async variants run through Animate()
 * instead and leave the stored flight alone. Both end in the same small setters, which put up with
 * a missing object. The constructor notes how the template looks, so that the destructor can
 * restore order and alpha.
 */
#include "presentation/rewards/RewardItemView.h"

#include "board/rules/BezierCurveUtil.h"
#include "board/view/ParticleComps.h"
#include "engine/async/Wait.h"
#include "engine/core/Clock.h"
#include "engine/render/Sprite.h"
#include "resources/PoolService.h"

#include <algorithm>

using Engine::Curve;
using Engine::SceneObject;
using Engine::Task;
using ZeduvuRadur::PoolService;

namespace Tolvar {

using namespace Eliminate;

glm::vec3 RewardItemView::Flight::At(float pShare) const {
    const float t = Move.Evaluate(pShare, pShare);
    return Ctrl2 ? BezierCurveUtil::GetBezier3Pos(t, {Begin, Ctrl, *Ctrl2, End})
                 : BezierCurveUtil::GetBezier2Pos(t, Begin, Ctrl, End);
}

RewardItemView::RewardItemView(const std::string& pAddress, SceneObject* pParent, float pBaseScale,
                               const std::string& pEffectAddress)
    : mGo(PoolService::Instance()->Spawn(pAddress, {.Parent = pParent})), mBaseScale(pBaseScale) {
    if (mGo) {
        // Collected before the effect is spawned below the object, so the effect's own sprites are
        // not among the parts; SetOrderInLayer() places the effect separately.
        for (auto* sprite : mGo->GetAllInChildren<Engine::SpriteRenderer>(true)) {
            mParts.push_back({sprite, sprite->Order, sprite->Color.a});
        }
    }
    if (mGo && !pEffectAddress.empty()) {
        mEffectGo = PoolService::Instance()->Spawn(pEffectAddress, {.Parent = mGo});
        if (ParticleComps* effect = Effect()) {
            effect->Init();
        }
    }
    Reset();
}

RewardItemView::~RewardItemView() {
    // The pool hands these objects out again, so order and alpha return to the template's values
    // first.
    SetOrderInLayer(0);
    SetAlpha(1);
    if (PoolService* pools = PoolService::Instance()) {
        for (SceneObject* object : {mEffectGo.Get(), mGo.Get()}) {
            if (object) {
                pools->Recycle(object);
            }
        }
    }
}

ParticleComps* RewardItemView::Effect() const {
    return mEffectGo ? mEffectGo->Get<ParticleComps>() : nullptr;
}

void RewardItemView::OnSpawn() {
    SetScale(1);
    SetAlpha(1);
    SetActive(true);
}

void RewardItemView::Reset() {
    // A flight that is cut short here does not report: its callback is dropped uncalled.
    mFlight.reset();
    mOnFlyCompleted = nullptr;
    SetActive(false);
}

void RewardItemView::SetActive(bool pActive) {
    if (!mGo) {
        return;
    }
    mGo->SetActive(pActive);
    if (ParticleComps* effect = Effect()) {
        pActive ? effect->Play() : effect->Stop();
    }
}

void RewardItemView::SetPos(const glm::vec3& pPosition) {
    if (mGo) {
        mGo->SetPosition(pPosition);
    }
}

void RewardItemView::SetScale(float pScale) {
    if (mGo) {
        mGo->SetLocalScale(mBaseScale * pScale);
    }
}

void RewardItemView::SetAlpha(float pAlpha) {
    for (const auto& [sprite, order, alpha] : mParts) {
        if (sprite) {
            // Counted from the template's alpha, not the current one, so calls do not add up: 0.8
            // with a pAlpha of 0.5 stays at 0.4.
            sprite->Color.a = alpha * pAlpha;
        }
    }
}

void RewardItemView::SetOrderInLayer(int pOrder) {
    for (const auto& [sprite, order, alpha] : mParts) {
        if (sprite) {
            sprite->Order = pOrder + order;
        }
    }
    if (ParticleComps* effect = Effect()) {
        effect->SetScreenLayer(pOrder - 1);
    }
}

void RewardItemView::SetLayer(int pLayer) {
    if (mGo) {
        mGo->SetLayerOfTree(pLayer);
    }
}

// ---- Movement

void RewardItemView::Show(const Flight& pFlight, float pShare) {
    SetPos(pFlight.At(pShare));
    SetScale(pFlight.Scale.Evaluate(pShare, 1));
}

void RewardItemView::PlayFlyAnim(Flight pFlight, std::function<void()> pCompleted) {
    mFlight = std::move(pFlight);
    mFlyTime = 0;
    mOnFlyCompleted = std::move(pCompleted);
    Show(*mFlight, 0);
}

void RewardItemView::OnEngineUpdate(float pDeltaTime) {
    if (mFlight) {
        mFlyTime += pDeltaTime;
        // Tested before the division, so a Duration of 0 arrives at once. With 0.6 and steps of
        // 0.25 the shares are about 0.42, 0.83 and then 1.
        const bool arrives = mFlyTime >= mFlight->Duration;
        Show(*mFlight, arrives ? 1 : mFlyTime / mFlight->Duration);
        if (arrives) {
            mFlight.reset();
            // Flight and callback are cleared before the call, so the callback can start the next
            // flight. It must not destroy this view, because OnUpdate() still follows.
            if (const auto completed = std::exchange(mOnFlyCompleted, nullptr)) {
                completed();
            }
        }
    }
    OnUpdate(pDeltaTime);
}

Task<bool> RewardItemView::Animate(float pDuration, std::function<void(float)> pStep, std::stop_token pCancel) {
    bool goesOn = true;
    for (float time = 0; goesOn && time < pDuration; time += Engine::Clock::DeltaTime()) {
        pStep(time / pDuration);
        goesOn = co_await Engine::NextFrame(pCancel);
    }
    // Also reached when cancelled, and the only step when the duration is 0.
    pStep(1);
    co_return !goesOn;
}

Task<bool> RewardItemView::PlayFlyAnimAsync(Flight pFlight, std::stop_token pCancel) {
    // Read before pFlight is moved into the lambda, since the order in which arguments are
    // evaluated is not fixed.
    const float duration = pFlight.Duration;
    return Animate(
        duration, [this, flight = std::move(pFlight)](float pShare) { Show(flight, pShare); }, pCancel);
}

Task<bool> RewardItemView::PlayScaleAnimAsync(float pDuration, Curve pScale, std::stop_token pCancel) {
    return Animate(
        pDuration, [this, pScale](float pShare) { SetScale(pScale.Evaluate(pShare, 1)); }, pCancel);
}

Task<bool> RewardItemView::PlayFadeInAnimAsync(float pDuration, Curve pAlpha, std::stop_token pCancel) {
    return Animate(
        pDuration, [this, pAlpha](float pShare) { SetAlpha(pAlpha.Evaluate(pShare, pShare)); }, pCancel);
}

}  // namespace Tolvar
