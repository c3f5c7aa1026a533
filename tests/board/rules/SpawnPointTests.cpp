/*
 * Checks how a spawn point picks the next cell: first from its own sequence, then by a random draw
 * against a table of rising thresholds up to 1000. The helpers build tables with equal weights,
 * read their thresholds and take several cells in a row. Taking changes both the point and the
 * random source, so the order of calls matters within a test. Later tests remove cells and shift
 * the thresholds by difficulty.
 */
#include "board/rules/SpawnPoint.h"

#include <gmock/gmock.h>

#include <map>

using namespace Tolvar::Eliminate;
using testing::ElementsAre;
using testing::ElementsAreArray;
using ZelFramework::Utility::HRandom;

namespace {

// Neighbouring colours are 100 apart, which the tests below use to turn an id into an index and
// back.
constexpr int Normal1 = 1'010'101, Normal2 = 1'010'201, Normal3 = 1'010'301, Normal4 = 1'010'401, Normal6 = 1'010'601,
              Coin = 1'080'001;

SpawnPoint::Table Equal(std::initializer_list<int> pIds) {
    std::vector<CreateCellDataItem> items;
    for (int id : pIds) {
        items.push_back({id, 1});
    }
    return SpawnPoint::MakeTable(items);
}

std::vector<int> Thresholds(const SpawnPoint::Table& pTable) {
    std::vector<int> thresholds;
    for (const auto& entry : pTable) {
        thresholds.push_back(entry.Threshold);
    }
    return thresholds;
}

std::vector<int> Take(SpawnPoint& pPoint, int pCount, HRandom& pRandom) {
    std::vector<int> cells;
    for (int i = 0; i < pCount; ++i) {
        cells.push_back(pPoint.GetNewCell(pRandom, 0).CellId);
    }
    return cells;
}

// The running sum is rounded, not each share, so the last threshold is exactly 1000. With weights
// 10, 10, 10, 10 and 1, the first is 10 / 41 or 244 and the second 20 / 41 or 488. A weight of 0
// gets no entry.
TEST(SpawnPoint, DividesAThousandByWeights) {
    const std::pair<std::vector<int>, std::vector<int>> cases[] = {
        {{1, 1, 1}, {333, 667, 1000}},
        {{1, 1, 1, 1, 1, 1}, {167, 333, 500, 667, 833, 1000}},
        {{10, 10, 10, 10, 1}, {244, 488, 732, 976, 1000}},
        {{1, 2, 3, 4}, {100, 300, 600, 1000}},
        {{5, 0, 5}, {500, 1000}},
    };
    for (const auto& [weights, expected] : cases) {
        std::vector<CreateCellDataItem> items;
        for (int weight : weights) {
            items.push_back({Normal1 + static_cast<int>(items.size()) * 100, weight});
        }
        EXPECT_THAT(Thresholds(SpawnPoint::MakeTable(items)), ElementsAreArray(expected));
    }
}

TEST(SpawnPoint, BeginsWithItsSequence) {
    HRandom random(1);
    SpawnPoint once(Equal({Normal1}));
    // Items of weight 0 form the sequence, in their order; those with a weight form a table that
    // takes over once the sequence is through.
    once.SetOwnItems(std::vector<CreateCellDataItem>{{Coin, 0}, {Normal2, 1}, {Normal3, 0}});
    EXPECT_EQ(once.ToString(),
              "序列：1080001, 1010301, \n特殊生成概率：1010201:1000, \n常规生成概率：1010101:1000, \n");
    EXPECT_THAT(Take(once, 4, random), ElementsAre(Coin, Normal3, Normal2, Normal2));
    // Four cells were taken but only two numbers drawn, because the sequence needs no chance.
    EXPECT_EQ(random.LastIndex, 2);

    SpawnPoint forever(Equal({Normal1}));
    forever.SetOwnItems(std::vector<CreateCellDataItem>{{Coin, 0}, {Normal3, 0}});
    // With no weighted item to follow, the sequence starts over each time it ends.
    EXPECT_THAT(Take(forever, 5, random), ElementsAre(Coin, Normal3, Coin, Normal3, Coin));
    // The coin does leave the sequence, as the next line shows. The answer is false because the
    // table never held one.
    EXPECT_FALSE(forever.Remove(Coin));
    EXPECT_THAT(Take(forever, 2, random), ElementsAre(Normal3, Normal3));
    forever.Remove(Normal3);
    // With its sequence emptied, the point falls back on the regular table.
    EXPECT_THAT(Take(forever, 1, random), ElementsAre(Normal1));
}

TEST(SpawnPoint, GivesNoPlainPieceFiveTimesInARow) {
    HRandom random(5);
    SpawnPoint point(Equal({Normal1, Normal2}));
    std::map<int, int> longest;
    int last = 0, run = 0;
    for (int cell : Take(point, 20'000, random)) {
        run = cell == last ? run + 1 : 1;
        last = cell;
        longest[cell] = std::max(longest[cell], run);
    }
    // Exactly four: the run is cut before a fifth, and 20,000 draws are enough for a run of four
    // to turn up.
    EXPECT_EQ(longest[Normal2], 4);

    SpawnPoint other(Equal({Normal6}));
    // Where the table has nothing else to offer, the same piece may come six times running.
    EXPECT_THAT(Take(other, 6, random), testing::Each(Normal6));
}

TEST(SpawnPoint, LosesWhatMayComeNoMore) {
    HRandom random(1);
    SpawnPoint point(Equal({Normal1, Coin}));
    // Replaces the table in use, while the one given at construction is kept to fall back on.
    point.SetTable(Equal({Coin, Normal2}));
    EXPECT_TRUE(point.Remove(Coin));
    EXPECT_FALSE(point.Remove(Coin));
    // Removing a cell leaves its share open until the thresholds are worked out again; here all of
    // it goes to the one that remains.
    point.RefreshThresholds();
    EXPECT_THAT(Take(point, 4, random), testing::Each(Normal2));
    point.Remove(Normal2);
    point.RefreshThresholds();  // nothing is left: back to the level's table
    EXPECT_THAT(Take(point, 20, random), testing::IsSupersetOf({Normal1, Coin}));
}

TEST(SpawnPoint, FollowsTheDifficulty) {
    const auto ratio = [](int pTenThousandths) { return HMath::HInt(pTenThousandths) / 10'000; };
    struct Case {
        int SameAsLast, SameAsLeft, Scarcity, Last;
        std::vector<int> OnBoard, Expected;
    };
    // Even ratios leave equal shares. A ratio of 0.1 cuts the last piece from 250 to 38 and the
    // others divide the rest; 1.1 raises it to 312. With scarcity, 20 on the board bring a share
    // down to 166, while none bring it up to 334.
    const Case cases[] = {
        {10'000, 10'000, 0, Normal1, {10, 10, 10, 10}, {250, 500, 750, 1000}},
        {1'000, 1'000, 0, Normal1, {10, 10, 10, 10}, {38, 358, 679, 1000}},
        {11'000, 11'000, 0, Normal1, {10, 10, 10, 10}, {312, 541, 770, 1000}},
        {10'000, 10'000, 10'000, -1, {20, 10, 10, 0}, {166, 416, 666, 1000}},
    };
    for (const Case& each : cases) {
        SpawnPoint point(Equal({Normal1, Normal2, Normal3, Normal4}));
        point.RefreshThresholds({.SameAsLast = ratio(each.SameAsLast),
                                 .SameAsLeft = ratio(each.SameAsLeft),
                                 .Scarcity = ratio(each.Scarcity),
                                 .Last = each.Last,
                                 .CountOnBoard = [&](int pCellId) {
                                     // The id 1010301 gives index 2, so OnBoard has to list its
                                     // counts in the order of the colours.
                                     return each.OnBoard[static_cast<size_t>((pCellId - Normal1) / 100)];
                                 }});
        EXPECT_THAT(Thresholds(point.GetTable()), ElementsAreArray(each.Expected));
    }

    // Whatever the scores: all that are no plain pieces keep their share together.
    SpawnPoint mixed(SpawnPoint::MakeTable(std::vector<CreateCellDataItem>{{Normal1, 3}, {Normal2, 3}, {Coin, 4}}));
    mixed.RefreshThresholds(
        {.SameAsLast = 2, .SameAsLeft = 1, .Scarcity = 1, .Last = Coin, .CountOnBoard = [](int) { return 3; }});
    // The plain pieces hold 6 of the 10 parts, so their last threshold stays near 600 even though
    // the coin came last and that ratio is 2.
    EXPECT_NEAR(mixed.GetTable()[1].Threshold, 600, 1);

    SpawnPoint told(Equal({Normal1, Normal2}));
    GenInfo info = told.RefreshThresholds(
        {.SameAsLast = 1, .SameAsLeft = 1, .Scarcity = 0, .Last = Normal2, .CountOnBoard = [](int) { return 3; }});
    // The cell and the ratios are filled in by hand here, since refreshing happens before a cell
    // is picked.
    info.Cell = Normal1;
    info.Ratio = {10'000, 10'000, 0, 5'000};
    // Ratios print as parts of one, 5,000 as 0.5, and so do the shares of 500. Left was not given
    // and shows as -1.
    EXPECT_EQ(
        info.ToString(),
        "生成棋子：1010101, Last: 1010201, Left: -1, DDA参数：[1,1,0,0.5], 已有棋子个数分布：[1010101:3, 1010201:3], "
        "MaxWeight: 500, 调整后概率分布：[1010101:0.5, 1010201:0.5]");
}

}  // namespace
