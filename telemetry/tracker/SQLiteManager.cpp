/*
 * Keeps events and small key-value data in an SQLite file. Writes are first collected in memory
 * under mQueueMutex, so whoever enqueues does not wait for the disk; ExecuteOperations later takes
 * a batch and writes it in one transaction under mMutex. Where both locks are needed, mMutex is
 * taken first. Reads and clean-up go straight to the database through Guarded and do not see what
 * is still queued. SQL errors travel as SqlError inside and end as log lines at the public
 * methods.
 */
#include "telemetry/tracker/SQLiteManager.h"

#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "framework/util/Format.h"

#include <sqlite3.h>

#include <algorithm>

using Engine::Log;
using ZelFramework::Format;

namespace KELV_SDK {
namespace {

constexpr int MaxSqlWriteAttempts = 3;
constexpr std::ptrdiff_t MostInAPass = 100;
constexpr int64_t LeastDeleted = 20;

// Table names cannot be bound as values, so they are joined into the SQL text; they come from
// these constants and not from event data.
constexpr const char* TableOf(SessionType pType) {
    return pType == SessionType::default_session ? "SQLiteEventData" : "SQLiteSessionEventData";
}

// Copies SQLite's message at once, because the next call on the connection may overwrite it and
// Close() ends it. The mask reduces an extended code to its primary one: 267 & 0xFF is 11,
// SQLITE_CORRUPT.
struct SqlError : std::runtime_error {
    SqlError(sqlite3* pDatabase, int pCode)
        : std::runtime_error(pDatabase ? sqlite3_errmsg(pDatabase) : sqlite3_errstr(pCode)), Code(pCode & 0xFF) {}
    bool IsDamage() const { return Code == SQLITE_CORRUPT || Code == SQLITE_NOTADB; }
    const int Code;
};

void DeleteFiles(const std::filesystem::path& pFile) {
    // The write-ahead log and its index must go too, or SQLite could apply old pages to the new
    // file. A file that does not exist is no error for remove. The connection has to be closed
    // before.
    for (const char* end : {"", "-wal", "-shm"}) {
        std::filesystem::path file = pFile;
        file += end;
        std::error_code error;
        std::filesystem::remove(file, error);
        if (error) {
            Log::Error("删除数据库文件失败: " + error.message());
        }
    }
}

}  // namespace

/// A prepared statement that runs. Its database keeps it for the next time.
struct SQLiteManager::Statement {
    sqlite3* Database;
    sqlite3_stmt* Prepared;

    Statement(sqlite3* pDatabase, sqlite3_stmt* pPrepared) : Database(pDatabase), Prepared(pPrepared) {}
    Statement(const Statement&) = delete;
    // The prepared statement lives on in the cache. Without the reset it would hold its read lock,
    // and binding new values to it would fail.
    ~Statement() { sqlite3_reset(Prepared); }

    /// False after the last row.
    bool Next() {
        const int code = sqlite3_step(Prepared);
        if (code != SQLITE_ROW && code != SQLITE_DONE) {
            throw SqlError(Database, code);
        }
        return code == SQLITE_ROW;
    }
    int64_t Number(int pColumn) const { return sqlite3_column_int64(Prepared, pColumn); }
    std::string Text(int pColumn) const {
        // Text first, then its length: fetching the text may convert the value and so change the
        // byte count. NULL becomes an empty string.
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(Prepared, pColumn));
        return text ? std::string(text, static_cast<size_t>(sqlite3_column_bytes(Prepared, pColumn))) : std::string();
    }
};

SQLiteManager::SQLiteManager(std::string_view pName) {
    const std::filesystem::path file = Engine::Folders::Get().Persistent / (std::string(pName) + ".db");
    std::error_code ignored;
    std::filesystem::create_directories(file.parent_path(), ignored);
    // Two tries at most. Damage found in the first one deletes the files and opens again; any
    // other error, or damage in the second, leaves mDatabase null, and the later methods check for
    // that.
    for (const bool isLast : {false, true}) {
        try {
            Open(file);
            return;
        } catch (const SqlError& error) {
            Close();
            if (!error.IsDamage() || isLast) {
                Log::Error(std::string("创建数据库或检查表存在时出错: ") + error.what());
                return;
            }
            Log::Error(std::string("数据库完整性检查失败，将删除并重建本地库，原因:") + error.what());
            DeleteFiles(file);
        }
    }
}

