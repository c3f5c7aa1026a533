#include "engine/assets/Assets.h"
#include "engine/render/Sprite.h"
#include "framework/core/ZelDriver.h"
#include "lua/Bindings.h"
#include "lua/HttpUtil.h"
#include "lua/LuaEnum.h"
#include "lua/LuaValues.h"
#include "lua/WWWFileUtil.h"
#include "platform/AdjustMgr.h"
#include "platform/AppleMgr.h"
#include "platform/FacebookMgr.h"
#include "platform/IAPManager.h"
#include "platform/NativeNotificationsManager.h"
#include "platform/PhoneMgr.h"
#include "platform/PlatformManager.h"
#include "platform/ReviewService.h"
#include "platform/SDKUtils.h"
#include "platform/Services.h"
#include "platform/ShareService.h"
#include "platform/SurveyService.h"
#include "resources/IResService.h"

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
    pScript.Function("NativeNotificationsManager.GetNotificationMaxNotifyTimesPerDay",
                     [](const std::string& pId) { return Manager::Instance().GetNotificationMaxNotifyTimesPerDay(pId); });
    pScript.Function("NativeNotificationsManager.TriggerPushClickEventRecordFromSarvelle", [](const std::string& pTraceId) {
        Manager::Instance().TriggerPushClickEventRecordFromSarvelle(pTraceId);
    });
    pScript.Function("NativeNotificationsManager.AddOnTheNotificationReceivedListener",
                     [](Manager::Listener pListener) {
                         return Manager::Instance().AddOnTheNotificationReceivedListener(std::move(pListener));
                     });
    pScript.Function("NativeNotificationsManager.RemoveOnTheNotificationReceivedListener",
                     [](const std::string& pId) { Manager::Instance().RemoveOnTheNotificationReceivedListener(pId); });
}

/// Whoever brings players to the game, and wants to know of them.
void BindAttribution(Script& pScript) {
    using Attr = AdjustAttr;
    auto attribution = pScript.Class<Attr>("AdjustAttr");
    for (const auto& [name, field] : std::initializer_list<std::pair<const char*, std::string Attr::*>>{
             {"adid", &Attr::adid}, {"network", &Attr::network}, {"adgroup", &Attr::adgroup},
             {"campaign", &Attr::campaign}, {"creative", &Attr::creative}, {"clickLabel", &Attr::clickLabel},
             {"trackerName", &Attr::trackerName}, {"trackerToken", &Attr::trackerToken}, {"costType", &Attr::costType},
             {"costCurrency", &Attr::costCurrency}, {"fbInstallReferrer", &Attr::fbInstallReferrer}}) {
        attribution.Field(name, field);
    }
    attribution.Field("costAmount", &Attr::costAmount);
    for (const char* prefix : {"AdjustMgr.", "LuaHelper.Adjust"}) {
        const std::string owner = prefix;
        pScript.Function(owner + "Registration", OfInstance(&AdjustMgr::Registration));
        pScript.Function(owner + "RecordEvent", OfInstance(&AdjustMgr::RecordEvent));
        pScript.Function(owner + "RecordForPay", OfInstance(&AdjustMgr::RecordForPay));
    }
    pScript.Function("AdjustMgr.OnGetAttribution", OfInstance(&AdjustMgr::OnGetAttribution));
    pScript.Function("AdjustMgr.GetCachedInviteId", OfInstance(&AdjustMgr::GetCachedInviteId));
}

