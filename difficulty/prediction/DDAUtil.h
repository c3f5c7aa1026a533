#pragma once

#include "difficulty/DDAConfig.h"
#include "difficulty/playdata/LevelPlayData.h"

#include <functional>
#include <random>
#include <span>

namespace Tolvar::DynamicDifficultyAdjustment {

class DecisionTreeModel;

/// Three ways to guess, after a move, which one will win the level. Whoever follows a board has one of these; nothing
/// of it is shared.
class DDAUtil {
public:
    explicit DDAUtil(uint32_t pSeed) : mRandom(pSeed) {}

    /// Predicts by how fast goals disappear, above all in the last moves; the data's last move keeps it, too. Without
    /// goals, and before the second move: all that the level gives.
    static int PredictCompleteStep(Emotion::LevelPlayData& pData);
    /// Shares of the goals that a move clears: the mean over all, and the last five, the newest weighing most.
    static float CalculateEliminateVelocity(const Emotion::LevelPlayData& pData);

    /// Predicts by what many tries have taught; 0 in the first five moves and without a tree. Its errors are thrown.
    int PredictCompleteStepByDecisionTree(const DecisionTreeModel* pModel, const Emotion::LevelPlayData& pData,
                                          int pWindowSize) {
        return PredictCompleteStepByDecisionTree(pModel, pData, pWindowSize, 0, 0, 0, 0, 0);
    }
    /// Predicts as if the player had had so many more special pieces of each kind.
    int PredictCompleteStepByDecisionTree(const DecisionTreeModel* pModel, const Emotion::LevelPlayData& pData,
                                          int pWindowSize, double pRow, double pCol, double pFly, double pBomb,
                                          double pRainbow);
    /// What the tree goes by.
    const std::vector<double>& Features(const Emotion::LevelPlayData& pData, int pWindowSize);

    struct Prediction {
        float Low = 0, Middle = 0, High = 0;
    };
    /// Predicts by playing on, pCount times, with moves like those that were made. All 0 in the first five.
    Prediction PredictCompleteStepByBootstrap(const Emotion::LevelPlayData& pData, EQuantile pQuantile, int pCount);

private:
    // Draws many times a move: its upper half is good enough, and it is fast.
    std::linear_congruential_engine<uint64_t, 6364136223846793005, 1442695040888963407, 0> mRandom;
    // Kept, so that a prediction allocates nothing.
    std::vector<float> mIncrements;
    std::vector<int> mSamples;
    std::vector<double> mFeatures;
};

/// What the last moves brought on average, where pGain tells what one brought. The newest has the first of the weights.
float RecentVelocity(
    const std::vector<Emotion::StepData>& pSteps, std::span<const int> pWeights,
    const std::function<float(const Emotion::StepData& pBefore, const Emotion::StepData& pAfter)>& pGain);

/// Rounds to the nearest whole number, halves to the even one. What is no number, or too large, gives the lowest int.
int RoundToInt(double pValue);

}  // namespace Tolvar::DynamicDifficultyAdjustment
