/*
 * Brings the player back into a level in which the game was stopped. During play, board events
 * keep a mark in the settings: a time, the key of the operation record and a hash of the rules. At
 * the next launch TryRecoverLevel checks the mark, Recover loads and trims the record, Start opens
 * the level and Replay repeats the operations silently before the player takes over. mIsRecovering
 * is set for that whole stretch and keeps the repeated events from touching the mark. Boosters and
 * win streak rewards not yet placed are stored apart from the record.
 */
#include "level/RecoverLevelMgr.h"

#include "board/model/BoardEvents.h"
#include "board/model/components/Cells.h"
#include "board/model/components/Grids.h"
#include "board/model/components/Managers.h"
#include "board/pipeline/EcsController.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/LogicApi.h"
#include "engine/async/Wait.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Settings.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "framework/util/Checksums.h"
#include "ids/GlobalEvent.h"
#include "level/EliminateModule.h"
#include "lua/LuaMgr.h"
#include "replay/record/OperationRecorderMgr.h"
#include "resources/IResService.h"
#include "resources/hotupdate/PackageVersionInfoStorage.h"

#include <algorithm>
#include <cmath>

using Engine::Settings;
using Engine::Task;
using ZelFramework::AutoTestEvent;
using ZelFramework::EliminateEvent;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;
namespace CRC32 = ZelFramework::Utility::CRC32;