/// Pictures reach scripts as textures.
void BindSocial(Script& pScript) {
    using Callback = std::function<void(bool, const std::string&, std::shared_ptr<Engine::Texture>)>;
    const auto add = [&](const char* pName, auto pFunction) {
        pScript.Function(std::string("FacebookMgr.") + pName, std::move(pFunction));
    };
    static constexpr auto sToTexture = [](const std::string& pPicture) {
        return pPicture.empty() ? nullptr : Engine::Texture::Read(pPicture, "avatar");
    };
    static constexpr auto sWithTexture = [](Callback pCallBack) {
        return [pCallBack](bool pSucceeded, const std::string& pId, const std::string& pPicture) {
            pCallBack(pSucceeded, pId, sToTexture(pPicture));
        };
    };
    add("OnLogAppEvent", [](const std::string& pName, std::optional<std::string> pJson) {
        FacebookMgr::OnLogAppEvent(pName, pJson.value_or(""));
    });
    add("LogFBAppEventWithAppEventName", &FacebookMgr::LogFBAppEventWithAppEventName);
    add("OnLogPurchase", &FacebookMgr::OnLogPurchase);
    add("OnFacebookLogin", &FacebookMgr::OnFacebookLogin);
    add("OnFacebookLogOut", &FacebookMgr::OnFacebookLogOut);
    add("GetFBUserInfo", &FacebookMgr::GetFBUserInfo);
    add("FetchFriendsWithBusinessToken", &FacebookMgr::FetchFriendsWithBusinessToken);
    add("GetFbHeadIconFromCache", [](const std::string& pId) { return sToTexture(FacebookMgr::GetFbHeadIconFromCache(pId)); });
    add("LoadFaceBookHead", [](const std::string& pId, int pWidth, int pHeight, Callback pCallBack) {
        FacebookMgr::LoadFaceBookHead(pId, pWidth, pHeight, sWithTexture(std::move(pCallBack)));
    });
    add("SendAvatarInfo", [](const std::string& pId, int pWidth, int pHeight, Callback pCallBack) {
        FacebookMgr::SendAvatarInfo(pId, pWidth, pHeight, sWithTexture(std::move(pCallBack)));
    });
    add("RunAllFBTests", &FacebookMgr::RunAllFBTests);
}

/// A sprite's own part of its texture, as a PNG file.
std::string ToPng(const Engine::Sprite& pSprite) {
    const Engine::Texture& whole = *pSprite.Texture;
    const glm::vec2 size(whole.Width(), whole.Height());
    const glm::ivec2 from(glm::round(pSprite.Uv.Min * size)), pixels(glm::round(pSprite.Uv.Size * size));
    const std::vector<uint8_t> all = whole.ReadPixels();
    const auto part = Engine::Texture::Create(pixels.x, pixels.y);
    for (int row = 0; row < pixels.y; ++row) {
        const auto begin = static_cast<size_t>((from.y + row) * whole.Width() + from.x) * 4;
        part->Write(0, row, pixels.x, 1, std::span(all).subspan(begin, static_cast<size_t>(pixels.x) * 4));
    }
    return part->ToPng();
}

void BindSharing(Script& pScript) {
    using SharePlugin::Callback;
    pScript.Function("LuaHelper.ShareText", &SharePlugin::ShareText);
    const auto share = [](const std::string& pText, std::shared_ptr<Engine::Texture> pPicture, Callback pOnSuccess,
                          Callback pOnError) {
        SharePlugin::Share(pText, pPicture ? pPicture->ToPng() : "", std::move(pOnSuccess), std::move(pOnError));
    };
    pScript.Function("LuaHelper.Share", share);
    pScript.Function("LuaHelper.ShareInviteLink",
                     [share](const std::string& pText, Callback pOnSuccess, Callback pOnError) {
                         auto& resources = *ZelFramework::Core::ZelDriver::GlobalResSvc;
                         const auto icon = resources.LoadAsset<Engine::Sprite>("sprite_icon");
                         SharePlugin::Share(pText, icon ? ToPng(*icon) : "", std::move(pOnSuccess),
                                            std::move(pOnError));
                     });
    pScript.Function("LuaHelper.OpenSystemRateView", &VeyraReviewManager::OpenReview);
    pScript.Function("LuaHelper.OpenSurveyMonkeyQuestion",
                     [](const std::string& pHash, const std::map<std::string, std::string>& pData,
                        std::function<void()> pCallBack) {
                         SurveyMonkeyManager::OnInit(pHash);
                         SurveyMonkeyManager::SurveyMonkeyStart(pData, std::move(pCallBack));
                     });
}

