/*
 * Simulates a string as a row of points between a hand and a balloon, and draws it as a line in
 * world space. Each fixed step runs Follow, ApplyConstraints and ApplyWind in that order, and each
 * of them moves the points as well as the balloon. The knot is handed from Follow to
 * ApplyConstraints as mLocalAnchorPosition, in the balloon's own space. Enabling empties mPoints,
 * so the next step that runs lays the string out anew.
 */
#include "ui/widgets/BalloonStringController.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/noise.hpp>

#include <cmath>

namespace Tolvar {
namespace {

// Two points in the same place have no direction; zero instead of a division by nothing leaves
// such a pair where it is.
glm::vec3 Direction(const glm::vec3& pWay) {
    const float length = glm::length(pWay);
    return length > 0.00001f ? pWay / length : glm::vec3(0);
}

}  // namespace

void BalloonStringController::OnWake() {
    mLine = &Owner().GetOrAdd<Engine::LineRenderer>();
    mLine->Visible = false;
}

void BalloonStringController::OnStart() {
    IsEnable = IsEnable || IsTied();
}

void BalloonStringController::OnDisable() {
    if (mLine) {
        mLine->Visible = false;
    }
}

void BalloonStringController::SetLineVisibility(bool pVisible) {
    if (IsEnable && mLine) {
        mLine->Visible = pVisible;
    }
}

void BalloonStringController::OnFixedUpdate() {
    if (!IsEnable) {
        return;
    }
    // Follow and the steps after it use the handles untested, so a lost end has to stop the
    // component here.
    if (!IsTied() || !mLine) {
        SetEnabled(false);
        return;
    }
    if (mPoints.empty()) {  // hangs straight down from the hand
        // At least one point, as mPoints[0] and mPoints.back() are read later. Ten segments of
        // 0.02 end 0.18 below the hand.
        for (int i = 0; i < std::max(segmentCount, 1); ++i) {
            mPoints.push_back(handAnchor->Position() - glm::vec3(0, segmentLength * static_cast<float>(i), 0));
        }
        mLocalAnchorPosition = balloon->ToLocal(balloonAnchorPoint->Position());
        mLine->Visible = true;
        mLine->InWorld = true;
        mLine->Width = 1;
    }
    constexpr float Seconds = Engine::Clock::FixedDeltaTime;
    Follow(Seconds);
    ApplyConstraints();
    ApplyWind(Seconds);
    mLine->Colors = lineColorGradient;
    mLine->WidthCurve = widthCurve;
    mLine->Points = mPoints;
    // Only the drawn copy gets the balloon's end; mPoints stays without it.
    mLine->Points.push_back(balloonAnchorPoint->Position());
}

/// Each point comes nearer to its usual distance from the one before it; the balloon is the last.
void BalloonStringController::Follow(float pSeconds) {
    const glm::vec3 anchor = balloon->ToWorld(mLocalAnchorPosition);
    // With stiffness 20 and a step of 0.02 s this is 0.4. Above 1 a point would overshoot its
    // place.
    const float share = glm::clamp(stiffness * pSeconds, 0.0f, 1.0f);
    mPoints[0] = handAnchor->Position();
    const auto pull = [&](const glm::vec3& pFrom, const glm::vec3& pPoint) {
        return (pFrom + Direction(pPoint - pFrom) * segmentLength - pPoint) * share;
    };
    for (size_t i = 1; i < mPoints.size(); ++i) {
        // The point before has already moved in this step, so the hand's motion runs down the
        // string. At a share of 0.4, a point 0.05 away with a segmentLength of 0.02 moves 0.012
        // nearer.
        mPoints[i] += pull(mPoints[i - 1], mPoints[i]);
    }
    balloon->SetPosition(balloon->Position() + pull(mPoints.back(), anchor));
    mLocalAnchorPosition = balloon->ToLocal(balloonAnchorPoint->Position());
}

void BalloonStringController::ApplyConstraints() {
    glm::vec3 anchor = balloon->ToWorld(mLocalAnchorPosition);
    float total = glm::distance(anchor, mPoints.back());
    for (size_t i = 1; i < mPoints.size(); ++i) {
        total += glm::distance(mPoints[i - 1], mPoints[i]);
    }
    if (total > maxTotalLength) {
        const float share = maxTotalLength / total;
        for (size_t i = 1; i < mPoints.size(); ++i) {
            // The hand's point stays, and each other point is drawn towards the new place of the
            // one before. With points at 0 and 4, the anchor at 10 and a limit of 5, the share is
            // 0.5: they go to 2 and 6.
            mPoints[i] = glm::mix(mPoints[i - 1], mPoints[i], share);
        }
        anchor = glm::mix(mPoints.back(), anchor, share);
    }
    // Moves the whole balloon by what its anchor point lacks, so the knot meets the end of the
    // string.
    balloon->SetPosition(balloon->Position() + anchor - balloonAnchorPoint->Position());
}

void BalloonStringController::ApplyWind(float pSeconds) {
    constexpr double period = 289;  // of the noise
    // Wrapped as a double before the cast, so a long running time costs no precision; the noise
    // repeats there, so nothing jumps.
    const auto time = static_cast<float>(std::fmod(Engine::Clock::Time() * noiseScale, period));
    const glm::vec3 noise(glm::perlin(glm::vec2(time, 0)), 0, glm::perlin(glm::vec2(0, time)));
    // Only windSpeed sets the strength, as the direction is brought to length 1 first.
    glm::vec3 wind = (Direction(windDirection) + noise * noiseIntensity) * windSpeed;
    if (!useWorldSpace) {
        wind = Owner().Rotation() * wind;
    }
    for (glm::vec3& point : mPoints) {
        point += wind * pSeconds;
    }
    // The mass must not be 0. With a factor of 0.3 and a mass of 0.5 the balloon takes 0.6 of the
    // wind.
    balloon->SetPosition(balloon->Position() + wind * (balloonWindFactor / balloonMass * pSeconds));
}

}  // namespace Tolvar