void SQLiteManager::Open(const std::filesystem::path& pFile) {
    const int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_FULLMUTEX;
    // Even a failed open can leave a handle behind. It supplies the error text here, and the
    // constructor's Close() releases it.
    if (const int code = sqlite3_open_v2(pFile.c_str(), &mDatabase, flags, nullptr); code != SQLITE_OK) {
        throw SqlError(mDatabase, code);
    }
    sqlite3_busy_timeout(mDatabase, 1000);
    Run("PRAGMA journal_mode=WAL");
    // With a write-ahead log this costs fewer syncs: a power cut may lose the last commits but
    // does not damage the file.
    Run("PRAGMA synchronous=NORMAL");
    {
        // Stops at the first problem found. The check is a successful query whose answer is bad,
        // so the error is built from the code alone; the connection has no message for it. The
        // block resets the statement before the tables are made.
        Statement check = Query("PRAGMA integrity_check(1)");
        if (check.Next() && check.Text(0) != "ok") {
            throw SqlError(nullptr, SQLITE_CORRUPT);
        }
    }
    for (const SessionType type : {SessionType::start_end_session, SessionType::default_session}) {
        const std::string table = TableOf(type);
        Run("CREATE TABLE IF NOT EXISTS " + table +
            " (Id INTEGER PRIMARY KEY AUTOINCREMENT, uuid TEXT, event_name TEXT, event_timestamp BIGINT, "
            "public_properties TEXT, event_properties TEXT, snum INTEGER)");
        // Serves the duplicate test of each insert and the delete, which both search by uuid.
        Run("CREATE INDEX IF NOT EXISTS " + table + "_uuid ON " + table + " (uuid)");
    }
    Run("CREATE TABLE IF NOT EXISTS SQLiteSimpleData (Id INTEGER PRIMARY KEY AUTOINCREMENT, \"Key\" TEXT, Value TEXT)");
}

void SQLiteManager::Close() {
    // Statements go before the connection, since sqlite3_close refuses while one is left. Null
    // entries from a failed prepare and a null connection do no harm, so this may run after a
    // failed Open and also twice.
    for (const auto& [sql, statement] : mStatements) {
        sqlite3_finalize(statement);
    }
    mStatements.clear();
    sqlite3_close(std::exchange(mDatabase, nullptr));
}

SQLiteManager::Statement SQLiteManager::Query(const std::string& pSql, std::initializer_list<Binding> pValues) {
    // A reference into the cache, so preparing fills the entry itself. After a failure the entry
    // stays null and the next call prepares again. Two running statements with the same SQL would
    // share one cursor, so do not nest them.
    sqlite3_stmt*& prepared = mStatements[pSql];
    if (!prepared) {
        if (const int code = sqlite3_prepare_v2(mDatabase, pSql.c_str(), -1, &prepared, nullptr); code != SQLITE_OK) {
            throw SqlError(mDatabase, code);
        }
    }
    int place = 0;
    for (const Binding& value : pValues) {
        ++place;
        if (const auto* text = std::get_if<std::string_view>(&value)) {
            // SQLite makes its own copy, because the binding stays on the cached statement longer
            // than the caller's text may live.
            sqlite3_bind_text64(prepared, place, text->data(), text->size(), SQLITE_TRANSIENT, SQLITE_UTF8);
        } else {
            sqlite3_bind_int64(prepared, place, std::get<int64_t>(value));
        }
    }
    return {mDatabase, prepared};
}

void SQLiteManager::Run(const std::string& pSql, std::initializer_list<Binding> pValues) {
    Statement statement = Query(pSql, pValues);
    while (statement.Next()) {
    }
}

// Runs the work with the connection locked and turns an SqlError into a log line. The caller's
// result then keeps its default or what was read so far; other exceptions pass through.
template <class Work>
void SQLiteManager::Guarded(std::string_view pWhat, Work pWork) {
    const std::lock_guard lock(mMutex);
    if (!mDatabase) {
        Log::Error("数据库已被释放");
        return;
    }
    try {
        pWork();
    } catch (const SqlError& error) {
        Log::Error(Format("{0}: {1}", pWhat, error.what()));
    }
}

// ---- What is written later

void SQLiteManager::EnqueueInsert(SQLiteEventData pEvent) {
    // Events are found again by uuid alone, so one without it could be neither recognised as a
    // duplicate nor deleted.
    if (!pEvent.uuid.empty()) {
        const std::lock_guard lock(mQueueMutex);
        mQueue.push_back({true, std::move(pEvent)});
    }
}

void SQLiteManager::EnqueueDelete(SessionType pType, std::string pUuid) {
    if (!pUuid.empty()) {
        const std::lock_guard lock(mQueueMutex);
        Operation& operation = mQueue.emplace_back(false);
        operation.Event.Type = pType;
        operation.Event.uuid = std::move(pUuid);
    }
}

