/*
 * Animates a text by rewriting the vertices of its layout from copies taken at rest. Init chooses
 * the config and resets the clock, Bind copies the vertices and works out delays and end points,
 * and Start sets the characters running. From then on OnUpdate advances the clock, Apply derives
 * the vertices from the time alone, and Tell raises the events last. Bind reads the config, so
 * Init must come before it, and Start works on the characters that Bind has collected. A layout
 * made during a play only needs another Bind, since clock and states are kept.
 */
#include "ui/text/AnimSchedule.h"

#include "ui/Numbers.h"

#include <glm/common.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/trigonometric.hpp>

#include <utility>

namespace TextAnimationLib {

using Tolvar::Progress;

void AnimSchedule::Init(const AnimConfig& pConfig) {
    mConfig = &pConfig;
    mState = StateType::Wait;
    mTime = 0;
    // Tell compares this number to notice that a listener has begun another play.
    ++mPlays;
    mChars.clear();
}

void AnimSchedule::Bind(Engine::TextLayout& pLayout) {
    mLayout = &pLayout;
    // Only a character's progress is carried over, by its index. Delays and positions are worked
    // out again, and random beginnings are drawn again.
    const std::vector<CharObject> before = std::exchange(mChars, {});
    glm::vec2 low(1e30f), high(-1e30f);
    mLetters = 0;
    for (const Engine::TextLayout::Character& set : pLayout.Characters) {
        CharObject& one = mChars.emplace_back(CharObject{set.Code, static_cast<int>(mChars.size())});
        const auto index = static_cast<size_t>(one.Index);
        if (index < before.size()) {
            one.AnimState = before[index].AnimState;
            one.IsTold = before[index].IsTold;
        }
        if (!set.Visible) {
            continue;
        }
        one.Mesh = set.Mesh;
        one.FirstVertex = set.FirstVertex;
        // What follows belongs to it, too, up to the next character of its mesh.
        const auto& vertices = pLayout.Meshes[static_cast<size_t>(set.Mesh)].Vertices;
        auto end = static_cast<int>(vertices.size());
        for (size_t next = index + 1; next < pLayout.Characters.size(); ++next) {
            const Engine::TextLayout::Character& other = pLayout.Characters[next];
            if (other.Visible && other.Mesh == set.Mesh) {
                end = other.FirstVertex;
                break;
            }
        }
        one.Rest.assign(vertices.begin() + set.FirstVertex, vertices.begin() + end);
        // Vertices 0 and 2 are taken as opposite corners, so a visible character must have at
        // least three.
        one.Center = (one.Rest[0].Position + one.Rest[2].Position) * 0.5f;
        mBase = mLetters++ == 0 ? one.Rest[0].Position.y : mBase;
        low = glm::min(low, glm::vec2(one.Center));
        high = glm::max(high, glm::vec2(one.Center));
    }
    mLeft = low.x;
    mRight = high.x;
    mWholeCenter = mLetters ? glm::vec3((low + high) * 0.5f, 0) : glm::vec3(0);
    // The bounds and the count must be complete before the loop below, as InitCharacter reads
    // them. In "A B" the letters have places 0 and 2 of 3, or 0 and 1 of 2 when empty characters
    // are jumped.
    mCount = mConfig->IsJumpEmptyCharAnim ? mLetters : static_cast<int>(mChars.size());
    int place = 0;
    for (CharObject& one : mChars) {
        InitCharacter(one, place);
        place += mConfig->IsJumpEmptyCharAnim && one.IsEmpty() ? 0 : 1;
    }
    Apply();
}

float AnimSchedule::CalculateDelayTime(int pPlace) const {
    const int fromEnd = mCount - 1 - pPlace;
    int order = pPlace;
    switch (mConfig->ScheduleType) {
        case EScheduleType::LeftToRight: break;
        case EScheduleType::RightToLeft: order = fromEnd; break;
        // Five characters get the orders 2, 1, 0, 1, 2 from the centre, and 0, 1, 2, 1, 0 from the
        // edges. Four get 1, 0, 0, 1 from the centre.
        case EScheduleType::CenterToEdges: order = std::max(pPlace, fromEnd) - mCount / 2; break;
        case EScheduleType::EdgesToCenter: order = std::min(pPlace, fromEnd); break;
    }
    if (mConfig->AnimType == AnimConfig::TextAnimType::FixedInterval) {
        return mConfig->GetEffectiveIntervalTime(mCount) * static_cast<float>(order);
    }
    // Leaves room for the last character's own time: with 1 s in all, 0.3 s for each and eight
    // characters from left to right, the delays run from 0 to 0.7 s.
    const float all = std::max(mConfig->TotalTime - mConfig->SingleCharAnimTime, 0.0f);
    return mCount > 1 ? all * static_cast<float>(order) / static_cast<float>(mCount - 1) : 0;
}

/// The middle letter, or between the two in the middle.
glm::vec2 AnimSchedule::GetLineCenter(int pLine) const {
    std::vector<const CharObject*> line;
    for (const CharObject& one : mChars) {
        if (!one.Rest.empty() && mLayout->Characters[static_cast<size_t>(one.Index)].Line == pLine) {
            line.push_back(&one);
        }
    }
    // Four letters give the second and third, five give the third twice. The line must hold a
    // letter, which InitCharacter ensures by asking only for the line of a character that has
    // vertices.
    return glm::vec2(line[(line.size() - 1) / 2]->Center + line[line.size() / 2]->Center) * 0.5f;
}

void AnimSchedule::Bend(const CharObject& pCharacter, float pAngle, glm::vec3& pPlace, glm::vec3& pTilt) const {
    pTilt = glm::vec3(0);
    const float middle = (mLeft + mRight) / 2;
    const float half = mRight - middle;
    // The place then stays as the caller set it. With fewer than two letters there is no width to
    // bend.
    if (mLetters < 2 || std::abs(pAngle - 180) <= 0.01f || half <= 0) {
        return;
    }
    // The arc's ends are the outermost letters, the way along it is even. Its centre lies below the line, or above.
    const float drop = half * std::tan(glm::radians(pAngle) / 2);
    // For 90 degrees and a half width of 100 the drop is 100, the turn 45 degrees and the radius
    // 141.4: the outermost letters keep their height and the middle rises by 41.4. Beyond 180
    // degrees the drop is negative and the arc curves the other way.
    const float turn = std::atan(half / std::abs(drop));
    const float share = glm::clamp((pCharacter.Center.x - mLeft) / (mRight - mLeft), 0.0f, 1.0f);
    const float angle = glm::mix(-turn, turn, share);
    const float radius = std::hypot(half, drop);
    const float up = std::copysign(radius * std::cos(angle), drop);
    // Starts from the letter's rest position, so it replaces any offset that Move has given.
    pPlace = {middle + radius * std::sin(angle), pCharacter.Center.y - drop + up, 0};
    const float above = pCharacter.Center.y - (mBase - drop);
    // Keeps the divisor away from zero, with its sign, when a letter is level with the arc's
    // centre.
    const float safe = std::abs(above) >= 0.0001f ? above : std::copysign(0.0001f, above);
    pTilt.z = glm::degrees(std::atan((middle - pCharacter.Center.x) / safe));
}

void AnimSchedule::InitCharacter(CharObject& pCharacter, int pPlace) {
    if (pCharacter.Rest.empty()) {
        return;
    }
    const AnimConfig& config = *mConfig;
    const glm::vec3& center = pCharacter.Center;
    pCharacter.Delay = CalculateDelayTime(pPlace);
    glm::vec3 beginTilt(0), endTilt(0);
    if (config.Move.Enable) {
        pCharacter.BeginPos = center + config.Move.Begin * config.Move.BeginRatio(pPlace, mCount);
        pCharacter.EndPos = center + config.Move.End;
        // Relies on the order of the enum, where the two schedules around the centre come last.
        if (config.ScheduleType >= EScheduleType::CenterToEdges) {
            const glm::vec2 line = GetLineCenter(mLayout->Characters[static_cast<size_t>(pCharacter.Index)].Line);
            const float circle = line.y + config.CircleYOffset;
            const float height = glm::mix(circle, line.y, glm::clamp(config.BeginYRatio, 0.0f, 1.0f));
            const float away = center.y - circle;
            // Follows the ray from the circle's centre through the character. With the line's
            // centre at (0, 0), an offset of -100 and a ratio of 0.5, a character at (80, 0)
            // begins at (40, -50).
            const float x =
                std::abs(away) < 0.0001f ? center.x : line.x + (center.x - line.x) * (height - circle) / away;
            pCharacter.BeginPos += glm::vec3(x - center.x, height - center.y, 0);
        }
        if (config.EnableCamber) {
            Bend(pCharacter, config.CamberAngleBegin, pCharacter.BeginPos, beginTilt);
            Bend(pCharacter, config.CamberAngleEnd, pCharacter.EndPos, endTilt);
        }
        // Only places and their tilts change sides; the configured rotation and scale keep their
        // direction. It comes after Bend so that the arcs are swapped, too.
        if (config.SwapBeginEndPos) {
            std::swap(pCharacter.BeginPos, pCharacter.EndPos);
            std::swap(beginTilt, endTilt);
        }
    }
    pCharacter.BeginRotate = config.Rotate.Begin * config.Rotate.BeginRatio(pPlace, mCount) + beginTilt;
    pCharacter.EndRotate = config.Rotate.End + endTilt;
    pCharacter.BeginScale = config.Scale.Begin * config.Scale.BeginRatio(pPlace, mCount);
}

void AnimSchedule::Start() {
    mState = StateType::Running;
    for (CharObject& one : mChars) {
        // Empty characters are done at once, so nothing waits for them, but the next Tell still
        // reports them.
        one.AnimState = one.IsEmpty() ? StateType::Completed : StateType::Running;
    }
    Apply();
}

void AnimSchedule::OnUpdate(float pDeltaTime) {
    if (mState != StateType::Running) {
        return;
    }
    // Completion is judged by the time already shown, before the clock moves on, so the end pose
    // is drawn once before a character can be hidden. With 0.3 s and steps of 0.2 s, the second
    // update draws 0.4 s and the third completes.
    mState = StateType::Completed;
    for (CharObject& one : mChars) {
        if (one.AnimState == StateType::Running && mTime < one.Delay + mConfig->SingleCharAnimTime) {
            mState = StateType::Running;
        } else {
            one.AnimState = StateType::Completed;
        }
    }
    mTime += pDeltaTime;
    Apply();
    Tell();
}

/// Whoever hears it may play something else.
void AnimSchedule::Tell() {
    const int play = mPlays;
    for (size_t i = 0; i < mChars.size(); ++i) {
        if (mChars[i].AnimState == StateType::Completed && !std::exchange(mChars[i].IsTold, true)) {
            SingleCharAnimCompletedEvent(mChars[i]);
            // Init has replaced the characters by now, and the end of the old play must not be
            // reported to listeners of the new one.
            if (play != mPlays) {
                return;
            }
        }
    }
    if (mState == StateType::Completed) {
        // The signal is emptied before the call, so a listener can add itself for the next play
        // without being called or lost in this one.
        std::exchange(TotalAnimCompletedEvent, {})();
    }
}

bool AnimSchedule::IsHidden(const CharObject& pCharacter) const {
    // A running character whose delay is not over counts as not begun.
    if (mState == StateType::Wait || (pCharacter.AnimState == StateType::Running && mTime < pCharacter.Delay)) {
        return mConfig->IsHideCharBeforeAnimBegin;
    }
    return (pCharacter.AnimState == StateType::Completed && mConfig->IsHideCharAfterAnimEnd) ||
           (mState == StateType::Completed && mConfig->IsHideCharAfterAllAnimEnd);
}

// Because it starts from Rest and not from the current vertices, repeated calls do not add up, and
// a Bind after the end restores the final pose.
void AnimSchedule::Apply() {
    const AnimConfig& config = *mConfig;
    float whole = 1;
    if (config.EnableWholeScaleAnim && mState != StateType::Wait) {
        const float starts = config.GetEffectiveIntervalTime(mLetters) * static_cast<float>(std::max(mLetters - 1, 0));
        const float all = config.AnimType == AnimConfig::TextAnimType::FixedInterval || mLetters < 2
                              ? config.SingleCharAnimTime + starts
                              : std::max(config.SingleCharAnimTime, config.TotalTime);
        whole = config.WholeScaleAnimCurve.Evaluate(std::min(Progress(mTime, all), 1.0f), 1);
    }
    for (const CharObject& one : mChars) {
        if (one.Rest.empty()) {
            continue;
        }
        auto* vertex = &mLayout->Meshes[static_cast<size_t>(one.Mesh)].Vertices[static_cast<size_t>(one.FirstVertex)];
        const bool hidden = IsHidden(one);
        // Before its delay is over a character stands at 0, its beginning; after its end it stays
        // at 1.
        const float time = glm::clamp(Progress(mTime - one.Delay, config.SingleCharAnimTime), 0.0f, 1.0f);
        const auto now = [&](const AnimConfig::Change& pChange, const glm::vec3& pFrom, const glm::vec3& pTo) {
            return pFrom + (pTo - pFrom) * pChange.Way.Evaluate(time);
        };
        const bool moves = mState != StateType::Wait;
        const glm::vec3 place = moves && config.Move.Enable ? now(config.Move, one.BeginPos, one.EndPos) : one.Center;
        const glm::quat turn = moves && config.Rotate.Enable
                                   ? Engine::FromAngles(now(config.Rotate, one.BeginRotate, one.EndRotate))
                                   : glm::quat(1, 0, 0, 0);
        const glm::vec3 scale =
            moves && config.Scale.Enable ? now(config.Scale, one.BeginScale, config.Scale.End) : glm::vec3(1);
        for (const Engine::Vertex& rest : one.Rest) {
            // Scale and turn act around the character's own centre, then the scale of the whole
            // acts around that of the text.
            const glm::vec3 position = place + turn * ((rest.Position - one.Center) * scale);
            vertex->Position = mWholeCenter + (position - mWholeCenter) * whole;
            vertex->Color = rest.Color;
            vertex->Color.A = hidden ? 0 : rest.Color.A;
            ++vertex;
        }
    }
}

}  // namespace TextAnimationLib
