/*
 * Draws small boards from text signs, hits chosen grids and compares the board, the goal counts or
 * single cells with what the obstacles should leave. `After` does the whole round of drawing,
 * hitting and reading, while tests that need hits within one tick call `EliminateGrid` themselves.
 * Legend and Goals keep their entries from one drawing to the next within a test, so later cases
 * rely on signs set earlier. Rows are written from the top, but row 0 is the bottom one.
 */
#include "board/rules/EliminateApi.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

struct Obstacles : BoardFixture {
    // Takes a new index for each call, so that repeated hits on one grid are separate
    // eliminations, and returns only after the board has settled. The next hit therefore meets the
    // result of this one.
    void Hit(GridPosition pPlace, EliminateReason pReason = EliminateReason::Row, ColorType pColor = ColorType::None) {
        Env->EliminateApi->EliminateGrid(
            Grid(pPlace), {.Reason = pReason, .Color = pColor, .EliIndex = Env->EliminateApi->NextEliminateIndex()});
        Run(60);
        Settle();
    }
    std::string After(const Rows& pRows, std::initializer_list<GridPosition> pHits) {
        Draw(pRows);
        Env->LogicApi->InitCloudCtrls();  // as when a level opens
        for (const GridPosition place : pHits) {
            Hit(place);
        }
        return Read();
    }
    /// Of a goal of 99.
    int Collected(int pGoalId) { return 99 - Env->Context.Get<GoalMgr>().Data.At(pGoalId); }
};

// Each case hits only {0, 0}, even if the obstacle covers several grids. `Gives` is what all hits
// together add to the goal: cabinet10 takes 10 hits but counts 8, so the goal goes from 99 to 91.
TEST_F(Obstacles, TakeTheirHitsAndGiveTheirGoal) {
    const struct {
        std::string Cell;
        Rows Board;
        int Hits;
        std::string Goal;
        int Gives = 1;
        std::string Left = "o";  ///< where it was hit
    } cases[] = {
        {"woodbox3", {"x"}, 3, "woodbox1"},
        {"coin", {"x"}, 1, "coin"},
        {"bottle2", {"x"}, 2, "bottle1"},
        {"coco2", {"x"}, 2, "coco1"},
        {"walrus4", {"x"}, 4, "walrus1"},
        {"jewelry", {"x"}, 1, "jewelry"},
        {"popcorn2", {"x"}, 2, "popcorn1"},
        {"barrelbomb2", {"x"}, 2, "barrelbomb1"},
        {"sandwich1", {"x"}, 1, "sandwich1"},
        {"tortoise", {"x"}, 1, "tortoise"},
        {"woodboxred2", {"x"}, 2, "woodboxred1"},
        {"normal1 newcloud2", {"x"}, 2, "newcloud1", 1, "1"},
        {"normal1 jelly3(1)", {"x"}, 3, "jelly1", 1, "1"},
        {"normal1 chain2", {"x"}, 2, "chain1", 1, "1"},
        {"tile2", {"x"}, 2, "tile1"},
        {"purplegrass2", {"x"}, 2, "purplegrass1"},
        {"ice3", {"x"}, 3, "ice1"},
        {"cabinet10", {"xx", "xx"}, 10, "cabinet9", 8},
        {"dolphin3(0,1)", {"xx"}, 3, "dolphin1"},
        {"sharkcage5", {"xx", "xx"}, 5, "sharkcage5"},
        {"lightbox8", {"xx", "xx"}, 8, "lightbox8"},
        {"jellyfish6(1234,1)", {"xxx", "xxx", "xxx"}, 6, "jellyfish6", 6},
        {"rocket6(4321,1)", {"xx", "xx"}, 6, "rocket4", 4},
        {"punchstrengthtester6(0,1)", {"xxx", "xxx"}, 6, "punchstrengthtester1"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.Cell);
        Legend['x'] = each.Cell;
        Goals = "\"" + each.Goal + " 99\"";
        Rows board = each.Board;
        board[0] += "....2";  // something for rockets and bombs to find
        Draw(board);
        // The goal is set by name but counted under a number. It is the only goal, so entry 0 has
        // that number.
        const int goal = Env->Context.Get<GoalMgr>().Data.EntryAt(0).first;
        for (int hit = 1; hit <= each.Hits; ++hit) {
            Hit({0, 0});
        }
        EXPECT_EQ(Collected(goal), each.Gives);
        // After the last line break comes row 0, whose first sign is the grid that was hit. Covers
        // such as chain2 leave their piece behind, hence "1" instead of "o" there.
        EXPECT_EQ(Read().substr(Read().rfind('\n') + 1).substr(0, 1), each.Left);
    }
}

