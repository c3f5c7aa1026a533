#pragma once

#include "engine/audio/AudioClip.h"

#include <functional>
#include <map>
#include <vector>

namespace Tolvar {

/// Shares loaded clips by their paths, and lets go of one some time after its last user has. Resident clips stay.
class AudioClipCache {
public:
    static constexpr float DEFAULT_RELEASE_DELAY = 30, DEFAULT_RELEASE_CHECK_INTERVAL = 5;

    using Clip = std::shared_ptr<Engine::AudioClip>;
    using Callback = std::function<void(const Clip&)>;
    /// Where clips come from; a clip goes back there when its last pointer goes.
    struct Source {
        std::function<Clip(const std::string& pPath)> LoadSync;
        std::function<void(const std::string& pPath, Callback pCallback)> LoadAsync;
        std::function<double()> TimeProvider;  ///< in seconds
    };
    /// Throws when one of the functions is missing.
    explicit AudioClipCache(Source pSource, float pReleaseDelay = DEFAULT_RELEASE_DELAY,
                            float pReleaseCheckInterval = DEFAULT_RELEASE_CHECK_INTERVAL);
    AudioClipCache(const AudioClipCache&) = delete;
    AudioClipCache& operator=(const AudioClipCache&) = delete;
    /// Whoever waits for a clip gets none.
    ~AudioClipCache();

    struct Entry;
    /// One use of a clip, which ends with this object. Empty when there was no clip.
    class Lease {
    public:
        Lease() = default;
        Lease(Lease&& pOther) noexcept { *this = std::move(pOther); }
        Lease& operator=(Lease&& pOther) noexcept;
        ~Lease() { Dispose(); }
        Clip GetClip() const;
        void Dispose();

    private:
        friend class AudioClipCache;
        std::weak_ptr<AudioClipCache*> mOwner;
        std::shared_ptr<Entry> mEntry;
    };

    // Null or empty when the clip cannot be had.
    Clip LoadSync(const std::string& pPath, bool pIsResident);
    Lease AcquireSync(const std::string& pPath, bool pIsResident);
    /// Calls back at once when the clip is there.
    void LoadAsync(const std::string& pPath, bool pIsResident, Callback pCallback);

    /// Part of every frame.
    void Update();

private:
    std::shared_ptr<Entry> GetOrCreate(const std::string& pPath, bool pIsResident);
    void QueueForRelease(const std::shared_ptr<Entry>& pEntry);
    void ReleaseUsage(const std::shared_ptr<Entry>& pEntry);
    void OnLoadCompleted(const std::shared_ptr<Entry>& pEntry, int pVersion, const Clip& pLoaded);
    void Evict(Entry& pEntry);
    static void CompleteCallbacks(Entry& pEntry, const Clip& pClip);

    Source mSource;
    float mReleaseDelay, mReleaseCheckInterval;
    double mNextReleaseCheckTime = 0;
    std::map<std::string, std::shared_ptr<Entry>, std::less<>> mEntries;
    std::vector<std::shared_ptr<Entry>> mWaitingReleaseEntries;
    std::shared_ptr<AudioClipCache*> mSelf;  ///< gone when this is, for leases and loads that last longer
};

}  // namespace Tolvar
