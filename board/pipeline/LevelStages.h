#pragma once

namespace Tolvar::Eliminate {

class EcsEnv;
struct RecordableOperationDataItem;

/// What comes between the opening of a level, or of its next board, and the player's first move, one after the other:
/// the camera, the guide, the boosters chosen for the level, the pieces of a win streak. Whoever ends a stage calls its
/// function; without anything to do a stage ends at once.
namespace LevelStages {

void OnMultiBoardMoveStageCompleted(EcsEnv& pEnv);
void OnGuideStageCompleted(EcsEnv& pEnv);
void OnGiveBoosterRewardStageCompleted(EcsEnv& pEnv);
void OnGiveWinStreakRewardStageCompleted(EcsEnv& pEnv);

/// Whether a record tells here that a tutorial was over for which the level had waited.
bool IsGuideEnd(const RecordableOperationDataItem& pItem);

}  // namespace LevelStages
}  // namespace Tolvar::Eliminate
