#pragma once

#include "engine/core/Signal.h"
#include "platform/PhoneService.h"

#include <cstdint>
#include <map>
#include <string>

namespace Tolvar {

/// The phone's notifications.
class NotificationService : public PhoneService<NotificationService> {
public:
    struct Notification {
        std::string Title;
        std::string Text;
        int64_t FireTime = 0;       ///< milliseconds since 1970
        int64_t RepeatSeconds = 0;  ///< 0 for once
        std::string SmallIcon, LargeIcon, BigPicture;
        std::string Channel;
    };

    /// The number to cancel it with.
    virtual int Schedule(Notification pNotification) = 0;
    virtual void Cancel(int pId) = 0;
    virtual void CancelAll() = 0;

    virtual bool IsAllowed() = 0;
    virtual void RequestPermission() = 0;
    /// Opens the phone's page on which the player allows notifications, or not.
    virtual void OpenSettings() = 0;

    /// Told of a notification that comes while the game runs.
    Engine::Signal<int, const Notification&> Received;

    static std::unique_ptr<NotificationService> StandIn();
};

/// A stand-in that only keeps what is scheduled. Players who are asked allow notifications.
class LocalNotifications : public NotificationService {
public:
    int Schedule(Notification pNotification) override;
    void Cancel(int pId) override { Scheduled.erase(pId); }
    void CancelAll() override { Scheduled.clear(); }
    bool IsAllowed() override { return Allowed; }
    void RequestPermission() override;
    void OpenSettings() override;

    std::map<int, Notification> Scheduled;
    bool Allowed = true;

private:
    int mLast = 0;
};

}  // namespace Tolvar
