/*
 * Supplies leaf nodes for behaviour trees: they change or check state, write to the log, or wait.
 * Nodes with settings get them through ConfiguredNode and only read them. The work is done in
 * OnUpdate, where Running means that the node has not finished yet. WaitFrame and WaitTime keep
 * their progress in members of their own, which OnInitialize sets anew.
 */
#pragma once

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "presentation/behaviour_tree/Node.h"

namespace BT {

/// An action with settings, which outlive it.
template <class Config>
class ConfiguredNode : public ActionNode {
public:
    explicit ConfiguredNode(const Config& pConfig) : Cfg(pConfig) {}

protected:
    // A reference and no copy: the settings must stay alive and in place as long as the node does,
    // so a temporary must not be passed to the constructor.
    const Config& Cfg;
};

struct ChangeStateConfig {
    StateValues ChangeSelfStateData, ChangeWorldStateData;
    FIELDS(ChangeSelfStateData, ChangeWorldStateData)
};
struct CheckStateConfig {
    StateValues SelfConditions, WorldConditions;
    FIELDS(SelfConditions, WorldConditions)

    bool Holds(IContext& pContext, IAgent& pAgent) const {
        // Both sides have to hold. When the agent's own state already fails, the world's is not
        // looked at.
        return pAgent.GetSelfState().CheckValues(SelfConditions) &&
               pContext.GetWorldState().CheckValues(WorldConditions);
    }
};
struct LogConfig {
    std::string Msg;
    FIELDS(Msg)
};
struct WaitFrameConfig {
    int Frame = 0;
    FIELDS(Frame)
};
struct WaitTimeConfig {
    float Duration = 0;  ///< seconds
    FIELDS(Duration)
};

class ChangeState final : public Cloneable<ChangeState, ConfiguredNode<ChangeStateConfig>> {
public:
    using Cloneable::Cloneable;

private:
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override {
        // The agent's own state is written before the world's, and the node is done within one
        // update.
        pAgent.GetSelfState().Set(Cfg.ChangeSelfStateData);
        pContext.GetWorldState().Set(Cfg.ChangeWorldStateData);
        return NodeState::Success;
    }
};

/// Succeeds when everything holds; else it fails, or with Running waits.
template <NodeState Otherwise>
class Condition final : public Cloneable<Condition<Otherwise>, ConfiguredNode<CheckStateConfig>> {
public:
    using Cloneable<Condition, ConfiguredNode<CheckStateConfig>>::Cloneable;

private:
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override {
        // Otherwise is fixed at compile time: CheckState fails at once, while WaitUntil stays
        // Running and looks again at its next update. Cfg needs this-> because the base class
        // depends on the template parameter.
        return this->Cfg.Holds(pContext, pAgent) ? NodeState::Success : Otherwise;
    }
};
using CheckState = Condition<NodeState::Failure>;
using WaitUntil = Condition<NodeState::Running>;

class Log final : public Cloneable<Log, ConfiguredNode<LogConfig>> {
public:
    using Cloneable::Cloneable;

private:
    NodeState OnUpdate(IContext&, IAgent&) override {
        Engine::Log::Info("LogNode : " + Cfg.Msg);
        return NodeState::Success;
    }
};

class SuccessAction final : public Cloneable<SuccessAction, ActionNode> {
    NodeState OnUpdate(IContext&, IAgent&) override { return NodeState::Success; }
};

class WaitFrame final : public Cloneable<WaitFrame, ConfiguredNode<WaitFrameConfig>> {
public:
    using Cloneable::Cloneable;

private:
    // Without this reset a node that runs a second time would go on from its old count and finish
    // too early.
    void OnInitialize(IContext&, IAgent&) override { mCurFrame = 0; }
    NodeState OnUpdate(IContext&, IAgent&) override {
        // Compares first and counts afterwards. With Frame = 2 the updates see 0, 1 and 2, so two
        // give Running and the third succeeds. A Frame of 0 or less succeeds at the first update.
        return mCurFrame++ >= Cfg.Frame ? NodeState::Success : NodeState::Running;
    }
    int mCurFrame = 0;
};

class WaitTime final : public Cloneable<WaitTime, ConfiguredNode<WaitTimeConfig>> {
public:
    using Cloneable::Cloneable;

private:
    // Takes the time at the start of each run, so that a repeated wait lasts its full duration
    // again.
    void OnInitialize(IContext&, IAgent&) override { mStartTime = Engine::Clock::Time(); }
    NodeState OnUpdate(IContext&, IAgent&) override {
        // Started at 10.0 with a Duration of 1.5, it stays Running until the clock shows 11.5 or
        // more. It ends at the first update after that moment, so it may last slightly longer, and
        // a Duration of 0 ends at the first update.
        return Engine::Clock::Time() - mStartTime >= Cfg.Duration ? NodeState::Success : NodeState::Running;
    }
    double mStartTime = 0;
};

}  // namespace BT
