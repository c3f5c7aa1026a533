/*
 * Gives scripts the game's constants and the functions for the store, the phone, notifications,
 * attribution, social login, sharing, surveys and downloads. BindPlatform calls one group after
 * another, and some tables, such as LuaHelper, SDKUtils and NativeNotificationsManager, are filled
 * by more than one group. Many entries lead straight to a native function. Where a script's values
 * don't fit that function, a small lambda stands between them and turns absent options into
 * defaults, picture data into textures, or textures and sprites into PNG data.
 */
#include "engine/assets/Assets.h"
#include "engine/assets/Packages.h"
#include "engine/render/Sprite.h"
#include "framework/core/ZelDriver.h"
#include "ids/Layers.h"
#include "lua/Bindings.h"
#include "lua/LuaEnum.h"
#include "lua/LuaValues.h"
#include "platform/AdjustMgr.h"
#include "platform/AppleMgr.h"
#include "platform/FacebookMgr.h"
#include "platform/HttpUtil.h"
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
#include "resources/WWWFileUtil.h"

using namespace Engine;

namespace Tolvar {
namespace {

/// What the game is called at its servers, and where they are.
void BindGlobalConst(Script& pScript) {
    const Services& services = Services::Get();
    // The texts are copied into this array, so scripts see the services as they were at binding.
    // Services has to be filled before BindPlatform runs; a later change there doesn't reach
    // GlobalConst.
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
        {"GooglePlayUrl", services.GooglePlayUrl},
        {"ApplePlayUrl", services.ApplePlayUrl},
        {"AddressableRemoteLoadHost", Packages::DownloadUrl},
        {"channel", "2001"},
        {"branch", "1"},
        // Keys under which scripts keep what they know of the last version.
        {"kLastVersionInfo", "LastVersionInfo"},
        {"kLastVersion", "LastVersion"},
        {"kNoticeFileName", "NoticeFileName"},
    };
    // All values of this list are texts, channel and branch included. In Lua a text never equals a
    // number, so GlobalConst.channel == 2001 is false, while a comparison with "2001" is true.
    for (const auto& [name, value] : values) {
        pScript.Constant("GlobalConst." + std::string(name), value);
    }
    // These stand apart from the list above because they aren't texts, and scripts should get them
    // as booleans, layers and vectors.
    pScript.Constant("GlobalConst.EliMaker_Enable", true);
    pScript.Constant("GlobalConst.isReview", false);
    pScript.Constant("GlobalConst.DefaultLayer", ZelFramework::HConst::SortingLayer::Default);
    pScript.Constant("GlobalConst.UILayer", ZelFramework::HConst::SortingLayer::UI);
    // Of the pictures behind the hall and behind a level.
    pScript.Constant("GlobalConst.GameHallBgOriginalSize", glm::vec2(1440, 2400));
    // Both sizes are x by y. The hall's picture has the proportion 1440 / 2400 = 0.6, the level's
    // 1434 / 1912 = 0.75, so a scale worked out for one doesn't fit the other.
    pScript.Constant("GlobalConst.LevelBgOriginalSize", glm::vec2(1434, 1912));
}

void BindStore(Script& pScript) {
    using namespace Veyra::Store;
    BindEnum<IAPState>(pScript, "IAPState");
    // Scripts can read a product but not change it. PriceValueString is bound by a getter without
    // a setter, which makes it read-only like the four fields before it.
    pScript.Class<ProductData>("ProductData")
        .ReadOnly("Id", &ProductData::Id)
        .ReadOnly("Price", &ProductData::Price)
        .ReadOnly("CurrencyCode", &ProductData::CurrencyCode)
        .ReadOnly("PriceValue", &ProductData::PriceValue)
        .Property("PriceValueString", &ProductData::PriceValueString);
    // Unlike a product, an order has plain fields, which scripts can write as well as read.
    pScript.Class<PendingOrderInfo>("PendingOrderInfo")
        .Field("OrderId", &PendingOrderInfo::OrderId)
        .Field("TransactionId", &PendingOrderInfo::TransactionId)
        .Field("ProductId", &PendingOrderInfo::ProductId)
        .Field("Receipt", &PendingOrderInfo::Receipt)
        .Field("JwsRepresentation", &PendingOrderInfo::JwsRepresentation)
        .Field("AppAccountToken", &PendingOrderInfo::AppAccountToken)
        .Field("Quantity", &PendingOrderInfo::Quantity);
    pScript.Table("IAPManager")
        .Function("OnInit", &IAPManager::OnInit)
        .Function("State", &IAPManager::State)
        .Function("IAPList", &IAPManager::IAPList)
        .Function("GetProductInfo", &IAPManager::GetProductInfo)
        .Function("PurchaseClicked", &IAPManager::PurchaseClicked)
        .Function("OnConfirmPendingPurchase", &IAPManager::OnConfirmPendingPurchase)
        .Function("OnCheckStuckOrder", &IAPManager::OnCheckStuckOrder)
        .Function("OnCreateAppAccountToken", &IAPManager::OnCreateAppAccountToken)
        .Function("OnParseAppAccountToken", &IAPManager::OnParseAppAccountToken);
    // The same function as IAPManager.GetProductInfo under a second name, so a change to its
    // parameters concerns the callers of both.
    pScript.Table("LuaHelper").Function("GetProductInfo", &IAPManager::GetProductInfo);
}

void BindPhone(Script& pScript) {
    constexpr auto sNothingToStart = [] {};  // though scripts may ask for it, as for all services
    pScript.Table("AppleMgr")
        .Function("OnInit", sNothingToStart)
        .Function("IsSupportSignIn", &AppleMgr::IsSupportSignIn)
        .Function("OnLogin", &AppleMgr::OnLogin);
    // BindNotifications asks for this table again and adds the other entries. Table has to give
    // back the existing table for a known name, or OnInit would be lost there.
    pScript.Table("NativeNotificationsManager").Function("OnInit", sNothingToStart);
    // OnGetOS answers with a fixed text, so scripts that choose by it take their Android branch.
    // The other entries lead to PhoneMgr.
    pScript.Table("PhoneMgr")
        .Function("OnGetOnlyID", &PhoneMgr::OnGetOnlyID)
        .Function("OnGetOS", [] { return std::string("android"); })
        .Function("OnGetDeviceModel", &PhoneMgr::OnGetDeviceModel)
        .Function("OnOSVersion", &PhoneMgr::OnOSVersion)
        .Function("OnSDKVersion", &PhoneMgr::OnSDKVersion)
        .Function("OnGetCountry", &PhoneMgr::OnGetCountry)
        .Function("GetCurrentGraphicsApi", &PhoneMgr::GetCurrentGraphicsApi)
        .Function("OnRequestNetworkPermission", &PhoneMgr::OnRequestNetworkPermission)
        .Function("KillProcess", &PhoneMgr::KillProcess);
}

/// Pictures and icons may be left out.
void BindNotifications(Script& pScript) {
    using Manager = Veyra::NativeNotifications::NativeNotificationsManager;
    using Picture = std::optional<std::string>;
    // Being static, it can be used in the lambdas below without a capture. Content is filled by
    // position, so the order must stay title, text, big picture, small icon, large icon. A picture
    // that is absent becomes an empty text.
    static constexpr auto sContent = [](const std::string& pTitle, const std::string& pText, const Picture& pBig,
                                        const Picture& pSmallIcon, const Picture& pLargeIcon) {
        return Manager::Content{pTitle, pText, pBig.value_or(""), pSmallIcon.value_or(""), pLargeIcon.value_or("")};
    };
    pScript.Table("NativeNotificationsManager")
        .Function("SendNotification",
                  [](const std::string& pId, float pDelay, const std::string& pTitle, const std::string& pText,
                     float pInterval, Picture pBig, Picture pSmallIcon, Picture pLargeIcon) {
                      // Scripts give the interval before the pictures, while the manager takes it
                      // last. That lets the pictures stand at the end, where a script can drop
                      // them: with "a", 5, "Title", "Text", 0 the call is complete, and the
                      // content holds three empty picture texts.
                      Manager::Instance().SendNotification(
                          pId, pDelay, sContent(pTitle, pText, pBig, pSmallIcon, pLargeIcon), pInterval);
                  })
        .Function("SendNotificationDaily",
                  [](const std::string& pId, float pDelay, int pHour, int pMinute, const std::string& pTitle,
                     const std::string& pText, Picture pBig, Picture pSmallIcon, Picture pLargeIcon, bool pRepeat) {
                      // The repeat flag comes after the three pictures, so a script that wants
                      // none of them still has to keep their places with nil: "a", 0, 9, 30,
                      // "Title", "Text", nil, nil, nil, true.
                      Manager::Instance().SendNotificationDaily(
                          pId, pDelay, pHour, pMinute, sContent(pTitle, pText, pBig, pSmallIcon, pLargeIcon), pRepeat);
                  })
        .Function(
            "SendNotificationWeekly",
            [](const std::string& pId, float pDelay, int pWeekday, int pHour, int pMinute, const std::string& pTitle,
               const std::string& pText, Picture pBig, Picture pSmallIcon, Picture pLargeIcon, bool pRepeat) {
                // The weekday is passed on unchanged, so its numbering is the manager's own. The
                // flag again follows the pictures, and their places have to be kept as in
                // SendNotificationDaily.
                Manager::Instance().SendNotificationWeekly(pId, pDelay, pWeekday, pHour, pMinute,
                                                           sContent(pTitle, pText, pBig, pSmallIcon, pLargeIcon),
                                                           pRepeat);
            })
        .Function("OnRequestNotification",
                  [](std::optional<std::function<void()>> pNext) {
                      // Without a callback the manager gets an empty std::function, which tests as
                      // false, and not a function that does nothing.
                      Manager::Instance().OnRequestNotification(pNext.value_or(nullptr));
                  })
        .Function("CancelNotification", &Manager::CancelNotification)
        .Function("CancelAllNotification", &Manager::CancelAllNotification)
        .Function("CheckNotificationPermission", &Manager::CheckNotificationPermission)
        .Function("RequestNotifyPermission", &Manager::RequestNotifyPermission)
        .Function("OpenAppSettingsView", &Manager::OpenAppSettingsView)
        .Function("GetNotificationMaxNotifyTimesPerDay", &Manager::GetNotificationMaxNotifyTimesPerDay)
        .Function("TriggerPushClickEventRecordFromSarvelle", &Manager::TriggerPushClickEventRecordFromSarvelle)
        .Function("AddOnTheNotificationReceivedListener", &Manager::AddOnTheNotificationReceivedListener)
        .Function("RemoveOnTheNotificationReceivedListener", &Manager::RemoveOnTheNotificationReceivedListener);
    // These two are bound as variables, where GlobalConst has constants. They are members of the
    // manager's instance, so that has to be available by the time of binding.
    pScript.Variable("NativeNotificationsManager.MaxNotificationCountPerDay",
                     Manager::Instance().MaxNotificationCountPerDay);
    pScript.Variable("NativeNotificationsManager.startWelcomeNotifyID", Manager::Instance().startWelcomeNotifyID);
    // Second names for functions of the table above: CheckNotificationPermissionIsOpen is
    // CheckNotificationPermission, and Jump2NotificationSetting is OpenAppSettingsView. A change
    // to one of these functions is felt under both names.
    pScript.Table("LuaHelper")
        .Function("CheckNotificationPermissionIsOpen", &Manager::CheckNotificationPermission)
        .Function("RequestNotifyPermission", &Manager::RequestNotifyPermission)
        .Function("Jump2NotificationSetting", &Manager::OpenAppSettingsView);
}

/// Whoever brings players to the game, and wants to know of them.
void BindAttribution(Script& pScript) {
    using Attr = AdjustAttr;
    // The binder is kept in a variable so that the loop below can go on adding fields to the same
    // class.
    auto attribution = pScript.Class<Attr>("AdjustAttr");
    // The pair's type is written out because a bare list in braces would not tell the compiler
    // what it holds. Only members of type std::string fit into it; a field of another type has to
    // be bound by itself.
    for (const auto& [name, field] : std::initializer_list<std::pair<const char*, std::string Attr::*>>{
             {"adid", &Attr::adid},
             {"network", &Attr::network},
             {"adgroup", &Attr::adgroup},
             {"campaign", &Attr::campaign},
             {"creative", &Attr::creative},
             {"clickLabel", &Attr::clickLabel},
             {"trackerName", &Attr::trackerName},
             {"trackerToken", &Attr::trackerToken},
             {"costType", &Attr::costType},
             {"costCurrency", &Attr::costCurrency},
             {"fbInstallReferrer", &Attr::fbInstallReferrer}}) {
        attribution.Field(name, field);
    }
    attribution.Field("costAmount", &Attr::costAmount);
    // Scripts find these functions by the texts, not by the C++ names. A function can be renamed
    // in C++ as long as its text stays.
    pScript.Table("AdjustMgr")
        .Function("OnInt", &AdjustMgr::OnInt)
        .Function("Registration", &AdjustMgr::Registration)
        .Function("RecordEvent", &AdjustMgr::RecordEvent)
        .Function("RecordForPay", &AdjustMgr::RecordForPay)
        .Function("OnGetAttribution", &AdjustMgr::OnGetAttribution)
        .Function("GetCachedInviteId", &AdjustMgr::GetCachedInviteId);
    // LuaHelper serves many subjects, so these three carry Adjust before their names. They are the
    // same functions as in the AdjustMgr table.
    pScript.Table("LuaHelper")
        .Function("AdjustRegistration", &AdjustMgr::Registration)
        .Function("AdjustRecordEvent", &AdjustMgr::RecordEvent)
        .Function("AdjustRecordForPay", &AdjustMgr::RecordForPay);
}

/// Pictures reach scripts as textures.
void BindSocial(Script& pScript) {
    using Callback = std::function<void(bool, const std::string&, std::shared_ptr<Engine::Texture>)>;
    // Empty data means that there is no picture and gives a null texture, so Read isn't called for
    // it.
    static constexpr auto sToTexture = [](const std::string& pPicture) {
        return pPicture.empty() ? nullptr : Engine::Texture::Read(pPicture, "avatar");
    };
    // Turns a script's callback, which takes a texture, into one that takes the picture's data.
    // The callback is captured by value, because the loader may call after the binding function
    // has returned. Success and id pass unchanged: true, "7" and empty data reach the script as
    // true, "7" and a null texture. Success alone therefore doesn't promise a picture.
    static constexpr auto sWithTexture = [](Callback pCallBack) {
        return [pCallBack](bool pSucceeded, const std::string& pId, const std::string& pPicture) {
            pCallBack(pSucceeded, pId, sToTexture(pPicture));
        };
    };
    // OnTest and RunAllFBTests are two names for one function. OnLogAppEvent may be called without
    // its JSON, which then goes on as an empty text.
    pScript.Table("FacebookMgr")
        .Function("OnLogAppEvent",
                  [](const std::string& pName, std::optional<std::string> pJson) {
                      FacebookMgr::OnLogAppEvent(pName, pJson.value_or(""));
                  })
        .Function("LogFBAppEventWithAppEventName", &FacebookMgr::LogFBAppEventWithAppEventName)
        .Function("OnLogPurchase", &FacebookMgr::OnLogPurchase)
        .Function("OnFacebookLogin", &FacebookMgr::OnFacebookLogin)
        .Function("OnFacebookLogOut", &FacebookMgr::OnFacebookLogOut)
        .Function("GetFBUserInfo", &FacebookMgr::GetFBUserInfo)
        .Function("FetchFriendsWithBusinessToken", &FacebookMgr::FetchFriendsWithBusinessToken)
        .Function("GetFbHeadIconFromCache",
                  [](const std::string& pId) { return sToTexture(FacebookMgr::GetFbHeadIconFromCache(pId)); })
        .Function("LoadFaceBookHead",
                  [](const std::string& pId, int pWidth, int pHeight, Callback pCallBack) {
                      // The texture comes through the callback here and in SendAvatarInfo, while
                      // GetFbHeadIconFromCache returns it directly. All three use sToTexture, so
                      // scripts have to expect a missing picture in each.
                      FacebookMgr::LoadFaceBookHead(pId, pWidth, pHeight, sWithTexture(std::move(pCallBack)));
                  })
        .Function("SendAvatarInfo",
                  [](const std::string& pId, int pWidth, int pHeight, Callback pCallBack) {
                      FacebookMgr::SendAvatarInfo(pId, pWidth, pHeight, sWithTexture(std::move(pCallBack)));
                  })
        .Function("OnInitByAuthority", &FacebookMgr::OnInitByAuthority)
        .Function("OnTest", &FacebookMgr::RunAllFBTests)
        .Function("RunAllFBTests", &FacebookMgr::RunAllFBTests);
}

/// A sprite's own part of its texture, as a PNG file.
std::string ToPng(const Engine::Sprite& pSprite) {
    // The sprite must have a texture, as it is used here without a test.
    const Engine::Texture& whole = *pSprite.Texture;
    const glm::vec2 size(whole.Width(), whole.Height());
    // Uv holds fractions of the texture, so its size turns them into pixels. In a texture of 1024
    // by 512, a Min of (0.25, 0.5) gives from = (256, 256), and a Size of (0.125, 0.25) gives 128
    // by 128 pixels. Rounding matters because a conversion to int cuts off: a product of 255.99998
    // would become 255 and shift the part by one pixel.
    const glm::ivec2 from(glm::round(pSprite.Uv.Min * size)), pixels(glm::round(pSprite.Uv.Size * size));
    // The whole texture is read once before the loop, and the rows are then cut from this copy.
    const std::vector<uint8_t> all = whole.ReadPixels();
    const auto part = Engine::Texture::Create(pixels.x, pixels.y);
    for (int row = 0; row < pixels.y; ++row) {
        // Pixels lie row after row, four bytes each. In the example, row 0 begins at byte (256 *
        // 1024 + 256) * 4 = 1049600, and each further row 4096 bytes later.
        const auto begin = static_cast<size_t>((from.y + row) * whole.Width() + from.x) * 4;
        // Copied row by row, because a row of the part is followed in the texture by pixels that
        // don't belong to the sprite. Each row takes 128 * 4 = 512 bytes in the example.
        part->Write(0, row, pixels.x, 1, std::span(all).subspan(begin, static_cast<size_t>(pixels.x) * 4));
    }
    return part->ToPng();
}

void BindSharing(Script& pScript) {
    using SharePlugin::Callback;
    // Without a picture the data is empty, and text alone goes through the same call. A texture is
    // encoded whole here, unlike the icon below.
    const auto share = [](const std::string& pText, std::shared_ptr<Engine::Texture> pPicture, Callback pOnSuccess,
                          Callback pOnError) {
        SharePlugin::Share(pText, pPicture ? pPicture->ToPng() : "", std::move(pOnSuccess), std::move(pOnError));
    };
    const auto shareInvitation = [](const std::string& pText, Callback pOnSuccess, Callback pOnError) {
        // The icon is a sprite and may cover only a part of its texture, so it goes through ToPng
        // above and not through the texture's own. If LoadAsset gives nothing, the invitation is
        // shared without a picture.
        const auto icon = ZelFramework::Core::ZelDriver::GlobalResSvc->LoadAsset<Engine::Sprite>("sprite_icon");
        SharePlugin::Share(pText, icon ? ToPng(*icon) : "", std::move(pOnSuccess), std::move(pOnError));
    };
    const auto ask = [](const std::string& pHash, const std::map<std::string, std::string>& pData,
                        std::function<void()> pCallBack) {
        // The hash has to be set first, since SurveyMonkeyStart gets only the data and the
        // callback.
        SurveyMonkeyManager::OnInit(pHash);
        SurveyMonkeyManager::SurveyMonkeyStart(pData, std::move(pCallBack));
    };
    pScript.Table("LuaHelper")
        .Function("ShareText", &SharePlugin::ShareText)
        .Function("Share", share)
        .Function("ShareInviteLink", shareInvitation)
        .Function("OpenSystemRateView", &VeyraReviewManager::OpenReview)
        .Function("OpenSurveyMonkeyQuestion", ask);
}

void BindSystem(Script& pScript) {
    // Scripts reach these as PlatformManager.platform.SendMail and so on. DeviceQuery::Get is
    // called when a script asks, not at binding.
    pScript.Table("PlatformManager.platform")
        .Function("OpenReview", &AndroidPlatform::OpenReview)
        .Function("SendMail", &AndroidPlatform::SendMail)
        .Function("GetDeviceInfo", &AndroidPlatform::GetDeviceInfo)
        .Function("ShareScreenshot", &AndroidPlatform::ShareScreenshot)
        .Function("HasEmailApp", [] { return DeviceQuery::Get().HasEmailApp(); })
        .Function("IsPackageInstalled",
                  [](const std::string& pPackage) { return DeviceQuery::Get().IsPackageInstalled(pPackage); });
    for (const char* name : {"Login", "Logout", "Pay", "SubmitExtendData", "CreateFloatButton", "DestoryFloatButton",
                             "ExitGame", "Contact"}) {
        // One body serves all eight names: SDKUtils.Pay(json) becomes Forward("Pay", json). The
        // name is captured by value, since the loop variable is gone when a script calls; the
        // literal it points to lives as long as the program.
        pScript.Table("SDKUtils").Function(name, [name](const std::string& pJson) { SDKUtils::Forward(name, pJson); });
    }
    // GotoScorePage accepts a text and drops it, so scripts may call it with or without one.
    pScript.Table("SDKUtils")
        .Function("InitSDK", &SDKUtils::InitSDK)
        .Function("ShareBySystem", &SDKUtils::ShareBySystem)
        .Function("ShareToApp", &SDKUtils::ShareToApp)
        .Function("GetProductDetail", &SDKUtils::GetProductDetail)
        .Function("GotoScorePage", [](std::optional<std::string>) { SDKUtils::GotoScorePage(); })
        .Function("IsInstalled", &SDKUtils::IsInstalled)
        .Function("GetSystemLanguage", &SDKUtils::GetSystemLanguage);
    // CurAndroidAPILevel is the same function as PhoneMgr.OnSDKVersion. The other two ask the
    // notification service anew at each call.
    pScript.Table("SDKUtils.SDK")
        .Function("IsEnabledNotificationPermission", [] { return NotificationService::Get().IsAllowed(); })
        .Function("Jump2PermissionSettingView", [] { NotificationService::Get().OpenSettings(); })
        .Function("CurAndroidAPILevel", &PhoneMgr::OnSDKVersion);

    const auto download = [](const std::string& pUrl, HttpUtil::Callback pCallBack) {
        // Fixed for scripts: DownloadText takes only the address and the callback, so another
        // value has to be set here.
        constexpr int Seconds = 3;
        HttpUtil::Download(pUrl, Seconds, std::move(pCallBack));
    };
    // Only DownloadText goes through HttpUtil; the other entries of this table belong to
    // WWWFileUtil.
    pScript.Table("WWWFileUtil")
        .Function("DownloadText", download)
        .Function("ChangeURLToNative", &WWWFileUtil::ChangeURLToNative)
        .Function("SetTextureFromCache", &WWWFileUtil::SetTextureFromCache)
        .Function("IsDownloading", &WWWFileUtil::IsDownloading)
        .Function("AddDownloadRoutine", &WWWFileUtil::AddDownloadRoutine)
        .Function("RemoveDownloadRoutine", &WWWFileUtil::RemoveDownloadRoutine);
}

/// Other phones have these; here nothing happens.
void BindWhatIsMissing(Script& pScript) {
    // Each text holds table and function, so one loop can reach SDKMgr, SDKUtils and LuaHelper.
    // The three parameters take values of any kind, and nothing is returned.
    for (const char* name :
         {"SDKMgr.SetDebugLevel", "SDKMgr.TextureNotifyHandle", "SDKUtils.SetDebugLevel", "SDKUtils.CustomShare",
          "LuaHelper.AFRecordRegistration", "LuaHelper.AFRecordEvent", "LuaHelper.AFRecordPurchaseEvent",
          "LuaHelper.OneSignalLogin", "LuaHelper.OneSignalLogout"}) {
        pScript.Function(name, [](const ScriptRef&, const ScriptRef&, const ScriptRef&) {});
    }
}

}  // namespace

void BindPlatform(Script& pScript) {
    // No two of these groups bind the same name, so none overwrites what another has set. Keep
    // this when adding an entry, above all in LuaHelper, which BindObjectHelpers fills as well.
    BindGlobalConst(pScript);
    BindStore(pScript);
    BindPhone(pScript);
    BindNotifications(pScript);
    BindAttribution(pScript);
    BindSocial(pScript);
    BindSharing(pScript);
    BindSystem(pScript);
    BindWhatIsMissing(pScript);
}

}  // namespace Tolvar
