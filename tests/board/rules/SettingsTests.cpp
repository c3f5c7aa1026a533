/*
 * Checks what the runtime rules work out from the shipped settings: the scale of a board, the tick
 * at which a skill reaches a distance, and travel times. The last two tests cover the sampled
 * curve and the refusal of bad settings. Tests that need other settings change a copy.
 */
#include "board/rules/RuntimeEliLogicCfg.h"
#include "tools/ShippedTables.h"

#include <gmock/gmock.h>

using namespace Tolvar::Eliminate;
using HMath::HInt;
using testing::HasSubstr;

TEST(RuntimeEliLogicCfg, MeasuresTheBoardByItsSize) {
    // Rows are measured against 11 and columns against 9, and the smaller ratio counts, at most 1.
    // For 17 by 9 that is 11 / 17, for 11 by 13 it is 9 / 13.
    const std::tuple<int, int, float> cases[] = {{9, 9, 1.0f}, {11, 13, 9.0f / 13}, {17, 9, 11.0f / 17}};
    for (const auto& [rows, columns, fit] : cases) {
        const RuntimeEliLogicCfg cfg(*ShippedSettings(), rows, columns);
        EXPECT_NEAR(cfg.EliScale.RawFloat(), fit, 1e-4f);
        EXPECT_EQ(cfg.EliSize, cfg.EliSize_Raw * cfg.EliScale);
    }
}

TEST(RuntimeEliLogicCfg, KnowsWhenASkillArrives) {
    const RuntimeEliLogicCfg cfg(*ShippedSettings(), 9, 9);
    const SkillSequence& row = ShippedSettings()->Skill(SkillName::Row).SkillSeqLst.front();
    EXPECT_EQ(cfg.GetSkillTriggerFrame(row, 1, 1), 0);
    int last = 0;
    for (int distance = 2; distance <= 51; ++distance) {
        const int tick = cfg.GetSkillTriggerFrame(row, 1, distance);
        // A place further away may be reached in the same tick as a nearer one, but never before
        // it.
        EXPECT_GE(tick, last);
        last = tick;
    }
    EXPECT_GT(last, 30);
    EXPECT_LT(last, 90);
    const SkillSequence& bomb = ShippedSettings()->Skill(SkillName::Bomb).SkillSeqLst.front();
    EXPECT_EQ(cfg.GetSkillTriggerFrame(bomb, 1, 3), 3);
    EXPECT_THROW(cfg.GetSkillTriggerFrame(bomb, 1, 9), std::out_of_range);

    BoardSettings wide = *ShippedSettings();
    // This refers into the copy, so the change has to come before the runtime rules are made from
    // it.
    SkillSequence& ring = wide.Skills.front().SkillSeqLst.front();
    ring.NonDirData = {.AreaSelector = SkillAreaSelector::Circle, .AreaRange = 16, .SameTime = 100};
    EXPECT_EQ(RuntimeEliLogicCfg(wide, 17, 13).GetSkillTriggerFrame(ring, 1, 16), 3) << "wider than any board";
}

TEST(RuntimeEliLogicCfg, TravelsInSteps) {
    const RuntimeEliLogicCfg cfg(*ShippedSettings(), 9, 9);
    // Even no distance takes one step, a sixtieth of a second in milliseconds.
    EXPECT_NEAR(cfg.CalculateTriggerTime(1, 1, 0, 0).Time.RawFloat(), 1000.0f / 60, 0.1f);
    // A distance of 1 at speed 6 takes a sixth of a second; the tolerance allows for about one
    // step of rounding.
    EXPECT_NEAR(cfg.CalculateTriggerTime(6, 6, 0, 1).Time.RawFloat(), 1000.0f / 6, 17);
    EXPECT_EQ(cfg.CalculateTriggerTime(0, 0, 0, 5).Time, 0);  // never arrives: told in the log, not waited for
}

TEST(VSCurveData, IsReadBySamples) {
    VSCurveData curve;
    curve.VS_Curve_Value_Edit = {1, 2, 3};
    EXPECT_THROW(curve.Evaluate(0), std::out_of_range) << "before Init";
    curve.Init(0, false);
    // The earlier call with 0 does not stand in the way of this one.
    curve.Init(3, false);
    EXPECT_EQ(curve.VS_Curve_SampleCount, 30) << "once";
    EXPECT_EQ(curve.Evaluate(HInt::FromRaw(9039)), 1) << "29 times that is just below 1";
    // Half of 29 is rounded down to sample 14, far past the three values given.
    EXPECT_EQ(curve.Evaluate(HInt(0.5f)), 3) << "the last one counts for those missing";
    curve.Init(3, true);
    // Now the three values span the whole curve: 0.5 times 2 is place 1, which holds the 2. Just
    // below 1 is still rounded down to that place, and beyond 1 the last value stays.
    EXPECT_EQ(curve.Evaluate(HInt(0.5f)), 2);
    EXPECT_EQ(curve.Evaluate(HInt::FromRaw(262'143)), 2);
    EXPECT_EQ(curve.Evaluate(HInt(2.0f)), 3);
    EXPECT_THROW(curve.Evaluate(HInt(-0.1f)), std::out_of_range);
}

TEST(BoardSettings, AreRefusedWithTheFieldThatIsWrong) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({"Logic": {"SwapingTime": 3}})", "SwapingTime"},
        {R"({"Skills": {"Row": [{"NonDirData": {"AreaSelector": "Ring"}}]}})", "AreaSelector"},
        {R"({"Logic": {"MaxVelocity": 0}})", "lets nothing fall"},
    };
    for (const auto& [text, message] : cases) {
        try {
            BoardSettings::Read(text, R"({})");
            // Reached only if the text was accepted; it ends the test, so later cases are not
            // tried.
            FAIL() << text;
        } catch (const Engine::DataError& error) {
            EXPECT_THAT(error.what(), HasSubstr(message));
        }
    }
}
