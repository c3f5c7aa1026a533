#pragma once

#include "engine/async/Task.h"
#include "engine/core/Data.h"
#include "replay/record/RecordableOperationData.h"

namespace ZelFramework {
class Value;
}

namespace Tolvar {

struct RecoverLevelConfig {
    bool IsEnable = false;
    float PauseThreshold = 3;  ///< seconds from the level's start to the next launch, at least
    float Speed = 32;          ///< at which the level is played again
    int AfterStableTime = 0;   ///< milliseconds of that for pieces that still fly to their goals
    bool IsUseLoadingView = false;
    FIELDS(IsEnable, PauseThreshold, Speed, AfterStableTime, IsUseLoadingView)
};

/// Brings the player back into a level in which the program was stopped. The level is marked when it begins; at the
/// next launch its record is played again at speed, up to the last moment at which the board was at rest.
class RecoverLevelMgr {
public:
    explicit RecoverLevelMgr(const RecoverLevelConfig& pConfig);
    ~RecoverLevelMgr();

    struct Result {
        bool NeedRecover = false;  ///< there is such a level
        bool CanRecover = false;   ///< and the player is on the way into it
        std::string RecoverFailureReason = {};
    };
    /// For the scripts, at the launch.
    Result TryRecoverLevel();
    Result Recover(const std::string& pKey);
    /// From then on until everything has been played again.
    bool IsRecover() const { return mIsRecover; }
    /// In whatever state.
    void OnLevelLeft();
    /// The next launch begins in the hall.
    void RemoveMark();

    // What the player had chosen for the level, until it lies on the board.
    void SaveUncompleted(const std::vector<int>& pBoosters, int pWinStreakStage);
    static std::vector<int> GetBoosterUncompleted();
    static int GetWinStreakStageUncompleted();

    using Operations = std::deque<Eliminate::RecordableOperationDataItem>;
    /// Everything after the last rest of the board goes, and what is placed anew anyway.
    static void StripUnstableOpInEnd(Operations& pOperations, bool pIsWinStreakPlacedAnew, bool pAreBoostersPlacedAnew);
    /// Long waits of the player become short.
    static void DecreaseStableTime(Operations& pOperations);

private:
    using Value = ZelFramework::Value;
    void OnBoardEvent(int pEventId, const Value& pParam, const Value&);
    void Mark();
    Engine::Task<> Start(int pLevel);
    Engine::Task<> Replay();
    void GiveBack() const;
    static void SyncGoalStates();
    static void SyncViews();

    const RecoverLevelConfig& mConfig;
    const int64_t mStartTime;  // of the launch, in seconds
    bool mIsRecover = false;
    RecordableOperationData mOldData;  // of the level that goes on, as far as it is played again
    Engine::Routines mRoutines;
};

}  // namespace Tolvar
