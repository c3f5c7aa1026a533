/*
 * Estimates with which move a level will be won, in three ways that share the recorded steps. The
 * first divides the goals that are left by a blend of average and recent velocity, the second
 * gives a row of features to a decision tree, and the third replays randomly drawn past moves
 * until the goals are gone. Progress is mostly a share of InitialGoalLayer, so levels of different
 * size compare. Features, increments and samples live in member buffers that each call overwrites,
 * so one object must not serve two calls at once.
 */
#include "difficulty/prediction/DDAUtil.h"

#include "board/model/Vocabulary.h"
#include "difficulty/DDALog.h"
#include "difficulty/prediction/DecisionTreeModel.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Tolvar::DynamicDifficultyAdjustment {

using Emotion::LevelPlayData;
using Emotion::StepData;

// Halves go to the even number in the usual rounding mode: 2.5 gives 2 and 3.5 gives 4. NaN fails
// both comparisons and, like anything outside the range of int, gives the smallest int.
int RoundToInt(double pValue) {
    const double whole = std::nearbyint(pValue);
    constexpr double Limit = 2'147'483'648.0;
    return whole >= -Limit && whole < Limit ? static_cast<int>(whole) : std::numeric_limits<int>::min();
}

// The first weight belongs to the newest pair of steps. Only as many weights as there are steps
// enter the total: with three steps and 5, 4, 3, 2, 1 it is 12, and the two pairs count 5/12 and
// 4/12. Without steps the result is 0.
float RecentVelocity(const std::vector<StepData>& pSteps, std::span<const int> pWeights,
                     const std::function<float(const StepData&, const StepData&)>& pGain) {
    const auto weights = pWeights.first(std::min(pSteps.size(), pWeights.size()));
    const auto total = static_cast<float>(std::accumulate(weights.begin(), weights.end(), 0));
    float velocity = 0;
    auto after = pSteps.rbegin();
    for (const int weight : weights) {
        const auto before = after + 1;
        // The oldest step has none before it, so its weight finds no pair.
        if (before == pSteps.rend()) {
            break;
        }
        velocity += static_cast<float>(weight) / total * pGain(*before, *after);
        after = before;
    }
    return velocity;
}

namespace {

/// The part of all goals between two counts of layers.
float ShareOf(int pLayers, const LevelPlayData& pData) {
    // InitialGoalLayer must not be 0. The predictions check that before they come here.
    return static_cast<float>(pLayers) / static_cast<float>(pData.InitialGoalLayer);
}

/// Layers a move, over the last moves up to pStep, which counts from 1.
double WindowVelocity(const std::vector<StepData>& pSteps, int pStep, int pWindow) {
    // The first step has nothing to compare with, and the division below would be by zero.
    if (pStep == 1) {
        return 0;
    }
    // With a window of 5, step 8 is compared with step 3 over five moves, while step 4 is compared
    // with step 1 over three.
    const int from = pStep <= pWindow ? 0 : pStep - pWindow - 1;
    const int layers = pSteps.at(static_cast<size_t>(from)).RemainGoalLayer -
                       pSteps.at(static_cast<size_t>(pStep - 1)).RemainGoalLayer;
    return static_cast<double>(layers) / (pStep <= pWindow ? pStep - 1 : pWindow);
}

}  // namespace

// Needs at least one step and an InitialGoalLayer above 0. The average also covers what the first
// move cleared, which the pairs of steps can't show. If 40 of 100 layers went in 10 moves, the
// average is 0.04 a move.
float DDAUtil::CalculateEliminateVelocity(const LevelPlayData& pData) {
    const float cleared = ShareOf(pData.InitialGoalLayer - pData.StepDataList.back().RemainGoalLayer, pData);
    const float average = cleared / static_cast<float>(std::max(pData.UseStepCount, 1));
    constexpr int Weights[] = {5, 4, 3, 2, 1};
    const float recent =
        RecentVelocity(pData.StepDataList, Weights, [&](const StepData& pBefore, const StepData& pAfter) {
            return ShareOf(pBefore.RemainGoalLayer - pAfter.RemainGoalLayer, pData);
        });
    return (average + recent) / 2;
}

