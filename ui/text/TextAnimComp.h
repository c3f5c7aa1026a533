#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Graphics.h"
#include "ui/text/AnimSchedule.h"

namespace TextAnimationLib {

enum class AutoPlayTiming { None, Awake, Start, OnEnable };

/// Animates the characters of the label beside it.
///
///     text.Config = config;
///     text.TotalAnimCompletedEvent.Add([] { … });  // for this one play
///     text.PlayAnim();
class TextAnimComp : public Engine::Component, public Engine::Poolable {
public:
    AutoPlayTiming autoPlayTiming = AutoPlayTiming::None;
    std::shared_ptr<const AnimConfig> Config;
    /// Else an animation begins anew whenever the text changes its size in the world, as in a window that opens.
    bool disableScaleCheck = false;

    Engine::Signal<const CharObject&> SingleCharAnimCompletedEvent;
    Engine::Signal<> TotalAnimCompletedEvent;

    /// Plays from the beginning. Who waited for the end of the last play hears of this one's.
    void PlayAnim();

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override;
    void OnEnable() override { AutoPlay(AutoPlayTiming::OnEnable); }
    void OnStart() override { AutoPlay(AutoPlayTiming::Start); }
    void OnUpdate() override;
    void OnDestroy() override;
    /// What plays once in its life plays for every user.
    void CaptureState() override;

private:
    void AutoPlay(AutoPlayTiming pNow);
    void OnLaidOut();

    std::shared_ptr<const AnimConfig> mPlayed;
    AnimSchedule mSchedule;
    std::string mText;  // that was set last
    Engine::Handle<Engine::Label> mLabel;
    int mListener = 0;
    glm::vec3 mLastLossyScale = glm::vec3(0);
};

}  // namespace TextAnimationLib
