#pragma once

#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "engine/ui/Graphics.h"
#include "ui/widgets/UIEffectPlayer.h"

#include <optional>

/// What changes how a picture looks, not what it shows.
namespace Tolvar {

/// Takes the colour from a picture or a text, and from all below that have this component, too; while grey they take no
/// touches.
class UIEffectGrey : public Engine::Component {
public:
    enum class UIEffectGreyType { Parent, Child };
    UIEffectGreyType uIEffectGreyType = UIEffectGreyType::Parent;  ///< a child greys only itself
    bool startGreyState = false;
    bool forbidUIResponseOnGrey = true;

    void SetUIGrey(bool pIsGrey);
    void SetUIGreyContainChildren(bool pIsGrey, bool pForbidChildUIResponse = true);
    bool IsGrey() const { return mBefore.has_value(); }
    /// Takes or gives back the touches at once, grey or not.
    void SetForbidUIResponseOnGrey(bool pIsForbidden) { ForbidUIResponse(forbidUIResponseOnGrey = pIsForbidden); }

    void OnStart() override;
    void Describe(Engine::Fields& pFields) override;

private:
    void ForbidUIResponse(bool pIsForbidden);
    std::optional<std::shared_ptr<Engine::Material>> mBefore;
    std::shared_ptr<Engine::Material> mGrey;
};

/// Has a bright band go over the picture beside it.
class UIEffectGleam : public Engine::Component {
public:
    float effectFactor = 0.5f;  ///< how far the band is on its way
    float effectWidth = 0.25f;
    float effectRotation = 135;  ///< degrees
    float effectSoftness = 1;
    float effectBrightness = 1;
    float effectGloss = 1;
    glm::vec4 effectColor = glm::vec4(1);
    // Over the player's time, while it plays; those that are given.
    Engine::Curve effectFactorCurve = Engine::Curve::Linear(0, 0, 1, 1);
    Engine::Curve effectWidthCurve, effectSoftnessCurve, effectBrightnessCurve, effectGlossCurve;
    Engine::Curve effectRotationCurve;  ///< multiplies the rotation
    ::UI::Effect::UIEffectPlayer m_Player;

    void Play(bool pReset = true) { m_Player.Play(pReset); }
    void Stop(bool pReset = true) { m_Player.Stop(pReset); }

    void OnEnable() override;
    void OnLateUpdate() override;
    void OnDisable() override;
    OVERRIDE_FIELDS(effectFactor, effectWidth, effectRotation, effectSoftness, effectBrightness, effectGloss,
                    effectColor, effectFactorCurve, effectWidthCurve, effectSoftnessCurve, effectBrightnessCurve,
                    effectGlossCurve, effectRotationCurve, m_Player)

private:
    void Step(float pProgress);
    float mTurn = 1;
    std::shared_ptr<Engine::Material> mOwn, mBefore;
};

/// Makes a picture blink.
class UIImgFlashEffect : public Engine::Component {
public:
    Engine::Curve flashCurve = Engine::Curve::Linear(0, 1, 1, 0);  ///< its alpha
    float flashDuration = 1;
    bool loop = true;  ///< then it begins by itself
    float intervalDuration = 1;

    void StartFlashing();
    void StopFlashing();
    void OnEnable() override;
    OVERRIDE_FIELDS(flashCurve, flashDuration, loop, intervalDuration)

private:
    Engine::Task<> Flash();
    void SetAlpha(float pAlpha);
    int mRoutine = 0;
};

}  // namespace Tolvar
