/*
 * Checks the tools that look for the ratio giving a wanted count of special pieces: rounding, a
 * search through samples, a weighted mean, and the curve made from them. The first three tests use
 * numbers small enough to work out by hand. The last one runs on a shipped level, so it compares
 * counts with each other instead of naming them.
 */
#include "difficulty/tools/EditorUtil.h"
#include "tools/ShippedLevels.h"

#include <gmock/gmock.h>

namespace Tolvar::DynamicDifficultyAdjustment {

using namespace Eliminate;

TEST(MeasuredLevels, RatiosRoundToEvenNumbers) {
    // Ratios are scaled by 10,000: 1234.5 goes down to 1234, 10001.5 up to 10002.
    EXPECT_EQ((DDARatioData{0.12345f, 1.00015f, 0, 1}.ToInt()), (Vector4Int{1'234, 10'002, 0, 10'000}));
}

TEST(MeasuredLevels, TheSearchGoesByItsSamples) {
    RatiosGenData samples;
    EXPECT_FLOAT_EQ(samples.AddPropGenCount(1, 2), 2);
    EXPECT_FLOAT_EQ(samples.FindNextRatio(1), 0.5f) << "between nothing and the first sample";
    EXPECT_FLOAT_EQ(samples.FindNextRatio(5), 2) << "twice as far where none is above";
    EXPECT_FLOAT_EQ(samples.AddPropGenCount(1.003f, 4), 3) << "the same ratio: the mean of both";
    EXPECT_FLOAT_EQ(samples.AddPropGenCount(1.006f, 4), 4);
    // The samples are now 1 -> 3 and 1.006 -> 4. A target of 3.002 is close enough to take the
    // first ratio unchanged; 3.5 lies halfway and gives the middle of both ratios.
    EXPECT_FLOAT_EQ(samples.FindBestRatio(3.002f), 1);
    EXPECT_FLOAT_EQ(samples.FindBestRatio(3.5f), 1.003f);
    // An add that was merged into an older sample counts as well, the searches do not.
    EXPECT_EQ(samples.IterationCount, 3);
}

TEST(MeasuredLevels, NearerNeighboursWeighMore) {
    const std::vector<float> values = {0, 4, 8, 8};
    EXPECT_FLOAT_EQ(EditorUtil::GetWeightedAvg(values, 1, 0), 4);
    EXPECT_FLOAT_EQ(EditorUtil::GetWeightedAvg(values, 1, 1), (0 + 2 * 4 + 8) / 4.0f);
    // The middle weighs 2 and the one neighbour 1: (2 * 0 + 4) / 3.
    EXPECT_FLOAT_EQ(EditorUtil::GetWeightedAvg(values, 0, 1), 4 / 3.0f) << "what is not there does not count";
}

TEST(MeasuredLevels, MakeMoreSpecialPiecesTheMoreColoursRepeat) {
    const MeasuredLevel level = {ShippedSettings(), ShippedConfigs(),
                                 std::make_shared<const LevelData>(ShippedLevel("level_001_012"))};
    const auto count = [&](float pRatio) {
        return EditorUtil::CalculatePropGenCount(level, 40, DDARatioData{pRatio, pRatio}).TotalCount;
    };
    EXPECT_LT(count(0.5f), count(1));
    EXPECT_LT(count(1), count(1.5f));

    const EditorUtil::CurveSettings settings = {
        .TryCount = 20, .PointCount = 3, .Ratio12Min = 0.5f, .Ratio12Max = 1.5f};
    const auto config = EditorUtil::GenerateDDARatioConfig(level, 12, settings);
    ASSERT_TRUE(config);
    // The range ends at 1.5 and starts at 0.5, so the last key lies at 1.
    EXPECT_FLOAT_EQ(config->RatioCurve.Keys.back().Time, 1) << "counted from the lowest ratio";
    EXPECT_GT(config->T0, 0);
    const Engine::DataFile file(EditorUtil::ToText(*config), "curves");
    EXPECT_NEAR(file.Root().As<DDARatioConfig>().T0, config->T0, 0.001f);
    // A callback that answers false ends the work without a config, and so does a range of no
    // width below.
    EXPECT_FALSE(EditorUtil::GenerateDDARatioConfig(level, 12, settings, [](int pDone) { return pDone < 2; }));
    EXPECT_FALSE(EditorUtil::GenerateDDARatioConfig(level, 12, {.Ratio12Min = 1, .Ratio12Max = 1}));
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
