#pragma once

#include "difficulty/DDABoard.h"

namespace Tolvar::DynamicDifficultyAdjustment {

/// Levels whose goal is coins are adjusted by those: by how many the player is heading for, and how many the tables
/// expect.
class AdjustCoinLevel {
public:
    explicit AdjustCoinLevel(const DDABoard& pBoard) : mBoard(pBoard), mConfig(pBoard.Config.AdjustCoinLevelConfig) {}

    void OnLevelInitCompleted();
    void AdjustAfterStep(Emotion::LevelPlayData* pData);

    int PredictCoinReward(const Emotion::LevelPlayData& pData) const;

private:
    Vector4Int FindRatio(int pCoinsAbove, const Emotion::LevelPlayData& pData) const;

    DDABoard mBoard;
    const AdjustCoinLevelConfig& mConfig;
    bool mAdjustCurrentLevel = false;
    int mCoinExpectation = 0;
};

}  // namespace Tolvar::DynamicDifficultyAdjustment
