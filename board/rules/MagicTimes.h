#pragma once

#include "board/model/GridPosition.h"
#include "board/model/Vocabulary.h"

namespace Tolvar::Eliminate {

class EcsEnv;

/// The times at which sweeping boosters, along a row or down a column, reach the board, which waits for them. They
/// cross the whole screen, one of 1080 × 1920 whatever the player's, so a game goes the same everywhere. The picture
/// follows.
namespace MagicTimes {

/// How long a way takes from a speed on, evenly accelerated, in seconds.
float CalculateMoveTime(float pDistance, float pVelocity, float pAcceleration);

struct Sweep {
    float Begin, End;  ///< x or y in the world, beyond two edges of the screen
    float Velocity, Acceleration;
    float DelayShowTime;  ///< until it begins, in seconds
    float EndDelay;       ///< from then on until the burst at the end of a row
    float Reach;          ///< … and until the first grid is hit
};
/// pBooster is MagicRow or MagicCol.
Sweep SweepOf(EcsEnv& pEnv, SkillName pBooster, GridPosition pFirst);

}  // namespace MagicTimes
}  // namespace Tolvar::Eliminate
