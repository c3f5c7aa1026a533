/*
 * Flies a node out of its view along a curve and puts it back afterwards. The flight's events
 * drive everything: its beginning shows skin, shadow and trail, updates move and resize them,
 * arrival hides all but the trail, and the end resets the node to its home. The pool of parts
 * hands out its members in turn, and has to be updated every frame for flights to advance.
 */
#include "board/view/FlyingPart.h"

#include "engine/core/Call.h"
#include "engine/render/Sprite.h"
#include "framework/scene/ParticleComp.h"

#include <glm/trigonometric.hpp>

#include <cmath>

namespace Tolvar::Eliminate {

// The nodes "skin" and "shadow" are dereferenced without a test, so a template must have both;
// "picture" and the trail may be missing. The handlers capture this, so a part has to stay at its
// address, which is why it can't be copied.
FlyingPart::FlyingPart(IEliminateView& pView, Engine::SceneObject& pNode)
    : mView(pView),
      mNode(pNode),
      mSkin(*pNode.Find("skin")),
      mPicture(mSkin.Find("picture") ? *mSkin.Find("picture") : mSkin),
      mShadow(*pNode.Find<Engine::SpriteRenderer>("shadow")),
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
    // Ends what the part was doing and puts it home first, so a part can be thrown again in
    // mid-flight.
    Reset();
    mNode.SetPosition(pBegin);
    // Arrival is not yet the end: the node stays active for TrailTime so that the trail can fade,
    // and only OnFlyEndEvent switches it off.
    mFlight.OnFlyArrivedEvent = [this, arrived = std::move(pArrived)] {
        Show(false);
        Engine::Call(arrived);
    };
    mFlight.Throw(pLook, pBegin, pCtrl, pEnd, pDuration, pDelay, TrailTime);
}

void FlyingPart::Throw(const ThrowBevConfig& pLook, const glm::vec3& pBegin, const ViewCmd& pCmd,
                       std::function<void()> pArrived) {
    // The control point lies straight above the beginning, so the part first rises and then bends
    // towards the target.
    Fly(pLook, pBegin, pBegin + glm::vec3(0, pLook.FlyCtrlPointYOffset, 0), pCmd.TargetPos, pCmd.Duration, pCmd.Delay,
        std::move(pArrived));
}

void FlyingPart::Reset() {
    mFlight.Reset();
    mNode.SetActive(false);
    mNode.SetLocalPosition(mHome);
}

void FlyingPart::Show(bool pShown) {
    // Active even when pShown is false, since the trail lives below this node and would vanish
    // with it.
    mNode.SetActive(true);
    mView.LeaveBoard(&mNode);
    mSkin.SetActive(pShown);
    mShadow.Owner().SetActive(pShown);
    if (mTrail) {
        pShown ? mTrail->Play() : mTrail->Stop();
    }
}

void FlyingPart::Move(const glm::vec3& pPosition) {
    // Taken before the node moves, as the way is the step from the old place to the new one. The
    // picture points up, hence the 90 degrees: a step to the right has angle 0 and turns it by
    // -90, a step up leaves it at 0. Without a step in x or y it keeps its last angle.
    const glm::vec3 way = pPosition - mNode.Position();
    if (PointsForward && (way.x != 0 || way.y != 0)) {
        mSkin.SetAngles({0, 0, glm::degrees(std::atan2(way.y, way.x)) - 90});
    }
    mNode.SetPosition(pPosition);
}

void FlyingPart::Resize(const LightSimulator& pLook, float pProgress) {
    // Growth blends from 1 to GrownSize: with a GrownSize of 1.5, a curve value of 0.5 gives 1.25.
    const float growth = Growth ? 1 + Growth->Evaluate(pProgress) * (GrownSize - 1) : 1;
    mSkin.SetLocalScale(pLook.SkinScale * growth);
    mShadow.Owner().SetLocalScale(pLook.ShadowScale * growth);
    mShadow.Owner().SetLocalPosition(pLook.ShadowOffset);
    mShadow.Owner().SetAngles(mPicture.Angles());
    mShadow.Color = {0, 0, 0, pLook.ShadowAlpha};
}

FlyingParts::FlyingParts(IEliminateView& pView, const Engine::SceneObject* pRoot) {
    if (pRoot) {
        for (Engine::SceneObject* node : pRoot->Children()) {
            Parts.push_back(std::make_unique<FlyingPart>(pView, *node));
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
    // Parts take turns: three of them fly as 0, 1, 2, 0. GetPos is read before Fly resets the
    // part, so one still in the air starts from there and not from its home.
    FlyingPart& part = *Parts[mNext];
    mNext = (mNext + 1) % Parts.size();
    part.Throw(pLook, part.GetPos(), pCmd, pArrived);
}

}  // namespace Tolvar::Eliminate
