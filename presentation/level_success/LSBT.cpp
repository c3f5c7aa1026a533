/*
 * Builds the behaviour tree of the show out of small steps. StepNode turns the callbacks of a Step
 * into a tree node, Skippable swaps a part of the show for its short form, and CreateBT joins
 * them. The stages are not one long sequence: they stand side by side under one parallel node, and
 * disappear, reward and end each open with a check of a state. Their order therefore rests on the
 * states that the settings name and on the agent that holds them.
 */
#include "presentation/level_success/LSBT.h"

#include "engine/core/Call.h"
#include "presentation/behaviour_tree/Actions.h"
#include "presentation/behaviour_tree/Composites.h"
#include "presentation/level_success/LSAgent.h"
#include "presentation/level_success/OtherForms.h"
#include "presentation/level_success/StepToProp.h"
#include "presentation/level_success/TriggerBoardProp.h"

using namespace BT;

namespace Tolvar::LevelSuccess {
namespace {

// Plays a Step as a leaf of the tree. It reports Running or Success but never Failure, so a step
// cannot break off the sequence it stands in.
class StepNode final : public Cloneable<StepNode, ActionNode> {
public:
    explicit StepNode(Step pStep) : mStep(std::move(pStep)) {}

private:
    void OnInitialize(IContext&, IAgent&) override {
        mStartTime = Engine::Clock::Time();
        Engine::Call(mStep.Begin);
        // Made before Run is called, since Run may report its end at once. It starts as true when
        // there is neither Run nor IsOver, which lets the first update succeed.
        mIsDone = std::make_shared<bool>(!mStep.Run && !mStep.IsOver);
        // The callback holds the flag and not the node. A late call from an earlier run sets that
        // run's old flag, and one that comes after the tree has gone does no harm to it.
        Engine::Call(mStep.Run, [done = mIsDone] { *done = true; });
    }
    NodeState OnUpdate(IContext&, IAgent&) override {
        const auto seconds = static_cast<float>(Engine::Clock::Time() - mStartTime);
        // With both Run and IsOver given, whichever is done first ends the step.
        return *mIsDone || (mStep.IsOver && mStep.IsOver(seconds)) ? NodeState::Success : NodeState::Running;
    }
    void OnTerminate(IContext&, IAgent&) override { Engine::Call(mStep.End); }
    void OnDispose() override { Engine::Call(mStep.Dispose); }

