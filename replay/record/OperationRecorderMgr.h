#pragma once

#include "replay/record/RecordableOperationData.h"

#include <fstream>
#include <mutex>
#include <set>

namespace Engine {
struct LogEntry;
}
namespace ZelFramework::Core {
class EventService;
}

namespace Tolvar {

/// Writes down how the player's level goes, operation by operation as they happen, so that it can be shown again, and
/// gone on with when the program is stopped in it:
///
///     recorder.EnableSave = true;
///     recorder.InitData(level, seed);        // the board is built
///     recorder.SaveDDAData(false, 0);        // from here on operations count
///     recorder.ReleaseSaver();               // the level is left
///
/// When an error is logged during a level, the record is sent to the developers.
class OperationRecorderMgr {
public:
    struct ErrorReport {
        std::string Version, Uid, Key, Text;
    };
    struct Game {
        std::function<std::string()> GetUid, GetVersion;
        std::function<int(int pLevel)> GetLevelEditorId;
        std::function<void(ErrorReport)> Upload = [](const ErrorReport&) {};  ///< from any thread
        std::function<void()> MakeRoom = [] {};  ///< on the disk, where a record cannot begin
    };
    OperationRecorderMgr(ZelFramework::Core::EventService& pBoardEvents, Game pGame);
    ~OperationRecorderMgr();
    OperationRecorderMgr(const OperationRecorderMgr&) = delete;

    bool Enable = true;         ///< at all
    bool EnableSave = false;    ///< the level that is played
    bool EnableReshow = false;  ///< Data is done to the board again

    /// What is written, or was loaded to be shown.
    RecordableOperationData Data;
    /// False, and nothing is shown again, when there is no such record.
    bool TryLoadData(const std::string& pKey) { return LoadData(pKey, Data); }
    bool LoadData(const std::string& pKey, RecordableOperationData& pData);
    /// The key of the record that is being written; empty when there is none.
    const std::string& GetCurKey() const { return mReport.Key; }

    /// False also when the disk is full: what is played from then on is in no record.
    bool IsWriting() const { return mDataWriter.is_open(); }

    void InitData(int pLevel, int pRandSeed);
    void SaveDDAData(bool pEnableDDA, int pDDAIndex, bool pIsSuperRainbow = false);
    /// Begins a record for a level that goes on from another one.
    void RecoverData(const RecordableOperationData& pOld);
    void ReleaseSaver();
    /// All that was written since then.
    const std::string& GetDataString() const { return mReport.Text; }

private:
    using Value = ZelFramework::Value;
    void OnOperation(int pEventId, const Value& pItem, const Value&);
    void OnLevelBefore(int, const Value&, const Value&);
    void OnLevelEnd(int, const Value& pState, const Value&);
    void OnReceiveLogMsg(const Engine::LogEntry& pEntry);
    void InitSave(int pLevel, int pRandSeed);
    void UpdateData(Eliminate::RecordableOperationDataItem pItem);
    void Save(const Eliminate::RecordableOperationDataItem& pItem);
    template <class T>
    void Write2File(const T& pContent);
    bool MaySave() const;

    ZelFramework::Core::EventService& mBoardEvents;
    const Game mGame;
    std::ofstream mDataWriter;
    bool mBaseDataSaveCompleted = false;
    int mLogListener = 0;

    // Read by whoever logs an error, on any thread. The main thread alone changes the report, and reads it without it.
    std::mutex mMutex;
    ErrorReport mReport;                              // of the record that is being written
    std::set<std::string, std::less<>> mErrorLogSet;  // each error of a level counts once
    int mErrorIndex = 0;                              // uploads in this level
    bool mEnableUploadErrorOpData = false;
};

}  // namespace Tolvar
