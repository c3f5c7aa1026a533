/*
 * Makes single moves or direct hits on drawn boards and checks what they count toward the goals,
 * how the level's state changes and how the board looks afterwards. Tests of single effects draw a
 * board and hit its grids; those that depend on moves or on the level's end start it through
 * DrawPlaying. Goals and Legend are filled before drawing.
 */
#include "board/rules/EliminateApi.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

/// What a level asks for, and what counts for it.
struct Goal : BoardFixture {
    Goal() {
        Legend['#'] = "woodbox1";
        Legend['W'] = "woodbox2";
    }
    // Each hit takes an index of its own, then gets 60 ticks to play out before the board settles,
    // so callers can read the result at once.
    void Hit(GridPosition pPlace) {
        Env->EliminateApi->EliminateGrid(
            Grid(pPlace), {.Reason = EliminateReason::Row, .EliIndex = Env->EliminateApi->NextEliminateIndex()});
        Run(60);
        Settle();
    }
    // Sets the number of moves and puts the level in the running state, which tests of moves and
    // endings need. Draw comes first, because the step counter and the state changed here are
    // those of the board it makes.
    void DrawPlaying(const Rows& pRows, int pMoves) {
        Draw(pRows);
        Env->Context.Get<StepMgr>() = {pMoves, pMoves, 0};
        Env->LogicApi->InitEliminateDataRecorder();
        Env->LogicApi->SetLevelState(LevelState::Running);
        Run(10);
    }
};

TEST_F(Goal, DecidesHowALevelEnds) {
    const struct {
        const char* Goals;
        int Moves;
        LevelState End;
    } cases[] = {
        {R"("normal1 3")", 2, LevelState::Success}, {R"("normal1 4")", 2, LevelState::Running},
        {R"("normal1 4")", 1, LevelState::NoStep},  {R"("normal1 3", "woodbox1 1")", 1, LevelState::NoStep},
        {R"("normal1 0")", 2, LevelState::Running},  // as many as the moves allow
        {R"("normal1 0")", 1, LevelState::Success},
    };
    for (const auto& each : cases) {
        Goals = each.Goals;
        DrawPlaying({"..1#", "1124"}, each.Moves);
        // The 1 from above lands beside the two 1s of the bottom row and makes three: a goal of 3
        // is met, one of 4 is not. The box at the top right touches none of them, so its goal
        // stays open.
        Swap({0, 2}, {1, 2});
        Run(120);
        EXPECT_EQ(Env->LogicApi->GetLevelState(), each.End) << each.Goals << ", moves: " << each.Moves;
    }
}

TEST_F(Goal, ReachedWithABoosterEndsThePlayAsWell) {
    Goals = R"("woodbox1 1")";
    DrawPlaying({"#.12"}, 9);
    ASSERT_TRUE(Env->InputApi->AllowInputFrameLoop());
    Env->LogicApi->SelectMagic(1);
    Env->InputApi->UseMagic(PlaceOf({0, 0}));
    // Input has to stay locked at every tick between the booster and the win, or another move
    // could begin in a level that is already decided. After 200 ticks the loop gives up and the
    // check below fails.
    for (int i = 0; i < 200 && Env->LogicApi->GetLevelState() != LevelState::Success; ++i) {
        Run(1);
        ASSERT_FALSE(Env->InputApi->AllowInputFrameLoop()) << "tick " << i;
    }
    EXPECT_EQ(Env->LogicApi->GetLevelState(), LevelState::Success);
}

TEST_F(Goal, WeighsWhatIsLeft) {
    Legend['B'] = "bird";
    Legend['p'] = "puffer2(1)";
    Legend['q'] = "puffer3(1)";
    Legend['m'] = "mole2";
    Legend['c'] = "cabinet9";
    // W has two layers and # has one, so the first board holds 7. A goal of two boxes weighs 4,
    // the two thickest, while a goal of nine takes all 7.
    const struct {
        const char* Goals;
        Rows Board;
        int Layers;
    } cases[] = {
        {R"("woodbox1 2")", {"WWW#"}, 4},  // no more than are asked for
        {R"("woodbox1 9")", {"WWW#"}, 7},
        {R"("bird 3")", {"B", "1", "1"}, 2 + 2 * 8},  // down to the floor, and those still to come
        {R"("puffer1 2")", {"pq"}, 0},                // 2.5 of 5, to the even number
        {R"("cabinet9 8")", {"cc", "cc"}, 9},
        {R"("coin 9")", {"12"}, 0},
        {R"("purplegrass1 3")", {"m.oo"}, 3 * 2 + 3 * 3 + 1 - 1 - 1},  // sand to be thrown, and the mole's hits
    };
    for (const auto& each : cases) {
        Goals = each.Goals;
        Draw(each.Board);
        EXPECT_EQ(Env->LogicApi->GetRemainGoalsLayers(), each.Layers) << each.Goals;
    }
}

