#pragma once

#include "engine/core/Clock.h"
#include "presentation/behaviour_tree/Composites.h"

namespace BT {

/// Turns the child's end into another one.
template <NodeState OfFailure, NodeState OfSuccess>
class Turned final : public Cloneable<Turned<OfFailure, OfSuccess>, DecoratorNode> {
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override {
        const NodeState state = this->mChild->Tick(pContext, pAgent);
        return state == NodeState::Running ? state : state == NodeState::Failure ? OfFailure : OfSuccess;
    }
};
using Inverter = Turned<NodeState::Success, NodeState::Failure>;
using Success = Turned<NodeState::Success, NodeState::Success>;
using Failure = Turned<NodeState::Failure, NodeState::Failure>;

/// Runs the child so many times, below 0 for ever. An end that is not to be repeated ends this, too.
template <CompletePolicy Repeated>
class Repeat final : public Cloneable<Repeat<Repeated>, DecoratorNode> {
public:
    explicit Repeat(int pTotalCount = -1) : mTotalCount(pTotalCount) {}

private:
    void OnInitialize(IContext&, IAgent&) override { mCurrentCount = 0; }
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override {
        if (mTotalCount == 0) {
            return NodeState::Success;
        }
        const NodeState state = this->mChild->Tick(pContext, pAgent);
        if (!Meets(Repeated, state)) {
            return state;
        }
        return mTotalCount > 0 && ++mCurrentCount == mTotalCount ? NodeState::Success : NodeState::Running;
    }

    int mTotalCount;
    int mCurrentCount = 0;
};
using RepeatAlways = Repeat<CompletePolicy::SuccessOrFailure>;
using RepeatFailure = Repeat<CompletePolicy::Failure>;
using RepeatSuccess = Repeat<CompletePolicy::Success>;

/// Fails when the child takes longer than so many seconds.
class Timeout final : public Cloneable<Timeout, DecoratorNode> {
public:
    explicit Timeout(float pDuration) : mDuration(pDuration) {}

private:
    void OnInitialize(IContext&, IAgent&) override { mStartTime = Engine::Clock::Time(); }
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override {
        const bool isOver = Engine::Clock::Time() - mStartTime > mDuration;
        return isOver ? NodeState::Failure : mChild->Tick(pContext, pAgent);
    }

    float mDuration;
    double mStartTime = 0;
};

/// Runs the child until it has ended as wanted once; later runs end at once, until the agent's state is reset.
class ProcessOneTimes final : public Cloneable<ProcessOneTimes, DecoratorNode> {
public:
    explicit ProcessOneTimes(CompletePolicy pPolicy = CompletePolicy::SuccessOrFailure,
                             NodeState pCompleteState = NodeState::Running)
        : mPolicy(pPolicy), mCompleteState(pCompleteState) {}

private:
    /// Each node has a number of its own, copies as well.
    struct Number {
        Number() = default;
        Number(const Number&) {}
        static inline int sLast = 0;
        int Value = ++sLast;
    };

    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override {
        WorldState& self = pAgent.GetSelfState();
        if (!self.CheckNodeProcessed(mNumber.Value)) {
            if (!Meets(mPolicy, mChild->Tick(pContext, pAgent))) {
                return NodeState::Running;
            }
            self.SetNodeProcessed(mNumber.Value);
        }
        return mCompleteState;
    }

    CompletePolicy mPolicy;
    NodeState mCompleteState;
    Number mNumber;
};

}  // namespace BT
