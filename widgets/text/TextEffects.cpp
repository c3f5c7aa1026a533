/*
 * Changes how the characters of a label look after they are laid out. The curved text and
 * TextAnimaiton ask for a new layout through Changed() and then edit its vertices when LaidOut
 * tells them, so they start from the label's own positions and not from their last result. The
 * typing effect works on the characters' alpha instead and counts its time in OnUpdate, while
 * ColorfulText only switches the material.
 */
#include "widgets/text/TextEffects.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "ui/text/TextExtension.h"
#include "ui/widgets/MaterialManager.h"

#include <glm/trigonometric.hpp>

#include <cmath>
#include <map>

using Engine::TextLayout;

namespace Tolvar::UI {

// ---- TextCurvedTextEffect

void TextCurvedTextEffect::OnWake() {
    mText = Owner().Get<Engine::Label>();
    if (mText) {
        mListener = mText->LaidOut.Add([this] {
            // Disabled or locked, the effect leaves a new layout straight. Enabling and disabling
            // both ask for one, so the bend comes and goes with the component.
            if (Live() && !m_lockUpdate) {
                Bend(mText->Layout());
            }
        });
    } else {
        Engine::Log::Error("TextCurvedTextEffect: 未找到LetterPanel组件！", Owner().InstanceId());
        SetEnabled(false);
    }
}

void TextCurvedTextEffect::OnDestroy() {
    if (mText) {
        mText->LaidOut.Remove(mListener);
    }
}

void TextCurvedTextEffect::OnLateUpdate() {
    // While locked, mApplied keeps the old settings, so changes made meanwhile are noticed in the
    // first late update after unlocking.
    if (!m_lockUpdate && Now() != mApplied) {
        mApplied = Now();
        RefreshEffect();
    }
}

void TextCurvedTextEffect::RefreshEffect() {
    if (mText) {
        mText->Changed();
    }
}

void TextCurvedTextEffect::Bend(TextLayout& pLayout) const {
    std::map<int, std::vector<size_t>> lines;
    for (size_t i = 0; i < pLayout.Characters.size(); ++i) {
        // Line breaks take no room on the circle. A line gets its entry with its first character,
        // so BendLine never sees an empty list and may use front() and back().
        if (pLayout.Characters[i].Code != U'\n') {
            lines[pLayout.Characters[i].Line].push_back(i);
        }
    }
    for (const auto& [line, characters] : lines) {
        BendLine(pLayout, characters, line);
    }
}

void TextCurvedTextEffect::BendLine(TextLayout& pLayout, const std::vector<size_t>& pCharacters, int pLine) const {
    std::vector<float> angles;  // of the characters' middles
    float total = 0;
    for (const size_t index : pCharacters) {
        // Three characters 20 wide at 0.1 degrees per unit take 2 degrees each: their middles are
        // at 1, 3 and 5, the total is 6.
        const float step = pLayout.Characters[index].Advance * m_anglePerWidth;
        angles.push_back(total + step / 2);
        total += step;
    }
    const float spacing =
        m_layerRadiusDirection == LayerRadiusDirection::OutwardFromCenter ? m_layerSpacing : -m_layerSpacing;
    const float radius = m_baseRadius + static_cast<float>(pLine) * spacing;
    const Engine::HorizontalAlign align = mText->Style.Horizontal;
    // The angle that comes to lie at m_startAngle. Centred, the three characters above have 3 here
    // and stand at -2, 0 and 2 degrees around it.
    const float middle = align == Engine::HorizontalAlign::Left    ? angles.front()
                         : align == Engine::HorizontalAlign::Right ? angles.back()
                                                                   : total / 2;
    // In the order of TextDirection. At angle 0, right of the centre, 90 turns a letter's top
    // towards the centre and -90 away from it; 180 lets the text run towards the centre, 0 away
    // from it.
    constexpr float Turns[] = {90, -90, 180, 0};  // by the direction
    for (size_t i = 0; i < pCharacters.size(); ++i) {
        const TextLayout::Character& character = pLayout.Characters[pCharacters[i]];
        // Characters without a picture are skipped only here: their angles are counted above, so
        // spaces keep their room.
        if (!character.Visible || character.FirstVertex < 0) {
            continue;
        }
        const float angle = m_startAngle + (m_reverseOrder ? total - angles[i] : angles[i]) - middle;
        const float turn = glm::radians(angle + Turns[static_cast<size_t>(m_textDirection)]);
        const glm::vec2 place =
            m_centerOffset + radius * glm::vec2(std::cos(glm::radians(angle)), std::sin(glm::radians(angle)));
        Engine::Vertex* quad =
            &pLayout.Meshes[static_cast<size_t>(character.Mesh)].Vertices[static_cast<size_t>(character.FirstVertex)];
        // The quad turns around the middle of the character on its baseline, and this point lands
        // on the circle.
        const glm::vec2 anchor(character.Origin + character.Advance / 2, character.Baseline);
        for (Engine::Vertex* vertex = quad; vertex != quad + 4; ++vertex) {
            const glm::vec2 way = glm::vec2(vertex->Position) - anchor;
            vertex->Position.x = place.x + way.x * std::cos(turn) - way.y * std::sin(turn);
            vertex->Position.y = place.y + way.x * std::sin(turn) + way.y * std::cos(turn);
        }
    }
}

void TextCurvedTextEffect::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(m_baseRadius, m_centerOffset, m_anglePerWidth, m_startAngle, m_reverseOrder, m_layerSpacing,
                m_lockUpdate, m_textDirection, m_layerRadiusDirection);
}

