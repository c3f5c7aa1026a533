#pragma once

#include "engine/core/Curve.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "engine/ui/Graphics.h"
#include "ui/Numbers.h"

#include <variant>

namespace Tolvar {

/// A moment of an effect, as the animation that it belongs to hands it over in each frame.
struct QsBaseUpdateData {
    float curTime = 0;  ///< since the effect's own start, 0 to duration
    float duration = 1;
    const Engine::Curve* curve = nullptr;  ///< of the animation; only some effects have use for it
    Engine::SceneObject* selfGo = nullptr;
    bool needRecordNodeStartState = false;
    float deltaTime = 0;
    bool isLoop = false;

    float ProgressValue() const { return Progress(curTime, duration); }
    /// 0 to 1.
    float GetCurCurveValue() const;
};

/// What all effects have in common: which part of which object they change.
template <class Kind>
class BaseSingleAnimEffect {
public:
    bool isSelf = true;  ///< the animated object itself, else the other one
    Engine::Handle<Engine::SceneObject> otherNode;
    bool autoAddCompOnNotExist = true;

    /// Null when there is none, and none may be added.
    Kind* GetNode(Engine::SceneObject* pSelf) const;

protected:
    void Describe(Engine::Fields& pFields) { LIST_FIELDS(isSelf, otherNode, autoAddCompOnNotExist); }
};

/// How one number among several goes from its start to its end. Files have the curve, or true or false for whether it
/// changes at all.
struct AnimAxis {
    bool Change = false;  ///< else it stays at the start
    Engine::Curve Way = Engine::Curve::Linear(0, 0, 1, 1);

    float At(float pFrom, float pTo, float pProgress) const {
        return Change ? pFrom + (pTo - pFrom) * Way.Evaluate(pProgress) : pFrom;
    }
};

void ReadValue(const Engine::DataNode& pNode, AnimAxis& pAxis);

/// Moves in the world, between the places of other objects.
class GoMoveSingleAnimEffect : public BaseSingleAnimEffect<Engine::SceneObject> {
public:
    enum class MoveCtrlType { TargetStartAndEndPositionNode, TargetStartPositionNode, TargetEndPositionNode };
    MoveCtrlType moveCtrlType = {};
    /// Paths from the object of the controller, for animations that several share.
    std::string startNodeRelativePath, endNodeRelativePath;
    Engine::Handle<Engine::SceneObject> startNodePosition, endNodePosition;
    glm::vec3 moveDistance = glm::vec3(0);  ///< from the start, when there is no end
    std::array<AnimAxis, 3> Axes;

    void SetResolvedPathTargets(Engine::SceneObject* pStart, Engine::SceneObject* pEnd) {
        mResolvedStartNode = pStart;
        mResolvedEndNode = pEnd;
    }

    void Update(Engine::SceneObject& pNode, const QsBaseUpdateData& pNow);
    void RecordNodeAnimStartData(Engine::SceneObject& pNode) { mAnimStartPosition = pNode.Position(); }
    void Reset2AnimStart(Engine::SceneObject& pNode);
    void Describe(Engine::Fields& pFields);

private:
    Engine::Handle<Engine::SceneObject> mResolvedStartNode, mResolvedEndNode;
    glm::vec3 mAnimStartPosition = glm::vec3(0);
};

/// Fades with the animation's curve.
class CanvasGroupSingleAnimEffect : public BaseSingleAnimEffect<Engine::CanvasGroup> {
public:
    void Update(Engine::CanvasGroup& pNode, const QsBaseUpdateData& pNow);
    void RecordNodeAnimStartData(Engine::CanvasGroup& pNode) { mAnimStartAlpha = pNode.Alpha; }
    void Reset2AnimStart(Engine::CanvasGroup& pNode) { pNode.Alpha = mAnimStartAlpha; }
    void Describe(Engine::Fields& pFields) { BaseSingleAnimEffect::Describe(pFields); }

private:
    float mAnimStartAlpha = 1;
};

/// Scales an object: the curves are the scale itself, between start and end.
class ScaleSingleAnimEffect : public BaseSingleAnimEffect<Engine::SceneObject> {
public:
    enum class ScaleCtrlType { TargetStartAndEndScale, TargetEndScaleNode };
    ScaleCtrlType scaleCtrlType = {};
    glm::vec3 startScale = glm::vec3(0);
    glm::vec3 endScale = glm::vec3(0);
    Engine::Curve xScaleCurve = Engine::Curve::Constant(1);
    Engine::Curve yScaleCurve = Engine::Curve::Constant(1);
    Engine::Curve zScaleCurve = Engine::Curve::Constant(1);

    void Update(Engine::SceneObject& pNode, const QsBaseUpdateData& pNow);
    void RecordNodeAnimStartData(Engine::SceneObject& pNode) { mStartScale = pNode.LocalScale(); }
    void Reset2AnimStart(Engine::SceneObject& pNode) { pNode.SetLocalScale(mStartScale); }
    void Describe(Engine::Fields& pFields);

private:
    glm::vec3 mStartScale = glm::vec3(1);
};

/// Changes the size of a rectangle, beyond what its anchors span.
class RectSizeSingleAnimEffect : public BaseSingleAnimEffect<Engine::RectTransform> {
public:
    enum class RectSizeCtrlType { TargetStartAndEndSize, TargetEndSize };
    RectSizeCtrlType rectSizeCtrlType = {};
    glm::vec2 startSize = glm::vec2(0);
    glm::vec2 endSize = glm::vec2(0);
    Engine::Curve widthSizeCurve = Engine::Curve::Constant(1);
    Engine::Curve heightSizeCurve = Engine::Curve::Constant(1);