namespace Tolvar {

using namespace Eliminate;
using enum RecordableOperationDataType;

namespace {

// Keys in the settings store
constexpr const char* IsEnabled = "LevelRecoverEnableSaver";
// Seconds as text; "0" means that no level is marked, whatever the other keys still hold.
constexpr const char* PauseTime = "PauseTimeSaver";
constexpr const char* OpKey = "OpKeySaver";
constexpr const char* Rules = "LevelRecoverRulesSaver";
// Raised by each attempt to go on, set back to 0 by a move or when the mark is removed.
constexpr const char* RecoverCount = "RecoverCount";
constexpr const char* WinStreakStage = "LevelRecoverWinStreakStageSaver";
// Numbers joined by commas, for boosters that are still to be placed.
constexpr const char* Boosters = "LevelRecoverBoosterSaver";

constexpr int64_t ThreeDays = 3 * 24 * 60 * 60;
constexpr int MostRecoveries = 3;           // without a move between them: the level may be what stops the game
constexpr int LongestLevel = 60 * 60 * 30;  // in ticks: nobody waits for more

/// What all levels have in common: see RecoverLevelMgr::RulesOf.
uint32_t HashOfRules() {
    // The version built into the program stands for its code; content enters only through the text
    // of the files below. A file that is not there adds nothing, so having one cell table or the
    // other works alike.
    std::string all = GameFacts::Get().Versions->BuiltIn().GetFullVersionString();
    for (const char* file : {"BoardRules", "FlightCurves", "Assets/GameData/Scheme/Json/Cell.json",
                             "Assets/GameData/Scheme/Json/Cell.bytes"}) {  // the game has one of the two
        all += ZelFramework::Core::IResService::LoadText(file).value_or("");
    }
    return CRC32::GetCrc32(all);
}

// Relies on the order in which the enumerators are declared: a type inserted between two bounds
// falls into the range, and moving a bound changes what StripUnstableOpInEnd cuts.
bool IsBetween(RecordableOperationDataType pType, RecordableOperationDataType pFirst,
               RecordableOperationDataType pLast) {
    return pType >= pFirst && pType <= pLast;
}

}  // namespace

// The start time is taken here, so the pause is measured up to the making of this object and not
// up to a later TryRecoverLevel. The rules are hashed once, as that reads whole files; RulesOf
// adds the part that depends on the level.
RecoverLevelMgr::RecoverLevelMgr(const RecoverLevelConfig& pConfig)
    : IsEnable(pConfig.IsEnable || Settings::Get().GetInt(IsEnabled) == 1),
      mConfig(pConfig),
      mStartTime(Engine::Clock::UtcSeconds()),
      mRules(HashOfRules()) {
    constexpr int Events[] = {EliminateEvent::Eli_Level_OnBefore,
                              EliminateEvent::Eli_Level_OnRunningBefore,
                              EliminateEvent::Eli_Level_OnEnd,
                              EliminateEvent::Eli_Step_Use,
                              EliminateEvent::Eli_Recordable_AddStep,
                              EliminateEvent::Eli_Recordable_Magic1,
                              EliminateEvent::Eli_Recordable_Magic2,
                              EliminateEvent::Eli_Recordable_Magic3,
                              EliminateEvent::Eli_Recordable_MagicRow,
                              EliminateEvent::Eli_Recordable_MagicCol,
                              EliminateEvent::Eli_OnGiveBoosterRewardCompleted,
                              EliminateEvent::Eli_OnGiveWinStreakRewardCompleted,
                              EliminateEvent::Eli_Recordable_BoardStable,
                              AutoTestEvent::OnReshowRefused};
    for (const int event : Events) {
        EliminateModule::Instance().EventSvc->Subscribe<&RecoverLevelMgr::OnBoardEvent>(event, *this);
    }
}

RecoverLevelMgr::~RecoverLevelMgr() {
    // The service holds this object as a target and would go on calling it after its end.
    EliminateModule::Instance().EventSvc->UnsubscribeByTarget(this);
}

bool RecoverLevelMgr::IsRecover() const {
    return mIsRecovering;
}

// ---- While a level is played

void RecoverLevelMgr::OnBoardEvent(int pEventId, const Value& pParam, const Value&) {
    switch (pEventId) {
        case EliminateEvent::Eli_Level_OnBefore:
            if (!IsRecover()) {
                Mark(Engine::Clock::UtcSeconds());
            }
            break;
        case EliminateEvent::Eli_Level_OnRunningBefore:  // its introduction is over, or moves were bought
            // A mark that exists keeps its older time; only a level without one is marked here.
            if (!IsRecover() && Settings::Get().GetText(PauseTime, "0") == "0") {
                Mark(Engine::Clock::UtcSeconds());
            }
            break;
        case EliminateEvent::Eli_Level_OnEnd:  // who has no moves may still buy some
            if (const auto state = pParam.As<LevelState>(); state == LevelState::Success || state == LevelState::Quit) {
                RemoveMark();
            }
            break;
        case EliminateEvent::Eli_Step_Use:
        case EliminateEvent::Eli_Recordable_AddStep:
        case EliminateEvent::Eli_Recordable_Magic1:
        case EliminateEvent::Eli_Recordable_Magic2:
        case EliminateEvent::Eli_Recordable_Magic3:
        case EliminateEvent::Eli_Recordable_MagicRow:
        case EliminateEvent::Eli_Recordable_MagicCol:
            // Repeated operations raise the same events. If they counted as moves, each replay
            // would reset RecoverCount, and the limit of three attempts would never be reached.
            if (!IsRecover()) {
                OnMove();
            }
            break;
        case EliminateEvent::Eli_OnGiveBoosterRewardCompleted:
            // Only the tick is noted. The stored entry is cleared by OnRest once the board has
            // come to rest later than this, since until then a stop would cut the placing from the
            // record.
            mBoostersPlaced = EcsController::MainEnv()->LogicApi->GetCurTick();
            break;
        case EliminateEvent::Eli_OnGiveWinStreakRewardCompleted:
            mWinStreakPlaced = EcsController::MainEnv()->LogicApi->GetCurTick();
            break;
        case AutoTestEvent::OnReshowRefused: mIsRefused = true; break;
        case EliminateEvent::Eli_Recordable_BoardStable:  // the record has it already
            OnRest(pParam.As<std::shared_ptr<RecordableOperationDataItem>>()->Frame);
            break;
    }
}

/// What was placed before it need not be placed again, unless the record has ended earlier.
void RecoverLevelMgr::OnRest(int pTick) {
    // Outside a replay the entries may be cleared only while the record is being written;
    // otherwise it would not contain the placing, and nothing would tell that it has to be
    // repeated.
    if (!IsRecover() && !EliminateModule::Instance().Recorder->IsWriting()) {
        return;
    }
    const auto isOver = [pTick](std::optional<int>& pPlaced) {
        // Strictly before: placed at tick 120, a rest at 120 changes nothing, one at 121 clears
        // the entry. The exchange forgets the tick too, so each placing is dealt with once.
        const bool isBefore = pPlaced && *pPlaced < pTick;
        return isBefore && std::exchange(pPlaced, std::nullopt);
    };
    const Settings::OneWrite together;
    if (isOver(mBoostersPlaced)) {
        Settings::Get().SetText(Boosters, "");
    }
    if (isOver(mWinStreakPlaced)) {
        Settings::Get().SetInt(WinStreakStage, 0);
    }
}

/// A level that is played for days goes on, too.
void RecoverLevelMgr::OnMove() const {
    constexpr int64_t Hour = 60 * 60;
    const Settings::OneWrite together;
    // A real move shows that the level got past the place where it was resumed, so the attempts
    // count from 0 again.
    Settings::Get().SetInt(RecoverCount, 0);
    const auto marked = Engine::ReadNumber<int64_t>(Settings::Get().GetText(PauseTime)).value_or(0);
    // The time is renewed at most about once an hour instead of at every move. That is often
    // enough to keep a level in play clear of the three-day limit. No mark, or one that cannot be
    // read, counts as 0 and is left as it is.
    if (marked != 0 && Engine::Clock::UtcSeconds() - marked > Hour) {
        Settings::Get().SetText(PauseTime, std::to_string(JustNow()));
    }
}

/// So long ago that the level is worth going on with at any moment.
int64_t RecoverLevelMgr::JustNow() const {
    // Rounded up to whole seconds, so the gap cannot fall below the threshold: at second 1000 with
    // a threshold of 2.5 this gives 997, and a launch in the same second sees a gap of 3.
    return Engine::Clock::UtcSeconds() - static_cast<int64_t>(std::ceil(mConfig.PauseThreshold));
}

void RecoverLevelMgr::Mark(int64_t pSince) {
    EcsEnv& env = *EcsController::MainEnv();
    const std::string& key = EliminateModule::Instance().Recorder->GetCurKey();
    const LevelState state = env.LogicApi->GetLevelState();
    const bool isOver = state == LevelState::Success || state == LevelState::Quit;
    // Of the three outcomes only this one deletes. A level that is over, not going or led by a
    // static guide fails the second test, and an earlier mark then stays untouched.
    if (key.empty()) {  // nobody plays it, or nothing can be written down
        RemoveMark();
    } else if (GameFacts::Get().State == GameState::LevelGoing && !isOver &&
               !env.Context.Get<GuideMgr>().HasStaticGuide) {
        const Settings::OneWrite together;
        Settings::Get().SetText(OpKey, key);
        Settings::Get().SetText(Rules, RulesOf(env.CurLevelData->Level));
        Settings::Get().SetText(PauseTime, std::to_string(pSince));
        HLog::Debug("[LevelRecover] Internal_Mark set time : {0}, op key : {1}", pSince, key);
    }
}

/// Decides where a record leads: another program, other rules or another drawing of the level would take its operations
/// elsewhere.
std::string RecoverLevelMgr::RulesOf(int pLevel) const {
    const EliminateModule& module = EliminateModule::Instance();
    const std::string file = module.Loader->GetLevelMapPath(pLevel, module.GetLevelMode());
    // Joined to the common hash as text: 12 and 34 give "12_34". A drawing that cannot be read
    // counts as 0. TryRecoverMarked compares the whole text, so a change in either half refuses
    // the record.
    const auto hash = module.Loader->ReadFile(file, &CRC32::GetCrc32);
    return std::to_string(mRules) + "_" + std::to_string(hash.value_or(0));
}

void RecoverLevelMgr::RemoveMark() {
    // Key and rules stay in the store; the time alone decides, and MarkedKey answers with nothing
    // while it is "0".
    Settings::Get().SetText(PauseTime, "0");
    Settings::Get().SetInt(RecoverCount, 0);
    HLog::Debug("[LevelRecover] Internal_Mark delete time");
}

std::string RecoverLevelMgr::MarkedKey() {
    return Settings::Get().GetText(PauseTime, "0") == "0" ? "" : Settings::Get().GetText(OpKey);
}

void RecoverLevelMgr::SaveUncompleted(const std::vector<int>& pBoosters, int pWinStreakStage) {
    using enum LevelProcessMode;
    const LevelProcessMode mode = EcsController::MainEnv()->ProcessMode;
    // Only starts by the player and recoveries have something to place. In other modes an empty
    // list and stage 0 are stored, which also clears what an earlier level left.
    const bool isPlayers = mode == FirstIn || mode == LevelProcessMode::Replay || mode == ForceJump;
    std::string text;
    if (isPlayers || mode == LevelProcessMode::Recover) {
        for (int booster : pBoosters) {
            // Boosters 3 and 7 become "3,7", the form GetBoosterUncompleted splits again.
            text += (text.empty() ? "" : ",") + std::to_string(booster);
        }
    } else {
        pWinStreakStage = 0;
    }
    // Ticks of the level before would otherwise let OnRest clear the entries stored just below.
    mBoostersPlaced = mWinStreakPlaced = std::nullopt;
    const Settings::OneWrite together;
    Settings::Get().SetText(Boosters, text);
    Settings::Get().SetInt(WinStreakStage, pWinStreakStage);
    if (mode == LevelProcessMode::Recover) {
        HLog::Debug(pWinStreakStage != 0
                        ? "[LevelRecover] 恢复关卡时需要重新执行之前未完成的连胜流程, stage : {0}, frame : {1}"
                        : "[LevelRecover] 恢复关卡时无需执行连胜流程, stage : {0}, frame : {1}",
                    pWinStreakStage, Engine::Clock::Frame());
        HLog::Debug(!text.empty()
                        ? "[LevelRecover] 恢复关卡时需要重新执行之前未完成的预选投掷流程, booster : {0}, frame : {1}"
                        : "[LevelRecover] 恢复关卡时无需执行预选投掷流程, booster : {0}, frame : {1}",
                    text, Engine::Clock::Frame());
    }
}

std::vector<int> RecoverLevelMgr::GetBoosterUncompleted() {
    std::vector<int> boosters;
    std::stringstream text(Settings::Get().GetText(Boosters));
    for (std::string number; std::getline(text, number, ',');) {
        // An entry that cannot be read becomes 0 and is not dropped, so the list keeps its length,
        // which Recover uses to see whether anything is still to be placed.
        boosters.push_back(Engine::ReadNumber<int>(number).value_or(0));  // nobody knows a booster 0
    }
    return boosters;
}

int RecoverLevelMgr::GetWinStreakStageUncompleted() {
    return Settings::Get().GetInt(WinStreakStage);
}

// ---- At the next launch

RecoverLevelMgr::Result RecoverLevelMgr::TryRecoverLevel() {
    const Settings::OneWrite together;
    const bool isMarked = IsEnable && Settings::Get().GetText(PauseTime, "0") != "0";
    const Result result = IsEnable ? TryRecoverMarked() : Result();
    if (result.CanRecover) {
        // What the resumed record has used is reported to scripts; without any mark the report is
        // empty.
        GiveBack(GetSpent());
    } else if (isMarked) {
        // A refused mark goes at once, so the next launch does not try the same record again.
        RemoveMark();
        GiveUp();
    } else {
        GiveBack({});  // levels are not marked during their introductions
    }
    return result;
}

/// Clocks may be set back: a mark that lies ahead is an old one.
RecoverLevelMgr::Result RecoverLevelMgr::TryRecoverMarked() {
    const auto time = Engine::ReadNumber<int64_t>(Settings::Get().GetText(PauseTime, "0"));
    // With a threshold of 300, a mark at 1000 and a start at 1200 give a gap of 200, and the lobby
    // opens; a start at 1600 gives 600, and the level goes on. A damaged time is given exactly
    // three days, which the test for more than three days still lets through.
    const int64_t gap = time ? mStartTime - *time : ThreeDays;  // where it is damaged, the level still goes on
    const std::string key = MarkedKey();
    const int count = Settings::Get().GetInt(RecoverCount);
    // A damaged time is an empty optional and not equal to 0, so it passes on to the tests below.
    if (time == 0) {
        HLog::Debug("[LevelRecover] 无时间记录, 正常进入大厅");
    } else if (gap >= 0 && static_cast<float>(gap) < mConfig.PauseThreshold) {
        HLog::Debug("[LevelRecover] 开始时间和暂停时间间隔为{0}秒, 小于{1}秒: 正常进入大厅", gap,
                    mConfig.PauseThreshold);
    } else if (gap > ThreeDays) {
        HLog::Debug("[LevelRecover] 开始时间和暂停时间间隔为{0}秒, 大于3天: 正常进入大厅", gap);
    } else if (key.empty()) {
        HLog::Debug("[LevelRecover] opKey is null: 正常进入大厅");
    } else if (count >= MostRecoveries) {
        HLog::Debug("[LevelRecover] 同一步只能恢复{0}次: 正常进入大厅", MostRecoveries);
    } else if (const auto level = RecordableOperationData::LevelOf(key);
               level && Settings::Get().GetText(Rules) != RulesOf(*level)) {
        HLog::Warning("[LevelRecover] Recover level warning! version is changed, key : {0}", key);
        // Only this refusal carries a reason for the caller. A key from which no level can be read
        // does not end here but goes on to Recover, which turns it down.
        return {.NeedRecover = true, .RecoverFailureReason = "VersionChanged"};
    } else {
        // Counted before the attempt: if the replay itself brings the game down, the attempt is
        // already on record. Stored counts of 0, 1 and 2 let one through, 3 ends it.
        Settings::Get().SetInt(RecoverCount, count + 1);
        const Result result = Recover(key);
        if (result.CanRecover) {
            HLog::Debug("[LevelRecover] 开始恢复关卡进度, opKey : {0}", key);
        } else {
            HLog::Warning("[LevelRecover] 恢复关卡进度出错! opKey : {0}", key);
        }
        return result;
    }
    return {};
}

RecoverLevelMgr::Result RecoverLevelMgr::Recover(const std::string& pKey) {
    EliminateModule& module = EliminateModule::Instance();
    OperationRecorderMgr& recorder = *module.Recorder;
    if (!recorder.Enable) {
        return {};
    }
    const std::optional<int> level = RecordableOperationData::LevelOf(pKey);
    // The level is in the key and in the data; a record in which the two differ is not used.
    if (!level || !recorder.LoadData(pKey, mOldData) || mOldData.Level != *level) {
        HLog::Error("[LevelRecover] Recover level error! key : {0}", pKey);
        return {};
    }
    const int round = LuaMgr::Call<int>("LevelMgr.GetTopMatchRoundNum");
    // A negative round means a normal level: -1 gives Normal with round 0, while 2 gives TopLevels
    // with round 2.
    module.SetLevelMode(round < 0 ? ELevelMode::Normal : ELevelMode::TopLevels, std::max(0, round));
    if (!module.Levels->IsValidLevel(*level)) {
        return {};
    }
    // The unfinished end is cut first and long waits are shortened next, so the limit below
    // measures the ticks that really have to be played and not the player's pauses.
    StripUnstableOpInEnd(mOldData.Datas, GetWinStreakStageUncompleted() > 0, !GetBoosterUncompleted().empty());
    DecreaseStableTime(mOldData.Datas);
    if (!mOldData.Datas.empty() && mOldData.Datas.back().Frame > LongestLevel) {
        HLog::Error("[LevelRecover] Recover level error! key : {0}", pKey);
        return {};
    }
    // The recorder gets a copy, which PlayAgain uses up. mOldData stays whole, because Replay
    // hands it to RecoverData at the end.
    recorder.Data = mOldData;
    // Set before the level is opened, so that the events of its start do not mark it as a new one.
    mIsRecovering = true;
    if (module.GetLevelMode() == ELevelMode::Normal) {
        module.SetLevel(*level, true);
    }
    if (mConfig.IsUseLoadingView) {
        LuaMgr::Call("LevelMgr.OpenBackLoading", *level);
    }
    // Only begins the opening; this method returns before the level is there.
    mStarting.Start(Start(*level));
    return {.NeedRecover = true, .CanRecover = true};
}

Task<> RecoverLevelMgr::Start(int pLevel) {
    co_await Engine::Seconds(0.1);
    // Runs in mInLevel, not in mStarting, so that OnLevelLeft can stop the replay without touching
    // the routine that opens levels.
    const std::function<void()> play = [this] { mInLevel.Start(Replay()); };
    EliminateModule::Instance().PublishStartOrRestart(pLevel, LevelProcessMode::Recover, play);
    ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_StartRecoverLevel);
}

