#pragma once

#include "engine/async/Task.h"
#include "presentation/behaviour_tree/Node.h"

namespace BT {

/// A tree with the one who runs it. Prepare it, then update it every frame.
class BehaviorTree {
public:
    BehaviorTree(NodePtr pTop, IContext& pContext, IAgent& pAgent);
    /// Ends what still runs, and undoes the preparation.
    ~BehaviorTree();
    BehaviorTree(const BehaviorTree&) = delete;

    /// Once the tree has ended, only its result.
    NodeState Update();
    /// Asks all nodes once a frame until all are ready.
    Engine::Task<> PrepareAllNodesAsync();
    /// Begins anew, also when it has ended.
    void Reset();
    /// A tree that goes on where this one is.
    std::unique_ptr<BehaviorTree> Clone() const;

private:
    std::shared_ptr<Node> mRoot;
    IContext& mContext;
    IAgent& mAgent;
    NodeState mState = NodeState::Running;
    Nodes mNodes;  // from the top, each before what is below it; one at two places comes twice
};

/// Keeps a tree going, whichever it is.
class BehaviorTreeRunner {
public:
    void Init(BehaviorTree* pTree) { mTree = pTree; }
    void Update() {
        if (mTree) {
            mTree->Update();
        }
    }

private:
    BehaviorTree* mTree = nullptr;
};

}  // namespace BT
