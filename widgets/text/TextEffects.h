#pragma once

#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "engine/ui/Graphics.h"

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

    /// After a change of the settings.
    void RefreshEffect();

    void OnWake() override;
    void OnEnable() override { RefreshEffect(); }
    void OnDisable() override { RefreshEffect(); }
    void OnDestroy() override;
    void Describe(Engine::Fields& pFields) override;

private:
    void Bend(Engine::TextLayout& pLayout) const;
    void BendLine(Engine::TextLayout& pLayout, const std::vector<size_t>& pCharacters, int pLine, bool pIsOnly) const;

    Engine::Handle<Engine::Label> mText;
    int mListener = 0;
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
    FIELDS(mFadeRange)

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
