/*
 * Draws small boards as text, swaps, taps or lets pieces fall, and compares the text read back
 * once the board has settled. The last line of text is row 0, so a position counts rows from the
 * bottom. Each check draws its board anew, and the legend entries set beforehand decide what the
 * letters stand for.
 */
#include "board/rules/MatchApi.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

struct Swaps : BoardFixture {
    Swaps() {
        Legend['c'] = "normal1 chain1";
        Legend['C'] = "normal1 chain2";
        Legend['#'] = "woodbox1";
    }
    std::string After(const Rows& pRows, GridPosition pFrom, GridPosition pTo) {
        Draw(pRows);
        Swap(pFrom, pTo);
        Settle();
        return Read();
    }
    // Holds only for a board that starts with 99 moves. The cases below rely on each drawing
    // starting that count again.
    int UsedMoves() { return 99 - Env->LogicApi->GetRemainStep(); }
};

TEST_F(Swaps, MakeSpecialPiecesWhereThePlayerMovedOne) {
    EXPECT_EQ(After({"..1.", "1121"}, {0, 2}, {1, 2}), "..o.\no2|o") << "across a line of four";
    EXPECT_EQ(After({"1.", "21", "1.", "1."}, {2, 0}, {2, 1}), "o.\noo\n2.\n-.");
    EXPECT_EQ(After({"..1..", "11211"}, {0, 2}, {1, 2}), "..o..\no2roo");
    EXPECT_EQ(After({"1..", "1..", "211", "1.."}, {0, 0}, {1, 0}), "o..\no..\nboo\n2..");
    EXPECT_EQ(After({"11.", "12.", ".1."}, {0, 1}, {1, 1}), "oo\nof\n.2");
    EXPECT_EQ(After({"..1.", "cc2c"}, {0, 2}, {1, 2}), "..2.\n11|1") << "what is chained loses its chain only";
    Draw({"CCCC"});
    Env->MatchApi->TryMatchInCurFrame();
    Rows stages = {"CCCC"};
    // Reads the board after each tick but keeps only changes, so the list shows the order of the
    // stages and not how long each lasted. The two chain layers go one after the other before the
    // pieces themselves do.
    for (int tick = 0; tick < 60; ++tick) {
        Run(1);
        if (Read() != stages.back()) {
            stages.push_back(Read());
        }
    }
    EXPECT_THAT(stages, testing::ElementsAre("CCCC", "cccc", "1111", "oooo", "o|oo")) << "once for each layer";
}

// A swap that is taken back leaves the text as drawn and costs no move. In 1o11 the first piece
// steps into the empty place, completes three and costs one.
TEST_F(Swaps, WithoutAMatchAreTakenBack) {
    const struct {
        const char* Row;
        const char* After;
        int Moves;
    } cases[] = {
        {"1234", "1234", 0}, {"1o22", "1o22", 0}, {"1o11", "oooo", 1}, {"2c11", "2c11", 0}, {"-o22", "oooo", 1},
        {"-#22", "-#22", 0}, {"ro22", "ro22", 0}, {"o122", "o122", 0}, {"r122", "oo22", 1},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(After({each.Row}, {0, 0}, {0, 1}), each.After) << each.Row;
        EXPECT_EQ(UsedMoves(), each.Moves) << each.Row;
    }
}

TEST_F(Swaps, RainbowsSideBySideAreNotTapped) {
    const auto afterTap = [&](const char* pRow) {
        Draw({pRow});
        Tap({0, 0});
        Settle();
        return Read();
    };
    EXPECT_EQ(afterTap("rr.#"), "rr.#") << "with nothing else to take they belong together";
    // The tapped rainbow goes together with the 1, while its neighbour stays.
    EXPECT_EQ(afterTap("rr.1"), "or.o");
}

TEST_F(Swaps, MatchesThatFallTogetherMeetWhereTheLastPieceCame) {
    const auto afterFall = [&](const Rows& pRows) {
        Draw(pRows);
        Settle();
        return Read();
    };
    EXPECT_EQ(afterFall({"..1.", "11o1"}), "..o.\noo|o");
    EXPECT_EQ(afterFall({"1...", "o111"}), "o...\n|ooo");
    // The chained piece stands in column 1, where a line of four would otherwise leave its special
    // piece. It loses its chain and stays, and the new piece appears in column 3.
    Draw({"1c11"});
    Env->MatchApi->TryMatchInCurFrame();
    Settle();
    EXPECT_EQ(Read(), "o1o|") << "and never under a cover";
}

TEST_F(Swaps, SpreadTheFootclothOfTheirPieces) {
    Legend['F'] = "footcloth";
    Legend['a'] = "normal1 footcloth";
    Legend['p'] = "bomb footcloth";
    Goals = R"("footcloth 99")";
    // The swap makes the upper row a11. One footcloth under the matched three is enough to put it
    // under all of them.
    EXPECT_EQ(After({"a12", "331"}, {0, 2}, {1, 2}), "FFF\n332");
    EXPECT_EQ(After({"112F", "331."}, {0, 2}, {1, 2}), "oooF\n332.") << "none of theirs";
    Draw({"1112223", "444p555", "2223334", "5511552", "3344331"});
    Tap({3, 3});
    Settle();
    // The goal is too high to be reached, so what is missing from it counts the footcloths laid:
    // 19, which leaves 80.
    EXPECT_EQ(Env->LogicApi->GetRemainGoalTotalCnt(), 99 - 19) << "over its whole blast";
}

}  // namespace
}  // namespace Tolvar::Eliminate
