#pragma once

#include "framework/Delegate.h"
#include "framework/fsm/Blackboard.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <vector>

namespace ZelFramework::Fsm {

template <class TState, class TKey>
class StateController;

/// One state of a machine. The concrete state adds its actions in its constructor, the owner of all states the ways
/// between them:
///
///     hall.AddTransition({[](auto& pMachine) { return pMachine.Blackboard.GetValue(Key::Start, false); }, level});
template <class TState, class TKey>
class StateBase {
public:
    using Controller = StateController<TState, TKey>;
    using Action = Delegate<void(Controller&)>;

    struct Transition {
        Delegate<bool(Controller&)> Decision;
        StateBase& TargetState;
        bool operator==(const Transition& pOther) const {
            return Decision == pOther.Decision && &TargetState == &pOther.TargetState;
        }
    };

    virtual ~StateBase() = default;
    virtual TState GetStateType() const = 0;
    virtual void DoOnBefore(Controller&) {}
    virtual void DoOnExit(Controller&) {}

    /// Actions run in every update, in this order.
    void AddAction(Action pAction) { mActions.push_back(std::move(pAction)); }

    /// The first whose decision is true counts. A copy of one that is here already is left out.
    StateBase& AddTransition(const Transition& pTransition) {
        if (std::find(mTransitions.begin(), mTransitions.end(), pTransition) == mTransitions.end()) {
            mTransitions.push_back(pTransition);
        } else {
            HLog::Error("{0}状态中已包含转换条件：{1}", GetStateType(), pTransition.TargetState.GetStateType());
        }
        return *this;
    }

    void UpdateState(Controller& pMachine) {
        for (size_t i = 0; i < mActions.size(); ++i) {
            mActions[i](pMachine);
        }
        for (size_t i = 0; i < mTransitions.size(); ++i) {
            if (mTransitions[i].Decision(pMachine)) {
                return pMachine.TransitionToState(mTransitions[i].TargetState);
            }
        }
    }

private:
    std::vector<Action> mActions;
    std::vector<Transition> mTransitions;
};

/// The machine: at most one transition an update, decided by what its owner writes on the blackboard. The states belong
/// to the owner, too. The first one is not entered, only there.
template <class TState, class TKey>
class StateController {
public:
    using State = StateBase<TState, TKey>;

    explicit StateController(State& pOriginalState) : mCurrentState(&pOriginalState) {}

    void Setup(bool pIsActivate) { mIsActivate = pIsActivate; }
    void OnUpdate() {
        if (mIsActivate) {
            mCurrentState->UpdateState(*this);
        }
    }
    /// A state may follow itself: it is left and entered again.
    void TransitionToState(State& pTargetState) {
        mCurrentState->DoOnExit(*this);
        mCurrentState = &pTargetState;
        pTargetState.DoOnBefore(*this);
    }
    TState CurrentState() const { return mCurrentState->GetStateType(); }

    Utility::Blackboard<TKey> Blackboard;

private:
    State* mCurrentState;
    bool mIsActivate = true;
};

}  // namespace ZelFramework::Fsm