void SQLiteManager::EnqueueSimpleData(SimpleDataType pKey, std::optional<std::string> pValue) {
    const std::lock_guard lock(mQueueMutex);
    // Replaces a value still waiting for this key. No value means that the row is to be deleted.
    mChanges[pKey] = std::move(pValue);
}

void SQLiteManager::Execute(const Operation& pOperation) {
    const SQLiteEventData& event = pOperation.Event;
    const std::string table = TableOf(event.Type);
    if (pOperation.IsInsert) {
        // An event already in the table makes this insert nothing, without an error. ?1 stands
        // twice but is bound once.
        Run("INSERT INTO " + table +
                " (uuid, event_name, event_timestamp, public_properties, event_properties, snum) "
                "SELECT ?1, ?2, ?3, ?4, ?5, ?6 WHERE NOT EXISTS (SELECT 1 FROM " +
                table + " WHERE uuid = ?1)",
            {event.uuid, event.event_name, event.event_timestamp, event.public_properties, event.event_properties,
             int64_t{event.snum}});
    } else {
        Run("DELETE FROM " + table + " WHERE uuid = ?", {event.uuid});
    }
}

void SQLiteManager::Write(const Changes& pChanges) {
    for (const auto& [type, value] : pChanges) {
        const std::string key = Engine::NameOf(type);
        if (!value) {
            Run("DELETE FROM SQLiteSimpleData WHERE \"Key\" = ?", {key});
            continue;
        }
        Run("UPDATE SQLiteSimpleData SET Value = ? WHERE \"Key\" = ?", {*value, key});
        // Counts the rows that the UPDATE matched, even if the value was the same; 0 means the key
        // has no row yet.
        if (sqlite3_changes(mDatabase) == 0) {
            Run("INSERT INTO SQLiteSimpleData (\"Key\", Value) VALUES (?, ?)", {key, *value});
        }
    }
}

bool SQLiteManager::ExecuteOperations() {
    // Held for the whole pass, so that two callers cannot write batches out of order or share a
    // transaction.
    const std::lock_guard lock(mMutex);
    if (!mDatabase) {
        return false;
    }
    Changes changes;
    std::deque<Operation> pass;
    {
        const std::lock_guard queue(mQueueMutex);
        changes.swap(mChanges);
        // With 250 operations waiting and none added, three calls take 100, 100 and 50 and return
        // true, true and false.
        const auto end = mQueue.begin() + std::min(std::ssize(mQueue), MostInAPass);
        std::move(mQueue.begin(), end, std::back_inserter(pass));
        mQueue.erase(mQueue.begin(), end);
    }
    if (changes.empty() && pass.empty()) {
        return false;
    }
    size_t done = 0;
    try {
        Run("BEGIN");
        Write(changes);
        // When an operation throws, done stands at its index. After a failed COMMIT it equals the
        // size of the pass, and no operation is blamed.
        for (; done < pass.size(); ++done) {
            Execute(pass[done]);
        }
        Run("COMMIT");
        const std::lock_guard queue(mQueueMutex);
        return !mQueue.empty();
    } catch (const SqlError& error) {
        Log::Error(Format("操作执行失败: {0}", error.what()));
    }
    // Some errors make SQLite roll back by itself, and BEGIN may have failed; autocommit is then
    // on and there is nothing to undo. sqlite3_exec is used because Run would throw again.
    if (!sqlite3_get_autocommit(mDatabase)) {
        sqlite3_exec(mDatabase, "ROLLBACK", nullptr, nullptr, nullptr);
    }
    // All of them wait in their places again: behind its own delete an event would stay for ever.
    if (done < pass.size() && pass[done].IsInsert && ++pass[done].SqlFailureCount == MaxSqlWriteAttempts) {
        Log::Error(Format("[SQLiteManager] 写库失败已超过 {0} 次，放弃本条：{1} uuid={2}", MaxSqlWriteAttempts,
                          "Insert", pass[done].Event.uuid));
        // Only the failing insert goes. With A, B and C in the pass and B failing for the third
        // time, A and C are queued again, since the rollback undid A as well.
        pass.erase(pass.begin() + static_cast<std::ptrdiff_t>(done));
    }
    const std::lock_guard queue(mQueueMutex);
    mChanges.merge(changes);  // newer ones hold
    mQueue.insert(mQueue.begin(), std::make_move_iterator(pass.begin()), std::make_move_iterator(pass.end()));
    return false;
}