    void Update(Engine::RectTransform& pNode, const QsBaseUpdateData& pNow);
    void RecordNodeAnimStartData(Engine::RectTransform& pNode) { mStartSize = pNode.SizeDelta(); }
    void Reset2AnimStart(Engine::RectTransform& pNode) { pNode.SetSizeDelta(mStartSize); }
    void Describe(Engine::Fields& pFields);

private:
    glm::vec2 mStartSize = glm::vec2(0);
};

/// Turns to angles, or shakes around those that the object has.
class RotationSingleAnimEffect : public BaseSingleAnimEffect<Engine::SceneObject> {
public:
    enum class RotationCtrlType { TargetStartAndEndRotation, TargetEndRotation, Shake };
    RotationCtrlType rotationCtrlType = {};
    glm::vec3 startRotation = glm::vec3(0);
    glm::vec3 endRotation = glm::vec3(0);
    glm::vec3 shakeRotation = glm::vec3(0);
    std::array<AnimAxis, 3> Axes;

    void Update(Engine::SceneObject& pNode, const QsBaseUpdateData& pNow);
    void RecordNodeAnimStartData(Engine::SceneObject& pNode) { mAnimStartRotation = pNode.LocalAngles(); }
    void Reset2AnimStart(Engine::SceneObject& pNode);
    void Describe(Engine::Fields& pFields);

private:
    glm::vec3 mAnimStartRotation = glm::vec3(0);
};

/// Shows one text after another: along a curve, or each for the same time.
class TextTextAnimEffect : public BaseSingleAnimEffect<Engine::Label> {
public:
    enum class ETextAnimMode { Curve, Fixed };
    ETextAnimMode animMode = {};
    struct CurveTextSetting {
        Engine::Curve curve = Engine::Curve::EaseInOut(0, 0, 1, 1);
        std::vector<std::string> texts;
        float totalDuration = 1;
        FIELDS(curve, texts, totalDuration)
    } curveTextSetting;
    struct FixedTextSetting {
        std::vector<std::string> texts;
        float interval = 0.5f;
        FIELDS(texts, interval)
    } fixedTextSetting;

    void Update(Engine::Label& pNode, const QsBaseUpdateData& pNow);
    void RecordNodeAnimStartData(Engine::Label&) {}
    void Reset2AnimStart(Engine::Label& pNode);
    void Describe(Engine::Fields& pFields);

private:
    size_t mCurrentTextIndex = 0;
    float mTimer = 0;
};

/// Changes the colour of whatever has one: a part of the interface, a sprite, a text.
class ColorSingleAnimEffect : public BaseSingleAnimEffect<Engine::Colored> {
public:
    ColorSingleAnimEffect() { autoAddCompOnNotExist = false; }

    enum class ColorCtrlType { TargetStartAndEndColor, TargetEndColor, Fade };
    ColorCtrlType colorCtrlType = {};
    glm::vec4 startColor = glm::vec4(1);
    glm::vec4 endColor = glm::vec4(1);
    float targetAlpha = 0;
    std::array<AnimAxis, 4> Channels = {{{true}, {true}, {true}, {true}}};

    void Update(Engine::Colored& pNode, const QsBaseUpdateData& pNow);
    void RecordNodeAnimStartData(Engine::Colored& pNode) { mAnimStartColor = pNode.Color; }
    void Reset2AnimStart(Engine::Colored& pNode) { pNode.Color = mAnimStartColor; }
    void Describe(Engine::Fields& pFields);

private:
    glm::vec4 mAnimStartColor = glm::vec4(1);
};

/// Switches an object on while the animation's curve is above a value.
class GoActiveSingleAnimEffect : public BaseSingleAnimEffect<Engine::SceneObject> {
public:
    float activeThreshold = 0;

    void Update(Engine::SceneObject& pNode, const QsBaseUpdateData& pNow);
    void RecordNodeAnimStartData(Engine::SceneObject& pNode) { mAnimStartActiveState = pNode.ActiveSelf(); }
    void Reset2AnimStart(Engine::SceneObject& pNode) { pNode.SetActive(mAnimStartActiveState); }
    void Describe(Engine::Fields& pFields);

private:
    bool mAnimStartActiveState = true;
};

enum class ESingleAnimEffectType { GoMove, CanvasGroup, Scale, RectSize, Rotation, TextText, Color, GoActive };
enum class EResetType { None, ResetOnComplete, ResetOnStop, ResetOnCompleteOrStop };

/// One change that an animation makes, with what it does at the end. A copy has the recorded start as well.
class SingleAnimEffect {
public:
    ESingleAnimEffectType Type() const { return static_cast<ESingleAnimEffectType>(mEffect.index()); }
    EResetType ResetType = EResetType::None;

    void Update(const QsBaseUpdateData& pNow);
    /// Puts the object back, if it is to be put back at such an end.
    void Stop(bool pIsComplete, Engine::SceneObject* pSelf);

    template <class Effect>
    Effect* As() {
        return std::get_if<Effect>(&mEffect);
    }
    void Describe(Engine::Fields& pFields);

private:
    // The types are in the order of ESingleAnimEffectType.
    std::variant<GoMoveSingleAnimEffect, CanvasGroupSingleAnimEffect, ScaleSingleAnimEffect, RectSizeSingleAnimEffect,
                 RotationSingleAnimEffect, TextTextAnimEffect, ColorSingleAnimEffect, GoActiveSingleAnimEffect>
        mEffect;
    ESingleAnimEffectType mType = {};  // while it is read or copied
};

}  // namespace Tolvar
