/*
 * Draws small boards as rows of characters, lets the pieces drop until they rest, and compares
 * what is left with an expected picture. Pictures run from the top row down, while grid positions
 * count rows from the bottom. Legend, Goals and Refill are set before the board that needs them is
 * drawn. Some tests step or query the environment directly, where a single tick or grid matters.
 */
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

struct Falling : BoardFixture {
    std::string Fall(const Rows& pRows) {
        Draw(pRows);
        Settle();
        return Read();
    }
};

TEST_F(Falling, FindsItsWay) {
    Legend['#'] = "woodbox2";
    EXPECT_EQ(Fall({"1", "2", "o", "o"}), "o\no\n1\n2");
    EXPECT_EQ(Fall({"12", "3o", "4o"}), "oo\n31\n42") << "down first, then aside";
    EXPECT_EQ(Fall({"o1o", "o#o"}), "ooo\n1#o") << "to the left before the right";
    EXPECT_EQ(Fall({"1#", "#o"}), "o#\n#1") << "between obstacles";
    EXPECT_EQ(Fall({".1.", ".#o", "..o"}), "o.\n#o\n.1");
    EXPECT_EQ(Fall({"1.-", "#o#"}), "o.-\n#1#") << "a special piece leaves the place to others";
    EXPECT_EQ(Fall({"1.-", "~o#"}), "1.o\no-#") << "but not to one that can never take it";
}

TEST_F(Falling, ComesToRestWhereThePortalsLeadInACircle) {
    Legend['a'] = "any in(1)";
    Legend['b'] = "normal1 out(1)";
    Legend['c'] = "any in(2)";
    Legend['d'] = "normal2 out(2)";
    // In the first board a piece that leaves b drops one row, slides aside into a and would come
    // out at b again.
    for (const Rows& rows : {Rows{"b.", "o.", ".a"}, Rows{"d.", "o.", "a.", "cb"}}) {  // aside, or past a full one
        Draw(rows);
        const size_t pieces = Env->Context.Count<Cell>();
        Run(5000);
        EXPECT_TRUE(Env->FallDownApi->State.IsBoardStable) << rows[0];
        EXPECT_EQ(Env->Context.Count<Cell>(), pieces);
    }
}

TEST_F(Falling, GoesThroughPortalsAndExits) {
    Legend['i'] = "normal1 in(1)";
    Legend['e'] = "out(1)";
    EXPECT_EQ(Fall({"2..", "i..", "..e", "..o"}), "o..\no..\n..2\n..1");
    Legend['B'] = "bird";
    Legend['v'] = "exit";
    Goals = R"("bird 2")";
    EXPECT_EQ(Fall({"1B", "Bv"}), "oo\nB1");
    EXPECT_EQ(Env->LogicApi->GetRemainGoalTotalCnt(), 1);
}

TEST_F(Falling, KnowsWhatWillGiveWay) {
    Draw({"1", "2", "3"});
    // Row 0 is the bottom, so this is the 3, two places below the 1 that is asked about first.
    Grid({0, 0}).Add<EliminatingCell>();
    EXPECT_TRUE(Env->FallDownApi->CheckDownIsEliminating(Grid({2, 0})));
    EXPECT_FALSE(Env->FallDownApi->CheckDownIsEliminating(Grid({0, 0})));
}

TEST_F(Falling, StatesCanBePlanned) {
    using enum FallingStateType;
    Draw({"1"});
    Grid({0, 0}).Add<ChangeFallingState>({.TargetFrame = 1, .ChangeState = FallingLeft, .TargetFrame2 = 3});
    std::vector<FallingStateType> states;
    for (int i = 0; i < 5; ++i) {
        Run(1);
        states.push_back(Grid({0, 0}).Get<FallingState>().Value);
    }
    // The first change shows after the second tick and the next after the fourth; the plan is then
    // taken off the piece.
    EXPECT_THAT(states, testing::ElementsAre(FallDown, FallingLeft, FallingLeft, FallingCompleted, FallingCompleted));
    EXPECT_FALSE(Grid({0, 0}).Has<ChangeFallingState>());
}

TEST_F(Falling, NewPiecesFillTheBoard) {
    Refill = R"("normal1 1")";
    EXPECT_EQ(Fall({"o", "2", "o"}), "1\n1\n2");

    Legend['#'] = "woodbox4";
    Goals = R"("woodbox1 3")";
    // By weight 50 of 52 new pieces would be boxes. One box is drawn already, so the goal of 3
    // lets in just two more for the eleven empty places.
    Refill = R"("normal4 1", "woodbox4 50", "normal5 1")";
    Fall({"oooo", "#ooo", "oooo"});
    int boxes = 0;
    Env->LogicApi->EachGrid([&](const Entity& pGrid) { boxes += LogicApi::MidType(pGrid) == CellType::Woodbox; });
    EXPECT_EQ(boxes, 3) << "no more than the goal asks for";
}

}  // namespace
}  // namespace Tolvar::Eliminate