int DDAUtil::PredictCompleteStep(LevelPlayData& pData) {
    constexpr float SlowestVelocity = 0.01f;
    constexpr int MostMissing = 30;
    if (pData.StepDataList.empty()) {
        DDALog::Warning("PredictCompleteStep error! StepDataList is null or empty! 尚未开始操作");
        return pData.InitialStepCount;
    }
    // One move is too little for a velocity. This answer is returned without being stored in the
    // step.
    if (pData.UseStepCount <= 1 || pData.InitialGoalLayer < 1) {
        return pData.InitialStepCount;
    }
    StepData& last = pData.StepDataList.back();
    // Keeps the divisor above zero when nothing was cleared or goals were added.
    const float velocity = std::max(CalculateEliminateVelocity(pData), SlowestVelocity);
    // With half the goals left and a velocity of 0.04 this is 12.5, so 13 moves. After 10 used
    // moves the result is 10 + 13 - 1 = 22.
    const int more = static_cast<int>(std::ceil(ShareOf(last.RemainGoalLayer, pData) / velocity));
    return last.PredictStepCount =
               std::clamp(pData.UseStepCount + more - 1, 1, std::max(pData.InitialStepCount + MostMissing, 1));
}

// The model is given values by place: step number, four goal counts, layers left, five piece
// counts, velocity, its change, operation and success rate, 15 in all. The reference points to a
// member, so the next call overwrites it. The list of steps must not be empty.
const std::vector<double>& DDAUtil::Features(const LevelPlayData& pData, int pWindowSize) {
    const auto& steps = pData.StepDataList;
    const StepData& last = steps.back();
    const int step = last.StepIndex;
    if (step < 1 || static_cast<size_t>(step) > steps.size()) {
        throw std::invalid_argument("the last move has the number " + std::to_string(step));
    }
    mFeatures.assign({static_cast<double>(step), 0, 0, 0, 0, static_cast<double>(last.RemainGoalLayer), 0, 0, 0, 0, 0});
    // With fewer than four goals the remaining places stay 0, so later features don't shift.
    for (size_t i = 0; i < std::min<size_t>(4, last.RemainGoals.Size()); ++i) {
        mFeatures[i + 1] = last.RemainGoals.EntryAt(i).second;
    }
    constexpr int FirstProp = static_cast<int>(Eliminate::CellType::Row);
    for (const int prop : last.RemainProps) {
        // Pieces outside the five types from Row on are not counted.
        if (prop >= FirstProp && prop < FirstProp + 5) {
            ++mFeatures[static_cast<size_t>(6 + prop - FirstProp)];
        }
    }
    const double velocity = WindowVelocity(steps, step, pWindowSize);
    mFeatures.push_back(velocity);
    // The earlier window must end at step 2 or later. With a window of 5 the change is therefore 0
    // up to step 6 and is first computed at step 7.
    mFeatures.push_back(pWindowSize + 1 < step ? velocity - WindowVelocity(steps, step - pWindowSize, pWindowSize) : 0);
    mFeatures.push_back(last.Operation);
    mFeatures.push_back(static_cast<double>(pData.AbilityData.PureSuccessCount) / pData.AbilityData.TryCount);
    return mFeatures;
}

// The five numbers are added to the counted pieces, so a caller can ask what a different board
// would give.
int DDAUtil::PredictCompleteStepByDecisionTree(const DecisionTreeModel* pModel, const LevelPlayData& pData,
                                               int pWindowSize, double pRow, double pCol, double pFly, double pBomb,
                                               double pRainbow) {
    constexpr int FirstMoves = 5;
    if (!pModel || pData.UseStepCount <= FirstMoves || pData.StepDataList.empty()) {
        return 0;
    }
    Features(pData, pWindowSize);
    // Place 6 is the first piece count in Features, and the order of the five arguments must match
    // the places 6 to 10.
    size_t feature = 6;
    for (const double more : {pRow, pCol, pFly, pBomb, pRainbow}) {
        // Taking away more pieces than there are leaves 0: 1 with -2 added doesn't become -1.
        mFeatures[feature] = std::max(0.0, mFeatures[feature] + more);
        ++feature;
    }
    return RoundToInt(pModel->Predict(mFeatures));
}

