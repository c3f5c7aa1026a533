#pragma once

namespace PinBall {

/// See RegisterMiniGames.
void Register();

}  // namespace PinBall
