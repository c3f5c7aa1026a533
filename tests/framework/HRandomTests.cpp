/*
 * These tests tie HRandom to the exact numbers it draws from a seed and check that LastIndex
 * follows the draws, since a source can be brought to a position by skipping. RandomUtil keeps
 * such sources under numbers.
 */
#include "framework/util/RandomUtil.h"

#include <gmock/gmock.h>

#include <numeric>

using HMath::HInt;
using testing::ElementsAre;
using ZelFramework::Utility::HRandom;

// The source is taken by value, so drawing here does not advance one that the caller keeps.
static std::vector<int> Draw(HRandom pRandom, int pMin, int pMax, int pCount) {
    std::vector<int> drawn;
    for (int i = 0; i < pCount; ++i) {
        drawn.push_back(pRandom.GetInt(pMin, pMax));
    }
    return drawn;
}

// Recorded levels replay only while these numbers stay.
TEST(HRandom, DrawsTheSameNumbersForever) {
    EXPECT_THAT(Draw(HRandom(0), 0, 100, 10), ElementsAre(72, 81, 76, 55, 20, 55, 90, 44, 97, 27));
    EXPECT_THAT(Draw(HRandom(12'345), 1, 7, 10), ElementsAre(1, 1, 5, 4, 5, 5, 1, 5, 2, 4));
    // Both extreme seeds behave like seed 0, and a negative seed like its positive counterpart.
    for (int seed : {std::numeric_limits<int>::max(), std::numeric_limits<int>::min()}) {
        EXPECT_EQ(Draw(HRandom(seed), 0, 100, 5), Draw(HRandom(0), 0, 100, 5));
    }
    EXPECT_EQ(Draw(HRandom(-7), 0, 100, 5), Draw(HRandom(7), 0, 100, 5));

    HRandom random(7);
    for (bool expected : {true, false, false, true, true, false}) {
        EXPECT_EQ(random.IsTrue(0.5f), expected);
    }

    std::vector<int> list(6);
    std::iota(list.begin(), list.end(), 0);
    HRandom shuffler(1);
    shuffler.Shuffle(list);
    EXPECT_THAT(list, ElementsAre(4, 3, 2, 5, 0, 1));
    // How many numbers a shuffle uses up matters as well, because later draws from the same source
    // depend on it.
    EXPECT_EQ(shuffler.LastIndex, 4);
}

TEST(RandomUtil, FindsSourcesByTheirNumbers) {
    using namespace ZelFramework::Utility;
    RandomUtil::CreateRandom(3, 0).Skip(3);
    // Three numbers of seed 0 (72, 81, 76) were skipped, so the fourth, 55, shows that this is the
    // very source created above.
    EXPECT_EQ(RandomUtil::GetRandom(3).GetInt(0, 100), 55);
    EXPECT_THROW(RandomUtil::CreateRandom(3, 1), std::invalid_argument);
    EXPECT_THROW(RandomUtil::GetRandom(4), std::out_of_range);
}

TEST(HRandom, CountsEveryDraw) {
    HRandom random(0);
    random.Skip(2);
    EXPECT_EQ(random.GetInt(5, 5), 5);
    // A range of a single value still uses up a number: two skipped and one drawn make this the
    // fourth, 55.
    EXPECT_EQ(random.GetInt(0, 100), 55);
    const HInt drawn = random.GetHInt(HInt(1.9f), HInt(4.7f));
    EXPECT_TRUE(drawn >= 1 && drawn <= 3);
    EXPECT_THROW(random.GetInt(2, 1), std::invalid_argument);
    EXPECT_EQ(random.LastIndex, 6);
    // Resetting returns to the start of the same seed, with the count at zero again.
    random.Reset();
    EXPECT_EQ(random.GetInt(0, 100), 72);
    EXPECT_EQ(random.LastIndex, 1);
}
