#pragma once

#include "game/GameStateController.h"

namespace Tolvar {

// The states of the game, each made in the source that is called after it.
std::unique_ptr<GameStateBase> MakeReGengXinState();
std::unique_ptr<GameStateBase> MakeGameInitState();
std::unique_ptr<GameStateBase> MakeHallState();
std::unique_ptr<GameStateBase> MakeLevelGoingState();

GameStateController::States MakeGameStates();

}  // namespace Tolvar
