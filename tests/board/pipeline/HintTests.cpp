/*
 * Checks which moves the game finds on a board, which one it shows first, and what happens where
 * there is none. TryFindHints collects moves of the kinds its flags ask for, and SelectHints puts
 * its choice in State.Shown. A running level that allows hints rearranges a board without moves by
 * itself, and opening a level or giving rewards has to leave the player a move.
 */
#include "board/rules/HintApi.h"
#include "board/rules/RewardApi.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

struct Hints : BoardFixture {
    /// The first move that a player is shown who waits: what it does, and the piece that moves.
    std::pair<HintType, GridPosition> Shown(const Rows& pRows) {
        Draw(pRows);
        const auto moves = Env->HintApi->TryFindHints({.SingleProps = true, .TwoProps = true, .All = true});
        if (!Env->HintApi->SelectHints(moves)) {
            return {};
        }
        const HintData& first = Env->HintApi->State.Shown.front();
        // Made relative to the drawing's lower left grid, so expectations do not depend on where
        // the board lies in its field.
        return {first.HintType, first.CurPos - PlaceOf({0, 0})};
    }
};

TEST_F(Hints, ShowTheBestMove) {
    using enum HintType;
    Legend['#'] = "woodbox1";
    const auto shows = [](HintType pType, GridPosition pPiece) { return std::pair(pType, pPiece); };
    // The 1 moves down between the others and makes five in a row, which outranks the pair bb
    // below.
    EXPECT_EQ(Shown({"..1..", "11211", "bb45."}), shows(Synthetise_Rainbow, {2, 2}));
    EXPECT_EQ(Shown({"-f.", "113", "321"}).first, Trigger_FlyLine) << "two special pieces before a plain match";
    EXPECT_EQ(Shown({"1.11", "3233", "5244"}), shows(Synthetise_Normal, {1, 0}));
    EXPECT_EQ(Shown({"-2", "34"}), shows(Trigger_Row, {1, 0})) << "when there is nothing else";
    EXPECT_EQ(Shown({"1......2", "31143224", "......#."}), shows(Synthetise_Normal, {2, 7})) << "beside an obstacle";
}

TEST_F(Hints, ALoneRainbowIsAMoveForMachinesOnly) {
    Draw({"r.1", "23."});
    EXPECT_TRUE(Env->HintApi->TryFindHints({.SingleProps = true}).empty());
    EXPECT_EQ(Env->HintApi->TryFindHints({.SingleProps = true, .IsAIUse = true}).size(), 1u);
}

TEST_F(Hints, ADeadBoardIsShuffled) {
    Legend['#'] = "woodbox1";
    Draw({"1.1#1", "23232", "4.5.4"});
    Env->AllowHint = true;
    Env->LogicApi->SetLevelState(LevelState::Running);
    EXPECT_TRUE(Env->HintApi->TryFindHints({}).empty());
    std::string before = Read();
    Run(600);
    std::string after = Read();
    EXPECT_FALSE(Env->HintApi->TryFindHints({}).empty());
    // Index 3 is the box in the top row, which must stay where it is. The sorted strings then show
    // that the pieces only changed places.
    EXPECT_EQ(after[3], '#');
    EXPECT_NE(after, before);
    std::ranges::sort(before);
    std::ranges::sort(after);
    EXPECT_EQ(after, before) << "nothing is lost";

    // No colour occurs three times here, so no order of the pieces can lead to a match.
    Draw({"12.34", "5...5"});
    EXPECT_FALSE(Env->HintApi->TryGetShuffleDatas(0)) << "no arrangement helps";
}

TEST_F(Hints, ALevelOpensWithAMove) {
    Draw({"1.1.1", "23232", "4.5.4"});
    EXPECT_TRUE(Env->HintApi->TryFindHints({}).empty());
    // A copy, since the next line replaces the environment through which the level is reached.
    const LevelData dead = *Env->CurLevelData;
    Env = MakeBoard(ShippedSettings(), ShippedConfigs());
    InitLogicData(*Env, dead);
    Run(1);
    EXPECT_FALSE(Env->HintApi->TryFindHints({}).empty());
}

TEST_F(Hints, RewardsSpoilNoMove) {
    Draw({"13112"});
    Run(1);
    EXPECT_FALSE(Env->RewardApi->TryGiveRewards({1002, 1002, 1002, 1002, 1002, 1002})) << "no room";
    // Swapping the first two pieces lines up three 1s. To keep that move, the rewards have to take
    // the places of the 3 and the 2.
    EXPECT_TRUE(Env->RewardApi->TryGiveRewards({1002, 1005}));
    Settle();
    EXPECT_EQ(Read(), "1b11b");

    Draw({"1.2"});
    Run(1);
    Env->RewardApi->GiveProp(CellType::Fly);
    Settle();
    EXPECT_THAT(Read(), testing::AnyOf("f.2", "1.f"));
}

}  // namespace
}  // namespace Tolvar::Eliminate
