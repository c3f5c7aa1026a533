#include "engine/core/Device.h"
#include "engine/core/Settings.h"
#include "lua/Bindings.h"
#include "lua/HttpUtil.h"
#include "lua/LuaValues.h"
#include "platform/IAPManager.h"
#include "platform/NativeNotificationsManager.h"
#include "platform/PhoneMgr.h"
#include "platform/Services.h"
#include "platform/TqReporter.h"
#include "telemetry/logcollect/TqCollecterMgr.h"
#include "telemetry/logcollect/TqFileUpload.h"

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
        const Settings::OneWrite together;
        pChanges.Call();
    });
    pScript.Function("Settings.Delete", [](std::string_view pKey) { Settings::Get().Delete(pKey); });
}

/// The guide's own numbers.
void BindGuideData(Script& pScript) {
    static constexpr std::string_view Prefix = "GuideModule_";
    const auto key = [](int pId) { return std::string(Prefix) + std::to_string(pId); };
    pScript.Function("LuaHelper.SaveDataStr",
                     [=](int pKeyId, int pValue) { Settings::Get().SetInt(key(pKeyId), pValue); });
    pScript.Function("LuaHelper.GetDataInt",
                     [=](int pKeyId, int pDefault) { return Settings::Get().GetInt(key(pKeyId), pDefault); });
}

void BindStore(Script& pScript) {
    using IAPManager::ProductData;
    pScript.Class<ProductData>("ProductData")
        .ReadOnly("Id", &ProductData::Id)
        .ReadOnly("Price", &ProductData::Price)
        .ReadOnly("CurrencyCode", &ProductData::CurrencyCode)
        .ReadOnly("PriceValue", &ProductData::PriceValue);
    pScript.Function("LuaHelper.GetProductInfo", &IAPManager::GetProductInfo);
}

/// What scripts tell of the game, see SDKMgr, and of how it runs.
void BindTelemetry(Script& pScript) {
    pScript.Function("SDKMgr.EventRecordWithParams", &SDKMgr::EventRecordWithParams);
    pScript.Function("SDKMgr.EventRecordWithParamsAmpAndIAS", &SDKMgr::EventRecordWithParamsAmpAndIAS);
    pScript.Function("SDKMgr.SetUserPropertiesByParams", &SDKMgr::SetUserPropertiesByParams);
    pScript.Function("SDKMgr.SetUserId", &SDKMgr::SetUserId);
    pScript.Function("SDKMgr.BuildJson", &SDKMgr::BuildJson);
    using Tq::TqCollecterMgr;
    pScript.Function("LuaHelper.InitTqCollect", [](std::optional<int> pId, std::optional<std::string> pPath) {
        const Services& services = Services::Get();
        const std::string path = pPath.value_or("").empty() ? services.CollectUrl : *pPath;
        if (!path.empty()) {
            TqCollecterMgr::Init(pId.value_or(-1) == -1 ? services.CollectAppId : *pId, path);
        }
    });
    pScript.Function("LuaHelper.ShutDownTqCollect", &TqCollecterMgr::ShutDown);
    pScript.Function("LuaHelper.SetReportInterval", [](float pSeconds) { TqCollecterMgr::ReportInterval = pSeconds; });
    pScript.Function("LuaHelper.SetCollectInterval", &TqCollecterMgr::SetMemorySampleInterval);
    pScript.Function("LuaHelper.SetSceneID", [](std::string pScene) { TqCollecterMgr::SceneID = std::move(pScene); });
    pScript.Function("LuaHelper.GetUsedMemoryMB", &TqCollecterMgr::GetUsedMemoryMB);
    using Tq::TqFileUploadLogic;
    pScript.Function("TqFileUploadLogic.UploadFile",
                     [](int64_t pTime) { TqFileUploadLogic::Instance().UploadFile(pTime); });
    pScript.Function("TqFileUploadLogic.UploadLogFile",
                     [](int64_t pTime) { TqFileUploadLogic::Instance().UploadLogFile(pTime); });
}

void BindPhone(Script& pScript) {
    pScript.Function("PhoneMgr.OnGetOnlyID", &PhoneMgr::OnGetOnlyID);
    pScript.Function("PhoneMgr.OnGetOS", [] { return std::string("android"); });
    pScript.Function("PhoneMgr.OnGetDeviceModel", &PhoneMgr::OnGetDeviceModel);
    pScript.Function("PhoneMgr.OnOSVersion", &PhoneMgr::OnOSVersion);
    pScript.Function("PhoneMgr.OnSDKVersion", &PhoneMgr::OnSDKVersion);
    pScript.Function("PhoneMgr.OnGetCountry", &PhoneMgr::OnGetCountry);
    pScript.Function("PhoneMgr.GetCurrentGraphicsApi", &PhoneMgr::GetCurrentGraphicsApi);
    pScript.Function("PhoneMgr.OnRequestNetworkPermission", &PhoneMgr::OnRequestNetworkPermission);
    pScript.Function("PhoneMgr.KillProcess", &PhoneMgr::KillProcess);
}

