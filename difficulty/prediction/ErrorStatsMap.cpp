/*
 * Reads, for each move, how far predictions were off, and adds those errors to a new prediction to
 * make a range of it. FromJson takes a file whole or not at all: one bad key, missing quantile or
 * repeated move discards what was read before it. The lookup falls back to a range of no width
 * where it has no band, and gives 0 to 0 for a prediction of zero or less.
 */
#include "difficulty/prediction/ErrorStatsMap.h"

#include "difficulty/DDALog.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/ReadNumber.h"

#include <nlohmann/json.hpp>

namespace Tolvar::DynamicDifficultyAdjustment {

std::string ErrorStatsMap::PathOf(int pLevelEditorId) {
    return ZelFramework::Format(
        "Assets/GameData/LevelMaps/DDAConfig/DTErrorStats/{0}_[6, 99]_f0_dt_error_quantiles.json", pLevelEditorId);
}

std::optional<ErrorStatsMap> ErrorStatsMap::FromJson(const std::string& pJson) {
    try {
        ErrorStatsMap map;
        const auto file = nlohmann::ordered_json::parse(pJson);
        for (const auto& [key, stats] : file.items()) {
            const std::optional<int> step = Engine::ReadNumber<int>(key);
            if (!step) {
                DDALog::Error("ErrorStatsMap TryGet error: step parse error: {0}", key);
                return std::nullopt;
            }
            // Each band spans as many percentage points as its quantile's number, so 2% to 97%
            // makes Q95. A missing percentage makes at throw, and the catch below drops the file.
            const auto band = [&quantiles = stats.at("quantiles")](const char* pLow, const char* pHigh) {
                return StepRange{quantiles.at(pLow).get<float>(), quantiles.at(pHigh).get<float>()};
            };
            // emplace keeps an entry that is already there and returns false for the second, which
            // is how a repeated move is noticed.
            const bool isNew = map.Quantiles
                                   .emplace(*step, std::map<EQuantile, StepRange>{{EQuantile::Q95, band("2%", "97%")},
                                                                                  {EQuantile::Q80, band("10%", "90%")},
                                                                                  {EQuantile::Q60, band("20%", "80%")}})
                                   .second;
            if (!isNew) {
                DDALog::Error("ErrorStatsMap TryGet error: the move {0} comes twice", key);
                return std::nullopt;
            }
        }
        return map;
    } catch (const std::exception& error) {
        DDALog::Error("ErrorStatsMap TryGet error: {0}", error.what());
        return std::nullopt;
    }
}

ErrorStatsMap::StepRange ErrorStatsMap::GetPredictCompleteStepRange(int pCurrentStep, int pPredictCompleteStep,
                                                                    EQuantile pQuantile) const {
    if (pPredictCompleteStep < 0) {
        DDALog::Error("ErrorStatsMap GetPredictCompleteStepRange error: predictCompleteStep: {0} < 0",
                      pPredictCompleteStep);
        return {};
    }
    const auto predicted = static_cast<float>(pPredictCompleteStep);
    // Zero must return before the bands are applied, as the clamp at the end would lift it to 1 or
    // more.
    if (predicted == 0) {
        return {};
    }
    if (pCurrentStep < 1) {
        DDALog::Error("ErrorStatsMap GetPredictCompleteStepRange error: currentStep: {0} <= 0", pCurrentStep);
        return {predicted, predicted};
    }
    const auto bands = Quantiles.find(pCurrentStep);
    if (bands == Quantiles.end()) {
        return {predicted, predicted};
    }
    const auto band = bands->second.find(pQuantile);
    if (band == bands->second.end()) {
        DDALog::Warning(
            "ErrorStatsMap GetPredictCompleteStepRange error: quantiles.TryGetValue error: currentStep: "
            "{0}, quantile: {1}",
            pCurrentStep, Engine::NameOf(pQuantile));
        return {predicted, predicted};
    }
    // Neither end falls below 1, and the outer min keeps Low from passing High. A prediction of 10
    // with errors of -3 and 4 gives 7 to 14; one of 2 with -5 and -3 gives 1 to 1.
    const float high = std::max(predicted + band->second.High, 1.0f);
    return {std::min(std::max(predicted + band->second.Low, 1.0f), high), high};
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
