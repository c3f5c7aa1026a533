/*
 * Plays a list of levels many times over and writes a report for each. With --autotest, OnStart
 * begins a routine that waits for the hall, reads the settings, awaits RunAsync and then asks the
 * application to quit. RunAsync sets up the player and the machine and goes through the levels;
 * RunLevel repeats tries on the machine until each streak stage has its number or the spare tries
 * run out. The loops share mIsRunning as their switch: Stop and OnQuit clear it, and no further
 * try begins.
 */
#include "autotest/runner/AutoTestMgr.h"

#include "board/model/BoardEvents.h"
#include "board/pipeline/EcsController.h"
#include "engine/assets/Assets.h"
#include "engine/async/Wait.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/ReadNumber.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "level/ABTestMgr.h"
#include "level/EliminateModule.h"
#include "replay/ATLog.h"
#include "replay/record/OperationRecorderMgr.h"
#include "resources/IResService.h"

#include <cmath>
#include <numeric>
#include <set>

using Engine::Application;
using Engine::Task;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::AutoTestNew::AutoTest {

namespace {

// Below this level all tries go to stage 0, unless WinStreakType is 2.
constexpr int WinStreakBeginLevel = 32;

Eliminate::Autoplay& Autoplay() {
    return Eliminate::EcsController::MainEnv()->Game.Autoplay;
}

std::string GetLevelDifficultTag(int pLevel) {
    switch (ABTestMgr::Instance()->GetLevelType(pLevel)) {
        case 1: return "普通关卡";
        case 2: return "困难关卡";
        case 3: return "超难关卡";
        default: return "未知";
    }
}

int Share(float pShare, int pCount) {
    // Rounds to the nearest whole number, with halves going to the even one in the default
    // rounding mode: 0.25 of 10 is 2.5 and gives 2.
    return static_cast<int>(std::nearbyint(pShare * static_cast<float>(pCount)));
}

}  // namespace

// ---- From the command line

void AutoTestMgr::OnWake() {
    // The run goes through many levels, so this object must outlast the scene it started in.
    Owner().KeepAcrossScenes();
}

void AutoTestMgr::OnStart() {
    const std::vector<std::string>& arguments = Application::Get().Arguments;
    const auto option = std::ranges::find(arguments, "--autotest");
    if (option != arguments.end()) {
        StartRoutine(RunFromCommandLine(option[1]));
    }
}

void AutoTestMgr::OnUpdate() {
    if (mIsRunning && mSettings.IsAutoGenerateLevelResConfig) {
        mResCounter.Look();
    }
}

void AutoTestMgr::OnQuit() {
    // The routines stop first, so RunLevel can no longer reach its own SaveReport. If a run was
    // under way, the tries of its current level are saved here instead.
    StopRoutines();
    if (std::exchange(mIsRunning, false)) {
        SaveReport();
    }
    mMachine = nullptr;
}

Task<> AutoTestMgr::RunFromCommandLine(std::string pFile) {
    co_await UntilInHall();
    co_await Engine::Seconds(5);
    // Stays true unless the run gets to its end, so an unreadable file or an exception counts as a
    // failure.
    bool hasFailed = true;
    try {
        const auto text = Engine::ReadFile(pFile);
        if (!text) {
            throw std::runtime_error("The file cannot be read");
        }
        AutoTestSettings settings;
        const Engine::DataFile file(*text, pFile);
        Engine::Fields::Read(file.Root(), settings);
        co_await RunAsync(settings);
        // A single valid try is enough for success. Having no valid try is a failure only if some
        // were planned.
        hasFailed = GetLevelList().empty() || (mTryCount == 0 && mTotalTryCount > 0);
    } catch (...) {
        Engine::Log::CurrentException("--autotest " + pFile);
    }
    // Keeps a failure that was already noted elsewhere.
    Application::Get().HasFailed |= hasFailed;
    Application::Get().QuitRequested = true;
}

// ---- A run

Task<> AutoTestMgr::RunAsync(AutoTestSettings pSettings) {
    if (mIsRunning) {
        ATLog::Error("AutoTestMgr 正在运行中，请勿重复运行！");
        co_return;
    }
    const std::string config = pSettings.WinStreakConfigAsset;
    const Engine::DataFile streaks(ZelFramework::Core::IResService::LoadText(config).value_or(""), config);
    mWinStreakConfig.clear();
    // The outer key is the first level of a band, which lasts until the next key; the inner one
    // names a stage and gives its share of the tries.
    for (const auto& [level, shares] : streaks.Root().Members()) {
        for (const auto& [stage, share] : shares.Members()) {
            mWinStreakConfig[Engine::RequireNumber<int>(level)][stage] = share.As<float>();
        }
    }
    mSettings = std::move(pSettings);
    // Overrides the settings just taken over. Type 1 with a LoopCount of 1 makes
    // GetWinStreakLoopCount plan one try per level, at stage 0.
    if (mSettings.IsAutoGenerateLevelResConfig) {
        mSettings.WinStreakType = mSettings.LoopCount = 1;
        mSettings.IsEnableView = true;
    }
    if (mSettings.Player == "LookAhead") {
        mPlayer = std::make_unique<LookAheadPlayer>(mSettings.Seed);
    } else if (mSettings.Player == "Casual") {
        mPlayer = std::make_unique<CasualPlayer>(mSettings.Seed);
    } else if (mSettings.Player == "Model") {
        auto brain = std::make_unique<AIBrain>(JxAIInference::Load(), mSettings.Seed);
        brain->Strategy = mSettings.Strategy;
        brain->Temperature = mSettings.Temperature;
        // Raised to 1 before the cast, as a negative number would turn into a huge size_t.
        brain->TopN = static_cast<size_t>(std::max(mSettings.TopN, 1));
        mPlayer = std::move(brain);
    } else {
        // Thrown before mIsRunning is set, so a wrong name does not leave a run marked as under
        // way.
        throw std::invalid_argument("there is no player " + mSettings.Player);
    }
    mMachine = std::make_unique<AutoTestMachine>();
    const std::vector<int> levels = GetLevelList();
    if (levels.empty()) {
        ATLog::Error("AutoTestMgr 无有效关卡");
    }
    // All tries are planned ahead, for the progress line in RunLevel and the exit check in
    // RunFromCommandLine. Three levels below 32 with a LoopCount of 100 make 300, unless
    // WinStreakType says otherwise.
    mTryCount = mTotalTryCount = 0;
    for (int level : levels) {
        const Counts counts = GetWinStreakLoopCount(level);
        mTotalTryCount += std::accumulate(counts.begin(), counts.end(), 0);
    }
    mStartTime = MachineTime();
    mIsRunning = Autoplay().IsTesting = Autoplay().PlaysOnAfterSuccess = true;
    for (int level : levels) {
        if (mIsRunning) {
            co_await RunLevel(level);
        }
    }
    Autoplay().IsTesting = Autoplay().PlaysOnAfterSuccess = false;
    ATLog::Debug("[AutoTestMgr] 自动跑关结束");
    // Reads and clears the switch at once. If it was already false, Stop was called, and the
    // reports of a run cut short do not go to the pipeline.
    const bool isStopped = !std::exchange(mIsRunning, false);
    if (!isStopped && !mSettings.Pipeline.Program.empty()) {
        auto pipeline = mSettings.Pipeline.Run(mSettings.OutFolder, levels, mStartTime);
        co_await pipeline;
    }
}

void AutoTestMgr::Stop() {
    // While mIsRunning is true there is a machine to stop. Its try becomes invalid, and RunLevel
    // then leaves its loop.
    if (std::exchange(mIsRunning, false)) {
        mMachine->Stop();
        ATLog::Debug("[AutoTestMgr] 请求停止自动跑关...");
    }
}

std::vector<int> AutoTestMgr::GetLevelList() const {
    // The set sorts the levels and drops duplicates, and the black list is applied last, so it
    // wins. The range 1 to 5, a white list of 3 and 9 and a black list of 4 give 1, 2, 3, 5, 9.
    std::set<int> levels(mSettings.LevelWhiteList.begin(), mSettings.LevelWhiteList.end());
    for (const auto& [first, last] : mSettings.LevelRanges) {
        for (int level = first; level <= last; ++level) {
            levels.insert(level);
        }
    }
    for (int level : mSettings.LevelBlackList) {
        levels.erase(level);
    }
    return {levels.begin(), levels.end()};
}

AutoTestMgr::Counts AutoTestMgr::GetWinStreakLoopCount(int pLevel) const {
    Counts counts{};
    if (mSettings.WinStreakType == 2) {
        counts.back() = mSettings.LoopCount;
    } else if (mSettings.WinStreakType == 1 || pLevel < WinStreakBeginLevel) {
        // Finds the last band that begins at or before the level: with keys 32 and 100, level 75
        // uses 32. A level before the first key gets no tries at all.
        counts.front() = mSettings.LoopCount;
    } else if (const auto next = mWinStreakConfig.upper_bound(pLevel); next != mWinStreakConfig.begin()) {
        for (const auto& [stage, share] : std::prev(next)->second) {
            // The last character of the stage's name is its index. A share of 0.05 of 100 tries is
            // 5, which the default minimum raises to 10, so the sum can exceed LoopCount.
            counts.at(static_cast<size_t>(stage.back() - '0')) =
                std::max(mSettings.MinStreakLoopCount, Share(share, mSettings.LoopCount));
        }
    }
    return counts;
}

Task<> AutoTestMgr::RunLevel(int pLevel) {
    constexpr int LeastRepeats = 20;
    Counts counts = GetWinStreakLoopCount(pLevel);
    const int total = std::accumulate(counts.begin(), counts.end(), 0);
    // One allowance for all stages of the level: 100 planned tries give 20 repeats, 300 give 60,
    // and a single one still gives 20.
    int repeats = std::max(LeastRepeats, Share(0.2f, total));  // of tries that have failed
    mReport = {.LevelTryInfo = {.Level = pLevel,
                                .EditorLevel = ABTestMgr::Instance()->GetLevelEditorId(pLevel),
                                .DifficultTag = GetLevelDifficultTag(pLevel),
                                .AgentName = mPlayer->GetAIName()}};
    const AutoTestMachine::Way way = {.Speed = mSettings.Speed,
                                      .EnableView = mSettings.IsEnableView,
                                      .EnableDDA = !mSettings.IsForbidDDA,
                                      .StepAdjust = mSettings.StepAdjust,
                                      .ExpectedStepCount = mSettings.ExpectedStepCount};
    // Seed 1 and level 45 start at 145000, so the first try gets 145001. A repeated try takes the
    // next seed too, as the same one would bring the same board. Levels share no seeds up to 1000
    // tries each.
    for (int i = 0, seed = mSettings.Seed * 100'000 + pLevel * 1000; i < total && mIsRunning; ++i) {
        // Asks for the first stage that still lacks tries.
        const auto stage = std::ranges::find_if(counts, [](int pLeft) { return pLeft > 0; });
        Autoplay().WinStreakStage = stage == counts.end() ? 0 : static_cast<int>(stage - counts.begin());
        Autoplay().Seed = ++seed;
        auto playing = mMachine->RunAsync(mReport.LevelTryInfo, way, *mPlayer);
        std::optional<AutoTestResultDetail> detail = co_await playing;
        if (detail) {
            // The key becomes the name of the saved file, which may carry a number, so that the
            // report points to the right record. Failed tries are saved and listed as well.
            detail->Key = SaveOperationData(*detail);
            mReport.ListArray.at(static_cast<size_t>(detail->WinStreak)).push_back(*detail);
        }
        if (detail && detail->IsValid) {
            // Goes by the stage that the level reported when it began, not by the one asked for
            // above.
            --counts[static_cast<size_t>(detail->WinStreak)];
            // Only valid tries count towards the progress.
            ++mTryCount;
        } else if (repeats > 0) {
            --repeats;
            // Undoes the loop's own step, so this try is made again. Once the repeats are spent,
            // each failure uses up a planned try, which keeps the loop finite.
            --i;
        }
    }
    SaveReport();
    if (const std::string counts = mPlayer->TakeCounts(); !counts.empty()) {
        Engine::Log::Info("[AutoTestMgr] " + std::to_string(pLevel) + ": " + counts);
    }
    if (mSettings.IsAutoGenerateLevelResConfig) {
        SaveLevelResConfig(mReport.LevelTryInfo);
    }
    // The mean time of a valid try, multiplied by those left: 10 tries in 50 seconds with 90 to go
    // give 450 seconds.
    const double remaining =
        (MachineTime() - mStartTime) / std::max(mTryCount, 1) * std::max(mTotalTryCount - mTryCount, 0);
    Engine::Log::Info("[AutoTestMgr] " + std::to_string(mTryCount) + " / " + std::to_string(mTotalTryCount) + ", " +
                      MachineTimeAfter(remaining));
}

void AutoTestMgr::SaveReport() const {
    // Types 1 and 2 plan tries for a single stage, whose index is passed on; other types pass -1.
    const int onlyStage = mSettings.WinStreakType == 1 ? 0 : mSettings.WinStreakType == 2 ? 3 : -1;
    mReport.Save(mSettings.OutFolder, onlyStage);
}

void AutoTestMgr::SaveLevelResConfig(const LevelTryInfo& pInfo) {
    const std::filesystem::path folder = std::filesystem::path(mSettings.OutFolder) / "ResConfig";
    if (mResCounter.Save(folder, pInfo.Level, pInfo.EditorLevel)) {
        ATLog::Debug("[AutoGenerateLevelResConfig] 成功生成关卡资源配置数据: {0}", pInfo.Level);
        ZelDriver::GlobalEventSvc->Publish(ZelFramework::AutoTestEvent::OnAutoGenerateLevelResConfig, pInfo.Level);
    } else {
        ATLog::Fail("[AutoGenerateLevelResConfig] {0} cannot be written", folder.string());
    }
}

/// Two tries that began in the same second have the same key. Returns the file's name.
std::string AutoTestMgr::SaveOperationData(const AutoTestResultDetail& pDetail) const {
    const std::filesystem::path folder =
        std::filesystem::path(mSettings.OutFolder) / "RecordableData" / std::to_string(pDetail.Level);
    std::filesystem::path path = folder / pDetail.Key;
    // Takes the first free name: the key itself, then the key with _1, _2 and so on, so no earlier
    // record is overwritten.
    for (int number = 1; std::filesystem::exists(path); ++number) {
        path = folder / (pDetail.Key + "_" + std::to_string(number));
    }
    const std::string& text = EliminateModule::Instance().Recorder->GetDataString();
    // An empty key or an empty record is left out without an error. A failed write is logged, and
    // the name is returned all the same.
    if (!pDetail.Key.empty() && !text.empty() && !Engine::WriteFile(path, text)) {
        ATLog::Fail("AutoTestMgr SaveOperationDataAsync error! key: {0}, folder: {1}", pDetail.Key, folder.string());
    }
    return path.filename().string();
}

}  // namespace Tolvar::AutoTestNew::AutoTest