TEST_F(Obstacles, TakeTheirGroupAlong) {
    Legend['p'] = "puffer1(1)";
    Legend['q'] = "puffer1(2)";
    // The q is reached as a neighbour and only drops to a p, which ends the spread. The last p
    // stands beyond the gap and is not reached.
    EXPECT_EQ(After({"pppq.p"}, {{0, 0}}), "ooop.p") << "a shoal pops from neighbour to neighbour";

    Legend['j'] = "jelly1";
    Legend['J'] = "jelly1(1)";
    Goals = R"("jelly1 99")";
    EXPECT_EQ(After({"jjj2J"}, {{0, 0}}), "oJJ2J");
    EXPECT_EQ(After({"jjj2J"}, {{0, 4}}), "ooo2o") << "with the last octopus";

    Legend['i'] = "ice1";
    Legend['m'] = "ice1 mermaid(1,1)";
    Goals = R"("mermaid 99")";
    EXPECT_EQ(After({"mm2i.i"}, {{0, 0}}), "oi2i.i");
    EXPECT_EQ(After({"mm2i.i"}, {{0, 0}, {0, 1}}), "oo2o.o") << "with the last mermaid";

    Legend['s'] = "sushi2(1)";
    Legend['S'] = "sushi1";
    Goals = R"("sushi2 99")";
    EXPECT_EQ(After({"sss.s"}, {{0, 0}, {0, 1}, {0, 2}}), "SSS.s");
    EXPECT_EQ(After({"sss.s"}, {{0, 0}, {0, 1}, {0, 2}, {0, 4}}), "ooo.o") << "with the last one";

    Legend['h'] = "divinghelmet";
    Goals = R"("divinghelmet 3")";
    // Hits on different helmets add up towards the one goal of 3. Two hits leave the board as it
    // is; the third clears both helmets, including the one it did not strike.
    EXPECT_EQ(After({"hh.h"}, {{0, 0}, {0, 0}}), "hh.h");
    EXPECT_EQ(After({"hh.h"}, {{0, 0}, {0, 0}, {0, 3}}), "oo.o") << "once all their fish are out";

    Legend['c'] = "cloud1(1,1)";
    Legend['C'] = "cloud1(2,1)";
    Goals = R"("cloud1 99")";
    EXPECT_EQ(After({"cCc"}, {{0, 0}}), "oCC");
    EXPECT_EQ(After({"cCc"}, {{0, 0}, {0, 2}}), "ooo") << "the middle goes last";
    Legend['n'] = "normal1 newcloud1";
    EXPECT_EQ(After({"cnCc"}, {{0, 3}}), "onCC") << "the others close up, but cover nothing else";
}

