/*
 * Checks that hints sort by their weight and that hints and matches describe themselves in a fixed
 * text.
 */
#include "board/model/components/Records.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace Tolvar::Eliminate {
namespace {

TEST(HintData, TheWeightiestComesFirst) {
    using enum HintType;
    std::vector<HintData> hints = {
        {.HintType = Synthetise_Normal}, {.HintType = Trigger_Rainbow2}, {.HintType = Swap_Row}};
    // Ascending order puts the heaviest first, because a hint counts as less the more it weighs.
    std::ranges::sort(hints, std::less());
    EXPECT_EQ(hints[0].HintType, Trigger_Rainbow2);
    EXPECT_EQ(hints[1].HintType, Swap_Row);
    EXPECT_EQ(HintData::CalculateHintWeight(static_cast<HintType>(26)), 0);
}

TEST(Records, TellWhatTheyHold) {
    // In the text x is the row and y the column, so Up, one row higher, reads {x:1 y:0}.
    const HintData hint{{3, 5}, GridPosition::Up, HintType::Swap_Row, {{1, 2}, {2, 2}}};
    EXPECT_EQ(hint.ToString(),
              "提示类型：Swap_Row (105)\n可操作棋子：{x:3 y:5}   操作方向：{x:1 y:0}\n"
              "所有提示棋子：{x:1 y:2}, {x:2 y:2}, ");
    const MatchResult match{
        .MatchType = MatchType::Row, .Color = ColorType::Color2, .CombinePoint = {1, 1}, .MatchedPoints = {{1, 2}}};
    EXPECT_EQ(match.ToString(), "Row (2): --{x:1 y:2}--  CombinePoint : {x:1 y:1}");
}

}  // namespace
}  // namespace Tolvar::Eliminate
