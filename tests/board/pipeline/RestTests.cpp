/*
 * Plays the shipped levels without a screen and judges them by how they come to rest. Begin makes
 * a fresh board for a level, and both tests start from it: one plays at random under several
 * seeds, the other measures what a hinted move brings and then plays that move again as the last
 * one with just that much to collect. The boards share no state except a counter that is printed
 * at the end.
 */
#include "tests/Times.h"
#include "tests/board/AtRest.h"
#include "tools/ShippedLevels.h"

#include <filesystem>

namespace Tolvar::Eliminate {
namespace {

// Directory iteration has no set order, so the names are sorted to keep the order of runs the same
// on every machine. The path is relative: from another working directory the iterator throws.
std::vector<std::string> ShippedLevelNames() {
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator("assets/GameData/LevelMaps")) {
        if (file.is_regular_file()) {
            names.push_back(file.path().stem());
        }
    }
    std::ranges::sort(names);
    return names;
}

std::unique_ptr<EcsEnv> Begin(const LevelData& pLevel) {
    auto board = MakeBoard(ShippedSettings(), ShippedConfigs());
    board->AllowHint = true;
    InitLogicData(*board, pLevel);
    board->LogicApi->SetLevelState(LevelState::Before);
    return board;
}

/// See PlayAtRandom. Other seeds: --gtest_shuffle --gtest_random_seed=…; more of them: TIMES=20
TEST(Rest, LeavesNothingUndoneInAnyLevel) {
    const int seeds = Times(5);
    // Without shuffling the random seed is 0, so five seeds run from 1 to 5. A random seed of 3
    // gives 16 to 20, so no two random seeds share a board seed.
    const int first = testing::UnitTest::GetInstance()->random_seed() * seeds;
    for (const std::string& name : ShippedLevelNames()) {
        LevelData level = ShippedLevel(name);
        for (int seed = first + 1; seed <= first + seeds; ++seed) {
            SCOPED_TRACE(name + ", seed " + std::to_string(seed));
            level.RandSeed = seed;
            PlayAtRandom(*Begin(level), seed, 30);
        }
    }
    std::cout << "All boards: " << gRestedBoards << "\n";
}

/// With only as much left to collect as a move brings, that move wins, however late it does.
TEST(Rest, NoWinningLastMoveIsLost) {
    constexpr int ABreath = 200;
    int won = 0;
    for (const std::string& name : ShippedLevelNames()) {
        const auto opening = Begin(ShippedLevel(name));
        WaitUntilBoardStable(*opening);
        // Each call plays on its own copy, so the opening stays untouched for the next move. Goals
        // and the single step left must be set before the move is made.
        const auto play = [&](const HintData& pMove, const GoalMgr& pGoals) {
            auto board = CopyBoard(*opening);
            board->Context.Get<GoalMgr>() = pGoals;
            board->Context.Get<StepMgr>().CurStep = 1;
            board->InputApi->ProcessOperation(pMove.CurPos, pMove.Dir);
            while (board->LogicApi->GetLevelState() == LevelState::Running) {
                board->LogicUpdate();
            }
            return board;
        };
        const GoalMgr goals = opening->Context.Get<GoalMgr>();
        for (const HintData& move : opening->HintApi->TryFindHints({.SingleProps = true, .TwoProps = true})) {
            // The first play turns what is left into what was brought: of 20 wanted with 14 left,
            // the second play asks for 6.
            GoalMgr brought = play(move, goals)->Context.Get<GoalMgr>();
            for (auto& [goal, left] : brought.Data) {
                left = goals.Data.At(goal) - left;
            }
            const auto last = play(move, brought);
            if (last->LogicApi->GetLevelState() == LevelState::Success) {
                ++won;
                continue;
            }
            // A move that did not win gets 200 further ticks, in which a late completion would
            // show that the level was decided too early.
            for (int tick = 0; tick < ABreath; ++tick) {
                last->LogicUpdate();
            }
            EXPECT_FALSE(last->LogicApi->CheckGoalIsAllCompleted())
                << name << ": " << move.CurPos.ToString() << " by " << move.Dir.ToString();
        }
    }
    // Keeps the test from passing emptily, as it would if no hints were found or no move ever won.
    EXPECT_GT(won, 150);
}

}  // namespace
}  // namespace Tolvar::Eliminate