TEST_F(Obstacles, ThrowAndPlant) {
    Legend['w'] = "suitcase1";
    Legend['W'] = "suitcase3";
    Legend['j'] = "jewelry";
    Goals = R"("jewelry 3")";
    EXPECT_EQ(After({"w.123"}, {{0, 0}}), "W.jjj") << "jewels, and it closes again";

    Legend['m'] = "mole1";
    Legend['M'] = "mole3";
    Legend['g'] = "purplegrass1";
    Legend['G'] = "purplegrass2";
    Goals = R"("purplegrass1 3")";
    EXPECT_EQ(After({"m.ooo"}, {{0, 0}}), "M.ggg");

    Legend['d'] = "popcornmachine1";
    Legend['D'] = "popcornmachine3";
    Legend['p'] = "popcorn1";
    Goals = R"("popcorn1 3")";
    EXPECT_EQ(After({"d.123"}, {{0, 0}}), "D.ppp");
    EXPECT_EQ(After({"d.1pp"}, {{0, 0}}), "D.ppp") << "others make room";
    Legend['#'] = "woodbox1";
    // The box leaves two places for three popcorns, and then not even these two are used: 1 and 2
    // stay, although the machine still changes to D.
    EXPECT_EQ(After({"d.12#"}, {{0, 0}}), "D.12#") << "but not other obstacles";

    Legend['s'] = "sandwich2";
    Legend['S'] = "sandwich1";
    Goals = R"("sandwich1 9")";
    EXPECT_EQ(After({"s.12"}, {{0, 0}}), "o.SS") << "two halves";
    EXPECT_EQ(After({"sS"}, {{0, 0}}), "SS") << "another one makes room";

    Legend['N'] = "nest1(1,1)";
    Legend['B'] = "bird";
    Goals = R"("bird 4")";
    // Four birds for a goal of 4: the upper row keeps three, and the one that replaced the 1 in
    // column 2 slips down to column 1, which the nest has left free.
    EXPECT_EQ(After({"NN1234", "NN2345"}, {{0, 0}}), "oooBBB\noB2345") << "birds, the first of which falls";

    Legend['x'] = "parterre1";
    Goals = R"("parterre5 1", "purplegrass1 0")";
    // The flower bed covers columns 1 and 2 of rows 0 and 1, and grass grows on it and one grid
    // around, as far as the board goes: 4 columns by 3 rows. Its goal starts at 0 and grows with
    // each planted grid, so 12 remain, or 11 when a tile keeps one grid bare.
    EXPECT_EQ(After({"ooooo", "oxxoo", "oxxoo"}, {{0, 1}}), "GGGGo\nGGGGo\nGGGGo");
    EXPECT_EQ(Env->LogicApi->GetRemainGoalTotalCnt(), 12);
    Legend['i'] = "tile1";
    EXPECT_EQ(After({"ooioo", "oxxoo", "oxxoo"}, {{0, 1}}), "GGiGo\nGGGGo\nGGGGo") << "not on tiles";
    EXPECT_EQ(Env->LogicApi->GetRemainGoalTotalCnt(), 11);

    Legend['t'] = "stamp1";
    Legend['a'] = "stampalbum(1,1)";
    Goals = R"("stampalbum 1")";
    EXPECT_EQ(After({"t2t3aa"}, {{0, 0}}), "o2t3aa");
    EXPECT_EQ(After({"t2t3aa"}, {{0, 0}, {0, 2}}), "o2o3oo") << "complete";
}

TEST_F(Obstacles, DoAsTheirKindDoes) {
    Legend['b'] = "barrelbomb1";
    Legend['#'] = "woodbox1";
    EXPECT_EQ(After({"#####b#####"}, {{0, 5}}), "####ooo####");

    Legend['F'] = "sunflower2(2,1)";
    Legend['f'] = "sunflower1";
    Goals = R"("sunflower7 9")";
    // The grid given up is the far end in column 3, not the one that was hit, so a second hit on
    // {0, 0} still finds the flower.
    EXPECT_EQ(After({"FFFF2"}, {{0, 0}}), "fffo2") << "it gets shorter";
    EXPECT_EQ(After({"FFFF2"}, {{0, 0}, {0, 0}}), "oooo2");

    Legend['c'] = "crab1";
    Legend['C'] = "crab2(1)";
    Goals = R"("crab1 1")";
    // The crab can only go between columns 0 and 1, as the box and the gap shut it in. A grid that
    // is hit without the crab's last stand keeps or loses its cover on the way; once the goal of 1
    // is met, the cover beyond the gap goes too.
    EXPECT_EQ(After({"cC#.c"}, {{0, 1}}), "cc#.c") << "the crab flees";
    EXPECT_EQ(After({"cC#.c"}, {{0, 1}, {0, 0}}), "oc#.c") << "and back";
    EXPECT_EQ(After({"cC#.c"}, {{0, 1}, {0, 0}, {0, 1}}), "oo#.o") << "until it is caught, and all is cleared";

    Legend['h'] = "divinghelmet";
    EXPECT_EQ(After({"h1"}, {{0, 0}}), "h1") << "nobody asks for it";

    Legend['r'] = "woodboxred1";
    Draw({"r"});
    Hit({0, 0}, EliminateReason::ColorRound, ColorType::Color2);
    EXPECT_EQ(Read(), "r");
    Hit({0, 0}, EliminateReason::ColorRound, ColorType::Color1);
    EXPECT_EQ(Read(), "o");

    Legend['R'] = "rocket6(4321,1)";
    Legend['w'] = "walrus4";  // for rockets to find
    Goals = R"("rocket4 99")";
    After({"RR.ww", "RR.ww"}, {{0, 0}, {0, 0}});  // opened
    const int rockets = Env->Context.Get<GoalMgr>().Data.EntryAt(0).first;
    // The second match has the same colour and must add nothing: the count is 1 after both rounds.
    for (int match = 0; match < 2; ++match) {
        Hit({0, 0}, EliminateReason::ColorRound, ColorType::Color2);
        EXPECT_EQ(Collected(rockets), 1) << "a match fires the rocket of its colour";
    }
}

