/*
 * Tells who plays, from the settings, the device and the package version. The settings are read at
 * each call, so a new login shows at the next one.
 */
#include "level/PlayerIdentity.h"

#include "engine/core/Device.h"
#include "engine/core/Settings.h"
#include "framework/util/Checksums.h"
#include "level/GameFacts.h"
#include "platform/Services.h"
#include "resources/hotupdate/PackageVersionInfoStorage.h"

using Engine::Settings;

namespace Tolvar::PlayerIdentity {

std::string GetUid() {
    const std::string chosen = Settings::Get().GetText("QsEditorTool_CustomCoverUID");  // by a developer
    // A chosen uid goes before both of these; the checksum of the device id serves only while no
    // uid is stored.
    const std::string own = TempUid() ? GetPhoneIdCRC() : Settings::Get().GetText("Player_Uid");
    const std::string& uid = chosen.empty() ? own : chosen;
    Services::SetPlayer(uid);
    return uid;
}

bool TempUid() {
    return Settings::Get().GetText("Player_Uid").empty();
}

std::string GetPhoneIdCRC() {
    return std::to_string(ZelFramework::Utility::CRC32::GetCrc32(Engine::Device::Get().UniqueId));
}

std::string GetLoginType() {
    return Settings::Get().GetText("LoginType", "guest");
}

std::string GetUserToken() {
    // Each login type has its own entry: the type "guest" leads to "LoginToken_guest".
    return Settings::Get().GetText("LoginToken_" + Settings::Get().GetText("LoginType"), "0");
}

std::string GetVersion() {
    return GameFacts::Get().Versions->Current().GetFullVersionString();
}

}  // namespace Tolvar::PlayerIdentity
