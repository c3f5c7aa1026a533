#pragma once

#include "telemetry/tracker/WexoTrackingCache.h"

namespace KELV_SDK {

/// Sends what waits in the cache to the tracking server, batch after batch, and knows that server's time. An event
/// leaves the cache once the server has taken it, or has proved that it takes all others.
class WexoUploader {
public:
    /// How many events wait for each other and go together.
    static inline int BatchCount = 30;
    /// Seconds after which fewer are sent, too.
    static inline int BatchIntervalSeconds = 15;
    /// More is written to the log.
    static inline bool IsDebug = false;

    explicit WexoUploader(std::shared_ptr<WexoTrackingCache> pCache) : mCache(std::move(pCache)) {}

    /// What the server is to know of the player.
    struct UserData {
        int64_t Uid;
        std::string Properties;  ///< a JSON object
    };
    /// Asked after each batch; nothing when the server knows it all.
    std::function<std::optional<UserData>()> TakeNewUserData;
    /// Now() has jumped by so many seconds, and no time has passed.
    std::function<void(int64_t pSeconds)> OnTimeCorrected;

    /// The server that events go to; without one they stay.
    void SetAddress(std::string_view pReportUrl);
    /// Sends at intervals from now on.
    void Start();
    /// Sends when enough events wait for each other.
    void TryTriggerUpdateServer();
    /// Sends what there is.
    void UpdateServer();
    /// Nothing is sent any more.
    void Cancel() { mIsCancelled = true; }

    /// Seconds since 1970, by the server's clock where the device's is far off.
    int64_t Now() const { return WexoTimeTickUtil::GetEventTimesTamp(mNeedServerTime, mServerLocalTimeDiffSeconds); }

private:
    enum class UpdateState { Idle, Collecting, Sending, CoolingDown };
    enum class Answer { Taken, Refused, Failed };
    Engine::Task<> SafeUpdateServerAsync();
    Engine::Task<Answer> SendBatchDataAsync(std::vector<const SQLiteEventData*> pBatch);
    Engine::Task<> SendUserDataAsync(UserData pUserData);
    Engine::Task<> AutoTriggerLoop();
    Engine::Task<> CheckServerTimeAsync();

    const std::shared_ptr<WexoTrackingCache> mCache;
    std::string mReportPostUrl;
    std::string mReportHealthyUrl;
    UpdateState mCurrentState = UpdateState::Idle;
    bool mIsCancelled = false;
    bool mNeedServerTime = false;
    int64_t mServerLocalTimeDiffSeconds = 0;

    // Looking for an event that the server does not take
    int mMostInBatch = std::numeric_limits<int>::max();
    std::vector<WexoTrackingCache::EventId> mRefused;   // alone, and nothing has been taken since
    std::vector<WexoTrackingCache::EventId> mSuspects;  // … but then another was: the next refusal ends them

    Engine::Routines mRoutines;
};

}  // namespace KELV_SDK