TEST_F(Goal, BirdsAreCollectedAtExits) {
    Legend['B'] = "bird";
    Legend['e'] = "normal3 exit";
    Goals = R"("bird 2")";
    Draw({"B.", "1B", "e2"});
    Hit({0, 0});
    EXPECT_EQ(Read(), "o.\nBB\n12");
    EXPECT_EQ(Env->LogicApi->GetRemainGoalTotalCnt(), 2);
    // Clearing the 1 drops the first bird onto the exit. Once it has gone the second slides in
    // from the right and leaves too.
    Hit({0, 0});
    EXPECT_EQ(Read(), "o.\noo\no2") << "one after the other";
    EXPECT_EQ(Env->LogicApi->GetRemainGoalTotalCnt(), 0);
}

TEST_F(Goal, CollectorsTakeTheirShareInTurn) {
    // Of the last two numbers the first is how many boxes the blind takes and the second is its
    // turn: C goes first and takes two, then B takes one.
    Legend['B'] = "normal4 persiennes(1,1,woodbox1,1,2)";
    Legend['C'] = "normal5 persiennes(1,1,woodbox1,2,1)";
    Goals = R"("persiennes 2")";
    Draw({"B.C.###W"});
    Hit({0, 4});
    // C has one box left to take, and Read shows a blind in that state as B.
    EXPECT_EQ(Read(), "B.B.o##W");
    Hit({0, 5});
    EXPECT_EQ(Read(), "B.5.oo#W") << "its second";
    Hit({0, 7});
    EXPECT_EQ(Read(), "B.5.oo##") << "only what is gone is collected";
    Hit({0, 7});
    EXPECT_EQ(Read(), "4.5.oo#o");
    EXPECT_TRUE(Env->LogicApi->CheckGoalIsAllCompleted());
    Hit({0, 6});
    EXPECT_EQ(Read(), "4.5.oooo") << "nobody wants it";
}

TEST_F(Goal, GrassIsNotDoneBeforeTheFlowerBedsThatPlantMore) {
    Legend['g'] = "purplegrass1";
    Legend['x'] = "parterre1";
    Goals = R"("parterre5 1", "purplegrass1 1")";
    Draw({"ooooo.g", "oxxoo.g", "oxxoo.."});
    const auto leftAfter = [&](GridPosition pPlace) {
        Hit(pPlace);
        return Env->LogicApi->GetRemainGoalTotalCnt();
    };
    EXPECT_EQ(leftAfter({1, 6}), 1) << "the flower bed";
    // Taken before the flower bed is hit: the number of goals left then rises from 1 to 12, yet
    // the layers have to fall.
    const int layers = Env->LogicApi->GetRemainGoalsLayers();
    EXPECT_EQ(leftAfter({0, 1}), 12) << "its grass";
    EXPECT_LT(Env->LogicApi->GetRemainGoalsLayers(), layers) << "or players would hear that most is still to do";
    EXPECT_EQ(leftAfter({2, 6}), 11) << "older grass still counts";
}

TEST_F(Goal, ThrowersCloseWhenNothingIsLeftToThrow) {
    Legend['s'] = "suitcase1";
    Legend['S'] = "suitcase3";
    Legend['j'] = "jewelry";
    Goals = R"("jewelry 3")";
    Draw({"ss.123"});
    Hit({0, 0});
    EXPECT_EQ(Read(), "Ss.jjj");
    // Three jewels already lie on the board for a goal of three, so this suitcase has nothing to
    // throw.
    Hit({0, 1});
    EXPECT_EQ(Read(), "Ss.jjj");
}

TEST_F(Goal, TortoisesOpenForTheLastMove) {
    Legend['t'] = "tortoise";
    Legend['T'] = "tortoise2";
    Goals = R"("tortoise 9")";
    const auto afterMoveOf = [&](int pMoves) {
        DrawPlaying({"..1...", "1124tT"}, pMoves);
        Swap({0, 2}, {1, 2});
        Run(60);
        // A row is six characters and a line break, so 7 + 4 = 11 is the fifth column of the
        // bottom row, where the tortoises stand.
        return Read().substr(11);
    };
    EXPECT_EQ(afterMoveOf(3), "Tt");
    EXPECT_EQ(afterMoveOf(2), "tt");
    // One move is left here; taking away nine stops at 0 and does not go below it.
    Env->LogicApi->AddStep(-9, false);
    EXPECT_EQ(Env->LogicApi->GetRemainStep(), 0);
}

TEST_F(Goal, StrengthTestersAreHitInEveryMoveOrRecover) {
    Legend['x'] = "punchstrengthtester4(0,1)";
    Goals = R"("punchstrengthtester1 1")";
    DrawPlaying({"xxx...1.", "xxx.1124"}, 9);
    const auto hp = [&] { return Env->Context.EntityOf<BigCell>()->Get<Hp>().Value; };
    Hit({0, 0});
    Hit({0, 0});
    EXPECT_EQ(hp(), 2);
    // This match lies away from the tester, so the move passes without a hit on it and gives one
    // hit point back.
    Swap({0, 6}, {1, 6});
    Run(60);
    EXPECT_EQ(hp(), 3);
    for (int left = 3; left > 0; --left) {
        Hit({0, 0});
    }
    EXPECT_EQ(std::ranges::count(Read(), 'f'), 2) << "the next prize, after bombs: " << Read();
    EXPECT_EQ(Env->LogicApi->GetRemainGoalTotalCnt(), 0);
}

}  // namespace
}  // namespace Tolvar::Eliminate