void BindSystem(Script& pScript) {
    pScript.Function("PlatformManager.platform.OpenReview", &AndroidPlatform::OpenReview);
    pScript.Function("PlatformManager.platform.SendMail", &AndroidPlatform::SendMail);
    pScript.Function("PlatformManager.platform.GetDeviceInfo", &AndroidPlatform::GetDeviceInfo);
    pScript.Function("PlatformManager.platform.ShareScreenshot", &AndroidPlatform::ShareScreenshot);
    pScript.Function("PlatformManager.platform.HasEmailApp", [] { return DeviceQuery::Get().HasEmailApp(); });
    pScript.Function("PlatformManager.platform.IsPackageInstalled",
                     [](const std::string& pPackage) { return DeviceQuery::Get().IsPackageInstalled(pPackage); });

    for (const char* name : {"Login", "Logout", "Pay", "SubmitExtendData", "CreateFloatButton", "DestoryFloatButton",
                             "ExitGame", "Contact"}) {
        pScript.Function(std::string("SDKUtils.") + name,
                         [name](const std::string& pJson) { SDKUtils::Forward(name, pJson); });
    }
    pScript.Function("SDKUtils.SDK.IsEnabledNotificationPermission",
                     [] { return NotificationService::Get().IsAllowed(); });
    pScript.Function("SDKUtils.SDK.Jump2PermissionSettingView", [] { NotificationService::Get().OpenSettings(); });
    pScript.Function("SDKUtils.SDK.CurAndroidAPILevel", &PhoneMgr::OnSDKVersion);
    pScript.Function("SDKUtils.InitSDK", &SDKUtils::InitSDK);
    pScript.Function("SDKUtils.ShareBySystem", &SDKUtils::ShareBySystem);
    pScript.Function("SDKUtils.ShareToApp", &SDKUtils::ShareToApp);
    pScript.Function("SDKUtils.GetProductDetail", &SDKUtils::GetProductDetail);
    pScript.Function("SDKUtils.GotoScorePage", [](std::optional<std::string>) { SDKUtils::GotoScorePage(); });
    pScript.Function("SDKUtils.IsInstalled", &SDKUtils::IsInstalled);
    pScript.Function("SDKUtils.GetSystemLanguage", &SDKUtils::GetSystemLanguage);

    constexpr int DownloadSeconds = 3;
    pScript.Function("WWWFileUtil.DownloadText", [](const std::string& pUrl, HttpUtil::Callback pCallBack) {
        HttpUtil::Download(pUrl, DownloadSeconds, std::move(pCallBack));
    });
    pScript.Function("WWWFileUtil.ChangeURLToNative", &WWWFileUtil::ChangeURLToNative);
    pScript.Function("WWWFileUtil.SetTextureFromCache", &WWWFileUtil::SetTextureFromCache);
    pScript.Function("WWWFileUtil.IsDownloading", OfInstance(&WWWFileUtil::IsDownloading));
    pScript.Function("WWWFileUtil.AddDownloadRoutine", OfInstance(&WWWFileUtil::AddDownloadRoutine));
    pScript.Function("WWWFileUtil.RemoveDownloadRoutine", OfInstance(&WWWFileUtil::RemoveDownloadRoutine));
}

/// Other phones have these; here nothing happens.
void BindWhatIsMissing(Script& pScript) {
    for (const char* name :
         {"SDKMgr.SetDebugLevel", "SDKMgr.TextureNotifyHandle", "SDKUtils.SetDebugLevel", "SDKUtils.CustomShare",
          "LuaHelper.AFRecordRegistration", "LuaHelper.AFRecordEvent", "LuaHelper.AFRecordPurchaseEvent",
          "LuaHelper.OneSignalLogin", "LuaHelper.OneSignalLogout"}) {
        pScript.Function(name, [](const ScriptRef&, const ScriptRef&, const ScriptRef&) {});
    }
}

}  // namespace

void BindPlatform(Script& pScript) {
    BindGlobalConst(pScript);
    BindStore(pScript);
    BindSignIn(pScript);
    BindPhone(pScript);
    BindNotifications(pScript);
    BindAttribution(pScript);
    BindSocial(pScript);
    BindSharing(pScript);
    BindSystem(pScript);
    BindWhatIsMissing(pScript);
}

}  // namespace Tolvar
