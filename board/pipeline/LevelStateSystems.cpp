/*
 * Drives a level from its opening to its end, tick by tick. CheckBoardStableSystem finds out when
 * the board rests, CheckLevelStateSystem uses that to end the level, and LevelStateChangeSystem
 * carries out what each newly entered state brings. The opening runs from CameraAnim to Before and
 * then through the stages for camera, guide, boosters and win streak until StartRunning. A stage
 * with nothing to do calls the next directly; otherwise the chain pauses until its completion
 * function is called. Moves between boards enter the same chain again through CameraMovingSystem.
 */
#include "board/model/BoardEvents.h"
#include "board/model/LevelData.h"
#include "board/model/components/Props.h"
#include "board/pipeline/LevelStages.h"
#include "board/rules/ChargeApi.h"
#include "board/rules/EventApi.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/LogicSystems.h"
#include "board/rules/MultiBoardApi.h"
#include "board/rules/RewardApi.h"
#include "board/rules/kinds/KindRules.h"
#include "engine/core/Clock.h"
#include "engine/core/NamedEnum.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"
#include "ids/SoundIds.h"

#include <algorithm>

using ZelFramework::AutoTestEvent;
using ZelFramework::EliminateEvent;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;

/// When the board rests, how a level starts, goes on and ends.
namespace Tolvar::Eliminate {

// ---- At rest

/// Something moves on a grid, or is due there by time. A throw that finds no room holds its grid until the next move.
static bool IsBusy(const Entity& pGrid) {
    return pGrid.Get<GState>().Value != GridState::Idle || (pGrid.Has<LockingGrid>() && !pGrid.Has<ThrowCellData>()) ||
           pGrid.Has<FallingCell>() || pGrid.Has<BeRainbowSelected>() || pGrid.Has<BeFlySelectedData>() ||
           pGrid.Has<EliminateAndGenerateCellData>() || pGrid.Has<GeneratingCell>() ||
           !pGrid.Get<DelayEliminateGrid>().EliDataLst.empty();
}

/// Nothing moves, falls or flies, and nothing is due by time. What only a move can end does not count: a closed cell, a
/// bunny below a place that stays empty.
static bool IsQuiet(EcsEnv& pEnv) {
    const LogicContext& context = pEnv.Context;
    const Entity& board = *pEnv.Context.EntityOf<Board>();
    // These checks cover the whole board and come before the walk over single grids. Skills and
    // eliminations that wait for their time count as movement, as do matches still to be looked
    // for. Props with a delayed trigger count only while CheckAutoTriggerPropState holds.
    if (HasAny<DelaySkillTrigger, DelayProcessNonDirSkill, DelayProcessDirSkill, FlyCfgData, RainbowSelectTargetData,
               IsRainbow2, DelayEliminateCell, DirectEliminateCell, LockAndDelayEliminate, DelayConvertToOtherCell>(
            context) ||
        std::ranges::any_of(KindRules::All(),
                            [&](const KindRules* pKind) { return pKind->IsActing && pKind->IsActing(context); }) ||
        board.Is<IsNeedMatchAll>() || board.Has<LockMatch>() ||
        !board.Get<IsNeedDelayMatchAll>().DelayFrameLst.empty() ||
        (pEnv.LogicApi->CheckAutoTriggerPropState() && context.Count<DelayTriggerProp>()) ||
        pEnv.LogicApi->CheckIsMagicUsing()) {
        return false;
    }
    bool isBusy = false;
    // The lambda assigns and returns in one step. It relies on the walk ending at the first true,
    // since a later idle grid would otherwise overwrite isBusy. Grids that sleep are not asked and
    // are taken to be at rest.
    pEnv.FallDownApi->EachAwakeGrid([&](const Entity& pGrid) { return isBusy = IsBusy(pGrid); });
    return !isBusy;
}

// The board counts as stable only after enough quiet ticks in a row; one busy tick sets the count
// back to 0 and cancels the hint. With a frame count of 3, ticks 1 and 2 only count. If turns
// switch on a stable board, tick 3 completes the turn and tick 4 declares stability, provided the
// board is still quiet. With other turn types, tick 3 declares it.
void CheckBoardStableSystem(EcsEnv& pEnv) {
    auto& state = pEnv.FallDownApi->State;
    Entity& board = *pEnv.Context.EntityOf<Board>();
    if (!IsQuiet(pEnv)) {
        state.IsBoardStable = false;
        state.StableFrames = 0;
        board.Set<IsStable>(false);
        pEnv.HintApi->HintCancel();
        return;
    }
    const EliLogicCfg& cfg = pEnv.Settings->Logic;
    // Once stable, the count no longer rises and the code below is skipped, so hint, record and
    // event come once per rest and not on each tick.
    if (state.IsBoardStable || ++state.StableFrames < cfg.CheckBoardStableFrameCount) {
        return;
    }
    // Equality, not >=, keeps the turn from being completed again on the next quiet tick. If
    // completing it sets something moving, the count starts over.
    if (state.StableFrames == cfg.CheckBoardStableFrameCount && cfg.TurnSwitchType == ETurnSwitchType::BoardStable) {
        pEnv.LogicApi->OnTurnCompleted();
        return;  // what that starts belongs to the turn, and is under way in the next tick
    }
    // Both flags are set before the event goes out, so listeners that ask find the board stable.
    state.IsBoardStable = true;
    board.Set<IsStable>(true);
    pEnv.FallDownApi->LetOthersSleep();
    pEnv.HintApi->StartDelayHint();
    pEnv.RecordBoardStableTime();
    pEnv.RecordData(RecordableOperationDataType::BoardStable);
    pEnv.EventApi->Publish(EliminateEvent::Eli_Board_Stable);
}

// ---- Won, or out of moves

void CheckLevelStateSystem(EcsEnv& pEnv) {
    LogicApi& logic = *pEnv.LogicApi;
    // Nothing is decided in the middle of a turn, because goals and moves may still change.
    if (logic.GetLevelState() != LevelState::Running || !logic.CheckTurnCompleted()) {
        return;
    }
    const auto& goals = pEnv.Context.Get<GoalMgr>();
    const bool hasStep = logic.CheckHasStep();
    const bool isCharged = pEnv.ChargeApi->CheckChargeIsReady();  // there is one more thing to do
    // Two ways lead to success: all goals are done and no charge is ready, or the moves are used
    // up in a level whose goals are not necessary.
    if ((goals.IsAllCompleted && !isCharged) || (!hasStep && !goals.IsNecessary)) {
        // Until CompleteFrame is reached, the level stays Running and is asked again next tick.
        // The branch for lost levels is not tried meanwhile.
        if (logic.GetCurTick() >= goals.CompleteFrame) {
            pEnv.AudioApi->StopAllBgm();
            logic.SetLevelState(LevelState::Success);
            pEnv.AudioApi->PlaySound(Sound::LevelComplete);
        }
    } else if (!hasStep && !isCharged && logic.CheckBoardIsStable() && !pEnv.MultiBoardApi->CheckMultiBoardMoving()) {
        pEnv.AudioApi->MuteBgm(true);
        // While a record is followed, the music is muted but the state is left as it is.
        if (!pEnv.FollowsRecord()) {
            pEnv.ViewApi->CloseWindow("LevelQuitNew");
            logic.SetLevelState(LevelState::NoStep);
        }
    }
}

// ---- What a new state brings

static void LogStage(EcsEnv& pEnv, const char* pStage) {
    HLog::Debug("[LevelState] {0}, frame : {1}, levelState: {2}", pStage, Engine::Clock::Frame(),
                pEnv.LogicApi->GetLevelState());
}

// Sets up the recorders and how long the board takes to enter. BoardEnterSystem switches to Before
// once the BoardEnterProcessor placed here is due. A first login skips the animation, so the wait
// is 0 and the camera event goes out at once.
static void OnCameraAnim(EcsEnv& pEnv) {
    pEnv.Game.SetLevelSettingButtonInteractable(false);
    pEnv.LogicApi->InitGoalsLayersRecorder();
    pEnv.LogicApi->InitEliminateDataRecorder();
    int wait = 0;
    if (pEnv.ProcessMode == LevelProcessMode::FirstLogin) {
        pEnv.EventApi->PublishGlobal(GlobalEvent::Global_LevelCameraAnimCompleted);
    } else {
        const EliLogicCfg& cfg = pEnv.Settings->Logic;
        wait = pEnv.Clock.Ticks(cfg.BoardEnterDelayTime + cfg.BoardEnterTime);
        pEnv.ViewApi->PlayBoardEnterAnim(cfg.BoardEnterDelayTime);
    }
    pEnv.Context.EntityOf<Board>()->Replace<BoardEnterProcessor>({.TargetFrame = wait});
}

static void OnLevelBefore(EcsEnv& pEnv) {
    const int level = pEnv.CurLevelData ? pEnv.CurLevelData->Level : 0;
    // Assigning a whole new GuideMgr also clears IsWaited and HasShownTip from the level before,
    // so the tip may appear again.
    pEnv.Context.Get<GuideMgr>() = {.HasStaticGuide = pEnv.Game.CheckIsValidEnterLevelGuide(level)};
    pEnv.Game.SetLevelSettingButtonInteractable(false);
    pEnv.Game.Publish(AutoTestEvent::SetAIInputActive, false);
    // Rewards stay locked until OnBoosterRewardStage opens them, after guide and tip.
    pEnv.RewardApi->State.EnableGiveReward = false;
    pEnv.LogicApi->InitGoalsLayersRecorder();
    pEnv.LogicApi->InitEliminateDataRecorder();
    pEnv.EventApi->Publish(EliminateEvent::Eli_Level_OnBefore);
}

static void OnLevelRunning(EcsEnv& pEnv) {
    constexpr int FewSteps = 5;
    LogStage(pEnv, "OnLevelRunning");
    pEnv.Game.SetLevelSettingButtonInteractable(true);
    pEnv.LogicApi->RefreshBoardState();
    pEnv.EventApi->Publish(EliminateEvent::Eli_Level_OnRunningBefore);
    // With 6 steps left the start sound plays, with 5 it does not.
    if (pEnv.LogicApi->GetRemainStep() > FewSteps) {
        pEnv.AudioApi->PlaySound(Sound::GameStart);
    }
}

/// True when the game is to know: what it does next is for somebody who watches.
static bool OnLevelEnd(EcsEnv& pEnv, LevelState pState) {
    if (pState == LevelState::Success || pState == LevelState::Quit) {
        pEnv.FlushCurLevelGenSdbCountToTotal();
    }
    if (pState == LevelState::Success || pState == LevelState::DeadGame) {
        pEnv.MultiBoardApi->SetMultiBoardState(MultiBoardState::None);
    }
    const bool isSeen = pEnv.IsEnableView || pState == LevelState::Quit;
    // Only a dead game that nobody watches goes unpublished; all other ends reach the listeners
    // even without a view.
    if (isSeen || pState != LevelState::DeadGame) {
        pEnv.EventApi->Publish(EliminateEvent::Eli_Level_OnEnd, static_cast<int>(pState));
    }
    if (pState == LevelState::Success) {
        // The kinds become plain ints in a map of their own, which the event shares, so the
        // recorder itself is not handed out. This happens before the check for a viewer, so unseen
        // wins are submitted too.
        auto eliminated = std::make_shared<std::map<int, int>>();
        for (const auto& [kind, count] : pEnv.Context.Get<EliminateDataRecorder>().EliminateCells) {
            eliminated->emplace(static_cast<int>(kind), count);
        }
        pEnv.EventApi->PublishGlobal(GlobalEvent::Global_SubmitCellEliminateData, std::move(eliminated));
    }
    if (!isSeen) {
        return false;
    }
    switch (pState) {
        case LevelState::Success: pEnv.EventApi->PublishGlobal(GlobalEvent::Global_EliLevelSuccess); break;
        case LevelState::NoStep:
            pEnv.EventApi->PublishGlobal(GlobalEvent::Global_EliLevelNoStep);
            pEnv.AudioApi->PlaySound(Sound::LevelNoMoves);
            break;
        case LevelState::DeadGame:
            HLog::Warning("死局!");
            pEnv.Game.Publish(AutoTestEvent::SetAIInputActive, false);
            pEnv.EventApi->PublishGlobal(GlobalEvent::Global_EliLevelDead);
            break;
        // Quit and any other end without a case of its own get the failure sound.
        default: pEnv.AudioApi->PlaySound(Sound::LevelFailure); break;
    }
    return true;
}

static void OnBoosterRewardStage(EcsEnv& pEnv);

// Handles a state change on the tick it is noticed and uses ticks without one to count down the
// waits. States that are not named in the switch are ends of the level and go to OnLevelEnd.
void LevelStateChangeSystem(EcsEnv& pEnv) {
    if (pEnv.Context.TakeEntered<LevelStateMgr>().Empty()) {
        auto& waiting = pEnv.Context.Get<LevelStateMgr>();
        waiting.TicksToInput = std::max(0, waiting.TicksToInput - 1);
        // A value of 0 means nothing is pending. A tip of 3 ticks goes to 2, 1 and 0, and the
        // booster stage starts on the third; the first test keeps it from starting again
        // afterwards.
        if (waiting.TicksToRewards > 0 && --waiting.TicksToRewards == 0) {
            OnBoosterRewardStage(pEnv);
        }
        return;
    }
    const LevelState state = pEnv.LogicApi->GetLevelState();
    switch (state) {
        case LevelState::CameraAnim: OnCameraAnim(pEnv); break;
        case LevelState::Before: OnLevelBefore(pEnv); break;
        case LevelState::Running: OnLevelRunning(pEnv); break;
        case LevelState::Pause: break;
        case LevelState::CameraMoving:
        // These two return without telling the game; so does an end for which OnLevelEnd answers
        // false.
        case LevelState::None: return;
        default:
            if (!OnLevelEnd(pEnv, state)) {
                return;
            }
    }
    pEnv.EventApi->PublishGlobal(GlobalEvent::Global_ChangeLevelState, static_cast<int>(state));
    // The stages start only after Before has been announced, since with nothing to wait for they
    // can set Running within this very call. With several boards, CheckMultiBoardStateSystem
    // starts the camera first and CameraMovingSystem goes on from there.
    if (state == LevelState::Before) {
        const bool isMultiBoard = pEnv.LogicApi->CheckIsMultiBoard();
        pEnv.MultiBoardApi->SetMultiBoardState(isMultiBoard ? MultiBoardState::OnLevelBegin : MultiBoardState::None);
        if (!isMultiBoard) {
            LevelStages::OnMultiBoardMoveStageCompleted(pEnv);
        }
    }
}

void BoardEnterSystem(EcsEnv& pEnv) {
    Entity& board = *pEnv.Context.EntityOf<Board>();
    if (auto* entering = board.TryGet<BoardEnterProcessor>(); entering && IsDue(*entering)) {
        board.Remove<BoardEnterProcessor>();
        pEnv.LogicApi->SetLevelState(LevelState::Before);
    }
}

// ---- Stages

void LevelStages::OnMultiBoardMoveStageCompleted(EcsEnv& pEnv) {
    pEnv.LogicApi->InitCloudCtrls();
    pEnv.EventApi->PublishGlobal(GlobalEvent::Global_MultiBoardMoveStageCompleted);
    auto& guide = pEnv.Context.Get<GuideMgr>();
    // With a static guide the chain stops here until the guide's end calls OnGuideStageCompleted.
    // That function clears HasStaticGuide, so later boards of the level do not wait for it again.
    guide.IsWaited = guide.HasStaticGuide;
    if (!guide.HasStaticGuide) {
        OnGuideStageCompleted(pEnv);
    }
}

/// Noted as a board at rest with a place, which those of the board itself do not have.
constexpr GridPosition GuideEnd{1, 0};

// Matches the entry that OnGuideStageCompleted records. Both type and place must be compared,
// because an ordinary rest has the same type.
bool LevelStages::IsGuideEnd(const RecordableOperationDataItem& pItem) {
    return pItem.DataType == RecordableOperationDataType::BoardStable && pItem.Pos1 == GuideEnd;
}

// Ends the guide stage and goes on to the boosters, at once or after the competition tip. Only a
// guide that was waited for is recorded, so that a replay can tell when the level was allowed to
// go on.
void LevelStages::OnGuideStageCompleted(EcsEnv& pEnv) {
    auto& guide = pEnv.Context.Get<GuideMgr>();
    if (guide.IsWaited) {
        pEnv.RecordData(RecordableOperationDataType::BoardStable, GuideEnd);
    }
    // HasShownTip is tested first, so the tip is not asked for again on a later board. If it takes
    // time, LevelStateChangeSystem counts the ticks and starts the booster stage.
    const int tip = guide.HasShownTip ? 0 : pEnv.Clock.Ticks(pEnv.Game.ShowCompetitionTip());
    if (tip > 0) {
        pEnv.Context.Get<LevelStateMgr>().TicksToRewards = tip;
    } else {
        OnBoosterRewardStage(pEnv);
    }
    guide = {.HasShownTip = true};  // only now: SetLevelState asks whether the board takes touches already
}

/// The level begins. What has found no room yet is given while it runs. False when it is over already.
static bool StartRunning(EcsEnv& pEnv, const char* pStage) {
    LogStage(pEnv, pStage);
    const LevelState state = pEnv.LogicApi->GetLevelState();
    // Before is the opening of the level, CameraMoving the arrival at a further board. If the
    // level runs already, because rewards had found no room earlier, only the settings button is
    // given back.
    if (state == LevelState::Before || state == LevelState::CameraMoving) {
        pEnv.LogicApi->SetLevelState(LevelState::Running);
        pEnv.Game.Publish(AutoTestEvent::OnLevelRunningBegin);
    } else if (state == LevelState::Running) {
        pEnv.Game.SetLevelSettingButtonInteractable(true);
    } else {
        if (state != LevelState::Quit) {  // the player may leave while rewards still fly in
            HLog::Error("{0} error! level state : {1}", pStage, Engine::NameOf(state));
        }
        return false;
    }
    return true;
}

static void ActivateAIInput(EcsEnv& pEnv) {
    pEnv.Game.Publish(AutoTestEvent::SetAIInputActive, true);
}

// Three cases follow once giving is enabled. Without boosters the next stage is called directly.
// With boosters but too few grids the level starts, and they are given while it runs. With enough
// room nothing more is done here, and the chain waits for OnGiveBoosterRewardStageCompleted.
static void OnBoosterRewardStage(EcsEnv& pEnv) {
    LogStage(pEnv, "OnBoosterRewardStage");
    pEnv.RewardApi->State.EnableGiveReward = true;
    if (!pEnv.RewardApi->CheckHasBoosterReward()) {
        LevelStages::OnGiveBoosterRewardStageCompleted(pEnv);
    } else if (!pEnv.RewardApi->CheckHasEnoughGrid(pEnv.Context.Get<RewardMgr>().BoosterReward)) {
        StartRunning(pEnv, "OnGiveBoosterRewardStageCompleted");
    }
}

void LevelStages::OnGiveBoosterRewardStageCompleted(EcsEnv& pEnv) {
    LogStage(pEnv, "OnGiveBoosterRewardStageCompleted");
    LogStage(pEnv, "OnWinStreakRewardStage");
    if (!pEnv.RewardApi->CheckHasWinStreakReward()) {
        OnGiveWinStreakRewardStageCompleted(pEnv);
        return;
    }
    pEnv.RewardApi->EnableToGiveWinStreakReward();
    // StartRunning is called only when no grid is free for the reward, and AI input follows only
    // if the level could start. With a free grid, the chain waits for
    // OnGiveWinStreakRewardStageCompleted.
    if (!pEnv.RewardApi->CheckHasGridToGiveWinStreakReward() &&
        StartRunning(pEnv, "OnGiveWinStreakRewardStageCompleted")) {
        ActivateAIInput(pEnv);
    }
}

void LevelStages::OnGiveWinStreakRewardStageCompleted(EcsEnv& pEnv) {
    LogStage(pEnv, "OnGiveWinStreakRewardStageCompleted");
    StartRunning(pEnv, "OnAllRewardCompleted");
    ActivateAIInput(pEnv);
}

// ---- From board to board

void CheckMultiBoardStateSystem(EcsEnv& pEnv) {
    MultiBoardApi& boards = *pEnv.MultiBoardApi;
    LogicApi& logic = *pEnv.LogicApi;
    Entity& manager = *pEnv.Context.EntityOf<MultiBoardMgr>();
    const bool isStable = logic.CheckBoardIsStable();
    switch (manager.Get<MultiBoardMgr>().State) {
        case MultiBoardState::Idle:
            // The board is left only at rest, while the level runs and moves remain, so a lost or
            // finished level does not move on.
            if (isStable && !logic.CheckBoardIsShuffling() && manager.Get<CameraMovingTask>().Targets.empty() &&
                logic.GetLevelState() == LevelState::Running && logic.CheckHasStep() &&
                boards.CheckMultiBoardGoalsCompleted()) {
                boards.OnMultiBoardGoalsCompleted();
            }
            break;
        case MultiBoardState::OnLevelBegin:
            manager.Replace<DelayCameraMoving>(
                {.TargetFrame = pEnv.Clock.Ticks(pEnv.Settings->MultiBoard.CameraMoveDelayTime)});
            // Leaving OnLevelBegin at once makes sure the delayed camera move is set up a single
            // time.
            boards.SetMultiBoardState(MultiBoardState::Moving);
            break;
        case MultiBoardState::OnToNextBoard:
            // The move is tried only on a stable board. If there is no next board, None ends the
            // checks here, as it has no case of its own.
            if (isStable && !boards.TryMoveToNextBoard()) {
                boards.SetMultiBoardState(MultiBoardState::None);
            }
            break;
        case MultiBoardState::OnToNextStep:
            if (isStable) {
                boards.MoveToNextStep();
            }
            break;
        default: break;
    }
}

// The end of a camera move completes the first stage, at the opening of a level as well as at
// later boards.
void CameraMovingSystem(EcsEnv& pEnv) {
    if (pEnv.MultiBoardApi->UpdateCamera()) {
        LevelStages::OnMultiBoardMoveStageCompleted(pEnv);
    }
}

void EndLogicSystem(EcsEnv& pEnv) {
    pEnv.LogicApi->ResetScoreChangeByGoalLevel2();
    pEnv.InputApi->PublishAllowInput();
}

// The game gets the whole environment and decides itself what to record.
void DataStateRecordSystem(EcsEnv& pEnv) {
    pEnv.Game.RecordDataStates(pEnv);
}

}  // namespace Tolvar::Eliminate
