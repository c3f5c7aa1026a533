#pragma once

#include "board/model/LevelData.h"
#include "board/model/Vocabulary.h"
#include "difficulty/DDAConfig.h"

namespace Tolvar::Eliminate {
class EliminateConfigs;
struct BoardSettings;
}  // namespace Tolvar::Eliminate

/// Tells whoever tunes levels how many special pieces a level makes by itself at which ratios. Boards are built,
/// emptied and filled again, unseen; any number of threads may measure at the same time.
namespace Tolvar::DynamicDifficultyAdjustment {

/// 1 stands for 10,000.
struct DDARatioData {
    float ratio1 = 1, ratio2 = 1, ratio3 = 0, ratio4 = 1;
    Vector4Int ToInt() const;
};

/// What several tries have made.
struct PropGenData {
    int TotalCount = 0, TryCount = 0;
    std::map<Eliminate::CellType, int> PropCountDict;
    float ConnectivityRate = 0;

    float AverageCount() const { return static_cast<float>(TotalCount) / static_cast<float>(std::max(TryCount, 1)); }
    void AddProp(Eliminate::CellType pProp);
    int GetPropCount(Eliminate::CellType pProp) const;
    std::string ToString() const;
};

/// Samples of a search for the ratio that makes a certain number of special pieces.
class RatiosGenData {
public:
    static constexpr float THRESHOLD = 0.005f;  ///< ratios and counts that are nearer are the same

    /// Returns the mean of all tries at this ratio.
    float AddPropGenCount(float pRatio, float pPropGenCount);
    /// The one to try next; 0, with a line in the log, when the samples do not tell.
    float FindNextRatio(float pTarget) const;
    float FindBestRatio(float pTarget) const;

    int IterationCount = 0;

private:
    struct Data {
        float Ratio = 0, PropGenCount = 0;
        int Count = 0;
    };
    std::vector<Data> mPropGenCountList = {{0, 0, 1}};  // fewest first
};

/// A level that is measured, and the rules of its board.
struct MeasuredLevel {
    std::shared_ptr<const Eliminate::BoardSettings> Settings;
    std::shared_ptr<const Eliminate::EliminateConfigs> Config;
    std::shared_ptr<const Eliminate::LevelData> Level;
    bool ClearObstacle = false;  ///< takes away what is in the way, too
    int ColorCount = -1;         ///< 2 to 5 in place of the level's colours
};

namespace EditorUtil {

/// Called after each part of the work with how many are done; false stops it.
using Progress = std::function<bool(int pDone)>;

/// The special pieces that stand once a board has filled itself. Without ratios the difficulty is off.
std::vector<Eliminate::CellType> GenerateProps(const MeasuredLevel& pLevel, int pSeed,
                                               const std::optional<DDARatioData>& pRatios);
PropGenData CalculatePropGenCount(const MeasuredLevel& pLevel, int pTryCount,
                                  const std::optional<DDARatioData>& pRatios, const Progress& pProgress = {});
/// How connected the board is without anything that can be cleared away.
float CalculateConnectivityRate(const MeasuredLevel& pLevel);

/// The ratio, for both of the first two, that makes so many special pieces.
float CalculateRatios(const MeasuredLevel& pLevel, int pIterationCount, int pTryCountPerIteration, float pTarget,
                      const DDARatioData& pOthers, RatiosGenData& pSamples);

struct CurveSettings {
    int TryCount = 0, PointCount = 0;
    int Smooth = 0;  ///< how many neighbours a point takes into its mean
    float Ratio12Min = 0, Ratio12Max = 2, Ratio3 = 0, Ratio4 = 1;
};
/// Nothing when it was stopped, and for an empty range of ratios.
std::optional<DDARatioConfig> GenerateDDARatioConfig(const MeasuredLevel& pLevel, int pLevelEditorId,
                                                     const CurveSettings& pSettings, const Progress& pProgress = {});
/// The config as its file has it.
std::string ToText(const DDARatioConfig& pConfig);

/// The mean around a place, where nearer ones weigh more.
float GetWeightedAvg(const std::vector<float>& pValues, size_t pIndex, int pReach);

}  // namespace EditorUtil
}  // namespace Tolvar::DynamicDifficultyAdjustment
