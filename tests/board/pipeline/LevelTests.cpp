/*
 * Follows a level from a drawing in text to a board that can be played. ParseLevelText turns the
 * drawing into the file's message, and ReadLevel decodes the serialized message and refuses levels
 * that the rules could not handle. Draw and Read wrap these two steps, so a test can spoil the
 * message in between. The shipped levels are read from a folder relative to the working directory,
 * then searched for each element and goal, played with random moves and checked for goals that
 * cannot be met.
 */
#include "board/model/components/Managers.h"
#include "board/pipeline/Boards.h"
#include "board/pipeline/LevelFile.h"
#include "board/pipeline/LevelText.h"
#include "board/pipeline/PoolLists.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "engine/core/Data.h"
#include "engine/core/Files.h"
#include "framework/util/RuntimeUtil.h"
#include "tools/ShippedTables.h"

#include <gmock/gmock.h>

#include <set>

using testing::ElementsAre;
using testing::HasSubstr;
using ZelFramework::Scheme::CellScheme;
using ZelFramework::Utility::RuntimeUtil::SerializePB;

namespace Tolvar::Eliminate {
namespace {

class Levels : public testing::Test {
protected:
    // The tables are loaded at the first call and stay until the program ends, so the reference
    // handed out remains valid in every test.
    static const CellScheme& Cells() {
        static const auto tables = SchemeTables().Load();
        return *tables->GetScheme<CellScheme>(ZelFramework::HEnum::SchemeType::Cell);
    }
    // pMembers is pasted right in front of "board", so it has to be empty or end with a comma. It
    // comes after the default members; tests that pass their own "goals" rely on the later ones
    // counting.
    static Files::LevelData Draw(std::string_view pMembers, std::string_view pBoard) {
        return ParseLevelText(R"({"moves": 9, "colors": 3, "goals": ["normal1 9"], )" + std::string(pMembers) +
                                  R"( "board": [)" + std::string(pBoard) + "]}",
                              "test", Cells());
    }
    // Goes through serialized bytes, so decoding is tested together with the checks on the
    // content.
    static LevelData Read(const Files::LevelData& pLevel) {
        return ReadLevel(SerializePB(pLevel, true), *ShippedConfigs());
    }
};

TEST_F(Levels, ADrawnBoardReadsAsItIsDrawn) {
    const LevelData level = Read(Draw(R"~("legend": {
            "#": "woodbox2", "i": "any(2) ice3", "P": "puffer5(1)", "C": "cabinet9", "D": "dolphin2(0,1)",
            "a": "any in(1)", "b": "any out(1)", "e": "any exit", "s": "any spawn(birds)",
            "B": "any persiennes(1,2,woodbox1,7,3)"
        }, "tables": {"birds": ["bird", "normal2 5"]},)~",
                                      R"(".*s#b",
                                         ".CCiP",
                                         ".CCDD",
                                         "~BBae")"));

    EXPECT_EQ(level.ColorCount, 3);
    EXPECT_EQ(level.CreateCellDatas.size(), 3u);
    EXPECT_EQ(level.SingleBoardHeight, 4);
    ASSERT_EQ(level.BoardDatas.size(), 1u);
    const BoardData& board = level.BoardDatas[0];
    // A board is stored at its full size of 17 rows by 13 columns, 221 grids, however small the
    // drawing is. What was not drawn becomes holes.
    EXPECT_EQ(board.GridDatas.Size(), 221u);
    // Rows count from the bottom, so the first line of this drawing is row 3 and the last is row
    // 0.
    const auto at = [&](int pRow, int pColumn) { return board.GridDatas.At({pRow, pColumn}); };
    EXPECT_FALSE(at(3, 0).IsValid);
    EXPECT_TRUE(at(0, 0).IsHideGrid);
    EXPECT_TRUE(at(3, 1).MidIsRandomColor);
    EXPECT_EQ(at(3, 3).Mid, 1090002);
    // The i of the legend spreads over two fields: its ice lies in the bottom layer, and the 2 of
    // "any(2)" becomes the parameter of the piece.
    EXPECT_EQ(at(2, 3).Bottom, 1150003);
    EXPECT_EQ(at(2, 3).MidParams, 2);
    EXPECT_EQ(at(2, 4).MidParams, 1);
    // The lower left grid holds a big cell. The cabinet covers rows 1 and 2 of columns 1 and 2, so
    // {1, 1} carries the mark and {2, 2} does not.
    EXPECT_TRUE(at(1, 1).MidIsBigCell);
    EXPECT_FALSE(at(2, 2).MidIsBigCell);
    EXPECT_EQ(at(1, 3).MidBigCellSize, 1);
    EXPECT_TRUE(at(0, 1).TopIsBigCell);
    // Size 12 is one row by two columns, written as two digits. The arguments after the size
    // follow in order: the id of woodbox1 first, the 3 last.
    EXPECT_EQ(at(0, 1).TopBigCellSize, 12);
    EXPECT_EQ(at(0, 1).TopBigCellParam.IntArg1, 1090001);
    EXPECT_EQ(at(0, 1).TopBigCellParam.IntArg3, 3);

