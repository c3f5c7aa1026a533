#pragma once

#include "telemetry/tracker/SQLiteManager.h"
#include "telemetry/tracker/Singletons.h"
#include "telemetry/tracker/TaskQueue.h"

#include <atomic>
#include <unordered_map>

namespace KELV_SDK {

/// Holds every event until the server has taken it, in memory and in a database, and remembers the small things that
/// the tracker needs at its next start. The database is written by a thread of its own; without one, events last as
/// long as the program. Main thread only.
class WexoTrackingCache : public Singleton<WexoTrackingCache> {
public:
    /// Opens the database and begins to read the events in it. Does nothing when that has been done.
    void InitializeStorage();
    /// Writes what is waiting, for two seconds at most, and forgets everything.
    void Dispose();

    bool GetSqliteStorageOpened() const { return mStore != nullptr; }
    bool UsesBasicFallbackStore() const { return mProgress != Progress::None && !mStore; }
    /// The events of earlier runs are here.
    bool GetMemoryCacheHydratedFlag() const { return mProgress == Progress::Ready; }
    bool GetPersistedHydrationFailed() const { return mProgress == Progress::Failed; }
    Engine::Wait WaitForHydrationAsync() const;

    using EventId = SQLiteEventData::EventId;

    // ---- Events, those of sessions first, each kind in the order of its coming

    /// One with a uuid that is here already changes nothing.
    void AddEventData(SQLiteEventData pEvent);
    int GetTotalSessionDicCount() const;
    /// The first ones but for some, which stay until they are removed.
    std::vector<const SQLiteEventData*> CollectBatchEvent(int pMost, std::span<const EventId> pWithout = {}) const;
    void RemoveData(SessionType pType, const std::string& pUuid);
    /// Has the thread write what is waiting, also what could not be written before.
    void UpdateSQLiteCache();

    // ---- Small things; a missing one reads as an empty text, and an empty one is deleted

    const std::string& GetSimpleData(SimpleDataType pKey) const;
    void SetSimpleData(SimpleDataType pKey, std::string pValue);
    void ClearFallbackStore();

private:
    /// Ordered, and quick at finding and removing.
    struct Bucket {
        std::map<int64_t, SQLiteEventData> Events;
        std::unordered_map<std::string, int64_t> Places;
        int64_t Last = 0;

        bool Add(SQLiteEventData pEvent);
        bool Remove(const std::string& pUuid);
    };
    Bucket& BucketOf(SessionType pType) { return mBuckets[static_cast<size_t>(pType)]; }
    Engine::Task<> InitCacheData();

    enum class Progress { None, Reading, Ready, Failed } mProgress = Progress::None;  // with the events of earlier runs
    std::array<Bucket, 2> mBuckets;
    SimpleData mSimpleData;
    // Null without a database. Work that the thread has begun keeps it alive.
    std::shared_ptr<SQLiteManager> mStore;
    std::shared_ptr<std::atomic<bool>> mIsPassQueued;
    std::unique_ptr<TaskQueue> mTaskQueue;
    Engine::Routines mRoutines;
};

}  // namespace KELV_SDK
