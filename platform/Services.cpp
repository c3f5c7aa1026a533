#include "platform/Services.h"

#include "engine/core/Data.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "platform/VeyraAnalyseSystem.h"
#include "telemetry/logcollect/TqCollecterMgr.h"
#include "telemetry/logcollect/TqFileUpload.h"
#include "telemetry/logcollect/TqReporter.h"

namespace Tolvar {

void Services::Describe(Engine::Fields& pFields) {
    pFields("TrackingUrl", TrackingUrl);
    pFields("CrashUrl", CrashUrl);
    pFields("CollectUrl", CollectUrl);
    pFields("UploadUrl", UploadUrl);
    pFields("AppId", AppId);
    pFields("CollectAppId", CollectAppId);
}

Services& Services::Get() {
    static Services sServices = [] {
        Services services;
        constexpr const char* File = "Services.json";
        if (const auto text = Engine::ReadFile(Engine::Folders::Get().Data / File)) {
            try {
                Engine::Fields::Read(Engine::DataFile(*text, File).Root(), services);
            } catch (const Engine::DataError& error) {
                Engine::Log::Error(error.what());
            }
        }
        return services;
    }();
    return sServices;
}

void Services::UseTestServer(const std::string& pUrl) {
    const std::string server = pUrl.ends_with('/') ? pUrl : pUrl + "/";
    TrackingUrl = server + "track/report";
    CrashUrl = server + "report";
    CollectUrl = server + "collect";
    UploadUrl = server + "upload";
}

void Services::Start() {
    if (!CrashUrl.empty()) {
        Tq::TqReporter::Init(AppId, CrashUrl);
    }
    if (!UploadUrl.empty()) {
        Tq::TqFileUpload::Init(AppId, UploadUrl);
        Tq::TqFileUploadLogic::Instance().Init();
    }
    if (!CollectUrl.empty()) {
        Tq::TqCollecterMgr::Init(CollectAppId, CollectUrl);
    }
    if (!TrackingUrl.empty()) {
        VeyraAnalyseSystem::Init(TrackingUrl);
    }
}

void Services::SetPlayer(const std::string& pUid) {
    Tq::TqReporter::SetUid(pUid);
    Tq::TqCollecterMgr::SetUid(pUid);
    Tq::TqFileUploadLogic::Instance().SetUid(pUid);
}

void Services::SetContentVersion(const std::string& pVersion) {
    Tq::TqReporter::SetResVersion(pVersion);
    Tq::TqCollecterMgr::SetHotfixVersion(pVersion);
    Tq::TqFileUploadLogic::Instance().SetResVersion(pVersion);
}

}  // namespace Tolvar
