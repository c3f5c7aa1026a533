#pragma once

#include "telemetry/tracker/WexoUploader.h"

namespace KELV_SDK {

/// Reports what happens in the game to the tracking server: it stamps events, groups them into sessions, adds who the
/// player is and on which device, and sends them in batches. An event waits until the server has taken it, over
/// restarts, too (see WexoTrackingCache).
///
///     WexoTracking::Init("https://track.example/report", [] { WexoTracking::SetUserId(account); });
///     WexoTracking::ReportEvent("level_end", R"({"level": 12, "won": true})");
///
/// Nothing throws, and without an address nothing is sent. Main thread only.
class WexoTracking : public ComponentSingleton<WexoTracking> {
public:
    WexoTracking();

    /// pOnReadyForEvents is called when SetUserId works.
    static void Init(std::string_view pReportUrl, std::function<void()> pOnReadyForEvents = {});

    // ---- Events

    /// pEventData has the event's properties as a JSON object; anything else counts as empty.
    static void ReportEvent(std::string pEventName, std::string_view pEventData = {});
    static void ReportEvent(EventData pEventData);
    /// Properties that each later record of a session's start and end carries.
    static void ChangeEventDataDic(const JsonMap& pEventDataDic);

    // ---- The player

    /// The account's number. The server is told which number without an account became this one. 0 forgets who it is.
    static void SetUserId(int64_t pUid);
    static int64_t GetUserId() { return Instance().mUserId; }
    static bool GetIsAnonymousIdentity() { return Instance().mIsTmpID; }
    /// The player has left the account and gets a new number without one. pOnCompleted is not called for somebody who
    /// has none.
    static void UnregisterAccountAsync(std::function<void()> pOnCompleted = {});

    /// Facts about the player, as a JSON object, beside those that are there. They travel with every event.
    static void SetUserProperties(std::string_view pUserPropertiesJson);
    /// False when there was none of them.
    static bool RemoveUserPropertiesKeys(const std::vector<std::string>& pKeys);
    static const std::string& GetUserPropertiesJsonSnapshot() { return Instance().mUserDataStr; }
    static size_t GetUserPropertiesUtf8PayloadByteCount() { return Instance().mUserDataStr.size(); }
    static void SetOpenExtraUser(bool pOpenExtraUser) { Instance().mExtraUser = pOpenExtraUser; }

    // ---- Sending

    /// How many events wait for each other and go together, 1 or more.
    static void SetReportBatchCount(int pBatchCount) { WexoUploader::BatchCount = std::max(pBatchCount, 1); }
    static int GetReportBatchCount() { return WexoUploader::BatchCount; }
    /// Seconds after which fewer are sent, too; from 1 to 86,400.
    static void SetReportBatchIntervalSeconds(int pSeconds) {
        WexoUploader::BatchIntervalSeconds = std::clamp(pSeconds, 1, 86'400);
    }
    /// Nothing is sent any more.
    void CancelAutoTrigger() { mUploader.Cancel(); }

    /// More is written to the log.
    static void SetDebugMode(bool pIsDebug) { WexoUploader::IsDebug = pIsDebug; }
    static bool GetDebugMode() { return WexoUploader::IsDebug; }

    void OnPause(bool pPaused) override;
    void OnDestroy() override;

private:
    // Start, identity and sessions
    void PrepareForEvents();
    Engine::Task<> CompleteStart(std::function<void()> pOnReadyForEvents);
    void CheckAndEndSessionIfNeeded();
    void LogInitSummary(bool pHasCheckThrown) const;
    bool IsStorageReady() const { return mHasChecked && mCache->GetMemoryCacheHydratedFlag(); }

    bool TryRestoreEarlyIdentity();
    void CreateAndPersistNewTempUserId();
    std::string TempSalt() const;
    int64_t GetValidTempUserId() const;
    void ApplyRegisteredUserIdentity(int64_t pUid);
    void ReportMatchTempToReal(int64_t pTempUid, int64_t pRealUid);
    const std::string& GetPublicPropertiesString();

    int64_t Now() const { return mUploader.Now(); }
    bool TryRestoreEarlyActiveSession();
    void CreateStartSessionEvent();
    void CreateEndSessionEvent(int64_t pEventTime);
    void StartNewSessionIfNeeded();
    void UpdateSimpleData();

    void ProcessSessionEvent(EventData pEvent);
    void ProcessNormalEvent(EventData pEvent);
    void File(EventData& pEvent);
    void StoreUserProperties(const JsonMap& pProperties);

    const std::shared_ptr<WexoTrackingCache> mCache = WexoTrackingCache::Instance();
    WexoUploader mUploader{mCache};
    bool mHasChecked = false;  // the session of the last run has been looked at

    int64_t mUserId = 0;  // 0 before the first event
    bool mIsTmpID = false;
    std::string mPublicProperties;  // empty when they are to be made anew
    std::string mUserDataStr;
    bool mExtraUser = true;
    bool mHasNewUserProperties = true;

    JsonMap mSessionProperties = {{"session_id", ""}, {"session_dur", int64_t{0}}};
    std::string mSessionId;  // empty between sessions
    int64_t mLastSession = 0;
    int64_t mStartEventTimestamp = 0;
    int64_t mEventTime = 0;
};

}  // namespace KELV_SDK
