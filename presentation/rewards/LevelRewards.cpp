/*
 * Builds the rewards of a won level: the coins go in first, then the entries of one table row. Of
 * cuts the row's text at '|', Parse reads each piece, and the add lambda gives an accepted entry
 * its icon, its sound and at most one multiplier before storing it. FinalCount and TextOf then
 * work from the stored multipliers alone, without the tables.
 */
#include "presentation/rewards/LevelRewards.h"

#include "config/SchemeMgr.h"
#include "config/tables/Items.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"
#include "framework/logging/HLog.h"
#include "presentation/rewards/RewardMultiplierConfig.h"

#include <algorithm>
#include <optional>

using ZelFramework::HLog;
using ZelFramework::HEnum::SchemeType;

namespace Tolvar::Eliminate {
namespace {

/// "item;count;…;…"
std::optional<LevelReward> Parse(std::string_view pText) {
    const std::vector<std::string> fields = Engine::Split(pText, ';');
    // The last two fields are not read but must be present: "7;20;0;0" gives 20 of item 7, while
    // "7;20" is refused.
    if (fields.size() != 4) {
        return std::nullopt;
    }
    const auto item = Engine::ReadNumber<int>(fields[0]), count = Engine::ReadNumber<int>(fields[1]);
    return item && count ? std::optional(LevelReward{.ItemId = *item, .Count = *count}) : std::nullopt;
}

}  // namespace

int LevelReward::FinalCount() const {
    // With Count 10 and the multipliers x2, x3 and +5, factor is 5 and more is 5, which gives 5 +
    // 10 * 5 = 55. The added part is not multiplied.
    int factor = 0, more = 0;
    for (const auto& [type, value] : Multipliers) {
        (type == 0 ? factor : more) += type == 0 || type == 1 ? value : 0;
    }
    return more + Count * (factor >= 2 ? factor : 1);
}

std::string LevelReward::TextOf(const Multiplier& pMultiplier) {
    if (pMultiplier.Type != 0 && pMultiplier.Type != 1) {
        HLog::Error("尚未定义的奖励调整类型:{0}", pMultiplier.Type);
        return "";
    }
    return (pMultiplier.Type == 0 ? "x" : "+") + std::to_string(pMultiplier.Value);
}

LevelRewards LevelRewards::Of(const ZelFramework::Core::SchemeMgr& pTables, const RewardMultiplierConfig& pMultipliers,
                              int pRewardId, int pLevelType, int pCoins) {
    LevelRewards result = {.LevelType = pLevelType};
    const auto fail = [&](bool pIsGood) {
        if (!pIsGood) {
            HLog::Error("LevelRewardView InitRewards error! 检查Reward配置表是否配置错误, RewardId:{0}", pRewardId);
        }
        // True means failure, so callers can log and branch in one condition.
        return !pIsGood;
    };
    const auto add = [&](LevelReward pReward) {
        // An item that is not in the table still becomes a reward, with an empty Icon and
        // AddUpAudioId 0.
        if (const auto* items = pTables.GetScheme<ZelFramework::Scheme::ItemScheme>(SchemeType::Item)) {
            const auto item = std::ranges::find(items->ItemList, pReward.ItemId, &ZelFramework::Scheme::ItemItem::Id);
            if (item != items->ItemList.end()) {
                pReward.Icon = item->Icon;
                pReward.AddUpAudioId = item->AddUpAudioId;
            }
        }
        if (const auto* multiplier = pMultipliers.TryGet(pLevelType, pReward.ItemId)) {
            pReward.Multipliers.push_back({multiplier->Type, multiplier->Value});
        }
        result.Items.push_back(std::move(pReward));
    };
    add({.ItemId = CoinItemId, .Count = pCoins});
    if (pRewardId == 0) {
        return result;
    }
    const auto* rewards = pTables.GetScheme<ZelFramework::Scheme::RewardScheme>(SchemeType::Reward);
    // Ids count from 1. The test for a positive id has to come before the cast, which would turn a
    // negative one into a huge index.
    if (fail(rewards && pRewardId > 0 && static_cast<size_t>(pRewardId) <= rewards->RewardList.size())) {
        return result;
    }
    std::string_view text = rewards->RewardList[static_cast<size_t>(pRewardId - 1)].CommonItem;
    fail(!text.empty());
    while (!text.empty()) {
        // Without a further '|', find returns npos and min makes that the end of the text; the min
        // below keeps the last remove_prefix within bounds.
        const size_t end = std::min(text.find('|'), text.size());
        const std::optional<LevelReward> reward = Parse(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
        const bool isKnown =
            reward && std::ranges::find(result.Items, reward->ItemId, &LevelReward::ItemId) != result.Items.end();
        // A repeated item is logged and dropped, except for coins: they are in the list already,
        // so a coin entry in the row is passed over silently.
        if (!fail(reward && (!isKnown || reward->ItemId == CoinItemId)) && !isKnown) {
            add(*reward);
        }
    }
    return result;
}

}  // namespace Tolvar::Eliminate
