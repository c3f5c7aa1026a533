#pragma once

#include "presentation/behaviour_tree/Node.h"

#include <utility>

namespace Tolvar::LevelSuccess {

class LSAgent;

// What other forms of the show have in place of the bonus on the board.

/// The pieces fly away, and what falls in does not match any more.
BT::NodePtr ClearBoard(LSAgent& pAgent);
/// Each remaining move becomes a coin that makes a stack larger, and the stack flies to the girl.
BT::NodePtr MovesToCoinStack(LSAgent& pAgent);
/// What moves and goals are worth is counted down where they stand, while coins fly from there to the girl.
BT::NodePtr CountersToCoins(LSAgent& pAgent);
/// The girl's coins fly to those that the player has, after that, when the player goes on.
BT::NodePtr CoinsToPlayer(LSAgent& pAgent);

/// How many coins are seen of two amounts, when there may be no more than pMost.
std::pair<int, int> ShareCoinViews(int pMoveCoin, int pGoalCoin, int pMost);

}  // namespace Tolvar::LevelSuccess
