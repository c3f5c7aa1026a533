/*
 * Switches to another account by storing its uid and ending the process. LoginUid may first fetch
 * the list of names, which Load downloads and ParseUserInfo turns into userInfoDic, and then runs
 * again with it. FindUid looks a name up in that list. Local data is cleared before the new uid is
 * stored.
 */
#include "devtools/console/AccountSwitch.h"

#include "devtools/console/CommandHandlers.h"
#include "engine/core/Call.h"
#include "engine/core/Settings.h"
#include "engine/core/Strings.h"
#include "engine/net/Http.h"
#include "framework/util/Base64.h"
#include "framework/util/Format.h"
#include "level/GameFacts.h"
#include "platform/DeveloperSettings.h"
#include "platform/PhoneMgr.h"
#include "platform/PlayerData.h"
#include "resources/hotupdate/PackageVersionInfoStorage.h"

#include <algorithm>
#include <stdexcept>

using Engine::Settings;
using Engine::Trimmed;

namespace Tolvar {

using namespace RunningGMConsoleCommonLogic;

namespace {

constexpr int OutLineNetType = 2;  // for players

}  // namespace

AccountSwitch& AccountSwitch::Get() {
    static AccountSwitch sInstance;
    return sInstance;
}

std::string AccountSwitch::FindUid(std::string pName) const {
    pName = Engine::Lower(pName);
    if (!getUserInfo) {
        return pName;
    }
    // The list goes before the developer's own shortcuts. What neither knows comes back in lower
    // case, so a uid can be typed as well as a name.
    if (const auto known = userInfoDic.find(pName); known != userInfoDic.end()) {
        return known->second;
    }
    for (const auto& [name, uid] : DeveloperSettings::Get().loginShortcutDic) {
        if (Engine::Lower(name) == pName) {
            return uid;
        }
    }
    return pName;
}

void AccountSwitch::LoginUid(const std::string& pUid, bool pFromList) {
    if (pFromList && !getUserInfo) {
        // The second run has pFromList false, so it cannot fetch again. After a failed download it
        // does not come, and Load just logs.
        return GetUserInfo([this, pUid] { LoginUid(pUid, false); });
    }
    const std::string uid = FindUid(pUid);
    if (uid.empty()) {
        return Log("GameTool", "用户信息获取失败,请先确定有用户信息");
    }
    {
        const Settings::OneWrite together;
        ExecuteLuaCode("GMHelper.ClearLocalData()");  // comes first: it throws while no scripts run
        PlayerData::Forget();
        // Stored after both clearings, so neither can take it away. The block ends before the
        // kill, since a killed process would not run OneWrite's destructor.
        Settings::Get().SetText("QsEditorTool_CustomCoverUID", uid);
    }
    PhoneMgr::KillProcess();
}

namespace {

Engine::Task<> Load(std::function<void()> pDone) {
    const DeveloperSettings& settings = DeveloperSettings::Get();
    const std::string login = "Basic " + ZelFramework::ToBase64(settings.svnUserName + ":" + settings.svnUserPwd);
    const Engine::HttpRequest request{.Url = settings.userInfoSvnUrl, .Headers = {{"Authorization", login}}};
    // pDone is a parameter by value, so it lives in the coroutine's frame across this wait.
    const Engine::HttpResponse answer = co_await Engine::Http::Send(request);
    if (answer.Succeeded()) {
        AccountSwitch::Get().ParseUserInfo(answer.Body, GameFacts::Get().Versions->BuiltIn().NetType == OutLineNetType);
        Engine::Call(pDone);
    } else {
        Engine::Log::Warning("获取用户信息失败：" + answer.Error);
    }
}

}  // namespace

void AccountSwitch::GetUserInfo(std::function<void()> pDone) {
    Engine::Forget(Load(std::move(pDone)));
}

/// Two sections, "->InLineStart" to "->InLineEnd" and the same with OutLine, with lines such as "name: 123: who it is".
void AccountSwitch::ParseUserInfo(std::string_view pContent, bool pIsOutside) {
    if (pContent.empty()) {
        return Log("GameTool", "获取的用户信息内容为空");
    }
    userInfoDic.clear();
    std::map<std::string, std::string> sections[2];
    int section = -1;
    while (!pContent.empty()) {
        const std::string_view line = Trimmed(pContent.substr(0, pContent.find_first_of("\r\n")));
        // Without a line break the find gives npos, and size - 1 + 1 takes all that is left, which
        // ends the loop. A break of \r\n yields an empty line in between, which matches nothing
        // below.
        pContent.remove_prefix(std::min(pContent.find_first_of("\r\n"), pContent.size() - 1) + 1);
        const auto has = [line](const char* pText) { return line.find(pText) != std::string_view::npos; };
        const size_t colon = line.find(':');
        if (has("->InLineStart")) {
            section = 0;
        } else if (has("->InLineEnd")) {
            section = section == 0 ? -1 : section;
        } else if (has("->OutLineStart")) {
            section = 1;
        } else if (has("->OutLineEnd")) {
            section = section == 1 ? -1 : section;
        } else if (section >= 0 && colon != std::string_view::npos) {
            // From "name: 123: who it is" this leaves " 123: who it is", and the next line cuts it
            // to 123. Without a second colon the whole rest is the uid.
            std::string_view uid = line.substr(colon + 1);
            uid = Trimmed(uid.substr(0, uid.find(':')));
            const std::string name = Engine::Lower(Trimmed(line.substr(0, colon)));
            // Names are in lower case, so Test and test clash. Both sections are read, so a double
            // in the one that is not used also throws, before getUserInfo is set.
            if (!sections[section].emplace(name, uid).second) {
                throw std::runtime_error("The list of accounts has " + name + " twice");
            }
        }
    }
    getUserInfo = true;
    userInfoDic = std::move(sections[pIsOutside]);
}

}  // namespace Tolvar
