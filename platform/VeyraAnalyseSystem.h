#pragma once

#include "telemetry/tracker/WexoJsonParser.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace Tolvar {

/// The way of the game's events to its own tracker. Until that has been started they go nowhere.
class VeyraAnalyseSystem {
public:
    /// Once, and only if there is a server.
    static void Init();
    /// What the hot update says.
    static void SetCanInit(bool pCanInit);
    static bool IsInit() { return sIsInit; }
    /// Takes the addresses to which games report, by game, as JSON. Logs an error when this game is not among them. The
    /// tracker keeps the address that it was started with.
    static void SetAppEventReportUrlDic(std::string_view pJson);
    /// Begins as a new program does, after a test.
    static void Reset() { sIsInit = false; }

    static void SetUserID(int64_t pUid);
    static void SetUserProperties(std::string_view pJson);

    static void ReportEvent(std::string pEventName, KELV_SDK::JsonMap pProperties, int64_t pEventTimestamp);
    /// An event as the tracking server gets it: "event_name", "event_timestamp", "event_properties" …
    static void ReportEvent(std::string_view pEventJson);
    /// The properties are a JSON object, or nothing.
    static void ReportEventByJson(std::string_view pTableJson, int64_t pEventTimestamp, std::string pEventName);

private:
    static inline bool sIsInit = false;
};

}  // namespace Tolvar
