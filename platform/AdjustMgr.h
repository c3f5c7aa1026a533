#pragma once

#include "engine/scene/Component.h"
#include "framework/core/Singleton.h"
#include "platform/PhoneService.h"

#include <functional>
#include <map>
#include <optional>
#include <string>

namespace Tolvar {

/// The advertisement that brought a player here, as far as the attribution service knows.
struct AdjustAttr {
    std::string adid;  ///< the phone's advertising id
    std::string network, adgroup, campaign, creative, clickLabel, trackerName, trackerToken, costType;
    float costAmount = 0;
    std::string costCurrency, fbInstallReferrer;
};

/// How the attribution service begins. What is empty, or 0, is left to it.
struct AttributionSetup {
    std::string AppToken = {};
    std::string Environment = "production";
    std::string LogLevel = "info";           ///< "suppress" keeps it silent
    std::vector<std::string> Switches = {};  ///< of the service, those that are on
    std::string DefaultTracker = {}, PreinstallFilePath = {}, FacebookAppId = {};
    int ConsentWaitingInterval = 0, EventDeduplicationIdsMaxSize = 0;
    std::vector<std::string> UrlStrategyDomains = {};
    bool UseSubdomains = false, IsDataResidency = false;  ///< only with domains
    std::string StoreName = {}, StoreAppId = {};
};

/// Stands in the first scene of a game that wants it another way; the token is always the game's own.
class AdjustSettings : public Engine::Component {
public:
    AttributionSetup Setup;
    void Describe(Engine::Fields& pFields) override;
};

/// The attribution service. It answers on the main thread.
class AttributionService : public PhoneService<AttributionService> {
public:
    struct Event {
        std::string Token;
        std::map<std::string, std::string> Parameters = {};
        float Price = 0;  ///< what was paid, in Currency
        std::string Currency = {};
    };
    class Listener {
    public:
        virtual ~Listener() = default;
        /// A session has begun or failed.
        virtual void OnSession(const std::string& pAdid) = 0;
        virtual void OnEventSuccess(const std::string& pEventToken, const std::string& pAdid) = 0;
        virtual void OnEventFailure(const std::string& pAdid) = 0;
        virtual void OnAttributionChanged(const AdjustAttr& pAttribution) = 0;
        virtual void OnDeferredDeeplink(const std::string& pUrl) = 0;
        /// The phone has opened the running game with a link.
        virtual void OnDeepLinkActivated(const std::string& pUrl) = 0;
    };

    virtual void Start(const AttributionSetup& pSetup, Listener& pListener) = 0;
    virtual void TrackEvent(const Event& pEvent) = 0;
    virtual void ProcessDeeplink(const std::string& pUrl) = 0;
    virtual void RequestAttribution() = 0;
    /// The link that the game was opened with; empty without one.
    virtual std::string LaunchUrl() = 0;
    /// Opens the running game with a link, as the phone would; the stand-in can, for tests.
    virtual void OpenLink(const std::string& /*pUrl*/) {}

    static std::unique_ptr<AttributionService> StandIn();
};

/// Tells the attribution service of players and purchases, and each player's id once. Links that open the game may
/// bring an invitation, which scripts take once.
class AdjustMgr : public ZelFramework::Utility::Singleton<AdjustMgr>, private AttributionService::Listener {
public:
    /// Once is enough.
    void OnInt();
    void Registration(const std::string& pRegistrationUserId);
    void RecordEvent(const std::string& pEventToken) { TrackEvent({pEventToken}); }
    void RecordForPay(const std::string& pEventToken, float pPrice, const std::string& pCurrency);
    /// What has brought the player here; nothing until the service has told it.
    std::optional<AdjustAttr> OnGetAttribution() const;
    /// Empty without an invitation, and the next time.
    std::string GetCachedInviteId();
    /// The phone has opened the game with a link.
    void OnDeepLinkActivated(const std::string& pUrl) override;

    /// Who plays; the game hands it in.
    static inline std::function<std::string()> GetUid = [] { return std::string(); };

    /// A parameter of a link, or of the link in it; empty when neither has it.
    static std::string ExtractParameter(const std::string& pUrl, std::string_view pName);

private:
    void OnSession(const std::string& pAdid) override;
    void OnEventSuccess(const std::string& pEventToken, const std::string& pAdid) override;
    void OnEventFailure(const std::string& pAdid) override { KeepAdid(pAdid); }
    void OnAttributionChanged(const AdjustAttr& pAttribution) override { mAttribution = pAttribution; }
    void OnDeferredDeeplink(const std::string& pUrl) override { ParseDeeplink(pUrl); }

    void TrackEvent(const AttributionService::Event& pEvent) const;
    void MatchAdUid();
    void ParseDeeplink(const std::string& pUrl);
    void PublishPendingInviteId() const;
    void KeepAdid(const std::string& pAdid) { mAdid = pAdid.empty() ? mAdid : pAdid; }

    bool mInitialized = false;
    std::string mLastProcessedDeeplink, mInviteId;
    std::map<std::string, std::string> mMatched;  // players that it was told, by where they are stored once it knows
    std::string mAdid;
    std::optional<AdjustAttr> mAttribution;
};

}  // namespace Tolvar
