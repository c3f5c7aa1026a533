/*
 * Judges recorded number series and returns results with a summary, a level and named metrics.
 * Callers ask CanAnalyze() first, as some Analyze() methods rely on the samples it checks for.
 * Each analyzer reads its series from the data set, reduces it to an average, slope, percentage or
 * percentile, and most compare that with thresholds from their settings. The helpers at the top do
 * the shared arithmetic and build the results; the last functions sort samples, read percentiles
 * and propose thresholds.
 */
#include "profiling/analysis/SeriesAnalyzers.h"

#include "engine/core/Strings.h"
#include "framework/util/Format.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace GamePerformanceProfiling::Analysis {
namespace {

using ZelFramework::Format;
using Level = ProfileAnalysisLevel;

// An empty series gives 0 instead of dividing by zero.
double Average(const ProfileNumericSamples& pSamples) {
    double sum = 0;
    for (const ProfileNumericSample& sample : pSamples) {
        sum += sample.value;
    }
    return pSamples.empty() ? 0 : sum / static_cast<double>(pSamples.size());
}

// The limit itself still passes here, while in LevelFrom() it already counts: with a warning at
// 10, a value of 10 is Normal here and Warning there. The error limit is tested first in both.
Level LevelAbove(double pValue, double pWarning, double pError) {
    return pValue > pError ? Level::Error : pValue > pWarning ? Level::Warning : Level::Normal;
}
Level LevelFrom(double pValue, double pWarning, double pError) {
    return pValue >= pError ? Level::Error : pValue >= pWarning ? Level::Warning : Level::Normal;
}

/// A result whose metrics have one unit and its own level.
class Result {
public:
    template <class Config>
    Result(const Config& pConfig, std::string pSummary, Level pLevel)
        : mResult{pConfig.AnalyzerId(), pConfig.moduleId, std::move(pSummary), pLevel, {}}, mUnit(pConfig.unit) {}
    Result& Add(std::string pName, double pValue) { return Add(std::move(pName), pValue, mUnit); }
    Result& Add(std::string pName, double pValue, std::string pUnit) {
        // Each metric copies the level of the whole result, which is why the level must be worked
        // out before the constructor is called.
        mResult.metrics.push_back({std::move(pName), pValue, std::move(pUnit), mResult.level});
        return *this;
    }
    // Lets an Analyze() method return a chain of Add() calls directly.
    operator ProfileAnalysisResult() const { return mResult; }

private:
    ProfileAnalysisResult mResult;
    std::string mUnit;
};

template <class Config>
std::string About(std::string_view pWhat, const Config& pConfig) {
    return Format("{0} for '{1}/{2}'", pWhat, pConfig.moduleId, pConfig.seriesName);
}

// Needs only moduleId and seriesName, so it serves analyzer settings and the entries of a
// comparison alike.
template <class Config>
ProfileNumericSamples SeriesOf(const ProfileDataSet& pDataSet, const Config& pConfig) {
    return pDataSet.DataStore.GetNumericSeries(pConfig.moduleId, pConfig.seriesName);
}

/// The slope by least squares, over the samples' positions.
double Slope(const ProfileNumericSamples& pSamples) {
    // The values 1, 3, 5 give the sums x = 3, y = 9, xx = 5, xy = 13, and so (3 * 13 - 3 * 9) / (3
    // * 5 - 3 * 3) = 12 / 6 = 2 per sample.
    const auto count = static_cast<double>(pSamples.size());
    double x = 0, y = 0, xx = 0, xy = 0;
    for (size_t i = 0; i < pSamples.size(); ++i) {
        const auto at = static_cast<double>(i);
        x += at;
        y += pSamples[i].value;
        xx += at * at;
        xy += at * pSamples[i].value;
    }
    const double denominator = count * xx - x * x;
    // With fewer than two samples the denominator is 0 and no slope can be drawn, so the result is
    // 0.
    return denominator > 0.0001 ? (count * xy - x * y) / denominator : 0;
}

}  // namespace

bool CompareAnalyzerConfig::CanAnalyze(const ProfileDataSet& pDataSet) const {
    // all_of is true for an empty list, hence the separate test for entries.
    return !entries.empty() && std::ranges::all_of(entries, [&](const ProfileCompareEntry& pEntry) {
        return !SeriesOf(pDataSet, pEntry).empty();
    });
}

ProfileAnalysisResult CompareAnalyzerConfig::Analyze(const ProfileDataSet& pDataSet) const {
    // The comparison spans several modules, so the analyzer's id also fills the place of the
    // module.
    ProfileAnalysisResult result = {AnalyzerId(), AnalyzerId(), {}, Level::Normal, {}};
    ProfileMetricRecord highest;
    for (const ProfileCompareEntry& entry : entries) {
        // A name of nothing but blanks counts as missing, and "module/series" is used instead.
        const bool isNamed = !Engine::Trimmed(entry.displayName).empty();
        const ProfileMetricRecord& metric = result.metrics.emplace_back(
            ProfileMetricRecord{isNamed ? entry.displayName : entry.moduleId + "/" + entry.seriesName,
                                Average(SeriesOf(pDataSet, entry)), entry.unit});
        if (metric.value > highest.value) {
            highest = metric;
        }
    }
    // Only the highest average is measured against the thresholds, and it decides the level of the
    // whole comparison.
    result.level = LevelAbove(highest.value, warningThreshold, errorThreshold);
    result.summary = Format("Multi-module comparison: highest average is {0} = {1:0.##}", highest.name, highest.value);
    result.metrics.push_back({"highestAverage", highest.value, "", result.level});
    return result;
}

