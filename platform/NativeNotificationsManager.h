#pragma once

#include "engine/async/Task.h"
#include "platform/LocalNotifications.h"

#include <functional>
#include <optional>
#include <vector>

namespace Veyra::NativeNotifications {

/// Reminds the player of the game, by notifications under names that scripts choose. One with the name of another
/// replaces it, each name has only so many a day, and who is in the game needs no reminder: what would appear then is
/// withdrawn a minute before. All of it is remembered over restarts.
class NativeNotificationsManager {
public:
    static NativeNotificationsManager& Instance();

    /// Takes up what the last run has left, then calls the next step.
    void OnRequestNotification(std::function<void()> pNextAuthority = {});

    struct Content {
        std::string Title;
        std::string Text;
        std::string BigPicNameOrUrl = {};
        std::string SmallIconName = {};
        std::string LargeIconName = {};
    };
    /// Repeats after an interval above 0.
    void SendNotification(const std::string& pId, float pDelayMinutes, const Content& pContent,
                          float pIntervalMinutes = 0);
    /// Comes at a time of the day, local time, moved by the delay.
    void SendNotificationDaily(const std::string& pId, float pDelayMinutes, int pHour, int pMinute,
                               const Content& pContent, bool pIsRepeat);
    /// Comes on the next such day, from 1 for Monday to 7, and time from after the delay.
    void SendNotificationWeekly(const std::string& pId, float pDelayMinutes, int pWeekday, int pHour, int pMinute,
                                const Content& pContent, bool pIsRepeat);
    void CancelNotification(const std::string& pId);
    void CancelAllNotification();

    static bool CheckNotificationPermission() { return Tolvar::NotificationService::Get().IsAllowed(); }
    void RequestNotifyPermission();
    static void OpenAppSettingsView() { Tolvar::NotificationService::Get().OpenSettings(); }

    int MaxNotificationCountPerDay = 2;                    ///< for names that are not in CapsOfTable
    std::string startWelcomeNotifyID = "GameStartNotify";  ///< makes the phone ask for permission; has no cap
    /// The most notifications a day for each name, from the table of pushes.
    std::function<std::map<std::string, int>()> CapsOfTable;
    int GetNotificationMaxNotifyTimesPerDay(const std::string& pId) const;

    // Scripts hear of notifications that come in the game, and of messages that the player has tapped, as JSON.
    using Listener = std::function<void(const std::string&)>;
    std::string AddOnTheNotificationReceivedListener(Listener pListener);
    void RemoveOnTheNotificationReceivedListener(const std::string& pListenerId);
    void TriggerPushClickEventRecordFromSarvelle(const std::string& pTraceId);

    /// The player is not in the game, so nothing is withdrawn.
    void OnPause(bool pPaused) { mIsPaused = pPaused; }

private:
    struct Recorded {
        int PlatformId = 0;
        std::string Title, Text;
        int64_t FireTime = 0;
        int Timer = 0;
    };
    void Send(const std::string& pId, int64_t pFireTime, int64_t pRepeatSeconds, const Content& pContent);
    bool CountOne(const std::string& pId);
    void Forget(const std::string& pId);
    void StartTimer(const std::string& pId, int64_t pFireTime);
    Engine::Task<> WithdrawInTime(std::string pId, int64_t pFireTime);
    void Load();
    void Save() const;
    void Tell(const std::string& pJson);

    std::map<std::string, Recorded> mRecorded;
    std::map<std::string, int> mSentCount;
    std::string mCountedDay;
    std::map<std::string, Listener> mListeners;
    int mLastListener = 0;
    std::vector<std::string> mCachedTraceIds;
    bool mIsPaused = false;
    Engine::Routines mTimers;
};

}  // namespace Veyra::NativeNotifications
