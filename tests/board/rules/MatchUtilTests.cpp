/*
 * Finds matches on boards written as text and compares them, as text again, with what is expected.
 * The same parameterised test serves two searches: over the whole board, or at one place after a
 * swap. The remaining tests ask for a single match out of many and whether a board still has room
 * and colours for three. Positions are row and column, with row 0 as the last line of text.
 */
#include "tests/board/ColorText.h"

namespace Tolvar::Eliminate {
namespace {

struct Case {
    const char* Name;
    Rows Board;
    std::vector<std::string> Found;
    // Left at None, the case searches the whole board; otherwise only at this place.
    GridPosition Swapped = GridPosition::None;
};

// GoogleTest finds this by its name and argument, so a failing case is reported by its name
// instead of its bytes.
void PrintTo(const Case& pCase, std::ostream* pStream) {
    *pStream << pCase.Name;
}

class MatchPatterns : public testing::TestWithParam<Case> {};

TEST_P(MatchPatterns, AreFound) {
    ColorGrid colors = Draw(GetParam().Board);
    std::vector<std::string> found;
    if (GetParam().Swapped == GridPosition::None) {
        for (const MatchResult& match : MatchUtil::GetMatchResult(colors)) {
            found.push_back(Tell(match));
        }
    } else if (const auto match = MatchUtil::TryGetMatchResultAtPointAfterSwap(GetParam().Swapped, colors)) {
        found.push_back(Tell(*match));
    }
    // The order counts too: the found matches must come in the sequence in which the case lists
    // them.
    EXPECT_EQ(found, GetParam().Found);
}

// Without a swap the special piece goes to the middle of its line, the lower place when the count
// is even: column 1 of four, column 2 of six. Matches of four come before those of three, and of
// two equal ones the lower row is first.
INSTANTIATE_TEST_SUITE_P(
    WholeBoard, MatchPatterns,
    testing::Values(Case{"nothing", {"1212", "2121"}, {}}, Case{"three", {"1112"}, {"Normal 1 at 0,1 of 3"}},
                    Case{"four across make a column", {"1111"}, {"Col 1 at 0,1 of 4"}},
                    Case{"four up make a row", {"1", "1", "1", "1"}, {"Row 1 at 1,0 of 4"}},
                    Case{"five", {"11111"}, {"Rainbow 1 at 0,2 of 5"}},
                    Case{"six in a row", {"111111"}, {"Rainbow 1 at 0,2 of 6"}},
                    Case{"a cross of fives", {"..1..", "..1..", "11111", "..1..", "..1.."}, {"Rainbow 1 at 2,2 of 9"}},
                    Case{"an L", {"1..", "1..", "111"}, {"Bomb 1 at 0,0 of 5"}},
                    Case{"a T with a longer foot", {"111", ".1.", ".1.", ".1."}, {"Bomb 1 at 3,1 of 6"}},
                    Case{"a square", {"11", "11"}, {"Fly 1 at 0,0 of 4"}},
                    Case{"a square with a tail", {".1", "11", "11"}, {"Fly 1 at 0,0 of 5"}},
                    Case{"better ones first",
                         {"2222", "1111", ".222"},
                         {"Col 1 at 1,1 of 4", "Col 2 at 2,1 of 4", "Normal 2 at 0,2 of 3"}},
                    Case{"a piece of any colour at the end", {"833"}, {"Normal 3 at 0,1 of 3"}},
                    Case{"pieces of any colour alone", {"888"}, {"Normal 8 at 0,1 of 3"}},
                    Case{"blocked pieces part a line", {"11.11"}, {}}));

// Here the special piece goes where the swap ended, so four up give 3,0 instead of 1,0. Five
// across give a rainbow from the middle, but only a column piece from the place beside it,
// although all five are taken.
INSTANTIATE_TEST_SUITE_P(
    AfterASwap, MatchPatterns,
    testing::Values(Case{"where the piece went", {"1", "1", "1", "1"}, {"Row 1 at 3,0 of 4"}, {3, 0}},
                    Case{"in the middle of five", {"11111"}, {"Rainbow 1 at 0,2 of 5"}, {0, 2}},
                    Case{"beside the middle of five", {"11111"}, {"Col 1 at 0,1 of 5"}, {0, 1}},
                    Case{"the corner of a square", {"11", "11"}, {"Fly 1 at 1,1 of 4"}, {1, 1}},
                    Case{"elsewhere", {"1112"}, {}, {0, 3}},
                    Case{"any colour between two", {"383"}, {"Normal 3 at 0,1 of 3"}, {0, 1}}));

TEST(MatchUtil, OneMatchOfMany) {
    const ColorGrid colors = Draw({"1112", "2223"});
    EXPECT_EQ(Tell(*MatchUtil::TryGetMatchResultAtPointByAllMatch({1, 1}, colors)), "Normal 1 at 1,1 of 3");
    // The 3 at this place belongs to no match, so the result is empty even though the board has
    // others.
    EXPECT_FALSE(MatchUtil::TryGetMatchResultAtPointByAllMatch({0, 3}, colors));
}

TEST(MatchUtil, RoomForThree) {
    // Colours do not matter here, only places. With 12. above ..3 the 3 can step up into the gap;
    // with the gap blocked it cannot.
    constexpr char Blocked = '/';
    const std::pair<Rows, bool> cases[] = {
        {{"123"}, true},   {{"1", "2", "3"}, true}, {{"12.", "..3"}, true},
        {{"1.23"}, true},  // the last one steps to the left
        {{"12.."}, false}, {{"1.2", "..."}, false}, {{std::string("12") + Blocked, "..3"}, false},
    };
    for (const auto& [rows, expected] : cases) {
        EXPECT_EQ(MatchUtil::CheckHas3Grids(Draw(rows)), expected) << testing::PrintToString(rows);
    }
    EXPECT_TRUE(MatchUtil::CheckHas3SameColor(Draw({"12", "21", "31"})));
    // There are four each of 6 and 8, yet neither counts towards three of one colour, and 1 and 2
    // occur only twice.
    EXPECT_FALSE(MatchUtil::CheckHas3SameColor(Draw({"1266", "2166", "8888"})));
}

}  // namespace
}  // namespace Tolvar::Eliminate
