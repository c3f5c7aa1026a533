#pragma once

#include "game/GameState.h"

#include <array>

namespace Tolvar {

/// Turns events into the state of the game: whoever wants a level, or back to the hall, publishes that, and the machine
/// goes there in one of the next frames.
class GameStateController {
public:
    /// States are in the order of GameState. The global events must be there.
    using States = std::array<std::unique_ptr<GameStateBase>, 5>;
    explicit GameStateController(States pStates);
    ~GameStateController();

    /// The state changes at most once a frame.
    void Update() { mMachine.OnUpdate(); }
    GameState GetCurState() const { return mMachine.CurrentState(); }

private:
    void OnWish(int pEventId, const ZelFramework::Value& pParam1, const ZelFramework::Value& pParam2);

    const States mStates;
    GameFsm mMachine;
};

}  // namespace Tolvar
