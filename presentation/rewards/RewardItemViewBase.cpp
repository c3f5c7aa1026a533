/*
 * Flies, scales and fades one instantiated object, and parks it far away between uses instead of
 * switching it off. An owner calls OnSpawn(), starts a flight with PlayFlyAnim() and then steps
 * OnEngineUpdate(), which also counts down a delayed destruction. The Async variants run through
 * Animate() and do not use the stored flight, so Reset() does not stop them; their stop token
 * does. Dispose() restores the drawing order and releases the effects before the object they hang
 * on.
 */
#include "presentation/rewards/RewardItemViewBase.h"

#include "board/pipeline/EcsController.h"
#include "board/rules/BezierCurveUtil.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/ParticleComps.h"
#include "engine/async/Wait.h"
#include "engine/core/Call.h"
#include "engine/render/Renderer.h"
#include "framework/core/ZelDriver.h"
#include "ids/Layers.h"
#include "resources/IResService.h"

#include <algorithm>

using Engine::Curve;
using Engine::SceneObject;
using Engine::Task;
using ZelFramework::Core::ZelDriver;
using ZelFramework::HConst::SortingLayer::UI;

namespace Tolvar {

using namespace Eliminate;

namespace {

/// Out of everybody's sight.
constexpr glm::vec3 PoolPos_Effect = glm::vec3(39'999);

}  // namespace

// Read as the default when an Options is made, and then fixed in mBaseScale: a later change of the
// board's scale does not reach views that exist already.
float RewardItemViewBase::BoardScale() {
    const EcsEnv* board = EcsController::MainEnv();
    return board && board->RuntimeEliLogicCfg ? board->RuntimeEliLogicCfg->EliScale.RawFloat() : 1;
}

glm::vec3 RewardItemViewBase::Flight::At(float pShare) const {
    const float t = Move.Evaluate(pShare, pShare);
    return Ctrl2 ? BezierCurve3{{Begin, Ctrl, *Ctrl2, End}}.GetPos(t) : BezierCurve2{{Begin, Ctrl, End}}.GetPos(t);
}

RewardItemViewBase::RewardItemViewBase(const std::string& pAddress, const Options& pOptions)
    : mGo(ZelDriver::GlobalResSvc->Instantiate(pAddress, {.Parent = pOptions.Parent})),
      mBaseScale(pOptions.BaseScale),
      mUseParentPositionSpace(pOptions.UseParentPositionSpace) {
    if (!mGo) {
        return;
    }
    mGo->SetLayerOfTree(pOptions.BottomLayer);
    if (ParentLayerIsUI()) {
        mGo->AddRect();
    }
    // Collected before any effect is attached, so effects are not among the parts and need their
    // own order calls. A renderer without a colour gets 1 as a filler, which SetAlpha() does not
    // use.
    for (auto* renderer : mGo->GetAllInChildren<Engine::Renderer>(true)) {
        const auto* color = dynamic_cast<Engine::Colored*>(renderer);
        mParts.push_back({renderer, renderer->Order, color ? color->Color.a : 1});
    }
    SetPos(PoolPos_Effect, false);
    if (!pOptions.EffectAddress.empty()) {
        mEffectGo = ZelDriver::GlobalResSvc->Instantiate(pOptions.EffectAddress, {.Parent = mGo});
        if (ParticleComp* effect = Effect()) {
            effect->Init();
            effect->SetLayer(pOptions.BottomLayer);
        }
    }
}

void RewardItemViewBase::Dispose() {
    // Makes a second call harmless, such as the destructor's after an explicit Dispose().
    if (!mGo) {
        return;
    }
    // Told first, while the object and its effects can still be reached.
    Engine::Call(OnDestroyBeforeEvent, *this);
    ResetOrderInLayer();
    ReleaseItemEffects();
    ZelDriver::GlobalResSvc->ReleaseInstance(mEffectGo);
    ZelDriver::GlobalResSvc->ReleaseInstance(mGo);
    mGo = mEffectGo = nullptr;
    mParts.clear();
}

ParticleComp* RewardItemViewBase::Effect() const {
    return mEffectGo ? mEffectGo->Get<ParticleComp>() : nullptr;
}

void RewardItemViewBase::PlayEffect(bool pPlay) const {
    if (ParticleComp* effect = Effect()) {
        mEffectGo->SetActive(pPlay);
        pPlay ? effect->Play() : effect->Stop();
    }
}

void RewardItemViewBase::AddItemEffect(const std::string& pAddress, SceneObject* pPart, int pOrder) {
    SceneObject* go = pPart ? ZelDriver::GlobalResSvc->Instantiate(pAddress, {.Parent = pPart}) : nullptr;
    if (!go) {
        return;
    }
    // Kept even if it has no ParticleComp, so that ReleaseItemEffects() gives it back in either
    // case.
    mItemEffects.push_back(go);
    go->SetLayerOfTree(pPart->Layer);
    if (auto* effect = go->Get<ParticleComp>()) {
        effect->Init();
        // The order is reset first so that pOrder is not added to one left over from earlier use.
        effect->ResetSortingOrder();
        effect->AddSortingOrder(pOrder);
        effect->Play();
    }
}

void RewardItemViewBase::ReleaseItemEffects() {
    for (SceneObject* effect : std::exchange(mItemEffects, {})) {
        ZelDriver::GlobalResSvc->ReleaseInstance(effect);
    }
}

void RewardItemViewBase::OnSpawn() {
    mHasReset = false;
    mDelayDestroyTime.reset();
    mFlight.reset();
    mOnFlyCompleted = nullptr;
    SetScale(1);
    PlayEffect(false);
}

void RewardItemViewBase::Reset() {
    // Parks only once per use; OnSpawn() clears the mark. A countdown from DelayDestroy() goes on,
    // and only OnSpawn() drops it.
    if (!mHasReset) {
        mHasReset = true;
        mFlight.reset();
        mOnFlyCompleted = nullptr;
        SetPos(PoolPos_Effect, false);
    }
}

void RewardItemViewBase::DelayDestroy(float pDelay, const std::function<void(RewardItemViewBase&)>& pOnDestroy,
                                      bool pCoverDestroyFunction) {
    if (!mGo) {
        return;
    }
    // With a delay the other two arguments have no effect: OnEngineUpdate() calls DestroySelf()
    // when the time is up. The time passes only while the owner steps this view.
    if (pDelay > 0) {
        mDelayDestroyTime = pDelay;
        return;
    }
    Engine::Call(pOnDestroy, *this);
    if (!pCoverDestroyFunction) {
        DestroySelf();
    }
}

// ---- Looks

void RewardItemViewBase::SetActive(bool pActive) {
    if (mGo) {
        mGo->SetActive(pActive);
        PlayEffect(pActive);
    }
}

void RewardItemViewBase::SetPos(const glm::vec3& pPosition, bool pIsWorld) {
    if (mGo) {
        pIsWorld ? mGo->SetPosition(pPosition) : mGo->SetLocalPosition(pPosition);
    }
}

void RewardItemViewBase::SetRotation(const glm::vec3& pDegrees) {
    if (mGo) {
        mGo->SetAngles(pDegrees);
    }
}

void RewardItemViewBase::SetScale3(const glm::vec3& pScale) {
    if (mGo) {
        mGo->SetLocalScale(pScale);
    }
}

void RewardItemViewBase::SetAlpha(float pAlpha) {
    for (const auto& [renderer, order, alpha] : mParts) {
        // The cast gives null both for a renderer that is gone and for one without a colour.
        if (auto* color = dynamic_cast<Engine::Colored*>(renderer.Get())) {
            color->Color.a = alpha * pAlpha;
        }
    }
}

void RewardItemViewBase::SetOrderInLayer(int pOrder) {
    for (const auto& [renderer, order, alpha] : mParts) {
        if (renderer) {
            renderer->Order = pOrder + order;
        }
    }
    if (ParticleComp* effect = Effect()) {
        effect->SetSortingOrder(pOrder - 1);
    }
}

// Counts from the current order, while SetOrderInLayer() starts from the template's. A part of
// order 2 goes to 102 with SetOrderInLayer(100), to 107 with 5 added, and back to 102 with
// SetOrderInLayer(100).
void RewardItemViewBase::AddOrderInLayer(int pAdd) {
    for (const auto& [renderer, order, alpha] : mParts) {
        if (renderer) {
            renderer->Order += pAdd;
        }
    }
    if (ParticleComp* effect = Effect()) {
        effect->AddSortingOrder(pAdd);
    }
}

void RewardItemViewBase::ResetOrderInLayer() {
    SetOrderInLayer(0);
    // Must come second, because SetOrderInLayer(0) has just put the effect at -1.
    if (ParticleComp* effect = Effect()) {
        effect->ResetSortingOrder();
    }
}

void RewardItemViewBase::SetLayer(int pLayer) {
    if (mGo) {
        mGo->SetLayerOfTree(pLayer);
    }
}

bool RewardItemViewBase::ParentLayerIsUI() const {
    return mGo && mGo->Parent() && mGo->Parent()->Layer == UI;
}

void RewardItemViewBase::TransToUIIfNeed() {
    if (ParentLayerIsUI()) {
        mGo->Layer = UI;
        SetScale3(glm::vec3(mUIScale));
    }
}

// ---- Movement

void RewardItemViewBase::PlayFlyAnim(Flight pFlight, std::function<void()> pCompleted) {
    // Without an object pCompleted is not called, so nothing may depend on its coming.
    if (!mGo) {
        return;
    }
    mUIScale = pFlight.UISacleEffectFactor;
    mFlight = std::move(pFlight);
    mCurFlyTime = 0;
    mOnFlyCompleted = std::move(pCompleted);
    SetPos(mFlight->Begin);
    PlayEffect(true);
}

void RewardItemViewBase::OnEngineUpdate(float pDeltaTime) {
    if (mDelayDestroyTime) {
        // Tested before the time is taken off, so the end comes one step after zero: 0.5 with
        // steps of 0.25 goes to 0.25, then 0, and the third step destroys.
        if (*mDelayDestroyTime <= 0) {
            mDelayDestroyTime.reset();
            DestroySelf();
        } else {
            *mDelayDestroyTime -= pDeltaTime;
        }
    }
    // DestroySelf() may just have released the object; the flight then ends without its callback.
    if (!mGo || !mFlight) {
        return;
    }
    mCurFlyTime += pDeltaTime;
    // Decided before the division, so a Duration of 0 goes straight to share 1.
    const bool arrives = mCurFlyTime >= mFlight->Duration;
    const float share = arrives ? 1 : mCurFlyTime / mFlight->Duration;
    SetPos(mFlight->At(share));
    SetScale(mFlight->Scale.Evaluate(share, 1));
    if (arrives) {
        // Cleared before the call, so that the callback can start a new flight without losing it
        // here.
        mFlight.reset();
        if (const auto completed = std::exchange(mOnFlyCompleted, nullptr)) {
            completed();
        }
    }
}

Task<bool> RewardItemViewBase::Animate(float pDuration, std::function<void(float)> pStep, std::stop_token pCancel) {
    bool isCancelled = false;
    // The token is asked before each step, so pStep is not called once a stop is seen. The last
    // share may therefore be missing, and callers set the end state themselves.
    const std::function<bool(float)> step = [&](float pShare) {
        isCancelled = pCancel.stop_requested();
        if (!isCancelled) {
            pStep(pShare);
        }
        return !isCancelled;
    };
    co_await Engine::Over(pDuration, step);
    co_return isCancelled;
}

Task<bool> RewardItemViewBase::PlayFlyAnimAsync(Flight pFlight, std::stop_token pCancel) {
    PlayEffect(true);
    mUIScale = pFlight.UISacleEffectFactor;
    // With a parent the points are turned into its space once, at the start, and the flight then
    // moves along with it. If an unturned, unscaled parent stands at x = 10, a target at 15
    // becomes 5; should the parent move to 12, the thing lands at 17. Later the pointer is only
    // tested for null.
    const SceneObject* parent = mUseParentPositionSpace && mGo ? mGo->Parent() : nullptr;
    if (parent) {
        for (glm::vec3* point : {&pFlight.Begin, &pFlight.End, &pFlight.Ctrl}) {
            *point = parent->ToLocal(*point);
        }
        if (pFlight.Ctrl2) {
            pFlight.Ctrl2 = parent->ToLocal(*pFlight.Ctrl2);
        }
    }
    const std::function<void(float)> step = [&](float pShare) {
        SetPos(pFlight.At(pShare), !parent);
        SetScale(pFlight.Scale.Evaluate(pShare, 1) * UIFactor());
    };
    const bool cancelled = co_await Animate(pFlight.Duration, step, pCancel);
    // Uses End itself, not At(1), so it lands there even if it was cancelled or the Move curve
    // does not finish at 1.
    SetPos(pFlight.End, !parent);
    SetScale(pFlight.Scale.Evaluate(1, 1));
    co_return cancelled;
}

Task<bool> RewardItemViewBase::PlayScaleAnimAsync(float pDuration, Curve pScale, std::stop_token pCancel) {
    // The lambda refers to this coroutine's own parameters, so Animate() has to be awaited here
    // and not handed on to the caller.
    const std::function<void(float)> step = [&](float pShare) { SetScale(pScale.Evaluate(pShare, 1) * UIFactor()); };
    const bool cancelled = co_await Animate(pDuration, step, pCancel);
    SetScale(pScale.Evaluate(1, 1));
    co_return cancelled;
}

Task<bool> RewardItemViewBase::PlayFadeInAnimAsync(float pDuration, Curve pAlpha, std::stop_token pCancel) {
    const std::function<void(float)> step = [&](float pShare) { SetAlpha(pAlpha.Evaluate(pShare, pShare)); };
    const bool cancelled = co_await Animate(pDuration, step, pCancel);
    // Without keys this gives 1, which is the template's own alpha.
    SetAlpha(pAlpha.Evaluate(1, 1));
    co_return cancelled;
}

}  // namespace Tolvar
