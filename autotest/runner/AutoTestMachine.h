#pragma once

#include "autotest/UnattendedLevel.h"
#include "autotest/ai/Players.h"
#include "autotest/runner/TestReports.h"
#include "difficulty/records/EliminateUtil.h"

namespace ZelFramework {
class Value;
}

namespace Tolvar::AutoTestNew::AutoTest {

/// Plays a level once on the game's board, up to 150 ticks a frame, with the moves of a MovePlayer. What goes wrong ends
/// the try and stands in its result.
class AutoTestMachine {
public:
    AutoTestMachine();
    ~AutoTestMachine();
    AutoTestMachine(const AutoTestMachine&) = delete;

    static constexpr int NotExpected = std::numeric_limits<int>::max();
    struct Way {
        float Speed = 150;  ///< ticks a frame
        bool EnableView = false;
        bool EnableDDA = false;  ///< the difficulty follows what happens
        int StepAdjust = 0;      ///< moves more than the level gives
        /// The moves that a level with EnableDDA is to take, above its own number; or NotExpected.
        int ExpectedStepCount = NotExpected;
    };
    /// One at a time. Nothing when there is no such level.
    Engine::Task<std::optional<AutoTestResultDetail>> RunAsync(LevelTryInfo& pInfo, Way pWay, MovePlayer& pPlayer);
    /// Ends the try under way.
    void Stop();

private:
    using Value = ZelFramework::Value;
    void OnAutoTestEvent(int pEventId, const Value& pParam, const Value&);
    void OnLevelRunningBegin();
    Engine::Task<> Play();
    bool GoesOn();
    bool PlayMove();
    bool Fail(const std::string& pWhy);  ///< false
    StepData GetStepData(const StepData& pInitial) const;
    int GetLevelColorCount() const;

    LevelTryInfo* mTryInfo = nullptr;
    MovePlayer* mPlayer = nullptr;
    Way mWay;
    AutoTestResultDetail mResult;
    StepData mInitialStepData;
    std::unique_ptr<UnattendedLevel> mBoard;
    Eliminate::EliminateUtil mConnectivity;
    bool mIsBuilt = false, mIsRunningBegin = false;
    bool mIsAllowAIInput = false;
    int mMaxAITurn = 0, mAITurn = 0;
    int mBoardStableFrame = 0;  // ticks at rest, one after the other
};

}  // namespace Tolvar::AutoTestNew::AutoTest
