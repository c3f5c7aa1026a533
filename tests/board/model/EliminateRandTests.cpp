/*
 * Runs seeded generators over small tables of cases and checks what they pick. The number of draws
 * is checked too, because one draw more or less would shift all later results of the same seed.
 */
#include "board/model/EliminateRand.h"
#include "engine/core/Clock.h"

#include <gmock/gmock.h>

namespace Tolvar::Eliminate {
namespace {

using testing::AllOf;
using testing::AnyOf;
using testing::Ge;
using testing::Lt;

TEST(EliminateRand, PicksAColorThatIsAllowed) {
    const std::vector<int> four = {1, 2, 3, 4};
    // Forbidden colors are not picked, and 0 comes back when nothing else is there. Unwanted ones
    // are a last resort that costs a second draw: of 1, 2, 3 with 1 forbidden and 2, 3 unwanted,
    // one of the latter two is taken.
    const struct {
        std::vector<int> Colors, Forbidden, Unwanted;
        testing::Matcher<int> Expected;
        int Draws;
    } cases[] = {
        {four, {}, {}, AllOf(Ge(1), Lt(5)), 1},
        {four, {1, 2, 4}, {}, 3, 1},
        {four, four, {}, 0, 1},
        {four, {}, {1, 3, 4}, 2, 1},
        {four, {}, four, AllOf(Ge(1), Lt(5)), 2},
        {{1, 2, 3}, {1}, {2, 3}, AnyOf(2, 3), 2},
        {four, {1}, {2, 3}, 4, 1},
    };
    for (const auto& each : cases) {
        for (int seed = 0; seed < 20; ++seed) {
            EliminateRand rand(seed);
            EXPECT_THAT(rand.GetRandomColor_Strips(each.Colors, each.Forbidden, each.Unwanted), each.Expected);
            EXPECT_EQ(rand.Rand.LastIndex, each.Draws);
        }
    }
}

TEST(EliminateRand, PicksFromARangeAroundOthers) {
    // The search begins at 1 + Start and goes upwards past the others, then round to the
    // beginning: with Start 4 it tries 5, then 6, then 1.
    const struct {
        int Start;
        std::vector<int> Others;
        int Expected;
    } cases[] = {{2, {3}, 4}, {4, {5}, 6}, {4, {5, 6}, 1}, {0, {1, 2, 3, 4}, 5}, {0, {1, 2, 3, 4, 5}, 0}};
    for (const auto& each : cases) {
        // A seed is sought whose first draw is Start; a new generator with that seed then begins
        // there.
        int seed = 0;
        while (EliminateRand(seed).Rand.GetInt(0, 5) != each.Start) {
            ++seed;
        }
        EXPECT_EQ(EliminateRand(seed).GetRandomColor_Strip(1, 6, each.Others), each.Expected);
    }
    EXPECT_EQ(EliminateRand().GetRandomColor_Strip(1, 1, {}), 0) << "the last one is never a start";
}

TEST(EliminateRand, SeedsStayInTheirRange) {
    Engine::Clock::StartFixed();
    Engine::Clock::Tick(10.0);
    for (int i = 0; i < 50; ++i) {
        // 10 s times 7 to 16, and 300 * 300
        EXPECT_THAT(EliminateRand::GenerateRandSeed(300), AllOf(Ge(90070 - 72021), Lt(90170 - 72021)));
    }
}

}  // namespace
}  // namespace Tolvar::Eliminate
