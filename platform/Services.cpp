/*
 * Keeps the addresses and ids of the game's servers, read once from "Services.json", and starts
 * the telemetry with them. StartReporters and StartCollecting choose between test and release
 * values by IsLive, so it has to be set before they run. SetPlayer and SetContentVersion pass
 * later changes on to the telemetry, and sContentVersion remembers the version for a collector
 * that starts after it was set.
 */
#include "platform/Services.h"

#include "engine/core/Device.h"
#include "engine/core/ReadSettings.h"
#include "platform/CloudService.h"
#include "platform/PhoneMgr.h"
#include "telemetry/logcollect/TqCollecterMgr.h"
#include "telemetry/logcollect/TqFileUpload.h"
#include "telemetry/logcollect/TqReporter.h"

#include <algorithm>

namespace Tolvar {
namespace {

std::string sContentVersion = "0";

}  // namespace

// VersionUrl is not listed, so it is no part of the described fields; here only UseTestServer
// fills it.
void Services::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(GameUrl, AnalyseUrl, TqReportUrl, TqCollectUrl, TqUploadUrl, TqReleaseReportUrl, TqReleaseCollectUrl,
                TqReleaseUploadUrl, PushUrl, SocialUrl, ProfileUrl, TermsUrl, PrivacyUrl, GooglePlayUrl, ApplePlayUrl,
                AppId, CollectAppId, AnalyseAppName, AnalyseAppId, AnalyticsKey, PushAppKey, SocialAppId,
                SocialOtherAppId, SocialClientToken, SocialPictureUrl, SocialPictureToken, SocialOtherPictureToken,
                AttributionAppToken, AttributionRegistrationToken, AttributionMatchToken, OrderTokenHeader,
                OrderTokenMark);
}

// The lambda runs at the first call only. Later calls give the same object, so what UseTestServer
// changes in it is seen by everyone who holds the reference.
Services& Services::Get() {
    static Services sServices = [] {
        Services services;
        Engine::ReadSettings("Services.json", services);
        return services;
    }();
    return sServices;
}

void Services::UseTestServer(const std::string& pUrl) {
    // With or without a slash at its end, pUrl gives the same server, so the paths below can be
    // appended directly.
    const std::string server = pUrl.ends_with('/') ? pUrl : pUrl + "/";
    GameUrl = server + "game";
    VersionUrl = server + "version/";
    // Ends with "appid=" because VeyraAnalyseSystem::Init appends AnalyseAppId with nothing
    // between.
    AnalyseUrl = server + "track/report/?appid=";
    // The release address is set along with the other, so ReportUrl() gives the test server
    // whatever IsLive says. The next two lines do the same for their pairs.
    TqReportUrl = TqReleaseReportUrl = server + "report";
    TqCollectUrl = TqReleaseCollectUrl = server + "collect";
    TqUploadUrl = TqReleaseUploadUrl = server + "upload";
    PushUrl = server + "push";
    SocialUrl = server + "social";
    // Copies a value set above, so it has to stay below that line; SocialPictureUrl depends on
    // SocialUrl in the same way.
    ProfileUrl = TqUploadUrl;
    SocialPictureUrl = SocialUrl + "/picture/{0}?height={1}&width={2}&access_token={3}";
    TermsUrl = server + "TermOfService.html";
    PrivacyUrl = server + "PrivacyPolicy.html";
}

std::string Services::TempCachePath() {
    return (Engine::Folders::Get().Temporary / "tolvar").string() + "/";
}

void Services::StartReporters() const {
    Tq::TqReporter::Init(AppId, ReportUrl());
    if (!UploadUrl().empty()) {
        Tq::TqFileUpload::Init(AppId, UploadUrl());
        Tq::TqFileUploadLogic::Instance().Init();
        Tq::TqFileUploadLogic::Instance().SetUid(PhoneMgr::OnGetOnlyID());  // until it is known who plays
    }
}

void Services::StartCollecting(int pReleaseAppId, const std::string& pReleasePath) const {
    // Id and path come from the same side. With IsLive false and CollectAppId at 10000, id is
    // 10000 and both arguments are ignored. An id of -1 or an empty path means that nothing is
    // collected.
    const int id = IsLive ? pReleaseAppId : CollectAppId;
    const std::string& path = IsLive ? pReleasePath : TqCollectUrl;
    if (id != -1 && !path.empty()) {
        Tq::TqCollecterMgr::Init(id, path);
        // The version may have been set before the collector started, so it is told again here.
        Tq::TqCollecterMgr::SetHotfixVersion(sContentVersion);
    }
}

void Services::SetPlayer(const std::string& pUid) {
    Tq::TqReporter::SetUid(pUid);
    Tq::TqCollecterMgr::SetUid(pUid);
    Tq::TqFileUploadLogic::Instance().SetUid(pUid);
    FirebaseMgr::InitFirebaseCloudMessage(pUid);
}

const std::string& Services::ContentVersion() {
    return sContentVersion;
}

void Services::SetContentVersion(const std::string& pVersion) {
    sContentVersion = pVersion;
    Tq::TqReporter::SetResVersion(pVersion);
    Tq::TqCollecterMgr::SetHotfixVersion(pVersion);
    Tq::TqFileUploadLogic::Instance().SetResVersion(pVersion);
}

}  // namespace Tolvar