bool GrowthAnalyzerConfig::CanAnalyze(const ProfileDataSet& pDataSet) const {
    return SeriesOf(pDataSet, *this).size() > 1;
}

ProfileAnalysisResult GrowthAnalyzerConfig::Analyze(const ProfileDataSet& pDataSet) const {
    const ProfileNumericSamples samples = SeriesOf(pDataSet, *this);
    // front() and back() need at least one sample; CanAnalyze() asks for two.
    const double start = samples.front().value, end = samples.back().value;
    // Only the two ends count: from 100 to 130 over four samples is 10 a sample, whatever lies
    // between.
    const double slope = samples.size() < 2 ? 0 : (end - start) / static_cast<double>(samples.size() - 1);
    // The last metric is a truth value stored as a number, 1 or 0.
    return Result(*this, About("Growth analysis", *this), LevelFrom(slope, warningSlopeThreshold, leakSlopeThreshold))
        .Add("start", start)
        .Add("end", end)
        .Add("delta", end - start)
        .Add("slopePerSample", slope)
        .Add("possibleLeak", slope >= leakSlopeThreshold);
}

bool ObjectPoolLeakAnalyzerConfig::CanAnalyze(const ProfileDataSet& pDataSet) const {
    return SeriesOf(pDataSet, *this).size() > 2 &&
           !pDataSet.DataStore.GetNumericSeries(moduleId, outOfPoolSeriesName).empty();
}

ProfileAnalysisResult ObjectPoolLeakAnalyzerConfig::Analyze(const ProfileDataSet& pDataSet) const {
    const ProfileNumericSamples active = SeriesOf(pDataSet, *this);
    const ProfileNumericSamples outside = pDataSet.DataStore.GetNumericSeries(moduleId, outOfPoolSeriesName);
    // Checked here as well, so that a direct call with too little data returns a Normal result
    // without metrics and never reads the end of an empty series.
    if (active.empty() || outside.empty()) {
        return Result(*this, "Object pool leak analysis skipped: insufficient data.", Level::Normal);
    }
    // Unlike the growth analysis this fits a line through all samples, so a single odd value at
    // either end weighs less.
    const double slope = Slope(active), latest = active.back().value;
    // The share is taken from the latest samples alone: 30 outside with 120 active is 25 percent.
    // With nothing active it is 0.
    const double percent = latest > 0 ? outside.back().value / latest * 100 : 0;
    // The worse of the two levels wins, which relies on the levels being declared from Normal up
    // to Error. Either measure can therefore set possibleLeak on its own.
    const Level level = std::max(LevelFrom(slope, warningSlopeThreshold, leakSlopeThreshold),
                                 LevelFrom(percent, outOfPoolWarningPercent, outOfPoolErrorPercent));
    return Result(*this,
                  Format("Object pool leak analysis: slope {0:0.##}/sample, out-of-pool {1:0.##}%", slope, percent),
                  level)
        .Add("slopePerSample", slope)
        .Add("latestActive", latest)
        .Add("outOfPoolPercent", percent)
        .Add("possibleLeak", level == Level::Error);
}

bool PercentileAnalyzerConfig::CanAnalyze(const ProfileDataSet& pDataSet) const {
    return !SeriesOf(pDataSet, *this).empty();
}

ProfileAnalysisResult PercentileAnalyzerConfig::Analyze(const ProfileDataSet& pDataSet) const {
    const ProfileNumericSamples samples = SeriesOf(pDataSet, *this);
    const std::vector<double> sorted = ProfileSeriesMath::ToSortedValues(samples);
    // There are no thresholds here, so the result and its metrics are all Normal.
    Result result(*this, About("Percentile analysis", *this), Level::Normal);
    // Minimum and maximum are read as the percentiles 0 and 100 of the sorted values.
    result.Add("average", Average(samples))
        .Add("min", ProfileSeriesMath::Percentile(sorted, 0))
        .Add("max", ProfileSeriesMath::Percentile(sorted, 100));
    for (const double percentile : percentiles) {
        result.Add(Format("p{0:0.##}", percentile), ProfileSeriesMath::Percentile(sorted, percentile));
    }
    return result;
}

bool RegressionAnalyzerConfig::CanAnalyze(const ProfileDataSet& pDataSet) const {
    return !pDataSet.DataStore.GetNumericSeries(moduleId, baselineSeriesName).empty() &&
           !pDataSet.DataStore.GetNumericSeries(moduleId, currentSeriesName).empty();
}