void RecoverLevelMgr::OnLevelLeft() {
    const Settings::OneWrite together;
    RemoveMark();
    mInLevel.StopAll();
    EliminateModule& module = EliminateModule::Instance();
    // True only when the player leaves during the replay, since Replay clears the flag at its end.
    // The stopped coroutine can no longer restore sound and speed, so that is done here.
    if (module.Recorder->EnableReshow && std::exchange(mIsRecovering, false)) {
        module.EnableAudio(true);
        module.SetGameRatio(1);
        GiveUp();
    }
}

Task<> RecoverLevelMgr::Replay() {
    EliminateModule& module = EliminateModule::Instance();
    EcsEnv& env = *EcsController::MainEnv();
    const double startTime = Engine::Clock::RealTime();
    module.EnableAudio(false);
    if (mConfig.DelayFrame > 0) {
        co_await Engine::Frames(mConfig.DelayFrame);
    }
    module.SetGameRatio(mConfig.Speed);
    // Forgets a refusal from an earlier replay, which would end PlayAgain at its first look.
    mIsRefused = false;
    bool isThereAgain = false;
    // The outcome is kept in a variable and handled after the block, so that an exception and a
    // plain false take the same way back to the hall.
    try {
        isThereAgain = co_await PlayAgain();
    } catch (...) {
        Engine::Log::CurrentException("going on with a level");
    }
    if (!isThereAgain) {
        HLog::Error("[LevelRecover] The level does not come back to where it was stopped.");
        module.Board->AllowLogicFrameLoop = false;
        module.BackToGameHall();
        co_return;
    }
    const double recoverTime = Engine::Clock::RealTime() - startTime;

    module.SetGameRatio(1);
    if (mConfig.DelayCloseLoadingViewTime > 0) {
        co_await Engine::Seconds(mConfig.DelayCloseLoadingViewTime / 1000.0);
    }
    // Started as a routine of its own because it may wait first; views and loading screen do not
    // wait for it.
    mInLevel.Start(SyncGoalStates());
    SyncViews();
    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::EventLoadingfinish, "hall2level");
    HLog::Debug("[LevelRecover] 关卡恢复完成! recoverTime : {0}, totalTime : {1}", recoverTime,
                Engine::Clock::RealTime() - startTime);

    module.EnableAudio(true);
    // Drops input that came in during the replay, so it does not act on the board now handed over.
    module.ClearInputData();
    // From here on this is an ordinary level of the player; leaving the mode at Recover would have
    // later steps treat it as a resumed one.
    env.ProcessMode = LevelProcessMode::FirstIn;
    module.Recorder->EnableSave = true;
    module.Recorder->EnableReshow = false;
    // Gets the trimmed and shortened operations, not the recorder's own list, which is empty by
    // now.
    module.Recorder->RecoverData(mOldData);
    mIsRecovering = false;  // what the level still gives is in the new record
    ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_OnRecoverLevelEnd);
    if (module.Recorder->IsWriting()) {  // else the last record is still the one that leads here
        // An ordinary mark would be too fresh: a stop right after this would fall under the
        // threshold and lead to the lobby.
        Mark(JustNow());
    }
}

