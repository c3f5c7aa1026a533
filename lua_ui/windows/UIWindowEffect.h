#pragma once

#include "engine/animation/Animator.h"
#include "engine/core/Clock.h"
#include "engine/ui/Canvas.h"
#include "ui/anim/QsAnimItemController.h"

namespace ZelFramework::Core {

/// Opens and closes a window with an animation and tells when that has ended. It stands on the window's own object,
/// beside an Animator whose states it plays, or a QsAnimItemController with animations of these names.
class UIWindowEffect : public Engine::Component, public Engine::UiModifier {
public:
    enum class UseAnimFrameWork { EngineAnimator, QsAnimController } useAnimFramework = {};
    std::string OpenStateName = "Open";
    std::string CloseStateName = "Close";
    std::string qsShowAnimName = "Open";
    std::string qsHideAnimName = "Close";

    /// What the window's script hears; the signal is for the window's view.
    std::function<void()> openFinish, closeFinish;
    Engine::Signal<> OnOpenFinished;

    /// Windows that open in this frame take touches at once: the player has asked for them.
    static void TakeTouchesAtOnce() { sAskedFor = Engine::Clock::Frame(); }

    void PlayEffectOpen() {
        mIsAskedFor = sAskedFor == Engine::Clock::Frame();
        Play(OpenStateName, qsShowAnimName, &UIWindowEffect::OnOpenFinish);
    }
    void PlayEffectClose() { Play(CloseStateName, qsHideAnimName, &UIWindowEffect::OnCloseFinish); }
    /// What plays them: the window's own, unless a script has given another.
    Engine::Animator* Animator() const { return Given(mAnimator); }
    void SetAnimator(Engine::Animator* pAnimator) { mAnimator = pAnimator; }
    Tolvar::QsAnimItemController* Controller() const { return Given(mController); }
    void SetController(Tolvar::QsAnimItemController* pController) { mController = pController; }
    /// Only the Animator has such a switch.
    void SetAnimatorEnable(bool pEnable);

    /// What is touched while a window opens by itself was meant for what lay there before.
    void Modify(Engine::UiState& pState) const override { pState.Interactable &= mIsAskedFor || !IsOpening(); }

    /// Seconds until a programmed closing is over; 0 when none plays.
    float ClosingTime() const;

    void OnOpenFinish();
    void OnCloseFinish();

    bool IsProgrammed() const { return useAnimFramework == UseAnimFrameWork::QsAnimController; }

    void OnUpdate() override;
    void Describe(Engine::Fields& pFields) override;

private:
    template <class Player>
    Player* Given(const Engine::Handle<Player>& pPlayer) const {
        return pPlayer ? pPlayer.Get() : Owner().Get<Player>();
    }
    bool IsOpening() const;
    void Play(const std::string& pState, const std::string& pAnim, void (UIWindowEffect::*pFinish)());
    Engine::Handle<Engine::Animator> mAnimator;
    Engine::Handle<Tolvar::QsAnimItemController> mController;
    std::string mToldEndOf;  // a state
    bool mIsAskedFor = false;
    static inline int64_t sAskedFor = -1;  // the last frame in which the player asked for windows
};

}  // namespace ZelFramework::Core
