/*
 * Feeds small JSON tables, written here as text under their table names, to the level managers and
 * checks what they choose. A group decides which copy of the level table is read, weights decide
 * which groups can be drawn, and a round number is turned into a group and a place in it. Several
 * cases cover the fallbacks for unknown groups, empty weights and places out of range.
 */
#include "level/ABTestMgr.h"

#include "tools/ShippedTables.h"

#include <gtest/gtest.h>

using namespace Tolvar;
using Eliminate::SchemeTables;

namespace {

/// A table of levels with one row whose EditorId tells the copy.
std::string Levels(int pCopy) {
    const std::string name = "Level" + std::to_string(pCopy);
    return "{\"" + name + "List\": [{\"Id\": 1, \"EditorId\": " + std::to_string(pCopy * 10) +
           ", \"PassRate\": 70, \"LevelScene\": \"2|5\", \"DDAStep\": 3, \"EnableDDA\": true}]}";
}

std::string Weights(const std::string& pWeights) {
    std::string rows = "{\"GlobalConfigDataList\": [";
    // All 17 rows have the same Id, so only the position tells them apart; the last one, at index
    // 16, carries the weights.
    for (int i = 0; i < 17; ++i) {
        rows += std::string(i ? ", " : "") + "{\"Id\": 1, \"ArrayIntVal\": \"" + (i == 16 ? pWeights : "") + "\"}";
    }
    return rows + "]}";
}

}  // namespace

TEST(ABTestMgrTest, EachGroupPlaysItsOwnLevels) {
    SchemeTables tables;
    for (int copy = 1; copy <= 4; ++copy) {
        tables["Level" + std::to_string(copy)] = Levels(copy);
    }
    const auto loaded = tables.Load();
    ABTestMgr groups(*loaded);
    // Groups 1 and 2 answer -1 although their rows say 70. Groups 0 and 7 have no table of their
    // own and get the fourth.
    for (auto [group, editorId, passRate] :
         {std::tuple(1, 10, -1), {2, 20, -1}, {3, 30, 70}, {0, 40, 70}, {7, 40, 70}}) {
        groups.RefreshABTestId(group);
        EXPECT_EQ(groups.GetLevelEditorId(1), editorId) << group;
        EXPECT_EQ(groups.GetLevelPassRate(1), passRate) << group;
    }
    EXPECT_EQ(groups.GetLevelScene(1), "2|5");
    EXPECT_TRUE(groups.GetDDAExpectedStepCountData(1).IsValid);
    // The row's EnableDDA is true throughout; the answer changes only with the flag in GameFacts.
    EXPECT_FALSE(groups.GetLevelEnableDDA(1));
    GameFacts::Get().IsEnableDDA = true;
    EXPECT_TRUE(groups.GetLevelEnableDDA(1));
    EXPECT_THROW(groups.GetLevelEditorId(2), std::out_of_range);
    EXPECT_THROW(groups.GetLevelEditorId(0), std::out_of_range);
}

TEST(ABTestMgrTest, DrawsGroupsByTheirWeights) {
    // Weights without a positive number give group 1. With "0,3,0,2" only groups 2 and 4 can come,
    // and 60 draws at 3 to 2 practically never miss one.
    for (auto [weights, allowed] : {std::pair("0,1", "2"), {"0,0", "1"}, {"", "1"}, {"0,3,0,2", "24"}}) {
        SchemeTables tables;
        tables["GlobalConfigData"] = Weights(weights);
        const auto loaded = tables.Load();
        std::string drawn;
        for (int i = 0; i < 60; ++i) {
            const char group = static_cast<char>('0' + ABTestMgr(*loaded).InitABTestId());
            // Each group is noted once, as a digit; sorting then removes the order of appearance.
            drawn += drawn.find(group) == drawn.npos ? std::string(1, group) : "";
        }
        std::ranges::sort(drawn);
        EXPECT_EQ(drawn, allowed) << weights;
    }
}

TEST(TopLevels, ComeFromTheirGroups) {
    SchemeTables tables;
    tables["TopLevelSetting"] = R"({"TopLevelSettingList": [{"GroupSequence": "3|5"}]})";
    const TopLevels rounds(*tables.Load());
    // A group lasts 15 rounds: round 16 opens group 5, and round 31 is back at group 3. Round 0
    // gives group 1, which isn't in the sequence.
    const std::pair<int, std::pair<int, int>> cases[] = {
        {1, {3, 0}}, {15, {3, 14}}, {16, {5, 0}}, {31, {3, 0}}, {0, {1, 0}}};
    for (const auto& [round, place] : cases) {
        EXPECT_EQ(rounds.TopLevelRoundToGroupIdAndIndexInGroup(round), place) << round;
    }
    EXPECT_EQ(rounds.GetTopLevelEditorId(9, 1, 0), 1);
    EXPECT_EQ(rounds.GetTopLevelEditorId(1, 999, 0), 1);
    EXPECT_EQ(rounds.GetTopLevelSchemeItemIndex(1, -5), 0);
}
