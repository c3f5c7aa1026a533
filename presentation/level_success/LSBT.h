#pragma once

#include "presentation/behaviour_tree/BehaviorTree.h"
#include "presentation/level_success/LevelSuccessConfig.h"

namespace Tolvar::LevelSuccess {

class LSAgent;

/// The tree of the whole show, for one run.
std::unique_ptr<BT::BehaviorTree> CreateBT(LSAgent& pAgent);

/// A step of the show: what happens at its beginning, in every frame, and at its end, also an early one. What is
/// missing does nothing.
struct Step {
    std::function<void()> Begin = {};
    /// Begins something that ends the step by calling pDone, which it may also do after the show.
    std::function<void(std::function<void()> pDone)> Run = {};
    /// Told the time since the beginning. Without it and Run a step lasts for one tick.
    std::function<bool(float pSeconds)> IsOver = {};
    std::function<void()> End = {};
    std::function<void()> Dispose = {};  ///< when the tree goes
};
BT::NodePtr MakeStep(Step pStep);

/// A step with a memory: an object that is made at its beginning, asked in every frame whether it is over, and gone at
/// its end.
template <class Run, class... Args>
BT::NodePtr MakeStep(LSAgent& pAgent, Args... pArgs) {
    const auto run = std::make_shared<std::unique_ptr<Run>>();
    return MakeStep({.Begin = [&pAgent, run, pArgs...] { *run = std::make_unique<Run>(pAgent, pArgs...); },
                     .IsOver = [run](float pSeconds) { return (*run)->IsOver(pSeconds); },
                     .End = [run] { *run = nullptr; }});
}

// ---- The steps, by their names in the settings. Those of skips put at once in place what the others lead to.

BT::NodePtr LogoAppear(LSAgent& pAgent);
BT::NodePtr LogoLoop(LSAgent& pAgent);
BT::NodePtr LogoDisappear(LSAgent& pAgent);
BT::NodePtr LogoSkip(LSAgent& pAgent);
BT::NodePtr MaskAppear(LSAgent& pAgent, const MaskConfig& pConfig);
BT::NodePtr MaskDisappear(LSAgent& pAgent);
BT::NodePtr GirlAppear(LSAgent& pAgent);
BT::NodePtr GirlAppearSkip(LSAgent& pAgent);
BT::NodePtr GirlDisappear(LSAgent& pAgent);
BT::NodePtr GirlCoinTxtAppear(LSAgent& pAgent);
BT::NodePtr GirlCoinTxtAppearSkip(LSAgent& pAgent);
BT::NodePtr GirlCoinTxtDisappear(LSAgent& pAgent);
BT::NodePtr TopUIDisappear(LSAgent& pAgent);
BT::NodePtr DisappearProcessSkip(LSAgent& pAgent);
BT::NodePtr PlayTextWellDoneAnim(LSAgent& pAgent);
BT::NodePtr TextWellDoneDisappear(LSAgent& pAgent);
BT::NodePtr SkippableWaitTime(LSAgent& pAgent, const BT::WaitTimeConfig& pConfig);
BT::NodePtr SetActiveUIObject(const SetActiveUIObjectConfig& pConfig);
BT::NodePtr PlayAnimation(const PlayAnimationConfig& pConfig);
BT::NodePtr PlaySound(LSAgent& pAgent, const PlaySoundConfig& pConfig);
BT::NodePtr PlayEffect(LSAgent& pAgent, const PlayEffectConfig& pConfig);

/// Covers the board, which changes at once when the player skips.
void PlayClickSkipEffect(LSAgent& pAgent);

BT::NodePtr OpenRewardView(LSAgent& pAgent);
BT::NodePtr RewardShow(LSAgent& pAgent);
BT::NodePtr RewardShowSkip(LSAgent& pAgent);
BT::NodePtr PlayHFAnim();
BT::NodePtr HFDestroy(LSAgent& pAgent);
BT::NodePtr LevelSuccessEnd(LSAgent& pAgent);

}  // namespace Tolvar::LevelSuccess
