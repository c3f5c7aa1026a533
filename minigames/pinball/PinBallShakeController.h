#pragma once

#include "engine/scene/SceneObject.h"
#include "minigames/pinball/PinBallConfig.h"

namespace PinBall {

/// Shakes the picture of the board: hits raise how far, and it fades within moments.
class PinBallShakeController : public Engine::Component {
public:
    static inline Engine::Handle<PinBallShakeController> Instance;

    Engine::Handle<Engine::SceneObject> shakeTarget;  ///< the main camera without one
    bool enableShake = true;
    /// The most that a hit may raise it to, the part of it that is left after 1/60 s, and where it ends.
    float maxMagnitude = 0.35f, decayPerFrame = 0.86f, minThreshold = 0.02f;

    void TriggerShake(float pAmount);
    /// The farther away, the less; nothing from the falloff on. What a hit says of the decay holds until the next one.
    void TriggerShakeAt(const glm::vec3& pHitPoint, float pAmount, float pDistanceFalloff, float pMaxMagnitude,
                        float pDecayPerFrame, float pMinThreshold);
    void TriggerShakeAt(const glm::vec3& pHitPoint, float pAmount, float pDistanceFalloff) {
        TriggerShakeAt(pHitPoint, pAmount, pDistanceFalloff, maxMagnitude, decayPerFrame, minThreshold);
    }
    /// An amount below 0 is that of the profile.
    void TriggerShakeWithProfile(const glm::vec3& pHitPoint, const PinBallShakeProfile& pProfile, float pAmount = -1);

    /// How far the picture is from its place now.
    glm::vec3 Offset() const;

    // Whoever moves the cameras calls these before and after.
    void PrepareForCameraAdjustment();
    void RefreshBasePose();

    void Describe(Engine::Fields& pFields) override {
        LIST_FIELDS(shakeTarget, enableShake, maxMagnitude, decayPerFrame, minThreshold);
        pFields.MayBeEmpty(shakeTarget);
    }
    void OnWake() override {
        Instance = this;
        RefreshBasePose();
    }
    void OnLateUpdate() override;
    void OnDisable() override { PrepareForCameraAdjustment(); }

private:
    glm::vec3 mBase = glm::vec3(0);
    float mMagnitude = 0;
};

}  // namespace PinBall
