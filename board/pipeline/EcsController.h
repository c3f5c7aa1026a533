#pragma once

#include "board/model/EcsEnv.h"
#include "engine/core/Signal.h"

namespace Tolvar::Eliminate {

/// How logic and what is shown share the time.
enum class EliminateMode { Logic30_ViewAppFrame, Logic30_ViewNoLimit, UsingAppFrame };

/// Drives the board that the player plays: from the frames of the game, while AllowLogicFrameLoop is on, or by hand.
/// There is one; what lies outside the board finds its board here.
class EcsController {
public:
    explicit EcsController(std::unique_ptr<EcsEnv> pMainEnv);
    ~EcsController();

    /// Both null while no game is running.
    static EcsController* Main();
    static EcsEnv* MainEnv();

    /// The board's clock for an application that aims at pFrameRate.
    static LogicClock ClockFor(EliminateMode pMode, int pFrameRate);

    bool AllowLogicFrameLoop = false;
    float EcsRunningRatio = 1;  ///< how fast the board's time goes by
    /// Told after each tick, with its length in seconds.
    Engine::Signal<HMath::HInt> LogicUpdateEvent;

    /// Once a frame. A tick or a falling step that fails is logged, and play goes on with the next one.
    void LogicUpdate(float pDeltaTime);
    /// One tick with its falling steps, now. What fails is the caller's.
    void ProcessLogicFrame();
    /// Forgets the time that is still owed, for a new level.
    void ResetTime() { mFrameTime = 0; }

private:
    void Run(void (EcsEnv::*pStep)());

    std::unique_ptr<EcsEnv> mMainEnv;
    float mFrameTime = 0;
};

}  // namespace Tolvar::Eliminate
