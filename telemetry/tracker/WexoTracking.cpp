#include "telemetry/tracker/WexoTracking.h"

#include "engine/core/Call.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/ReadNumber.h"
#include "framework/util/Format.h"
#include "telemetry/tracker/WexoDeviceFingerprint.h"

using Engine::Log;
using ZelFramework::Format;
namespace Json = KELV_SDK::WexoJsonParser;

namespace KELV_SDK {
namespace {

constexpr int64_t SessionTimeout = 300;  // seconds without an event
constexpr const char* StartSession = "start_session";
constexpr const char* EndSession = "end_session";
// The pair of a number without an account and the random text that it follows from.
constexpr const char* TempIdKey = "tempIdCacheKey";
constexpr const char* TempSaltKey = "tempuidSaltKey";

/// 0 for what is no number.
int64_t ToNumber(std::string_view pText) {
    return Engine::ReadNumber<int64_t>(pText).value_or(0);
}

JsonMap ReadMap(std::string_view pText) {
    JsonMap map;
    Json::TryDeserialize(pText, map, Json::StoredMaxDepth);
    return map;
}

std::string TextOf(const JsonMap& pMap, const char* pKey) {
    const JsonValue* value = pMap.Find(pKey);
    return value ? value->ToText() : "";
}

int64_t DeriveAnonymousId(std::string_view pSalt) {
    return WexoDeviceFingerprint::DeriveAnonymousIdNumeric(
        WexoDeviceFingerprint::DeriveTempUidNumericFromDeviceFingerprint(), pSalt);
}

}  // namespace

// ---- Start

void WexoTracking::Init(std::string_view pReportUrl, std::function<void()> pOnReadyForEvents) {
    WexoTracking& self = Instance();
    self.mUploader.SetAddress(pReportUrl);
    self.PrepareForEvents();
    self.StopRoutines();
    self.StartRoutine(self.CompleteStart(std::move(pOnReadyForEvents)));
    self.mUploader.Start();
}

WexoTracking::WexoTracking() {
    mUploader.TakeNewUserData = [this]() -> std::optional<WexoUploader::UserData> {
        if (mIsTmpID || mUserDataStr.empty() || !std::exchange(mHasNewUserProperties, false)) {
            return std::nullopt;
        }
        return WexoUploader::UserData{mUserId, mUserDataStr};
    };
    mUploader.OnTimeCorrected = [this](int64_t pSeconds) {
        mEventTime += pSeconds;
        mStartEventTimestamp += pSeconds;
    };
}

void WexoTracking::PrepareForEvents() {
    mCache->InitializeStorage();
    if (mUserId == 0 && !TryRestoreEarlyIdentity()) {
        CreateAndPersistNewTempUserId();
    }
    if (mSessionId.empty() && !TryRestoreEarlyActiveSession()) {
        CreateStartSessionEvent();
    }
}

Engine::Task<> WexoTracking::CompleteStart(std::function<void()> pOnReadyForEvents) {
    co_await mCache->WaitForHydrationAsync();
    bool hasThrown = false;
    try {
        CheckAndEndSessionIfNeeded();
    } catch (const std::exception& error) {
        Log::Error(Format("[WexoTracking] 会话冷启动检查异常: {0}", error.what()));
        hasThrown = true;
    }
    mHasChecked = true;
    if (!mSessionId.empty()) {
        UpdateSimpleData();
    }
    mUploader.TryTriggerUpdateServer();
    LogInitSummary(hasThrown);
    Engine::Call(pOnReadyForEvents);
}

/// The session of the last run goes on, or ends when its last event was.
void WexoTracking::CheckAndEndSessionIfNeeded() {
    if (const std::string& properties = mCache->GetSimpleData(SimpleDataType::UserPro); !properties.empty()) {
        mUserDataStr = properties;
    }
    const std::string& session = mCache->GetSimpleData(SimpleDataType::SessionID);
    const int64_t last = ToNumber(mCache->GetSimpleData(SimpleDataType::EventTime));
    if (!session.empty() && last != 0) {
        mSessionId = session;
        mEventTime = mStartEventTimestamp = last;
        if (Now() - last > SessionTimeout) {
            CreateEndSessionEvent(last);
            CreateStartSessionEvent();
        }
    } else if (mSessionId.empty()) {
        CreateStartSessionEvent();
    }
}

void WexoTracking::LogInitSummary(bool pHasCheckThrown) const {
    const auto text = [](const char* pText) { return Format("[WexoTracking] 初始化摘要：{0}", pText); };
    if (pHasCheckThrown) {
        Log::Error(text("会话冷启动检查抛出过异常；若存储标记已为就绪仍可自行核对堆栈与打点路径。"));
    }
    if (mCache->GetPersistedHydrationFailed()) {
        Log::Error(text("SQLite 中会话/普通事件回填内存失败（见「缓存初始化失败」相关日志）。"));
    }
    if (mCache->UsesBasicFallbackStore()) {
        Log::Warning(
            text("SQLite 未打开，已使用基础 JSON 兜底（SessionID/EventTime/LastKnownUid/TempUid）；事件走内存上报。"));
    }
}

void WexoTracking::OnPause(bool pPaused) {
    if (!pPaused && mHasChecked) {
        mUploader.UpdateServer();
        StartNewSessionIfNeeded();
    }
}

void WexoTracking::OnDestroy() {
    mUploader.Cancel();
    mCache->Dispose();
}

// ---- Who plays

std::string WexoTracking::TempSalt() const {
    return TextOf(ReadMap(mCache->GetSimpleData(SimpleDataType::TempUid)), TempSaltKey);
}

/// The stored number without an account, as long as it belongs to this device; else 0.
int64_t WexoTracking::GetValidTempUserId() const {
    const int64_t id = ToNumber(TextOf(ReadMap(mCache->GetSimpleData(SimpleDataType::TempUid)), TempIdKey));
    return id == DeriveAnonymousId(TempSalt()) ? id : 0;
}

bool WexoTracking::TryRestoreEarlyIdentity() {
    const int64_t account = ToNumber(mCache->GetSimpleData(SimpleDataType::LastKnownUid));
    mUserId = account ? account : GetValidTempUserId();
    mIsTmpID = account == 0;
    mPublicProperties.clear();
    if (account) {
        mCache->SetSimpleData(SimpleDataType::TempUid, "");
    }
    return mUserId != 0;
}

void WexoTracking::CreateAndPersistNewTempUserId() {
    const std::string salt = NewGuid();
    const int64_t derived = DeriveAnonymousId(salt);
    mUserId = derived ? derived : WexoDeviceFingerprint::AllocateRandomAnonymousNumericId();
    mIsTmpID = true;
    mPublicProperties.clear();
    const JsonMap pair = {{TempIdKey, std::to_string(mUserId)}, {TempSaltKey, salt}};
    mCache->SetSimpleData(SimpleDataType::TempUid, Json::SerializeDictionary(pair));
}

void WexoTracking::SetUserId(int64_t pUid) {
    WexoTracking& self = Instance();
    if (self.IsStorageReady()) {
        self.ApplyRegisteredUserIdentity(pUid);
    } else if (pUid != 0) {
        Log::Warning(
            "[WexoTracking] SetUserId: 存储未就绪，已忽略。请在 Init 的 onReadyForEvents 回调之后绑定正式 uid。");
    }
}

void WexoTracking::ApplyRegisteredUserIdentity(int64_t pUid) {
    const int64_t tempUid = pUid && mIsTmpID && mUserId ? GetValidTempUserId() : 0;
    const bool wasAnonymous = std::exchange(mIsTmpID, false) && mUserId;
    mUserId = pUid;
    mPublicProperties.clear();
    if (pUid == 0) {
        return;  // the next event finds what is stored
    }
    if (tempUid) {
        ReportMatchTempToReal(tempUid, pUid);
    }
    if (wasAnonymous) {
        mCache->SetSimpleData(SimpleDataType::TempUid, "");
    }
    mCache->SetSimpleData(SimpleDataType::LastKnownUid, std::to_string(pUid));
}

void WexoTracking::ReportMatchTempToReal(int64_t pTempUid, int64_t pRealUid) {
    EventData match;
    match.event_name = "match_tmp_id";
    match.event_properties = {{"tmp_uid", pTempUid}, {"real_uid", pRealUid}, {"uid_salt", TempSalt()}};
    ReportEvent(std::move(match));
}

void WexoTracking::UnregisterAccountAsync(std::function<void()> pOnCompleted) {
    WexoTracking& self = Instance();
    if (self.mHasChecked && self.mIsTmpID) {
        Log::Warning(
            "[WexoTracking] UnregisterAccountAsync: 当前为匿名身份，不应调用注销/切匿名逻辑，已忽略（不会触发 "
            "onCompleted）。");
        return;
    }
    if (self.mHasChecked) {
        const bool wasRegistered = self.mUserId != 0;
        self.StoreUserProperties({});
        if (wasRegistered) {
            self.CreateEndSessionEvent(self.mEventTime);
        }
        self.mCache->ClearFallbackStore();
        self.mCache->SetSimpleData(SimpleDataType::LastKnownUid, "");
        self.mCache->SetSimpleData(SimpleDataType::SessionID, "");
        self.CreateAndPersistNewTempUserId();
        if (wasRegistered) {
            self.CreateStartSessionEvent();
        }
    }
    Engine::Call(pOnCompleted);
}

const std::string& WexoTracking::GetPublicPropertiesString() {
    if (mPublicProperties.empty()) {
        const Engine::Device& device = Engine::Device::Get();
        JsonMap properties = {{"uid", mUserId},
                              {"device_id", WexoDeviceFingerprint::GetStableDeviceId()},
                              {"device_model", WexoDeviceFingerprint::GetDeviceModelForPublic()},
                              {"os", device.Platform},
                              {"app_version", device.AppVersion},
                              {"os_version", WexoDeviceFingerprint::GetOsVersionForPublic()},
                              {"country", WexoDeviceFingerprint::GetCountryForPublic()}};
        if (mIsTmpID) {
            properties.Set("tmpUf", 1);
            properties.Set("uidSalt", TempSalt());
        }
        mPublicProperties = Json::SerializeDictionary(properties);
    }
    return mPublicProperties;
}

void WexoTracking::SetUserProperties(std::string_view pUserPropertiesJson) {
    WexoTracking& self = Instance();
    const auto input = Json::PrepareUserPropertiesSetInput(pUserPropertiesJson);
    if (input.Outcome == Json::UserPropertiesSetPrepareOutcome::InvalidJson) {
        Log::Warning("[WexoTracking] SetUserProperties：JSON 解析失败，已忽略");
    }
    const JsonMap added = ReadMap(input.JsonPayload);
    if (!self.mHasChecked || added.Empty()) {
        return;
    }
    JsonMap properties = ReadMap(self.mUserDataStr);
    for (const auto& [key, value] : added) {
        if (!key.empty()) {
            properties.Set(key, value);
        }
    }
    self.StoreUserProperties(properties);
}

bool WexoTracking::RemoveUserPropertiesKeys(const std::vector<std::string>& pKeys) {
    WexoTracking& self = Instance();
    JsonMap properties = ReadMap(self.mUserDataStr);
    bool removed = false;
    for (const std::string& key : pKeys) {
        removed |= self.mHasChecked && !key.empty() && properties.Remove(key);
    }
    if (removed) {
        self.StoreUserProperties(properties);
    }
    return removed;
}

void WexoTracking::StoreUserProperties(const JsonMap& pProperties) {
    mUserDataStr = pProperties.Empty() ? "" : Json::SerializeDictionary(pProperties);
    mHasNewUserProperties = !pProperties.Empty();
    mCache->SetSimpleData(SimpleDataType::UserPro, mUserDataStr);
}

// ---- Sessions

bool WexoTracking::TryRestoreEarlyActiveSession() {
    const std::string& session = mCache->GetSimpleData(SimpleDataType::SessionID);
    const int64_t last = ToNumber(mCache->GetSimpleData(SimpleDataType::EventTime));
    if (session.empty() || last == 0 || Now() - last > SessionTimeout) {
        return false;
    }
    mSessionId = session;
    mEventTime = mStartEventTimestamp = last;
    return true;
}

void WexoTracking::CreateStartSessionEvent() {
    EventData event;
    event.Type = SessionType::start_end_session;
    event.event_name = StartSession;
    event.event_properties = mSessionProperties;
    ProcessSessionEvent(std::move(event));
    mUploader.TryTriggerUpdateServer();
}

void WexoTracking::CreateEndSessionEvent(int64_t pEventTime) {
    if (mSessionId.empty()) {
        return;
    }
    EventData event;
    event.Type = SessionType::start_end_session;
    event.event_name = EndSession;
    event.event_properties = mSessionProperties;
    event.event_timestamp = pEventTime;
    ProcessSessionEvent(std::move(event));
    mUploader.TryTriggerUpdateServer();
}

void WexoTracking::StartNewSessionIfNeeded() {
    if (!mSessionId.empty() && Now() - mEventTime >= SessionTimeout) {
        CreateEndSessionEvent(mEventTime);
        CreateStartSessionEvent();
    }
}

/// The next start goes on from here.
void WexoTracking::UpdateSimpleData() {
    if (IsStorageReady()) {
        mCache->SetSimpleData(SimpleDataType::EventTime, std::to_string(mEventTime));
        mCache->SetSimpleData(SimpleDataType::SessionID, mSessionId);
    }
}

// ---- Events

void WexoTracking::ReportEvent(std::string pEventName, std::string_view pEventData) {
    if (!pEventName.empty()) {
        EventData event;
        event.event_name = std::move(pEventName);
        event.event_properties = ReadMap(pEventData);
        ReportEvent(std::move(event));
    }
}

void WexoTracking::ReportEvent(EventData pEventData) {
    WexoTracking& self = Instance();
    self.PrepareForEvents();
    if (pEventData.Type == SessionType::start_end_session) {
        self.ProcessSessionEvent(std::move(pEventData));
    } else {
        self.ProcessNormalEvent(std::move(pEventData));
    }
    self.mUploader.TryTriggerUpdateServer();
}

void WexoTracking::ChangeEventDataDic(const JsonMap& pEventDataDic) {
    for (const auto& [key, value] : pEventDataDic) {
        Instance().mSessionProperties.Set(key, value);
    }
}

void WexoTracking::ProcessSessionEvent(EventData pEvent) {
    pEvent.event_properties.Set("session_id", "");
    pEvent.event_properties.Set("session_dur", int64_t{0});
    if (pEvent.event_name == StartSession) {
        // The time in steps of 100 nanoseconds since the year 1, as the server knows it.
        constexpr int64_t unixTicks = 621'355'968'000'000'000;
        mLastSession =
            std::max(mLastSession + 1, WexoTimeTickUtil::GetEventTimesTampMilliseconds() * 10'000 + unixTicks);
        mSessionId = std::to_string(mLastSession);
        mEventTime = mStartEventTimestamp = pEvent.event_timestamp = Now();
        UpdateSimpleData();
    } else {
        pEvent.event_properties.Set("session_dur", Now() - mStartEventTimestamp);
    }
    pEvent.event_properties.Set("session_id", mSessionId);
    const bool isEnd = pEvent.event_name == EndSession;
    File(pEvent);
    if (isEnd) {
        mSessionId.clear();
        UpdateSimpleData();
    }
}

void WexoTracking::ProcessNormalEvent(EventData pEvent) {
    StartNewSessionIfNeeded();
    pEvent.event_timestamp = mEventTime = Now();
    UpdateSimpleData();
    File(pEvent);
}

void WexoTracking::File(EventData& pEvent) {
    if (mExtraUser && !mUserDataStr.empty()) {
        pEvent.event_properties.Set("extra_user_properties", mUserDataStr);
    }
    pEvent.uuid = pEvent.uuid.empty() ? NewGuid() : pEvent.uuid;
    ++pEvent.snum;
    pEvent.public_properties = GetPublicPropertiesString();
    mCache->AddEventData(SQLiteEventData(pEvent));
}

}  // namespace KELV_SDK
