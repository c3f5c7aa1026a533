#pragma once

#include <string>

/// What scripts ask about the phone.
namespace Tolvar::PhoneMgr {

/// Always the same on one phone.
std::string OnGetOnlyID();
std::string OnGetDeviceModel();  ///< in lower case, as the next one
std::string OnOSVersion();
int OnSDKVersion();
std::string OnGetCountry();
std::string GetCurrentGraphicsApi();

bool IsNetworkReachability();
/// Publishes Global_GoReGengXinState when there is a network, or after a third of a second without one.
void OnRequestNetworkPermission();
void KillProcess();

}  // namespace Tolvar::PhoneMgr
