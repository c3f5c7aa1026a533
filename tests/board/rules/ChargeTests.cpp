/*
 * Draws colour grids, asks for a number of groups that one turned piece would complete, and
 * compares them as text or by count. The random source has a fixed seed, so each run finds the
 * same groups.
 */
#include "board/rules/ChargeMatchUtil.h"
#include "tests/board/ColorText.h"

namespace Tolvar::Eliminate {
namespace {

std::vector<std::string> Charge(int pCount, const Rows& pRows) {
    ColorGrid colors = Draw(pRows);
    ZelFramework::Utility::HRandom rand(1);
    std::vector<std::string> found;
    for (const MatchResult& group : ChargeMatchUtil::GetMatchResults(pCount, colors, rand)) {
        found.push_back(Tell(group));
    }
    return found;
}

using Found = std::vector<std::string>;

TEST(ChargeMatchUtil, CompletesTheBestMatch) {
    // Turning the 2 in row 1 joins five across with the two above it, which makes seven.
    EXPECT_EQ(Charge(1, {"3.1..", "3.1..", "11211", "4.5.."}), Found{"Rainbow 1 at 1,2 of 7"}) << "not the threes";
    EXPECT_EQ(Charge(1, {"21..1", "11..1"}), Found{"Fly 1 at 1,0 of 4"});
    EXPECT_EQ(Charge(1, {"1....", "1....", "21111"}), Found{"Bomb 1 at 0,0 of 6"})
        << "one more piece on a line at most";
    EXPECT_EQ(Charge(1, {"1121"}), Found{"Col 1 at 0,2 of 4"});
    EXPECT_EQ(Charge(1, {"1.1"}), Found{}) << "nothing to turn";
}

TEST(ChargeMatchUtil, GroupsShareNothing) {
    EXPECT_EQ(Charge(3, {"121", "...", "343"}).size(), 2u);
    // Either end could be turned into a 2, but both matches need the same middle pair, so only one
    // group is given.
    EXPECT_EQ(Charge(3, {"1221"}).size(), 1u);
}

}  // namespace
}  // namespace Tolvar::Eliminate
