#pragma once

#include "difficulty/DDAConfig.h"
#include "difficulty/DDAGame.h"
#include "framework/events/EventService.h"
#include "framework/timers/TimerService.h"

namespace Tolvar::Eliminate {
class EcsEnv;
}

namespace Tolvar::Eliminate::DDA {
class DDAController;
}

namespace Tolvar::DynamicDifficultyAdjustment {

/// A board whose difficulty is looked after, and all that this needs. Any number of them live side by side.
struct DDABoard {
    Eliminate::EcsEnv& Env;
    ZelFramework::Core::EventService& BoardEvents;   ///< EliminateEvent
    ZelFramework::Core::EventService& GlobalEvents;  ///< GlobalEvent
    ZelFramework::Core::EventService& Events;        ///< DDAEvent: a move is recorded
    ZelFramework::Core::TimerService& Timers;
    const DDAConfig& Config;
    DDAGame& Game;
    Eliminate::DDA::DDAController& Controller;
};

}  // namespace Tolvar::DynamicDifficultyAdjustment
