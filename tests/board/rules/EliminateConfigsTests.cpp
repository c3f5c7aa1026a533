/*
 * Looks up cells of the shipped tables by id, by what may eliminate them and by shared goal, then
 * checks the shipped skills against those same tables.
 */
#include "board/rules/EliminateConfigs.h"
#include "engine/core/NamedEnum.h"
#include "tools/ShippedTables.h"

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
    // A cell without an entry for reasons gives null here, whereas GetCell throws for an unknown
    // id. Callers have to test the pointer before they use it.
    EXPECT_EQ(configs->GetEliminateReasonCfg(1100001), nullptr);
    EXPECT_THAT(configs->GetSameGoalCells(1380001), Contains(1190001));
}

TEST(EliminateConfigs, LetSkillsAndBoostersHitAllPieces) {
    const auto configs = ShippedConfigs();
    for (const SkillCfg& skill : ShippedSettings()->Skills) {
        for (const SkillSequence& sequence : skill.SkillSeqLst) {
            for (const SkillEffect& effect : sequence.EffectLst()) {
                // Each effect of each skill sequence must be among the reasons that each of these
                // seven pieces accepts, or that skill would leave the piece standing.
                for (int piece : {1010101, 1010801, 1020001, 1030001, 1040001, 1050001, 1060001}) {
                    EXPECT_TRUE(configs->GetEliminateReasonCfg(piece)->Contains(effect.EliminateReason))
                        << Engine::NameOf(skill.Skill) << " on " << piece;
                }
            }
        }
    }
}
