/*
 * Holds the tuning values of the game with their defaults; apart from picking a fill layout it
 * computes nothing. Shadows, marbles and the debug panel reach one shared instance through
 * PinBallGameManager::Config(), which can be null. The field lists give the values names at run
 * time, and the debug panel builds its setting keys from those names, so renaming a field parts it
 * from its saved value.
 */
#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "minigames/pinball/PinBallDisplayColorService.h"
#include "ui/ConfigAsset.h"

#include <vector>

namespace PinBall {

/// When and how far marbles are bent after a wall, see PinBallGameManager::SetStageDynamicDeflectionRules.
struct DynamicDeflectionRule {
    bool enable = true;
    // The rule counts while at most this many blocks remain, so exactly 10 still does.
    int triggerRemainingBlocks = 10;
    // Compared strictly: deviation needs fewer marbles fired and tendency more, so with both set
    // to 15 neither applies at exactly 15.
    int triggerBallCostThreshold = 15;
    // Measured from the wall's normal to the way the marble leaves: 0 is straight off the wall, 90
    // along it.
    float triggerReboundAngleDeg = 20;
    // The most that one bend may turn a marble.
    float normalDeflectDeg = 12, invincibleDeflectDeg = 14;
    FIELDS(enable, triggerRemainingBlocks, triggerBallCostThreshold, triggerReboundAngleDeg, normalDeflectDeg,
           invincibleDeflectDeg)
};

struct PinBallShakeProfile {
    // The hit of a marble uses between half and all of baseAmount, depending on its speed.
    float baseAmount = 0.6f, maxMagnitude = 0.35f, distanceFalloff = 6, decayPerFrame = 0.86f, minThreshold = 0.02f;
    FIELDS(baseAmount, maxMagnitude, distanceFalloff, decayPerFrame, minThreshold)
};

/// How the marbles of the next shot are shown, so many in a row.
struct PinBallFillLayout {
    float size = 1, spacing = 0.5f;
    FIELDS(size, spacing)
};

/// What the game is tuned with. Angles are degrees, times seconds, lengths units of the world.
struct PinBallConfig : Tolvar::ConfigAsset<PinBallConfig> {
    // Turret and marbles
    float minAngle = -60, maxAngle = 60;
    // BumpSpeed passes both to std::clamp, which needs minSpeed to be no larger than maxSpeed.
    float minSpeed = 10, maxSpeed = 25;
    // A share of the present speed: 0.06 takes 10 to 10.6.
    float speedGainPerHit = 0.06f;
    bool preserveSpeedOnBallCollision = true;
    // Pulls marbles along -z; a negative value acts as 0.
    float gravityZ = 5;
    int maxActiveMarbles = 200;
    int burstCount = 1;
    float burstInterval = 0;
    bool enableBallDye = true;
    glm::vec4 defaultBallColor = glm::vec4(1);
    std::shared_ptr<PinBallColorCalibrationProfile> colorCalibrationProfile;
    float invincibleRadiusMultiplier = 1.4f, invincibleTrailHueRange = 360;

    // Board
    float cellSizeX = 0.4f, cellSizeZ = 0.4f;  ///< of a board that is densityReferenceWidth wide
    float densityReference = 0.65f;
    int densityReferenceWidth = 20, densityReferenceHeight = 20;
    glm::vec2 boardOrigin = glm::vec2(0);
    bool flipY = false;  ///< rows count from the top
    int padTop = 0, padBottom = 0, padLeft = 0, padRight = 0;
    std::vector<PinBallFillLayout> pinBallFillLayouts = {{1, 0}, {1, 0.5f}, {1, 0.5f}, {1, 0.5f}, {1, 0.5f}};

