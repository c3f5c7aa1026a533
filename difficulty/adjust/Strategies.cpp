/*
 * Makes the strategy that the settings ask for and holds the simpler ones, two of which take their
 * ratios from tables. AdjustLevel settles the player's version and the level's index, and Adjust
 * turns the move count, and in NormalStrategy also a prediction, into ratios for the next pieces.
 * In both table strategies the opening moves and the moves beyond the initial count have fixed
 * ratios, and the index matters mainly between them. The other two set no ratios.
 */
#include "difficulty/DDALog.h"
#include "difficulty/adjust/IStrategy.h"
#include "difficulty/adjust/NewSimpleStrategy.h"
#include "difficulty/inlevel/DDAController.h"
#include "difficulty/prediction/DDAUtil.h"

#include <cstdlib>

/// The older strategies.
namespace Tolvar::DynamicDifficultyAdjustment {

using Eliminate::DDA::DDAController;
using Emotion::LevelPlayData;

namespace {

constexpr Vector4Int Harder = {10'000, 10'000, 10'000, 10'000};

/// Levels of three colours have settings of their own.
template <class Config>
const auto& OfColors(const Config& pConfig, const Eliminate::EcsEnv& pEnv) {
    // Any count other than 3 takes the second set, not just 4, so a caller that cares has to check
    // the count first, as SimpleStrategy::AdjustLevel does.
    return GetLevelColorCount(pEnv) == 3 ? pConfig.Config_3Colors : pConfig.Config_4Colors;
}

/// Makes a level easier for who is heading for a late finish. It adjusts only levels that are played again and were
/// adjusted.
class NormalStrategy : public IStrategy {
public:
    explicit NormalStrategy(const DDABoard& pBoard) : IStrategy(pBoard, "NormalStrategy") {
        OnTestIdChanged(mBoard.Game.GetTestId());
    }

    // An id without settings of its own takes the first entry of the map, and an empty map leads
    // to the single NormalStrategyConfig, so mConfig is set on each path. It points into the
    // board's settings, which have to stay in place.
    void OnTestIdChanged(int pTestId) override {
        const auto& configs = mBoard.Config.NormalStrategyConfigs;
        mTestId = pTestId;
        if (configs.Empty()) {
            DDALog::Warning("NormalStrategy InitConfig error: mConfigs is null, testId: {0}", pTestId);
            mConfig = &mBoard.Config.NormalStrategyConfig;
        } else {
            const NormalStrategyConfig* own = configs.Find(pTestId);
            mConfig = own ? own : &configs.EntryAt(0).second;
        }
    }

    void AdjustLevel() override {
        if (SettleVersion()) {
            DDAIndex = TryGetDDAIndex(mBoard.Game.GetLevel()).value_or(0);
        }
        EnableCurrentLevelAdjust = false;
        mBoard.Controller.ForceSetDDA(false, DDAController::DEFAULT_RATIO);
        DDALog::Debug("当前关卡{0}动态难度调整(NormalStrategy{1}), 难度: {2}", DDALog::OnOff(false), mTestId, DDAIndex);
    }

private:
    void Adjust(LevelPlayData& pData) override {
        Emotion::StepData& step = pData.StepDataList.back();
        const auto& config = OfColors(*mConfig, mBoard.Env);
        if (DDAIndex == 0) {
            step.IsEnableDDA = false;
            mBoard.Controller.ForceSetDDA(false, DDAController::DEFAULT_RATIO);
        } else if (pData.UseStepCount <= mConfig->NoUseDDAStep) {
            // With NoUseDDAStep 3 and 25 initial moves, moves 1 to 3 take the normal ratio, moves
            // 4 to 25 go by the index, and from move 26 on the ratio for added moves holds.
            SetNextRatio(mBoard, step, config.DDARatioNormal);
        } else if (pData.UseStepCount > pData.InitialStepCount) {
            SetNextRatio(mBoard, step, config.DDARatioAfterAddStep);
        } else {
            const Vector4Int ratio = DDAIndex < 0 ? DecreaseDifficulty(config, pData) : Harder;
            SetNextRatio(mBoard, step, ratio);
            DDALog::Debug("Step: {0}, DDAIndex: {1}, ddaRatio1: {2}, ddaRatio2: {3}, ddaRatio3: {4}, ddaRatio4: {5}",
                          pData.UseStepCount, DDAIndex, ratio.x, ratio.y, ratio.z, ratio.w);
        }
    }

