#pragma once

#include "platform/PhoneService.h"

#include <string>
#include <vector>

namespace Tolvar {

/// What the phone knows of itself and can do for a moment.
class DeviceQuery : public PhoneService<DeviceQuery> {
public:
    /// An answer for the device report, by its section and label: "Build class", "MODEL".
    virtual std::string Ask(std::string_view pSection, std::string_view pLabel) = 0;
    /// The texts of "Cell info", "Installed Apps", "Notification channels" and "Notification channel groups".
    virtual std::vector<std::string> List(std::string_view pWhat) = 0;
    virtual bool HasEmailApp() = 0;
    virtual bool IsPackageInstalled(const std::string& pPackage) = 0;
    virtual void ShareScreenshot(const std::string& pTitle) = 0;

    static std::unique_ptr<DeviceQuery> StandIn();
};

/// Services of the phone's system that scripts reach as PlatformManager.platform.
namespace AndroidPlatform {

/// The store's card for ratings. Global_StoreReview says how it went: 0, or -1 to -3 with the name of an error.
void OpenReview();
void SendMail(const std::string& pEmail, const std::string& pTitle, const std::string& pContent);
/// All that can be found out about the phone, for support.
std::string GetDeviceInfo();
inline void ShareScreenshot() {
    DeviceQuery::Get().ShareScreenshot("Share via...");
}

}  // namespace AndroidPlatform
}  // namespace Tolvar
