/*
 * Starts the attribution service once, sends it events and finds invitation ids in links. OnInt
 * handles the launch link before Start, so its id is already cached when OnSession publishes it
 * again. Launch, activated and deferred links all meet in ParseDeeplink, and an id stays in
 * mInviteId until GetCachedInviteId takes it. Player ids wait in mMatched and reach the settings
 * only when the match event is confirmed, so an unconfirmed one goes out again at the next
 * MatchAdUid.
 */
#include "platform/AdjustMgr.h"

#include "engine/async/Wait.h"
#include "engine/core/Data.h"
#include "engine/core/Device.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Settings.h"
#include "engine/core/Strings.h"
#include "engine/scene/Scene.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "framework/logging/QsDebug.h"
#include "ids/GlobalEvent.h"
#include "platform/Services.h"

#include <algorithm>

using Engine::Settings;
using ZelFramework::HLog;

namespace Tolvar {
namespace {

constexpr const char* AdjustTempIdKey = "adjust_TempID";
constexpr const char* AdjustUserIdKey = "adjust_UserID";

/// Knows the phone, and hears of everything at once. The setting LaunchUrl opens the game with a link.
class LocalAttribution : public AttributionService {
public:
    void Start(const AttributionSetup& pSetup, Listener& pListener) override {
        PhoneCalls::Add("Attribution.Start {0}", pSetup.Environment);
        mListener = &pListener;
        // The listener is captured by reference, so it must still exist when the posted call runs.
        Engine::Frame::Post([&pListener] { pListener.OnSession(Adid()); });
    }
    void TrackEvent(const Event& pEvent) override {
        std::string parameters;
        for (const auto& [name, value] : pEvent.Parameters) {
            parameters += " " + name + "=" + value;
        }
        PhoneCalls::Add("Attribution.TrackEvent {0}{1}", pEvent.Token, parameters);
        // mListener is read when the posted lambda runs, so Start must have set it by then. The
        // token is copied because the event may be gone.
        Engine::Frame::Post([this, token = pEvent.Token] { mListener->OnEventSuccess(token, Adid()); });
    }
    void ProcessDeeplink(const std::string& pUrl) override { PhoneCalls::Add("Attribution.ProcessDeeplink {0}", pUrl); }
    void RequestAttribution() override {
        Engine::Frame::Post(
            [this] { mListener->OnAttributionChanged({.network = "Organic", .trackerName = "Organic"}); });
    }
    std::string LaunchUrl() override { return Settings::Get().GetText("LaunchUrl"); }
    void OpenLink(const std::string& pUrl) override {
        Engine::Frame::Post([this, pUrl] { mListener->OnDeepLinkActivated(pUrl); });
    }

private:
    static std::string Adid() { return "adid-" + Engine::Device::Get().UniqueId; }
    Listener* mListener = nullptr;
};

// Undoes the escapes of a link: "%41" becomes the byte 0x41, an 'A', and '+' becomes a space. One
// broken escape gives back the whole input unchanged, even the part already decoded.
std::string Decoded(std::string_view pValue) {
    std::string text;
    for (size_t i = 0; i < pValue.size(); ++i) {
        if (pValue[i] == '%') {
            // Near the end substr gives fewer than two digits. "%4" would still read as the number
            // 4, so the size is tested as well.
            const auto digits = pValue.substr(i + 1, 2);
            const auto byte = Engine::ReadNumber<uint8_t>(digits, 16);
            if (!byte || digits.size() < 2) {
                return std::string(pValue);
            }
            text += static_cast<char>(*byte);
            i += 2;
        } else {
            text += pValue[i] == '+' ? ' ' : pValue[i];
        }
    }
    return text;
}

/// Any place where the name stands counts, in whatever case.
std::string ValueIn(std::string_view pSource, std::string_view pName) {
    const std::string key = Engine::Lower(pName) + "=";
    const size_t found = Engine::Lower(pSource).find(key);
    if (found == std::string::npos) {
        return "";
    }
    const std::string_view value = pSource.substr(found + key.size());
    // The value ends at the first '&', without one at '#', or else with the text:
    // "inviteid=42&x=1" gives "42".
    const size_t end = value.find('&');
    return std::string(value.substr(0, end != value.npos ? end : value.find('#')));
}

/// The value in the query of an address, or else anywhere.
std::string ValueInUrl(std::string_view pUrl, std::string_view pName) {
    const size_t query = pUrl.find("://") == pUrl.npos ? pUrl.npos : pUrl.find('?');
    const std::string value =
        query == pUrl.npos ? "" : ValueIn(pUrl.substr(query, pUrl.find('#', query) - query), pName);
    return value.empty() ? ValueIn(pUrl, pName) : value;
}

}  // namespace

void AdjustSettings::Describe(Engine::Fields& pFields) {
    pFields("environment", Setup.Environment);
    pFields("logLevel", Setup.LogLevel);
    pFields("switches", Setup.Switches);
    pFields("defaultTracker", Setup.DefaultTracker);
    pFields("preinstallFilePath", Setup.PreinstallFilePath);
    pFields("facebookAppId", Setup.FacebookAppId);
    pFields("consentWaitingInterval", Setup.ConsentWaitingInterval);
    pFields("eventDeduplicationIdsMaxSize", Setup.EventDeduplicationIdsMaxSize);
    pFields("urlStrategyDomains", Setup.UrlStrategyDomains);
    pFields("useSubdomains", Setup.UseSubdomains);
    pFields("isDataResidency", Setup.IsDataResidency);
    pFields("storeName", Setup.StoreName);
    pFields("storeAppId", Setup.StoreAppId);
}

std::unique_ptr<AttributionService> AttributionService::StandIn() {
    return std::make_unique<LocalAttribution>();
}

void AdjustMgr::OnInt() {
    if (std::exchange(mInitialized, true)) {
        return;
    }
    if (const std::string url = AttributionService::Get().LaunchUrl(); !url.empty()) {
        OnDeepLinkActivated(url);
    }
    const std::vector<AdjustSettings*> settings = Engine::Scene::FindAll<AdjustSettings>();
    // The first settings found count, or else the defaults. The token is set afterwards, so a
    // scene cannot replace it.
    AttributionSetup setup = settings.empty() ? AttributionSetup() : settings.front()->Setup;
    setup.AppToken = Services::Get().AttributionAppToken;
    AttributionService::Get().Start(setup, *this);
    AttributionService::Get().RequestAttribution();
}

void AdjustMgr::OnDeepLinkActivated(const std::string& pUrl) {
    AttributionService::Get().ProcessDeeplink(pUrl);
    ParseDeeplink(pUrl);
}

void AdjustMgr::ParseDeeplink(const std::string& pUrl) {
    // The same link can come in by several ways. Remembering the last one keeps an invitation that
    // was already taken from coming back; after another link, the first one counts as new again.
    if (pUrl.empty() || pUrl == mLastProcessedDeeplink) {
        return;
    }
    mLastProcessedDeeplink = pUrl;
    if (const std::string id = ExtractParameter(pUrl, "inviteid"); !id.empty()) {
        mInviteId = id;
        PublishPendingInviteId();
    }
}

std::string AdjustMgr::ExtractParameter(const std::string& pUrl, std::string_view pName) {
    std::string value = Decoded(ValueInUrl(pUrl, pName));
    // Tried in this order until one gives a value. "deep_link=game%3Finviteid%3D42" has no plain
    // "inviteid=", but its decoded inner text "game?inviteid=42" gives "42".
    for (const char* nested : {"deep_link", "adj_deeplink", "adjust_deeplink", "deeplink"}) {
        value = value.empty() ? Decoded(ValueInUrl(Decoded(ValueInUrl(pUrl, nested)), pName)) : value;
    }
    return value;
}

// Leaves the id in place, so OnSession can publish it if there was no event service before.
// Listeners may therefore hear the same id more than once.
void AdjustMgr::PublishPendingInviteId() const {
    const auto& events = ZelFramework::Core::ZelDriver::GlobalEventSvc;
    if (!mInviteId.empty() && events) {
        events->Publish(ZelFramework::GlobalEvent::Global_AdjustDeeplinkParsed, mInviteId);
    }
}

std::string AdjustMgr::GetCachedInviteId() {
    const std::string id = mInviteId.empty() ? "null" : mInviteId;
    ZelFramework::QsDebug::Log("=====>[DeeplinkInvite] 取出缓存邀请ID: " + id + "，缓存已清空", "Log");
    // mLastProcessedDeeplink stays, so the same link arriving again does not refill the id.
    return std::exchange(mInviteId, "");
}

void AdjustMgr::TrackEvent(const AttributionService::Event& pEvent) const {
    if (!pEvent.Token.empty()) {
        AttributionService::Get().TrackEvent(pEvent);
    }
}

void AdjustMgr::Registration(const std::string& pRegistrationUserId) {
    TrackEvent({Services::Get().AttributionRegistrationToken, {{"UserID", pRegistrationUserId}}});
    MatchAdUid();
}

void AdjustMgr::RecordForPay(const std::string& pEventToken, float pPrice, const std::string& pCurrency) {
    TrackEvent({pEventToken, {}, pPrice, pCurrency});
}

// Temporary and signed-in players have separate keys, so each kind is reported on its own. With
// nothing stored, the present id is sent; with "7" stored and "9" signed in, "7" is sent again.
void AdjustMgr::MatchAdUid() {
    const bool isTemporary = Settings::Get().GetText("Player_Uid").empty();
    const char* key = isTemporary ? AdjustTempIdKey : AdjustUserIdKey;
    const std::string known = Settings::Get().GetText(key), uid = GetUid();
    // Who has signed in as somebody else stays whom the service knows.
    if (known.empty() || (!isTemporary && known != uid)) {
        const std::string& id = mMatched[key] = known.empty() ? uid : known;
        TrackEvent({Services::Get().AttributionMatchToken, {{"UserID", id}, {"IsTmp", isTemporary ? "1" : "2"}}});
    }
}

void AdjustMgr::OnSession(const std::string& pAdid) {
    mAdid = pAdid;
    MatchAdUid();
    PublishPendingInviteId();
}

void AdjustMgr::OnEventSuccess(const std::string& pEventToken, const std::string& pAdid) {
    KeepAdid(pAdid);
    if (pEventToken == Services::Get().AttributionMatchToken) {
        const Settings::OneWrite together;
        // Both keys may be waiting here. The entries stay in mMatched, so a later confirmation
        // writes the same ids once more.
        for (const auto& [key, id] : mMatched) {
            Settings::Get().SetText(key, id);
        }
    }
}

std::optional<AdjustAttr> AdjustMgr::OnGetAttribution() const {
    // Works on a copy, and takes the adid from mAdid because sessions and events may bring it
    // apart from the attribution.
    std::optional<AdjustAttr> attribution = mAttribution;
    if (attribution) {
        attribution->adid = mAdid;
        HLog::Info("[Adjust]Adjust OnGetAttribution: adid={0}, network={1}, campaign={2}, trackerName={3}", mAdid,
                   attribution->network, attribution->campaign, attribution->trackerName);
    }
    return attribution;
}

}  // namespace Tolvar
