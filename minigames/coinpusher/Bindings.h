#pragma once

namespace Tolvar::CoinPusher {

/// See RegisterMiniGames.
void Register();

}  // namespace Tolvar::CoinPusher
