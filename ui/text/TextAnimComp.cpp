/*
 * Connects a label to an AnimSchedule. A play resets the schedule and has the label laid out anew;
 * OnLaidOut binds the result, and the schedule then runs from OnUpdate. Layouts at other times
 * come the same way, so a running animation continues on the new vertices.
 */
#include "ui/text/TextAnimComp.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"

#include <glm/geometric.hpp>

namespace TextAnimationLib {

void TextAnimComp::OnWake() {
    mLabel = Owner().Get<Engine::Label>();
    mLastLossyScale = Owner().Scale();
    mSchedule.SingleCharAnimCompletedEvent.Add(
        [this](const CharObject& pCharacter) { SingleCharAnimCompletedEvent(pCharacter); });
    if (mLabel) {
        mListener = mLabel->LaidOut.Add([this] { OnLaidOut(); });
        mLabel->Changed();
    }
    AutoPlay(AutoPlayTiming::Awake);
}

void TextAnimComp::OnDestroy() {
    if (mLabel) {
        mLabel->LaidOut.Remove(mListener);
    }
}

void TextAnimComp::CaptureState() {
    if (autoPlayTiming == AutoPlayTiming::Awake) {
        autoPlayTiming = AutoPlayTiming::OnEnable;
    }
}

void TextAnimComp::AutoPlay(AutoPlayTiming pNow) {
    if (autoPlayTiming == pNow) {
        PlayAnim();
    }
}

void TextAnimComp::PlayAnim() {
    if (!mLabel) {
        Engine::Log::Error("PlayTextAnim error! 不存在 GlyphLabel 组件!");
        return;
    }
    if (!Config || mLabel->Text().empty()) {
        Engine::Log::Warning("PlayTextAnim error! 字符数量为 0!");
        return;
    }
    // The schedule holds a bare pointer, so this reference keeps the config alive even if Config
    // is exchanged during the play.
    mPlayed = Config;
    mSchedule.Init(*mPlayed);
    // Init has dropped the characters; the new layout must bring them back through OnLaidOut
    // before Start.
    mLabel->Changed();
    mLabel->Layout();
    // Removes the handler that an interrupted play left behind.
    mSchedule.TotalAnimCompletedEvent.RemoveAll();
    mSchedule.TotalAnimCompletedEvent.Add([this] {
        SingleCharAnimCompletedEvent.RemoveAll();
        std::exchange(TotalAnimCompletedEvent, {})();
    });
    mSchedule.Start();
}

/// A new text that comes character by character is not seen before its play.
void TextAnimComp::OnLaidOut() {
    const bool isNew = std::exchange(mText, mLabel->Text()) != mLabel->Text();
    // A running play is not reset by a new text.
    const bool waits = !mPlayed || (isNew && mSchedule.ScheduleState() != StateType::Running);
    if (waits && Config && Config->IsHideCharBeforeAnimBegin) {
        mPlayed = Config;
        mSchedule.Init(*mPlayed);
    }
    if (mPlayed) {
        mSchedule.Bind(mLabel->Layout());
    }
}

void TextAnimComp::OnUpdate() {
    if (!mLabel) {
        return;
    }
    mSchedule.OnUpdate(Engine::Clock::DeltaTime());
    const glm::vec3 scale = Owner().Scale();
    if (!disableScaleCheck && glm::distance(scale, mLastLossyScale) > 0.0001f) {
        // Noted even when nothing runs, so an earlier change does not restart a later play.
        mLastLossyScale = scale;
        if (mSchedule.ScheduleState() == StateType::Running) {
            PlayAnim();
        }
    }
}

void TextAnimComp::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(autoPlayTiming, Config, disableScaleCheck);
}

}  // namespace TextAnimationLib
