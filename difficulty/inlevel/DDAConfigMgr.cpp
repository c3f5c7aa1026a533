/*
 * Turns the stage of a try, meaning the part of the goals left and the move's number, into a
 * difficulty and its settings. The settings are read once in the constructor, while the matrix of
 * counts is loaded on demand and kept until another level or index is asked for.
 * GetDifficultyItemConfig goes from the level's facts to the matrix, from there to the settings
 * the matrix names, and last to a weighted draw. Iterate feeds played moves back into a matrix
 * through the same PlaceOf, so counting and drawing agree on which cell a stage has.
 */
#include "difficulty/inlevel/DDAConfigMgr.h"

#include "engine/core/Random.h"
#include "framework/logging/HLog.h"
#include "framework/util/RuntimeUtil.h"

#include <cmath>
#include <numeric>

using ZelFramework::Format;
using ZelFramework::HLog;

namespace Tolvar::Eliminate::DDA {

namespace {

constexpr int Lowest = -3, Difficulties = 7;

/// Where the matrix has the cell of a stage.
std::optional<int> PlaceOf(const DDAMatrix& pMatrix, float pRemainScore, int pStep) {
    // Rows go by the goals already met, in equal bands: with 10 rows and 0.75 left, 0.25 / 0.1 =
    // 2.5 gives row 2.
    const float rows = std::floor((1 - pRemainScore) / (1 / static_cast<float>(pMatrix.rowcount())));
    // Cells lie row after row and moves count from 1, hence the -1: move 5 in row 2 of 30 columns
    // is 5 + 60 - 1 = 64. A remaining part that is NaN or infinite cannot be cast to an integer,
    // so it becomes -1 and finds no cell.
    const int64_t place = std::isfinite(rows) ? pStep + static_cast<int64_t>(rows) * pMatrix.colcount() - 1 : -1;
    // A cell must hold one count for each difficulty, since the callers index it from 0 to 6
    // without a check of their own.
    if (place < 0 || place >= pMatrix.lst_size() || pMatrix.lst(static_cast<int>(place)).lst_size() != Difficulties) {
        return std::nullopt;
    }
    return static_cast<int>(place);
}

template <class T>
const T* FindOrTell(const DynamicDifficultyAdjustment::NumberMap<T>& pMap, int pNumber, const char* pText) {
    const T* found = pMap.Find(pNumber);
    if (!found) {
        HLog::Error(pText, pNumber);
    }
    return found;
}

}  // namespace

const DifficultyItemConfig* DifficultyConfig::GetConfig(int pDifficulty) const {
    return FindOrTell(DifficultyItemMap, pDifficulty, "Get DifficultyItemConfig error! difficulty:{0}");
}

const DifficultyConfig* DifficultyConfigs::GetConfig(int pDifficultyId) const {
    return FindOrTell(DifficultyMap, pDifficultyId, "Get DifficultyConfig error! difficultyId:{0}");
}

DDAConfigMgr::DDAConfigMgr(DynamicDifficultyAdjustment::DDAGame& pGame) : mGame(pGame) {
    const char* path = "Assets/GameData/Config/DynamicDifficultyAdjustment/DifficultyConfigs.json";
    // If the text is missing or cannot be read, the settings keep their defaults with an empty
    // map, and levels later fall back to the default item.
    if (const auto text = mGame.LoadText(path)) {
        try {
            const Engine::DataFile file(*text, "DifficultyConfigs.json");
            mDifficultyCfgs = file.Root().As<DifficultyConfigs>();
        } catch (const std::exception& error) {
            HLog::Error("DifficultyConfigs.json cannot be read: {0}", error.what());
        }
    }
}

std::string DDAConfigMgr::GetDDAMatrixPath(int pLevelEditorId, int pIndex) {
    return Format("Assets/GameData/LevelMaps/DDAConfig/dda_{0:000}_{1}.bytes", pLevelEditorId, pIndex);
}

const DDAMatrix* DDAConfigMgr::PreloadConfig(int pLevel, int pIndex) {
    // Dropped before loading, so that a failed load leaves null and not the matrix of the level
    // before.
    mDDAMatrix.reset();
    const std::string path = GetDDAMatrixPath(mGame.GetLevelFacts(pLevel).LearnedId(), pIndex);
    try {
        if (const auto bytes = mGame.LoadText(path)) {
            mDDAMatrix = ZelFramework::Utility::RuntimeUtil::DeserializePB<DDAMatrix>(*bytes, true);
        }
    } catch (const std::exception& error) {
        HLog::Error("PreloadDDAMatrix error! level:{0}\nException:{1}", pLevel, error.what());
    }
    return GetDDAMatrix();
}

const DifficultyItemConfig* DDAConfigMgr::GetDifficultyItemConfig(int pLevel, int pIndex, float pRemainScore,
                                                                  int pCurStep) {
    const DynamicDifficultyAdjustment::DDALevel level = mGame.GetLevelFacts(pLevel);
    if (!level.EnableDDA) {
        return &DefaultDifficultyItemConfig;
    }
    // The matrix is compared by the learned id because its file is chosen by that id, not by
    // pLevel. After a failed load nothing is kept, so the next call tries the file again.
    if (!mDDAMatrix || mDDAMatrix->level() != level.LearnedId() || mDDAMatrix->index() != pIndex) {
        PreloadConfig(pLevel, pIndex);
    }
    if (!mDDAMatrix) {
        HLog::Warning("GetDifficultyItemConfig warning! DDAMatrix 不存在, level:{0}, index:{1}, 返回默认难度配置数据",
                      pLevel, pIndex);
        return &DefaultDifficultyItemConfig;
    }
    const int id = mDDAMatrix->difficultyconfigid();
    const DifficultyConfig* config = mDifficultyCfgs.GetConfig(id);
    if (!config) {
        HLog::Warning(
            "GetDifficultyItemConfig warning! DifficultyConfig 不存在, level:{0}, index:{1}, "
            "DifficultyConfigId:{2}, 返回默认难度配置数据",
            pLevel, pIndex, id);
        return &DefaultDifficultyItemConfig;
    }
    // Unlike the cases above, a drawn difficulty that the settings lack gives null and not the
    // default, so callers have to check.
    return config->GetConfig(GetDifficulty(*mDDAMatrix, pRemainScore, pCurStep));
}

int DDAConfigMgr::GetDifficulty(const DDAMatrix& pMatrix, float pRemainScore, int pCurStep) {
    const auto place = PlaceOf(pMatrix, pRemainScore, pCurStep);
    if (!place) {
        HLog::Warning("DDAMatrix GetDifficulty warning! remainScore:{0}, curStep:{1}", pRemainScore, pCurStep);
        return 0;
    }
    const auto& chosen = pMatrix.lst(*place).lst();
    // Each difficulty is as likely as its count. With counts 0, 0, 1, 5, 2, 0, 0 the sum is 8; a
    // draw of 6 loses 1, then 5, and the 0 that is left falls under the 2 at index 4, which is
    // difficulty 1.
    int drawn = Engine::Random::Range(0, std::accumulate(chosen.begin(), chosen.end(), 0));
    for (int i = 0; i < Difficulties; ++i) {
        if (drawn < chosen[i]) {
            return Lowest + i;
        }
        drawn -= chosen[i];
    }
    return 0;
}

void DDAConfigMgr::Iterate(DDAMatrix& pMatrix, const std::vector<StepModel>& pSteps) {
    int step = 0;
    for (const StepModel& model : pSteps) {
        // The number rises for moves without a cell too, so that the ones after them keep their
        // own column.
        const auto place = PlaceOf(pMatrix, model.LeftGoal, ++step);
        const int difficulty = model.Difficulty - Lowest;
        if (place && difficulty >= 0 && difficulty < Difficulties) {
            DataItem& cell = *pMatrix.mutable_lst(*place);
            cell.set_lst(difficulty, cell.lst(difficulty) + 1);
        }
    }
}

}  // namespace Tolvar::Eliminate::DDA
