/*
 * Brings the game's events to WexoTracking, which Init starts with the address and app id from
 * Services. Until then sIsInit is false, and user ids, properties and events are dropped, not
 * queued. Events come either in parts or as one JSON text, which Read turns into a map and Take
 * copies field by field into an EventData.
 */
#include "platform/VeyraAnalyseSystem.h"

#include "engine/core/Log.h"
#include "platform/Services.h"
#include "telemetry/tracker/WexoTracking.h"

using KELV_SDK::EventData;
using KELV_SDK::JsonMap;
using KELV_SDK::WexoTracking;

namespace Tolvar {
namespace {

// Text that cannot be read is logged and not thrown, so callers go on with the map that they get.
JsonMap Read(std::string_view pJson) {
    JsonMap fields;
    if (!KELV_SDK::WexoJsonParser::TryDeserialize(pJson, fields, KELV_SDK::WexoJsonParser::StoredMaxDepth)) {
        Engine::Log::Error("[VeyraAnalyseSystem]  序列报错  pTableJson =  " + std::string(pJson));
    }
    return fields;
}

/// Leaves what is missing, or of another type, as it is.
template <class T>
void Take(const JsonMap& pFields, const char* pName, T& pValue) {
    const KELV_SDK::JsonValue* field = pFields.Find(pName);
    // get_if matches the exact type and converts nothing: a number stored as int32_t is not found
    // when T is int64_t.
    if (const T* value = field ? std::get_if<T>(field) : nullptr) {
        pValue = *value;
    }
}

}  // namespace

void VeyraAnalyseSystem::Init() {
    const Services& services = Services::Get();
    // Without an address the flag stays false, so a later call can still start the tracker.
    if (!sIsInit && !services.AnalyseUrl.empty()) {
        sIsInit = true;
        WexoTracking::Init(services.AnalyseUrl + services.AnalyseAppId);
    }
}

void VeyraAnalyseSystem::SetCanInit(bool pCanInit) {
    // False does not stop a tracker that already runs.
    if (pCanInit) {
        Init();
    }
}

void VeyraAnalyseSystem::SetAppEventReportUrlDic(std::string_view pJson) {
    const std::string& name = Services::Get().AnalyseAppName;
    // The text is only checked, and nothing of it is kept. An empty one passes without an error.
    if (!pJson.empty() && !Read(pJson).Contains(name)) {
        Engine::Log::Error("SetAppEventReportUrlDic Failed,jsonData:" + std::string(pJson) + ",AppName:" + name);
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

void VeyraAnalyseSystem::ReportEvent(std::string pEventName, JsonMap pProperties, int64_t pEventTimestamp) {
    if (sIsInit) {
        EventData event;
        event.event_name = std::move(pEventName);
        event.event_timestamp = pEventTimestamp;
        event.event_properties = std::move(pProperties);
        WexoTracking::ReportEvent(std::move(event));
    }
}

void VeyraAnalyseSystem::ReportEvent(std::string_view pEventJson) {
    // Before the start the text is not even parsed; the empty map then fails the test for
    // "event_name", which an event must have.
    const JsonMap fields = sIsInit ? Read(pEventJson) : JsonMap();
    if (fields.Contains("event_name")) {
        EventData event;
        int32_t seconds = 0;  // the reader gives small numbers this type
        Take(fields, "event_timestamp", seconds);
        // The timestamp is looked for under two types. A small one such as 100 is found as int32_t
        // and stored here, and the next Take leaves it alone. A large one such as 5000000000
        // leaves seconds at 0, and the next Take replaces that 0. In the other order the 0 would
        // overwrite the large number.
        event.event_timestamp = seconds;
        Take(fields, "event_timestamp", event.event_timestamp);
        Take(fields, "event_name", event.event_name);
        Take(fields, "public_properties", event.public_properties);
        Take(fields, "event_properties", event.event_properties);
        WexoTracking::ReportEvent(std::move(event));
    }
}

void VeyraAnalyseSystem::ReportEventByJson(std::string_view pTableJson, int64_t pEventTimestamp,
                                           std::string pEventName) {
    // ReportEvent tests the flag too; testing it here saves parsing properties that would be
    // dropped.
    if (sIsInit) {
        ReportEvent(std::move(pEventName), Read(pTableJson), pEventTimestamp);
    }
}

}  // namespace Tolvar