    // New pieces come in at the top of each column, but not below a portal's exit.
    EXPECT_THAT(board.NewPoints,
                ElementsAre(GridPosition{3, 1}, GridPosition{3, 2}, GridPosition{3, 3}, GridPosition{0, 0}));
    ASSERT_EQ(board.SpecialCreateCellDatas.size(), 1u);
    EXPECT_EQ(board.SpecialCreateCellDatas[0].Position, (GridPosition{3, 2}));
    // The table lists the bird without a number, which gives it a weight of 0.
    EXPECT_EQ(board.SpecialCreateCellDatas[0].CreateCellDatas[0].Weight, 0);
    EXPECT_THAT(board.BirdExits, ElementsAre(GridPosition{0, 4}));
    // Each end of a portal is an entry of its own, so the pair a and b makes two.
    EXPECT_EQ(board.Slides.size(), 2u);
}

TEST_F(Levels, AFieldOfMoreThan17RowsBecomesSeveralBoards) {
    std::string rows = R"("*1*")";
    for (int i = 0; i < 19; ++i) {
        rows += R"(, "***")";
    }
    const LevelData level = Read(Draw(R"("legend": {"1": "normal1"},)", rows));
    // Twenty rows are divided from below: the last board is full with 17, and the 3 left at the
    // top make the first board. Its highest row is therefore row 2, where the 1 lies. New pieces
    // enter at the top of the whole field, so the second board has no spawn points.
    ASSERT_EQ(level.BoardDatas.size(), 2u);
    EXPECT_EQ(level.BoardDatas[0].GridDatas.At({2, 1}).Mid, 1010101);
    EXPECT_EQ(level.BoardDatas[0].NewPoints.size(), 3u);
    EXPECT_FALSE(level.BoardDatas[0].GridDatas.At({3, 1}).IsValid);
    EXPECT_TRUE(level.BoardDatas[1].GridDatas.At({16, 1}).IsValid);
    EXPECT_TRUE(level.BoardDatas[1].NewPoints.empty());
}

TEST_F(Levels, AMirroredBoardIsDrawnTheOtherWayRound) {
    const auto bytes = [](const char* pMembers, const char* pBoard) {
        return SerializePB(Draw(pMembers, pBoard), true);
    };
    // Both must give the same bytes, so a mirrored level differs in nothing from one drawn that
    // way. Short rows count as if filled up with holes on the right: "ePP*" turns into ".*PPe".
    // What points sideways turns as well, here the sunflower's second number from 1 to 3.
    EXPECT_EQ(bytes(R"~("mirrored": true, "legend": {"R": "sunflower2(2,1)", "P": "puffer5(1)", "e": "any exit"},)~",
                    R"("RRRR*", "..*", "ePP*", "*PP")"),
              bytes(R"~("legend": {"R": "sunflower2(2,3)", "P": "puffer5(1)", "e": "any exit"},)~",
                    R"("*RRRR", "..*..", ".*PPe", "..PP*")"));
}

TEST_F(Levels, DrawingErrorsNameTheLevel) {
    const std::pair<const char*, const char*> cases[] = {
        {R"("***", "*x*")", "the legend lacks \"x\""},
        {R"("**************")", "too wide"},
        {R"("*!*")", "there is no cell \"nothing\""},
    };
    // The level's name, "test", has to be in the message beside the problem, or nobody could tell
    // which of many levels to look at.
    for (const auto& [board, problem] : cases) {
        try {
            Draw(R"("legend": {"!": "nothing"},)", board);
            ADD_FAILURE() << board;
        } catch (const Engine::DataError& error) {
            EXPECT_THAT(error.what(), testing::AllOf(HasSubstr("test"), HasSubstr(problem)));
        }
    }
}

TEST_F(Levels, TheShippedOnesShowEveryElementAndGoal) {
    std::set<std::string> missing;
    // The digits above the last four hold the kind of a cell plus 100: for 1090002 that is 109 -
    // 100 = 9.
    const auto kindOf = [](int pCellId) { return Engine::NameOf(static_cast<CellType>(pCellId / 10000 - 100)); };
    std::set<int> missingGoals;
    // Starts with every kind and goal in the tables as missing; the levels below strike out what
    // they contain, so a newly added cell is asked for without a change here.
    for (const auto& cell : Cells().CellList) {
        missing.insert(kindOf(cell.Id));
        missingGoals.insert(cell.GoalId / 10000 - 100);
    }
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator("assets/GameData/LevelMaps")) {
        if (file.path().extension() != ".json") {
            continue;
        }
        ++count;
        const LevelData level = Read(ParseLevelText(Engine::ReadFile(file).value(), file.path().filename(), Cells()));
        for (const GoalItem& goal : level.GoalDatas) {
            missingGoals.erase(goal.CellId / 10000 - 100);
        }
        for (const BoardData& board : level.BoardDatas) {
            for (const auto& [position, grid] : board.GridDatas) {
                // A grid can hold a cell in each of these layers, so all of them are searched, not
                // just the middle one.
                for (const int cell : {grid.Widget, grid.Top, grid.Mid, grid.Bottom, grid.BottomCollection}) {
                    missing.erase(kindOf(cell));
                }
            }
        }
    }
    EXPECT_GE(count, 20);
    EXPECT_THAT(missing, ElementsAre("BombSpecial")) << "which only rules make; all others need a level";
    // Special pieces are no goals, and albums bring the goal of their stamps.
    EXPECT_THAT(missingGoals, ElementsAre(2, 3, 4, 5, 6, 7, static_cast<int>(CellType::Stamp)));
}