/// Pictures and icons may be left out.
void BindNotifications(Script& pScript) {
    using Manager = Veyra::NativeNotifications::NativeNotificationsManager;
    using Picture = std::optional<std::string>;
    static constexpr auto sContent = [](const std::string& pTitle, const std::string& pText, const Picture& pBig,
                                        const Picture& pSmallIcon, const Picture& pLargeIcon) {
        return Manager::Content{pTitle, pText, pBig.value_or(""), pSmallIcon.value_or(""), pLargeIcon.value_or("")};
    };
    pScript.Function("NativeNotificationsManager.SendNotification",
                     [](const std::string& pId, float pDelay, const std::string& pTitle, const std::string& pText,
                        float pInterval, Picture pBig, Picture pSmallIcon, Picture pLargeIcon) {
                         Manager::Instance().SendNotification(
                             pId, pDelay, sContent(pTitle, pText, pBig, pSmallIcon, pLargeIcon), pInterval);
                     });
    pScript.Function("NativeNotificationsManager.SendNotificationDaily",
                     [](const std::string& pId, float pDelay, int pHour, int pMinute, const std::string& pTitle,
                        const std::string& pText, Picture pBig, Picture pSmallIcon, Picture pLargeIcon, bool pRepeat) {
                         Manager::Instance().SendNotificationDaily(
                             pId, pDelay, pHour, pMinute, sContent(pTitle, pText, pBig, pSmallIcon, pLargeIcon),
                             pRepeat);
                     });
    pScript.Function(
        "NativeNotificationsManager.SendNotificationWeekly",
        [](const std::string& pId, float pDelay, int pWeekday, int pHour, int pMinute, const std::string& pTitle,
           const std::string& pText, Picture pBig, Picture pSmallIcon, Picture pLargeIcon, bool pRepeat) {
            Manager::Instance().SendNotificationWeekly(pId, pDelay, pWeekday, pHour, pMinute,
                                                       sContent(pTitle, pText, pBig, pSmallIcon, pLargeIcon), pRepeat);
        });
    pScript.Function("NativeNotificationsManager.CancelNotification",
                     [](const std::string& pId) { Manager::Instance().CancelNotification(pId); });
    pScript.Function("NativeNotificationsManager.CancelAllNotification",
                     [] { Manager::Instance().CancelAllNotification(); });
    pScript.Function("NativeNotificationsManager.CheckNotificationPermission", &Manager::CheckNotificationPermission);
    pScript.Function("NativeNotificationsManager.AddOnTheNotificationReceivedListener",
                     [](Manager::Listener pListener) {
                         return Manager::Instance().AddOnTheNotificationReceivedListener(std::move(pListener));
                     });
    pScript.Function("NativeNotificationsManager.RemoveOnTheNotificationReceivedListener",
                     [](const std::string& pId) { Manager::Instance().RemoveOnTheNotificationReceivedListener(pId); });
}

void BindRequests(Script& pScript) {
    using Callback = HttpUtil::Callback;
    const auto tokenOr = [](const std::optional<std::string>& pToken) {
        return pToken && !pToken->empty() ? *pToken : HttpUtil::Token;
    };
    constexpr int Timeout = 4;
    pScript.Function("TqLuaReport", [](const std::string& pMessage, std::optional<std::string> pExtraMessage) {
        TqReporter::Report(pMessage, pExtraMessage.value_or(""));
    });
    pScript.Function("LuaHelper.GetDeviceUniqueIdentifier", [] { return Device::Get().UniqueId; });
    pScript.Function("LuaHelper.IsNetworkAvailable", &HttpUtil::IsNetworkAvailable);
    pScript.Function("LuaHelper.SetSeverToken", [](const std::string& pToken) { HttpUtil::Token = pToken; });
    pScript.Function("LuaHelper.UploadSeverData",
                     [](const std::string& pUrl, const std::string& pJson, Callback pDone) {
                         HttpUtil::Post(pUrl, HttpUtil::Token, pJson, Timeout, pDone);
                     });
    pScript.Function("LuaHelper.DownloadSeverData", [](const std::string& pUrl, Callback pDone) {
        HttpUtil::Get(pUrl, HttpUtil::Token, Timeout, pDone);
    });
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
    pScript.Function("LuaHelper.SendPostQuest", [](const std::string& pUrl, std::optional<std::string> pJson,
                                                   int pTimeout, Callback pDone, std::optional<bool> pZip) {
        HttpUtil::Post(pUrl, HttpUtil::Token, pJson.value_or(""), pTimeout, pDone, pZip.value_or(false));
    });
}

}  // namespace

void BindServer(Script& pScript) {
    BindSettings(pScript);
    BindGuideData(pScript);
    BindStore(pScript);
    BindPhone(pScript);
    BindNotifications(pScript);
    BindTelemetry(pScript);
    BindRequests(pScript);
}

}  // namespace Tolvar
