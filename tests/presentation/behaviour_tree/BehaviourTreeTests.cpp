/*
 * Ticks small behaviour trees and compares their answers, written as one letter per tick, with the
 * expected text. The leaves are Script nodes that read their answers from a string and count how
 * often they begin and end. Make builds a parent around them and Run ticks it, with one Owner
 * serving as both context and agent. The tests cover the answers of composites and decorators,
 * aborting, waiting for states, and a whole tree with its clones.
 */
#include "presentation/behaviour_tree/Actions.h"
#include "presentation/behaviour_tree/BehaviorTree.h"
#include "presentation/behaviour_tree/Decorators.h"

#include <gtest/gtest.h>

using namespace BT;

namespace {

struct Owner : IAgent, IContext {
    WorldState Self, World;
    int GetID() const override { return 1; }
    WorldState& GetSelfState() override { return Self; }
    WorldState& GetWorldState() override { return World; }
};

/// Answers what the test has written down, "r", "f" or "s", the last one for ever; counts its beginnings and ends.
class Script final : public Cloneable<Script, ActionNode> {
public:
    explicit Script(std::string pAnswers) : mAnswers(std::move(pAnswers)) {}
    int Begun = 0, Ended = 0;

private:
    void OnInitialize(IContext&, IAgent&) override { ++Begun; }
    void OnTerminate(IContext&, IAgent&) override { ++Ended; }
    NodeState OnUpdate(IContext&, IAgent&) override {
        // The position moves on with each update but the index stops at the last letter: "fs"
        // answers f, s, s and so on. The text needs at least one letter.
        const char answer = mAnswers[std::min(mNext++, mAnswers.size() - 1)];
        // A letter other than r and f counts as success.
        return answer == 'r' ? NodeState::Running : answer == 'f' ? NodeState::Failure : NodeState::Success;
    }
    std::string mAnswers;
    // Not set back when the node begins again, so a restarted node reads on where it stopped. That
    // is how the second child "fs" of a Sequence fails in the first round and succeeds in the
    // next, giving "rfrs".
    size_t mNext = 0;
};

// Returns the concrete type, so that a test can keep the pointer and read Begun and Ended after
// the node has gone into a tree.
std::shared_ptr<Script> Does(const std::string& pAnswers) {
    return std::make_shared<Script>(pAnswers);
}

template <class T, class... Args>
NodePtr Make(Nodes pChildren, Args... pArgs) {
    // The extra arguments, such as policies or a repeat count, go to the node's constructor; the
    // children are added afterwards.
    auto node = std::make_shared<T>(pArgs...);
    node->AddChild(std::move(pChildren));
    return node;
}

struct BehaviourTree : testing::Test {
    Owner mOwner;
    std::string Run(const NodePtr& pNode, int pTicks) {
        std::string answers;
        for (int i = 0; i < pTicks; ++i) {
            // The state is used as an index, which takes Running as 0, Failure as 1 and Success as
            // 2. If the enum changes its order, these letters have to follow.
            answers += "rfs"[static_cast<int>(pNode->Tick(mOwner, mOwner))];
        }
        return answers;
    }
};

}  // namespace

TEST_F(BehaviourTree, NodesAnswerByTheirChildren) {
    using Policy = Parallel::Policy;
    // The length of the text is also the number of ticks. A Sequence moves to its next child one
    // tick later, so three successes give "rrs", and the following ticks start over. A Selector
    // passes a failed child within the same tick, so two failures give a single "f". For Parallel,
    // the first policy is for success and the second for failure: one "s" is enough, but one "f"
    // is not.
    const struct {
        NodePtr Node;
        std::string Answers;
    } cases[] = {
        {Make<Sequence>({Does("s"), Does("s"), Does("s")}), "rrsrrs"},
        {Make<Sequence>({Does("s"), Does("fs")}), "rfrs"},
        {Make<Selector>({Does("f"), Does("rrs"), Does("s")}), "rrs"},
        {Make<Selector>({Does("f"), Does("f")}), "f"},
        {Make<Monitor>({Does("s"), Does("rsf")}), "rsf"},
        {Make<Parallel>({Does("frf"), Does("rrf")}, Policy::RequireOne, Policy::RequireAll), "rrf"},
        {Make<Parallel>({Does("r"), Does("rrs")}, Policy::RequireOne, Policy::RequireAll), "rrs"},
        {Make<ParallelWaitUntilAll>({Does("ffs"), Does("s")}, CompletePolicy::Success, NodeState::Success), "rrs"},
        {Make<Inverter>({Does("rfs")}), "rsf"},
        {Make<RepeatSuccess>({Does("s")}, 3), "rrs"},
        {Make<RepeatSuccess>({Does("f")}, 3), "f"},
        {Make<RepeatSuccess>({Does("f")}, 0), "s"},
        {Make<RepeatAlways>({Does("sf")}), "rrrr"},
    };
    for (const auto& [node, answers] : cases) {
        // Copied before the first tick, so both read their texts from the beginning. Children
        // shared with the copy would show: the Inverter's "rfs" would be used up, and the copy
        // would start with f instead of r.
        const NodePtr copy = node->Clone();
        EXPECT_EQ(Run(node, static_cast<int>(answers.size())), answers);
        EXPECT_EQ(Run(copy, static_cast<int>(answers.size())), answers);
    }
}

