#pragma once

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
    };

    virtual void Start(const std::string& pAppToken, Listener& pListener) = 0;
    virtual void TrackEvent(const Event& pEvent) = 0;
    virtual void ProcessDeeplink(const std::string& pUrl) = 0;
    virtual void RequestAttribution() = 0;
    /// The link that the game was opened with; empty without one.
    virtual std::string LaunchUrl() = 0;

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
    /// None until the service has told one.
    std::optional<AdjustAttr> OnGetAttribution() const;
    /// Empty without an invitation, and the next time.
    std::string GetCachedInviteId();
    /// The phone has opened the game with a link.
    void OnDeepLinkActivated(const std::string& pUrl);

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
    std::string mMatchedKey, mMatchedId;  // what the service was told last, and where it is stored once it knows
    std::string mAdid;
    std::optional<AdjustAttr> mAttribution;
};

}  // namespace Tolvar