Task<bool> RecoverLevelMgr::PlayAgain() {
    constexpr int MostTicks = 3600;  // until the board rests
    EcsEnv& env = *EcsController::MainEnv();
    // A reference to the recorder's own list, so what is popped here is gone for the recorder too.
    // The replay is through when the list is empty.
    Operations& ops = EliminateModule::Instance().Recorder->Data.Datas;
    // Taken before the list shrinks, as the goal for the progress. Without operations it is 0, and
    // the share is 1 from the start.
    const int end = ops.empty() ? 0 : ops.back().Frame;
    int lastTick = 0;
    const std::function<bool()> isPlayed = [&] {
        const int tick = env.LogicApi->GetCurTick();
        // With the last operation at 600, tick 150 reports 0.25.
        const float share = tick < end ? static_cast<float>(tick) / static_cast<float>(end) : 1;
        ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_SceneLoadProgress, share);
        // An operation for the current tick stays, as its turn may still come; only earlier ones
        // are dropped, since they would keep the list from ever getting empty.
        while (!ops.empty() && ops.front().Frame < tick) {
            ops.pop_front();  // its time has passed before the board was ready
        }
        // Stands still once the list is empty and so holds the last tick at which something was
        // left to do. If that was 500, the wait ends after tick 4100 even when the board does not
        // rest.
        lastTick = ops.empty() ? lastTick : tick;
        return mIsRefused || (ops.empty() && (env.FallDownApi->State.IsBoardStable || tick > lastTick + MostTicks));
    };
    co_await Engine::Until(isPlayed);
    co_await Engine::Seconds(mConfig.AfterStableTime / 1000.0);
    // Asked again after the pause, because the wait above also ends by refusal or by running out
    // of ticks. Only a board at rest counts as success.
    co_return !mIsRefused && env.FallDownApi->State.IsBoardStable;
}

