/*
 * Reads the developers' settings on the first call of Get and looks for this device's identifier
 * in their list; the answer stays in isGMDevice until the next refresh.
 */
#include "platform/DeveloperSettings.h"

#include "engine/core/ReadSettings.h"
#include "platform/PhoneMgr.h"

#include <algorithm>

namespace Tolvar {

void DeveloperSettings::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(WhitePassWord, deviceWhiteList, luaUrlTrustedHosts, userInfoSvnUrl, svnUserName, svnUserPwd,
                loginShortcutDic, ProfileToken);
}

DeveloperSettings& DeveloperSettings::Get() {
    // Read once, so a changed file counts only after a restart.
    static DeveloperSettings sSettings = [] {
        DeveloperSettings settings;
        Engine::ReadSettings("DeveloperSettings.json", settings);
        return settings;
    }();
    return sSettings;
}

bool DeveloperSettings::OnRefreshGMDeviceStatus() {
    return isGMDevice = std::ranges::count(Get().deviceWhiteList, PhoneMgr::OnGetOnlyID()) > 0;
}

}  // namespace Tolvar
