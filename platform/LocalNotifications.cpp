/*
 * Keeps notifications in a map instead of handing them to a phone, and notes requests in
 * PhoneCalls.
 */
#include "platform/LocalNotifications.h"

namespace Tolvar {

std::unique_ptr<NotificationService> NotificationService::StandIn() {
    return std::make_unique<LocalNotifications>();
}

int LocalNotifications::Schedule(Notification pNotification) {
    PhoneCalls::Add("Notifications.Schedule {0}: {1}", pNotification.Title, pNotification.Text);
    // Counted up before use, so the first number is 1; cancelling frees no number for reuse.
    Scheduled.emplace(++mLast, std::move(pNotification));
    return mLast;
}

void LocalNotifications::RequestPermission() {
    PhoneCalls::Add("Notifications.RequestPermission");
    Allowed = true;
}

void LocalNotifications::OpenSettings() {
    PhoneCalls::Add("Notifications.OpenSettings");
}

}  // namespace Tolvar
