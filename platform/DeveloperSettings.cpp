#include "platform/DeveloperSettings.h"

#include "engine/core/Data.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "platform/PhoneMgr.h"

#include <algorithm>

namespace Tolvar {

void DeveloperSettings::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(WhitePassWord, deviceWhiteList, luaUrlTrustedHosts, userInfoSvnUrl, svnUserName, svnUserPwd,
                loginShortcutDic, ProfileToken);
}

DeveloperSettings& DeveloperSettings::Get() {
    static DeveloperSettings sSettings = [] {
        DeveloperSettings settings;
        constexpr const char* File = "DeveloperSettings.json";
        try {
            if (const auto text = Engine::ReadFile(Engine::Folders::Get().Data / File)) {
                settings = Engine::DataFile(*text, File).Root().As<DeveloperSettings>();
            }
        } catch (const Engine::DataError& error) {
            Engine::Log::Error(error.what());
        }
        return settings;
    }();
    return sSettings;
}

bool DeveloperSettings::OnRefreshGMDeviceStatus() {
    return isGMDevice = std::ranges::count(Get().deviceWhiteList, PhoneMgr::OnGetOnlyID()) > 0;
}

}  // namespace Tolvar