/// Makes any of the moves that the game would show, until the level ends. True when that wins.
bool WinsByChance(LevelData pLevel, int pSeed) {
    // Turns keeps the loop finite, since waiting for a shuffle uses up a turn but no move, and a
    // board might never offer one.
    constexpr int Turns = 100, TicksToStart = 300, TicksToShuffle = 150;
    const auto board = MakeBoard(ShippedSettings(), ShippedConfigs());
    board->AllowHint = true;
    // Runs the given ticks first and then waits for rest, so that the next search for moves does
    // not look at falling pieces.
    const auto run = [&](int pTicks) {
        for (int i = 0; i < pTicks; ++i) {
            board->LogicUpdate();
        }
        WaitUntilBoardStable(*board);
    };
    // The same seed serves the board and, below, the choice of moves, which makes a try
    // repeatable.
    pLevel.RandSeed = pSeed;
    InitLogicData(*board, pLevel);
    // The level is not set to Running by hand. The ticks that follow have to bring it there, or
    // the loop below ends at once and the try counts as lost.
    board->LogicApi->SetLevelState(LevelState::CameraAnim);
    run(TicksToStart);

    ZelFramework::Utility::HRandom chance(pSeed);
    for (int i = 0; i < Turns && board->LogicApi->GetLevelState() == LevelState::Running; ++i) {
        const auto moves = board->HintApi->TryFindHints({.SingleProps = true, .TwoProps = true, .All = true});
        if (moves.empty()) {
            // With AllowHint set, a board without moves rearranges itself; the next turn then
            // searches again.
            run(TicksToShuffle);
            continue;
        }
        const HintData& move = moves[static_cast<size_t>(chance.GetInt(0, static_cast<int>(moves.size())))];
        board->InputApi->ProcessOperation(move.CurPos, move.Dir);
        run(30);
    }
    return board->LogicApi->GetLevelState() == LevelState::Success;
}

