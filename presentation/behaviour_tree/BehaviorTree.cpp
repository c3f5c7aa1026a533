/*
 * Runs one tree of nodes for one agent in one context. The constructor lists the nodes once;
 * preparing, resetting and disposing go over that list, while ticks and aborts go down from the
 * root. The destructor aborts before it disposes, so that running nodes terminate while still
 * prepared.
 */
#include "presentation/behaviour_tree/BehaviorTree.h"

#include "engine/async/Wait.h"

namespace BT {
namespace {

void List(const NodePtr& pNode, Nodes& pList) {
    pList.push_back(pNode);
    for (const NodePtr& child : pNode->Children()) {
        List(child, pList);
    }
}

}  // namespace

BehaviorTree::BehaviorTree(NodePtr pTop, IContext& pContext, IAgent& pAgent)
    : mRoot(std::make_shared<RootNode>()), mContext(pContext), mAgent(pAgent) {
    mRoot->AddChild({std::move(pTop)});
    List(mRoot, mNodes);
}

BehaviorTree::~BehaviorTree() {
    mRoot->Abort(mContext, mAgent);
    for (const NodePtr& node : mNodes) {
        node->Dispose();
    }
}

NodeState BehaviorTree::Update() {
    if (mState == NodeState::Running) {
        mState = mRoot->Tick(mContext, mAgent);
    }
    return mState;
}

Engine::Task<> BehaviorTree::PrepareAllNodesAsync() {
    const auto prepare = [this] {
        bool all = true;
        for (const NodePtr& node : mNodes) {
            // Without a short cut: a node that is not ready does not keep the later ones from
            // being asked in the same frame.
            all &= node->Prepare(mContext, mAgent);
        }
        return all;
    };
    while (!prepare()) {
        co_await Engine::NextFrame();
    }
}

void BehaviorTree::Reset() {
    for (const NodePtr& node : mNodes) {
        node->Reset();
    }
    mState = NodeState::Running;
}

std::unique_ptr<BehaviorTree> BehaviorTree::Clone() const {
    // The constructor lists the copied nodes anew; a node at two places becomes two.
    auto copy = std::make_unique<BehaviorTree>(mRoot->Children().front()->Clone(), mContext, mAgent);
    copy->mState = mState;
    return copy;
}

}  // namespace BT
