#include "telemetry/tracker/WexoTrackingCache.h"

#include "engine/core/Log.h"
#include "telemetry/tracker/WexoDeviceFingerprint.h"
#include "telemetry/tracker/WexoFallbackSimpleStore.h"

using Engine::Log;

namespace KELV_SDK {
namespace {

constexpr int DataCount = 5000;  // events of a kind that are kept; the oldest go first

}  // namespace

bool WexoTrackingCache::Bucket::Add(SQLiteEventData pEvent) {
    if (!Places.emplace(pEvent.uuid, Last + 1).second) {
        return false;
    }
    Events.emplace_hint(Events.end(), ++Last, std::move(pEvent));
    return true;
}

bool WexoTrackingCache::Bucket::Remove(const std::string& pUuid) {
    const auto place = Places.find(pUuid);
    if (place == Places.end()) {
        return false;
    }
    Events.erase(place->second);
    Places.erase(place);
    return true;
}

void WexoTrackingCache::InitializeStorage() {
    if (mProgress != Progress::None) {
        return;
    }
    mProgress = Progress::Reading;
    mStore = std::make_shared<SQLiteManager>("wexo_sdk_cache");
    if (mStore->IsOpen()) {
        mTaskQueue = std::make_unique<TaskQueue>();
        mIsPassQueued = std::make_shared<std::atomic<bool>>(false);
        mSimpleData = mStore->GetSimpleData();
    } else {
        mStore = nullptr;
        mSimpleData = WexoFallbackSimpleStore::Load();
        Log::Warning(
            "[WexoTrackingCache] 已启用基础 JSON 兜底存储（SessionID/EventTime/LastKnownUid/TempUid）；"
            "事件队列仍走内存，用户属性仅内存。");
    }
    mRoutines.Start(InitCacheData());
}

// Nothing is written before this has read, so no event comes twice.
Engine::Task<> WexoTrackingCache::InitCacheData() {
    if (mStore) {
        const auto read = [store = mStore] {
            std::vector<SQLiteEventData> events = store->GetAllData(SessionType::start_end_session);
            std::ranges::move(store->GetAllData(SessionType::default_session), std::back_inserter(events));
            return events;
        };
        try {
            auto reading = mTaskQueue->EnqueueTaskFor(read);
            std::vector<SQLiteEventData> events = co_await reading;
            for (SQLiteEventData& event : events) {
                event.uuid = event.uuid.empty() ? NewGuid() : event.uuid;
                BucketOf(event.Type).Add(std::move(event));
            }
        } catch (const std::exception& error) {
            Log::Error(std::string("缓存初始化失败，报错堆栈为: ") + error.what());
            mProgress = Progress::Failed;
            co_return;
        }
    }
    mProgress = Progress::Ready;
}

Engine::Wait WexoTrackingCache::WaitForHydrationAsync() const {
    return Engine::Until([this] { return mProgress != Progress::Reading; });
}

void WexoTrackingCache::Dispose() {
    if (mTaskQueue) {
        mTaskQueue->EnqueueTask([store = mStore] { store->DrainAllPendingOperations(); });
        if (!mTaskQueue->Wait(0.8)) {
            Log::Warning("SQLite drain timed out during dispose, continue shutdown.");
        }
        if (mTaskQueue->Dispose()) {
            mStore->CloseDatabase();
        }
    }
    mRoutines.StopAll();
    mTaskQueue = nullptr;
    mStore = nullptr;
    mBuckets = {};
    mSimpleData.clear();
    mProgress = Progress::None;
}

// ---- Events

void WexoTrackingCache::AddEventData(SQLiteEventData pEvent) {
    Bucket& bucket = BucketOf(pEvent.Type);
    if (mProgress == Progress::None || pEvent.uuid.empty() || bucket.Places.contains(pEvent.uuid)) {
        return;
    }
    if (mStore) {
        mStore->EnqueueInsert(pEvent);
    }
    const SessionType type = pEvent.Type;
    bucket.Add(std::move(pEvent));
    if (std::ssize(bucket.Events) > DataCount) {
        RemoveData(type, std::string(bucket.Events.begin()->second.uuid));
    }
    UpdateSQLiteCache();
}

int WexoTrackingCache::GetTotalSessionDicCount() const {
    return static_cast<int>(mBuckets[0].Events.size() + mBuckets[1].Events.size());
}

std::vector<const SQLiteEventData*> WexoTrackingCache::CollectBatchEvent(int pMost,
                                                                         std::span<const EventId> pWithout) const {
    std::vector<const SQLiteEventData*> batch;
    for (const Bucket& bucket : mBuckets) {
        for (auto event = bucket.Events.begin(); event != bucket.Events.end() && std::ssize(batch) < pMost; ++event) {
            if (std::ranges::find(pWithout, event->second.Id()) == pWithout.end()) {
                batch.push_back(&event->second);
            }
        }
    }
    return batch;
}

void WexoTrackingCache::RemoveData(SessionType pType, const std::string& pUuid) {
    if (BucketOf(pType).Remove(pUuid) && mStore) {
        mStore->EnqueueDelete(pType, pUuid);
        UpdateSQLiteCache();
    }
}

void WexoTrackingCache::UpdateSQLiteCache() {
    if (!mStore || mIsPassQueued->exchange(true)) {
        return;
    }
    mTaskQueue->EnqueueTask([store = mStore, isQueued = mIsPassQueued] {
        *isQueued = false;
        while (store->ExecuteOperations()) {
        }
        store->EnsureDatabaseSize(DataCount);
    });
}

// ---- Small things

const std::string& WexoTrackingCache::GetSimpleData(SimpleDataType pKey) const {
    static const std::string sNone;
    const auto found = mSimpleData.find(pKey);
    return found == mSimpleData.end() ? sNone : found->second;
}

void WexoTrackingCache::SetSimpleData(SimpleDataType pKey, std::string pValue) {
    if (mProgress == Progress::None || GetSimpleData(pKey) == pValue) {
        return;
    }
    if (mStore) {
        mStore->EnqueueSimpleData(pKey, pValue.empty() ? std::nullopt : std::optional(pValue));
        UpdateSQLiteCache();
    }
    mSimpleData[pKey] = std::move(pValue);
    if (!mStore && pKey != SimpleDataType::UserPro) {
        WexoFallbackSimpleStore::Save(mSimpleData);
    }
}

void WexoTrackingCache::ClearFallbackStore() {
    WexoFallbackSimpleStore::ClearAll();
}

}  // namespace KELV_SDK
