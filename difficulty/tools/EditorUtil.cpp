/*
 * Finds by simulation how many special pieces a level makes, and works back from a wanted number
 * to the ratios. A measurement builds a board for a seed, empties it, sets the ratios and lets it
 * settle; the counts of several seeds are averaged. A search uses these averages to close in on
 * one target, and a curve uses them to cover a range in even steps. The curve is kept in both
 * directions, and its inverse tells where the level as designed lies on it.
 */
#include "difficulty/tools/EditorUtil.h"

#include "board/pipeline/Boards.h"
#include "board/rules/DDAApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "difficulty/prediction/DDAUtil.h"
#include "difficulty/records/EliminateUtil.h"
#include "engine/core/Random.h"
#include "framework/logging/HLog.h"

#include <cmath>

using namespace Tolvar::Eliminate;
using ZelFramework::Format;
using ZelFramework::HLog;

namespace Tolvar::DynamicDifficultyAdjustment {

Vector4Int DDARatioData::ToInt() const {
    // Rounding keeps a product that float puts just under a whole number from losing 1; 2.5
    // becomes 25,000.
    const auto whole = [](float pRatio) { return RoundToInt(pRatio * static_cast<float>(Vector4Int::MULTIPLIER)); };
    return {whole(ratio1), whole(ratio2), whole(ratio3), whole(ratio4)};
}

// ---- Counting

void PropGenData::AddProp(CellType pProp) {
    ++PropCountDict[pProp];
    ++TotalCount;
}

int PropGenData::GetPropCount(CellType pProp) const {
    const auto found = PropCountDict.find(pProp);
    return found == PropCountDict.end() ? 0 : found->second;
}

std::string PropGenData::ToString() const {
    constexpr std::pair<const char*, CellType> Names[] = {{"横消", CellType::Row},
                                                          {"竖消", CellType::Col},
                                                          {"螺旋桨", CellType::Fly},
                                                          {"炸弹", CellType::Bomb},
                                                          {"彩球", CellType::Rainbow}};
    std::string text = Format("尝试次数:{0},道具总数:{1},平均道具数:{2:F3}", TryCount, TotalCount, AverageCount());
    for (const auto& [name, prop] : Names) {
        const int count = GetPropCount(prop);
        text += Format("\n{0}:({1}/{2:F3} [{3:F2}%])", name, count, static_cast<double>(count) / std::max(TryCount, 1),
                       count * 100.0 / std::max(TotalCount, 1));
    }
    return text;
}

// ---- Searching

float RatiosGenData::AddPropGenCount(float pRatio, float pPropGenCount) {
    ++IterationCount;
    // Interpolated ratios seldom repeat exactly, so those within THRESHOLD share a sample. The
    // list starts with a count of 0 at ratio 0, which weighs as one try there.
    const auto same = std::ranges::find_if(
        mPropGenCountList, [&](const Data& pData) { return std::abs(pData.Ratio - pRatio) < THRESHOLD; });
    if (same == mPropGenCountList.end()) {
        // Going in before the first larger count keeps the list sorted, which FindNextRatio
        // depends on.
        const auto next = std::ranges::find_if(mPropGenCountList,
                                               [&](const Data& pData) { return pData.PropGenCount > pPropGenCount; });
        mPropGenCountList.insert(next, {pRatio, pPropGenCount, 1});
        return pPropGenCount;
    }
    const auto count = static_cast<float>(same->Count);
    // The old mean is weighted by its tries: 4 after one try and a new 6 give 5. It is copied out
    // because the sort below may put another sample where same points.
    const float mean = same->PropGenCount = (same->PropGenCount * count + pPropGenCount) / (count + 1);
    ++same->Count;
    std::ranges::stable_sort(mPropGenCountList, {}, &Data::PropGenCount);
    return mean;
}

float RatiosGenData::FindNextRatio(float pTarget) const {
    const auto above =
        std::ranges::find_if(mPropGenCountList, [&](const Data& pData) { return pData.PropGenCount > pTarget; });
    if (above == mPropGenCountList.begin()) {
        HLog::Error("FindNextRatio error! targetPropGenCount:{0}", pTarget);
        return 0;
    }
    const Data& below = above[-1];
    // Past the largest count the ratio doubles; otherwise it is interpolated. With counts 0 at
    // ratio 0 and 5 at 2.5, a target of 4 gives 2 and a target of 8 gives 5. The divisor is above
    // 0, as below is at most the target and above is more.
    return above == mPropGenCountList.end()
               ? below.Ratio * 2
               : below.Ratio + (above->Ratio - below.Ratio) * (pTarget - below.PropGenCount) /
                                   (above->PropGenCount - below.PropGenCount);
}

// Unlike FindNextRatio this never goes beyond the samples. A hit within THRESHOLD wins, then a
// value between the nearest on both sides, then the nearest on the only side there is. Counts of 4
// at ratio 2 and 6 at ratio 3 give 2.25 for a target of 4.5.
float RatiosGenData::FindBestRatio(float pTarget) const {
    const Data *below = nullptr, *above = nullptr;
    for (const Data& data : mPropGenCountList) {
        if (std::abs(data.PropGenCount - pTarget) < THRESHOLD) {
            return data.Ratio;
        }
        if (data.PropGenCount < pTarget && (!below || data.PropGenCount > below->PropGenCount)) {
            below = &data;
        } else if (data.PropGenCount > pTarget && !above) {
            above = &data;
        }
    }
    if (below && above) {
        const float share = (pTarget - below->PropGenCount) / (above->PropGenCount - below->PropGenCount);
        return below->Ratio + share * (above->Ratio - below->Ratio);
    }
    if (!below && !above) {
        HLog::Error("FindBestRatio error! targetPropGenCount:{0}", pTarget);
        return 0;
    }
    return (below ? below : above)->Ratio;
}

// ---- Measuring

namespace EditorUtil {

namespace {

/// The level's board as it opens, but for pieces and, if wanted, all that is in the way.
std::unique_ptr<EcsEnv> EmptyBoard(const MeasuredLevel& pLevel, int pSeed, bool pClearObstacle) {
    auto env = MakeBoard(pLevel.Settings, pLevel.Config);
    LevelData level = *pLevel.Level;
    level.RandSeed = pSeed;
    InitLogicData(*env, level);
    env->LogicApi->EachGrid([&](Entity& pGrid) {
        if (!pGrid.Is<IsShowing>()) {
            return;
        }
        if (pGrid.CellIn<Top>()) {
            // A cover that stays also keeps what lies under it, pieces included.
            if (!pClearObstacle) {
                return;
            }
            pGrid.Replace<Top>();
        }
        const CellType type = LogicApi::MidType(pGrid);
        // Pieces go in either case; with clearing, so does the rest of the middle, except what
        // CheckIsGenerateFootclothAfter accepts.
        if (LogicApi::CheckIsPiece(type) ||
            (pClearObstacle && type != CellType::None && !LogicApi::CheckIsGenerateFootclothAfter(type))) {
            pGrid.Replace<Mid>();
        }
    });
    return env;
}

}  // namespace

std::vector<CellType> GenerateProps(const MeasuredLevel& pLevel, int pSeed,
                                    const std::optional<DDARatioData>& pRatios) {
    const auto env = EmptyBoard(pLevel, pSeed, pLevel.ClearObstacle);
    env->LogicApi->InitGoalsLayersRecorder();
    env->LogicApi->InitEliminateDataRecorder();
    // Without ratios the first argument is false, and the default ones only fill the second.
    env->DDAApi->SetDDA(pRatios.has_value(), pRatios.value_or(DDARatioData()).ToInt());
    if (pLevel.ColorCount >= 2 && pLevel.ColorCount <= 5) {
        env->GenerateApi->SetColorCount(pLevel.ColorCount);
        env->GenerateApi->ForceSetBasicCreateDatas();
    }
    // All settings come before this, since the board fills here, and the pieces are read once it
    // is at rest.
    WaitUntilBoardStable(*env);
    return env->LogicApi->GetAllPropInBoard();
}

PropGenData CalculatePropGenCount(const MeasuredLevel& pLevel, int pTryCount,
                                  const std::optional<DDARatioData>& pRatios, const Progress& pProgress) {
    PropGenData data;
    while (data.TryCount < pTryCount) {
        // The same seeds for all ratios: what differs then comes from these.
        for (const CellType prop : GenerateProps(pLevel, 1 + data.TryCount * 7'919, pRatios)) {
            data.AddProp(prop);
        }
        // TryCount also picks the seed: 1, then 7,920, then 15,839. It goes up before pProgress is
        // asked, so a stopped run still divides by the tries it made.
        ++data.TryCount;
        if (pProgress && !pProgress(data.TryCount)) {
            break;
        }
    }
    return data;
}

float CalculateConnectivityRate(const MeasuredLevel& pLevel) {
    // Obstacles are cleared whatever pLevel.ClearObstacle says, and the board is not filled again:
    // its empty grids count as open.
    return EliminateUtil().CalculateConnectivityRate(*EmptyBoard(pLevel, 1, true));
}

float CalculateRatios(const MeasuredLevel& pLevel, int pIterationCount, int pTryCountPerIteration, float pTarget,
                      const DDARatioData& pOthers, RatiosGenData& pSamples) {
    const auto measure = [&](float pRatio) {
        const DDARatioData ratios = {pRatio, pRatio, pOthers.ratio3, pOthers.ratio4};
        return pSamples.AddPropGenCount(pRatio,
                                        CalculatePropGenCount(pLevel, pTryCountPerIteration, ratios).AverageCount());
    };
    measure(2.5f);
    // The condition does the work: each round measures the next ratio and ends the loop once the
    // mean is within THRESHOLD. The first guess is not counted, so 10 iterations with fresh
    // samples allow 11 measurements; samples from an earlier call use up part of them.
    while (pSamples.IterationCount - 1 < pIterationCount &&
           std::abs(measure(pSamples.FindNextRatio(pTarget)) - pTarget) >= RatiosGenData::THRESHOLD) {
    }
    return pSamples.FindBestRatio(pTarget);
}

// Weights fall by 1 with each step: a reach of 1 gives 1, 2, 1. Places beyond the ends count in
// neither sum, so {4, 7} at index 0 gives (2 * 4 + 7) / 3 = 5. The signed place turns negative
// before the start instead of wrapping round.
float GetWeightedAvg(const std::vector<float>& pValues, size_t pIndex, int pReach) {
    float sum = 0, weights = 0;
    for (int distance = -pReach; distance <= pReach; ++distance) {
        const auto place = static_cast<int64_t>(pIndex) + distance;
        if (place >= 0 && place < std::ssize(pValues)) {
            const auto weight = static_cast<float>(pReach + 1 - std::abs(distance));
            sum += weight * pValues[static_cast<size_t>(place)];
            weights += weight;
        }
    }
    return weights > 0 ? sum / weights : 0;
}

std::optional<DDARatioConfig> GenerateDDARatioConfig(const MeasuredLevel& pLevel, int pLevelEditorId,
                                                     const CurveSettings& pSettings, const Progress& pProgress) {
    constexpr int LeastBaselineTries = 200;
    if (pSettings.Ratio12Min >= pSettings.Ratio12Max) {
        return std::nullopt;
    }
    // Fewer than two points would make the step divide by 0 or less.
    const int points = std::max(pSettings.PointCount, 2);
    const float step = (pSettings.Ratio12Max - pSettings.Ratio12Min) / static_cast<float>(points - 1);
    std::vector<float> averages;
    for (int i = 0; i < points; ++i) {
        // The last point takes the upper end itself, without the rounding of step * i. From 0 to
        // 2, 5 points lie 0.5 apart.
        const float ratio =
            i == points - 1 ? pSettings.Ratio12Max : pSettings.Ratio12Min + step * static_cast<float>(i);
        averages.push_back(CalculatePropGenCount(pLevel, pSettings.TryCount,
                                                 DDARatioData{ratio, ratio, pSettings.Ratio3, pSettings.Ratio4})
                               .AverageCount());
        if (pProgress && !pProgress(i + 1)) {
            return std::nullopt;
        }
    }
    DDARatioConfig config = {pLevelEditorId, pLevel.Level->Version, 0, {}, {}};
    for (size_t i = 0; i < averages.size(); ++i) {
        averages[i] = GetWeightedAvg(averages, i, pSettings.Smooth);
        // Keys hold the distance from Ratio12Min, not the ratio: with a minimum of 0.5, offset 0
        // stands for ratio 0.5.
        const float offset = step * static_cast<float>(i);
        config.RatioCurve.Keys.push_back({offset, averages[i]});
        config.RatioCurveT.Keys.push_back({averages[i], offset});
    }
    // T0 is the offset at which the curve makes as many pieces as the level does with the
    // difficulty off, so the inverse curve has to be complete first. This runs after the last call
    // of pProgress and cannot be stopped.
    const PropGenData asDesigned =
        CalculatePropGenCount(pLevel, std::max(pSettings.TryCount, LeastBaselineTries), std::nullopt);
    config.T0 = config.RatioCurveT.Evaluate(asDesigned.AverageCount());
    return config;
}

std::string ToText(const DDARatioConfig& pConfig) {
    const auto keys = [](const Engine::Curve& pCurve) {
        std::string text;
        for (const Engine::Curve::Key& key : pCurve.Keys) {
            text += Format("{0}[{1:F4}, {2:F4}]", text.empty() ? "" : ", ", key.Time, key.Value);
        }
        return text;
    };
    return Format(
        "{\n    \"LevelEditorId\": {0}, \"LevelVersion\": {1}, \"T0\": {2:F4},\n"
        "    \"RatioCurve\": [{3}],\n    \"RatioCurveT\": [{4}]\n}\n",
        pConfig.LevelEditorId, pConfig.LevelVersion, pConfig.T0, keys(pConfig.RatioCurve), keys(pConfig.RatioCurveT));
}

}  // namespace EditorUtil
}  // namespace Tolvar::DynamicDifficultyAdjustment
