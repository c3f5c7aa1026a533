/*
 * Settings for judging recorded series of numbers, and the adapter that turns them into analyzers.
 * Each settings struct names its series and its limits and carries the judging methods itself.
 * CreateAnalyzer copies the struct into an AnalyzerOf, which forwards the IProfileAnalyzer calls
 * to that copy. The math helpers work on the samples of one series, and a threshold suggestion
 * drawn from such samples is meant for ThresholdAnalyzerConfig.
 */
#pragma once

#include "profiling/core/ProfileContracts.h"

/// What judges the series of numbers that a session has recorded. Each analyzer's settings name the series.
namespace GamePerformanceProfiling::Analysis {

/// An analyzer is its settings, which say when they can judge a session and how.
template <class Config>
class AnalyzerOf : public IProfileAnalyzer {
public:
    // The settings are copied, so changing them later, for instance with SetThresholds, doesn't
    // touch an analyzer that already exists.
    explicit AnalyzerOf(const Config& pConfig) : mConfig(pConfig) {}
    std::string AnalyzerId() const override { return mConfig.AnalyzerId(); }
    bool CanAnalyze(const ProfileDataSet& pDataSet) const override { return mConfig.CanAnalyze(pDataSet); }
    ProfileAnalysisResult Analyze(const ProfileDataSet& pDataSet) const override { return mConfig.Analyze(pDataSet); }

private:
    // Being const, it can call only const methods of Config, so the judging methods of a settings
    // struct must be const too.
    const Config mConfig;
};

// Self must be the very struct that derives from this base, because the cast below is not checked
// at run time. Self is still incomplete when the base is instantiated, so its members may be used
// inside method bodies but not in this struct's own declarations.
template <class Self>
struct AnalyzerConfigOf : ProfileAnalyzerConfig {
    std::string AnalyzerId() const override { return Self::AnalyzerIdConst; }
    std::unique_ptr<IProfileAnalyzer> CreateAnalyzer() const override {
        // The cast brings back the full type, so that all fields of Self are copied and not just
        // the base's part. The caller owns the result, which doesn't depend on these settings
        // staying alive.
        return std::make_unique<AnalyzerOf<Self>>(static_cast<const Self&>(*this));
    }
};

struct ProfileCompareEntry {
    std::string moduleId = "frame";
    std::string seriesName = "frameTimeMs";
    std::string displayName = "Frame";
    std::string unit = "ms";
    FIELDS(moduleId, seriesName, displayName, unit)
};

/// Which of several series has the highest average, and whether that is too much.
struct CompareAnalyzerConfig : AnalyzerConfigOf<CompareAnalyzerConfig> {
    static constexpr const char* AnalyzerIdConst = "compare";
    // The inner braces make one default entry, the frame time. A single pair of braces would make
    // an empty list.
    std::vector<ProfileCompareEntry> entries = {{}};
    // One pair of limits serves all entries, and their averages are compared with each other, so
    // the entries should measure in comparable units.
    double warningThreshold = 33.3;
    double errorThreshold = 66.7;
    OVERRIDE_FIELDS(entries, warningThreshold, errorThreshold)

    bool CanAnalyze(const ProfileDataSet& pDataSet) const;
    ProfileAnalysisResult Analyze(const ProfileDataSet& pDataSet) const;
};

/// How much a series grows with each sample.
struct GrowthAnalyzerConfig : AnalyzerConfigOf<GrowthAnalyzerConfig> {
    static constexpr const char* AnalyzerIdConst = "growth";
    std::string moduleId = "memory";
    std::string seriesName = "totalAllocatedMB";
    std::string unit = "MB";
    // Both slopes are in units per sample, not per second: at 0.1 a series gains 10 MB in 100
    // samples, at 0.5 it gains 50 MB. Sampling less often makes the same growth over time look
    // steeper.
    double warningSlopeThreshold = 0.1;
    double leakSlopeThreshold = 0.5;
    OVERRIDE_FIELDS(moduleId, seriesName, unit, warningSlopeThreshold, leakSlopeThreshold)

    bool CanAnalyze(const ProfileDataSet& pDataSet) const;
    ProfileAnalysisResult Analyze(const ProfileDataSet& pDataSet) const;
};

/// Whether ever more objects of a pool are in use, or many live outside of it.
struct ObjectPoolLeakAnalyzerConfig : AnalyzerConfigOf<ObjectPoolLeakAnalyzerConfig> {
    static constexpr const char* AnalyzerIdConst = "objectpool-leak";
    std::string moduleId = "objectpool";
    std::string seriesName = "activeCount";
    std::string outOfPoolSeriesName = "outOfPoolCount";
    std::string unit;
    // A slope of 0.25 is one more active object in every four samples, a slope of 1 is one more in
    // each.
    double warningSlopeThreshold = 0.25;
    double leakSlopeThreshold = 1;
    double outOfPoolWarningPercent = 20;
    double outOfPoolErrorPercent = 50;
    OVERRIDE_FIELDS(moduleId, seriesName, outOfPoolSeriesName, unit, warningSlopeThreshold, leakSlopeThreshold,
                    outOfPoolWarningPercent, outOfPoolErrorPercent)

