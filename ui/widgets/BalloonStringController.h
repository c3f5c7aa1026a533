#pragma once

#include "engine/render/Lines.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"

namespace Tolvar {

/// The string between a hand and a balloon, and the wind that plays with both.
class BalloonStringController : public Engine::Component {
public:
    bool IsEnable = false;
    Engine::Handle<Engine::SceneObject> handAnchor, balloon;
    Engine::Handle<Engine::SceneObject> balloonAnchorPoint;  ///< a part of the balloon
    int segmentCount = 10;
    float segmentLength = 0.02f;
    float maxTotalLength = 5;
    float stiffness = 20;
    Engine::Gradient lineColorGradient;
    Engine::Curve widthCurve = Engine::Curve::Linear(0, 0.02f, 1, 0.01f);
    glm::vec3 windDirection = {0, 1, 0};
    float windSpeed = 4;
    float noiseScale = 0.2f;
    float noiseIntensity = 0.1f;
    bool useWorldSpace = true;
    float balloonWindFactor = 0.3f;  ///< how much of the wind moves it
    float balloonMass = 0.5f;
    glm::vec3 Offset = {-0.08f, 0, 0};  ///< for whoever ties the balloon: where it hangs

    void SetLineVisibility(bool pVisible);

    OVERRIDE_FIELDS(handAnchor, balloon, balloonAnchorPoint, segmentCount, segmentLength, maxTotalLength, stiffness,
                    lineColorGradient, widthCurve, windDirection, windSpeed, noiseScale, noiseIntensity, useWorldSpace,
                    balloonWindFactor, balloonMass, Offset)
    void OnWake() override;
    void OnStart() override;
    void OnEnable() override { mPoints.clear(); }
    void OnDisable() override;
    void OnFixedUpdate() override;

private:
    bool IsTied() const { return handAnchor && balloon && balloonAnchorPoint; }
    void Follow(float pSeconds);
    void ApplyConstraints();
    void ApplyWind(float pSeconds);

    Engine::Handle<Engine::LineRenderer> mLine;
    std::vector<glm::vec3> mPoints;                 ///< in the world, from the hand on
    glm::vec3 mLocalAnchorPosition = glm::vec3(0);  // in the balloon's space
};

}  // namespace Tolvar
