#pragma once

#include "difficulty/DDABoard.h"
#include "difficulty/records/InputStatistics.h"
#include "difficulty/records/RecordableEliminateData.pb.h"

namespace Tolvar::Eliminate {

/// Writes down what each of the player's inputs did to the board and what it was worth, for whoever tunes levels. Off
/// unless a developer switches it on.
class EliminateRecorderMgr {
public:
    using Save = std::function<void(std::shared_ptr<RecordableEliminateData>)>;
    /// pSave gets each record when its level is over.
    EliminateRecorderMgr(const DynamicDifficultyAdjustment::DDABoard& pBoard, Save pSave);
    ~EliminateRecorderMgr();

    /// The record of the level in play, or of the last one; null before.
    const std::shared_ptr<RecordableEliminateData>& Data() const { return mData; }

private:
    using Value = ZelFramework::Value;
    bool IsEnabled() const { return mBoard.Config.IsRecordEliminateData; }
    void OnLevelBefore(int, const Value&, const Value&);
    void OnRunningBefore(int, const Value&, const Value&);
    void OnUseStep(int, const Value& pInputEffect, const Value&);
    void OnGoalCompleted(int, const Value& pGoalId, const Value&);
    void OnLevelEnd(int, const Value& pState, const Value&);
    void OnAfterLevelLose(int, const Value&, const Value&);
    RecordableEliminateDataItem& ProcessRecordEliData(int pInputEffect);

    DynamicDifficultyAdjustment::DDABoard mBoard;
    InputStatistics mInput;
    Save mSave;
    std::shared_ptr<RecordableEliminateData> mData;
    float mMaxConnectivityRate = 0;
    int mMaxRemainGoalLayer = 1;
    bool mIsLevelRunning = false;
};

namespace RecordableEliminateDataExtension {

/// Most of the goals were met, or all moves used.
bool IsValid(const RecordableEliminateData& pData);
/// An item has the special pieces of the input before it; they move to where they belong.
void ModifyPropData(RecordableEliminateData& pData);
/// One line: each field by its name, and whether it was set.
std::string ToJson(const RecordableEliminateData& pData);

}  // namespace RecordableEliminateDataExtension

/// How far the player is behind an even pace, from 0 to about 1, times what the last move has not brought.
float CalculateEmotionValue(const RecordableEliminateDataItem& pItem, const RecordableEliminateData& pData);

}  // namespace Tolvar::Eliminate