    // Eases the level only when the predicted finish misses the target by more than is tolerated.
    // With 30 initial moves and a reward of 5 the target is 25; at move 20, a prediction of 28
    // gives remain 5 and over 3. A tolerance of 3 keeps the normal ratio, while one of 2 leads on
    // to the entry for over 3.
    Vector4Int DecreaseDifficulty(const NormalStrategyConfig::Config& pConfig, LevelPlayData& pData) const {
        const int* reward = pConfig.DDAIndexRewardStepMap.Find(DDAIndex);
        const int target = pData.InitialStepCount - (reward ? *reward : 0);
        // A negative reward would put the target beyond the initial moves, so remain is counted
        // from the smaller of the two.
        const int remain = std::min(target, pData.InitialStepCount) - pData.UseStepCount;
        if (remain < 0) {
            return pConfig.DDARatioAfterAddStep;
        }
        const int over = DDAUtil::PredictCompleteStep(pData) - target;
        // Without a range for remain nothing is eased. Without one for over, further down, the
        // level is still eased, by DDARatioEasy.
        const auto* tolerance = FindRange(pConfig.StepPredictTolerances, remain);
        if (over <= 0 || !tolerance || over <= tolerance->Tolerances) {
            return pConfig.DDARatioNormal;
        }
        const Vector4Int* adjust = pConfig.DDAIndexDDARatioAdjustMap.Find(DDAIndex);
        const auto* offset = FindRange(pConfig.DecreaseDifficultyConfig, over);
        return (offset ? offset->DDARatio : pConfig.DDARatioEasy) + (adjust ? *adjust : Vector4Int::Zero);
    }

    const NormalStrategyConfig* mConfig = nullptr;
    int mTestId = 0;
};

/// The same ratios for all moves, by the level's index.
class SimpleStrategy : public IStrategy {
public:
    explicit SimpleStrategy(const DDABoard& pBoard) : IStrategy(pBoard, "SimpleStrategy") {}

    void AdjustLevel() override {
        EnableCurrentLevelAdjust = false;
        if (SettleVersion()) {
            const int level = mBoard.Game.GetLevel();
            const std::optional<int> index = TryGetDDAIndex(level);
            const int colors = GetLevelColorCount(mBoard.Env);
            // Levels with neither 3 nor 4 colours are left alone, as OfColors would give them
            // settings meant for 4. An index of 0 does not switch adjusting off.
            EnableCurrentLevelAdjust = mBoard.Game.GetLevelFacts(level).EnableDDA && index &&
                                       (colors == 3 || colors == 4) && !CheckIsCoinLevel(mBoard.Env);
            DDAIndex = index.value_or(0);
        }
        mBoard.Controller.ForceSetDDA(EnableCurrentLevelAdjust, DDAController::DEFAULT_RATIO);
        DDALog::Info("当前关卡{0}动态难度调整(SimpleStrategy), 难度: {1}", DDALog::OnOff(EnableCurrentLevelAdjust),
                     DDAIndex);
    }

private:
    void Adjust(LevelPlayData& pData) override {
        const SimpleStrategyConfig& settings = mBoard.Config.SimpleStrategyConfig;
        const auto& config = OfColors(settings, mBoard.Env);
        // An index without an entry leads to the normal ratio. The entry is used only for indexes
        // up to 0, since higher ones take Harder.
        const Vector4Int* ofIndex = config.DDAIndexDDARatioMap.Find(DDAIndex);
        SetNextRatio(mBoard, pData.StepDataList.back(),
                     pData.UseStepCount <= settings.NoUseDDAStep   ? config.DDARatioNormal
                     : pData.UseStepCount > pData.InitialStepCount ? config.DDARatioAfterAddStep
                     : DDAIndex > 0                                ? Harder
                     : ofIndex                                     ? *ofIndex
                                                                   : config.DDARatioNormal);
    }
};

/// Only tells that there is nothing to go by.
class DTStrategy : public IStrategy {
public:
    explicit DTStrategy(const DDABoard& pBoard) : IStrategy(pBoard, "DTStrategy") {}
    void AdjustLevel() override { EnableCurrentLevelAdjust = false; }

private:
    void Adjust(LevelPlayData& pData) override {
        // No ratio is set on either path, and a move with a prediction below 1 passes without a
        // log line.
        if (pData.StepDataList.back().PredictStepCountByDT >= 1) {
            DDALog::Error("DTStrategy Adjust error: ddaRatioConfig is null");
        }
    }
};

/// Leaves the board alone.
class TestInEditorStrategy : public IStrategy {
public:
    explicit TestInEditorStrategy(const DDABoard& pBoard) : IStrategy(pBoard, "TestInEditorStrategy") {}
    void AdjustLevel() override {}
    // Empty, so that playing a recorded level does not switch adjusting on here either.
    void SetDDAState(bool, int) override {}

private:
    void Adjust(LevelPlayData&) override {}
};

}  // namespace

// Gives null when adjusting is switched off or the setting names no strategy listed here, so
// callers have to check for it.
std::unique_ptr<IStrategy> MakeStrategy(const DDABoard& pBoard) {
    if (!pBoard.Config.IsAdjustDifficulty) {
        return nullptr;
    }
    switch (pBoard.Config.AdjustStrategy) {
        case EAdjustStrategy::Normal: return std::make_unique<NormalStrategy>(pBoard);
        case EAdjustStrategy::Simple: return std::make_unique<SimpleStrategy>(pBoard);
        case EAdjustStrategy::DT: return std::make_unique<DTStrategy>(pBoard);
        case EAdjustStrategy::NewSimple: return std::make_unique<NewSimpleStrategy>(pBoard);
        case EAdjustStrategy::TestInEditor: return std::make_unique<TestInEditorStrategy>(pBoard);
        default: return nullptr;
    }
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
