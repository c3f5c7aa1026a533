/*
 * Carries a node through its life: initialize on the first tick, update on each, terminate at the
 * end or on abort. The started flag pairs each initialize with one terminate, and the prepared
 * flag does the same for disposal. Composites pass aborting and cloning on to their children.
 */
#include "presentation/behaviour_tree/Node.h"

#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"

#include <algorithm>

namespace BT {

void ReadValue(const Engine::DataNode& pNode, StateValues& pValue) {
    pValue.clear();
    for (const auto& [name, value] : pNode.Members()) {
        const auto key = Engine::ParseEnum<EState>(name);
        key ? pValue[*key] = value.As<bool>() : (value.Fail("is no state"), false);
    }
}

bool WorldState::CheckValues(const StateValues& pValues) const {
    // A missing switch fails whichever value is asked for; an empty set of conditions passes.
    return std::ranges::all_of(pValues, [this](const auto& pItem) { return CheckValue(pItem.first, pItem.second); });
}

NodeState Node::Tick(IContext& pContext, IAgent& pAgent) {
    if (!mIsStarted) {
        OnInitialize(pContext, pAgent);
        mIsStarted = true;
    }
    mState = OnUpdate(pContext, pAgent);
    if (mState != NodeState::Running) {
        OnTerminate(pContext, pAgent);
        mIsStarted = false;
    }
    return mState;
}

void Node::Abort(IContext& pContext, IAgent& pAgent) {
    if (mIsStarted) {
        // Cleared before OnTerminate, which may abort the children itself; the loop below then
        // finds them ended and terminates none twice.
        mIsStarted = false;
        mState = NodeState::Running;
        OnTerminate(pContext, pAgent);
    }
    for (const NodePtr& child : Children()) {
        child->Abort(pContext, pAgent);
    }
}

void Node::Dispose() {
    if (mIsPrepared) {
        mIsPrepared = false;
        OnDispose();
    }
}

void Node::AddChild(Nodes) {
    Engine::Log::Error("行为节点为叶子节点, 不能添加子节点!");
}

void CompositeNode::AddChild(Nodes pChildren) {
    mChildren.insert(mChildren.end(), pChildren.begin(), pChildren.end());
}

void CompositeNode::CloneChildren() {
    for (NodePtr& child : mChildren) {
        // The copied list still points to the original's children until each is replaced here.
        child = child->Clone();
    }
}

void CompositeNode::AbortChildren(IContext& pContext, IAgent& pAgent) {
    for (const NodePtr& child : mChildren) {
        child->Abort(pContext, pAgent);
    }
}

}  // namespace BT
