#pragma once

#include "engine/physics/PhysicsWorld.h"
#include "engine/render/Lines.h"
#include "minigames/pinball/AimGuideController.h"
#include "minigames/pinball/PinBallConfig.h"

namespace PinBall {

enum class PinBallType { Normal, Super };

/// A marble in flight as a saved game has it.
struct SavedMarble {
    PinBallType Type;
    glm::vec3 Position, Velocity;
    std::string ColorId, ColorHex;  ///< if it is dyed
};

/// A marble. It takes the colour of the first block that it hits, and from then on breaks only blocks of that colour;
/// super marbles break all.
class PinBallController : public Engine::Component, public Engine::ContactHandler {
public:
    Engine::Handle<Engine::Body> rb;
    Engine::Handle<Engine::Renderer> meshRenderer;
    Engine::Handle<Engine::TrailRenderer> trailRenderer;
    float destroyLocalYThreshold = -13.6f;  ///< it is lost below

    PinBallType pinBallType = PinBallType::Normal;
    bool isDyed = false;
    std::string ballColorId, ballColorHex;

    /// Anew for every shot, before it is switched on.
    void InitPinBall(PinBallType pType);
    /// Follows the predicted way, up to the first thing that it meets.
    void StartTrajectoryFollow(const PinBallTrajectorySnapshot& pSnapshot);
    bool IsFollowingTrajectory() const { return mFrame > 0; }
    /// The marble hits blocks of all colours, is as large as said, and trails light of that hue, in degrees.
    void SetInvincible(float pHueOffset, float pRadius);
    bool isInvincible = false;
    float invincibleHueOffset = 0, baseRadius = 0.2f;
    void TryDyeBall(const std::string& pColorId, const std::string& pColorHex);
    void TriggerNormalHitShake(const glm::vec3& pHitPoint) const;

    void Pause();
    void Resume();
    bool IsPaused() const { return mPaused; }
    bool IsMoving() const;
    SavedMarble Save() const;

    /// One of its hits has broken a block.
    void MarkBlockEliminated() { FlushDynamicDeflectionRecords(true); }
    /// Tells the scripts of every time that it was bent, and whether it broke a block after that.
    void FlushDynamicDeflectionRecords(bool pBrokeBlock);

    OVERRIDE_FIELDS(rb, meshRenderer, trailRenderer, destroyLocalYThreshold)
    void OnEnable() override { mLive = true; }
    void OnFixedUpdate() override;
    void OnUpdate() override;
    void OnDisable() override;
    void OnContact(const Engine::Contact& pContact) override;

private:
    struct Touch {
        glm::vec3 mPoint, mNormal;
    };
    void HandleBlockHit(PinBallBlock& pBlock, const Touch& pTouch);
    void TryHitColorBlock(PinBallBlock& pBlock);
    void BumpSpeed();
    void PreserveVelocity();
    void ApplyWallDeflection(const glm::vec3& pNormal);
    glm::vec3 FindSameColorBlocksCenter(bool pIncludeAll) const;
    void FollowTrajectory();
    void EndTrajectoryFollow();
    void ApplyBallColor(const glm::vec4& pColor);
    void ApplyTrailColor(const glm::vec3& pColor);
    static void PlayHitEffect(const Touch& pTouch, const PinBallBlock* pBlock);
    static void PlayReboundSound();

    bool mLive = false;  // not lost yet
    int mCollisions = 0;
    glm::vec3 mLastDirection = {1, 0, 0};
    glm::vec3 mUsualScale = glm::vec3(1);  // of its picture, while it is invincible
    bool mBent = false;                    // in this step
    struct Bend {
        int mRule, mRemaining;
    };
    std::vector<Bend> mBends;  // not told yet

    bool mPaused = false;
    glm::vec3 mSavedVelocity = glm::vec3(0), mSavedSpin = glm::vec3(0);

    PinBallTrajectorySnapshot mWay;
    size_t mFrame = 0;  // the next one; 0 when it flies freely
};

}  // namespace PinBall
