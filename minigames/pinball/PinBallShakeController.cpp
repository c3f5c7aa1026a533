/*
 * Shakes a target by placing it at random offsets around its rest position mBase in each late
 * update. Hits only raise mMagnitude; OnLateUpdate lets it decay and puts the target back once it
 * is below the threshold. RefreshBasePose takes the current position as the rest, so
 * PrepareForCameraAdjustment has to end a running shake first.
 */
#include "minigames/pinball/PinBallShakeController.h"

#include "engine/core/Clock.h"
#include "engine/core/Random.h"

#include <algorithm>
#include <cmath>

using Engine::Random;

namespace PinBall {

void PinBallShakeController::RefreshBasePose() {
    if (!shakeTarget && Engine::Camera::Main()) {
        shakeTarget = &Engine::Camera::Main()->Owner();
    }
    mBase = shakeTarget ? shakeTarget->LocalPosition() : mBase;
}

void PinBallShakeController::PrepareForCameraAdjustment() {
    mMagnitude = 0;
    if (shakeTarget) {
        shakeTarget->SetLocalPosition(mBase);
    }
}

glm::vec3 PinBallShakeController::Offset() const {
    if (!shakeTarget || mMagnitude <= 0) {
        return glm::vec3(0);
    }
    const Engine::SceneObject* parent = shakeTarget->Parent();
    return shakeTarget->Position() - (parent ? parent->ToWorld(mBase) : mBase);
}

void PinBallShakeController::TriggerShake(float pAmount) {
    if (enableShake) {
        // Hits do not add up: 0.1 during a shake of 0.3 leaves it at 0.3.
        mMagnitude = std::max(mMagnitude, std::min(pAmount, maxMagnitude));
    }
}

void PinBallShakeController::TriggerShakeAt(const glm::vec3& pHitPoint, float pAmount, float pDistanceFalloff,
                                            float pMaxMagnitude, float pDecayPerFrame, float pMinThreshold) {
    float amount = pAmount;
    if (shakeTarget && pDistanceFalloff > 0) {
        const Engine::SceneObject* parent = shakeTarget->Parent();
        const glm::vec3 hit = parent ? parent->ToLocal(pHitPoint) : pHitPoint;
        const glm::vec3 way = hit - shakeTarget->LocalPosition();
        // Fades in a straight line over the x and z distance: 3 away with a falloff of 10 leaves
        // 0.7 of the amount.
        amount *= std::clamp(1 - std::hypot(way.x, way.z) / pDistanceFalloff, 0.0f, 1.0f);
    }
    if (enableShake && amount > 0) {
        mMagnitude = std::max(mMagnitude, std::min(amount, pMaxMagnitude));
        decayPerFrame = pDecayPerFrame;
        minThreshold = pMinThreshold;
    }
}

void PinBallShakeController::TriggerShakeWithProfile(const glm::vec3& pHitPoint, const PinBallShakeProfile& pProfile,
                                                     float pAmount) {
    TriggerShakeAt(pHitPoint, pAmount < 0 ? pProfile.baseAmount : pAmount, pProfile.distanceFalloff,
                   pProfile.maxMagnitude, pProfile.decayPerFrame, pProfile.minThreshold);
}

void PinBallShakeController::OnLateUpdate() {
    if (!enableShake || mMagnitude <= 0) {
        return;
    }
    // Scaled by time, so the fade does not depend on the frame rate: 0.86 stays 0.86 after 1/60 s
    // and becomes about 0.74 after 1/30 s.
    mMagnitude *= std::pow(decayPerFrame, std::max(Engine::Clock::DeltaTime(), 0.0001f) * 60);
    if (mMagnitude < minThreshold) {
        PrepareForCameraAdjustment();
    } else if (shakeTarget) {
        const auto off = [&] { return mMagnitude * Random::Range(-1.0f, 1.0f); };
        const float x = off(), y = off(), z = off();
        shakeTarget->SetLocalPosition(mBase + glm::vec3(x, y, z * 0.3f));
    }
}

}  // namespace PinBall