DDAUtil::Prediction DDAUtil::PredictCompleteStepByBootstrap(const LevelPlayData& pData, EQuantile pQuantile,
                                                            int pCount) {
    constexpr int FirstMoves = 5;
    constexpr float LeastProgress = 0.005f;
    const auto& steps = pData.StepDataList;
    const int used = pData.UseStepCount;
    if (used <= FirstMoves) {
        return {};
    }
    if (steps.size() < 2) {
        DDALog::Warning("PredictCompleteStepByBootstrap error! StepDataList is null or empty! 尚未开始操作");
        return {};
    }
    const int remaining = steps.back().RemainGoalLayer;
    if (pData.InitialGoalLayer < 1 || remaining < 0) {
        return {};
    }
    const auto usedSteps = static_cast<float>(used);
    // Nothing is left to clear, so all three numbers are the moves used.
    if (remaining == 0) {
        return {usedSteps, usedSteps, usedSteps};
    }

    // The first moves often clear more than any later one.
    const int most =
        std::max(RoundToInt(0.66f * static_cast<float>(pData.InitialStepCount)), pData.InitialStepCount - 10);
    // With 20 initial moves the larger of 13 and 10 is taken, so each of the first three
    // increments counts as 1/13 at most.
    const float cap = 1 / static_cast<float>(most);
    mIncrements.clear();
    for (size_t i = 1; i < steps.size(); ++i) {
        const float progress =
            std::max(ShareOf(steps[i - 1].RemainGoalLayer - steps[i].RemainGoalLayer, pData), LeastProgress);
        // The floor comes last again, as the cap itself falls below 0.005 once it stands for more
        // than 200 moves. So each draw makes some progress.
        mIncrements.push_back(std::max(i <= 3 ? std::min(progress, cap) : progress, LeastProgress));
    }

    constexpr int LongestTry = 209;
    const float goal = ShareOf(remaining, pData);
    const uint64_t choices = mIncrements.size();
    mSamples.clear();
    // At least 20 tries are made, however small pCount is. A try that doesn't reach the goal
    // within the longest length leaves no sample.
    for (int i = 0; i < std::max(pCount, 20); ++i) {
        float sum = 0;
        uint64_t chance = 0;
        for (int draws = 1; draws <= LongestTry; ++draws) {
            // One random number serves for two draws: the second draw uses the remainder of the first.
            chance = (draws % 2 ? mRandom() >> 32 : chance & 0xffff'ffff) * choices;
            // The upper half of the product is a place from 0 to choices - 1. With 4 choices, 0.3
            // of the range becomes 1.2: place 1 now, and the rest of 0.2 becomes 0.8 for the
            // second draw, place 0.
            sum += mIncrements[chance >> 32];
            if (sum >= goal) {
                mSamples.push_back(draws);
                break;
            }
        }
    }
    // The places below are quantiles only in a sorted list.
    std::ranges::sort(mSamples);

    float low = static_cast<float>(pData.InitialStepCount), middle = low, high = low;
    if (mSamples.empty()) {
        DDALog::Error("PredictCompleteStepByBootstrap error! mTempFloatList2 is empty!");
    } else {
        const size_t count = mSamples.size();
        const auto percent = static_cast<size_t>(pQuantile);
        const auto at = [&](size_t pPlace) {
            return static_cast<float>(mSamples[std::min(pPlace, count - 1)] + used - 1);
        };
        // The percentage is the width of the middle part and must not exceed 100. For 80 and 25
        // samples, low is place 2, middle 12 and high 23, as 22.5 is rounded up.
        low = at(count * (100 - percent) / 200);
        middle = at(count / 2);
        high = at((count * (100 + percent) + 199) / 200);
    }
    // A win can't come before the moves already made, so none of the three is smaller than these.
    return {std::max(low, usedSteps), std::nearbyint(std::max(middle, usedSteps)), std::max(high, usedSteps)};
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
