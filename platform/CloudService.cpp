/*
 * Brings the cloud service up in the background and keeps what came of it in one shared state that
 * the FirebaseMgr functions read. OnInit clears that state and starts a coroutine, which waits for
 * a network, connects the signals, checks the dependencies and fetches the settings, in this
 * order. Events and the player's id are let through once the check has succeeded, settings once
 * the fetch has. Tokens and trace ids go on to FirebaseCloudMessage, which reads the token back
 * through OnGetToken.
 */
#include "platform/CloudService.h"

#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "framework/logging/HLog.h"
#include "platform/FirebaseCloudMessage.h"
#include "platform/SDKMgr.h"
#include "platform/Services.h"

#include <nlohmann/json.hpp>

using KELV_SDK::WexoJsonParser::SerializeDictionary;
using ZelFramework::HLog;

namespace Tolvar {
namespace {

/// Works as soon as there is a network.
struct LocalCloud : CloudService {
    Engine::Task<std::string> CheckDependencies() override {
        PhoneCalls::Add("Cloud.CheckDependencies");
        co_await Engine::NextFrame();
        // The posted function holds this, so the object has to live until it has run.
        Engine::Frame::Post([this] { TokenReceived("token-" + Engine::Device::Get().UniqueId); });
        co_return "";
    }
    Engine::Task<std::string> FetchSettings() override {
        co_await Engine::NextFrame();
        co_return "";
    }
    int64_t GetSetting(const std::string&) override { return -1; }
    void LogEvent(const std::string& pName, const std::string& pParameters) override {
        HLog::Debug("[Cloud] {0} {1}", pName, pParameters);
    }
    void Subscribe(const std::string& pTopic, bool pIsSubscribed) override {
        PhoneCalls::Add("Cloud.Subscribe {0} {1}", pTopic, pIsSubscribed);
    }
};

// IsSuccess is set before Activate, so there is a time when events are logged but settings still
// read as -1. If the fetch fails, that lasts until the next OnInit.
struct {
    bool IsSuccess = false;
    bool Activate = false;  // the settings have come
    std::string Token;
} sState;

Engine::Task<> ProcessFirebaseInit() {
    constexpr double Patience = 2;
    // Unscaled time, so that a slowed or halted game clock does not stretch the wait. Begun at
    // 10.0, it gives up at 12.0.
    const double end = Engine::Clock::UnscaledTime() + Patience;
    const auto isOver = [end] {
        return Engine::Device::Get().Network != Engine::Reachability::None || Engine::Clock::UnscaledTime() >= end;
    };
    co_await Engine::Until(isOver);
    // The wait also ends by running out of time, so the network has to be asked once more.
    if (Engine::Device::Get().Network == Engine::Reachability::None) {
        HLog::Info("======> Firebase 无网络 初始化 失败");
        co_return;
    }
    CloudService& service = CloudService::Get();
    // OnInit may run again on the same service; without the removal each token and message would
    // be handled twice. The handlers must be in place before CheckDependencies, as the token may
    // come from then on.
    service.TokenReceived.RemoveAll();
    service.MessageReceived.RemoveAll();
    service.TokenReceived.Add([](const std::string& pToken) {
        // Stored first, because PostToServer fetches it through OnGetToken.
        sState.Token = pToken;
        FirebaseCloudMessage::Instance().PostToServer();
    });
    service.MessageReceived.Add([](const std::map<std::string, std::string>& pData) {
        if (const auto trace = pData.find("traceId"); trace != pData.end()) {
            FirebaseCloudMessage::Instance().PostTraceID(trace->second);
        }
    });
    if (const std::string status = co_await service.CheckDependencies(); !status.empty()) {
        HLog::Info("======> Firebase功能测试 初始化失败 Could not resolve all Firebase dependencies: {0}", status);
        co_return;
    }
    // Set before the settings are fetched, so a failed fetch does not stop events or push
    // messages.
    sState.IsSuccess = true;
    service.Subscribe("Test", true);
    if (const std::string status = co_await service.FetchSettings(); !status.empty()) {
        HLog::Info("{0} was unsuccessful\n{1}: {2}", "FetchComplete", "LastFetchStatus", status);
        co_return;
    }
    sState.Activate = true;
}

FirebaseCloudMessage::Callback LogAs(const char* pOperation) {
    // Keeps the bare pointer until the answer comes, so pOperation must be a literal or live as
    // long.
    return [pOperation](bool pSucceeded, const std::string& pMessage) {
        HLog::Info("{0}: {1} {2}", pOperation, pSucceeded ? "True" : "False", pMessage);
    };
}

}  // namespace

std::unique_ptr<CloudService> CloudService::StandIn() {
    return std::make_unique<LocalCloud>();
}

void FirebaseMgr::OnInit() {
    sState = {};
    Engine::Forget(ProcessFirebaseInit());
}

bool FirebaseMgr::OnGetIsSuccess() {
    return sState.IsSuccess;
}
const std::string& FirebaseMgr::OnGetToken() {
    return sState.Token;
}
int FirebaseMgr::OnGetABTestValue(const std::string& pParam) {
    // The service's 64-bit value is cut down to int.
    return sState.Activate ? static_cast<int>(CloudService::Get().GetSetting(pParam)) : -1;
}

void FirebaseMgr::InitFirebaseCloudMessage(const std::string& pUserId) {
    if (sState.IsSuccess && !Services::Get().PushUrl.empty()) {
        FirebaseCloudMessage::Instance().SetUserID(pUserId);
    }
}

void FirebaseMgr::OnGetFirebaseMessageTag() {
    FirebaseCloudMessage::Instance().GetTags(
        [](bool pSucceeded, const std::string& pMessage, const FirebaseCloudMessage::Tags& pTags) {
            HLog::Info("======> [Firebase] FirebaseMessageTag  {0} {1}", pSucceeded ? "True" : "False", pMessage);
            if (pSucceeded) {
                HLog::Info("======> [Firebase] FirebaseMessageTag tagsJson =  {0}", nlohmann::json(pTags).dump());
            }
        });
}
void FirebaseMgr::OnAddFirebaseMessageTagByGM() {
    FirebaseCloudMessage::Instance().AddTags({{"level", "10"}}, LogAs("Add"));
}
void FirebaseMgr::OnUpdateFirebaseMessageTagByGM() {
    FirebaseCloudMessage::Instance().UpdateTags({{"level", "12"}, {"vip", "1"}}, LogAs("Update"));
}
void FirebaseMgr::OnDeleteFirebaseMessageTagByGM() {
    FirebaseCloudMessage::Instance().RemoveTags({"vip"}, LogAs("Remove"));
}

void FirebaseMgr::EventRecord(const std::string& pEventName) {
    EventRecordWithParams(pEventName, "", "", "");
}

void FirebaseMgr::EventRecordWithParams(const std::string& pEventName, std::string_view pKeys, std::string_view pValues,
                                        std::string_view pTypes) {
    if (!sState.IsSuccess) {
        return;
    }
    KELV_SDK::JsonMap parameters;
    for (const auto& [key, value] : SDKMgr::ToMap(pKeys, pValues, pTypes)) {
        // Truth values become numbers, true as 1 and false as 0, since LogEvent takes only numbers
        // and texts.
        const bool* truth = std::get_if<bool>(&value);  // the service has no such values
        parameters.Set(key, truth ? KELV_SDK::JsonValue(int32_t{*truth}) : value);
    }
    CloudService::Get().LogEvent(pEventName, parameters.Empty() ? "" : SerializeDictionary(parameters));
}

}  // namespace Tolvar