TEST_F(Levels, TheShippedOnesCanBeWon) {
    constexpr int Tries = 20;
    for (const auto& file : std::filesystem::directory_iterator("assets/GameData/LevelMaps")) {
        if (file.path().extension() != ".json") {
            continue;
        }
        const LevelData level = Read(ParseLevelText(Engine::ReadFile(file).value(), file.path().filename(), Cells()));
        int seed = 1;
        // The first seed that wins ends the search. If none does, seed comes out as 21 and fails
        // the check below. WinsByChance takes the level by value, so each try starts from the same
        // data.
        while (seed <= Tries && !WinsByChance(level, seed)) {
            ++seed;
        }
        EXPECT_LE(seed, Tries) << file.path();
        EXPECT_THAT(FindBirdTraps(level), ElementsAre()) << file.path();
        // A new board, because goals are counted against the pieces as designed and not against
        // what a game has left of them.
        const auto board = MakeBoard(ShippedSettings(), ShippedConfigs());
        BuildAsDesigned(*board, level);
        for (const auto& [goal, missing] : CountMissingGoals(*board)) {
            // Zero or less means that the level holds at least as many as its goal asks for.
            EXPECT_LE(missing, 0) << file.path() << " has too few of " << goal;
        }
    }
}

TEST_F(Levels, PoolsHoldWhatTheLevelShows) {
    const auto lists = PoolsFor(
        Read(Draw(R"~("legend": {"#": "woodbox2", "C": "cabinet9", "r": "woodboxred1"},)~", R"("##*", "CC*", "CCr")")));
    // A pool that is not listed counts as 0, so a missing entry fails a check instead of reading
    // past the end.
    const auto countOf = [](const auto& pList, int pPool) {
        const auto found = std::ranges::find(pList, pPool, &Files::PoolCount::key);
        return found == pList.end() ? 0 : found->value();
    };
    // Two boxes need two views. The cabinet lies on four grids but is one piece, so it needs one,
    // as does the single r.
    EXPECT_EQ(countOf(lists.viewdata(), 20100), 2);
    EXPECT_EQ(countOf(lists.viewdata(), 20900), 1);
    EXPECT_EQ(countOf(lists.viewdata(), 22215), 1);
    EXPECT_EQ(lists.viewdata_size(), 3);  // plain pieces are in the common list
    EXPECT_EQ(countOf(lists.effectdata(), 20102), 2);
    EXPECT_EQ(countOf(CommonPools().viewdata(), 10100), 30);
}

TEST_F(Levels, GridsKeepTheOrderOfTheirKeysInTheFile) {
    Files::LevelData level = Draw("", R"("***")");
    Files::BoardData& board = *level.mutable_boarddatas(0);
    auto* grids = board.mutable_griddatas();
    // The message from Draw lists all 221 grids. Three are kept, and reading has to bring the
    // other 218 back as holes.
    grids->DeleteSubrange(3, grids->size() - 3);  // left out: holes
    // Reverses the three that are left: the file now begins with {0, 2} and ends with {0, 0}.
    grids->SwapElements(0, 2);
    // A second entry for {0, 2}. Its value replaces the earlier one, so the bottom cell shows up,
    // but the grid stays first in the order.
    auto& repeated = *board.add_griddatas();
    repeated = board.griddatas(0);
    repeated.mutable_value()->set_bottom(1150001);
    board.set_rowmaxindex(1'000'000);  // bounds follow from the grids
    // The three grids lie in row 0, so the bound becomes 0 and the million from the file is
    // ignored.
    EXPECT_EQ(Read(level).BoardDatas[0].RowMaxIndex, 0);

    const auto grid = Read(level).BoardDatas[0].GridDatas;
    EXPECT_EQ(grid.Size(), 221u);
    EXPECT_EQ(grid.EntryAt(0).first, (GridPosition{0, 2}));
    EXPECT_EQ(grid.EntryAt(0).second.Bottom, 1150001);
    EXPECT_EQ(grid.EntryAt(2).first, (GridPosition{0, 0}));
    EXPECT_FALSE(grid.At({16, 12}).IsValid);
}

TEST_F(Levels, WhatRulesWouldStumbleOverIsRefused) {
    const Files::LevelData sound = Draw(R"~("legend": {"C": "cabinet9", "s": "any spawn", "a": "any in(1)",
            "b": "any out(1)", "B": "any persiennes(1,1,woodbox1,7)"},)~",
                                        R"("*sBab", "CC***", "CC***")");
    // Without this check a level refused for some other reason could make the cases below look
    // right.
    ASSERT_NO_THROW(Read(sound));

    using Level = Files::LevelData;
    // The message lists grids row by row from the bottom, 13 to a row, so {2, 2} is entry 2 * 13 +
    // 2 = 28. In this drawing that is the blind, while the cabinet covers {0, 0} to {1, 1} and is
    // held by {0, 0}.
    const auto grid = [](Level& pLevel, int pRow, int pColumn) {
        return pLevel.mutable_boarddatas(0)->mutable_griddatas(pRow * 13 + pColumn)->mutable_value();
    };
    const std::pair<std::function<void(Level&)>, const char*> cases[] = {
        {[](Level& pLevel) { pLevel.clear_goaldatas(); }, "there is no goal"},
        {[](Level& pLevel) { *pLevel.add_goaldatas() = pLevel.goaldatas(0); }, "a goal twice"},
        {[](Level& pLevel) { pLevel.clear_boarddatas(); }, "0 boards"},
        {[](Level& pLevel) { *pLevel.add_boarddatas() = pLevel.boarddatas(0); }, "board 1 stands at 0, 0"},
        {[](Level& pLevel) { pLevel.set_colorcount(7); }, "7 colours"},
        {[](Level& pLevel) { pLevel.clear_totalstep(); }, "0 moves"},
        {[](Level& pLevel) { pLevel.mutable_goaldatas(0)->set_count(-1); }, "-1 of cell 1010101"},
        {[](Level& pLevel) { pLevel.mutable_goaldatas(0)->set_count(2'000'000'000); }, "2000000000 of cell"},
        {[](Level& pLevel) { pLevel.mutable_boarddatas(0)->add_goaldatas()->set_cellid(5); }, "unknown cell 5"},
        {[](Level& pLevel) { pLevel.clear_singleboardheight(); }, "boards of 5 x 0"},
        {[](Level& pLevel) { pLevel.clear_createcelldatas(); }, "no coloured piece"},
        {[](Level& pLevel) { *pLevel.add_createcelldatas() = pLevel.createcelldatas(0); }, "twice"},
        {[](Level& pLevel) { pLevel.mutable_createcelldatas(0)->set_cellid(1100009); }, "the big cell 1100009"},
        {[&](Level& pLevel) { grid(pLevel, 0, 0)->set_top(1280001); }, "cloud 0 has 0 centres"},
        {[](Level& pLevel) { pLevel.mutable_boarddatas(0)->mutable_griddatas(0)->set_key(11700); },
         "outside its board"},
        {[](Level& pLevel) { pLevel.mutable_boarddatas(0)->mutable_griddatas(0)->set_key(-5); }, "outside its board"},
        {[](Level& pLevel) { pLevel.mutable_boarddatas(0)->mutable_newpoints(0)->set_row(17); }, "spawn point"},
        {[](Level& pLevel) { pLevel.mutable_boarddatas(0)->add_specialcreatecelldatas(); }, "is no spawn point"},
        {[](Level& pLevel) { pLevel.mutable_boarddatas(0)->mutable_birdexitdata()->add_points()->set_row(9); }, "exit"},
        {[](Level& pLevel) { pLevel.mutable_boarddatas(0)->mutable_slidedata()->mutable_datas(0)->set_index(2); },
         "only one end"},
        {[&](Level& pLevel) { grid(pLevel, 0, 4)->set_bottom(1159999); }, "unknown cell 1159999"},
        {[&](Level& pLevel) { grid(pLevel, 0, 1)->set_isvalid(false); }, "lacks its part"},
        {[&](Level& pLevel) { grid(pLevel, 1, 1)->set_midisbigcell(true); }, "two big cells share"},
        {[&](Level& pLevel) { grid(pLevel, 0, 0)->set_midisbigcell(false); }, "belongs to no big cell"},
        {[&](Level& pLevel) { grid(pLevel, 2, 2)->clear_topbigcellsize(); }, "has no size"},
        {[&](Level& pLevel) { grid(pLevel, 2, 2)->clear_topbigcellparam(); }, "unknown cell 0"},
    };
    for (const auto& [spoil, problem] : cases) {
        // Each case spoils a copy of its own, so that one change alone accounts for the message.
        Level level = sound;
        spoil(level);
        try {
            Read(level);
            ADD_FAILURE() << problem;
        } catch (const std::runtime_error& error) {
            EXPECT_THAT(error.what(), HasSubstr(problem));
        }
    }
}

TEST_F(Levels, BirdsNeedAnExitBelowThem) {
    const auto traps = [](std::string_view pBoard) {
        return FindBirdTraps(Read(Draw(R"("goals": ["bird 1"], "legend": {"e": "any exit"},)", pBoard)));
    };
    // The result names the places where a bird would be stuck for good. In the second board {2, 0}
    // has a hole right below it, and in the third that hole lies under a plain piece's way down.
    EXPECT_THAT(traps(R"("***", "***", "eee")"), ElementsAre());
    EXPECT_THAT(traps(R"("***", ".**", "eee")"), ElementsAre(GridPosition{2, 0})) << "others always fill the gap aside";
    EXPECT_THAT(traps(R"("***", ".~*", "eee")"), ElementsAre(GridPosition{2, 0}));
    EXPECT_THAT(traps(R"("**.", "**e", "e..")"), ElementsAre(GridPosition{1, 1})) << "and not to the right";
}

TEST_F(Levels, CanNotAskForMoreThanTheyHave) {
    // Builds the board as designed and returns how many of the goal are lacking, or 0 if nothing
    // is listed. It looks at the first entry alone, so each case asks for a single goal.
    const auto missing = [](std::string_view pGoals, std::string_view pMembers, std::string_view pBoard) {
        const auto board = MakeBoard(ShippedSettings(), ShippedConfigs());
        BuildAsDesigned(*board, Read(Draw("\"goals\": [" + std::string(pGoals) + R"~(], "legend": {
            "#": "woodbox2", "C": "cabinet9", "j": "jelly1", "J": "jelly1(1)", "w": "suitcase3", "v": "camera",
            "P": "any persiennes(1,2,woodbox1,1,1)"},)~" +
                                              std::string(pMembers),
                                          pBoard)));
        const auto all = CountMissingGoals(*board);
        return all.empty() ? 0 : all.begin()->second;
    };
    // Two boxes are drawn for a goal of three, which leaves one. Where boxes are in the refill, as
    // in the next case, the board is no limit.
    EXPECT_EQ(missing(R"("woodbox1 3")", "", R"("##*")"), 1);
    EXPECT_EQ(missing(R"("woodbox1 3")", R"("refill": ["normal1 1", "woodbox1 1"],)", R"("##*")"), 0) << "more enter";
    EXPECT_EQ(missing(R"("woodbox1 3")", "", R"("PP*", "###")"), 1) << "the blind takes one of them";
    // A single cabinet supplies 8 of the 9.
    EXPECT_EQ(missing(R"("cabinet9 9")", "", R"("CC*", "CC*")"), 1);
    EXPECT_EQ(missing(R"("jelly1 3")", "", R"("jjJ*")"), 2) << "those with an octopus";
    EXPECT_EQ(missing(R"("jewelry 9")", "", R"("w***")"), 0) << "as many as are asked for are thrown";
    EXPECT_EQ(missing(R"("jewelry 9")", "", R"("****")"), 9);
    EXPECT_EQ(missing(R"("camera 9")", "", R"("v***")"), 0) << "each hit counts";
}

TEST_F(Levels, ThatWouldNeverRestAreRefused) {
    const auto problem = [](std::string_view pLegend, std::string_view pBoard) -> std::string {
        try {
            Read(Draw(R"("legend": {)" + std::string(pLegend) + "},", pBoard));
            return "none";
        } catch (const std::runtime_error& error) {
            return error.what();
        }
    };
    const char* portals = R"~("a": "any in(1)", "b": "any out(1)", "c": "any in(2)", "d": "any out(2)")~";
    // a leads to b, from where a piece drops to c and comes out at d. That is the floor, so the
    // way ends there.
    EXPECT_EQ(problem(portals, R"("*b", "a*", "dc")"), "none");
    // Here d lies above a: a leads to b, b drops to c, c leads to d and d drops to a again.
    EXPECT_THAT(problem(portals, R"("*b", "d*", "ac")"), HasSubstr("in a circle"));
    EXPECT_EQ(problem(R"("m": "mole3")", R"("m*", "**")"), "none");
    EXPECT_THAT(problem(R"("m": "mole3", "F": "normal1 footcloth")", R"("m*", "*F")"), HasSubstr("moles"));
}

}  // namespace
}  // namespace Tolvar::Eliminate
