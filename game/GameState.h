#pragma once

#include "framework/fsm/StateMachine.h"
#include "level/GameFacts.h"

namespace Tolvar {

/// What the machine of the game's states is told; all are switches but the last.
enum class GameFsmKey {
    IsReGengXin,        ///< the hot update may begin
    IsReGengXinGoInit,  ///< it is over
    IsGoInit,           ///< start without one
    IsInitDone,         ///< scripts are ready
    IsLevelStart,
    IsBackToHall,
    IsLevelRestart,  ///< the start that is wanted is one of the same level state
    LevelParams      ///< an EliLevelParams: of the last start
};

using GameFsm = ZelFramework::Fsm::StateController<GameState, GameFsmKey>;

/// A state of the game. Entering it is told to everybody at once.
class GameStateBase : public ZelFramework::Fsm::StateBase<GameState, GameFsmKey> {
public:
    void DoOnBefore(Controller& pMachine) final;

protected:
    /// pFulfilled are the wishes that bring the machine here: they are over then.
    explicit GameStateBase(GameState pType, std::vector<GameFsmKey> pFulfilled = {})
        : mType(pType), mFulfilled(std::move(pFulfilled)) {}
    GameState GetStateType() const final { return mType; }
    virtual void OnEnter(Controller&) {}

private:
    const GameState mType;
    const std::vector<GameFsmKey> mFulfilled;
};

}  // namespace Tolvar