    // Shadows of the blocks
    bool enableBlockFakeShadow = true;
    // Its length doesn't matter beyond being more than 0.001; y runs along the world's z.
    glm::vec2 blockFakeShadowDirection = {1, -1};
    // A share of the shorter side of a cell, held between 0 and 0.5 when the mask is drawn.
    float blockFakeShadowOffset = 0.35f;
    // The shadows take their alpha from blockFakeShadowOpacity and not from this colour.
    glm::vec4 blockFakeShadowColor = {0.035f, 0.025f, 0.12f, 1};
    float blockFakeShadowOpacity = 0.22f, blockFakeShadowSoftness = 0.35f, blockFakeShadowFootprint = 0.92f;
    float blockFakeShadowRoundness = 0.22f, blockFakeShadowPlaneOffset = 0.002f;

    // The line that shows where a shot will go
    glm::vec4 lineColor = {1, 0.77f, 0.28f, 0.85f}, bouncePointColor = {1, 0, 0, 1};
    float bouncePointSize = 0.5f, dotSize = 0.3f, dotSpacing = 0.4f, dotSpacingEndMultiplier = 1.2f;
    float hitPointSpacingThreshold = 1.05f, postBounceEndAlpha = 0.35f, postBounceEndScale = 0.65f;
    float ballCastRadius = 0.5f, simulateDeltaTime = 0.02f;
    float postBounceMaxDistance = 20, postBounceMaxDropAngle = 15;
    Engine::LayerMask collisionLayer = {0};

    // Rules
    int bombExplosionDiameter = 5;
    float comboTimeout = 1.5f;
    // Switches both rules below; their own enable flags count only while this is on.
    bool enableDynamicDeflection = false;
    DynamicDeflectionRule dynamicDeviateRule = {true, 10, 15, 20, 12, 8};
    DynamicDeflectionRule dynamicTendencyRule = {true, 10, 15, 45, 18, 14};
    float levelClearWithPropsDelay = 0.5f, levelClearWithoutPropsDelay = 0;
    bool enableShake = true;
    PinBallShakeProfile normalHitShake, bombShake = {1.6f, 1.6f, 50, 0.82f, 0.02f};

    PinBallFillLayout GetPinBallFillLayout(int pCount) const {
        // Counts below 1 are taken as 1. With the five default entries a count of 5 picks index 4,
        // and 6 gets the fallback of size 1 and spacing 0.5.
        const auto index = static_cast<size_t>(std::max(pCount, 1) - 1);
        return index < pinBallFillLayouts.size() ? pinBallFillLayouts[index]
                                                 : PinBallFillLayout{1, pCount < 2 ? 0 : 0.5f};
    }

    FIELDS(minAngle, maxAngle, minSpeed, maxSpeed, speedGainPerHit, preserveSpeedOnBallCollision, gravityZ,
           maxActiveMarbles, burstCount, burstInterval, enableBallDye, defaultBallColor, colorCalibrationProfile,
           invincibleRadiusMultiplier, invincibleTrailHueRange, cellSizeX, cellSizeZ, densityReference,
           densityReferenceWidth, densityReferenceHeight, boardOrigin, flipY, padTop, padBottom, padLeft, padRight,
           pinBallFillLayouts, enableBlockFakeShadow, blockFakeShadowDirection, blockFakeShadowOffset,
           blockFakeShadowColor, blockFakeShadowOpacity, blockFakeShadowSoftness, blockFakeShadowFootprint,
           blockFakeShadowRoundness, blockFakeShadowPlaneOffset, lineColor, bouncePointColor, bouncePointSize, dotSize,
           dotSpacing, dotSpacingEndMultiplier, hitPointSpacingThreshold, postBounceEndAlpha, postBounceEndScale,
           ballCastRadius, simulateDeltaTime, postBounceMaxDistance, postBounceMaxDropAngle, collisionLayer,
           bombExplosionDiameter, comboTimeout, enableDynamicDeflection, dynamicDeviateRule, dynamicTendencyRule,
           levelClearWithPropsDelay, levelClearWithoutPropsDelay, enableShake, normalHitShake, bombShake)
};

}  // namespace PinBall
