/*
 * Steers a level by comparing the move at which it is predicted to end with the one at which it
 * should end. OnAdjustLevel loads the curves, T0 and, for the decision tree, the error statistics,
 * and switches the rule off when one is missing. After a move, TryAdjustAfterStep takes the
 * prediction from the record and gives T0 while the expected move lies in the predicted range,
 * otherwise a value from the curves. The last ratio is kept to smooth the next one, so Reset has
 * to come before a new level.
 */
#include "difficulty/DDALog.h"
#include "difficulty/adjust/NewSimpleStrategy.h"
#include "difficulty/inlevel/DDAController.h"
#include "difficulty/prediction/DDAUtil.h"
#include "difficulty/prediction/ErrorStatsMap.h"

#include <cmath>

/// The rules that steer a level towards the move at which it is to be won.
namespace Tolvar::DynamicDifficultyAdjustment {

using Emotion::LevelPlayData;
using Emotion::StepData;

namespace {

constexpr auto Scale = static_cast<float>(Vector4Int::MULTIPLIER);

/// The level's curves, unless tools have made none.
std::optional<DDARatioConfig> TryGetDDARatioConfig(DDAGame& pGame, int pLevelEditorId, int pLevelVersion) {
    const std::string path = ConstDefine::DDARatioConfigPath(pLevelEditorId, pLevelVersion);
    const std::optional<std::string> text = pGame.LoadText(path);
    if (!text) {
        DDALog::Error("获取DDARatio配置失败: {0}", path);
        return std::nullopt;
    }
    // A file that cannot be read ends like a missing one, with a log line and no value, so only
    // this rule drops out.
    try {
        const Engine::DataFile file(*text, path);
        return file.Root().As<DDARatioConfig>();
    } catch (const Engine::DataError& error) {
        DDALog::Error("获取DDARatio配置失败: {0}", error.what());
        return std::nullopt;
    }
}

/// The level's T0, unless it belongs to another version of the level.
std::optional<float> TryGetDDAParams(const DDAConfig& pConfig, int pLevelEditorId, int pLevelVersion) {
    if (!pConfig.Params) {
        DDALog::Error("获取DDAParams配置失败: {0}", pLevelEditorId);
        return std::nullopt;
    }
    const DDAParams* params = pConfig.Params->DDAParamsMap.Find(pLevelEditorId);
    if (!params) {
        DDALog::Error("获取DDAParams失败: 不存在 {0} 配置", pLevelEditorId);
    } else if (params->LevelVersion != pLevelVersion) {
        DDALog::Error("获取DDAParams失败: {0} 关卡版本号不匹配: {1} != {2}", pLevelEditorId, pLevelVersion,
                      params->LevelVersion);
    } else {
        return params->T0;
    }
    return std::nullopt;
}

class ModelStrategy : public ISubStrategy {
public:
    ModelStrategy(const SubStrategyConfig& pConfig, NewSimpleStrategy& pStrategy)
        : ISubStrategy(pConfig, pStrategy, {}), mIsDT(pConfig.SubStrategyType == ESubStrategy::DT) {}

    void Reset() override {
        ISubStrategy::Reset();
        mLastRatio = -1;
    }

    void OnAdjustLevel(const DDALevel& pLevel, int pVersion) override {
        // This replaces the flag that AdjustLevel has set. The bootstrap rule then needs an index
        // other than 0 and a pass rate within the limit, which players on the white list may
        // exceed; the decision tree rule skips both checks.
        IsEnable = LoadLevel(pLevel, pVersion);
        if (IsEnable && !mIsDT) {
            IsEnable = mStrategy.DDAIndex != 0 && (!ExceedsPassRate(pLevel) || mStrategy.IsWL());
        }
    }

    std::optional<Vector4Int> TryAdjustAfterStep(LevelPlayData& pData, StepData& pStep) override {
        const int ratio = IsEnable ? FindRatioFor(pData.UseStepCount, pStep) : -1;
        // After a move without a ratio this is -1, so the next ratio is taken as it is and not
        // blended with an older one. 0 counts as a ratio.
        mLastRatio = std::max(ratio, -1);
        return ratio >= 0 ? std::optional(Vector4Int{ratio, ratio, 10'000, 10'000}) : std::nullopt;
    }

private:
    bool LoadLevel(const DDALevel& pLevel, int pVersion) {
        const DDABoard& board = mStrategy.Board();
        mRatios = TryGetDDARatioConfig(board.Game, pLevel.LearnedId(), pVersion);
        if (!mRatios) {
            return false;
        }
        if (mIsDT) {
            const auto errors = board.Game.LoadText(ErrorStatsMap::PathOf(pLevel.LearnedId()));
            mErrors = errors ? ErrorStatsMap::FromJson(*errors) : std::nullopt;
            if (!mErrors) {
                return false;
            }
        }
        const std::optional<float> t0 = TryGetDDAParams(board.Config, pLevel.LearnedId(), pVersion);
        mT0 = t0.value_or(0);
        // This is the expected move for index 0, whatever index the level has. NewSimpleStrategy
        // fills it in before it calls OnAdjustLevel.
        mE0 = static_cast<float>(mStrategy.ExpectedStepCountData.Zero);
        if (t0 && !mStrategy.ExpectedStepCountData.IsValid) {
            DDALog::Warning("{0} Adjust error: 关卡表未配置DDA参数, levelEditorId: {1}", Name(), pLevel.LearnedId());
        }
        return t0 && mStrategy.ExpectedStepCountData.IsValid;
    }

