#include "board/rules/EliminateConfigs.h"
#include "engine/core/NamedEnum.h"
#include "tests/board/ShippedSettings.h"
#include "tests/board/ShippedTables.h"

#include <gmock/gmock.h>

using namespace Tolvar::Eliminate;
using testing::Contains;

TEST(EliminateConfigs, KnowsCellsByIdAndGoal) {
    const auto configs = ShippedConfigs();
    EXPECT_EQ(configs->GetCell(1010301).CellColor, 3);
    EXPECT_FALSE(configs->HasCell(1));
    EXPECT_THROW(configs->GetCell(1), std::out_of_range);
    EXPECT_TRUE(configs->GetEliminateReasonCfg(1010301)->Contains(EliminateReason::ColorMatch));
    EXPECT_FALSE(configs->GetEliminateReasonCfg(1010301)->Contains(EliminateReason::PropRound));
    EXPECT_EQ(configs->GetEliminateReasonCfg(1100001), nullptr);
    EXPECT_THAT(configs->GetSameGoalCells(1380001), Contains(1190001));
}

TEST(EliminateConfigs, LetSkillsAndBoostersHitAllPieces) {
    const auto configs = ShippedConfigs();
    for (const SkillCfg& skill : ShippedSettings()->Skills) {
        for (const SkillSequence& sequence : skill.SkillSeqLst) {
            for (const SkillEffect& effect : sequence.EffectLst()) {
                for (int piece : {1010101, 1010801, 1020001, 1030001, 1040001, 1050001, 1060001}) {
                    EXPECT_TRUE(configs->GetEliminateReasonCfg(piece)->Contains(effect.EliminateReason))
                        << Engine::NameOf(skill.Skill) << " on " << piece;
                }
            }
        }
    }
}

TEST(EliminateConfigs, TakesTopLevelsFromTheirGroups) {
    SchemeTables tables;
    tables["TopLevelSetting"] = R"({"TopLevelSettingList": [{"GroupSequence": "3|5"}]})";
    const EliminateConfigs configs(*tables.Load());
    const std::pair<int, std::pair<int, int>> cases[] = {
        {1, {3, 0}}, {15, {3, 14}}, {16, {5, 0}}, {31, {3, 0}}, {0, {1, 0}}};
    for (const auto& [round, place] : cases) {
        EXPECT_EQ(configs.TopLevelRoundToGroupIdAndIndexInGroup(round), place) << round;
    }
    EXPECT_EQ(configs.GetTopLevelEditorId(9, 1, 0), 1);
    EXPECT_EQ(configs.GetTopLevelEditorId(1, 999, 0), 1);
    EXPECT_EQ(configs.GetTopLevelSchemeItemIndex(1, -5), 0);
}

TEST(RewardMultiplierConfig, ReadsWhatItCan) {
    SchemeTables tables;
    tables["RewardMultiplier"] = R"({"RewardMultiplierList": [
        {"Id": 1, "Multipliers": "5;0;2|7;1;100|5;1;9"}, {"Id": 1, "Multipliers": "8;0;3"},
        {"Id": 2, "Multipliers": "0"}, {"Id": 3, "Multipliers": "5;0"}]})";
    const RewardMultiplierConfig config(*tables.Load());
    EXPECT_EQ(config.TryGet(1, 5)->Value, 2);
    EXPECT_EQ(config.TryGet(1, 7)->Type, 1);
    EXPECT_EQ(config.TryGet(1, 8), nullptr);
    EXPECT_EQ(config.TryGet(2, 5), nullptr);
    EXPECT_EQ(config.TryGet(3, 5), nullptr);
    EXPECT_EQ(config.TryGet(4, 5), nullptr);
}
