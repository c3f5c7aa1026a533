#pragma once

#include "board/model/EcsEnv.h"

#include <map>

/// Whole boards, with services and systems, and how they are run without a screen.
namespace Tolvar::Eliminate {

/// A board without a level yet. The one that the player plays gets the game around it.
std::unique_ptr<EcsEnv> MakeBoard(std::shared_ptr<const BoardSettings> pSettings,
                                  std::shared_ptr<const EliminateConfigs> pConfig, LiveGame* pGame = nullptr);

/// Builds a level on an empty board: colours, grids, cells, managers, and what will enter. A board that would open
/// without a move is rearranged.
void InitLogicData(EcsEnv& pEnv, const LevelData& pLevel);
/// Builds a level on an empty board as it was designed, even when it opens without a move.
void BuildAsDesigned(EcsEnv& pEnv, const LevelData& pLevel);

/// A board that plays on as pSource would, tick for tick, alone and unseen. Of boards that do not change meanwhile
/// copies can be made and played on any threads.
std::unique_ptr<EcsEnv> CopyBoard(const EcsEnv& pSource);

/// How many more of each goal the level asks for than its board has or will throw; above 0 it cannot be won. Goals that
/// new pieces bring, that spread or count each hit are left out.
std::map<int, int> CountMissingGoals(EcsEnv& pEnv);

/// Plays the recorded operations up to a tick. No wait is skipped: timers end in it, and obstacles move.
void RunLogicFrameTo(EcsEnv& pEnv, int pTick);

/// Plays on until nothing moves any more; a board that never rests is left after two minutes of its time.
void WaitUntilBoardStable(EcsEnv& pEnv);

}  // namespace Tolvar::Eliminate
