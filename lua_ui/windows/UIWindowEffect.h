#pragma once

#include "engine/animation/Animator.h"

namespace ZelFramework::Core {

/// Opens and closes a window with an animation and tells when that has ended. It stands on the window's own object,
/// beside an Animator whose states "Open" and "Close" it plays.
class UIWindowEffect : public Engine::Component {
public:
    std::string OpenStateName = "Open";
    std::string CloseStateName = "Close";

    /// For the window's script; the signal is for the window's view.
    std::function<void()> openFinish, closeFinish;
    Engine::Signal<> OnOpenFinished;

    void PlayEffectOpen() { Play(OpenStateName); }
    void PlayEffectClose() { Play(CloseStateName); }
    void SetAnimatorEnable(bool pEnable);

    void OnUpdate() override;
    void Describe(Engine::Fields& pFields) override;

private:
    void Play(const std::string& pState);
    std::string mToldEndOf;  // a state
};

}  // namespace ZelFramework::Core
