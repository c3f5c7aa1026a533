#pragma once

#include "board/view/ThrowBev.h"

namespace Engine {
class Sprite;
class SpriteRenderer;
}  // namespace Engine

namespace ParticleShadow2D::Core {
class ParticleComp;
}

namespace Tolvar::Eliminate {

/// A part of a view that leaves it and flies over the board by itself: a rocket out of its box, a jewel out of a
/// suitcase. Its node has "skin", "shadow" and perhaps "trail"; it is in its place and switched off while it does not
/// fly.
class FlyingPart {
public:
    FlyingPart(IEliminateView& pView, Engine::SceneObject& pNode);
    FlyingPart(const FlyingPart&) = delete;

    bool PointsForward = false;  ///< its picture points up, and turns to where it flies
    const Curve* Growth = nullptr;
    float GrownSize = 1;  ///< where Growth is 1

    void SetSprite(const std::shared_ptr<Engine::Sprite>& pSprite);
    /// The settings must last as long as the flight.
    void Fly(const FlyBev1Config& pLook, const glm::vec3& pBegin, const glm::vec3& pCtrl, const glm::vec3& pEnd,
             float pDuration, float pDelay = 0, std::function<void()> pArrived = {});
    /// Throws the part in an arc, as the command says it.
    void Throw(const ThrowBevConfig& pLook, const glm::vec3& pBegin, const ViewCmd& pCmd,
               std::function<void()> pArrived = {});
    void OnEngineUpdate(float pDeltaTime) { mFlight.OnEngineUpdate(pDeltaTime); }
    /// Back in its place, without a word.
    void Reset();
    /// Where the part is in the world.
    glm::vec3 GetPos() const { return mNode.Position(); }

    /// How long its trail is seen after it has arrived.
    static constexpr float TrailTime = 0.5f;

private:
    void Show(bool pShown);
    void Move(const glm::vec3& pPosition);
    void Resize(const LightSimulator& pLook, float pProgress);

    IEliminateView& mView;
    Engine::SceneObject& mNode;
    Engine::SceneObject& mSkin;
    Engine::SceneObject& mPicture;  // in the skin, or that itself
    Engine::SpriteRenderer& mShadow;
    ParticleShadow2D::Core::ParticleComp* const mTrail;
    const glm::vec3 mHome;
    ThrowBev mFlight;
};

/// Parts that a view throws one after another, again and again: all below a node.
class FlyingParts {
public:
    /// None without that node.
    FlyingParts(IEliminateView& pView, const Engine::SceneObject* pRoot);

    void Reset();
    void OnEngineUpdate(float pDeltaTime);
    /// The next one flies from where it is.
    void Throw(const ThrowBevConfig& pLook, const ViewCmd& pCmd, const std::function<void()>& pArrived = {});

    std::vector<std::unique_ptr<FlyingPart>> Parts;

private:
    size_t mNext = 0;
};

}  // namespace Tolvar::Eliminate
