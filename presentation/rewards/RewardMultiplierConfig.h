#pragma once

#include <map>

namespace ZelFramework::Core {
class SchemeMgr;
}

namespace Tolvar::Eliminate {

/// How rewards grow under certain conditions, by the number of the rule and the item.
class RewardMultiplierConfig {
public:
    struct MultiplierData {
        int Type = 0;  ///< 0 multiplies, 1 adds
        int Value = 0;
    };

    explicit RewardMultiplierConfig(const ZelFramework::Core::SchemeMgr& pTables);
    const MultiplierData* TryGet(int pMultiplierId, int pItemId) const;

private:
    std::map<int, std::map<int, MultiplierData>> mConfigs;
};

}  // namespace Tolvar::Eliminate
