#pragma once

#include "autotest/UnattendedLevel.h"
#include "replay/snapshot/LevelStateData.pb.h"

namespace ZelFramework {
class Value;
}

namespace Tolvar::AutoTestNew::ReshowLevel {

enum class EReshowLevelMachineState { Idle, Running, Finished, Failed };

/// Why a replay is no good sample.
enum class EInvalidReason {
    None,
    TooManyInvalidOperations,
    FeatureDataInvalid,
    ReshowOutOfTime,
    IsStop,
    Unknown,
    IsCheating,
    UpdateException,
    FailAndOperationTooShort,
    FailAndGoalCompleteTooShort
};

/// Plays a record again on the game's board, up to 150 ticks a frame, and keeps the board before each of its moves. The
/// level stays where it ends; the next record begins in its place.
class ReshowLevelMachine {
public:
    ReshowLevelMachine();
    ~ReshowLevelMachine();
    ReshowLevelMachine(const ReshowLevelMachine&) = delete;

    struct Result {
        std::string Key;
        int Level = -1;
        bool IsValid = false;
        EInvalidReason InvalidReason = EInvalidReason::Unknown;
        bool IsSuccess = false;  ///< the level was won
        float GoalCompleteRate = 0;
        int UseStepCount = 0;
        int InvalidSwapCount = 0;
        double UseTime = 0;  ///< seconds
        ReshowLevel::LevelStateDatas LevelStateDatas;

        std::string ToString() const;
    };
    /// Replays the record with this key, or that of a file; one at a time.
    Engine::Task<Result> RunAsync(std::string pKey, float pSpeed, bool pEnableView);
    /// Ends it at the next tick.
    void Stop();
    bool IsRunning() const { return mState == EReshowLevelMachineState::Running; }

private:
    using Value = ZelFramework::Value;
    void OnAutoTestEvent(int pEventId, const Value& pParam, const Value&);
    void OnLevelInitCompleted();
    bool Start(const std::string& pPath);
    Engine::Task<> Play();
    bool GoesOn();
    void Judge();

    Result mResult;  // of the run under way
    std::unique_ptr<UnattendedLevel> mBoard;
    EReshowLevelMachineState mState = EReshowLevelMachineState::Idle;
    bool mIsStarted = false;  // its level is there
    bool mIsOperationEmpty = false;
    int mBoardStableFrame = 0;  // ticks at rest, one after the other
};

}  // namespace Tolvar::AutoTestNew::ReshowLevel
