#pragma once

#include <map>
#include <string>
#include <vector>

namespace Engine {
class Fields;
}

namespace Tolvar {

/// What only those who run the game know of its developers: the file "DeveloperSettings.json" in the data folder, which
/// does not ship. Without it there is no password that opens anything, and no device is a developer's.
struct DeveloperSettings {
    std::string WhitePassWord;                 ///< of the developers' console
    std::vector<std::string> deviceWhiteList;  ///< identifiers of devices that need no password
    std::vector<std::string> luaUrlTrustedHosts;

    // The list of test accounts, a text file, with names and passwords for HTTP.
    std::string userInfoSvnUrl, svnUserName, svnUserPwd;
    std::map<std::string, std::string> loginShortcutDic;

    std::string ProfileToken;  ///< opens the server that takes profiles

    static DeveloperSettings& Get();
    void Describe(Engine::Fields& pFields);

    /// Whether this device is a developer's, as of the last refresh.
    static inline bool isGMDevice = false;
    static bool OnRefreshGMDeviceStatus();
};

}  // namespace Tolvar
