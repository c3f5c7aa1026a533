#pragma once

#include "board/model/Vector4Int.h"
#include "board/model/components/Records.h"
#include "framework/OrderedMap.h"
#include "framework/SlotSet.h"

#include <array>
#include <deque>
#include <utility>

/// What the board entity, the logic clock and the level's managers carry. Times are in logic ticks.
namespace Tolvar::Eliminate {

class EffectViewBase;

// ---- The board entity

struct Board {
    int Rows = 0;
    int Columns = 0;
    std::vector<EntityRef> Grids;  ///< row by row, all boards of the level; none where there is no grid
    int TurnNum = 0;               ///< moves used
    int EndedTurnNum = 0;          ///< the last of them whose effects are over; see LogicApi::OnTurnCompleted

    bool IsInTurn() const { return EndedTurnNum != TurnNum; }

    bool Contains(GridPosition pPosition) const {
        return pPosition.Row >= 0 && pPosition.Row < Rows && pPosition.Column >= 0 && pPosition.Column < Columns;
    }
    size_t IndexOf(GridPosition pPosition) const {
        return static_cast<size_t>(pPosition.Row * Columns + pPosition.Column);
    }
    /// None outside, too.
    EntityRef At(GridPosition pPosition) const { return Contains(pPosition) ? Grids[IndexOf(pPosition)] : EntityRef(); }
};
struct IsNeedDelayMatchAll {
    std::vector<int> DelayFrameLst;
};
/// The player's move that waits for the next tick.
struct ToLogicInput {
    LogicInputType InputType = LogicInputType::DoubleClick;
    GridPosition Pos1;
    GridPosition Pos2;
};
struct ShufflingBoard {
    int TargetFrame = 0;
    int CurFrame = 0;
    std::vector<EntityRef> Grids;
};
struct BoardEnterProcessor {
    int TargetFrame = 0;
    int CurFrame = 0;
};

// ---- Clock, state, difficulty

struct Tick {
    int Value = 0;
};
struct LogicFrameScale {
    int Value = 0;
};
struct LevelStateMgr {
    LevelState State = LevelState::None;
    int TicksToInput = 0;    ///< until the player may touch the board
    int TicksToRewards = 0;  ///< until a tip has been read
};
struct GuideMgr {
    bool HasStaticGuide = false;
    bool IsWaited = false;     ///< the level goes on when the guide tells that it is done
    bool HasShownTip = false;  ///< the one of a competition, shown once a level
};
struct DDAMgr {
    bool IsEnable = false;
    Vector4Int Ratio{};
    std::vector<std::pair<bool, Vector4Int>> SetList;  ///< asked for since the last tick
};

// ---- Goals, moves, spawn points

struct NewPointMgr {
    ZelFramework::SlotSet<GridPosition> Data;
};
struct GoalMgr {
    bool IsAllCompleted = false;
    bool IsNecessary = false;  ///< no goal is open-ended
    int GoalCnt = 0;
    ZelFramework::OrderedMap<int, int> Data;  ///< what is left to collect, by cell id
    int CompleteFrame = 0;
    int InitialGoalCount = 0;
};
struct StepMgr {
    int MaxStep = 0;
    int CurStep = 0;  ///< moves left
    int UseStep = 0;
};

// ---- Hints

struct HintMgr {
    bool Enable = true;  ///< unless the guide or a script shows something else
    bool IsHinting = false;
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct NextHintData {
    int Index = 0;
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct DelayHintComp {
    int TargetFrame = 0;
    int CurFrame = 0;
};

// ---- Levels of several boards

struct MultiBoardMgr {
    bool Enable = false;
    int MinBoardRow = 0;
    int MinBoardCol = 0;
    HMath::HVector3 CurFocusPos;  ///< x is the row, y the column
    MultiBoardState State = MultiBoardState::None;
};
struct CameraMovingTask {
    std::deque<HMath::HVector3> Targets;
    HMath::HVector3 CurPos;
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct DelayCameraMoving {
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct MultiBoardGoals {
    ZelFramework::OrderedMap<int, int> Data;  ///< how many the board in view still asks for, by cell id
};

// ---- The charge bar

struct ChargeMgr {
    bool Enable = false;
    HMath::HInt TargetScore;
    HMath::HInt CurScore;
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct ChargeScore {
    HMath::HInt Value;
};
struct ReadyChargeTimer {
    int MaxFrame = 0;
    int CurFrame = 0;
};
struct ChargeItem {
    GridPosition TargetPos;
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct ApplyChargeEffect {
    int TargetFrame = 0;
    int CurFrame = 0;
    std::vector<MatchResult> Datas;
};
struct ChargeLockData {
    MatchResult Mr;
};
struct ChargeLockOperation {
    int TargetFrame = 0;
    int CurFrame = 0;
};

// ---- Rewards and boosters

struct RewardMgr {
    int TargetFrame = 0;
    int CurFrame = 0;
    std::vector<int> BoosterReward;  ///< still to be placed
    std::vector<int> AddStepReward;
    bool GiveBoosterRewardCompleted = false;
    bool GiveStepRewardCompleted = false;
    bool IsLockedInputForWaitingGiveReward = false;
};
struct DelayCompleteRewardGive {
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct WinStreakReward {
    int Stage = 0;
    bool IsGiveRewardDone = false;
    bool ReadyToGiveWinStreakReward = false;
    int TargetFrame = 0;
    int CurFrame = 0;
    bool IsLockedInputForWaitingGiveReward = false;
};
struct MagicMgr {
    bool IsEnable = false;
    int CurSelectedMagicIndex = -1;
    int UsingTime = -1;
    GridPosition LastRandomPropPos = GridPosition::None;
    std::vector<int> AlreadyConvertPropLst;
};
struct AutoTriggerPropCtrl {
    bool Enable = false;
    int DelayTime = 0;
};

// ---- Knowing when all that a move has started is over

struct OpEffectRecorder {
    int Step = 0;
    std::vector<EntityRef> OpEffectTags;  ///< entities that still carry a tag of this move
};
struct OpEffectRecorderCtrl {
    bool IsUseStep = false;
    ZelFramework::OrderedMap<int, OpEffectRecorder> Recorders;  ///< by move
    int CheckCompleteFrameCount = 0;
    int CurFrame = 0;
};
struct OpEffectTag {
    int Index = 0;
    Eliminate::EliType EliType = Eliminate::EliType::ColorMatch;
    int ValidFrame = 0;  ///< below 0 it stays until it is removed
    int Recorder = 0;    ///< the move whose recorder lists the entity
};

// ---- Small recorders

struct GoalsLayersRecorder {
    int InitialValue = 0;
};
struct EliminateDataRecorder {
    ZelFramework::OrderedMap<CellType, int> EliminateCells;
};
struct LastInfluencedTime {
    int Value = 0;
};
struct ClickAnimEffectComp {
    GridPosition Pos;
    ViewLink<EffectViewBase> EffectView;
};

}  // namespace Tolvar::Eliminate
