#pragma once

#include "engine/core/Curve.h"
#include "engine/core/NamedEnum.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"

#include <functional>
#include <optional>

namespace Tolvar {

/// Flights of the file TransformFlyConfig.
NAMED_ENUM(TransformFlyConfigId, CommonLinear = 1, CommonArc = 2, DigTreasureStageComplete = 4101,
           DigTreasureStageComplete2, DigTreasureStageComplete3, DigTreasureStageComplete4, DigTreasureStageComplete5,
           DigTreasureStageComplete6, DigTreasureStageComplete7, DigTreasureSkeletonFly);

/// A way from one place to another. Each axis has its own curves over the time: how far it has come, and how far it is
/// off the straight way.
struct TransformFlyConfig {
    int Id = 0;
    std::string Description;
    float Delay = 0, Duration = 1;                                 ///< seconds
    Engine::Curve XProgressCurve, YProgressCurve, ZProgressCurve;  ///< without keys the share of the time
    Engine::Curve XOffsetCurve, YOffsetCurve, ZOffsetCurve;
    glm::vec3 OffsetScale = glm::vec3(0);
    Engine::Curve ScaleCurve;   ///< in parts of the size at the start
    bool FollowTarget = false;  ///< ends where the target is then
    bool UseUnscaledTime = true;
    FIELDS(Id, Description, Delay, Duration, XProgressCurve, YProgressCurve, ZProgressCurve, XOffsetCurve, YOffsetCurve,
           ZOffsetCurve, OffsetScale, ScaleCurve, FollowTarget, UseUnscaledTime)

    /// Finds a flight in the file TransformFlyConfig; null, with a line in the log, for an unknown number.
    static const TransformFlyConfig* TryGetConfig(int pId);
};

/// Moves an object along such a way, one at a time; a new one takes the place of the last without a word.
class ConfigurableFlyController : public Engine::Component {
public:
    using SceneObject = Engine::SceneObject;
    // False, with the reason in the log, when nothing can fly.
    bool Play(SceneObject* pMoved, const glm::vec3& pStart, SceneObject* pTarget, int pConfigId,
              std::function<void()> pCompleted);
    bool Play(SceneObject* pMoved, const glm::vec3& pStart, const glm::vec3& pEnd, int pConfigId,
              std::function<void()> pCompleted);
    bool PlayWithConfig(SceneObject* pMoved, const glm::vec3& pStart, SceneObject* pTarget,
                        const TransformFlyConfig& pConfig, std::function<void()> pCompleted);
    void Stop(bool pInvokeCallback) { Finish(pInvokeCallback); }
    bool IsPlaying() const { return mConfig.has_value(); }

    void OnUpdate() override;
    void OnDisable() override { Finish(false); }

private:
    bool Begin(SceneObject* pMoved, const glm::vec3& pStart, SceneObject* pTarget, const glm::vec3& pEnd,
               const TransformFlyConfig& pConfig, std::function<void()> pCompleted);
    void Apply(float pShare) const;
    void Finish(bool pInvokeCallback);

    Engine::Handle<SceneObject> mMoved, mTarget;
    std::optional<TransformFlyConfig> mConfig;  // while it flies
    glm::vec3 mStart = glm::vec3(0), mEnd = glm::vec3(0), mInitialScale = glm::vec3(1);
    std::function<void()> mCompleted;
    float mElapsed = 0;
};

/// How something moves, for scripts that move it.
class TweenCurveConfig : public Engine::Component {
public:
    Engine::Curve EaseCurve = Engine::Curve::Linear(0, 0, 1, 1);
    float Delay = 0, Duration = 1;  ///< seconds
    bool UseUnscaledTime = true;
    /// Times below 0 become 0, a curve without keys a straight line.
    void Describe(Engine::Fields& pFields) override;
};

}  // namespace Tolvar
