#pragma once

#include "framework/collections/CollectionsExtension.h"

#include <vector>

namespace Tolvar::Eliminate {

/// The source of chance for a board's rules, seeded with the level. How many draws an operation takes is part of its
/// contract: a recorded level keeps only the seed and the player's moves.
class EliminateRand {
public:
    explicit EliminateRand(int pSeed = 0) : Rand(pSeed), Aside(~pSeed) {}

    /// Begins with a seed of this moment, for a board without a level.
    void Init() { *this = EliminateRand(GenerateRandSeed(0)); }

    ZelFramework::Utility::HRandom Rand;
    /// A second source: for what is recorded by its outcome, like places of rewards, or follows the last move.
    ZelFramework::Utility::HRandom Aside;

    /// A colour from 1 to pCount; one draw.
    int GetRandomColor(int pCount) { return Rand.GetInt(1, pCount + 1); }
    /// One draw.
    int GetRandomColor(const std::vector<int>& pColors);
    /// The first colour from a drawn start on that is in neither list; with none, one that is only in pUnwanted (a
    /// second draw), then 0. Without lists, any colour.
    int GetRandomColor_Strips(const std::vector<int>& pColors, const std::vector<int>& pForbidden,
                              const std::vector<int>& pUnwanted);

    /// A colour from pMin to pMax, but none of the others; one draw. 0 when nothing is left.
    int GetRandomColor_Strip(int pMin, int pMax, const std::vector<int>& pOthers);

    /// Mixes a list by the source aside, so that no other draw changes.
    template <class List>
    void Shuffle(List& pList) {
        ZelFramework::Extension::Shuffle(pList, Aside);
    }

    /// A seed for a level, from the time and chance of this moment: for a new play, or for playing it once more.
    static int GenerateRandSeed(int pLevel);
    static int RefreshRandSeed(int pLevel);
};

}  // namespace Tolvar::Eliminate
