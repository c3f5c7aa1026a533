/*
 * Turns the text of the multiplier table into nested maps once, in the constructor, and afterwards
 * only answers lookups by rule and item. Entries are separated by '|' and their three numbers by
 * ';'.
 */
#include "presentation/rewards/RewardMultiplierConfig.h"

#include "config/SchemeMgr.h"
#include "config/tables/Items.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"
#include "framework/logging/HLog.h"

using ZelFramework::HLog;
using ZelFramework::HEnum::SchemeType;
namespace Scheme = ZelFramework::Scheme;

namespace Tolvar::Eliminate {

RewardMultiplierConfig::RewardMultiplierConfig(const ZelFramework::Core::SchemeMgr& pTables) {
    const auto& table = pTables.Require<Scheme::RewardMultiplierScheme>(SchemeType::RewardMultiplier);
    for (const auto& row : table.RewardMultiplierList) {
        const std::string_view text = row.Multipliers;
        // The rule is entered even when its text is empty or "0". If an id occurs twice, the first
        // row counts and later ones are skipped.
        const auto [rule, isFirst] = mConfigs.try_emplace(row.Id);
        if (!isFirst || text.empty() || text == "0") {
            continue;
        }
        // "12;0;2|15;1;5" gives item 12 the type 0 with value 2, and item 15 the type 1 with value
        // 5.
        for (const std::string& entry : Engine::Split(text, '|')) {
            const std::vector<std::string> parts = Engine::Split(entry, ';');
            const auto number = [&](size_t pPart) {
                // The count is checked before indexing, so an entry with too few or too many parts
                // yields no number and ends in the log.
                return parts.size() == 3 ? Engine::ReadNumber<int>(parts[pPart]) : std::nullopt;
            };
            if (entry.empty()) {
                continue;
            }
            if (const auto item = number(0), type = number(1), value = number(2); item && type && value) {
                // If an item is repeated within a rule, its first entry stays.
                rule->second.try_emplace(*item, MultiplierData{*type, *value});
            } else {
                HLog::Error("解析RewardMultiplier配置表错误，检查配置文件是否填写正确！id：{0}", row.Id);
            }
        }
    }
}

// The pointer leads into the map and holds as long as this object, since nothing changes the maps
// after construction.
const RewardMultiplierConfig::MultiplierData* RewardMultiplierConfig::TryGet(int pMultiplierId, int pItemId) const {
    const auto rule = mConfigs.find(pMultiplierId);
    if (rule == mConfigs.end()) {
        return nullptr;
    }
    const auto item = rule->second.find(pItemId);
    return item == rule->second.end() ? nullptr : &item->second;
}

}  // namespace Tolvar::Eliminate
