#pragma once

#include "ui/ConfigAsset.h"
#include "ui/anim/AnimController.h"
#include "ui/anim/SingleAnimEffects.h"

namespace Tolvar {

/// An animation of several objects, each effect in a time of its own. Its file:
///
///     { "animName": "Deal", "animDuration": 2, "nodes": [
///         { "targetRelativePath": "Cards/First", "effects": [
///             { "type": "CanvasGroup", "curves": [{ "curveName": "Alpha", "curve": [[0.25, 0], [0.75, 1]] }] } ] } ] }
///
/// The keys' times are parts of the whole duration, and the first curve of an effect says when it begins and ends.
class AdvanceAnimConfig : public ConfigAsset<AdvanceAnimConfig>, public ProgramAnim {
public:
    struct EffectCurve {
        std::string curveName = "Curve";
        Engine::Curve curve = Engine::Curve::EaseInOut(0, 0, 1, 1);
        FIELDS(curveName, curve)
    };
    struct NodeEffect {
        SingleAnimEffect Effect;
        std::vector<EffectCurve> curves;
        void Describe(Engine::Fields& pFields);

        /// The range in seconds; all of the animation without a curve.
        std::pair<float, float> GetActualTimeRange(float pDuration) const;
        void Update(Engine::SceneObject& pTarget, float pTime, float pDuration, bool pIsLoop);
    };
    struct AnimNode {
        std::string targetRelativePath;  ///< names from below the controller's object, "" itself
        std::vector<NodeEffect> effects;
        FIELDS(targetRelativePath, effects)

        Engine::Handle<Engine::SceneObject> Target;
    };
    std::vector<AnimNode> nodes;

    /// Looks up what the paths mean below an object; what is missing is left out of the animation.
    void ResolveNodeTargets(Engine::SceneObject& pSelf);
    // Each effect at its beginning or its end.
    void SetToStartState() { SetTo(&std::pair<float, float>::first); }
    void SetToEndState() { SetTo(&std::pair<float, float>::second); }

    void Update(Engine::SceneObject* pSelf, float pTime, bool pIsLoop) override;
    void Stop(Engine::SceneObject* pSelf, bool pIsComplete) override;
    void Describe(Engine::Fields& pFields);

private:
    void SetTo(float std::pair<float, float>::*pEnd);
};

/// Plays animations that several objects may share, each play on a copy of its own.
class AdvanceQsAnimController : public AnimController {
public:
    std::vector<std::shared_ptr<AdvanceAnimConfig>> animConfigs;

    /// A missing one is told false, and what plays goes on.
    void Play(const std::string& pName, Callback pCallback = {}) override;
    bool CheckAnimIsExist(const std::string& pName) const { return GetAnimConfigByName(pName); }
    std::vector<std::string> GetAnimNames() const;
    // False for a missing one. What plays, plays on.
    bool SetNodes2AnimStartState(const std::string& pName);
    bool SetNodes2AnimEndState(const std::string& pName);

    bool IsPlayingAnim(const std::string& pName) const { return IsPlaying() && Current()->animName == pName; }
    /// 0 to 1.
    float GetPlayProgress() const;

    void Describe(Engine::Fields& pFields) override;

private:
    const AdvanceAnimConfig* GetAnimConfigByName(const std::string& pName) const;
    /// A copy that knows its objects; null for a missing one.
    std::shared_ptr<AdvanceAnimConfig> Create(const std::string& pName);
};

}  // namespace Tolvar
