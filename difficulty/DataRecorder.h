#pragma once

#include "framework/events/EventService.h"

namespace Tolvar::Eliminate {
class EcsEnv;
}

namespace Tolvar::DynamicDifficultyAdjustment {

/// A try at a level.
struct LevelPlayData {
    int InitialStepCount = 0;
    int InitialGoalLayer = 0;
    std::vector<int> RemainGoalLayers;  ///< what was left to clear at each move
};

/// The move that will win the level if its goals go on disappearing as they did, in the last moves above all.
int PredictCompleteStep(const LevelPlayData& pData);

/// Follows the level that is played.
class DataRecorder {
public:
    DataRecorder(ZelFramework::Core::EventService& pBoardEvents, Eliminate::EcsEnv& pEnv);
    ~DataRecorder() { mBoardEvents.UnsubscribeByTarget(this); }

    LevelPlayData CurrentData;

    /// When no moves are left: how many the player would have kept, below zero for those that are missing.
    int PredictRemainStepInLevelFail() const;
    /// The special pieces that were made, in their order, as CellType.
    std::vector<int> GetCurLevelGenProps() const;

private:
    void OnLevelBefore(int, const ZelFramework::Value&, const ZelFramework::Value&);
    void OnUseStep(int, const ZelFramework::Value&, const ZelFramework::Value&);

    ZelFramework::Core::EventService& mBoardEvents;
    Eliminate::EcsEnv& mEnv;
};

}  // namespace Tolvar::DynamicDifficultyAdjustment
