#pragma once

#include "board/model/GridPosition.h"
#include "board/model/Vector4Int.h"
#include "framework/Value.h"

#include <array>
#include <deque>
#include <vector>

namespace Tolvar::Eliminate {

class EcsEnv;
enum class LevelProcessMode;
struct RecordableOperationDataItem;

/// What plays levels in the player's place, as far as the board and the game around it must know of that. Whatever does
/// so fills it in.
struct Autoplay {
    bool PlaysOnAfterSuccess = false;  ///< a won level goes on, and is only told of
    bool IsTesting = false;            ///< level after level, to see how hard they are
    int WinStreakStage = 0;            ///< the streak in which tested levels are played
    int Seed = 0;                      ///< of the next of them
    int StepAdjust = 0;                ///< moves that those have more
    int AddStepCount = 0;              ///< how often the player of such a level believed to have got new ones
};

/// The game around the board that the player plays: scripts, saved totals, events, records. The game overrides what it
/// offers. All other boards (copies, replays in the background, tests) have this one, where every call ends.
class LiveGame {
public:
    virtual ~LiveGame() = default;

    Eliminate::Autoplay Autoplay;

    // Events reach those around the board, or the whole game. They are told at once, or late in the frame.
    using Value = ZelFramework::Value;
    void Publish(int pEventId, const Value& pParam1 = {}, const Value& pParam2 = {}) {
        OnPublish(pEventId, pParam1, pParam2, true, false);
    }
    void PublishLate(int pEventId, const Value& pParam1 = {}, const Value& pParam2 = {}) {
        OnPublish(pEventId, pParam1, pParam2, false, false);
    }
    void PublishGlobal(int pEventId, const Value& pParam1 = {}, const Value& pParam2 = {}) {
        OnPublish(pEventId, pParam1, pParam2, true, true);
    }
    void PublishGlobalLate(int pEventId, const Value& pParam1 = {}, const Value& pParam2 = {}) {
        OnPublish(pEventId, pParam1, pParam2, false, true);
    }

    virtual bool GetIsSuperRainbowActive() { return false; }
    virtual void AddTotalSdbGenCountFromCs(int /*count*/) {}
    /// 0 when there is none.
    virtual int GetWinStreakStage(LevelProcessMode /*mode*/) { return 0; }
    /// What is left of a level that is shown again, or null.
    virtual std::deque<RecordableOperationDataItem>* GetReshowDatas() { return nullptr; }

    /// Called after each tick, so that developers can keep what is on the board.
    virtual void RecordDataStates(EcsEnv& /*env*/) {}
    /// Developers see the difficulty that a record sets; see DDAApi.
    virtual void SetDDAGUI(bool /*enable*/, const Vector4Int& /*ratio*/) {}
    /// See EcsEnv::ChargeScoreMultiple.
    virtual int GetLevelChargeScoreMultiple() { return 10; }

    // ---- How a level starts
    virtual void SetLevelSettingButtonInteractable(bool /*interactable*/) {}
    virtual bool CheckIsValidEnterLevelGuide(int /*level*/) { return false; }
    /// The milliseconds that a tip of a competition is to be read; 0 when there is none.
    virtual int ShowCompetitionTip() { return 0; }
    /// The boosters with which the interrupted level was begun.
    virtual std::vector<int> GetBoosterUncompleted() { return {}; }
    /// Activities collect some cells; their way there is shown after so many seconds, below 0 at once.
    virtual void TryCollect(int /*cellId*/, int /*count*/, GridPosition /*from*/, float /*delay*/) {}

protected:
    virtual void OnPublish(int /*eventId*/, const Value& /*param1*/, const Value& /*param2*/, bool /*immediately*/,
                           bool /*isGlobal*/) {}
};

}  // namespace Tolvar::Eliminate
