#pragma once

#include <string>
#include <vector>

namespace ZelFramework::Core {
class SchemeMgr;
}

namespace Tolvar::Eliminate {

class RewardMultiplierConfig;

/// One thing that a won level brings.
struct LevelReward {
    int ItemId = 0;
    int Count = 0;
    std::string Icon;
    int AddUpAudioId = 0;
    /// What makes it more, in the order of the rules: each multiplies or adds.
    struct Multiplier {
        int Type;  ///< 0 multiplies, 1 adds
        int Value;
    };
    std::vector<Multiplier> Multipliers;

    /// The count with all multipliers. Those are added up first, and count from 2 on.
    int FinalCount() const;
    /// "x2" or "+10"; "" for a type that does not exist.
    static std::string TextOf(const Multiplier& pMultiplier);
};

struct LevelRewards {
    static constexpr int CoinItemId = 5;

    int LevelType = 1;  ///< how hard the level is
    bool IsTopLevel = false;
    std::vector<LevelReward> Items;  ///< coins first

    /// Row pRewardId of the table, 0 for none, after the coins. What is wrong with the row is left out and logged.
    static LevelRewards Of(const ZelFramework::Core::SchemeMgr& pTables, const RewardMultiplierConfig& pMultipliers,
                           int pRewardId, int pLevelType, int pCoins);
};

}  // namespace Tolvar::Eliminate
