/*
 * Steers levels with a coin goal towards an expected number of coins. OnLevelInitCompleted decides
 * whether the level takes part and must run before the first move, since AdjustAfterStep relies on
 * its result. After each move the final coin count is predicted from the pace so far, and its
 * distance from the expectation selects a ratio. That ratio goes into the record of the last move
 * and to the controller.
 */
#include "difficulty/adjust/AdjustCoinLevel.h"

#include "difficulty/DDALog.h"
#include "difficulty/adjust/IStrategy.h"
#include "difficulty/inlevel/DDAController.h"
#include "difficulty/prediction/DDAUtil.h"

#include <algorithm>

namespace Tolvar::DynamicDifficultyAdjustment {

using Eliminate::DDA::DDAController;
using Emotion::LevelPlayData;
using Emotion::StepData;

namespace {

int CoinsIn(const Emotion::GoalCounts& pGoals) {
    const int* coins = pGoals.Find(CoinGoal);
    return coins ? *coins : 0;
}

int GetCurrentCoinCount(const LevelPlayData& pData) {
    // Coins are a goal that counts down, so 50 at the start and 38 left means 12 collected.
    return CoinsIn(pData.InitialGoals) - CoinsIn(pData.StepDataList.back().RemainGoals);
}

}  // namespace

void AdjustCoinLevel::OnLevelInitCompleted() {
    const int level = mBoard.Game.GetLevel();
    const DDALevel facts = mBoard.Game.GetLevelFacts(level);
    const auto& forced = mConfig.ForcedCoinExpectation;
    // A forced value takes the place of both table fields: 0 turns the adjustment off, and any
    // other number turns it on even where EnableDDA is false. The level still needs a coin goal.
    mAdjustCurrentLevel = (forced ? *forced != 0 : facts.EnableDDA) && CheckIsCoinLevel(mBoard.Env);
    if (mAdjustCurrentLevel) {
        mCoinExpectation = forced ? *forced : facts.CoinExpectation;
        if (mCoinExpectation < 1) {
            DDALog::Error("金币关金币期望值配置错误! level: {0}, CoinExpectation: {1}", level, mCoinExpectation);
        }
        const int colors = GetLevelColorCount(mBoard.Env);
        // An expectation below 1 or a number of colours outside 2 to 4 turns the adjustment off
        // again.
        mAdjustCurrentLevel = mCoinExpectation >= 1 && colors >= 2 && colors <= 4;
    }
    mBoard.Controller.ForceSetDDA(mAdjustCurrentLevel, DDAController::DEFAULT_RATIO);
    DDALog::Debug("当前关卡{0}动态难度调整(CoinLevel), 目标金币: {1}", DDALog::OnOff(mAdjustCurrentLevel),
                  mCoinExpectation);
}

void AdjustCoinLevel::AdjustAfterStep(LevelPlayData* pData) {
    if (!mAdjustCurrentLevel) {
        return;
    }
    if (!pData) {
        DDALog::Error("AdjustCoinLevel Adjust error: arg LevelPlayData is null");
        return;
    }
    Vector4Int ratio = mConfig.DDARatioNormal;
    // Up to and including NoUseDDAStep moves there is no prediction, and the normal ratio is set.
    if (pData->UseStepCount > mConfig.NoUseDDAStep) {
        const int prediction = PredictCoinReward(*pData);
        ratio = FindRatio(prediction - mCoinExpectation, *pData);
        DDALog::Debug(
            "Step: {0}, Coin: {1} (PE:{2}/{3}), ddaRatio1: {4}, ddaRatio2: {5}, ddaRatio3: {6}, ddaRatio4: {7}",
            pData->UseStepCount, GetCurrentCoinCount(*pData), prediction, mCoinExpectation, ratio.x, ratio.y, ratio.z,
            ratio.w);
    }
    SetNextRatio(mBoard, pData->StepDataList.back(), ratio);
}

// Example: 12 coins after 6 of 20 moves average 2 a move. With a recent pace of 4 the velocity is
// 3, and 12 + 3 * (20 - 6 + 1) gives 57. The lower bound of 1 keeps a count of zero moves from
// dividing by zero.
int AdjustCoinLevel::PredictCoinReward(const LevelPlayData& pData) const {
    const int coins = GetCurrentCoinCount(pData);
    const float average = static_cast<float>(coins) / static_cast<float>(std::max(pData.UseStepCount, 1));
    const float recent =
        RecentVelocity(pData.StepDataList, mConfig.StepWeight, [](const StepData& pBefore, const StepData& pAfter) {
            return static_cast<float>(CoinsIn(pBefore.RemainGoals) - CoinsIn(pAfter.RemainGoals));
        });
    const float velocity = (average + recent) * 0.5f;
    return coins + RoundToInt(velocity * static_cast<float>(pData.InitialStepCount - pData.UseStepCount + 1));
}

/// The ratios are tried from the one for many moves to the one for the last.
Vector4Int AdjustCoinLevel::FindRatio(int pCoinsAbove, const LevelPlayData& pData) const {
    constexpr int DDA_RATIO_MAX_STEP_COUNT = 3;
    constexpr int Whole = Vector4Int::MULTIPLIER;
    // A prediction that meets the expectation exactly is looked up in DecreaseDifficultyConfig,
    // with 0.
    const auto& list = pCoinsAbove > 0 ? mConfig.IncreaseDifficultyConfig : mConfig.DecreaseDifficultyConfig;
    const auto* found = FindRange(list, pCoinsAbove);
    // A difference that no range covers, or whose range is switched off, gets the normal ratio.
    if (!found || !found->IsAdjust) {
        return mConfig.DDARatioNormal;
    }
    const int initial = pData.InitialStepCount;
    const int left = initial - pData.UseStepCount - DDA_RATIO_MAX_STEP_COUNT;
    // The share of moves left, in parts of Whole; multiplying first keeps the fraction in whole
    // numbers. With 20 moves and 7 used, left is 10 and the result lies halfway between the two
    // ratios. From 3 moves before the end the share is 0, which leaves DDARatio_Max.
    const int share = initial == 0 ? 0 : std::clamp(left * Whole / initial, 0, Whole);
    return found->DDARatio_Max + (found->DDARatio - found->DDARatio_Max) * share / Whole;
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
