#pragma once

#include "telemetry/tracker/EventData.h"

#include <deque>
#include <filesystem>
#include <mutex>
#include <optional>

struct sqlite3;
struct sqlite3_stmt;

namespace KELV_SDK {

/// The database in which events wait until they are sent, and where the tracker keeps its small things. What is queued
/// is written when somebody calls ExecuteOperations(), usually the worker. Usable from several threads; nothing throws.
///
/// A database that proves damaged is replaced by an empty one. When it cannot be opened for another reason it stays as
/// it is, and this one is not open.
class SQLiteManager {
public:
    /// The file lies in the persistent folder.
    explicit SQLiteManager(std::string_view pName);
    SQLiteManager(const SQLiteManager&) = delete;
    ~SQLiteManager() { CloseDatabase(); }
    bool IsOpen() const { return mDatabase; }

    // ---- Written later, in this order. An event that is there already is not written again.

    void EnqueueInsert(SQLiteEventData pEvent);
    void EnqueueDelete(SessionType pType, std::string pUuid);
    /// Nothing deletes it. Of several values for one key only the last is written.
    void EnqueueSimpleData(SimpleDataType pKey, std::optional<std::string> pValue);
    /// Inserts up to 100 events, all or none. True when it can go on at once. An insert that fails three times is
    /// dropped; what has been deleted must not come back, so that is tried for as long as it takes.
    bool ExecuteOperations();
    void DrainAllPendingOperations();

    // ---- At once

    /// The events in the order in which they came.
    std::vector<SQLiteEventData> GetAllData(SessionType pType);
    SimpleData GetSimpleData();
    /// Where there are more events of a kind than this, the oldest go, at least 20 of them.
    void EnsureDatabaseSize(int64_t pMaxRowCount);
    int64_t GetRowCount(SessionType pType);
    void DeleteAllData();
    /// Writes what is queued before.
    void CloseDatabase();

private:
    struct Operation {
        bool IsInsert;
        SQLiteEventData Event;  // for a delete only its type and uuid
        int SqlFailureCount = 0;
    };
    using Changes = std::map<SimpleDataType, std::optional<std::string>>;
    struct Statement;
    using Binding = std::variant<int64_t, std::string_view>;

    void Open(const std::filesystem::path& pFile);
    void Close();
    void Execute(const Operation& pOperation);
    void Write(const Changes& pChanges);
    void Run(const std::string& pSql, std::initializer_list<Binding> pValues = {});
    Statement Query(const std::string& pSql, std::initializer_list<Binding> pValues = {});
    template <class Work>
    void Guarded(std::string_view pWhat, Work pWork);

    std::recursive_mutex mMutex;  // of the connection
    sqlite3* mDatabase = nullptr;
    std::map<std::string, sqlite3_stmt*, std::less<>> mStatements;  // by their text; prepared once

    std::mutex mQueueMutex;
    std::deque<Operation> mQueue;
    Changes mChanges;
};

}  // namespace KELV_SDK
