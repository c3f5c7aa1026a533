#pragma once

#include "difficulty/DDAConfig.h"

namespace Tolvar::DynamicDifficultyAdjustment {

/// How far a level's decision tree is off, by move: it makes a range of its prediction.
class ErrorStatsMap {
public:
    static std::string PathOf(int pLevelEditorId);
    /// Nothing, with the reason in the log, for a file that cannot be read whole.
    static std::optional<ErrorStatsMap> FromJson(const std::string& pJson);

    struct StepRange {
        float Low = 0, High = 0;
    };
    /// The prediction itself where nothing is known about the move or the quantile.
    StepRange GetPredictCompleteStepRange(int pCurrentStep, int pPredictCompleteStep, EQuantile pQuantile) const;

private:
    std::map<int, std::map<EQuantile, StepRange>> Quantiles;
};

}  // namespace Tolvar::DynamicDifficultyAdjustment
