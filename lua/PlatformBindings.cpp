#include "lua/Bindings.h"
#include "lua/LuaEnum.h"
#include "lua/LuaValues.h"
#include "platform/AppleMgr.h"
#include "platform/IAPManager.h"
#include "platform/NativeNotificationsManager.h"
#include "platform/PhoneMgr.h"
#include "platform/SDKMgr.h"
#include "platform/Services.h"
#include "telemetry/logcollect/TqCollecterMgr.h"
#include "telemetry/logcollect/TqFileUpload.h"

using namespace Engine;

namespace Tolvar {
namespace {

/// A method of the one instance that T has, as a function.
template <class T, class Result, class... Arguments>
auto OfInstance(Result (T::*pMethod)(Arguments...)) {
    return [pMethod](Arguments... pArguments) { return (T::Instance().*pMethod)(pArguments...); };
}
template <class T, class Result, class... Arguments>
auto OfInstance(Result (T::*pMethod)(Arguments...) const) {
    return [pMethod](Arguments... pArguments) { return (T::Instance().*pMethod)(pArguments...); };
}

/// What the game is called at its servers, and where they are.
void BindGlobalConst(Script& pScript) {
    const Services& services = Services::Get();
    const std::pair<const char*, std::string> values[] = {
        {"GameUrl", services.GameUrl},
        {"AnalyseUrl", services.AnalyseUrl},
        {"AnalyseAppId", services.AnalyseAppId},
        {"AnalyseAppName", services.AnalyseAppName},
        {"TqReportUrl", services.TqReportUrl},
        {"TqCollectUrl", services.TqCollectUrl},
        {"TqUploadUrl", services.TqUploadUrl},
        {"TqReleaseReportUrl", services.TqReleaseReportUrl},
        {"TqReleaseCollectUrl", services.TqReleaseCollectUrl},
        {"TqReleaseUploadUrl", services.TqReleaseUploadUrl},
        {"TempCachePath", Services::TempCachePath()},
        {"CacheFilePath", Services::CacheFilePath()},
    };
    for (const auto& [name, value] : values) {
        pScript.Constant("GlobalConst." + std::string(name), value);
    }
}

void BindStore(Script& pScript) {
    using namespace Veyra::Store;
    BindEnum<IAPState>(pScript, "IAPState");
    pScript.Class<ProductData>("ProductData")
        .ReadOnly("Id", &ProductData::Id)
        .ReadOnly("Price", &ProductData::Price)
        .ReadOnly("CurrencyCode", &ProductData::CurrencyCode)
        .ReadOnly("PriceValue", &ProductData::PriceValue)
        .Property("PriceValueString", &ProductData::PriceValueString);
    pScript.Class<PendingOrderInfo>("PendingOrderInfo")
        .Field("OrderId", &PendingOrderInfo::OrderId)
        .Field("TransactionId", &PendingOrderInfo::TransactionId)
        .Field("ProductId", &PendingOrderInfo::ProductId)
        .Field("Receipt", &PendingOrderInfo::Receipt)
        .Field("JwsRepresentation", &PendingOrderInfo::JwsRepresentation)
        .Field("AppAccountToken", &PendingOrderInfo::AppAccountToken)
        .Field("Quantity", &PendingOrderInfo::Quantity);
    const auto offer = [&](const std::string& pName, auto pMethod) {
        pScript.Function("IAPManager." + pName, OfInstance(pMethod));
    };
    offer("OnInit", &IAPManager::OnInit);
    offer("State", &IAPManager::State);
    offer("IAPList", &IAPManager::IAPList);
    offer("GetProductInfo", &IAPManager::GetProductInfo);
    offer("PurchaseClicked", &IAPManager::PurchaseClicked);
    offer("OnConfirmPendingPurchase", &IAPManager::OnConfirmPendingPurchase);
    offer("OnCheckStuckOrder", &IAPManager::OnCheckStuckOrder);
    offer("OnCreateAppAccountToken", &IAPManager::OnCreateAppAccountToken);
    pScript.Function("IAPManager.OnParseAppAccountToken", &IAPManager::OnParseAppAccountToken);
    pScript.Function("LuaHelper.GetProductInfo", OfInstance(&IAPManager::GetProductInfo));
}

void BindSignIn(Script& pScript) {
    pScript.Function("AppleMgr.IsSupportSignIn", &AppleMgr::IsSupportSignIn);
    pScript.Function("AppleMgr.OnLogin", &AppleMgr::OnLogin);
}

/// What scripts tell of the game, see SDKMgr, and of how it runs.
void BindTelemetry(Script& pScript) {
    pScript.Function("SDKMgr.AndroidNotifyHandle", &SDKMgr::AndroidNotifyHandle);
    pScript.Function("SDKMgr.EventRecordWithParams", &SDKMgr::EventRecordWithParams);
    pScript.Function("SDKMgr.EventRecordWithParamsAmpAndIAS", &SDKMgr::EventRecordWithParamsAmpAndIAS);
    pScript.Function("SDKMgr.SetUserPropertiesByParams", &SDKMgr::SetUserPropertiesByParams);
    pScript.Function("SDKMgr.SetUserId", &SDKMgr::SetUserId);
    pScript.Function("SDKMgr.BuildJson", &SDKMgr::BuildJson);
    using Tq::TqCollecterMgr;
    pScript.Function("LuaHelper.InitTqCollect", [](std::optional<int> pId, std::optional<std::string> pPath) {
        // In the players' hands only as scripts say, everywhere else always in the same way.
        const Services& services = Services::Get();
        const int id = Services::IsLive ? pId.value_or(-1) : services.CollectAppId;
        const std::string path = Services::IsLive ? pPath.value_or("") : services.TqCollectUrl;
        if (id != -1 && !path.empty()) {
            TqCollecterMgr::Init(id, path);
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
    for (const char* name :
         {"NativeNotificationsManager.CheckNotificationPermission", "LuaHelper.CheckNotificationPermissionIsOpen"}) {
        pScript.Function(name, &Manager::CheckNotificationPermission);
    }
    for (const char* name :
         {"NativeNotificationsManager.RequestNotifyPermission", "LuaHelper.RequestNotifyPermission"}) {
        pScript.Function(name, [] { Manager::Instance().RequestNotifyPermission(); });
    }
    for (const char* name : {"NativeNotificationsManager.OpenAppSettingsView", "LuaHelper.Jump2NotificationSetting"}) {
        pScript.Function(name, &Manager::OpenAppSettingsView);
    }
    pScript.Function("NativeNotificationsManager.AddOnTheNotificationReceivedListener",
                     [](Manager::Listener pListener) {
                         return Manager::Instance().AddOnTheNotificationReceivedListener(std::move(pListener));
                     });
    pScript.Function("NativeNotificationsManager.RemoveOnTheNotificationReceivedListener",
                     [](const std::string& pId) { Manager::Instance().RemoveOnTheNotificationReceivedListener(pId); });
}

}  // namespace

void BindPlatform(Script& pScript) {
    BindGlobalConst(pScript);
    BindStore(pScript);
    BindSignIn(pScript);
    BindPhone(pScript);
    BindNotifications(pScript);
    BindTelemetry(pScript);
}

}  // namespace Tolvar
