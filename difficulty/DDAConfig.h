#pragma once

#include "board/model/Vector4Int.h"
#include "difficulty/DataFields.h"
#include "engine/core/Curve.h"
#include "engine/core/NamedEnum.h"

#include <algorithm>

/// The settings of the difficulty: assets/GameData/Config/DynamicDifficultyAdjustment/DDAConfig.json.
namespace Tolvar::DynamicDifficultyAdjustment {

using Eliminate::Vector4Int;

/// Both ends included; files give it as a list of the two.
template <class T>
struct Range {
    T x = 0, y = 0;
    bool Contains(T pValue) const { return x <= pValue && pValue <= y; }
};
template <class T>
void ReadValue(const Engine::DataNode& pNode, Range<T>& pValue) {
    const auto ends = pNode.As<std::array<T, 2>>();
    pValue = {ends[0], ends[1]};
}

/// Finds the range that contains a value; of several the first counts.
template <class List, class T>
auto FindRange(const List& pList, T pValue) -> const typename List::value_type* {
    const auto found = std::ranges::find_if(pList, [&](const auto& pEntry) { return pEntry.Contains(pValue); });
    return found == pList.end() ? nullptr : &*found;
}

enum class EAdjustStrategy { None, Normal, Simple, DT, NewSimple, TestInEditor };

/// The part of all outcomes that a prediction is to cover, in percent.
NAMED_ENUM(EQuantile, Q95 = 95, Q90 = 90, Q80 = 80, Q70 = 70, Q60 = 60, Q50 = 50, Q40 = 40, Q30 = 30);

struct NormalStrategyConfig {
    struct StepPredictTolerance {
        Range<int> RemainStepRange;
        int Tolerances = 0;
        bool Contains(int pRemainSteps) const { return RemainStepRange.Contains(pRemainSteps); }
        FIELDS(RemainStepRange, Tolerances)
    };
    struct OffsetStepDDARatioConfig {
        Range<int> OffsetStepRange;
        Vector4Int DDARatio;
        bool Contains(int pOffset) const { return OffsetStepRange.Contains(pOffset); }
        FIELDS(OffsetStepRange, DDARatio)
    };
    struct Config {
        Vector4Int DDARatioNormal, DDARatioEasy;
        Vector4Int DDARatioAfterAddStep;  ///< once more moves are used than the level gives
        NumberMap<int> DDAIndexRewardStepMap;
        NumberMap<Vector4Int> DDAIndexDDARatioAdjustMap;
        std::vector<StepPredictTolerance> StepPredictTolerances;
        std::vector<OffsetStepDDARatioConfig> DecreaseDifficultyConfig;
        FIELDS(DDARatioNormal, DDARatioEasy, DDARatioAfterAddStep, DDAIndexRewardStepMap, DDAIndexDDARatioAdjustMap,
               StepPredictTolerances, DecreaseDifficultyConfig)
    };
    int NoUseDDAStep = 0;  ///< the first moves, which have the normal ratios
    Config Config_3Colors, Config_4Colors;
    FIELDS(NoUseDDAStep, Config_3Colors, Config_4Colors)
};

struct SimpleStrategyConfig {
    struct Config {
        Vector4Int DDARatioNormal, DDARatioAfterAddStep;
        NumberMap<Vector4Int> DDAIndexDDARatioMap;
        FIELDS(DDARatioNormal, DDARatioAfterAddStep, DDAIndexDDARatioMap)
    };
    int NoUseDDAStep = 0;
    Config Config_3Colors, Config_4Colors;
    FIELDS(NoUseDDAStep, Config_3Colors, Config_4Colors)
};

struct TestInEditorStrategyConfig {
    bool IsForceEnableLevelAdjust = false;
    Vector4Int DDARatio;
    FIELDS(IsForceEnableLevelAdjust, DDARatio)
};

NAMED_ENUM(ESubStrategy, TotalPropCount = 1, GenPropCount, NoGoalCollectAndNoGenProp, PredictCompleteRemainStep, DT,
           Bootstrap, BoosterAndWinStreakReward, GenSuperRainbow, AdjacentSuperRainbowAndProp, TriggerSuperRainbow);

/// One rule of the new simple strategy; each uses only the fields that it needs.
struct SubStrategyConfig {
    ESubStrategy SubStrategyType{};
    bool IsEnable = true;
    int Priority = 0;         ///< the smaller one is asked first
    float PassRateLimit = 1;  ///< with super rainbows only levels that are not won more often

    /// What to set for a count of pieces or moves, whichever the rule looks at.
    struct AdjustData {
        int Min = 0, Max = 0;  ///< in either order
        Vector4Int Ratio;
        std::vector<Vector4Int> RatioList;  ///< one for each of the next moves
        bool Contains(int pCount) const { return std::min(Min, Max) <= pCount && pCount <= std::max(Min, Max); }
        FIELDS(Min, Max, Ratio, RatioList)
    };
    std::vector<AdjustData> AdjustDatas, AdjustDatasSuperRainbow;
    const std::vector<AdjustData>& GetAdjustDatas(bool pIsSuperRainbow) const {
        return pIsSuperRainbow ? AdjustDatasSuperRainbow : AdjustDatas;
    }