// ---- TextTypeTextWithFade

void TextTypeTextWithFade::Play(Engine::Label& pText, const std::string& pFullText, float pTypingSpeed,
                                float pTotalDuration, std::function<void()> pOnComplete) {
    mTarget = &pText;
    // A run still under way loses its callback here without being told.
    mOnComplete = std::move(pOnComplete);
    pText.SetText(pFullText);
    if (pFullText.empty()) {
        return Finish();
    }
    // Speeds below 1 count as 1, so the interval is at most a second and nothing is divided by
    // zero; 20 characters a second give 0.05.
    mInterval = 1 / std::max(pTypingSpeed, 1.0f);
    mTotalDuration = std::max(pTotalDuration, 0.0f);
    mTimer = mElapsed = 0;
    mHead = 0;
    mIsPaused = false;
    mIsRunning = true;
    // Characters are hidden by their alpha, not by their number, so that several can be half clear
    // at once.
    pText.MaxVisible = Engine::TextLayout::AllCharacters;
    const size_t count = pText.Layout().Characters.size();
    for (size_t i = 0; i < count; ++i) {
        TextExtension::SetCharacterAlpha(pText, i, 0);
    }
    // Without characters there is nothing to type, only the duration to wait for. This also keeps
    // OnUpdate from taking 1 from a size of 0.
    mIsTyped = count == 0;
    if (mIsTyped && mTotalDuration <= 0) {
        Finish();
    }
}

void TextTypeTextWithFade::ShowAll() {
    mIsTyped = true;
    if (mTarget) {
        TextExtension::ShowAllText(*mTarget);
    }
}

void TextTypeTextWithFade::Finish() {
    mIsRunning = mIsPaused = false;
    // The callback is taken out before it is called, so it is told once and may itself call Play
    // without its new callback or state being overwritten.
    if (const auto done = std::exchange(mOnComplete, nullptr)) {
        done();
    }
}

void TextTypeTextWithFade::CompleteNow() {
    if (mTarget) {
        ShowAll();
        Finish();
    }
}

void TextTypeTextWithFade::Stop() {
    mOnComplete = nullptr;
    mIsRunning = mIsPaused = false;
}

void TextTypeTextWithFade::SkipTypingEffectKeepDuration() {
    if (mTarget) {
        ShowAll();
        // Otherwise OnUpdate goes on counting: skipped after 1 of 3 seconds, the text is complete
        // at about 2.9.
        if (mElapsed >= mTotalDuration) {
            Finish();
        }
    }
}

void TextTypeTextWithFade::OnUpdate() {
    if (!mIsRunning || mIsPaused) {
        return;
    }
    if (!mTarget) {
        return Stop();
    }
    mElapsed += Engine::Clock::DeltaTime();
    if (!mIsTyped) {
        mTimer += Engine::Clock::DeltaTime();
        TextExtension::ShowHead(*mTarget, mHead, mTimer / mInterval, mFadeRange);
        // At most one character comes per frame, and time beyond the interval is dropped.
        if (mTimer >= mInterval) {
            mTimer = 0;
            const size_t last = mTarget->Layout().Characters.size() - 1;
            // False only for a text of one character, which is then shown but waits for the
            // duration. Longer texts finish with their last character.
            const bool moves = mHead < last;
            mHead += moves;
            if (mHead >= last) {
                ShowAll();
                if (moves) {
                    // Returns at once, as the callback may have begun a new run that the check
                    // below must not end.
                    return Finish();
                }
            }
        }
    }
    constexpr float Nearly = 0.1f;
    // The duration also cuts typing short: at 2 seconds, a text that needs 5 is shown whole after
    // about 1.9.
    if (mElapsed + Nearly >= mTotalDuration) {
        ShowAll();
        Finish();
    }
}

}  // namespace Tolvar::UI

