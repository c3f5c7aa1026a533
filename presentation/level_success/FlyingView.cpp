/*
 * Shows an object flying from one point to another, with the height making its skin and shadow
 * change. The constructor finds the parts and connects the flight's events to this view; Fly then
 * starts the movement, and each engine update drives it on. Skin and shadow may both be missing,
 * so each use asks first.
 */
#include "presentation/level_success/FlyingView.h"

#include "board/view/ParticleComps.h"
#include "engine/render/Sprite.h"

namespace Tolvar::LevelSuccess {

using Eliminate::FlyBev2Config;
using Eliminate::LightSimulator;

FlyingView::FlyingView(const std::string& pAddress, std::string_view pSkin, const std::string& pTrail, float pScale)
    : RewardItemViewBase(pAddress, {.EffectAddress = pTrail, .BaseScale = pScale}) {
    const Engine::SceneObject* go = GetSceneObject();
    // Without a scene object the parts stay empty and no event is connected.
    if (!go) {
        return;
    }
    mSkin = go->Find(pSkin);
    if (const Engine::SceneObject* shadow = go->Find("shadow")) {
        mShadow = shadow->Get<Engine::SpriteRenderer>();
    }
    // The callbacks hold this view's address, so it has to stay where it is as long as the flight
    // can call them.
    mFlyBev.OnUpdatePositionEvent = [this](const glm::vec3& pPosition) { SetPos(pPosition); };
    mFlyBev.OnApplyHeightChangeEvent = [this](const LightSimulator& pLook, float pRatio) {
        ApplyHeightChange(pLook, pRatio);
    };
    mFlyBev.OnUpdateProgressEvent = [this](float pProgress) { OnUpdateProgress(pProgress); };
    mFlyBev.OnFlyArrivedEvent = [this] { OnFlyArrived(); };
}

float FlyingView::Fly(const FlyBev2Config& pConfig, const glm::vec3& pBegin, const glm::vec3& pEnd) {
    OnSpawn();
    SetPos(pBegin);
    PlayEffect(true);
    mFlyBev.Fly(pConfig, pBegin, pEnd);
    return mFlyBev.TotalFlyTime();
}

void FlyingView::SetOrderInLayer(int pOrder) {
    RewardItemViewBase::SetOrderInLayer(pOrder);
    if (Eliminate::ParticleComp* trail = Effect()) {
        // With order 50 for the view, the trail gets 40.
        trail->SetSortingOrder(pOrder - 10);
    }
}

void FlyingView::SetPieceActive(bool pActive) const {
    if (mSkin) {
        mSkin->SetActive(pActive);
    }
    if (mShadow) {
        mShadow->Owner().SetActive(pActive);
    }
}

void FlyingView::ApplyHeightChange(const LightSimulator& pLook, float pFlyRatio) {
    // Goes evenly from 1 to EndScale: with 1.5, half the way gives 1.25. It multiplies the scales
    // that come from the height, but not the shadow's offset.
    const float scale = 1 + (EndScale - 1) * pFlyRatio;
    if (mSkin) {
        mSkin->SetLocalScale(scale * pLook.SkinScale);
    }
    if (mShadow) {
        mShadow->Owner().SetLocalScale(scale * pLook.ShadowScale);
        mShadow->Owner().SetLocalPosition(pLook.ShadowOffset);
        mShadow->Color = {0, 0, 0, pLook.ShadowAlpha};
    }
}

}  // namespace Tolvar::LevelSuccess
