#include "board/view/FlyingPart.h"

#include "engine/render/Sprite.h"
#include "framework/scene/ParticleComp.h"

#include <glm/trigonometric.hpp>

#include <cmath>

namespace Tolvar::Eliminate {

FlyingPart::FlyingPart(Engine::SceneObject& pNode)
    : mNode(pNode),
      mSkin(*pNode.Find("skin")),
      mShadow(*pNode.Find("shadow")->Get<Engine::SpriteRenderer>()),
      mTrail(pNode.GetInChildren<ParticleShadow2D::Core::ParticleComp>(true)),
      mHome(pNode.LocalPosition()) {
    if (mTrail) {
        mTrail->Init();
    }
    mFlight.OnFlyBeginEvent = [this] { Show(true); };
    mFlight.OnUpdatePositionEvent = [this](const glm::vec3& pPosition) { Move(pPosition); };
    mFlight.OnApplyHeightChangeEvent = [this](const LightSimulator& pLook, float pProgress) {
        Resize(pLook, pProgress);
    };
    mFlight.OnFlyEndEvent = [this] { Reset(); };
    Reset();
}

void FlyingPart::SetSprite(const std::shared_ptr<Engine::Sprite>& pSprite) {
    mSkin.Get<Engine::SpriteRenderer>()->Sprite = pSprite;
    mShadow.Sprite = pSprite;
}

void FlyingPart::Fly(const FlyBev1Config& pLook, const glm::vec3& pBegin, const glm::vec3& pCtrl, const glm::vec3& pEnd,
                     float pDuration, float pDelay, std::function<void()> pArrived) {
    Reset();
    mNode.SetPosition(pBegin);
    mFlight.OnFlyArrivedEvent = [this, arrived = std::move(pArrived)] {
        Show(false);
        if (arrived) {
            arrived();
        }
    };
    mFlight.Throw(pLook, pBegin, pCtrl, pEnd, pDuration, pDelay, TrailTime);
}

void FlyingPart::Reset() {
    mFlight.Reset();
    mNode.SetActive(false);
    mNode.SetLocalPosition(mHome);
}

void FlyingPart::Show(bool pShown) {
    mNode.SetActive(true);
    for (Engine::Renderer* part : mNode.GetAllInChildren<Engine::Renderer>(true)) {
        part->Window = nullptr;
    }
    mSkin.SetActive(pShown);
    mShadow.Owner().SetActive(pShown);
    if (mTrail) {
        pShown ? mTrail->Play() : mTrail->Stop();
    }
}

void FlyingPart::Move(const glm::vec3& pPosition) {
    const glm::vec3 way = pPosition - mNode.Position();
    if (PointsForward && (way.x != 0 || way.y != 0)) {
        const glm::vec3 angles(0, 0, glm::degrees(std::atan2(way.y, way.x)) - 90);
        mSkin.SetAngles(angles);
        mShadow.Owner().SetAngles(angles);
    }
    mNode.SetPosition(pPosition);
}

void FlyingPart::Resize(const LightSimulator& pLook, float pProgress) {
    const float growth = Growth ? 1 + Growth->Evaluate(pProgress) * (GrownSize - 1) : 1;
    mSkin.SetLocalScale(pLook.SkinScale * growth);
    mShadow.Owner().SetLocalScale(pLook.ShadowScale * growth);
    mShadow.Owner().SetLocalPosition(pLook.ShadowOffset);
    mShadow.Color = {0, 0, 0, pLook.ShadowAlpha};
}

FlyingParts::FlyingParts(const Engine::SceneObject* pRoot) {
    if (pRoot) {
        for (Engine::SceneObject* node : pRoot->Children()) {
            Parts.push_back(std::make_unique<FlyingPart>(*node));
        }
    }
}

void FlyingParts::Reset() {
    mNext = 0;
    for (const auto& part : Parts) {
        part->Reset();
    }
}

void FlyingParts::OnEngineUpdate(float pDeltaTime) {
    for (const auto& part : Parts) {
        part->OnEngineUpdate(pDeltaTime);
    }
}

void FlyingParts::Throw(const ThrowBevConfig& pLook, const ViewCmd& pCmd, const std::function<void()>& pArrived) {
    if (Parts.empty()) {
        return;
    }
    FlyingPart& part = *Parts[mNext];
    mNext = (mNext + 1) % Parts.size();
    const glm::vec3 begin = part.GetPos();
    part.Fly(pLook, begin, begin + glm::vec3(0, pLook.FlyCtrlPointYOffset, 0), pCmd.TargetPos, pCmd.Duration,
             pCmd.Delay, pArrived);
}

}  // namespace Tolvar::Eliminate