void RecoverLevelMgr::GiveBack(const Spending& pUsed) {
    LuaMgr::Call("LevelMgr.GiveBack", std::vector(pUsed.Boosters.begin(), pUsed.Boosters.end()), pUsed.AddSteps);
}

/// Scripts tell the player, too.
void RecoverLevelMgr::GiveUp() {
    LuaMgr::Call("LevelMgr.OnNotRecovered");
}

void RecoverLevelMgr::StripUnstableOpInEnd(Operations& pOperations, bool pIsWinStreakPlacedAnew,
                                           bool pAreBoostersPlacedAnew) {
    // Counted over the whole record, before anything is cut, so the test in the last loop does not
    // depend on the cuts.
    const auto addSteps = std::ranges::count_if(pOperations, &Spending::IsMoreSteps);
    const auto cutAt = [&](auto pIsPlacedAnew) {
        // Cuts from the first matching operation to the end, not just the matches: what came later
        // was played on a board that already had these pieces. If none matches, nothing is erased.
        pOperations.erase(std::ranges::find_if(pOperations, pIsPlacedAnew, &RecordableOperationDataItem::DataType),
                          pOperations.end());
    };
    if (pIsWinStreakPlacedAnew) {
        cutAt(
            [](RecordableOperationDataType pType) { return IsBetween(pType, WinStreakPropRow, WinStreakPropRainbow); });
    }
    if (pAreBoostersPlacedAnew) {
        cutAt([](RecordableOperationDataType pType) {
            return IsBetween(pType, BoosterPropRow, BoosterPropRainbow) || pType == BoosterPropFly;
        });
    }
    // Takes operations off the end until the board was at rest. Of rest, move, rest, move, booster
    // only the first three stay. The one exception is an addition of steps that is the only one in
    // the record: it stops the loop and stays. A record without either ends up empty.
    while (!pOperations.empty() && pOperations.back().DataType != BoardStable &&
           !(Spending::IsMoreSteps(pOperations.back()) && addSteps == 1)) {
        pOperations.pop_back();
    }
}

