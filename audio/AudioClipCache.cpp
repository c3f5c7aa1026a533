/*
 * Keeps one entry per path and counts the leases on it. A clip without leases is put on a waiting
 * list with a time, and Update evicts it when that time has passed, unless it was leased again or
 * made resident. Asynchronous loads carry the version of their entry, so a result that comes after
 * an eviction is ignored. Leases and running loads hold the cache only weakly and may outlast it.
 * Nothing here locks, so calls and load results must not overlap on several threads.
 */
#include "audio/AudioClipCache.h"

#include "engine/core/Call.h"
#include "engine/core/Log.h"

#include <limits>
#include <stdexcept>

namespace Tolvar {

// Shared by the map, the waiting list, leases and running loads, so it can live on after the map
// has dropped it.
struct AudioClipCache::Entry {
    std::string Path;
    std::vector<Callback> LoadCallbacks;
    AudioClipCache::Clip Clip;
    bool IsResident = false;  ///< never released for being idle
    bool IsLoading = false;
    // True while it is on the waiting list, which keeps it from being listed twice.
    bool IsQueuedForRelease = false;
    int LoadVersion = 0;  ///< what a load of an earlier version brings comes too late
    int UseCount = 0;
    double ReleaseTime = 0;
};

AudioClipCache::AudioClipCache(Source pSource, float pReleaseDelay, float pReleaseCheckInterval)
    : mSource(std::move(pSource)),
      mReleaseDelay(pReleaseDelay),
      mReleaseCheckInterval(pReleaseCheckInterval),
      mSelf(std::make_shared<AudioClipCache*>(this)) {
    // Looks at mSource because pSource has been moved from by now.
    const std::pair<const char*, bool> given[] = {{"loadSync", bool(mSource.LoadSync)},
                                                  {"loadAsync", bool(mSource.LoadAsync)},
                                                  {"timeProvider", bool(mSource.TimeProvider)}};
    for (const auto& [name, is] : given) {
        if (!is) {
            throw std::invalid_argument(name);
        }
    }
}

AudioClipCache::~AudioClipCache() {
    // Goes first, so that a lease given up by one of the callbacks below no longer reaches into a
    // cache that is being taken apart.
    mSelf.reset();
    for (const auto& [path, entry] : std::exchange(mEntries, {})) {
        CompleteCallbacks(*entry, nullptr);
    }
}

// ---- Leases

AudioClipCache::Lease& AudioClipCache::Lease::operator=(Lease&& pOther) noexcept {
    if (this != &pOther) {
        // Ends the use held so far before taking over the other; on a move to itself this would
        // end the very use to be kept.
        Dispose();
        mOwner = std::move(pOther.mOwner);
        mEntry = std::move(pOther.mEntry);
    }
    return *this;
}

AudioClipCache::Clip AudioClipCache::Lease::GetClip() const {
    return mEntry ? mEntry->Clip : nullptr;
}

void AudioClipCache::Lease::Dispose() {
    // Emptying mEntry first makes a second call do nothing, so a use is counted off only once.
    const auto entry = std::exchange(mEntry, nullptr);
    const auto owner = mOwner.lock();
    if (entry && owner) {
        (*owner)->ReleaseUsage(entry);
    }
}

void AudioClipCache::ReleaseUsage(const std::shared_ptr<Entry>& pEntry) {
    if (pEntry->UseCount > 0) {
        --pEntry->UseCount;
        QueueForRelease(pEntry);
    }
}

// ---- Loading

std::shared_ptr<AudioClipCache::Entry> AudioClipCache::GetOrCreate(const std::string& pPath, bool pIsResident) {
    std::shared_ptr<Entry>& entry = mEntries[pPath];
    if (!entry) {
        entry = std::make_shared<Entry>();
        entry->Path = pPath;
    }
    // Once resident, an entry stays so, even if later callers ask without it.
    entry->IsResident = entry->IsResident || pIsResident;
    return entry;
}

AudioClipCache::Clip AudioClipCache::LoadSync(const std::string& pPath, bool pIsResident) {
    // The lease ends with this statement, so unless the clip is resident or leased elsewhere, its
    // delay starts now. The returned pointer keeps the clip alive, but not its place in the cache.
    return AcquireSync(pPath, pIsResident).GetClip();
}

AudioClipCache::Lease AudioClipCache::AcquireSync(const std::string& pPath, bool pIsResident) {
    Lease lease;
    if (pPath.empty()) {
        return lease;
    }
    const std::shared_ptr<Entry> entry = GetOrCreate(pPath, pIsResident);
    if (!entry->Clip) {
        // May overtake a running asynchronous load, whose waiting callbacks then get this clip.
        entry->Clip = mSource.LoadSync(pPath);
    }
    if (entry->Clip) {
        ++entry->UseCount;
        entry->ReleaseTime = std::numeric_limits<double>::infinity();
        lease.mOwner = mSelf;
        lease.mEntry = entry;
    }
    return lease;
}

void AudioClipCache::LoadAsync(const std::string& pPath, bool pIsResident, Callback pCallback) {
    const std::shared_ptr<Entry> entry = pPath.empty() ? nullptr : GetOrCreate(pPath, pIsResident);
    if (!entry || entry->Clip) {
        Engine::Call(pCallback, entry ? entry->Clip : nullptr);
        return;
    }
    if (pCallback) {
        entry->LoadCallbacks.push_back(std::move(pCallback));
    }
    // Later callers join the running load: two calls before it ends make one load and two
    // callbacks.
    if (entry->IsLoading) {
        return;
    }
    // Set before the source is called, since it may call back at once.
    entry->IsLoading = true;
    const int version = ++entry->LoadVersion;
    mSource.LoadAsync(pPath, [self = std::weak_ptr(mSelf), entry, version](const Clip& pClip) {
        if (const auto cache = self.lock()) {
            (*cache)->OnLoadCompleted(entry, version, pClip);
        }
    });
}

void AudioClipCache::OnLoadCompleted(const std::shared_ptr<Entry>& pEntry, int pVersion, const Clip& pLoaded) {
    const auto known = mEntries.find(pEntry->Path);
    // Stale if the entry was evicted meanwhile: a load starts as version 1, a synchronous one
    // brings the clip, its eviction makes version 2, and the late result no longer fits.
    if (pEntry->LoadVersion != pVersion || known == mEntries.end() || known->second != pEntry) {
        return;
    }
    pEntry->IsLoading = false;
    if (!pEntry->Clip) {  // else a synchronous load was faster
        pEntry->Clip = pLoaded;
        QueueForRelease(pEntry);
    }
    if (!pEntry->Clip) {
        // A failed load leaves no entry, so the next request starts afresh.
        mEntries.erase(known);
    }
    CompleteCallbacks(*pEntry, pEntry->Clip);
}

void AudioClipCache::CompleteCallbacks(Entry& pEntry, const Clip& pClip) {
    // The list is taken out first, so a callback can ask for clips again without changing what is
    // looped over.
    for (const Callback& callback : std::exchange(pEntry.LoadCallbacks, {})) {
        try {
            callback(pClip);
        } catch (...) {
            Engine::Log::CurrentException("who waited for " + pEntry.Path);
        }
    }
}

// ---- Letting go

void AudioClipCache::QueueForRelease(const std::shared_ptr<Entry>& pEntry) {
    if (pEntry->IsResident || pEntry->UseCount > 0 || !pEntry->Clip) {
        return;
    }
    // Each release starts the delay anew: with 30 seconds, releases at 100 and 125 make the clip
    // due at 155, with one place in the list.
    pEntry->ReleaseTime = mSource.TimeProvider() + mReleaseDelay;
    if (!std::exchange(pEntry->IsQueuedForRelease, true)) {
        mWaitingReleaseEntries.push_back(pEntry);
    }
}

void AudioClipCache::Update() {
    const double now = mSource.TimeProvider();
    if (now < mNextReleaseCheckTime) {
        return;
    }
    mNextReleaseCheckTime = now + mReleaseCheckInterval;
    // Evicting waits until the list is settled, as it runs callbacks that may add to that list.
    std::vector<std::shared_ptr<Entry>> due;
    std::erase_if(mWaitingReleaseEntries, [&](const std::shared_ptr<Entry>& pEntry) {
        const bool isUsed = pEntry->IsResident || pEntry->UseCount > 0 || !pEntry->Clip;
        if (!isUsed && now < pEntry->ReleaseTime) {
            return false;
        }
        // Entries in use again leave the list, too; their next release puts them back.
        pEntry->IsQueuedForRelease = false;
        if (!isUsed) {
            due.push_back(pEntry);
        }
        return true;
    });
    for (const std::shared_ptr<Entry>& entry : due) {
        Evict(*entry);
    }
}

void AudioClipCache::Evict(Entry& pEntry) {
    mEntries.erase(pEntry.Path);
    pEntry.IsLoading = false;
    // Makes the result of a load still running count as stale.
    ++pEntry.LoadVersion;
    pEntry.Clip = nullptr;
    CompleteCallbacks(pEntry, nullptr);
}

}  // namespace Tolvar
