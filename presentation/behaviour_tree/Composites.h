#pragma once

#include "presentation/behaviour_tree/Node.h"

namespace BT {

/// Which ends of a child are the wanted ones.
enum class CompletePolicy { SuccessOrFailure, Success, Failure };

inline bool Meets(CompletePolicy pPolicy, NodeState pState) {
    return pState != NodeState::Running && (pPolicy == CompletePolicy::SuccessOrFailure ||
                                            (pPolicy == CompletePolicy::Success) == (pState == NodeState::Success));
}

/// The first child that does not fail.
class Selector : public Cloneable<Selector, CompositeNode> {
protected:
    void OnInitialize(IContext&, IAgent&) override { mCurrent = 0; }
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override;
    size_t mCurrent = 0;
};

/// A Selector that asks the earlier children again every time; one of them then ends the later one that was running.
class ActiveSelector final : public Cloneable<ActiveSelector, Selector> {
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override;
};

/// One child after another, at most one a tick, until one fails.
class Sequence : public Cloneable<Sequence, CompositeNode> {
public:
    void Reset() override { mCurrent = 0; }

private:
    void OnInitialize(IContext&, IAgent&) override { mCurrent = 0; }
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override;
    size_t mCurrent = 0;
};
/// A sequence whose first children are conditions.
using Filter = Sequence;

/// All children again and again, until one fails or none runs any more.
class Monitor final : public Cloneable<Monitor, CompositeNode> {
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override;
    void OnTerminate(IContext& pContext, IAgent& pAgent) override { AbortChildren(pContext, pAgent); }
};

/// All children side by side. Ends when one, or all in the same tick, have succeeded or failed.
class Parallel final : public Cloneable<Parallel, CompositeNode> {
public:
    enum class Policy { RequireOne, RequireAll };
    explicit Parallel(Policy pSuccess = Policy::RequireOne, Policy pFailure = Policy::RequireOne)
        : mSuccessPolicy(pSuccess), mFailurePolicy(pFailure) {}

private:
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override;
    void OnTerminate(IContext& pContext, IAgent& pAgent) override { AbortChildren(pContext, pAgent); }

    Policy mSuccessPolicy;
    Policy mFailurePolicy;
};

/// All children side by side, each until it has ended as wanted once; one that ends otherwise begins again. So a
/// sequence that begins with a CheckState waits for that.
class ParallelWaitUntilAll final : public Cloneable<ParallelWaitUntilAll, CompositeNode> {
public:
    explicit ParallelWaitUntilAll(CompletePolicy pPolicy = CompletePolicy::SuccessOrFailure,
                                  NodeState pCompleteState = NodeState::Running)
        : mPolicy(pPolicy), mCompleteState(pCompleteState) {}

private:
    void OnInitialize(IContext&, IAgent&) override { mChildrenStates.assign(mChildren.size(), false); }
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override;
    void OnTerminate(IContext& pContext, IAgent& pAgent) override { AbortChildren(pContext, pAgent); }

    CompletePolicy mPolicy;
    NodeState mCompleteState;
    std::vector<bool> mChildrenStates;
};

}  // namespace BT
