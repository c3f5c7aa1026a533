#pragma once

#include "difficulty/DDAGame.h"
#include "difficulty/inlevel/DDAMatrix.pb.h"

namespace Tolvar::Eliminate::DDA {

/// What a difficulty from -3 to 3 means.
struct DifficultyItemConfig {
    int Difficulty = 0;
    std::array<float, 3> Ratio = {1, 1, 1};
    FIELDS(Difficulty, Ratio)
};
struct DifficultyConfig {
    int DifficultyId = 0;
    DynamicDifficultyAdjustment::NumberMap<DifficultyItemConfig> DifficultyItemMap;  ///< by difficulty
    FIELDS(DifficultyId, DifficultyItemMap)

    /// Null, with a line in the log, when there is none.
    const DifficultyItemConfig* GetConfig(int pDifficulty) const;
};

/// The settings of the file DifficultyConfigs.json.
struct DifficultyConfigs {
    DynamicDifficultyAdjustment::NumberMap<DifficultyConfig> DifficultyMap;  ///< by its id
    // What counts in a move's score: goals that are left, special pieces, the move itself.
    float RemainGoalWeight = 1, PropValueWeight = 1, OperationValueWeight = 1;
    // The records of EliminateRecorderMgr go to an object store, too; see CDNConfig.
    bool UploadDataToServer = false;
    std::string StoreHost, StoreRegion;
    FIELDS(DifficultyMap, RemainGoalWeight, PropValueWeight, OperationValueWeight, UploadDataToServer, StoreHost,
           StoreRegion)

    const DifficultyConfig* GetConfig(int pDifficultyId) const;
};

/// How hard a level should be at the moment, drawn from how often each difficulty was chosen at the same stage before.
/// Levels have a file for it; without one everything stays as designed.
class DDAConfigMgr {
public:
    explicit DDAConfigMgr(DynamicDifficultyAdjustment::DDAGame& pGame);

    static constexpr DifficultyItemConfig DefaultDifficultyItemConfig = {};  ///< for whatever has no other
    static constexpr DifficultyItemConfig DifficultyItemConfig_Hard = {0, {0, 0, 1}};
    static constexpr DifficultyItemConfig DifficultyItemConfig_AfterSuccess = {0, {0.2f, 0.2f, 1}};

    const DifficultyConfigs& GetDifficultyConfigs() const { return mDifficultyCfgs; }
    /// The one that was loaded last, or null.
    const DDAMatrix* GetDDAMatrix() const { return mDDAMatrix ? &*mDDAMatrix : nullptr; }

    /// "…/dda_007_2.bytes" for the level's file 7 and the index 2.
    static std::string GetDDAMatrixPath(int pLevelEditorId, int pIndex);
    const DDAMatrix* PreloadConfig(int pLevel, int pIndex);
    /// Draws by the part of the goals that is left and the move's number. Null when the settings lack what was drawn.
    const DifficultyItemConfig* GetDifficultyItemConfig(int pLevel, int pIndex, float pRemainScore, int pCurStep);

    /// 0 where nothing is known.
    static int GetDifficulty(const DDAMatrix& pMatrix, float pRemainScore, int pCurStep);

    struct StepModel {
        float LeftGoal = 0;
        int Difficulty = 0;
    };
    /// Adds the moves of a try. Those that the matrix has no place for are left out.
    static void Iterate(DDAMatrix& pMatrix, const std::vector<StepModel>& pSteps);

private:
    DynamicDifficultyAdjustment::DDAGame& mGame;
    DifficultyConfigs mDifficultyCfgs;
    std::optional<DDAMatrix> mDDAMatrix;
};

}  // namespace Tolvar::Eliminate::DDA
