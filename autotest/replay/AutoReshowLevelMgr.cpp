/*
 * Picks the records of a batch, replays them one after the other on a single ReshowLevelMachine
 * and sorts what comes back into samples, finished keys and invalid keys. StartReshowLevelBatch
 * chooses the files and starts RunBatch, which awaits ReshowLevelAsync for each; Take then counts
 * and files the result. A single record takes the same way but skips Take, so nothing of it is
 * kept. Stopping a batch is a request in a flag, read between two records.
 */
#include "autotest/replay/AutoReshowLevelMgr.h"

#include "board/pipeline/EcsController.h"
#include "board/view/BoardView.h"
#include "engine/async/Wait.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/NamedEnum.h"
#include "level/EliminateModule.h"
#include "replay/ATLog.h"
#include "replay/record/RecordableOperationData.h"
#include "widgets/dialogs/TipsUtil.h"

using Engine::Task;

namespace Tolvar::AutoTestNew::ReshowLevel {

void AutoReshowLevelMgr::Describe(Engine::Fields& pFields) {
    pFields("isEnable", IsEnable);
    pFields("speed", Speed);
    pFields("isEnableView", IsEnableView);
    pFields("forbidLevelStateChangeSuccess", ForbidLevelStateChangeSuccess);
    pFields("dataSaveFolder", DataSaveFolder);
    pFields("dataSaveFolderSub", DataSaveFolderSub);
    pFields("levelCountInOneFile", LevelCountInOneFile);
}

void AutoReshowLevelMgr::OnWake() {
    sInstance = this;
    Owner().KeepAcrossScenes();
    ATLog::Open();
    mIsEnableViewLast = IsEnableView;
}

void AutoReshowLevelMgr::OnUpdate() {
    // Acts on the change from off to on, not on each frame with the view on, and needs a board to
    // be there.
    if (std::exchange(mIsEnableViewLast, IsEnableView) != IsEnableView && IsEnableView &&
        Eliminate::EcsController::MainEnv()) {
        EnableBoardView(true, true);
    }
}

void AutoReshowLevelMgr::OnQuit() {
    // Routines end first, because they use the machine and the recorder that go next. The recorder
    // goes before the lists are saved, since its callback adds keys to mRecordData.
    StopRoutines();
    mMachine = nullptr;
    mLevelStateDataRecorder = nullptr;
    SaveLists();
    ATLog::Close();
}

// ---- Batches

bool AutoReshowLevelMgr::StartReshowLevelBatch(const std::string& pReadFolder, LevelRange pLevels,
                                               std::string pOutFolder) {
    // A second start during a batch also asks that batch to stop. A single replay under way makes
    // the start fail too, but plays on, as StopBatch does nothing without a batch.
    if (mIsRunningBatch || mIsRequestStopBatch || IsRunningMachine()) {
        ATLog::Warning("[AutoReshowLevel] 停止回放中, 请等待...");
        StopBatch();
        return false;
    }
    const std::filesystem::path folder = RecordableOperationDataLoader::Folder() / pReadFolder;
    std::vector<std::filesystem::path> files;
    if (pLevels.IsAll()) {
        files = RecordableOperationDataLoader::GetFilesSortByLevel(folder);
    }
    // Each level has a folder named by its number: 1,3 reads the folders 1, 2 and 3.
    for (int level = pLevels.First; !pLevels.IsAll() && level <= pLevels.Last; ++level) {
        std::ranges::move(RecordableOperationDataLoader::GetFilesSortByLevel(folder / std::to_string(level)),
                          std::back_inserter(files));
    }
    std::set<std::string> keys;
    // The same file name in two level folders leaves fewer keys than files, say 4 for 5, and the
    // batch is refused.
    for (const std::filesystem::path& file : files) {
        keys.insert(file.filename().string());
    }
    if (files.empty() || keys.size() < files.size()) {  // the lists tell records by their names
        ATLog::Error("[AutoReshowLevel] 获取回放文件失败!");
        return false;
    }
    if (pOutFolder.empty()) {
        pOutFolder = (Engine::Folders::Get().Persistent / DataSaveFolder / DataSaveFolderSub).string();
    }
    // Both lists must exist before the recorder, whose callback writes to mRecordData.
    mRecordData.emplace(pOutFolder);
    mInvalidReshow.emplace(pOutFolder);
    mLevelStateDataRecorder = std::make_unique<LevelStateDataRecorder>(pOutFolder, LevelCountInOneFile,
                                                                       [this](const std::vector<std::string>& pKeys) {
                                                                           for (const std::string& key : pKeys) {
                                                                               mRecordData->Add(key);
                                                                           }
                                                                       });
    if (mRecordData->Count() > 0) {
        std::erase_if(files, [this](const std::filesystem::path& pFile) {
            // The lists hold names without extension, as the machine makes them from the path. If
            // no file is left, the batch still starts and ends at once.
            const std::string key = pFile.stem().string();
            return mRecordData->Contains(key) || mInvalidReshow->Contains(key);
        });
        ATLog::Debug("[AutoReshowLevel] 获取回放文件成功, 跳过已记录关卡: {0}个、无效关卡: {1}个, 剩余: {2}个",
                     mRecordData->Count(), mInvalidReshow->Count(), files.size());
    }
    StartRoutine(RunBatch({files.begin(), files.end()}));
    return true;
}

// The files come by value, because the routine outlives the call that started it.
Task<> AutoReshowLevelMgr::RunBatch(std::vector<std::string> pFiles) {
    mIsRunningBatch = true;
    TotalCount = static_cast<int>(pFiles.size());
    SuccessCount = FailCount = 0;
    for (const std::string& file : pFiles) {
        // The record under way is played to its end; a stop takes effect here, before the next
        // one.
        if (mIsRequestStopBatch) {
            break;
        }
        co_await ReshowLevelAsync(file);
    }
    mLevelStateDataRecorder = nullptr;  // once its files are complete
    SaveLists();
    mIsRunningBatch = false;
    // Clears the request along with reading it, for StartReshowLevelBatch refuses new batches as
    // long as it stands.
    const bool isStopped = std::exchange(mIsRequestStopBatch, false);
    ATLog::Debug(isStopped ? "[AutoReshowLevel] 回放停止! 回放成功: {0}, 回放失败: {1}"
                           : "[AutoReshowLevel] 回放完成, 回放成功: {0}, 回放失败: {1}",
                 SuccessCount, FailCount);
    if (isStopped) {
        co_await BackToHall();
    } else {
        OnSingleLevelCompleted.RemoveAll();
        Engine::Application::Get().QuitRequested = true;
    }
}

Task<> AutoReshowLevelMgr::BackToHall() {
    EliminateModule::Instance().BackToGameHall();
    co_await UntilInHall();
    // The view comes back whatever IsEnableView says, as the replay may have run without it.
    EnableBoardView(true, true);
}

void AutoReshowLevelMgr::StopBatch() {
    if (mIsRequestStopBatch) {
        ATLog::Warning("[AutoReshowLevel] 停止回放中, 请等待...");
    } else if (mIsRunningBatch) {
        mIsRequestStopBatch = true;
        ATLog::Debug("[AutoReshowLevel] 请求停止回放...");
    }
}

void AutoReshowLevelMgr::SaveLists() const {
    // Both lists are made together, so one check does for both. Before the first batch there is
    // nothing to save.
    if (mRecordData) {
        mRecordData->Save();
        mInvalidReshow->Save();
    }
}

// ---- A record

void AutoReshowLevelMgr::StartReshowLevel(std::string pKey) {
    if (IsRunningMachine()) {
        ATLog::Warning("[AutoReshowLevel] 正在回放! 请等待!");
    } else {
        StartRoutine(ReshowSingleLevel(std::move(pKey)));
    }
}

void AutoReshowLevelMgr::StopReshowLevel() const {
    if (IsRunningMachine()) {
        mMachine->Stop();
    }
}

Task<> AutoReshowLevelMgr::ReshowSingleLevel(std::string pKey) {
    co_await ReshowLevelAsync(std::move(pKey));
    co_await BackToHall();
}

Task<> AutoReshowLevelMgr::ReshowLevelAsync(std::string pKey) {
    bool& playsOn = Eliminate::EcsController::MainEnv()->Game.Autoplay.PlaysOnAfterSuccess;
    // During the replay IsEnable alone decides; afterwards ForbidLevelStateChangeSuccess must be
    // on as well. With the first on and the second off, this is true for the replay and false
    // after it.
    playsOn = IsEnable;
    // Made at the first replay and kept for the following ones, since its constructor subscribes
    // to the events of the running level.
    if (!mMachine) {
        mMachine = std::make_unique<ReshowLevelMachine>();
    }
    auto replay = mMachine->RunAsync(std::move(pKey), Speed, IsEnableView);
    ReshowLevelMachine::Result result = co_await replay;
    playsOn = IsEnable && ForbidLevelStateChangeSuccess;
    ATLog::Debug("[AutoReshowLevel] 回放结果: {0}", result.ToString());
    if (mIsRunningBatch) {
        Take(std::move(result));
    } else if (!result.IsValid) {
        TipsUtil::Show("回放失败: " + Engine::NameOf(result.InvalidReason));
    }
}

void AutoReshowLevelMgr::Take(ReshowLevelMachine::Result pResult) {
    constexpr int BetweenSaves = 100;
    ++(pResult.IsValid ? SuccessCount : FailCount);
    if (!pResult.IsValid) {
        // When AddSample returns true, the key is not listed here but left to the recorder's
        // callback. Only the boards are moved away, so the key can still be read after the call.
        mInvalidReshow->Add(pResult.Key, Engine::NameOf(pResult.InvalidReason));
    } else if (!mLevelStateDataRecorder->AddSample(std::move(pResult.LevelStateDatas))) {
        mRecordData->Add(pResult.Key);
    }
    // Saves at 100, 200 and so on; one count has just gone up, so it cannot be 0 here.
    if (GetFinishedCount() % BetweenSaves == 0) {
        SaveLists();
    }
    OnSingleLevelCompleted(TotalCount, GetFinishedCount());
}

}  // namespace Tolvar::AutoTestNew::ReshowLevel
