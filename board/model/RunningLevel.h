#pragma once

#include "board/model/GridPosition.h"
#include "board/model/Vocabulary.h"
#include "framework/events/EventService.h"
#include "framework/timers/TimerService.h"

#include <map>

namespace Tolvar {

/// Where the player is. Hot update, start, home world and level follow one another.
enum class GameState { Default, ReGengXin, GameInit, Hall, LevelGoing };

/// The events of the home world can gather cells in levels, each a kind of its own. Here nobody gathers anything.
class LevelActivities {
public:
    virtual ~LevelActivities() = default;

    /// Nobody gathers any more.
    virtual void Reset() {}
    /// False when nobody gathers this kind, and while the level is not played.
    virtual bool TryCollect(int /*cellId*/, int /*count*/, Eliminate::GridPosition /*from*/, float /*delay*/) {
        return false;
    }
    /// How many of each kind the level has brought, by cell id.
    virtual std::map<int, int> GetEliminateActivityData() const { return {}; }

    // The bonus of a won level makes the pieces that are gathered.
    virtual bool CheckIsHFCollectNormal1() const { return false; }
    virtual bool CheckIsHFCollectFly() const { return false; }
    /// A remaining move has become a piece there.
    virtual bool TryCollectInBonusTime(Eliminate::GridPosition) { return false; }
};

/// The level that the player plays, for what stands around the board: guides, widgets, the difficulty, the show after a
/// win. What the board itself asks of the game is LiveGame.
///
///     if (RunningLevel::Get().GetLevelState() == LevelState::Running) { … }
///     RunningLevel::Get().EventSvc->Subscribe<&MovesLabel::OnStep>(EliminateEvent::Eli_Step_Use, *this);
///
/// The game overrides it. Without a game, as in tests, this one is there, in which nothing is played.
class RunningLevel {
public:
    static RunningLevel& Get() {
        static RunningLevel sNone;
        return sGame ? *sGame : sNone;
    }
    virtual ~RunningLevel() = default;

    /// What happens on the board, in the block EliminateEvent.
    std::shared_ptr<ZelFramework::Core::EventService> EventSvc = std::make_shared<ZelFramework::Core::EventService>();
    std::shared_ptr<ZelFramework::Core::TimerService> TimerSvc = std::make_shared<ZelFramework::Core::TimerService>();
    std::shared_ptr<LevelActivities> Activities = std::make_shared<LevelActivities>();

    virtual GameState GetGameState() const { return GameState::Default; }
    /// The level to play, also in the hall: its number, or in the mode of top levels that of its file.
    virtual int GetLevel() const { return 0; }
    /// None in the hall.
    virtual Eliminate::LevelState GetLevelState() const { return Eliminate::LevelState::None; }

protected:
    static inline RunningLevel* sGame = nullptr;  // set by the one that overrides it
};

}  // namespace Tolvar
