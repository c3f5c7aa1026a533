#pragma once

#include "engine/core/Curve.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Templates.h"

namespace Tolvar {

/// Lets something swell for a moment, such as a counter that gets more.
class CustomScaleAnimComp : public Engine::Component {
public:
    bool Enable = false;
    float Delay = 0;
    float Duration = 0.3f;
    float MaxScale = 1;  ///< where the curve is 1; MinScale where it is 0
    float MinScale = 1;
    Engine::Curve ScaleCurve;
    Engine::Handle<Engine::SceneObject> otherTarget;  ///< the own object when null
    int soundId = -1;

    void DoAnim();

    void Describe(Engine::Fields& pFields) override {
        LIST_FIELDS(Enable, Delay, Duration, MaxScale, MinScale, ScaleCurve, otherTarget, soundId);
        pFields.MayBeEmpty(otherTarget);
    }
    void OnStart() override;
    void OnUpdate() override;

    /// Plays the one of a node, where there is one.
    static void DoScaleAnim(const Engine::SceneObject& pNode);

private:
    Engine::SceneObject* Target() const { return otherTarget ? otherTarget.Get() : &Owner(); }

    glm::vec3 mStartScale = glm::vec3(1);
    bool mIsDelay = false;
    bool mIsPlaying = false;
    float mCurTime = 0;
};

/// Turns its object about the y axis.
class Rotate : public Engine::Component {
public:
    void OnStart() override { mAngle = Owner().Angles(); }
    void OnUpdate() override;

private:
    glm::vec3 mAngle = glm::vec3(0);
};

}  // namespace Tolvar
