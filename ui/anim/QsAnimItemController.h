#pragma once

#include "ui/anim/AnimController.h"
#include "ui/anim/SingleAnimEffects.h"

namespace Tolvar {

/// A named animation of an object and its children. Its effects all take its whole time; where two change the same, the
/// later one is seen.
class QsAnimItemConfig : public ProgramAnim {
public:
    struct SingleAnimEffectItem {
        SingleAnimEffect Effect;
        /// Followed by group alpha and activity alone. An empty one is always 1 for alpha, and rises for activity.
        Engine::Curve Curve;
        void Describe(Engine::Fields& pFields);
    };
    std::vector<SingleAnimEffectItem> effects;

    void Update(Engine::SceneObject* pSelf, float pTime, bool pIsLoop) override {
        Update(pSelf, pTime, pIsLoop, false);
    }
    void Stop(Engine::SceneObject* pSelf, bool pIsComplete) override;

    // The first or the last picture; how the objects are before it becomes what a reset goes back to.
    void SetNodes2AnimStartState(Engine::SceneObject& pSelf) { Update(&pSelf, 0, false, true); }
    void SetNodes2AnimEndState(Engine::SceneObject& pSelf) { Update(&pSelf, animDuration, false, true); }

    FIELDS(animName, animDuration, isLoop, effects)

private:
    void Update(Engine::SceneObject* pSelf, float pTime, bool pIsLoop, bool pRecord);
};

/// Plays the animations that its template describes; the parts of windows have it, and windows open and close with it.
///
///     "QsAnimItemController": { "playAnimOnEnableName": "Open", "animList": [
///         { "animName": "Open", "animDuration": 0.3, "effects": [
///             { "type": "Scale", "startScale": 0.6, "endScale": 1, "xScaleCurve": …, "yScaleCurve": … },
///             { "type": "CanvasGroup", "curve": [[0, 0], [1, 1]] } ] } ] }
class QsAnimItemController : public AnimController {
public:
    /// Nothing happens for a missing one.
    void Play(const std::string& pAnimName, Callback pCallback = {}) override;
    bool CheckAnimIsExist(const std::string& pName) const { return GetAnimConfigByName(pName); }

    /// What plays ends before it.
    void RemoveQsAnimConfig(const std::string& pName);

    // False for a missing one. What plays, plays on.
    bool SetNodes2AnimStartState(const std::string& pName);
    bool SetNodes2AnimEndState(const std::string& pName);
    /// Goes back to the start of the last animation that was played.
    void ResetCurrentAnim2Start() { SetNodes2AnimStartState(mLastAnimationName); }

    void Describe(Engine::Fields& pFields) override;

private:
    QsAnimItemConfig* GetAnimConfigByName(const std::string& pName) const;

    /// Shared with a play that outlives this component.
    const std::shared_ptr<std::vector<QsAnimItemConfig>> mAnimList = std::make_shared<std::vector<QsAnimItemConfig>>();
    std::string mLastAnimationName;
};

}  // namespace Tolvar