    /// The place of the ratio, below 0 for none.
    int FindRatioFor(int pStepCount, StepData& pStep) const {
        const int expected = mStrategy.ExpectedStepCount;
        const int predicted = mIsDT ? pStep.PredictStepCountByDT : pStep.PredictStepCountByBootstrap;
        if (expected < 1) {
            DDALog::Warning("{0} Adjust error: expectedStepCount: {1} <= 0", Name(), expected);
            return -1;
        }
        if (predicted < 0) {
            DDALog::Error("{0} Adjust error: predictStepCount{1}: {2} < 0", Name(), mIsDT ? "ByDT" : "ByBootstrap",
                          predicted);
        }
        // A prediction of 0 is no error, but CalculateDDARatio divides by it, so it has to stop
        // here too.
        if (predicted <= 0) {
            return -1;
        }
        Range<float> range = {pStep.PredictStepCountByBootstrapMin, pStep.PredictStepCountByBootstrapMax};
        if (mIsDT) {
            // mErrors has a value here, because LoadLevel leaves the decision tree rule off
            // without it.
            const auto [low, high] =
                mErrors->GetPredictCompleteStepRange(pStepCount, predicted, mStrategy.Board().Config.StrategyType);
            range = {pStep.PredictStepCountByDTMin = low, pStep.PredictStepCountByDTMax = high};
        }
        if (range.Contains(static_cast<float>(expected))) {
            return std::isfinite(mT0) ? RoundToInt(mT0 * Scale) : -1;
        }
        return CalculateDDARatio(static_cast<float>(pStepCount), static_cast<float>(predicted),
                                 static_cast<float>(expected));
    }

    // At move 11 with 20 expected and mE0 20, a prediction of 24 makes left about -2 + 11 = 9 and
    // more 20 * 15 / (9 * 24), about 1.39. A prediction of 16 makes left 13 and more about 0.67.
    // The second curve is read at byItself times that.
    int CalculateDDARatio(float pStep, float pPredicted, float pExpected) const {
        const float byItself = mRatios->RatioCurve.Evaluate(mT0);  // special pieces that the level makes as designed
        const float difference = pExpected - pPredicted;
        const float progress = (pStep - 1) / pExpected;
        // The weight is 2 up to half of the expected moves and then falls evenly to 0.5; at
        // progress 0.75 it is 1.25.
        const float weight = progress < 0.5f ? 2 : 2 - 1.5f * (2 * std::min(progress, 1.0f) - 1);
        // The fraction is close to the sign of the difference, so only the direction of the miss
        // counts here. The small addend prevents 0 / 0 when both moves are equal.
        const float left = difference / (std::abs(difference) + 0.0001f) * weight + (pExpected - pStep + 2);
        const float more = mE0 * (pPredicted - pStep + 2) / (std::max(left, 1.0f) * pPredicted);
        const int wanted = RoundToInt(mRatios->RatioCurveT.Evaluate(byItself * more) * Scale);
        // After a ratio of 5000, a wanted 6000 becomes 1500 + 4200 = 5700.
        const int smooth = mLastRatio < 0
                               ? wanted
                               : RoundToInt(0.3f * static_cast<float>(mLastRatio) + 0.7f * static_cast<float>(wanted));
        // The decision tree's ratio is not clamped, and one below 0 ends as no ratio in
        // TryAdjustAfterStep. The bootstrap's stays within 2000 and 14000.
        if (mIsDT) {
            return smooth;
        }
        const float factor = mStrategy.CheckIsSuperRainbow() ? Config.RatioAdjustSuperRainbow : 1;
        return std::clamp(RoundToInt(static_cast<float>(smooth) * factor), 2'000, 14'000);
    }

    const char* Name() const { return mIsDT ? "SubStrategy_DT" : "SubStrategy_Bootstrap"; }

    const bool mIsDT;  // by the decision tree; otherwise by the bootstrap
    std::optional<DDARatioConfig> mRatios;
    std::optional<ErrorStatsMap> mErrors;
    float mE0 = 0, mT0 = 0;
    int mLastRatio = -1;
};

}  // namespace

std::unique_ptr<ISubStrategy> MakeModelStrategy(const SubStrategyConfig& pConfig, NewSimpleStrategy& pStrategy) {
    return std::make_unique<ModelStrategy>(pConfig, pStrategy);
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
