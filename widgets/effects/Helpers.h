#pragma once

#include "engine/animation/Tween.h"
#include "engine/render/Particles.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "engine/ui/Pointer.h"

#include <optional>

/// Small parts that templates carry.
namespace Tolvar {

namespace Eliminate {

/// Sounds when its object is tapped, and can be felt unless that object says so itself.
class ClickSound : public Engine::Component, public Engine::PointerHandler {
public:
    int _id = 20001;  ///< 0 for id
    int id = 20001;
    void OnPointerClick(Engine::PointerEvent&) override;
    OVERRIDE_FIELDS(_id, id)
};

/// Turns an object by the finger; it goes on and slows down.
class SwipeRotate : public Engine::Component {
public:
    bool canRotateHorizontal = true, canRotateVertical = true;
    float horizontalRotateSpeed = -0.5f, verticalRotateSpeed = 0.5f;  ///< degrees for each pixel
    Engine::Handle<Engine::SceneObject> targetNode;                   ///< the own object when null
    float inertiaDamping = 0.95f;                                     ///< the part of the speed left in the next frame
    float minVelocityThreshold = 0.1f;                                ///< degrees a second

    void OnUpdate() override;
    OVERRIDE_FIELDS(canRotateHorizontal, canRotateVertical, horizontalRotateSpeed, verticalRotateSpeed, targetNode,
                    inertiaDamping, minVelocityThreshold)

private:
    glm::vec2 Turn(const glm::vec2& pWay) const;
    void Rotate(const glm::vec2& pDegrees);

    glm::vec2 mLast = glm::vec2(0);
    glm::vec2 mVelocity = glm::vec2(0);  // about x and y
    bool mIsDragging = false;
};

class DestorySceneObject : public Engine::Component {
public:
    Engine::Handle<Engine::SceneObject> target;  ///< the own object when null
    void Destory() { (target ? *target : Owner()).Destroy(); }
    OVERRIDE_FIELDS(target)
};

}  // namespace Eliminate

namespace Effect {

/// Gives its object back some time after it has appeared.
class DelayedSelfDestroy : public Engine::Component {
public:
    float Delay = 2;  ///< seconds
    void OnReleaseRes();

    void OnEnable() override {
        mIsReleased = false;
        mRoutine = StartRoutine(Wait());
    }
    OVERRIDE_FIELDS(Delay)

private:
    Engine::Task<> Wait();
    int mRoutine = 0;
    bool mIsReleased = false;
};

/// Puts all that an effect shows over another object, in the order that it has.
class EffectDepth : public Engine::Component {
public:
    int Order = 0;
    Engine::Handle<Engine::SceneObject> Root;
    void SetOrder();
    void OnStart() override;
    OVERRIDE_FIELDS(Order, Root)

private:
    std::vector<std::pair<Engine::Handle<Engine::Renderer>, int>> mRenderers;  // with their own orders
};

}  // namespace Effect

/// An information that slides in, stays and fades.
class PopInfoAnim : public Engine::Component {
public:
    Engine::Handle<Engine::CanvasGroup> CanvasGroup;
    Engine::Curve AlphaCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);
    glm::vec2 AlphaRange = {0, 1};  ///< at first, and when it has come
    Engine::Curve MoveCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);
    glm::vec2 BeginPos = glm::vec2(0), EndPos = glm::vec2(0);

    /// The times are in seconds.
    void Process_Anim(float pPopTime, float pShowTime, float pHideTime);
    OVERRIDE_FIELDS(CanvasGroup, AlphaCurve, AlphaRange, MoveCurve, BeginPos, EndPos)

private:
    Engine::Task<> Run(float pPopTime, float pShowTime, float pHideTime);
    int mRun = 0;
};

/// Makes a button smaller while a finger is on it, on both sides by the same length.
class ClickScale : public Engine::Component, public Engine::PointerHandler {
public:
    std::vector<Engine::Handle<Engine::SceneObject>> scaleOtherUITransforms;
    bool scaleOtherUI = false;  ///< only those, not the own object
    float localWidthScale = 0;  ///< 0 for the usual one
    bool isFitRect = true;      ///< else each counts as 100 by 100
    bool forceSquareScale = false;

    bool OnPointerDown(Engine::PointerEvent&) override;
    void OnPointerUp(Engine::PointerEvent&) override { RestoreScale(); }
    void OnPointerExit(Engine::PointerEvent&) override { RestoreScale(); }
    bool OnBeginDrag(Engine::PointerEvent&) override;
    void OnWake() override;
    OVERRIDE_FIELDS(scaleOtherUITransforms, scaleOtherUI, localWidthScale, isFitRect, forceSquareScale)

private:
    void RestoreScale();
    void ScaleTo(const glm::vec2& pFactor, float pSeconds, const Engine::Curve& pCurve);

    std::vector<glm::vec3> mInitScales;
    std::vector<Engine::Tween> mTweens;
    bool mIsPressed = false;
};

/// Emits particles that fly over a point to a target, one after the other.
class UIParticleAnimation : public Engine::Component {
public:
    Engine::Handle<Engine::SceneObject> target;
    glm::vec3 waypoint = glm::vec3(0);
    Engine::Curve animationCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);
    float totailTime = 1;  ///< seconds until all have arrived
    Engine::Handle<Engine::ParticleSystem> m_particleSystem;

    void Play(int pCount);
    OVERRIDE_FIELDS(target, waypoint, animationCurve, totailTime, m_particleSystem)

private:
    Engine::Task<> Fly(int pCount);
    int mRoutine = 0;
};

/// The child of this name, made when there is none; placed within its parent as far as that is given.
Engine::SceneObject* AddChild(Engine::SceneObject* pParent, const std::string& pName, bool pWorldPositionStays = false,
                              std::optional<glm::vec3> pPlace = {}, std::optional<glm::quat> pRotation = {},
                              std::optional<glm::vec3> pScale = {});

}  // namespace Tolvar
