#pragma once

#include "engine/core/Signal.h"

#include <cstdint>
#include <map>
#include <string>

namespace Tolvar {

/// The phone's notifications. Here they are only kept, for whoever wants to look.
class LocalNotifications {
public:
    struct Notification {
        std::string Title;
        std::string Text;
        int64_t FireTime = 0;       ///< milliseconds since 1970
        int64_t RepeatSeconds = 0;  ///< 0 for once
        std::string SmallIcon, LargeIcon, BigPicture;
        std::string Channel;
    };

    static LocalNotifications& Get() {
        static LocalNotifications sInstance;
        return sInstance;
    }

    /// The number to cancel it with.
    int Schedule(Notification pNotification) {
        Scheduled.emplace(++mLast, std::move(pNotification));
        return mLast;
    }
    void Cancel(int pId) { Scheduled.erase(pId); }
    void CancelAll() { Scheduled.clear(); }

    std::map<int, Notification> Scheduled;
    bool IsAllowed = true;
    /// One that came while the game runs.
    Engine::Signal<int, const Notification&> Received;

private:
    int mLast = 0;
};

}  // namespace Tolvar
