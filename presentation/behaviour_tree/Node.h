#pragma once

#include "presentation/behaviour_tree/WorldState.h"

#include <memory>

namespace BT {

enum class NodeState { Running, Failure, Success };

class Node;
using NodePtr = std::shared_ptr<Node>;
using Nodes = std::vector<NodePtr>;

/// One step of a behaviour tree, or what decides over the steps below it. It is ticked once a frame for as long as it
/// answers Running; ticked again after its end, it begins anew. A node may stand at several places of a tree and is one
/// node then.
class Node {
public:
    virtual ~Node() = default;

    NodeState Tick(IContext& pContext, IAgent& pAgent);
    /// Ends everything that runs from here on downwards.
    void Abort(IContext& pContext, IAgent& pAgent);

    /// Asked once a frame before the first tick, until it says yes.
    bool Prepare(IContext& pContext, IAgent& pAgent) {
        return mIsPrepared = mIsPrepared || OnPrepare(pContext, pAgent);
    }
    /// Undoes the preparation, once.
    void Dispose();

    NodeState State() const { return mState; }
    bool IsStarted() const { return mIsStarted; }

    /// A leaf takes none.
    virtual void AddChild(Nodes pChildren);
    virtual Nodes Children() const { return {}; }
    /// A copy that goes on where this one is, with copies of all below.
    virtual NodePtr Clone() const = 0;
    virtual void Reset() {}

protected:
    virtual bool OnPrepare(IContext&, IAgent&) { return true; }
    virtual void OnDispose() {}
    virtual void OnInitialize(IContext&, IAgent&) {}
    virtual NodeState OnUpdate(IContext& pContext, IAgent& pAgent) = 0;
    /// Called at its end, also when it is aborted.
    virtual void OnTerminate(IContext&, IAgent&) {}
    virtual void CloneChildren() {}

private:
    NodeState mState = NodeState::Running;
    bool mIsStarted = false;
    bool mIsPrepared = false;
};

/// Leaves do the work.
class ActionNode : public Node {};

class CompositeNode : public Node {
public:
    void AddChild(Nodes pChildren) override;
    Nodes Children() const override { return mChildren; }

protected:
    void CloneChildren() override;
    void AbortChildren(IContext& pContext, IAgent& pAgent);
    Nodes mChildren;
};

class DecoratorNode : public Node {
public:
    void AddChild(Nodes pChildren) override { mChild = pChildren.at(0); }
    Nodes Children() const override { return mChild ? Nodes{mChild} : Nodes{}; }

protected:
    void CloneChildren() override { mChild = mChild ? mChild->Clone() : nullptr; }
    NodePtr mChild;
};

/// Base for all that can be copied: class Sequence : public Cloneable<Sequence, CompositeNode>.
template <class Self, class Base>
class Cloneable : public Base {
public:
    using Base::Base;
    NodePtr Clone() const override {
        auto copy = std::make_shared<Self>(static_cast<const Self&>(*this));
        copy->CloneChildren();
        return copy;
    }
};

/// The top of a tree.
class RootNode final : public Cloneable<RootNode, DecoratorNode> {
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override { return mChild->Tick(pContext, pAgent); }
};

}  // namespace BT
