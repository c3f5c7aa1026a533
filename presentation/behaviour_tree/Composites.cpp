/*
 * Decides for nodes with several children which of them are ticked and what their answers add up
 * to. The selectors and the sequence keep an index to go on from, while the others go through
 * their children in each tick. What is still running when a side-by-side node ends is aborted by
 * its OnTerminate.
 */
#include "presentation/behaviour_tree/Composites.h"

#include <algorithm>

namespace BT {

NodeState Selector::OnUpdate(IContext& pContext, IAgent& pAgent) {
    // Goes on at the child that answered last: if child 0 failed and child 1 runs, the next tick
    // begins with 1.
    for (size_t i = mCurrent; i < mChildren.size(); ++i) {
        mCurrent = i;
        const NodeState state = mChildren[i]->Tick(pContext, pAgent);
        if (state != NodeState::Failure) {
            return state;
        }
    }
    return NodeState::Failure;
}

NodeState ActiveSelector::OnUpdate(IContext& pContext, IAgent& pAgent) {
    const size_t last = mCurrent;
    mCurrent = 0;
    const NodeState state = Selector::OnUpdate(pContext, pAgent);
    // If child 2 was running and child 0 now answers Running, 2 is aborted. If the former child
    // has just failed and a later one took over, its state is Failure and there is nothing to
    // abort.
    if (mCurrent != last && mChildren[last]->State() == NodeState::Running) {
        mChildren[last]->Abort(pContext, pAgent);
    }
    return state;
}

NodeState Sequence::OnUpdate(IContext& pContext, IAgent& pAgent) {
    const NodeState state = mChildren[mCurrent]->Tick(pContext, pAgent);
    if (state != NodeState::Success) {
        return state;
    }
    // Running between two children ends the tick, so three children that succeed at once need
    // three ticks.
    return ++mCurrent == mChildren.size() ? NodeState::Success : NodeState::Running;
}

NodeState Monitor::OnUpdate(IContext& pContext, IAgent& pAgent) {
    bool runs = false;
    for (const NodePtr& child : mChildren) {
        const NodeState state = child->Tick(pContext, pAgent);
        if (state == NodeState::Failure) {
            return state;
        }
        runs |= state == NodeState::Running;
    }
    return runs ? NodeState::Running : NodeState::Success;
}

NodeState Parallel::OnUpdate(IContext& pContext, IAgent& pAgent) {
    size_t successes = 0, failures = 0;
    for (const NodePtr& child : mChildren) {
        const NodeState state = child->Tick(pContext, pAgent);
        failures += state == NodeState::Failure;
        successes += state == NodeState::Success;
        const Policy policy = state == NodeState::Failure ? mFailurePolicy : mSuccessPolicy;
        if (state != NodeState::Running && policy == Policy::RequireOne) {
            return state;
        }
    }
    // The counts hold for this tick alone. If two of three succeed now and the third in the next
    // tick, the first two have begun again and must succeed anew in that tick.
    if (mFailurePolicy == Policy::RequireAll && failures == mChildren.size()) {
        return NodeState::Failure;
    }
    const bool succeeded = mSuccessPolicy == Policy::RequireAll && successes == mChildren.size();
    return succeeded ? NodeState::Success : NodeState::Running;
}

NodeState ParallelWaitUntilAll::OnUpdate(IContext& pContext, IAgent& pAgent) {
    for (size_t i = 0; i < mChildren.size(); ++i) {
        if (!mChildrenStates[i]) {
            // Once true, the child is not ticked again; after an unwanted end it stays false and
            // the next tick restarts the child.
            mChildrenStates[i] = Meets(mPolicy, mChildren[i]->Tick(pContext, pAgent));
        }
    }
    return std::ranges::count(mChildrenStates, false) == 0 ? mCompleteState : NodeState::Running;
}

}  // namespace BT
