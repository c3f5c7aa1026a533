#pragma once

#include "difficulty/DDABoard.h"
#include "difficulty/prediction/DDAUtil.h"
#include "difficulty/records/InputStatistics.h"

namespace Tolvar::DynamicDifficultyAdjustment::Emotion {

/// Follows each try at a level, move by move, with what may come of it. After each move it tells so at once: whoever
/// adjusts the board does that then.
class DataRecorder {
public:
    DataRecorder(const DDABoard& pBoard, uint32_t pSeed);
    ~DataRecorder();
    DataRecorder(const DataRecorder&) = delete;
    DataRecorder& operator=(const DataRecorder&) = delete;

    /// Off, nothing is followed.
    bool IsEnable = false;
    /// What is done about the level's difficulty.
    std::function<DDAData()> GetAdjustment = [] { return DDAData(); };

    /// The try under way, or one that has just ended; null between two.
    const std::shared_ptr<LevelPlayData>& CurrentData() const { return mCurrentData; }
    /// A record of the board as it is now. There must be a try.
    StepData GetCurrentStepData(int pInputEffect);
    /// The last step at the end of the try; null when there is none.
    const StepData* GetOrCreateLastStepData();

    /// Predicts the winning move by how fast goals disappear. A step that isn't the try's last counts here
    /// only. 0 when nothing was recorded.
    int PredictCompleteStep(const StepData& pStep);
    /// When no moves are left: how many the player would have kept, below zero for those that are missing.
    int PredictRemainStepInLevelFail();
    /// The special pieces that were made in this try, in their order, as CellType.
    std::vector<int> GetCurLevelGenProps();

    /// What was predicted, and how far that was from the end: the mean over all moves from the 6th on.
    static float CalculateStepPredictOffset(const LevelPlayData& pData, int StepData::*pPrediction);

private:
    using Value = ZelFramework::Value;
    void OnLevelBefore(int, const Value&, const Value&);
    void OnLevelRunningBefore(int, const Value&, const Value&);
    void OnUseStep(int, const Value& pInputEffect, const Value&);
    void OnLevelEnd(int, const Value& pState, const Value&);
    void OnAfterLevelLose(int, const Value&, const Value&);
    void OnBuyAddStep(int, const Value&, const Value&);
    void OnRecoverLevelEnd(int, const Value&, const Value&);
    void OnUseMagic(int, const Value&, const Value&);

    void InitDecisionTree(int pLearnedId);
    void Predict(StepData& pStep, EQuantile pQuantile);
    /// Completes the record, and saves it after so many seconds: scripts learn of a win at the same time.
    void End(float pDelayTime);
    void SaveToLocal(const std::shared_ptr<LevelPlayData>& pData);
    void Cancel(int& pTimer);
    bool HasData(const char* pWhere) const;

    DDABoard mBoard;
    Eliminate::InputStatistics mInput;
    DDAUtil mUtil;
    std::shared_ptr<LevelPlayData> mCurrentData;
    bool mHasAddStep = false;
    int mSaveTimer = -1, mForgetTimer = -1;
    std::shared_ptr<const DecisionTreeModel> mDTModel;
    std::shared_ptr<int> mDTModelVersion = std::make_shared<int>(0);  // a tree that comes too late is not this level's
};

}  // namespace Tolvar::DynamicDifficultyAdjustment::Emotion