    Range<int> StepRange;  ///< the moves at which it speaks
    bool IsEnableAfterAddStep = false;
    int MinRemainStepCount = 0, MaxRemainStepCount = 0;
    Nullable<Vector4Int> Data;          ///< of the rules about super rainbows
    float RatioAdjustSuperRainbow = 1;  ///< a factor
    FIELDS(SubStrategyType, IsEnable, Priority, PassRateLimit, AdjustDatas, AdjustDatasSuperRainbow, StepRange,
           IsEnableAfterAddStep, MinRemainStepCount, MaxRemainStepCount, Data, RatioAdjustSuperRainbow)
};

struct NewSimpleStrategyConfig {
    std::vector<SubStrategyConfig> SubStrategyConfigs;
    std::vector<std::string> WhiteList;  ///< players for whom every level is adjusted, as easy as can be
    FIELDS(SubStrategyConfigs, WhiteList)
};

struct AdjustCoinLevelConfig {
    struct AdjustConfig {
        Range<float> CoinRangeRatio;  ///< of the coins that are predicted above those expected
        bool IsAdjust = false;
        Vector4Int DDARatio;      ///< while many moves are left
        Vector4Int DDARatio_Max;  ///< for the last ones
        bool Contains(int pCoins) const { return CoinRangeRatio.Contains(static_cast<float>(pCoins)); }
        FIELDS(CoinRangeRatio, IsAdjust, DDARatio, DDARatio_Max)
    };
    int NoUseDDAStep = 0;
    std::vector<int> StepWeight = {5, 4, 3, 2, 1};  ///< of the last moves, the newest first
    Vector4Int DDARatioNormal;
    std::vector<AdjustConfig> IncreaseDifficultyConfig, DecreaseDifficultyConfig;
    /// Coins to expect of every such level, whatever the tables say, for developers; 0 adjusts none.
    Nullable<int> ForcedCoinExpectation;
    FIELDS(ForcedCoinExpectation, NoUseDDAStep, StepWeight, DDARatioNormal, IncreaseDifficultyConfig,
           DecreaseDifficultyConfig)
};

/// The level's ratio at which it is as hard as without adjustment.
struct DDAParams {
    int LevelEditorId = 0, LevelVersion = 0;
    float T0 = 0;
    FIELDS(LevelEditorId, LevelVersion, T0)
};
struct DDAParamsConfig {
    int64_t Timestamp = 0;  ///< seconds since 1970
    std::string TimestampStr;
    NumberMap<DDAParams> DDAParamsMap;  ///< by the number of the level's file
    FIELDS(Timestamp, TimestampStr, DDAParamsMap)
};

/// How many special pieces a level makes by itself at which ratio, and the way back.
struct DDARatioConfig {
    int LevelEditorId = 0, LevelVersion = 0;
    float T0 = 0;
    Engine::Curve RatioCurve, RatioCurveT;
    FIELDS(LevelEditorId, LevelVersion, T0, RatioCurve, RatioCurveT)
};

struct DDAConfig {
    bool IsEnable = false;
    bool EnableLogInfo = false, EnableLogDebug = false, EnableLogWarning = false, EnableLogError = false;
    bool IsSaveData = false;  ///< each try is followed; without that nothing is adjusted
    bool IsUploadData = false;
    bool IsRecordEliminateData = false;               ///< each move is written down for whoever tunes levels
    bool IsCollectDifficultyAndInterestInfo = false;  ///< testers say what they think
    bool IsAdjustDifficulty = false;
    int AdjustVersion = 0;                ///< above 0; players keep the one that they have begun with
    std::vector<int> ValidAdjustVersion;  ///< earlier ones whose players get the newest
    std::vector<std::string> ValidAdjustVersion_UserWhiteList;
    EAdjustStrategy AdjustStrategy = EAdjustStrategy::Normal;
    DynamicDifficultyAdjustment::NormalStrategyConfig NormalStrategyConfig;
    NumberMap<DynamicDifficultyAdjustment::NormalStrategyConfig> NormalStrategyConfigs;  ///< by test id
    DynamicDifficultyAdjustment::SimpleStrategyConfig SimpleStrategyConfig;
    DynamicDifficultyAdjustment::NewSimpleStrategyConfig NewSimpleStrategyConfig;
    DynamicDifficultyAdjustment::TestInEditorStrategyConfig TestInEditorStrategyConfig;
    EQuantile StrategyType = EQuantile::Q60;
    bool IsAdjustCoinLevel = false;
    DynamicDifficultyAdjustment::AdjustCoinLevelConfig AdjustCoinLevelConfig;
    NumberMap<std::string> PredictCompleteStepModelMap;  ///< decision trees by DDALevel::LearnedId()
    FIELDS(IsEnable, EnableLogInfo, EnableLogDebug, EnableLogWarning, EnableLogError, IsSaveData, IsUploadData,
           IsRecordEliminateData, IsCollectDifficultyAndInterestInfo, IsAdjustDifficulty, AdjustVersion,
           ValidAdjustVersion, ValidAdjustVersion_UserWhiteList, AdjustStrategy, NormalStrategyConfig,
           NormalStrategyConfigs, SimpleStrategyConfig, NewSimpleStrategyConfig, TestInEditorStrategyConfig,
           StrategyType, IsAdjustCoinLevel, AdjustCoinLevelConfig, PredictCompleteStepModelMap)

    /// What tools make, from a file of its own; empty, with a line in the log, when that cannot be read.
    std::optional<DDAParamsConfig> Params;
    void Init(const std::optional<std::string>& pParamsFile);
};

/// Where tools leave what they make of a level, and the game finds it.
namespace ConstDefine {
inline constexpr const char* DDAConfigPath = "Assets/GameData/Config/DynamicDifficultyAdjustment/DDAConfig.json";
inline constexpr const char* DDARatioConfigSaveFolder = "Assets/GameData/Config/DynamicDifficultyAdjustment/DDARatio";
inline constexpr const char* DDAParamsConfigSavePath =
    "Assets/GameData/Config/DynamicDifficultyAdjustment/DDAParams/DDAParamsConfig.json";
std::string DDARatioConfigPath(int pLevelEditorId, int pLevelVersion);
}  // namespace ConstDefine

}  // namespace Tolvar::DynamicDifficultyAdjustment