ProfileAnalysisResult RegressionAnalyzerConfig::Analyze(const ProfileDataSet& pDataSet) const {
    const double baseline = Average(pDataSet.DataStore.GetNumericSeries(moduleId, baselineSeriesName));
    const double current = Average(pDataSet.DataStore.GetNumericSeries(moduleId, currentSeriesName));
    // From 20 to 25 is 25 percent. A baseline of 0 has no percentage and gives 0, so the level
    // then depends on how the thresholds compare with 0.
    const double percent = baseline == 0 ? 0 : (current - baseline) / baseline * 100;
    return Result(*this, Format("Regression analysis for '{0}'", moduleId),
                  LevelAbove(percent, warningPercent, errorPercent))
        .Add("baseline", baseline)
        .Add("current", current)
        .Add("absoluteDifference", current - baseline)
        .Add("percentageDifference", percent, "%");
}

bool SessionRegressionAnalyzerConfig::CanAnalyze(const ProfileDataSet& pDataSet) const {
    return !SeriesOf(pDataSet, *this).empty();
}

ProfileAnalysisResult SessionRegressionAnalyzerConfig::Analyze(const ProfileDataSet& pDataSet) const {
    const double current = Average(SeriesOf(pDataSet, *this)), baseline = baselineAverage;
    // The baseline is a stored number, not a series. Dividing by its absolute value keeps a rise
    // positive below zero too: from -10 to -5 is 50 percent. From a baseline of 0, a positive
    // average counts as the largest possible rise.
    const double percent = baseline != 0 ? (current - baseline) / std::abs(baseline) * 100
                           : current > 0 ? std::numeric_limits<double>::max()
                                         : 0;
    ProfileAnalysisResult result =
        Result(*this, About("Session regression", *this), LevelAbove(percent, warningPercent, errorPercent))
            .Add("baseline", baseline)
            .Add("current", current)
            .Add("absoluteDifference", current - baseline)
            .Add("percentageDifference", percent);
    // The first metric is the baseline, which is only the reference and should not carry the level
    // of the comparison. This depends on it being added first.
    result.metrics.front().level = Level::Normal;
    return result;
}

bool ThresholdAnalyzerConfig::CanAnalyze(const ProfileDataSet& pDataSet) const {
    return !SeriesOf(pDataSet, *this).empty();
}

ProfileAnalysisResult ThresholdAnalyzerConfig::Analyze(const ProfileDataSet& pDataSet) const {
    // One average stands for the whole series, so short peaks show only as far as they raise it.
    const double average = Average(SeriesOf(pDataSet, *this));
    return Result(*this, About("Threshold analysis", *this), LevelAbove(average, warningThreshold, errorThreshold))
        .Add("average", average)
        .Add("warningThreshold", warningThreshold)
        .Add("errorThreshold", errorThreshold);
}

std::vector<double> ProfileSeriesMath::ToSortedValues(const ProfileNumericSamples& pSamples) {
    std::vector<double> values;
    std::ranges::transform(pSamples, std::back_inserter(values), &ProfileNumericSample::value);
    std::ranges::sort(values);
    return values;
}

// Expects values in rising order, as ToSortedValues() returns them. Percentiles outside 0 to 100
// are clamped, and an empty list gives 0.
double ProfileSeriesMath::Percentile(const std::vector<double>& pSortedValues, double pPercentile) {
    if (pSortedValues.empty()) {
        return 0;
    }
    // The place may fall between two values: for 10, 20, 30, 40, 50 the 95th percentile lies at 4
    // * 95 / 100 = 3.8, which gives 40 * 0.2 + 50 * 0.8 = 48.
    const double place = static_cast<double>(pSortedValues.size() - 1) * std::clamp(pPercentile, 0.0, 100.0) / 100;
    const double low = pSortedValues[static_cast<size_t>(place)];
    const double share = place - std::floor(place);
    // On a whole place the value is returned as it is; at 100 percent there is no next element to
    // read.
    return share == 0 ? low : low * (1 - share) + pSortedValues[static_cast<size_t>(place) + 1] * share;
}

ThresholdSuggestion ThresholdSuggestionUtility::Suggest(const ProfileNumericSamples& pSamples,
                                                        ThresholdSuggestionMode pMode) {
    const std::vector<double> sorted = ProfileSeriesMath::ToSortedValues(pSamples);
    double warning = ProfileSeriesMath::Percentile(sorted, 95), error = ProfileSeriesMath::Percentile(sorted, 99);
    // Here the peak is the error limit, and the warning is the larger of 1.2 times the average and
    // 0.8 times the peak: an average of 50 with a peak of 100 gives 80.
    if (pMode == ThresholdSuggestionMode::AveragePeak) {
        error = ProfileSeriesMath::Percentile(sorted, 100);
        warning = std::max(Average(pSamples) * 1.2, error * 0.8);
    }
    // Keeps the error from falling below the warning. With an average of 90 and a peak of 100 the
    // warning is 108, so the error is raised to 108 as well.
    return {warning, std::max(warning, error)};
}

}  // namespace GamePerformanceProfiling::Analysis
