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
/// Asks the player for one of Android's permissions, such as "android.permission.POST_NOTIFICATIONS". Here he has
/// decided on all of them at once, see LocalNotifications.
bool RequestPermission(const std::string& pName);
void KillProcess();

}  // namespace Tolvar::PhoneMgr
