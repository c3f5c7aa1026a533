/*
 * Answers questions about the phone from Engine::Device and starts the network check of the game.
 * OnRequestNetworkPermission runs at most one check at a time; CheckNetwork asks
 * IsNetworkReachability again and again until there is a network or the time is used up, then
 * publishes an event. The event comes in both cases, so whoever hears it has to look at the
 * network itself.
 */
#include "platform/PhoneMgr.h"

#include "engine/async/Task.h"
#include "engine/core/Application.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
#include "platform/LocalNotifications.h"

#include <algorithm>
#include <cstdlib>

using Engine::Device;
using Engine::Log;

namespace Tolvar {
namespace {

constexpr double NetworkTimeout = 0.3;  // of all checks together
struct {
    bool IsRunning = false;
    double Seconds = 0;
} sCheck;

Engine::Task<> CheckNetwork() {
    const auto isOver = [] {
        // Adds up over all checks. Once the limit is reached, a later check without a network ends
        // at its first look.
        sCheck.Seconds += Engine::Clock::DeltaTime();
        const bool isReachable = PhoneMgr::IsNetworkReachability();
        if (!isReachable && sCheck.Seconds >= NetworkTimeout) {
            Log::Error("网络检查超时，停止检查。" + std::to_string(Engine::Clock::Time()));
        }
        return isReachable || sCheck.Seconds >= NetworkTimeout;
    };
    co_await Engine::Until(isOver);
    // Cleared before the event, so that a receiver can request the next check at once.
    sCheck.IsRunning = false;
    ZelFramework::Core::ZelDriver::GlobalEventSvc->Publish(ZelFramework::GlobalEvent::Global_GoReGengXinState);
}

}  // namespace

std::string PhoneMgr::OnGetOnlyID() {
    return "Android_" + Device::Get().UniqueId;
}

std::string PhoneMgr::OnGetDeviceModel() {
    return Engine::Lower(Device::Get().Model);
}

std::string PhoneMgr::OnOSVersion() {
    return Engine::Lower(Device::Get().OperatingSystem);
}

int PhoneMgr::OnSDKVersion() {
    const std::string& system = Device::Get().OperatingSystem;  // "Android OS 13 / API-33"
    const size_t level = system.find("API-");
    // Skips the four characters of "API-" and reads digits up to the first other character, here
    // 33. A system text without that mark gives 0, which is below any level callers compare with.
    return level == std::string::npos ? 0 : std::atoi(system.c_str() + level + 4);
}

std::string PhoneMgr::OnGetCountry() {
    return Device::Get().Country.empty() ? "Unknown" : Device::Get().Country;
}

std::string PhoneMgr::GetCurrentGraphicsApi() {
    return Device::Get().GraphicsApi;
}

bool PhoneMgr::IsNetworkReachability() {
    static constexpr const char* lines[] = {"======> 没有联网", "======> 移动网络", "======> WiFi"};
    // What is neither None nor Carrier is logged as WiFi. Each call writes a line, so a running
    // check fills the log.
    const Engine::Reachability network = Device::Get().Network;
    Log::Info(lines[network == Engine::Reachability::None      ? 0
                    : network == Engine::Reachability::Carrier ? 1
                                                               : 2] +
              std::to_string(Engine::Clock::Time()));
    return network != Engine::Reachability::None;
}

void PhoneMgr::OnRequestNetworkPermission() {
    // Sets the flag and reads its old value in one step. A request during a check starts nothing
    // and shares its event.
    if (!std::exchange(sCheck.IsRunning, true)) {
        Engine::Forget(CheckNetwork());
    }
}

bool PhoneMgr::RequestPermission(const std::string& pName) {
    // The name goes only into the log; each one gets the state of the notification permission as
    // its answer.
    const bool isGranted = NotificationService::Get().IsAllowed();
    Log::Info(pName + (isGranted ? ": Granted" : ": Denied"));
    return isGranted;
}

void PhoneMgr::KillProcess() {
    // Only asks for the end: this call returns, and code after it still runs.
    Engine::Application::Get().QuitRequested = true;
}

}  // namespace Tolvar
