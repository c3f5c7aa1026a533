#include "platform/VeyraAnalyseSystem.h"

#include "engine/core/Log.h"
#include "platform/SDKMgr.h"
#include "platform/Services.h"
#include "telemetry/tracker/WexoTracking.h"

#include <charconv>

using KELV_SDK::EventData;
using KELV_SDK::JsonValue;
using KELV_SDK::WexoTracking;

namespace Tolvar {
namespace {

template <class Number>
bool Read(std::string_view pText, Number& pNumber) {
    const auto [end, error] = std::from_chars(pText.begin(), pText.end(), pNumber);
    return error == std::errc() && end == pText.end();
}

/// A text that is no number stays one.
JsonValue ToNumber(std::string_view pText) {
    int64_t whole = 0;
    double broken = 0;
    return Read(pText, whole)    ? JsonValue(whole)
           : Read(pText, broken) ? JsonValue(broken)
                                 : JsonValue(std::string(pText));
}

EventData Event(std::string pName, int64_t pTimestamp) {
    EventData event;
    event.event_name = std::move(pName);
    event.event_timestamp = pTimestamp;
    return event;
}

}  // namespace

void VeyraAnalyseSystem::Init() {
    const Services& services = Services::Get();
    if (!sIsInit && !services.AnalyseUrl.empty()) {
        sIsInit = true;
        WexoTracking::Init(services.AnalyseUrl + services.AnalyseAppId);
    }
}

void VeyraAnalyseSystem::SetCanInit(bool pCanInit) {
    if (pCanInit) {
        Init();
    }
}

void VeyraAnalyseSystem::SetUserID(int64_t pUid) {
    if (sIsInit) {
        WexoTracking::SetUserId(pUid);
    }
}

void VeyraAnalyseSystem::SetUserProperties(std::string_view pJson) {
    if (sIsInit) {
        WexoTracking::SetUserProperties(pJson);
    }
}

void VeyraAnalyseSystem::ReportEventByJson(std::string_view pTableJson, int64_t pEventTimestamp,
                                           std::string pEventName) {
    if (!sIsInit) {
        return;
    }
    EventData event = Event(std::move(pEventName), pEventTimestamp);
    namespace Json = KELV_SDK::WexoJsonParser;
    if (!Json::TryDeserialize(pTableJson, event.event_properties, Json::StoredMaxDepth)) {
        Engine::Log::Error("[VeyraAnalyseSystem]  序列报错  pTableJson =  " + std::string(pTableJson));
    }
    WexoTracking::ReportEvent(std::move(event));
}

void VeyraAnalyseSystem::ReportEventByParams(std::string_view pKeys, std::string_view pValues, std::string_view pTypes,
                                             int64_t pEventTimestamp, std::string pEventName) {
    if (!sIsInit) {
        return;
    }
    EventData event = Event(std::move(pEventName), pEventTimestamp);
    SDKMgr::ForEachField(pKeys, pValues, pTypes, [&](std::string_view pKey, std::string_view pValue, char pType) {
        event.event_properties.Set(std::string(pKey), pType == 'b'   ? JsonValue(pValue == "1")
                                                      : pType == 'n' ? ToNumber(pValue)
                                                                     : JsonValue(std::string(pValue)));
    });
    WexoTracking::ReportEvent(std::move(event));
}

}  // namespace Tolvar