TEST_F(BehaviourTree, AnEarlierChoiceEndsALaterOne) {
    const auto second = Does("r");
    const NodePtr node = Make<ActiveSelector>({Does("fs"), second});
    // In the first tick the first child fails and the second runs; in the second tick the first
    // succeeds, which must end the second although it never finished.
    EXPECT_EQ(Run(node, 2), "rs");
    EXPECT_EQ(second->Ended, 1);
    EXPECT_FALSE(second->IsStarted());
}

TEST_F(BehaviourTree, AbortEndsWhatRuns) {
    const auto first = Does("r"), second = Does("r");
    // The first child runs for ever, so the Sequence never reaches the second one, which must not
    // be ended without having begun.
    const NodePtr node = Make<Parallel>({Make<Sequence>({first, second}), Does("r")});
    Run(node, 2);
    node->Abort(mOwner, mOwner);
    // A repeated abort changes nothing: the count of ends below stays at one.
    node->Abort(mOwner, mOwner);
    EXPECT_EQ(first->Ended, 1);
    EXPECT_EQ(second->Ended, 0);
    // An aborted node can be ticked again and begins anew.
    Run(node, 1);
    EXPECT_EQ(first->Begun, 2);
}

TEST_F(BehaviourTree, BranchesWaitForStates) {
    const CheckStateConfig config = {.SelfConditions = {{EState::LevelSuccessSkip, false}}, .WorldConditions = {}};
    const auto action = Does("s");
    const NodePtr node = Make<ParallelWaitUntilAll>({Make<Sequence>({std::make_shared<CheckState>(config), action})},
                                                    CompletePolicy::Success, NodeState::Success);
    EXPECT_EQ(Run(node, 3), "rrr");  // a missing state is not false
    mOwner.Self.Set(EState::LevelSuccessSkip, false);
    // The check passes in the first tick and the action runs in the second. It has begun once in
    // five ticks, so it did not start while the state was missing.
    EXPECT_EQ(Run(node, 2), "rs");
    EXPECT_EQ(action->Begun, 1);
}

TEST_F(BehaviourTree, AFinishedTreeOnlyTellsItsResultUntilItIsReset) {
    const auto action = Does("rs");
    BehaviorTree tree(Make<ProcessOneTimes>({action}, CompletePolicy::Success, NodeState::Success), mOwner, mOwner);
    tree.PrepareAllNodesAsync().Complete();
    const auto copy = tree.Clone();
    EXPECT_EQ(tree.Update(), NodeState::Running);
    EXPECT_EQ(tree.Update(), NodeState::Success);
    EXPECT_EQ(tree.Update(), NodeState::Success);
    // A clone of a finished tree is finished too, while the copy taken before the first update
    // still has its work ahead.
    EXPECT_EQ(tree.Clone()->Update(), NodeState::Success);
    EXPECT_EQ(copy->Update(), NodeState::Running) << "what it does once is still to be done";
    EXPECT_EQ(action->Begun, 1);
    mOwner.Self.Reset();
    tree.Reset();
    // The action begins a second time but has already read its "r", so it succeeds in the first
    // update after the reset.
    EXPECT_EQ(tree.Update(), NodeState::Success);
    EXPECT_EQ(action->Begun, 2);
}
