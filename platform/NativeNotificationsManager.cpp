/*
 * Turns requests under a name into scheduled notifications and remembers them in Settings. The
 * public methods for sending work out a first time and an interval; Send then counts the name
 * against its daily cap, takes back an older notification of that name, schedules, records, saves
 * and starts a timer, in this order. The timer withdraws the notification if the player is in the
 * game shortly before it is due. OnRequestNotification belongs before all sending, since Load
 * replaces the records and counts in memory by the stored ones.
 */
#include "platform/NativeNotificationsManager.h"

#include "engine/core/Application.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Settings.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/TimeTickUtil.h"
#include "platform/PhoneMgr.h"

#include <nlohmann/json.hpp>

#include <ctime>

using Engine::Clock;
using Engine::Settings;
using nlohmann::ordered_json;
using Tolvar::NotificationService;

namespace Veyra::NativeNotifications {
namespace {

constexpr const char* Channel = "Veyra Channel Default";
constexpr int64_t Second = 1000, Minute = 60 * Second, Day = 24 * 60 * Minute;

std::tm LocalTime(int64_t pMilliseconds) {
    const auto seconds = static_cast<std::time_t>(pMilliseconds / 1000);
    std::tm local = {};
    localtime_r(&seconds, &local);
    return local;
}

/// One form for all phones, since it is read again.
std::string TimeText(int64_t pMilliseconds, const char* pFormat = "%Y-%m-%d %H:%M:%S") {
    return ZelFramework::LocalTimeText(pFormat, pMilliseconds);
}

/// 0 for what is no such time.
int64_t ReadTime(const std::string& pText) {
    // With -1 mktime finds out itself whether summer time holds, which the text does not tell. The
    // 0 for an unreadable text lies in the past, so Load starts no timer for it.
    std::tm local = {.tm_isdst = -1};
    return strptime(pText.c_str(), "%Y-%m-%d %H:%M:%S", &local) ? std::mktime(&local) * Second : 0;
}

/// So many days after a moment, at this time of the day.
int64_t At(int64_t pMoment, int pDays, int pHour, int pMinute) {
    std::tm local = LocalTime(pMoment);
    // mktime puts fields that are out of range right: 29 January plus 5 days is day 34 and becomes
    // 3 February. The seconds are those of the given moment; its milliseconds are lost.
    local.tm_mday += pDays;
    local.tm_hour = pHour;
    local.tm_min = pMinute;
    local.tm_isdst = -1;
    return std::mktime(&local) * Second;
}

int64_t After(float pMinutes) {
    return Clock::UtcMilliseconds() + static_cast<int64_t>(pMinutes * static_cast<float>(Minute));
}

/// What scripts have cut within a letter stays readable.
std::string TextOf(const ordered_json& pJson) {
    // By default dump throws on broken UTF-8. Replacing the bad bytes also lets Save parse such a
    // text again right away.
    return pJson.dump(-1, ' ', false, ordered_json::error_handler_t::replace);
}

/// Maps are stored as two lists.
template <class Map, class ToJson>
void SaveMap(const char* pKey, const Map& pMap, ToJson pToJson) {
    // A key and its value stand at the same index of the two lists, by which LoadMap joins them
    // again.
    ordered_json keys = ordered_json::array(), values = ordered_json::array();
    for (const auto& [key, value] : pMap) {
        keys.push_back(key);
        values.push_back(pToJson(key, value));
    }
    Settings::Get().SetText(pKey, TextOf({{"keys", keys}, {"values", values}}));
}

template <class Take>
void LoadMap(const char* pKey, const char* pError, Take pTake) {
    if (!Settings::Get().Has(pKey)) {
        return;
    }
    // pTake runs inside the try as well, so a value of the wrong type is logged and ends the
    // loading of this map. Entries taken before it stay.
    try {
        const auto stored = ordered_json::parse(Settings::Get().GetText(pKey));
        const auto &keys = stored.at("keys"), &values = stored.at("values");
        // If the lists differ in length, the surplus of the longer one is ignored.
        for (size_t i = 0; i < std::min(keys.size(), values.size()); ++i) {
            pTake(keys[i].template get<std::string>(), values[i]);
        }
    } catch (const nlohmann::json::exception& error) {
        ZelFramework::QsDebug::LogError(std::string(pError) + error.what(), "Log");
    }
}

std::string NotificationData(const std::string& pId, const std::string& pTitle, const std::string& pText,
                             const std::string& pFireTime, const std::string& pChannel) {
    return TextOf({{"id", pId}, {"title", pTitle}, {"text", pText}, {"fireTime", pFireTime}, {"channel", pChannel}});
}

}  // namespace

NativeNotificationsManager& NativeNotificationsManager::Instance() {
    static NativeNotificationsManager sInstance;
    return sInstance;
}

void NativeNotificationsManager::OnRequestNotification(std::function<void()> pNextAuthority) {
    NotificationService::Get().Received.RemoveAll();
    NotificationService::Get().Received.Add([this](int pPlatformId,
                                                   const NotificationService::Notification& pReceived) {
        // Scripts know only names, so the number of the phone is translated back. The name stays
        // empty if no record has that number.
        std::string id;
        for (const auto& [name, recorded] : mRecorded) {
            id = recorded.PlatformId == pPlatformId ? name : id;
        }
        Tell(NotificationData(id, pReceived.Title, pReceived.Text, TimeText(pReceived.FireTime), pReceived.Channel));
    });
    // Comes before the next step, which may already send: loading afterwards would drop the new
    // records and counts from memory.
    Load();
    Engine::Call(pNextAuthority);
}

// ---- Sending

int NativeNotificationsManager::GetNotificationMaxNotifyTimesPerDay(const std::string& pId) const {
    const std::map<std::string, int> caps = CapsOfTable ? CapsOfTable() : std::map<std::string, int>();
    const auto cap = caps.find(pId);
    // The table comes first, even for the welcome name; only without an entry does that name get
    // 9999 and any other the general limit.
    return cap != caps.end() ? cap->second : pId == startWelcomeNotifyID ? 9999 : MaxNotificationCountPerDay;
}

bool NativeNotificationsManager::CountOne(const std::string& pId) {
    // The day changes at local midnight. It is noticed at the next sending, not by a timer, and
    // clears the counts of all names together.
    const std::string today = TimeText(Clock::UtcMilliseconds(), "%Y-%m-%d");
    if (today != mCountedDay) {
        mCountedDay = today;
        mSentCount.clear();
        Settings::Get().SetText("LastResetTime", TimeText(Clock::UtcMilliseconds()));
    }
    // With a cap of 2 the counts 0 and 1 pass and the third request of the day is refused. A name
    // not seen today starts at 0.
    if (mSentCount[pId] >= GetNotificationMaxNotifyTimesPerDay(pId)) {
        ZelFramework::QsDebug::LogWarning("测试：通知达到每日发送上限， id:" + pId, "Log");
        return false;
    }
    // Counts requests, not notifications shown: cancelling or withdrawing one later does not give
    // the count back.
    ++mSentCount[pId];
    SaveMap("NotificationSentCount", mSentCount, [](const auto&, int pCount) { return pCount; });
    return true;
}

void NativeNotificationsManager::Send(const std::string& pId, int64_t pFireTime, int64_t pRepeatSeconds,
                                      const Content& pContent) {
    // Checked before Forget, so a refused request leaves the older notification of that name in
    // place.
    if (!CountOne(pId)) {
        return;
    }
    Forget(pId);
    const int platformId = NotificationService::Get().Schedule({.Title = pContent.Title,
                                                                .Text = pContent.Text,
                                                                .FireTime = pFireTime,
                                                                .RepeatSeconds = pRepeatSeconds,
                                                                .SmallIcon = pContent.SmallIconName,
                                                                .LargeIcon = pContent.LargeIconName,
                                                                .BigPicture = pContent.BigPicNameOrUrl,
                                                                .Channel = Channel});
    // Recorded before StartTimer, which writes the number of the timer into this entry and may
    // lead to its withdrawal.
    mRecorded[pId] = {platformId, pContent.Title, pContent.Text, pFireTime};
    Save();
    StartTimer(pId, pFireTime);
}

void NativeNotificationsManager::SendNotification(const std::string& pId, float pDelayMinutes, const Content& pContent,
                                                  float pIntervalMinutes) {
    // Minutes become whole seconds: 0.5 gives 30. An interval under a second is cut to 0, which
    // means once.
    Send(pId, After(pDelayMinutes), pIntervalMinutes > 0 ? static_cast<int64_t>(pIntervalMinutes * 60) : 0, pContent);
}

void NativeNotificationsManager::SendNotificationDaily(const std::string& pId, float pDelayMinutes, int pHour,
                                                       int pMinute, const Content& pContent, bool pIsRepeat) {
    // The delay moves the finished time of today, not the day it is taken from: 20:00 with 90
    // minutes gives 21:30.
    const int64_t delay = After(pDelayMinutes) - Clock::UtcMilliseconds();
    Send(pId, At(Clock::UtcMilliseconds(), 0, pHour, pMinute) + delay, pIsRepeat ? Day / Second : 0, pContent);
}

void NativeNotificationsManager::SendNotificationWeekly(const std::string& pId, float pDelayMinutes, int pWeekday,
                                                        int pHour, int pMinute, const Content& pContent,
                                                        bool pIsRepeat) {
    const int64_t from = After(pDelayMinutes);
    // Days up to the wanted weekday, 0 to 6. From Wednesday (3) to Monday (1) it is (1 - 3 + 7) %
    // 7 = 5; a 7 for Sunday fits the 0 of tm_wday through the remainder.
    const int days = (pWeekday - LocalTime(from).tm_wday + 7) % 7;
    // On the wanted weekday itself the time may have passed. At 10:00:30 a request for 10:00 is
    // over and goes to the next week, one for 10:01 still comes today.
    const bool isOver = days == 0 && from >= At(from, 0, pHour, pMinute) / Minute * Minute;
    Send(pId, At(from, isOver ? 7 : days, pHour, pMinute), pIsRepeat ? 7 * Day / Second : 0, pContent);
}

/// One whose time has come is withdrawn at once, and forgotten.
void NativeNotificationsManager::StartTimer(const std::string& pId, int64_t pFireTime) {
    const int timer = mTimers.Start(WithdrawInTime(pId, pFireTime));
    // Looked up only after the start, because a withdrawal that is already due erases the record.
    if (const auto recorded = mRecorded.find(pId); recorded != mRecorded.end()) {
        recorded->second.Timer = timer;
    }
}

// Takes the name by value: the coroutine can wait for days, long after the caller's string is
// gone.
Engine::Task<> NativeNotificationsManager::WithdrawInTime(std::string pId, int64_t pFireTime) {
    const auto isSoon = [pFireTime] { return pFireTime - Clock::UtcMilliseconds() <= Minute; };
    if (!isSoon()) {
        co_await Engine::Until(isSoon);  // by the clock, which goes on while the phone shows something else
    }
    // Looked at once, when the last minute begins. If the player is away then, the notification
    // stays and will appear, even if the player returns within that minute.
    if (!mIsPaused && Engine::Application::Get().HasFocus) {
        CancelNotification(pId);
    }
}

void NativeNotificationsManager::Forget(const std::string& pId) {
    if (const auto recorded = mRecorded.find(pId); recorded != mRecorded.end()) {
        NotificationService::Get().Cancel(recorded->second.PlatformId);
        // Without this the old timer would later withdraw the notification that has taken over the
        // name.
        mTimers.Stop(recorded->second.Timer);
        mRecorded.erase(recorded);
    }
}

void NativeNotificationsManager::CancelNotification(const std::string& pId) {
    // An unknown name changes nothing, so nothing is written either.
    if (mRecorded.contains(pId)) {
        Forget(pId);
        Save();
    }
}

void NativeNotificationsManager::CancelAllNotification() {
    // Also reaches notifications that the phone still holds but mRecorded does not know. The
    // counts of the day stay.
    NotificationService::Get().CancelAll();
    mTimers.StopAll();
    mRecorded.clear();
    Save();
}

void NativeNotificationsManager::RequestNotifyPermission() {
    constexpr int AsksItself = 33;  // the level of the system from which games ask; before, it does with the first one
    constexpr const char* Times = "RequestPermissionTimes";
    const int times = Settings::Get().GetInt(Times);
    if (Tolvar::PhoneMgr::OnSDKVersion() >= AsksItself) {
        NotificationService::Get().RequestPermission();
    } else if (times != 0) {
        NotificationService::Get().OpenSettings();
    } else {
        SendNotification(startWelcomeNotifyID, 1, {"Welcome", "Welcome"});
    }
    // Counted on every path, so below level 33 only the first request ever sends the welcome and
    // later ones open the settings.
    Settings::Get().SetInt(Times, times + 1);
    ZelFramework::QsDebug::Log("Dv RequestNotifyPermission:" + std::to_string(times + 1), "Log");
}

// ---- What outlives the run

void NativeNotificationsManager::Save() const {
    const Settings::OneWrite together;
    SaveMap("_notificationIdDic", mRecorded, [](const auto&, const Recorded& pOne) { return pOne.PlatformId; });
    SaveMap("_androidNotificationDic", mRecorded, [](const std::string& pId, const Recorded& pOne) {
        // Parsed back so that the map holds objects and not quoted text, as Load reads their
        // members by name.
        return ordered_json::parse(NotificationData(pId, pOne.Title, pOne.Text, TimeText(pOne.FireTime), ""));
    });
}

void NativeNotificationsManager::Load() {
    // Timers of the records that are about to go would otherwise act on loaded ones of the same
    // name.
    mTimers.StopAll();
    mRecorded.clear();
    mSentCount.clear();
    LoadMap("_notificationIdDic", "加载通知ID字典失败: ", [&](const std::string& pId, const auto& pValue) {
        mRecorded[pId].PlatformId = pValue;
    });
    LoadMap("_androidNotificationDic", "加载Android通知字典失败: ", [&](const std::string& pId, const auto& pValue) {
        // Joins what the first map has given for this name; a name found in only one of the maps
        // keeps defaults for the rest.
        Recorded& recorded = mRecorded[pId];
        recorded.Title = pValue.value("title", "");
        recorded.Text = pValue.value("text", "");
        recorded.FireTime = ReadTime(pValue.value("fireTime", ""));
    });
    LoadMap("NotificationSentCount",
            "加载通知发送计数失败: ", [&](const std::string& pId, const auto& pValue) { mSentCount[pId] = pValue; });
    // The first ten characters are the date, in the form that CountOne compares. Without a stored
    // time the day is empty, so the first sending resets the counts.
    mCountedDay = Settings::Get().GetText("LastResetTime").substr(0, 10);
    // Those that repeat have had their first time already, and stay.
    std::vector<std::string> ahead;
    // Names are gathered first, since StartTimer can lead to a withdrawal, which erases from the
    // map and would break this loop.
    for (const auto& [id, recorded] : mRecorded) {
        if (recorded.FireTime > Clock::UtcMilliseconds()) {
            ahead.push_back(id);
        }
    }
    for (const std::string& id : ahead) {
        StartTimer(id, mRecorded[id].FireTime);
    }
}

// ---- For scripts

void NativeNotificationsManager::Tell(const std::string& pJson) {
    // Goes through a copy, so a listener may add or remove listeners while it is called. One
    // removed during the round is still called in it.
    for (const auto& [id, listener] : std::map(mListeners)) {
        listener(pJson);
    }
}

std::string NativeNotificationsManager::AddOnTheNotificationReceivedListener(Listener pListener) {
    const std::string id = "OnTheNotificationReceived" + std::to_string(mLastListener++);
    mListeners[id] = std::move(pListener);
    // The listener is entered before this, or the messages would only be put aside again. They
    // reach it before the caller has the id, and the emptied cache lets each be replayed once.
    for (const std::string& trace : std::exchange(mCachedTraceIds, {})) {
        TriggerPushClickEventRecordFromSarvelle(trace);
    }
    return id;
}

void NativeNotificationsManager::RemoveOnTheNotificationReceivedListener(const std::string& pListenerId) {
    mListeners.erase(pListenerId);
}

void NativeNotificationsManager::TriggerPushClickEventRecordFromSarvelle(const std::string& pTraceId) {
    // A tap can come before scripts listen, such as one that starts the game, so it waits for the
    // first listener.
    if (mListeners.empty()) {
        mCachedTraceIds.push_back(pTraceId);
    } else {
        Tell(NotificationData(pTraceId, "Sarvelle_{traceId}", "Nothing", "Nothing", "Nothing"));
    }
}

}  // namespace Veyra::NativeNotifications
