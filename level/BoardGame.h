#pragma once

#include <memory>

namespace Tolvar {

namespace Eliminate {
class AudioApi;
class LiveGame;
}  // namespace Eliminate

/// What the board that the player plays asks of the game around it, and tells it.
std::unique_ptr<Eliminate::LiveGame> MakeBoardGame();
/// What is heard of that board: everything, or only the end of what plays already.
Eliminate::AudioApi& GetBoardAudio(bool pIsHeard);

}  // namespace Tolvar
