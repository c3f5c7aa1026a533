#pragma once

#include "engine/async/Task.h"
#include "engine/core/Data.h"
#include "replay/record/RecordableOperationData.h"

namespace ZelFramework {
class Value;
}

namespace Tolvar {

struct RecoverLevelConfig {
    bool IsEnable = false;     ///< the setting LevelRecoverEnableSaver can switch it on, too
    float PauseThreshold = 3;  ///< seconds from the level's start to the next launch, at least
    float Speed = 32;          ///< at which the level is played again
    int DelayFrame = 0;        ///< before that begins
    // Milliseconds.
    int AfterStableTime = 0;            ///< at that speed, for pieces that still fly to their goals
    int DelayCloseLoadingViewTime = 0;  ///< then at the usual one
    int DelaySyncGoalStatesTime = 0;    ///< until the player is told what is left to do
    bool IsUseLoadingView = false;      ///< one of its own, in place of the one that every level has
    FIELDS(IsEnable, PauseThreshold, Speed, DelayFrame, AfterStableTime, DelayCloseLoadingViewTime,
           DelaySyncGoalStatesTime, IsUseLoadingView)
};

/// Brings the player back into a level in which the program was stopped. The level is marked when it begins, or when
/// its introduction is over; at the next launch its record is played again at speed, up to the last moment at which the
/// board was at rest. Where that cannot be, the player has back what the level had cost.
class RecoverLevelMgr {
public:
    explicit RecoverLevelMgr(const RecoverLevelConfig& pConfig);
    ~RecoverLevelMgr();

    bool IsEnable;

    struct Result {
        bool NeedRecover = false;  ///< there is such a level
        bool CanRecover = false;   ///< and the player is on the way into it
        std::string RecoverFailureReason = {};
    };
    /// Scripts ask for it at the launch.
    Result TryRecoverLevel();
    Result Recover(const std::string& pKey);
    /// True from then on until everything has been played again.
    bool IsRecover() const;
    /// Called when a level is left in whatever state, also for the level that goes on.
    void OnLevelLeft();
    /// What the player had used and bought in the level that goes on.
    Spending GetSpent() const { return Spending::In(mOldData.Datas); }
    /// The next launch begins in the hall.
    void RemoveMark();
    /// The record of the level that the next launch goes on with; empty when there is none.
    static std::string MarkedKey();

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
    void OnRest(int pTick);
    void Mark(int64_t pSince);
    void OnMove() const;
    int64_t JustNow() const;
    std::string RulesOf(int pLevel) const;
    Result TryRecoverMarked();
    /// The level has what it has used; the player gets everything else back that was paid for it.
    static void GiveBack(const Spending& pUsed);
    static void GiveUp();
    Engine::Task<> Start(int pLevel);
    Engine::Task<> Replay();
    /// False when the record leads nowhere.
    Engine::Task<bool> PlayAgain();
    Engine::Task<> SyncGoalStates();
    static void SyncViews();

    const RecoverLevelConfig& mConfig;
    const int64_t mStartTime;  // of the launch, in seconds
    const uint32_t mRules;
    bool mIsRecovering = false;
    RecordableOperationData mOldData;  // of the level that goes on, as far as it is played again
    bool mIsRefused = false;           // the board has become another one than that on which it was recorded
    std::optional<int> mBoostersPlaced, mWinStreakPlaced;  // the ticks, until the record holds the next rest
    Engine::Routines mStarting, mInLevel;
};

}  // namespace Tolvar
