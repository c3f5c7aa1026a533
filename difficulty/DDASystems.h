#pragma once

#include "difficulty/adjust/AdjustCoinLevel.h"
#include "difficulty/adjust/IStrategy.h"
#include "difficulty/inlevel/DDAController.h"
#include "difficulty/playdata/DataRecorder.h"

namespace Tolvar::DynamicDifficultyAdjustment {

/// All that follows a board and adjusts it: the recorder tells of a move, the strategy and, in levels of coins, the coin
/// adjuster answer at once, and the board takes the last answer over with its next tick.
///
///     DDASystems difficulty(env, boardEvents, gameEvents, timers, config, game, seed);
///     gameEvents.PublishImmediately(GlobalEvent::Global_OnLevelInitCompleted);  // the level is built
class DDASystems {
public:
    /// pBoardEvents and pGlobalEvents get what the board publishes.
    DDASystems(Eliminate::EcsEnv& pEnv, ZelFramework::Core::EventService& pBoardEvents,
               ZelFramework::Core::EventService& pGlobalEvents, ZelFramework::Core::TimerService& pTimers,
               const DDAConfig& pConfig, DDAGame& pGame, uint32_t pSeed);
    ~DDASystems();

private:
    ZelFramework::Core::EventService mEvents;

public:
    Eliminate::DDA::DDAController Controller;

    const DDABoard Board;
    Emotion::DataRecorder Recorder;
    std::unique_ptr<IStrategy> Strategy;          ///< null when nothing is adjusted
    std::unique_ptr<AdjustCoinLevel> CoinLevels;  ///< null when those are not

private:
    void OnLevelInitCompleted(int, const ZelFramework::Value&, const ZelFramework::Value&);
    void OnStepRecorded(int, const ZelFramework::Value& pData, const ZelFramework::Value&);
};

}  // namespace Tolvar::DynamicDifficultyAdjustment
