#pragma once

namespace Tolvar::CleanupMiniGame {

/// See RegisterMiniGames.
void Register();

}  // namespace Tolvar::CleanupMiniGame
