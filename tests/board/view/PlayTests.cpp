/*
 * Plays every shipped level on a board with views, on one without and on a copy made midway, and
 * checks that they stay in the same state. Moves are found on the first board and made on all,
 * while the shown board runs by frames and the others by direct logic updates. After the last tick
 * the views get time to settle, then their places and the goals that arrived are compared with the
 * rules.
 */
#include "board/rules/FallDownApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "tests/Times.h"
#include "tests/board/BoardState.h"
#include "tests/board/view/ShownBoard.h"

#include <gtest/gtest.h>
#include <glm/geometric.hpp>

namespace Tolvar::Eliminate {
namespace {

/// Any of the moves that the first board offers, on all of them.
void Move(const std::vector<EcsEnv*>& pBoards, ZelFramework::Utility::HRandom& pChance) {
    // The hints come from the first board alone. Equal boards accept the same move equally, and a
    // board that has drifted shows up in the next comparison.
    const auto moves = pBoards[0]->HintApi->TryFindHints({.SingleProps = true, .TwoProps = true});
    if (!moves.empty() && pBoards[0]->LogicApi->CheckHasStep()) {
        const HintData& move = moves[static_cast<size_t>(pChance.GetInt(0, static_cast<int>(moves.size())))];
        for (EcsEnv* board : pBoards) {
            board->InputApi->ProcessOperation(move.CurPos, move.Dir);
        }
    }
}

/// Each level is played several times with TIMES, each time with another seed.
TEST(PlayedBoards, AreTheSameSeenUnseenAndCopied) {
    // The copy is made at a tick where no move is due, 8 ticks after the one at 225, so the board
    // may still be busy with it.
    constexpr int Ticks = 600, TickOfCopy = 233, FramesToFly = 300;
    ShownBoard shown(false);
    const auto runFrames = [&](int pFrames, bool pWithLogic) {  // nothing is drawn
        for (int i = 0; i < pFrames; ++i) {
            Engine::Clock::Tick();
            shown.RunGame(pWithLogic);
            Engine::World::EndFrame();
        }
    };
    for (const auto& file : std::filesystem::directory_iterator("assets/GameData/LevelMaps")) {
        if (file.path().extension() != ".json") {
            continue;
        }
        for (int seed = 1; seed <= Times(1); ++seed) {
            SCOPED_TRACE(file.path().stem().string() + ", " + std::to_string(seed));
            LevelData level = ShippedLevel(file.path().stem().string());
            level.RandSeed = seed;
            // The game object lives as long as the shown board and would otherwise carry the
            // counts of the last level over.
            shown.Game.Goals.clear();
            shown.Open(level);
            const auto unseen = MakeBoard(ShippedSettings(), ShippedConfigs());
            InitLogicData(*unseen, level);
            // Matches the tick that Open() runs on the shown board. Without it the two would be
            // one tick apart from the start.
            unseen->ExecuteTick();
            std::unique_ptr<EcsEnv> copy;

            std::vector<EcsEnv*> boards = {shown.Env.get(), unseen.get()};
            for (EcsEnv* board : boards) {
                board->LogicApi->SetLevelState(LevelState::Before);
            }
            // Taken before the first move, as the amounts from which the arrivals are counted
            // down.
            const auto goals = unseen->Context.Get<GoalMgr>().Data;
            ZelFramework::Utility::HRandom chance(static_cast<uint64_t>(seed) + 2);
            for (int tick = 0; tick < Ticks; ++tick) {
                if (tick == TickOfCopy) {
                    // Copied before this tick runs on any board, so that the copy joins the others
                    // in step and takes part in this very tick.
                    copy = CopyBoard(*shown.Env);
                    boards.push_back(copy.get());
                }
                if (tick % 25 == 0) {
                    Move(boards, chance);
                }
                // Two frames take the shown board as far as one LogicUpdate() takes each of the
                // others.
                runFrames(2, true);
                for (size_t i = 1; i < boards.size(); ++i) {
                    boards[i]->LogicUpdate();
                    // Compares after ticks 9, 19 and so on; the copy is first compared at 239.
                    if (tick % 10 == 9) {
                        ASSERT_EQ(StateOf(*boards[i]), StateOf(*shown.Env))
                            << (i == 1 ? "unseen" : "copy") << ", " << tick;
                    }
                }
            }

            // Only the shown board goes on from here, to let flying pieces arrive and views reach
            // their places.
            runFrames(FramesToFly, true);
            for (Entity& cell : shown.Env->Context.Each<Cell, LogicView>()) {
                const IEliminateView* view = cell.Get<LogicView>().CellView;
                const auto layers = LogicApi::CellsOf(*shown.Env->LogicApi->GetGrid(cell.Get<GridPos>().Value));
                const bool isInPlace = std::ranges::find(layers, &cell) != layers.end();  // not a stamp in its album
                // While pieces are falling, a view may rightly be away from its cell, so places
                // are compared on a stable board only.
                if (view && isInPlace && shown.Env->FallDownApi->State.IsBoardStable) {
                    EXPECT_LT(glm::distance(view->GetPos(), cell.Get<Position>().Value.ConvertViewVector3()), 0.01f)
                        << cell.Get<CellCfg>().Cfg->Name << " at " << cell.Get<GridPos>().Value.ToString();
                }
            }
            for (const auto& [id, count] : goals) {
                const int* left = shown.Env->Context.Get<GoalMgr>().Data.Find(id);
                // Arrivals are published as negative amounts: 10 at the start and -4 shown must
                // leave 6. A goal without an entry any more counts as 0.
                EXPECT_EQ(count + shown.Game.Goals[id], left ? *left : 0) << "shown for " << id;
            }
            shown.Close();
        }
    }
}

}  // namespace
}  // namespace Tolvar::Eliminate
