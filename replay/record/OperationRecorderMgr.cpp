/*
 * Records a level's operations as lines of text, so that they can be played again, and attaches
 * them to error reports. InitData or RecoverData opens a file and writes its first lines,
 * SaveDDAData completes that header, and from then on board events pass through UpdateData and
 * Save into the file and a copy in memory. A log listener uploads this copy when an error is
 * logged during a level. The mutex guards the copy and the error bookkeeping, not the file.
 */
#include "replay/record/OperationRecorderMgr.h"

#include "board/model/BoardEvents.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"

using ZelFramework::EliminateEvent;
using ZelFramework::HLog;

namespace Tolvar {

using namespace Eliminate;
using enum RecordableOperationDataType;

namespace {

// Per level: OnLevelBefore sets the count back to 0.
constexpr int MAX_ERROR_UPLOAD_COUNT = 10;

/// A player's id comes from outside, and becomes a part of paths and keys.
std::string NameFor(std::string pUid) {
    // Underscores are replaced as well, which leaves them as separators in the key: "ab_1@x"
    // becomes "ab-1-x". The letter is taken as unsigned because isalnum is undefined for negative
    // values.
    std::ranges::replace_if(
        pUid, [](unsigned char pLetter) { return pLetter > 127 || !std::isalnum(pLetter); }, '-');
    return pUid;
}

}  // namespace

OperationRecorderMgr::OperationRecorderMgr(ZelFramework::Core::EventService& pBoardEvents, Game pGame)
    : mBoardEvents(pBoardEvents), mGame(std::move(pGame)) {
    // Subscribes by name prefix, so a new enumerator that begins with it is recorded without a
    // change here.
    Engine::VisitEnumerators<EliminateEvent::Id>([&](std::string_view pName, int pId) {
        if (pName.starts_with("Eli_Recordable_")) {
            mBoardEvents.Subscribe<&OperationRecorderMgr::OnOperation>(pId, *this);
        }
    });
    mBoardEvents.Subscribe<&OperationRecorderMgr::OnLevelBefore>(EliminateEvent::Eli_Level_OnBefore, *this);
    mBoardEvents.Subscribe<&OperationRecorderMgr::OnLevelEnd>(EliminateEvent::Eli_Level_OnEnd, *this);
    mLogListener = Engine::Log::AddListener([this](const Engine::LogEntry& pEntry) { OnReceiveLogMsg(pEntry); });
}

OperationRecorderMgr::~OperationRecorderMgr() {
    // The listener captures this and must not outlive it.
    Engine::Log::RemoveListener(mLogListener);
    mBoardEvents.UnsubscribeByTarget(this);
}

bool OperationRecorderMgr::LoadData(const std::string& pKey, RecordableOperationData& pData) {
    const bool isLoaded = RecordableOperationDataLoader::Load(pKey, pData);
    if (!isLoaded) {
        HLog::Warning("LoadData {0} error!", pKey);
        EnableReshow = false;
    }
    return isLoaded;
}

// ---- Writing

bool OperationRecorderMgr::MaySave() const {
    return Enable && EnableSave;
}

// Once an operation has been missed, the file stays closed and later ones are dropped until
// InitSave opens another.
void OperationRecorderMgr::OnOperation(int, const Value& pItem, const Value&) {
    if (MaySave()) {
        UpdateData(*pItem.As<std::shared_ptr<RecordableOperationDataItem>>());
    } else {
        mDataWriter.close();  // played again without this one, later ones would lead elsewhere
    }
}

/// Only what a kind needs to be done again.
void OperationRecorderMgr::UpdateData(RecordableOperationDataItem pItem) {
    switch (pItem.DataType) {
        case Swap:
        case AddStep: return Save(pItem);
        case SetDDA:
            // One difficulty item can become several lines, each saved as an operation of its own.
            for (const RecordableOperationDataItem& line : SplitDifficulty(pItem)) {
                Save(line);
            }
            return;
        case ReleaseCharge:
        case UsePropEffectShuffleDice: return Save({pItem.Frame, pItem.DataType, {}, {}});
        default: Save({pItem.Frame, pItem.DataType, pItem.Pos1, {}});
    }
}

void OperationRecorderMgr::Save(const RecordableOperationDataItem& pItem) {
    // Before the header is complete an operation would land among its lines, so it is dropped.
    if (mBaseDataSaveCompleted) {
        Write2File(RecordableOperationDataLoader::LinkData(pItem));
    }
}

/// Writes at once: the program may be stopped at any moment.
template <class T>
void OperationRecorderMgr::Write2File(const T& pContent) {
    if (!mDataWriter.is_open()) {
        return;
    }
    std::ostringstream line;
    line << pContent << '\n';
    // The flush is part of the test, so a failed write shows here and not at some later line. The
    // copy in memory grows only with what was written.
    if (mDataWriter << line.str() << std::flush) {
        // Held for the append alone; the error below is logged without it, because the log
        // listener takes the same mutex.
        const std::lock_guard lock(mMutex);
        mReport.Text += line.str();
    } else {
        mDataWriter.close();
        HLog::Error("RecorderDataLoader Write2File error! \nException:{0}", "the disk may be full");
    }
}

void OperationRecorderMgr::InitSave(int pLevel, int pRandSeed) {
    const int64_t seconds = Engine::Clock::UtcSeconds();
    const std::string uid = NameFor(mGame.GetUid());
    // For example, uid "ab-1", level 12, editor id 340 and second 1700000000 give
    // "ab-1_12_340_1700000000".
    Data.Key = uid + "_" + std::to_string(pLevel) + "_" + std::to_string(mGame.GetLevelEditorId(pLevel)) + "_" +
               std::to_string(seconds);
    Data.Version = mGame.GetVersion();
    {
        const std::lock_guard lock(mMutex);
        // Emptied before the first write, since Write2File appends to it.
        mReport = {Data.Version, uid, Data.Key, ""};
    }
    Data.Level = pLevel;
    Data.RandSeed = pRandSeed;

    std::error_code error;
    std::filesystem::create_directories(RecordableOperationDataLoader::Folder(), error);
    mBaseDataSaveCompleted = false;
    const auto begin = [this] {
        mDataWriter = std::ofstream(RecordableOperationDataLoader::Folder() / Data.Key);
        // The key is the first line and also the test whether the disk takes anything: on failure
        // Write2File closes the stream.
        Write2File(Data.Key);
        return IsWriting();
    };
    if (!begin()) {
        // One more attempt after asking the game for room. If that fails too, the writes below
        // find a closed stream and do nothing.
        mGame.MakeRoom();
        begin();
    }
    // One value per line in a fixed order; SaveDDAData adds the last two of the header.
    Write2File(Data.Version);
    Write2File(Data.Level);
    Write2File(Data.RandSeed);
    Write2File(Engine::Device::Get().ScreenWidth);
    Write2File(Engine::Device::Get().ScreenHeight);
}

void OperationRecorderMgr::InitData(int pLevel, int pRandSeed) {
    if (MaySave()) {
        Data.Datas.clear();
        InitSave(pLevel, pRandSeed);
    } else {
        const std::lock_guard lock(mMutex);
        mReport.Key.clear();
    }
}

// Must follow InitSave, and ends the header. The flag is set before the super rainbow is saved, as
// Save would otherwise drop it.
void OperationRecorderMgr::SaveDDAData(bool pEnableDDA, int pDDAIndex, bool pIsSuperRainbow) {
    Write2File(pEnableDDA ? 1 : 0);
    Write2File(pDDAIndex);
    mBaseDataSaveCompleted = true;
    if (pIsSuperRainbow) {
        Save(RecordableOperationData::SuperRainbow);
    }
}

// Copies an earlier record into a new file under a new key, header first, then its items as they
// stand. pOld must not be this object's own Data, whose items are cleared before they would be
// read.
void OperationRecorderMgr::RecoverData(const RecordableOperationData& pOld) {
    if (!MaySave()) {
        return;
    }
    Data.Datas.clear();
    InitSave(pOld.Level, pOld.RandSeed);
    SaveDDAData(pOld.EnableDDA, pOld.DDAIndex, pOld.IsSuperRainbow);
    for (const RecordableOperationDataItem& item : pOld.Datas) {
        Save(item);
    }
}

void OperationRecorderMgr::ReleaseSaver() {
    mDataWriter.close();
    const std::lock_guard lock(mMutex);
    // With an empty text, errors are no longer uploaded until another record begins.
    mReport = {};
}

// ---- Errors

void OperationRecorderMgr::OnLevelBefore(int, const Value&, const Value&) {
    const std::lock_guard lock(mMutex);
    mErrorLogSet.clear();
    mErrorIndex = 0;
    mEnableUploadErrorOpData = true;
}

void OperationRecorderMgr::OnLevelEnd(int, const Value& pState, const Value&) {
    // Running out of moves leaves uploads enabled.
    if (pState.As<LevelState>() != LevelState::NoStep) {  // who has no moves may still buy some
        const std::lock_guard lock(mMutex);
        mEnableUploadErrorOpData = false;
    }
}

/// Logs nothing while it holds the lock: that would lead here again.
void OperationRecorderMgr::OnReceiveLogMsg(const Engine::LogEntry& pEntry) {
    if (pEntry.Level < Engine::LogLevel::Error) {
        return;
    }
    ErrorReport report;
    {
        const std::lock_guard lock(mMutex);
        // The insertion is tested last, so a text is remembered only if it is really going to be
        // uploaded. The same text goes out once per level, and after ten different ones nothing
        // more does.
        if (!mEnableUploadErrorOpData || mErrorIndex == MAX_ERROR_UPLOAD_COUNT || mReport.Text.empty() ||
            !mErrorLogSet.emplace(pEntry.Text).second) {
            return;
        }
        ++mErrorIndex;
        // A copy taken under the lock, so that the upload can run without it while recording goes
        // on.
        report = mReport;
    }
    mGame.Upload(std::move(report));
}

}  // namespace Tolvar
