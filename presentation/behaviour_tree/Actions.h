#pragma once

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "presentation/behaviour_tree/Node.h"

namespace BT {

/// Settings of an action, which data files give by name.
struct ActionConfigBase {
    virtual ~ActionConfigBase() = default;
    virtual void Describe(Engine::Fields&) = 0;
};

#define ACTION_CONFIG(...)                                \
    void Describe(::Engine::Fields& pFields) override {   \
        pFields.List(#__VA_ARGS__, __VA_ARGS__);          \
    }

/// An action with settings. Those are shared, and never change.
template <class Config>
class ConfiguredNode : public ActionNode {
public:
    explicit ConfiguredNode(std::shared_ptr<const Config> pConfig) : mConfig(std::move(pConfig)) {}

protected:
    const Config& Cfg() const { return *mConfig; }

private:
    std::shared_ptr<const Config> mConfig;
};

struct ChangeStateConfig : ActionConfigBase {
    StateValues ChangeSelfStateData, ChangeWorldStateData;
    ACTION_CONFIG(ChangeSelfStateData, ChangeWorldStateData)
};
struct CheckStateConfig : ActionConfigBase {
    StateValues SelfConditions, WorldConditions;
    ACTION_CONFIG(SelfConditions, WorldConditions)

    bool Holds(IContext& pContext, IAgent& pAgent) const {
        return pAgent.GetSelfState().CheckValues(SelfConditions) &&
               pContext.GetWorldState().CheckValues(WorldConditions);
    }
};
struct LogConfig : ActionConfigBase {
    std::string Msg;
    ACTION_CONFIG(Msg)
};
struct WaitFrameConfig : ActionConfigBase {
    int Frame = 0;
    ACTION_CONFIG(Frame)
};
struct WaitTimeConfig : ActionConfigBase {
    float Duration = 0;  ///< seconds
    ACTION_CONFIG(Duration)
};

class ChangeState final : public Cloneable<ChangeState, ConfiguredNode<ChangeStateConfig>> {
public:
    using Cloneable::Cloneable;

private:
    NodeState OnUpdate(IContext& pContext, IAgent& pAgent) override {
        pAgent.GetSelfState().Set(Cfg().ChangeSelfStateData);
        pContext.GetWorldState().Set(Cfg().ChangeWorldStateData);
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
        return this->Cfg().Holds(pContext, pAgent) ? NodeState::Success : Otherwise;
    }
};
using CheckState = Condition<NodeState::Failure>;
using WaitUntil = Condition<NodeState::Running>;

class Log final : public Cloneable<Log, ConfiguredNode<LogConfig>> {
public:
    using Cloneable::Cloneable;

private:
    NodeState OnUpdate(IContext&, IAgent&) override {
        Engine::Log::Info("LogNode : " + Cfg().Msg);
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
    void OnInitialize(IContext&, IAgent&) override { mCurFrame = 0; }
    NodeState OnUpdate(IContext&, IAgent&) override {
        return mCurFrame++ >= Cfg().Frame ? NodeState::Success : NodeState::Running;
    }
    int mCurFrame = 0;
};

class WaitTime final : public Cloneable<WaitTime, ConfiguredNode<WaitTimeConfig>> {
public:
    using Cloneable::Cloneable;

private:
    void OnInitialize(IContext&, IAgent&) override { mStartTime = Engine::Clock::Time(); }
    NodeState OnUpdate(IContext&, IAgent&) override {
        return Engine::Clock::Time() - mStartTime >= Cfg().Duration ? NodeState::Success : NodeState::Running;
    }
    double mStartTime = 0;
};

}  // namespace BT
