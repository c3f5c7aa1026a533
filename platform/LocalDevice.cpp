/*
 * Answers questions about the phone from the data of Engine::Device, the folders of the game and
 * fixed texts. Except for one section, Ask looks a label up in the pairs that Answers builds anew
 * for the call, so battery, network and permission are those of the moment. A label that is not
 * among them gets "False" if it begins like a yes-or-no question, otherwise an empty text. No
 * state is kept here, and callers get the class only through StandIn, as a DeviceQuery.
 */
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/NamedEnum.h"
#include "platform/LocalNotifications.h"
#include "platform/PhoneMgr.h"
#include "platform/PlatformManager.h"

#include <algorithm>

using Engine::Device;

namespace Tolvar {
namespace {

// Spelled like the fixed answers in the table, so that readers of these texts meet one form of yes
// and no.
std::string Told(bool pIsTrue) {
    return pIsTrue ? "True" : "False";
}

/// The phone that Engine::Device describes: without a SIM card and a camera, and with an app for mail.
class LocalDevice : public DeviceQuery {
public:
    std::string Ask(std::string_view pSection, std::string_view pLabel) override {
        // Decided before the table is built, as these labels carry their own answer: "Music dir"
        // gives "Music". Without a space, find returns npos and substr keeps the whole label.
        if (pSection == "ENVIRONMENT DIRS") {
            return std::string(pLabel.substr(0, pLabel.find(' ')));  // they are called as what lies there
        }
        const auto answers = Answers();
        // A label must match exactly, letter case included. The first match wins, so a second pair
        // with the same label would never be seen.
        const auto found = std::ranges::find(answers, pLabel, &std::pair<std::string_view, std::string>::first);
        // The space after each word matters: "Is charging" counts as a question, "Island" does
        // not. This decides only for labels that the table lacks, so "Has vibrator" stays "True".
        constexpr std::string_view Questions[] = {"Has ", "Is ", "Can "};
        const bool isQuestion =
            std::ranges::any_of(Questions, [&](std::string_view pBegin) { return pLabel.starts_with(pBegin); });
        return found != answers.end() ? found->second : isQuestion ? "False" : "";
    }
    std::vector<std::string> List(std::string_view pWhat) override {
        return pWhat == "Installed Apps" ? std::vector{Device::Get().PackageId} : std::vector<std::string>();
    }
    // Must agree with "Has mail app" in the table, which answers the same question as text.
    bool HasEmailApp() override { return true; }
    bool IsPackageInstalled(const std::string& pPackage) override { return pPackage == Device::Get().PackageId; }
    void ShareScreenshot(const std::string& pTitle) override { PhoneCalls::Add("Device.ShareScreenshot {0}", pTitle); }

private:
    static std::vector<std::pair<std::string_view, std::string>> Answers() {
        const Device& device = Device::Get();
        const Engine::Folders& folders = Engine::Folders::Get();
        // Whole percents, cut off and not rounded: a level of 0.875 becomes "87".
        const std::string percent = std::to_string(static_cast<int>(device.BatteryLevel * 100));
        const std::string level = std::to_string(PhoneMgr::OnSDKVersion());
        const std::string saves = folders.Persistent.string(), passing = folders.Temporary.string();
        // Both are false without a network. "Data State" follows the carrier alone, so on Wi-Fi it
        // says "Disconnected" while "Internet connected" says "True".
        const bool isLocal = device.Network == Engine::Reachability::Local;
        const bool isCarrier = device.Network == Engine::Reachability::Carrier;
        // The labels are views of literals, which outlive the returned vector; a label put
        // together at run time would dangle.
        return {{"ANDROID_ID", device.UniqueId},
                {"Sim state", "Absent"},
                {"Network country ISO", device.Country},
                {"Call state", "Idle"},
                {"Data activity", "None"},
                {"Data Network Type", "Unknown"},
                {"Data State", isCarrier ? "Connected" : "Disconnected"},
                {"Network Type", "Unknown"},
                {"Phone Count", "0"},
                {"Phone Type", "None"},
                {"Sim Carrier Id", "-1"},
                {"Voice Network Type", "Unknown"},
                {"Internet connected", Told(isLocal || isCarrier)},
                {"Wifi enabled", "True"},
                {"Wifi connected", Told(isLocal)},
                {"Wifi signal level", isLocal ? "100" : "0"},
                {"Mobile connected", Told(isCarrier)},
                {"DEVICE", device.BuildModel},
                {"MODEL", device.Model},
                {"PRODUCT", device.BuildProduct},
                {"MANUFACTURER", device.BuildManufacturer},
                {"CODENAME", "REL"},
                {"INCREMENTAL", device.BuildFingerprint},
                {"PREVIEW_SDK_INT", "0"},
                {"RELEASE", device.OperatingSystem},
                {"SDK_INT", level},
                {"Has mail app", "True"},
                {"Has vibrator", "True"},
                {"Vibration effects supported", "True"},
                {"Has amplitude control", "True"},
                {"GPS enabled", "False"},
                {"Package", device.PackageId},
                {"Cache dir", passing},
                {"Data dir", saves},
                {"Files dir", saves},
                {"External storage state", "unmounted"},
                {"External storage removable", "False"},
                {"External storage emulated", "False"},
                {"Current battery capacity (%)", percent},
                {"Current battery health", "Good"},
                {"Current battery charge level", percent},
                {"Maximum battery charge level", "100"},
                {"Current battery status", Engine::NameOf(device.Battery)},
                {"Phone plugged state", device.Battery == Engine::BatteryState::Charging ? "Ac" : "None"},
                {"Battery charge level (%)", percent},
                {"Is battery low", Told(device.BatteryLevel < 0.15f)},
                {"Is battery present", "True"},
                {"Has access network state permission", "True"},
                {"App opened from notification", "False"},
                {"Notification channels supported", "False"},
                {"Notifications enabled", Told(NotificationService::Get().IsAllowed())},
                {"Current Interruption Filter", "All"}};
    }
};

}  // namespace

std::unique_ptr<DeviceQuery> DeviceQuery::StandIn() {
    return std::make_unique<LocalDevice>();
}

}  // namespace Tolvar