namespace Tolvar {

// ---- TextAnimaiton

void TextAnimaiton::OnWake() {
    mText = Owner().Get<Engine::Label>();
    if (mText) {
        mListener = mText->LaidOut.Add([this] { Show(); });
    }
    if (playOnAwake) {
        Play();
    }
}

void TextAnimaiton::OnDestroy() {
    if (mText) {
        mText->LaidOut.Remove(mListener);
    }
}

void TextAnimaiton::Play() {
    // Begins anew even after Pause, which keeps the time and so holds the characters where they
    // are.
    mTime = 0;
    mIsPlaying = true;
    if (mText) {
        mText->Changed();
    }
}

void TextAnimaiton::OnUpdate() {
    if (mIsPlaying && mText && mTime) {
        *mTime += Engine::Clock::DeltaTime();
        mText->Changed();  // every frame moves the characters anew
        const float longest = std::max({charDelayColor + charColorDuration, charDelayScale + charScaleDuration,
                                        charDelayOffset + charOffsetDuration});
        // By then the last character is done too: after 1.7 seconds with the default values.
        // Without a time, Show leaves later layouts alone.
        if (*mTime > lifeTime + longest) {
            mTime.reset();
            mIsPlaying = false;
        }
    }
}

void TextAnimaiton::Show() const {
    if (!mTime) {
        return;
    }
    TextLayout& layout = mText->Layout();
    const auto count = static_cast<float>(layout.Characters.size());
    for (size_t i = 0; i < layout.Characters.size(); ++i) {
        const TextLayout::Character& character = layout.Characters[i];
        if (!character.Visible || character.FirstVertex < 0) {
            continue;
        }
        // Each character has its own clock. With 3 characters and a lifeTime of 1.5 they begin at
        // 0, 0.5 and 1; at 0.6 the second is 0.1 old, half of a duration of 0.2.
        const float time = *mTime - lifeTime * static_cast<float>(i) / count;
        const auto share = [time](float pDelay, float pDuration) {
            // Negative times become 0, so characters that have not begun keep their start values.
            // The lower bound allows a duration of 0.
            return std::clamp((time - pDelay) / std::max(pDuration, 0.001f), 0.0f, 1.0f);
        };
        const glm::vec3 scale =
            glm::mix(charStartScale, charEndScale, charScaleCurve.Evaluate(share(charDelayScale, charScaleDuration)));
        const glm::vec3 offset =
            charStartOffset * (1 - charOffsetCurve.Evaluate(share(charDelayOffset, charOffsetDuration)));
        const float colored = share(charDelayColor, charColorDuration);
        const glm::vec4 color = glm::mix(charSrartColor, charEndColor, colored);
        constexpr glm::vec4 Gradient::*Corners[] = {&Gradient::bottomLeft, &Gradient::topLeft, &Gradient::topRight,
                                                    &Gradient::bottomRight};
        Engine::Vertex* quad =
            &layout.Meshes[static_cast<size_t>(character.Mesh)].Vertices[static_cast<size_t>(character.FirstVertex)];
        // Vertices 0 and 2 are opposite corners, so this is the centre that the scale works from.
        const glm::vec3 middle = (quad[0].Position + quad[2].Position) * 0.5f;
        for (Engine::Vertex* vertex = quad; vertex != quad + 4; ++vertex) {
            vertex->Position = middle + (vertex->Position - middle) * scale + offset;
            const auto corner = Corners[vertex - quad];
            // Replaces the colour from the layout, alpha included, instead of tinting it.
            vertex->Color =
                Engine::Color32(color * glm::mix(charStartGradient.*corner, charEndGradient.*corner, colored));
        }
    }
}

// ---- ColorfulText

void ColorfulText::ShowTargetTextNode(const std::string& pMaterialName) {
    // Without a name the label keeps its material, also when OnEnable calls this.
    if (!pMaterialName.empty()) {
        MaterialManager::Text().SwitchMaterial(CurTextText(), pMaterialName);
        curTextMaterialName = pMaterialName;
    }
}

}  // namespace Tolvar