void SQLiteManager::DrainAllPendingOperations() {
    const auto isWaiting = [this] {
        const std::lock_guard lock(mQueueMutex);
        return mDatabase && !(mQueue.empty() && mChanges.empty());
    };
    // False comes back after a failure and also after the last good pass; in the second case
    // isWaiting ends the loop. The limit keeps a database that cannot be written from holding the
    // caller for ever.
    for (int failures = 0; failures < MaxSqlWriteAttempts && isWaiting();) {
        failures += !ExecuteOperations();
    }
}

// ---- At once

std::vector<SQLiteEventData> SQLiteManager::GetAllData(SessionType pType) {
    std::vector<SQLiteEventData> events;
    Guarded("Error fetching data", [&] {
        Statement row =
            Query(std::string("SELECT uuid, event_name, event_timestamp, public_properties, event_properties, "
                              "snum FROM ") +
                  TableOf(pType) + " ORDER BY Id");
        while (row.Next()) {
            SQLiteEventData& event = events.emplace_back();
            event.Type = pType;
            event.uuid = row.Text(0);
            event.event_name = row.Text(1);
            event.event_timestamp = row.Number(2);
            event.public_properties = row.Text(3);
            JsonMap properties;
            // Stored text goes through the parser and back, so that what is later put raw into a
            // message is the serialiser's own output and not whatever the row holds.
            WexoJsonParser::TryDeserialize(row.Text(4), properties, WexoJsonParser::StoredMaxDepth);
            event.event_properties = WexoJsonParser::SerializeDictionary(properties);
            event.snum = static_cast<int32_t>(row.Number(5));
        }
    });
    return events;
}

SimpleData SQLiteManager::GetSimpleData() {
    SimpleData data;
    Guarded("批量获取简单存储数据失败", [&] {
        // The newest holds of several rows for one key.
        Run("DELETE FROM SQLiteSimpleData WHERE Id NOT IN (SELECT MAX(Id) FROM SQLiteSimpleData GROUP BY \"Key\")");
        Statement row = Query("SELECT \"Key\", Value FROM SQLiteSimpleData");
        while (row.Next()) {
            // Rows whose key is no longer a name of the enum, and empty values, are passed over.
            if (const auto key = Engine::ParseEnum<SimpleDataType>(row.Text(0)); key && !row.Text(1).empty()) {
                data[*key] = row.Text(1);
            }
        }
    });
    return data;
}

int64_t SQLiteManager::GetRowCount(SessionType pType) {
    // Stays 0 when the count fails or the database is closed, so EnsureDatabaseSize then finds no
    // excess.
    int64_t count = 0;
    Guarded("获取表数据量失败", [&] {
        Statement row = Query(std::string("SELECT COUNT(*) FROM ") + TableOf(pType));
        count = row.Next() ? row.Number(0) : 0;
    });
    return count;
}

void SQLiteManager::EnsureDatabaseSize(int64_t pMaxRowCount) {
    for (const SessionType type : {SessionType::start_end_session, SessionType::default_session}) {
        const int64_t excess = GetRowCount(type) - pMaxRowCount;
        if (excess <= 0) {
            continue;
        }
        Guarded("数据库操作出错", [&] {
            const std::string table = TableOf(type);
            // Deleting at least 20 makes room, so that the next insert does not exceed the limit
            // again. With a limit of 1000, 1005 rows shrink to 985, while 1050 shrink to 1000. Ids
            // rise with each insert, so the lowest are the oldest.
            const int64_t count = std::max(excess, LeastDeleted);
            Run("DELETE FROM " + table + " WHERE Id IN (SELECT Id FROM " + table + " ORDER BY Id LIMIT ?)", {count});
            Log::Info(Format("已从{0}表删除最早{1}条数据", table, count));
        });
    }
}

void SQLiteManager::DeleteAllData() {
    Guarded("数据中台功能测试 清空所有表数据失败", [&] {
        // sqlite_sequence holds the AUTOINCREMENT counters; emptying it lets Ids start at 1 again.
        // Operations still queued are not touched and are written by the next pass.
        for (const char* table : {"SQLiteEventData", "SQLiteSessionEventData", "SQLiteSimpleData", "sqlite_sequence"}) {
            Run(std::string("DELETE FROM ") + table);
        }
        Run("VACUUM");
    });
}

void SQLiteManager::CloseDatabase() {
    // Must come before Close(), because nothing is written once mDatabase is null. A second call,
    // such as the destructor's, finds nothing to do.
    DrainAllPendingOperations();
    const std::lock_guard lock(mMutex);
    Close();
}

}  // namespace KELV_SDK
