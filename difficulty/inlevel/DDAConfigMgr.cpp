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

/// The cell of a stage, or null.
template <class Matrix>
auto* FindCell(Matrix& pMatrix, float pRemainScore, int pStep) {
    const float rows = std::floor((1 - pRemainScore) / (1 / static_cast<float>(pMatrix.rowcount())));
    const int64_t place = std::isfinite(rows) ? pStep + static_cast<int64_t>(rows) * pMatrix.colcount() - 1 : -1;
    decltype(pMatrix.mutable_lst(0)) found = nullptr;
    if (place >= 0 && place < pMatrix.lst_size()) {
        found = pMatrix.mutable_lst(static_cast<int>(place));
    }
    return found && found->lst_size() == Difficulties ? found : nullptr;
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
    static const DifficultyItemConfig DefaultDifficultyItemConfig;
    const DynamicDifficultyAdjustment::DDALevel level = mGame.GetLevelFacts(pLevel);
    if (!level.EnableDDA) {
        return &DefaultDifficultyItemConfig;
    }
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
    return config->GetConfig(GetDifficulty(*mDDAMatrix, pRemainScore, pCurStep));
}

int DDAConfigMgr::GetDifficulty(const DDAMatrix& pMatrix, float pRemainScore, int pCurStep) {
    const DataItem* cell = FindCell(const_cast<DDAMatrix&>(pMatrix), pRemainScore, pCurStep);
    if (!cell) {
        HLog::Warning("DDAMatrix GetDifficulty warning! remainScore:{0}, curStep:{1}", pRemainScore, pCurStep);
        return 0;
    }
    int drawn = Engine::Random::Range(0, std::accumulate(cell->lst().begin(), cell->lst().end(), 0));
    for (int i = 0; i < Difficulties; ++i) {
        if (drawn < cell->lst(i)) {
            return Lowest + i;
        }
        drawn -= cell->lst(i);
    }
    return 0;
}

void DDAConfigMgr::Iterate(DDAMatrix& pMatrix, const std::vector<StepModel>& pSteps) {
    int step = 0;
    for (const StepModel& model : pSteps) {
        DataItem* cell = FindCell(pMatrix, model.LeftGoal, ++step);
        const int place = model.Difficulty - Lowest;
        if (cell && place >= 0 && place < Difficulties) {
            cell->set_lst(place, cell->lst(place) + 1);
        }
    }
}

}  // namespace Tolvar::Eliminate::DDA
