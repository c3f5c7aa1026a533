#pragma once

#include "board/rules/MatchUtil.h"
#include "framework/HRandom.h"

namespace Tolvar::Eliminate {

/// Finds where one piece of any colour would complete a match, for the charge bar. Unlike a move, that piece may have
/// any colour now; it is where the group meets.
struct ChargeMatchUtil {
    /// Up to so many groups, none sharing a place, which are taken out of the colours. Each is one of the best there are,
    /// by one draw.
    static std::vector<MatchResult> GetMatchResults(int pCount, ColorGrid& pColors,
                                                    ZelFramework::Utility::HRandom& pRand);
};

}  // namespace Tolvar::Eliminate
