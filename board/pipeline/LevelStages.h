#pragma once

namespace Tolvar::Eliminate {

class EcsEnv;
struct RecordableOperationDataItem;

/// What comes between the opening of a level, or of its next board, and the player's first move, one after the other:
/// the camera, the guide, the boosters chosen for the level, the pieces of a win streak. Whoever ends a stage calls its
/// function; without anything to do a stage ends at once.
struct LevelStages {
    static void OnMultiBoardMoveStageCompleted(EcsEnv& pEnv);
    static void OnGuideStageCompleted(EcsEnv& pEnv);
    static void OnGiveBoosterRewardStageCompleted(EcsEnv& pEnv);
    static void OnGiveWinStreakRewardStageCompleted(EcsEnv& pEnv);

    /// Whether a record tells here that a tutorial was over for which the level had waited.
    static bool IsGuideEnd(const RecordableOperationDataItem& pItem);
};

}  // namespace Tolvar::Eliminate
