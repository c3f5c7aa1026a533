/*
 * Plays one record in a level of its own, gathers a sample for each valid move and decides whether
 * the whole is good enough to keep. RunAsync sets up the result, Start loads the record and
 * requests the level, Play runs the board and Judge has the last word. Meanwhile events of the
 * level write to mResult, and GoesOn reads it at each tick to end the run. InvalidReason steers
 * all of this: it must be None for the replay to go on and for the result to be valid.
 */
#include "autotest/replay/ReshowLevelMachine.h"

#include "board/model/BoardEvents.h"
#include "board/model/components/Managers.h"
#include "board/pipeline/EcsController.h"
#include "board/rules/LogicApi.h"
#include "engine/core/Device.h"
#include "engine/core/NamedEnum.h"
#include "framework/events/EventService.h"
#include "framework/util/Format.h"
#include "level/EliminateModule.h"
#include "replay/ATLog.h"
#include "replay/record/OperationRecorderMgr.h"
#include "replay/snapshot/LevelStateDataRecorder.h"

using Engine::NameOf;
using ZelFramework::AutoTestEvent;
using ZelFramework::Format;

namespace Tolvar::AutoTestNew::ReshowLevel {

using namespace Eliminate;
using enum EInvalidReason;
using State = EReshowLevelMachineState;

namespace {

// Five are still accepted, the sixth is too many.
constexpr int MostInvalidOperations = 5;

/// And its number in the editor; -1 when the key is not complete. Copies have a number behind it.
std::pair<int, int> GetLevel(const std::string& pKey) {
    // For "a_12_340_b" this gives 12 and 340, with the end at 10. "a_12_340_b_2" gives the same,
    // as reading stops before the last '_'. In "a_12_340_" the last field is empty, %n is not
    // reached, the end stays 0 and the result is -1, -1.
    int level = 0, editorLevel = 0, end = 0;
    const int read = std::sscanf(pKey.c_str(), "%*[^_]_%d_%d_%*[^_]%n", &level, &editorLevel, &end);
    const char after = pKey.c_str()[end];
    return read == 2 && end > 0 && (after == '\0' || after == '_') ? std::pair(level, editorLevel) : std::pair(-1, -1);
}

std::string Colored(ZelFramework::LogColor pColor, int pLevel) {
    return ZelFramework::HLog::AddColor(std::to_string(pLevel), pColor);
}

}  // namespace

ReshowLevelMachine::ReshowLevelMachine() {
    // Subscribed for the machine's whole life, not for a run, so OnAutoTestEvent has to sort out
    // events that come between runs.
    for (int event : {AutoTestEvent::OnLevelInitCompleted, AutoTestEvent::OnReshowLevelFinished,
                      AutoTestEvent::OnGoalsAllCompleted, AutoTestEvent::OnSwapInvalid, AutoTestEvent::OnClickInvalid,
                      AutoTestEvent::OnValidOperation, AutoTestEvent::OnCheatingOperation}) {
        RunningLevel::Get().EventSvc->Subscribe<&ReshowLevelMachine::OnAutoTestEvent>(event, *this);
    }
}

ReshowLevelMachine::~ReshowLevelMachine() {
    // The service holds this object's address and must forget it before the object is gone.
    RunningLevel::Get().EventSvc->UnsubscribeByTarget(this);
}

std::string ReshowLevelMachine::Result::ToString() const {
    return Format(
        "Key: {0}, Level: {1}, IsValid: {2}, InvalidReason: {3}, IsSuccess: {4}, GoalCompleteRate: {5:F2}%, "
        "UseStepCount: {6}, InvalidSwapCount: {7}, UseTime: {8:F2}",
        Key, Level, IsValid ? "True" : "False", NameOf(InvalidReason), IsSuccess ? "True" : "False",
        GoalCompleteRate * 100, UseStepCount, InvalidSwapCount, UseTime);
}

// ---- A run

Engine::Task<ReshowLevelMachine::Result> ReshowLevelMachine::RunAsync(std::string pKey, float pSpeed,
                                                                      bool pEnableView) {
    // Cleans up however the run ends, also when the routine is dropped halfway. A state still at
    // Running becomes Failed, or IsRunning would block every later replay. It refers to the
    // machine, which therefore has to outlive the routine.
    const struct Running {
        ReshowLevelMachine& Machine;
        ~Running() {
            Machine.mBoard = nullptr;
            Machine.mIsStarted = false;
            Machine.mState = Machine.IsRunning() ? State::Failed : Machine.mState;
        }
    } running{*this};
    mState = State::Running;
    mIsOperationEmpty = false;
    mBoardStableFrame = 0;
    const double startTime = MachineTime();
    // Sets all other fields back to their defaults, among them the reason to Unknown. Of a path,
    // folder and extension are cut off; a key without a dot stays as it is.
    mResult = {.Key = std::filesystem::path(pKey).stem().string()};
    const auto [level, editorLevel] = GetLevel(mResult.Key);
    mResult.Level = level;
    LevelStateDatas& datas = mResult.LevelStateDatas;
    datas.set_key(mResult.Key);
    datas.set_level(level);
    datas.set_editorlevel(editorLevel);
    datas.set_isvalid(true);

    if (Start(pKey)) {
        // Must come before Play, because GoesOn ends the run at any reason but None. When Start
        // fails, Unknown stays and the result is invalid.
        mResult.InvalidReason = None;
        ATLog::Debug("[AutoReshowLevel] 开始回放, Level: {0}, Key: {1}",
                     Colored(ZelFramework::LogColor::Green, mResult.Level), mResult.Key);
        mBoard = std::make_unique<UnattendedLevel>(pSpeed, UnattendedLevel::Way{.EnableView = pEnableView});
        co_await Play();
        try {
            // Also runs after a failed replay, so that steps and goals are filled in for invalid
            // results too. It needs the board as the replay left it.
            Judge();
        } catch (const std::exception& error) {  // the record has led to a board that no player can have
            ATLog::Error("[AutoReshowLevel] 回放失败! key: {0}, error: {1}", mResult.Key, error.what());
            mResult.InvalidReason = UpdateException;
        }
    } else {
        ATLog::Error("[AutoReshowLevel] 回放失败! 回放系统未能成功执行, Level: {0}, Key: {1}", mResult.Level,
                     mResult.Key);
    }
    mResult.UseTime = MachineTime() - startTime;
    // A member is not moved on return by itself; without the move all boards would be copied.
    co_return std::move(mResult);
}

bool ReshowLevelMachine::Start(const std::string& pPath) {
    OperationRecorderMgr& recorder = *EliminateModule::Instance().Recorder;
    const std::optional<int> level = RecordableOperationData::LevelOf(mResult.Key);
    if (!level || !recorder.TryLoadData(pPath)) {
        ATLog::Error("[AutoReshowLevel] ReshowLevel error! key : {0}", mResult.Key);
        return false;
    }
    const RecordableOperationData& record = recorder.Data;
    Engine::Device& device = Engine::Device::Get();
    if (record.Weight != device.ScreenWidth || record.Height != device.ScreenHeight) {
        ATLog::Warning(
            "[AutoReshowLevel] ReshowLevel error! Screen size not match, weight : {0}, height : {1}, Screen: {2}, {3}, "
            "key : {4}",
            record.Weight, record.Height, device.ScreenWidth, device.ScreenHeight, mResult.Key);
        // The screen takes on the size of the record, whose Weight serves as the width. A record
        // without a positive size leaves the screen alone and is replayed all the same.
        if (record.Weight > 0 && record.Height > 0) {
            device.ScreenWidth = record.Weight;
            device.ScreenHeight = record.Height;
            device.SafeArea = {0, 0, record.Weight, record.Height};
        }
    }
    return UnattendedLevel::Request(*level, LevelProcessMode::Reshow);
}

Engine::Task<> ReshowLevelMachine::Play() {
    using enum UnattendedLevel::End;
    // Both functions live in this routine's frame and so last as long as the run that is awaited
    // below.
    const std::function<bool()> hasBegun = [this] { return mIsStarted; }, goesOn = [this] { return GoesOn(); };
    const UnattendedLevel::End end = co_await mBoard->Run(hasBegun, goesOn);
    if (end == OutOfTime) {
        ATLog::Error(
            "[AutoReshowLevel] {0} 回放失败! key: {1}, 主循环卡主, 超时! Level: {0}, Key: {1}, 状态: {2}, "
            "错误操作数量: {3}",
            mResult.Level, mResult.Key, NameOf(mState), mResult.InvalidSwapCount);
        mResult.InvalidReason = ReshowOutOfTime;
    } else if (end == Exception) {
        ATLog::Error("[AutoReshowLevel] {0} 回放失败! key: {1}, 主循环异常, error: {2}", mResult.Level, mResult.Key,
                     mBoard->Error);
        mResult.InvalidReason = UpdateException;
    }
    // Whatever did not reach Finished has failed. A requested stop counts as failed as well, but
    // is not logged as an error.
    if (mState != State::Finished) {
        mState = State::Failed;
        if (mResult.InvalidReason != IsStop) {
            ATLog::Error("[AutoReshowLevel] 回放异常! Level: {0}, Key: {1}, 状态: {2}, InvalidReason: {3}",
                         mResult.Level, mResult.Key, NameOf(mState), NameOf(mResult.InvalidReason));
        }
    }
}

void ReshowLevelMachine::Stop() {
    // There is a board only during a run, so a stop at any other time does nothing. The state is
    // left to Play, which turns it to Failed.
    if (mBoard) {
        mBoard->Stop();
        EliminateModule::Instance().Recorder->EnableReshow = false;
        mResult.InvalidReason = IsStop;
        ATLog::Debug("[AutoReshowLevel] 停止回放, Level: {0}, Key: {1}",
                     Colored(ZelFramework::LogColor::Orange, mResult.Level), mResult.Key);
    }
}

// ---- In the level

void ReshowLevelMachine::OnAutoTestEvent(int pEventId, const Value& pParam, const Value&) {
    // Comes before the check of mIsStarted, since this event is what sets it. Without a board the
    // level is not one of a replay, and is ignored.
    if (mBoard && pEventId == AutoTestEvent::OnLevelInitCompleted) {
        return OnLevelInitCompleted();
    }
    if (!mIsStarted) {
        return;
    }
    switch (pEventId) {
        case AutoTestEvent::OnReshowLevelFinished: mIsOperationEmpty = true; break;
        case AutoTestEvent::OnGoalsAllCompleted: mResult.IsSuccess = true; break;
        case AutoTestEvent::OnSwapInvalid:
        case AutoTestEvent::OnClickInvalid: ++mResult.InvalidSwapCount; break;
        case AutoTestEvent::OnCheatingOperation: mResult.InvalidReason = IsCheating; break;
        case AutoTestEvent::OnValidOperation:
            LevelStateDatas& datas = mResult.LevelStateDatas;
            *datas.add_levelstatedatalst() = CreateLevelStateData(
                *pParam.As<std::shared_ptr<RecordableOperationDataItem>>(), *EcsController::MainEnv());
            // One bad board spoils the record for good: after true, false, true the value is still
            // false. GoesOn then ends the run with FeatureDataInvalid.
            datas.set_isvalid(datas.isvalid() && datas.levelstatedatalst().rbegin()->isvalid());
            break;
    }
}

/// Ticks count from here on.
void ReshowLevelMachine::OnLevelInitCompleted() {
    mIsStarted = true;
    mBoard->OnBuilt();
    EliminateModule::Instance().Board->AllowLogicFrameLoop = false;
    mResult.LevelStateDatas.set_levelversion(EcsController::MainEnv()->CurLevelData->Version);
}

// Answers after each tick whether the replay goes on. A reason set by an event or by Stop comes
// first, then bad data, then success, so a won level with a bad board does not end as Finished.
bool ReshowLevelMachine::GoesOn() {
    constexpr int StableTicks = 20;
    LogicApi& logic = *EcsController::MainEnv()->LogicApi;
    if (mResult.InvalidReason != None) {
        return false;
    }
    mResult.IsSuccess |= logic.GetLevelState() == LevelState::Success;  // where nobody keeps it from being won
    if (!mResult.LevelStateDatas.isvalid()) {
        ATLog::Error("[AutoReshowLevel] 回放失败! 数据采集出错! Level: {0}, Key: {1}, 状态: {2}", mResult.Level,
                     mResult.Key, NameOf(mState));
        mResult.InvalidReason = FeatureDataInvalid;
    } else if (mResult.IsSuccess) {
        mState = State::Finished;
    } else if ((mIsOperationEmpty || logic.GetRemainStep() == 0) && !logic.CheckGoalIsAllCompleted()) {
        // Without success the replay ends once the board has rested for 20 ticks in a row; a
        // restless tick after 19 starts the count again. If all goals are reached at that point,
        // it waits for the success to be reported instead.
        mBoardStableFrame = logic.CheckBoardIsStable() ? mBoardStableFrame + 1 : 0;
        mState = mBoardStableFrame == StableTicks ? State::Finished : mState;
    }
    return IsRunning() && mResult.InvalidReason == None;
}

// ---- What it is worth

void ReshowLevelMachine::Judge() {
    constexpr float LeastSteps = 0.8f, LeastGoals = 0.65f;
    LogicContext& context = EcsController::MainEnv()->Context;
    LogicApi& logic = *EcsController::MainEnv()->LogicApi;
    LevelStateDatas& datas = mResult.LevelStateDatas;
    float rate = mResult.IsSuccess ? 1.0f : -1.0f;  // below 0: nobody knows
    datas.set_currentgoallayers(0);
    if (!mResult.IsSuccess && context.Has<GoalMgr>()) {
        const int initial = logic.GetInitialGoalsLayers(), remain = logic.GetRemainGoalsLayers();
        datas.set_initialgoallayers(initial);
        datas.set_currentgoallayers(remain);
        // Of 40 layers with 10 remaining, 30 / 40 gives 0.75, which is enough; with 20 remaining,
        // 0.5 is not. More layers than at the start count as 0. Without any at the start the rate
        // stays unknown, which also avoids a division by zero.
        rate = initial == 0
                   ? rate
                   : std::clamp(static_cast<float>(initial - remain) / static_cast<float>(initial), 0.0f, 1.0f);
    }
    const StepMgr steps = context.Has<StepMgr>() ? context.Get<StepMgr>() : StepMgr();
    datas.set_issuccess(mResult.IsSuccess);
    datas.set_step(steps.UseStep);
    datas.set_initialstep(steps.MaxStep);
    // An unknown rate is reported as 0, while the variable itself stays below 0 and so escapes the
    // check against LeastGoals.
    mResult.GoalCompleteRate = std::max(rate, 0.0f);
    mResult.UseStepCount = steps.UseStep;

    const bool isFinished = mState == State::Finished;
    // The limit is cut to a whole number: 22 moves give 17.6, hence 17, so 16 used are too few and
    // 17 are not.
    const auto few = [&] { return steps.UseStep < static_cast<int>(static_cast<float>(steps.MaxStep) * LeastSteps); };
    EInvalidReason& reason = mResult.InvalidReason;
    // The order matters, for the first match names the reason. Too many invalid operations replace
    // any reason except cheating, even a stop or a timeout, but are forgiven in a level that was
    // won.
    if (!(isFinished && mResult.IsSuccess) && mResult.InvalidSwapCount > MostInvalidOperations &&
        reason != IsCheating) {
        reason = TooManyInvalidOperations;
    } else if (isFinished && !mResult.IsSuccess && few()) {
        reason = FailAndOperationTooShort;
    } else if (isFinished && !mResult.IsSuccess && rate >= 0 && rate < LeastGoals) {
        reason = FailAndGoalCompleteTooShort;
    }
    // A lost level can be valid too, if it used enough moves and its goals got far enough.
    mResult.IsValid = isFinished && reason == None;
}

}  // namespace Tolvar::AutoTestNew::ReshowLevel
