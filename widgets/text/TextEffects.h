#pragma once

#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "engine/ui/Graphics.h"

#include <optional>
#include <tuple>

namespace Tolvar::UI {

/// Bends the text beside it onto a circle: each line onto one of its own.
class TextCurvedTextEffect : public Engine::Component {
public:
    enum class TextDirection { VerticalToCenter, VerticalAwayFromCenter, HorizontalToCenter, HorizontalAwayFromCenter };
    enum class LayerRadiusDirection { OutwardFromCenter, InwardToCenter };

    float m_baseRadius = 100;
    glm::vec2 m_centerOffset = glm::vec2(0);
    float m_anglePerWidth = 0.1f;  ///< degrees for each unit of a character's width
    float m_startAngle = 0;        ///< of where the text is aligned to, counter-clockwise from the right
    TextDirection m_textDirection = TextDirection::VerticalAwayFromCenter;
    bool m_reverseOrder = false;
    float m_layerSpacing = 20;  ///< from one line to the next
    LayerRadiusDirection m_layerRadiusDirection = LayerRadiusDirection::OutwardFromCenter;
    bool m_lockUpdate = false;  ///< what is laid out from now on stays as it is

    /// Changes of the settings are seen without it.
    void RefreshEffect();

    void OnWake() override;
    void OnEnable() override { RefreshEffect(); }
    void OnDisable() override { RefreshEffect(); }
    void OnLateUpdate() override;
    void OnDestroy() override;
    void Describe(Engine::Fields& pFields) override;

private:
    using Settings = std::tuple<float, glm::vec2, float, float, TextDirection, bool, float, LayerRadiusDirection>;
    Settings Now() const {
        return {m_baseRadius,    m_centerOffset, m_anglePerWidth, m_startAngle,
                m_textDirection, m_reverseOrder, m_layerSpacing,  m_layerRadiusDirection};
    }
    void Bend(Engine::TextLayout& pLayout) const;
    void BendLine(Engine::TextLayout& pLayout, const std::vector<size_t>& pCharacters, int pLine) const;

    Engine::Handle<Engine::Label> mText;
    int mListener = 0;
    Settings mApplied;
};

/// Types a text; each character fades in while those after it come.
class TextTypeTextWithFade : public Engine::Component {
public:
    int mFadeRange = 10;  ///< characters in which one becomes clear

    /// pOnComplete is told once, when all is typed or pTotalDuration seconds have passed.
    void Play(Engine::Label& pText, const std::string& pFullText, float pTypingSpeed, float pTotalDuration,
              std::function<void()> pOnComplete);
    void Pause() { mIsPaused = true; }
    void Resume() { mIsPaused = false; }
    void CompleteNow();
    /// Forgets whom to tell; the text stays as it is.
    void Stop();
    /// Shows everything, and is complete when the whole time has passed.
    void SkipTypingEffectKeepDuration();

    void OnUpdate() override;
    void OnDisable() override { mIsRunning = false; }
    OVERRIDE_FIELDS(mFadeRange)

private:
    void ShowAll();
    void Finish();

    Engine::Handle<Engine::Label> mTarget;
    float mInterval = 0;  // from one character to the next
    float mTimer = 0;
    float mElapsed = 0;
    float mTotalDuration = 0;
    size_t mHead = 0;  // the newest character
    bool mIsRunning = false;
    bool mIsPaused = false;
    bool mIsTyped = false;
    std::function<void()> mOnComplete;
};

}  // namespace Tolvar::UI

namespace Tolvar {

/// The characters of the text beside it come one after the other, each from where and how it is set here.
class TextAnimaiton : public Engine::Component {
public:
    /// Over a character's own colour.
    struct Gradient {
        glm::vec4 bottomLeft = glm::vec4(1), topLeft = glm::vec4(1), topRight = glm::vec4(1),
                  bottomRight = glm::vec4(1);
        FIELDS(bottomLeft, topLeft, topRight, bottomRight)
    };
    bool playOnAwake = false;
    float lifeTime = 1.5f;  ///< seconds in which they begin
    glm::vec4 charSrartColor = glm::vec4(1), charEndColor = glm::vec4(1);
    Gradient charStartGradient, charEndGradient;
    float charColorDuration = 0.2f, charDelayColor = 0;
    glm::vec3 charStartScale = glm::vec3(0), charEndScale = glm::vec3(1);
    Engine::Curve charScaleCurve = Engine::Curve::Linear(0, 0, 1, 1);
    float charScaleDuration = 0.2f, charDelayScale = 0;
    glm::vec3 charStartOffset = glm::vec3(0);
    Engine::Curve charOffsetCurve = Engine::Curve::Linear(0, 0, 1, 1);
    float charOffsetDuration = 0.2f, charDelayOffset = 0;

    void Play();
    void Pause() { mIsPlaying = false; }

    void OnWake() override;
    void OnUpdate() override;
    void OnDestroy() override;
    OVERRIDE_FIELDS(playOnAwake, lifeTime, charSrartColor, charEndColor, charStartGradient, charEndGradient,
                    charColorDuration, charDelayColor, charStartScale, charEndScale, charScaleCurve, charScaleDuration,
                    charDelayScale, charStartOffset, charOffsetCurve, charOffsetDuration, charDelayOffset)

private:
    void Show() const;
    Engine::Handle<Engine::Label> mText;
    int mListener = 0;
    std::optional<float> mTime;  // since it began
    bool mIsPlaying = false;
};

/// A text whose look is one of several, each a material known by its name.
class ColorfulText : public Engine::Component {
public:
    std::string curTextMaterialName;

    void ShowTargetTextNode(const std::string& pMaterialName);
    /// The label beside it, or a new one.
    Engine::Label& CurTextText() const { return Owner().GetOrAdd<Engine::Label>(); }

    void OnEnable() override { ShowTargetTextNode(curTextMaterialName); }
    OVERRIDE_FIELDS(curTextMaterialName)
};

}  // namespace Tolvar