    Step mStep;
    double mStartTime = 0;
    std::shared_ptr<bool> mIsDone;  // its own in each run
};

/// Two children: the usual one, and the one that takes over as soon as the player skips.
class Skippable final : public Cloneable<Skippable, CompositeNode> {
    void OnInitialize(IContext&, IAgent&) override { mCurrent = 0; }
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override {
        // The index of the child to play, read anew at every tick: 0 is the usual one, 1 the one
        // for skipping.
        const size_t wanted = pAgent.GetSelfState().Get(EState::LevelSuccessSkip) ? 1 : 0;
        if (wanted != mCurrent) {
            // The child that is left is aborted before the other is ticked, so its clean-up cannot
            // undo what the other sets up. Both happen in the same tick: if the player skips
            // during LogoLoop, the next tick aborts it and already runs LogoSkip.
            mChildren[mCurrent]->Abort(pContext, pAgent);
            mCurrent = wanted;
        }
        return mChildren[mCurrent]->Tick(pContext, pAgent);
    }
    size_t mCurrent = 0;
};

template <class T, class... Args>
NodePtr Make(Nodes pChildren, Args... pArgs) {
    // The arguments go to the constructor and the children are added afterwards in the given
    // order, on which Skippable relies.
    auto node = std::make_shared<T>(pArgs...);
    node->AddChild(std::move(pChildren));
    return node;
}
template <class... Children>
NodePtr Seq(Children... pChildren) {
    return Make<Sequence>({pChildren...});
}
template <class... Children>
NodePtr WaitAll(Children... pChildren) {
    return Make<ParallelWaitUntilAll>({pChildren...}, CompletePolicy::Success, NodeState::Success);
}
// The order is fixed: Skippable takes its first child as the usual one and its second as the short
// one.
NodePtr Skip(NodePtr pUsual, NodePtr pSkipped) {
    return Make<Skippable>({std::move(pUsual), std::move(pSkipped)});
}

NodePtr Check(const CheckStateConfig& pConfig) {
    return std::make_shared<CheckState>(pConfig);
}
NodePtr Change(const ChangeStateConfig& pConfig) {
    return std::make_shared<ChangeState>(pConfig);
}

}  // namespace

NodePtr MakeStep(Step pStep) {
    return std::make_shared<StepNode>(std::move(pStep));
}

// Form is read while the tree is being built, so it has to be set before, and a tree fits only the
// form it was built for. The nodes keep references to the agent and its settings.
std::unique_ptr<BehaviorTree> CreateBT(LSAgent& pAgent) {
    LSAgent& a = pAgent;
    const LevelSuccessConfig& cfg = a.Config;

    // The remaining moves become special pieces, and those become coins; or what the form has in their place.
    const bool hasPieces = a.Form == ShowForm::Pieces;
    const NodePtr toBoard = hasPieces ? MakeStep<StepToProp>(a) : ClearBoard(a);
    const NodePtr toCoins = hasPieces                       ? MakeStep<TriggerBoardProp>(a)
                            : a.Form == ShowForm::CoinStack ? MovesToCoinStack(a)
                                                            : CountersToCoins(a);
    // Where the coins need no last flight, a node that succeeds at once fills the place, so that
    // the sequence in end has the same shape for every form.
    const NodePtr toPlayer =
        a.Form == ShowForm::Counters ? CoinsToPlayer(a) : NodePtr(std::make_shared<SuccessAction>());
    // Logo and mask come first, then the skip button and the loop of the logo. After that the
    // sound, the leaving logo and mask, the girl and the change of the board run together, the
    // last two after waits of their own. The coins start when all of these are through.
    const NodePtr bonus = Seq(
        WaitAll(LogoAppear(a), MaskAppear(a, cfg.MaskAppear)),
        Seq(SetActiveUIObject(cfg.SetActiveBtnSkip), Change(cfg.SetStateActiveBtnSkip)), Skip(LogoLoop(a), LogoSkip(a)),
        WaitAll(PlaySound(a, cfg.PlaySoundBonusTimeBegin), MaskDisappear(a), Skip(LogoDisappear(a), LogoSkip(a)),
                Seq(SkippableWaitTime(a, cfg.WaitGirlAppear),
                    WaitAll(Skip(GirlAppear(a), GirlAppearSkip(a)),
                            Seq(SkippableWaitTime(a, cfg.WaitGirlCoinTxtAppear),
                                Skip(GirlCoinTxtAppear(a), GirlCoinTxtAppearSkip(a))))),
                Seq(SkippableWaitTime(a, cfg.WaitStepToProp), toBoard)),
        toCoins);

    // The whole group is one skippable unit: a skip drops all five parts together and
    // DisappearProcessSkip takes their place. The state change follows in both cases.
    const NodePtr disappear =
        Seq(Check(cfg.CheckStateCoinStackFlyCompleted),
            Skip(WaitAll(GirlDisappear(a), GirlCoinTxtDisappear(a), TopUIDisappear(a),
                         MaskAppear(a, cfg.MaskAppearInRewardView), SkippableWaitTime(a, cfg.DisappearProcessTime)),
                 DisappearProcessSkip(a)),
            Change(cfg.DisappearCompleted));

    // Used twice in reward: early in the HF branch, and again after the reward show for the case
    // without HF.
    const NodePtr hideSkip = Seq(PlayAnimation(cfg.PlayAnimationBtnSkipHide), SetActiveUIObject(cfg.SetHideBtnSkip),
                                 Change(cfg.SetStateHideBtnSkip));
    // The selector falls back to a plain success when the HF branch fails, so the state change
    // behind it is still reached and the sequence goes on.
    const NodePtr reward = Seq(
        Check(cfg.CheckStateDisappearProcessCompleted), OpenRewardView(a),
        WaitAll(PlayTextWellDoneAnim(a), Seq(Make<Selector>({Seq(Check(cfg.CheckStateHFIsActive),
                                                                 Change(cfg.SetStateStopSkip), hideSkip, PlayHFAnim()),
                                                             std::make_shared<SuccessAction>()}),
                                             Change(cfg.SetStateHFRewardCompleted))),
        Skip(RewardShow(a), RewardShowSkip(a)), hideSkip,
        Seq(SetActiveUIObject(cfg.SetActiveBtnContinue), Change(cfg.SetStateActiveBtnContinue)));

    // Waits on the player's click, so it is the last stage to get going. Its final state change
    // stands behind LevelSuccessEnd, so that step is over before the end is announced.
    const NodePtr end =
        Seq(Check(cfg.CheckStateClickContinue),
            Seq(PlayAnimation(cfg.PlayAnimationBtnContinueHide), SetActiveUIObject(cfg.SetHideBtnContinue),
                Change(cfg.SetStateHideBtnContinue)),
            toPlayer,
            Make<Parallel>({TextWellDoneDisappear(a), std::make_shared<WaitTime>(cfg.WaitTimeAfterContinueToEnd)},
                           Parallel::Policy::RequireOne, Parallel::Policy::RequireAll),
            Make<Selector>({Seq(Check(cfg.CheckStateHFIsActive), HFDestroy(a)), std::make_shared<SuccessAction>()}),
            Seq(LevelSuccessEnd(a), Change(cfg.SetStateLevelSuccessProcessCompleted)));

    const NodePtr top =
        WaitAll(bonus, PlayEffect(a, cfg.PlayEffectWellDone),
                Seq(Check(cfg.CheckStateActiveBtnSkip), PlayEffect(a, cfg.PlayEffectSkip)), disappear, reward, end);
    // The agent is passed twice because it serves the nodes both as their context and as their
    // agent.
    return std::make_unique<BehaviorTree>(top, a, a);
}

}  // namespace Tolvar::LevelSuccess