    bool CanAnalyze(const ProfileDataSet& pDataSet) const;
    ProfileAnalysisResult Analyze(const ProfileDataSet& pDataSet) const;
};

// The only settings here without limits: they say which percentiles to take, not which values are
// too high.
struct PercentileAnalyzerConfig : AnalyzerConfigOf<PercentileAnalyzerConfig> {
    static constexpr const char* AnalyzerIdConst = "percentile";
    std::string moduleId = "frame";
    std::string seriesName = "frameTimeMs";
    std::string unit = "ms";
    // On a scale of 0 to 100, so the median is 50 and not 0.5.
    std::vector<double> percentiles = {50, 90, 95, 99};
    OVERRIDE_FIELDS(moduleId, seriesName, unit, percentiles)

    bool CanAnalyze(const ProfileDataSet& pDataSet) const;
    ProfileAnalysisResult Analyze(const ProfileDataSet& pDataSet) const;
};

/// How much worse one series is than another.
struct RegressionAnalyzerConfig : AnalyzerConfigOf<RegressionAnalyzerConfig> {
    static constexpr const char* AnalyzerIdConst = "regression";
    std::string moduleId = "frame";
    // There is one module id for both series, so the baseline has to be recorded under the same
    // module as the current one, with a name of its own.
    std::string baselineSeriesName = "frameTimeMsBaseline";
    std::string currentSeriesName = "frameTimeMs";
    std::string unit = "ms";
    double warningPercent = 10;
    double errorPercent = 20;
    OVERRIDE_FIELDS(moduleId, baselineSeriesName, currentSeriesName, unit, warningPercent, errorPercent)

    bool CanAnalyze(const ProfileDataSet& pDataSet) const;
    ProfileAnalysisResult Analyze(const ProfileDataSet& pDataSet) const;
};

/// How much worse a series is than it once was.
struct SessionRegressionAnalyzerConfig : AnalyzerConfigOf<SessionRegressionAnalyzerConfig> {
    static constexpr const char* AnalyzerIdConst = "session-regression";
    std::string moduleId = "frame";
    std::string seriesName = "frameTimeMs";
    std::string unit = "ms";
    // A plain number and not a series, since a data set holds one session only and the earlier
    // average has to be carried in the settings. Ten percent above 16.7 ms is 18.37 ms, twenty
    // percent is 20.04 ms.
    double baselineAverage = 16.7;
    double warningPercent = 10;
    double errorPercent = 20;
    OVERRIDE_FIELDS(moduleId, seriesName, unit, baselineAverage, warningPercent, errorPercent)

    bool CanAnalyze(const ProfileDataSet& pDataSet) const;
    ProfileAnalysisResult Analyze(const ProfileDataSet& pDataSet) const;
};

// Limits for a single series. The fields are public, so code that sets them directly, without
// SetThresholds, has to keep their order itself.
struct ThresholdAnalyzerConfig : AnalyzerConfigOf<ThresholdAnalyzerConfig> {
    static constexpr const char* AnalyzerIdConst = "threshold";
    std::string moduleId = "frame";
    std::string seriesName = "frameTimeMs";
    std::string unit = "ms";
    double warningThreshold = 33.3;
    double errorThreshold = 66.7;
    OVERRIDE_FIELDS(moduleId, seriesName, unit, warningThreshold, errorThreshold)

    bool CanAnalyze(const ProfileDataSet& pDataSet) const;
    ProfileAnalysisResult Analyze(const ProfileDataSet& pDataSet) const;
    /// The second is never below the first.
    void SetThresholds(double pWarning, double pError) {
        warningThreshold = pWarning;
        // An error limit below the warning limit is raised to it: 40 and 30 become 40 and 40,
        // while 33.3 and 66.7 stay as they are.
        errorThreshold = std::max(pWarning, pError);
    }
};

using ProfileNumericSamples = std::vector<ProfileNumericSample>;

namespace ProfileSeriesMath {
// Percentile goes by position and so needs ascending values, while the store returns samples by
// age. One sorted copy can serve several percentiles, and the samples themselves keep their order.
std::vector<double> ToSortedValues(const ProfileNumericSamples& pSamples);
/// A percentile between two values lies where the percentage does.
double Percentile(const std::vector<double>& pSortedValues, double pPercentile);
}  // namespace ProfileSeriesMath

struct ThresholdSuggestion {
    double warningThreshold = 0;
    double errorThreshold = 0;
};
enum class ThresholdSuggestionMode { Percentile, AveragePeak };

namespace ThresholdSuggestionUtility {
/// What a good recording suggests for ThresholdAnalyzerConfig::SetThresholds.
ThresholdSuggestion Suggest(const ProfileNumericSamples& pSamples, ThresholdSuggestionMode pMode);
}  // namespace ThresholdSuggestionUtility

}  // namespace GamePerformanceProfiling::Analysis
