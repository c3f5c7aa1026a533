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

void PinBallShakeController::TriggerShakeWithProfile(const glm::vec3& pHitPoint, const PinBallShakeProfile& pProfile,
                                                     float pAmount) {
    float amount = pAmount < 0 ? pProfile.baseAmount : pAmount;
    if (shakeTarget && pProfile.distanceFalloff > 0) {
        const Engine::SceneObject* parent = shakeTarget->Parent();
        const glm::vec3 hit = parent ? parent->ToLocal(pHitPoint) : pHitPoint;
        const glm::vec3 way = hit - shakeTarget->LocalPosition();
        amount *= std::clamp(1 - std::hypot(way.x, way.z) / pProfile.distanceFalloff, 0.0f, 1.0f);
    }
    if (enableShake && amount > 0) {
        mMagnitude = std::max(mMagnitude, std::min(amount, pProfile.maxMagnitude));
        mDecayPerFrame = pProfile.decayPerFrame;
        mMinThreshold = pProfile.minThreshold;
    }
}

void PinBallShakeController::OnLateUpdate() {
    if (!enableShake || mMagnitude <= 0) {
        return;
    }
    mMagnitude *= std::pow(mDecayPerFrame, std::max(Engine::Clock::DeltaTime(), 0.0001f) * 60);
    if (mMagnitude < mMinThreshold) {
        PrepareForCameraAdjustment();
    } else if (shakeTarget) {
        const auto off = [&] { return mMagnitude * Random::Range(-1.0f, 1.0f); };
        const float x = off(), y = off(), z = off();
        shakeTarget->SetLocalPosition(mBase + glm::vec3(x, y, z * 0.3f));
    }
}

}  // namespace PinBall
