#pragma once

#include "autotest/replay/ReshowLevelMachine.h"
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"
#include "replay/snapshot/LevelStateDataRecorder.h"

namespace Tolvar::AutoTestNew::ReshowLevel {

/// Replays whole folders of records, level by level, and keeps what comes of them in an output folder: boards and moves
/// in files, and two lists of the records that the next batch into this folder may skip.
class AutoReshowLevelMgr : public Engine::Component {
public:
    /// Null outside the scene with the tools.
    static AutoReshowLevelMgr* Instance() { return sInstance.Get(); }

    // Settings
    bool IsEnable = false;  ///< a replay is over as soon as all goals are reached
    float Speed = 0;        ///< ticks a frame, 1 to 150
    bool IsEnableView = false;
    bool ForbidLevelStateChangeSuccess = false;  ///< with IsEnable, no level is ever won
    /// The output folder of batches that name none: the second in the first, and that in the persistent data.
    std::string DataSaveFolder, DataSaveFolderSub = "提取前50关常规关卡双端数据";
    int LevelCountInOneFile = 200;

    // How the batch went so far
    int TotalCount = 0, SuccessCount = 0, FailCount = 0;
    int GetFinishedCount() const { return SuccessCount + FailCount; }
    bool IsRunningBatch() const { return mIsRunningBatch; }
    /// How many there are, and how many are finished.
    Engine::Signal<int, int> OnSingleLevelCompleted;

    struct LevelRange {
        int First = 0, Last = 0;  ///< all levels when there are none between
        bool IsAll() const { return First > Last || Last <= 0; }
    };
    /// Reads below the folder of the records. False, with the reason in the log, when there is nothing to replay. The
    /// program ends with the batch.
    bool StartReshowLevelBatch(const std::string& pReadFolder, LevelRange pLevels, std::string pOutFolder);
    /// The batch ends after the record under way, and the game is back in the hall.
    void StopBatch();
    /// Replays a single record, for developers, and goes back to the hall.
    void StartReshowLevel(std::string pKey);
    void StopReshowLevel() const;

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override;
    void OnUpdate() override;
    void OnQuit() override;

private:
    Engine::Task<> RunBatch(std::vector<std::string> pFiles);
    Engine::Task<> ReshowLevelAsync(std::string pKey);
    Engine::Task<> ReshowSingleLevel(std::string pKey);
    /// Whatever is played next is for the player again.
    static Engine::Task<> BackToHall();
    void Take(ReshowLevelMachine::Result pResult);
    void SaveLists() const;
    bool IsRunningMachine() const { return mMachine && mMachine->IsRunning(); }

    static inline Engine::Handle<AutoReshowLevelMgr> sInstance;

    std::unique_ptr<ReshowLevelMachine> mMachine;  // once there is a board
    std::optional<RecordData> mRecordData;
    std::optional<InvalidReshow> mInvalidReshow;
    std::unique_ptr<LevelStateDataRecorder> mLevelStateDataRecorder;
    bool mIsEnableViewLast = false;
    bool mIsRunningBatch = false;
    bool mIsRequestStopBatch = false;
};

}  // namespace Tolvar::AutoTestNew::ReshowLevel
