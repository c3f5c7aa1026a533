/*
 * Checks when local notifications are planned, replaced, refused and withdrawn, with
 * LocalNotifications in place of a phone. Time stands at noon on a Wednesday and moves only
 * through Run, so the hours that Due returns can be worked out by hand. The manager stores its
 * counts in the settings, which are emptied around each test.
 */
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Settings.h"
#include "platform/NativeNotificationsManager.h"

#include <gmock/gmock.h>

#include <ctime>

namespace Veyra::NativeNotifications {
namespace {

using Engine::Clock;
using testing::ElementsAre;
using testing::HasSubstr;
using Tolvar::LocalNotifications;
using Tolvar::NotificationService;

class Notifications : public testing::Test {
protected:
    // mManager is a member and so is built before this body empties the settings and installs the
    // phone.
    Notifications() {
        Engine::Settings::Get().DeleteAll();
        auto phone = std::make_unique<LocalNotifications>();
        // The service takes ownership, so the bare pointer is fetched before the move and is good
        // until Use(nullptr).
        sPhone = phone.get();
        NotificationService::Use(std::move(phone));
        // Month 11 is December and year 126 is 2026. The -1 lets mktime work out summer time, so
        // it is noon wherever the test runs.
        std::tm noon = {.tm_min = 0, .tm_hour = 12, .tm_mday = 23, .tm_mon = 11, .tm_year = 126, .tm_isdst = -1};
        Clock::StartFixed(std::mktime(&noon) * 1000);  // a Wednesday
    }
    ~Notifications() override {
        Engine::Settings::Get().DeleteAll();
        NotificationService::Use(nullptr);
    }

    static void Run(double pMinutes) {
        for (int i = 0; i < pMinutes; ++i) {
            Clock::Tick(60);
            Engine::Frame::Run(Engine::Phase::Update);
        }
    }
    /// Hours from now until each.
    static std::vector<double> Due() {
        // In the order of the ids, not of the times.
        std::vector<double> hours;
        for (const auto& [id, one] : sPhone->Scheduled) {
            hours.push_back(static_cast<double>((one.FireTime - Clock::UtcMilliseconds()) / 1000) / 3600.0);
        }
        return hours;
    }
    static inline LocalNotifications* sPhone = nullptr;
    NativeNotificationsManager mManager;
};

TEST_F(Notifications, ComeOnceForEachNameAndTwiceADay) {
    mManager.SendNotification("hearts", 60, {"Hearts", "They are full"});
    mManager.SendNotification("hearts", 120, {"Hearts", "They are full"});
    mManager.SendNotification("hearts", 180, {"Hearts", "They are full"});
    // The second call replaces the first, and the third is refused as one too many for the day:
    // 120 minutes stay, not 180.
    EXPECT_THAT(Due(), ElementsAre(2));
    mManager.MaxNotificationCountPerDay = 0;
    mManager.SendNotification("gift", 60, {"Gift", "Take it"});
    EXPECT_THAT(Due(), ElementsAre(2)) << "none a day is none";
}

TEST_F(Notifications, KnowTheDaysOfTheWeek) {
    mManager.SendNotificationDaily("a", 0, 18, 30, {"a", ""}, true);
    mManager.SendNotificationWeekly("b", 0, 3, 11, 0, {"b", ""}, false);
    mManager.SendNotificationWeekly("c", 0, 3, 13, 0, {"c", ""}, false);
    mManager.SendNotificationWeekly("d", 0, 7, 12, 0, {"d", ""}, false);
    mManager.SendNotificationWeekly("e", 0, 1, 12, 0, {"e", ""}, false);
    // From Wednesday noon: 18:30 is 6.5 hours away. Wednesday 11:00 has just passed, so it is 7 *
    // 24 - 1 = 167; 13:00 is still today. Day 7 is Sunday, 4 * 24 = 96, and day 1 is Monday, 5 *
    // 24 = 120.
    EXPECT_THAT(Due(), ElementsAre(6.5, 167, 1, 96, 120));
}

TEST_F(Notifications, AreWithdrawnFromWhoeverPlays) {
    mManager.SendNotification("hearts", 10, {"Hearts", ""});
    // Two minutes before its time the notification still stands; with one minute left it is
    // withdrawn, as the game is in front. Once paused, it is left alone.
    Run(8);
    EXPECT_EQ(Due().size(), 1u);
    Run(1);
    EXPECT_TRUE(Due().empty());
    mManager.OnPause(true);
    mManager.SendNotification("hearts", 10, {"Hearts", ""});
    Run(20);
    EXPECT_EQ(Due().size(), 1u);
}

TEST_F(Notifications, AreKnownAfterARestart) {
    mManager.SendNotification("hearts", 600, {"Hearts", ""});
    mManager.SendNotification("hearts", 600, {"Hearts", ""});
    mManager.SendNotification("gift", 600, {"Gift", ""});
    NativeNotificationsManager next;
    // Comes before the first sending, so that the new manager knows the counts and the planned
    // ones of the old.
    next.OnRequestNotification();
    next.SendNotification("hearts", 60, {"Hearts", ""});
    EXPECT_THAT(Due(), ElementsAre(10, 10)) << "both of today have been sent";
    next.CancelNotification("hearts");
    EXPECT_EQ(sPhone->Scheduled.begin()->second.Title, "Gift");
    EXPECT_EQ(Due().size(), 1u);
    next.CancelAllNotification();
    EXPECT_TRUE(Due().empty());
    NativeNotificationsManager last;
    last.OnRequestNotification();
    // Gift was sent once today, so a second one is still within the limit.
    last.SendNotification("gift", 60, {"Gift", ""});
    EXPECT_THAT(Due(), ElementsAre(1)) << "nobody remembers the old one";
}

TEST_F(Notifications, AreAllowedAsThePhoneHasIt) {
    Engine::Device& device = Engine::Device::Get();
    const std::string system = std::exchange(device.OperatingSystem, "Android OS 12 / API-31");
    sPhone->Allowed = false;
    mManager.OnPause(true);  // the phone asks about the first notification, outside the game
    // The first request sends a welcome, which makes the phone ask. As that was not allowed, the
    // second one opens the phone's settings.
    mManager.RequestNotifyPermission();
    EXPECT_EQ(sPhone->Scheduled.begin()->second.Title, "Welcome");
    mManager.RequestNotifyPermission();
    EXPECT_EQ(Tolvar::PhoneCalls::Latest().back(), "Notifications.OpenSettings");
    device.OperatingSystem = system;
    mManager.RequestNotifyPermission();
    EXPECT_TRUE(NativeNotificationsManager::CheckNotificationPermission());
}

TEST_F(Notifications, TapsWaitForWhoeverListens) {
    std::vector<std::string> told;
    mManager.TriggerPushClickEventRecordFromSarvelle("7");
    const std::string id =
        mManager.AddOnTheNotificationReceivedListener([&](const std::string& pJson) { told.push_back(pJson); });
    EXPECT_THAT(told, ElementsAre(HasSubstr(R"({"id":"7","title":"Sarvelle_{traceId}")")));
    mManager.RemoveOnTheNotificationReceivedListener(id);
    mManager.TriggerPushClickEventRecordFromSarvelle("8");
    EXPECT_EQ(told.size(), 1u);
}

}  // namespace
}  // namespace Veyra::NativeNotifications