TEST_F(Obstacles, CrabsFleeInTurn) {
    Legend['c'] = "crab1";
    Legend['C'] = "crab3(1)";
    Goals = R"("crab1 9")";
    Draw({"cCc", "C.C"});
    const std::vector<GridPosition> hit = {{0, 0}, {0, 2}, {1, 1}};
    // All three hits are given before the next tick, so the crabs have to share out the free
    // places among themselves. `Hit` would settle the board after each one and let them flee one
    // by one.
    for (const GridPosition place : hit) {
        Env->EliminateApi->EliminateGrid(Grid(place), {.Reason = EliminateReason::Row});
    }
    Run(1);
    // The one on top has a choice until the right one flees; the left one comes next, and takes the last place.
    std::vector<GridPosition> crabs;
    for (const Entity& cell : Env->Context.Each<IsHasCrab>()) {
        crabs.push_back(cell.Get<GridPos>().Value);
    }
    EXPECT_THAT(crabs, testing::UnorderedElementsAre(PlaceOf({1, 0}), PlaceOf({1, 1}), PlaceOf({1, 2})));
}

TEST_F(Obstacles, ACrabAtRestIsCaughtOnItsLastPlace) {
    Legend['c'] = "crab1";
    Legend['C'] = "crab3(1)";
    Goals = R"("crab1 9")";
    Draw({"Cc"});
    // Only one tick passes between the hits, where `Hit` would wait until everything is at rest.
    // The counter then falls from 9 to 8, while {0, 0} still has its crab cell.
    for (const GridPosition place : {GridPosition{0, 0}, GridPosition{0, 1}}) {  // it flees, and has just arrived
        Env->EliminateApi->EliminateGrid(Grid(place), {.Reason = EliminateReason::Row});
        Run(1);
    }
    EXPECT_EQ(Env->Context.Get<CrabCtrl>().CrabCount, 8);
    EXPECT_EQ(LogicApi::MidType(Grid({0, 0})), CellType::Crab);
}

TEST_F(Obstacles, ActBetweenMoves) {
    // New pieces are 4 and 5 only, so they cannot complete a match with the 1, 2 and 3 that are
    // drawn.
    Refill = R"("normal4 1", "normal5 1")";
    Legend['t'] = "tortoise";
    Legend['T'] = "tortoise2";
    Legend['d'] = "magicdove1";
    Legend['D'] = "magicdove2";
    Legend['b'] = "bunny(0,1)";
    Legend['J'] = "jellyfish6(1234,1)";
    Goals = R"("tortoise 1", "magicdove1 9", "bunny 1", "jellyfish6 9")";
    Draw({"1.33.JJJ", "2.td.JJJ", "1.3b.JJJ", "1..1.123"});
    Swap({2, 0}, {3, 0});  // far from them
    Run(200);
    // A row takes 8 signs and a line break, so the second line starts at 9, and 11 is its column
    // 2, where "td" was drawn.
    EXPECT_EQ(Read().substr(11, 2), "TD") << "closed";
    const Entity& fish = *Env->Context.EntityOf<JellyFishData>();
    EXPECT_EQ(fish.Get<JellyFishData>().Color, ColorType::Color2);
    Swap({0, 0}, {0, 1});  // taken back: no move
    Run(200);
    EXPECT_EQ(Read().substr(11, 2), "TD");
    EXPECT_EQ(fish.Get<JellyFishData>().Color, ColorType::Color2);

    Draw({"1..", "2.3", "1.b", "1.4"});
    Swap({2, 0}, {3, 0});
    Run(200);
    EXPECT_EQ(LogicApi::MidType(Grid({2, 2})), CellType::Bunny) << "a step back up";

    Legend['#'] = "woodbox4";
    // The swap makes three 1s in row 1, below the box in row 2. The bunny starts in row 3 and must
    // still climb to row 4.
    Draw({"..5", "..b", "..#", "112", "..1"});
    Swap({0, 2}, {1, 2});
    Run(200);
    EXPECT_EQ(LogicApi::MidType(Grid({4, 2})), CellType::Bunny) << "whatever happens below an obstacle";
}

}  // namespace
}  // namespace Tolvar::Eliminate
