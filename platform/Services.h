#pragma once

#include <string>
#include <vector>

namespace Engine {
class Fields;
}

namespace Tolvar {

/// The servers that the game speaks to, and what it is called there: from "Services.json". A service without an address
/// is not started.
struct Services {
    std::string GameUrl;     ///< the game's own server: logins, orders
    std::string VersionUrl;  ///< in place of the version service, see HotUpdate.json; only of a test server
    std::string AnalyseUrl;  ///< takes the events of the game; AnalyseAppId follows it
    // Servers for errors, for how smoothly the game runs, and for the files that players send for support. The game
    // that players have in their hands has its own, called Release.
    std::string TqReportUrl, TqCollectUrl, TqUploadUrl;
    std::string TqReleaseReportUrl, TqReleaseCollectUrl, TqReleaseUploadUrl;
    std::string PushUrl;     ///< sends messages to phones
    std::string SocialUrl;   ///< knows the player's friends
    std::string ProfileUrl;  ///< takes what developers have measured
    std::string TermsUrl, PrivacyUrl;
    std::string GooglePlayUrl, ApplePlayUrl;  ///< the game's page in each store
    int AppId = 10001;
    int CollectAppId = 10000;
    std::string AnalyseAppName, AnalyseAppId;
    std::string AnalyticsKey;
    std::string PushAppKey;
    std::string SocialAppId, SocialOtherAppId;  ///< of this platform and the other one
    std::string SocialClientToken;
    /// {0} is the player, {1} and {2} the size, {3} one of the tokens.
    std::string SocialPictureUrl, SocialPictureToken, SocialOtherPictureToken;
    /// Tokens at the attribution service: the game's, and those of the events that it knows.
    std::string AttributionAppToken, AttributionRegistrationToken, AttributionMatchToken;
    /// The game server knows the tokens of orders by these: four and five hexadecimal digits.
    std::string OrderTokenHeader, OrderTokenMark;
    void Describe(Engine::Fields& pFields);

    static Services& Get();
    static inline bool IsLive = false;  ///< released, and for the players' servers
    const std::string& ReportUrl() const { return IsLive ? TqReleaseReportUrl : TqReportUrl; }
    const std::string& UploadUrl() const { return IsLive ? TqReleaseUploadUrl : TqUploadUrl; }

    /// One server on this machine plays them all; for this run only.
    void UseTestServer(const std::string& pUrl);

    /// Folders for files of the web that may vanish; both end with a slash.
    static std::string TempCachePath();
    static std::string CacheFilePath() { return TempCachePath() + "CacheFile/"; }

    /// What notices errors, and sends files; the rest begins in SDKMgr::OnInt() and in scripts.
    void StartReporters() const;
    /// What tells how smoothly the game runs. Players' games report where their scripts say, all others to one place.
    void StartCollecting(int pReleaseAppId, const std::string& pReleasePath) const;
    /// Tells all of them.
    static void SetPlayer(const std::string& pUid);
    static void SetContentVersion(const std::string& pVersion);
    static const std::string& ContentVersion();
};

}  // namespace Tolvar