void RecoverLevelMgr::DecreaseStableTime(Operations& pOperations) {
    // A rest at 100 followed by a move at 500 is a wait of 400; the move goes to 130, and
    // everything after it also comes 370 earlier, so 550 becomes 180. A wait of exactly 300 stays.
    constexpr int LongWait = 300, ShortWait = 30;
    int shift = 0;
    std::optional<int> stableSince;
    for (RecordableOperationDataItem& op : pOperations) {
        const int frame = op.Frame;
        if (op.DataType == BoardStable) {
            // Of several rests in a row the last one counts, so the wait is measured from there.
            stableSince = frame;
        } else if (const int gap = frame - stableSince.value_or(frame); gap > LongWait) {
            shift += gap - ShortWait;
        }
        if (op.DataType != BoardStable) {
            // Without a new rest no wait is measured: between two operations on a moving board the
            // ticks are needed and must stay as recorded.
            stableSince.reset();
        }
        op.Frame -= shift;
    }
}

/// Tells scripts what is left, however many pieces still fly. The shipped counters hear of each piece instead.
Task<> RecoverLevelMgr::SyncGoalStates() {
    constexpr int Countless = 99'999;
    // The counts are read after this pause, so scripts get what holds when they are told.
    if (mConfig.DelaySyncGoalStatesTime > 0) {
        co_await Engine::Seconds(mConfig.DelaySyncGoalStatesTime / 1000.0);
    }
    for (const auto& [goal, count] : EcsController::MainEnv()->Context.Get<GoalMgr>().Data) {
        // Goals without an end are stored with Forever added. It is taken off above 99,999, so
        // Forever plus 5 goes out as 5.
        ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_EliSyncGoalState, goal,
                                                      count > Countless ? count - LogicApi::Forever : count);
    }
}

/// Views that were still on their way, or under way to another look, when all came to rest.
void RecoverLevelMgr::SyncViews() {
    EcsEnv& env = *EcsController::MainEnv();
    // Moves each view to where the rules have its cell. Stamps and cells that refer to a big cell
    // are left out.
    for (Entity& cell : env.Context.Each<Cell, IsMovable>()) {
        if (cell.Get<Cell>().CellType != CellType::Stamp && !cell.Has<BigCellRef>()) {
            env.ViewApi->SyncCellPosition(cell, cell.Get<Position>().Value);
        }
    }
    // A second pass over another set: every cell with a view is told, whether it can move or not,
    // so that its look can catch up as well.
    for (Entity& cell : env.Context.Each<CellCfg, LogicView>()) {
        env.ViewApi->Tell(cell, {ViewCmdType::Recovered});
    }
    EliminateModule::Instance().EventSvc->PublishImmediately(EliminateEvent::Eli_SyncCellViewAndLogic);
    env.ViewApi->SyncRainbowBeSelectedViewToLogicAfterRecover();
}

}  // namespace Tolvar
