#pragma once

#include "telemetry/tracker/WexoJsonParser.h"

#include <map>
#include <span>

namespace KELV_SDK {

/// Begins and ends of sessions are kept and sent before all other events.
enum class SessionType { start_end_session, default_session };

/// What happened, as its reporter says it.
struct EventData {
    SessionType Type = SessionType::default_session;
    std::string uuid;  ///< given when the tracker first sees it
    std::string event_name;
    int64_t event_timestamp = 0;  ///< seconds since 1970
    std::string public_properties;
    JsonMap event_properties;
    int32_t snum = 0;  ///< how often the tracker has processed it
};

/// An event as it waits in memory and in the database: its own properties have become JSON.
struct SQLiteEventData {
    SessionType Type = SessionType::default_session;
    std::string uuid;
    std::string event_name;
    int64_t event_timestamp = 0;
    std::string public_properties;
    std::string event_properties = "{}";
    int32_t snum = 0;

    using EventId = std::pair<SessionType, std::string>;
    EventId Id() const { return {Type, uuid}; }

    SQLiteEventData() = default;
    explicit SQLiteEventData(const EventData& pEvent);
};

/// The tracking server takes a list of these objects, in exactly this form.
std::string SerializeEventData(const SQLiteEventData& pEvent);
std::string SerializeEventList(std::span<const SQLiteEventData* const> pEvents);

/// Small things that the tracker keeps between runs, as texts.
enum class SimpleDataType { SessionID, EventTime, UserPro, TempUid, LastKnownUid };
using SimpleData = std::map<SimpleDataType, std::string>;

namespace WexoTimeTickUtil {

int64_t GetEventTimesTamp();  ///< seconds since 1970
int64_t GetEventTimesTamp(bool pIsNeedServerTime, int64_t pDiffSeconds);
int64_t GetEventTimesTampMilliseconds();
/// "2小时"
std::string GetTimeLongAgo(double pSeconds);

}  // namespace WexoTimeTickUtil
}  // namespace KELV_SDK
