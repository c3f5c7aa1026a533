/*
 * Gives scripts the stored settings and HTTP requests by registering functions on a Script under
 * dotted names. BindServer runs both groups in turn, and the functions are thin steps to Settings,
 * HttpUtil and the reporters that fill in what a script left out. The requests share
 * HttpUtil::Token, which LuaHelper.SetSeverToken replaces, so a script sets it before the requests
 * that rely on it.
 */
#include "engine/core/Device.h"
#include "engine/core/Settings.h"
#include "engine/script/Script.h"
#include "lua/Bindings.h"
#include "platform/HttpUtil.h"
#include "platform/PhoneMgr.h"
#include "platform/TqReporter.h"
#include "telemetry/tracker/WexoDeviceFingerprint.h"

using namespace Engine;

namespace Tolvar {
namespace {

/// Numbers and texts that outlive the run.
void BindSettings(Script& pScript) {
    pScript.Function("Settings.GetInt", [](std::string_view pKey, std::optional<int> pDefault) {
        return Settings::Get().GetInt(pKey, pDefault.value_or(0));
    });
    pScript.Function("Settings.SetInt",
                     [](std::string_view pKey, int pValue) { Settings::Get().SetInt(pKey, pValue); });
    pScript.Function("Settings.GetText", [](std::string_view pKey, std::optional<std::string> pDefault) {
        return Settings::Get().GetText(pKey, pDefault.value_or(""));
    });
    pScript.Function("Settings.SetText",
                     [](std::string_view pKey, std::string_view pValue) { Settings::Get().SetText(pKey, pValue); });
    pScript.Function("Settings.OneWrite", [](ScriptRef pChanges) {
        // Lives until the script function returns or throws. It needs its name: an unnamed
        // temporary would be destroyed before pChanges is called.
        const Settings::OneWrite together;
        pChanges.Call();
    });
    pScript.Function("Settings.Flush", [] { return Settings::Get().Flush(); });
    pScript.Function("Settings.Delete", [](std::string_view pKey) { Settings::Get().Delete(pKey); });
}

void BindRequests(Script& pScript) {
    using Callback = HttpUtil::Callback;
    // A missing token and an empty one both mean the shared token, read when the request is made:
    // "" gives HttpUtil::Token, "abc" gives "abc". The request lambdas capture this helper by
    // value because they outlive BindRequests.
    const auto tokenOr = [](const std::optional<std::string>& pToken) {
        return pToken && !pToken->empty() ? *pToken : HttpUtil::Token;
    };
    // For the requests whose script form has no timeout. Being constexpr, it is used in the
    // lambdas without a capture.
    constexpr int Timeout = 4;
    pScript.Function("TqLuaReport", [](const std::string& pMessage, std::optional<std::string> pExtraMessage) {
        TqReporter::Report(pMessage, pExtraMessage.value_or(""));
    });
    pScript.Function("LuaHelper.GetDeviceUniqueIdentifier", &PhoneMgr::OnGetOnlyID);
    pScript.Function("LuaHelper.NewGuid", &KELV_SDK::NewGuid);
    pScript.Function("LuaHelper.IsNetworkAvailable", &HttpUtil::IsNetworkAvailable);
    pScript.Function("LuaHelper.SetSeverToken", [](const std::string& pToken) { HttpUtil::Token = pToken; });
    pScript.Function("LuaHelper.UploadSeverData",
                     [](const std::string& pUrl, const std::string& pJson, Callback pDone) {
                         HttpUtil::Post(pUrl, HttpUtil::Token, pJson, Timeout, pDone);
                     });
    pScript.Function("LuaHelper.DownloadSeverData", [](const std::string& pUrl, Callback pDone) {
        HttpUtil::Get(pUrl, HttpUtil::Token, Timeout, pDone);
    });
    // The token goes out as given, so an empty one stays empty here, unlike in SendGetQuest.
    pScript.Function("LuaHelper.DownLoadServerDataWithToken",
                     [](const std::string& pUrl, const std::string& pToken, Callback pDone) {
                         HttpUtil::Get(pUrl, pToken, Timeout, pDone);
                     });
    pScript.Function("LuaHelper.PostSeverData", [](const std::string& pUrl, Callback pDone) {
        HttpUtil::Post(pUrl, HttpUtil::Token, "", Timeout, pDone);
    });
    pScript.Function("LuaHelper.PostServerDataWithToken",
                     [](const std::string& pUrl, const std::string& pToken, Callback pDone) {
                         HttpUtil::Post(pUrl, pToken, "", Timeout, pDone);
                     });
    pScript.Function("LuaHelper.SendGetQuest",
                     [=](const std::string& pUrl, int pTimeout, Callback pDone, std::optional<std::string> pToken) {
                         HttpUtil::Get(pUrl, tokenOr(pToken), pTimeout, pDone);
                     });
    // A missing body is sent as "" and a missing zip flag as false. pTimeout and pDone follow the
    // optional body, so a script without one still has to pass nil in its place.
    pScript.Function(
        "LuaHelper.SendPostQuest", [=](const std::string& pUrl, std::optional<std::string> pJson, int pTimeout,
                                       Callback pDone, std::optional<bool> pZip, std::optional<std::string> pToken) {
            HttpUtil::Post(pUrl, tokenOr(pToken), pJson.value_or(""), pTimeout, pDone, pZip.value_or(false));
        });
}

}  // namespace

void BindServer(Script& pScript) {
    BindSettings(pScript);
    BindRequests(pScript);
}

}  // namespace Tolvar
