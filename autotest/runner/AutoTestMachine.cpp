/*
 * Plays one try of a level by pairing a coroutine with the game's events. RunAsync resets the
 * state of the try, creates the board and waits for it to end, while the board keeps asking two
 * callbacks whether the level has begun and whether it goes on. Events set the flags and counters
 * that these callbacks and the result rely on. GoesOn waits for a board at rest and then lets
 * PlayMove ask the player for a move. Whatever goes wrong passes through Fail, which makes the
 * result invalid and so ends the try at the next check.
 */
#include "autotest/runner/AutoTestMachine.h"

#include "board/model/BoardEvents.h"
#include "board/model/components/All.h"
#include "board/pipeline/EcsController.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MultiBoardApi.h"
#include "engine/async/Wait.h"
#include "engine/core/NamedEnum.h"
#include "framework/events/EventService.h"
#include "framework/util/Format.h"
#include "level/DDAModule.h"
#include "level/EliminateModule.h"
#include "replay/ATLog.h"
#include "replay/record/OperationRecorderMgr.h"

using ZelFramework::AutoTestEvent;
using ZelFramework::Format;

namespace Tolvar::AutoTestNew::AutoTest {

using namespace Eliminate;

static EcsEnv& Env() {
    return *EcsController::MainEnv();
}

AutoTestMachine::AutoTestMachine() {
    // The subscriptions last as long as the machine, not just for one try, so OnAutoTestEvent has
    // to sort out events that come while no board exists.
    for (int event :
         {AutoTestEvent::OnLevelInitCompleted, AutoTestEvent::OnLevelRunningBegin, AutoTestEvent::SetAIInputActive,
          AutoTestEvent::GenPropByMatch, AutoTestEvent::ShuffleOnNoHints}) {
        RunningLevel::Get().EventSvc->Subscribe<&AutoTestMachine::OnAutoTestEvent>(event, *this);
    }
}

AutoTestMachine::~AutoTestMachine() {
    RunningLevel::Get().EventSvc->UnsubscribeByTarget(this);
}

// ---- A try

Engine::Task<std::optional<AutoTestResultDetail>> AutoTestMachine::RunAsync(LevelTryInfo& pInfo, Way pWay,
                                                                            MovePlayer& pPlayer) {
    // A refused level gives nullopt and leaves the last state untouched. A try that was started
    // and failed gives a result with IsValid false instead.
    if (!UnattendedLevel::Request(pInfo.Level, LevelProcessMode::AutoPlay)) {
        co_return std::nullopt;
    }
    const double startTime = MachineTime();
    mTryInfo = &pInfo;
    mPlayer = &pPlayer;
    mWay = pWay;
    // Fields that are not named here go back to their defaults, so no counter or error text
    // carries over from the try before.
    mResult = {.Level = pInfo.Level, .EditorLevel = pInfo.EditorLevel, .IsValid = true};
    mIsBuilt = mIsRunningBegin = false;
    // Made only after the flags are cleared, since a board that is not null lets OnAutoTestEvent
    // write to the result.
    mBoard = std::make_unique<UnattendedLevel>(
        pWay.Speed,
        UnattendedLevel::Way{.LeastSeconds = 8, .EnableView = pWay.EnableView, .EnableEvents = pWay.EnableDDA});
    co_await Play();
    co_await Engine::NextFrame();  // in which the last moves are written down

    // UseStep keeps the true number, while the divisor is at least 1. Until here these fields hold
    // sums: 3 row pieces in 12 steps become 0.25 a step.
    const auto steps = static_cast<float>(std::max(mResult.UseStep = Env().LogicApi->GetUseStep(), 1));
    for (float* sum : {&mResult.CRMean, &mResult.Row, &mResult.Col, &mResult.Fly, &mResult.Bomb, &mResult.Rainbow}) {
        *sum /= steps;
    }
    mResult.Key = EliminateModule::Instance().Recorder->GetCurKey();
    // Without a board, later events no longer reach the result and Stop does nothing.
    mBoard = nullptr;
    ATLog::Debug("[AutoTestMachine] {0} 关自动跑关结束: {1}, 耗时: {2:F2} s", pInfo.Level,
                 mResult.IsValid ? "True" : "False", MachineTime() - startTime);
    co_return std::move(mResult);
}

Engine::Task<> AutoTestMachine::Play() {
    using enum UnattendedLevel::End;
    // Both callbacks are locals of the coroutine, so they stay alive while Run is suspended.
    const std::function<bool()> hasBegun = [this] { return mIsRunningBegin; }, goesOn = [this] { return GoesOn(); };
    const UnattendedLevel::End end = co_await mBoard->Run(hasBegun, goesOn);
    if (end == OutOfTime) {
        ATLog::Error("[AutoTestMachine] 自动跑关失败! 主循环卡主, 超时! Level: {0}", mResult.Level);
        Fail("运行超时");
    } else if (end == Exception) {
        ATLog::Error("[AutoTestMachine] 自动跑关失败! 主循环异常! Level: {0}, error: {1}", mResult.Level,
                     mBoard->Error);
        Fail("主循环运行异常");
    }
}

void AutoTestMachine::Stop() {
    // A try that has already failed keeps its first reason, and a second Stop adds no text.
    if (mBoard && mResult.IsValid) {
        mBoard->Stop();
        Fail("手动停止");
    }
}

// Returns false so that GoesOn and PlayMove can end the try and give the reason in one statement.
// Reasons are appended, not replaced.
bool AutoTestMachine::Fail(const std::string& pWhy) {
    mResult.IsValid = false;
    mResult.ErrorMsg += pWhy;
    return false;
}

// ---- In the level

void AutoTestMachine::OnAutoTestEvent(int pEventId, const Value& pParam, const Value&) {
    // Taken before the check for a board, because the switch also counts when it is set between
    // tries. RunAsync does not reset it.
    if (pEventId == AutoTestEvent::SetAIInputActive) {
        mIsAllowAIInput = pParam.As<bool>();
    } else if (!mBoard) {
        return;
    } else if (pEventId == AutoTestEvent::OnLevelInitCompleted) {
        mIsBuilt = true;
        mBoard->OnBuilt();
    } else if (!mIsBuilt) {
        return;  // the level before goes on until then
    } else if (pEventId == AutoTestEvent::OnLevelRunningBegin) {
        if (!mIsRunningBegin) {  // and not again on its next board
            OnLevelRunningBegin();
        }
    } else if (pEventId == AutoTestEvent::ShuffleOnNoHints) {
        ++mResult.ReshuffleCount;
    } else {
        // Of the subscribed events only GenPropByMatch is left here, with the type of the new
        // piece as its parameter.
        switch (pParam.As<CellType>()) {
            case CellType::Row: ++mResult.Row; break;
            case CellType::Col: ++mResult.Col; break;
            case CellType::Fly: ++mResult.Fly; break;
            case CellType::Bomb: ++mResult.Bomb; break;
            case CellType::Rainbow: ++mResult.Rainbow; break;
            default: break;
        }
    }
}

void AutoTestMachine::OnLevelRunningBegin() {
    EcsEnv& env = Env();
    // A reference, so the adjustment below changes the game's own count. With 25 steps and a
    // StepAdjust of 60, InitialStep stays 25, while the game and mMaxAITurn get 85.
    int& steps = env.Context.Get<StepMgr>().CurStep;
    mTryInfo->InitialStep = steps;
    mResult.LevelVersion = env.CurLevelData->Version;
    mResult.WinStreak = env.Context.Get<WinStreakReward>().Stage;
    mResult.ColorCount = GetLevelColorCount();
    mResult.GoalLayers = env.LogicApi->GetInitialGoalsLayers();
    // Starts high so that std::min in PlayMove takes the first rate below it.
    mResult.CRMin = 999;
    const auto& difficulty = DDAModule::Instance()->Board;
    if (mWay.EnableDDA && mWay.ExpectedStepCount != NotExpected && difficulty && difficulty->Strategy) {
        // Counted from the level's own steps, before StepAdjust is added: 25 steps and an expected
        // 3 give 28.
        difficulty->Strategy->ExpectedStepCount = steps + mWay.ExpectedStepCount;
    }
    steps += mWay.StepAdjust;
    env.Game.Autoplay.StepAdjust = mWay.StepAdjust;
    env.Game.Autoplay.AddStepCount = 0;
    mMaxAITurn = steps;
    mAITurn = mBoardStableFrame = 0;
    // Only the counts of this first snapshot are used later, as the divisors for the ratios of
    // each move.
    mInitialStepData = GetStepData({});
    mIsRunningBegin = true;
}

/// What suitcases throw is one more.
int AutoTestMachine::GetLevelColorCount() const {
    constexpr int Most = 5;
    LogicContext& context = Env().Context;
    const bool hasSuitcase = context.Has<SuitcaseMgr>() && context.Get<SuitcaseMgr>().RemainGoalCnt > 0;
    // A level with 4 colours and suitcases left counts as 5, and one with 5 colours stays at 5.
    return std::min(Env().CurLevelData->ColorCount + hasSuitcase, Most);
}

StepData AutoTestMachine::GetStepData(const StepData& pInitial) const {
    LogicApi& logic = *Env().LogicApi;
    // One more than the steps used, because PlayMove takes the snapshot before it carries out the
    // move.
    StepData data = {.UseStep = logic.GetUseStep() + 1};
    constexpr int StepData::*Goals[] = {&StepData::RemainGoal1, &StepData::RemainGoal2, &StepData::RemainGoal3,
                                        &StepData::RemainGoal4};
    size_t goal = 0;
    // The other goals start as the total and lose the layers of each goal in GoalMgr, even of
    // those past the fourth, which get no field of their own. A total of 30 with goals of 12 and 8
    // leaves 10.
    data.RemainGoals = data.RemainOtherGoal = logic.GetRemainGoalsLayers();
    for (const auto& [id, count] : Env().Context.Get<GoalMgr>().Data) {
        const int layers = logic.GetRemainGoalsLayer(id);
        data.RemainOtherGoal -= layers;
        if (goal < std::size(Goals)) {
            data.*Goals[goal++] = layers;
        }
    }
    // A goal that began with 12 layers and has 3 left gives 0.25. The divisor is at least 1, so a
    // goal that began with none does not divide by zero.
    for (const auto& [ratio, left] : {std::pair(&StepData::RemainGoalRatio1, &StepData::RemainGoal1),
                                      {&StepData::RemainGoalRatio2, &StepData::RemainGoal2},
                                      {&StepData::RemainGoalRatio3, &StepData::RemainGoal3},
                                      {&StepData::RemainGoalRatio4, &StepData::RemainGoal4},
                                      {&StepData::RemainOtherGoalRatio, &StepData::RemainOtherGoal},
                                      {&StepData::RemainGoalsRatio, &StepData::RemainGoals}}) {
        data.*ratio = static_cast<float>(data.*left) / static_cast<float>(std::max(pInitial.*left, 1));
    }
    return data;
}

bool AutoTestMachine::GoesOn() {
    constexpr int StableTicks = 4;
    LogicApi& logic = *Env().LogicApi;
    const LevelState state = logic.GetLevelState();
    if (!mResult.IsValid) {
        return false;
    }
    if (IsOver(state)) {
        return Fail("关卡状态异常: " + Engine::NameOf(state));
    }
    // Stands before the check of the goals, so a try with no steps left fails whatever its goals
    // are.
    if (logic.GetRemainStep() == 0) {
        return Fail(Format("关卡无步数, 已使用步数: {0}", logic.GetUseStep()));
    }
    if (logic.CheckGoalsAllComplete()) {
        return false;
    }
    // One tick without rest starts the count again, so a move is asked for on the fourth quiet
    // tick in a row at the earliest. The count goes on while input is not allowed.
    mBoardStableFrame = state != LevelState::None && logic.CheckBoardIsStable() ? mBoardStableFrame + 1 : 0;
    const bool isAsked = mBoardStableFrame >= StableTicks && mIsAllowAIInput && state == LevelState::Running &&
                         !Env().MultiBoardApi->CheckMultiBoardMoving();
    return !isAsked || PlayMove();
}

bool AutoTestMachine::PlayMove() {
    std::optional<OperationModel> move;
    // An exception from the player becomes a failed try here and does not travel up through the
    // board's loop.
    try {
        move = mPlayer->AITurn(Env());
    } catch (const std::exception& error) {
        ATLog::Error("AI异常: {0}", error.what());
        return Fail("AI执行时出现异常: " + std::string(error.what()));
    }
    // The player is asked again on each tick until the board has rested for 1800 of them, which is
    // 12 frames at 150 ticks a frame.
    if (!move) {  // the board is about to be rearranged, unless the level is dead
        constexpr int LongestTicks = 1800;
        return mBoardStableFrame < LongestTicks || Fail("AI无有效动作");
    }
    // Measured before the move is carried out, so the rate and the step data describe the board
    // that the player saw. CRMean is a sum until RunAsync divides it.
    const float rate = mConnectivity.CalculateConnectivityRate(Env());
    mResult.CRMean += rate;
    mResult.CRMin = std::min(mResult.CRMin, rate);
    mResult.CRMax = std::max(mResult.CRMax, rate);
    mResult.StepDatas.push_back(GetStepData(mInitialStepData));
    Env().InputApi->ProcessOperation(move->CurPos, move->Dir);
    // With a limit of 85 the 86th move fails the try, after it has been handed to the game. A
    // limit of zero or less switches the check off.
    if (++mAITurn > mMaxAITurn && mMaxAITurn > 0) {
        const std::string why = Format("操作次数超过限制! Level: {0}, AITurn: {1}, UseStep: {2}", mResult.Level,
                                       mAITurn, Env().LogicApi->GetUseStep());
        ATLog::Error("[AutoTestMachine] {0}", why);
        return Fail(why);
    }
    return true;
}

}  // namespace Tolvar::AutoTestNew::AutoTest
