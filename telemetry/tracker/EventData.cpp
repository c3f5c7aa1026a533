/*
 * Turns events into the JSON text that the tracking server takes, and reads the clock for them.
 * The conversion to SQLiteEventData serialises the property dictionary once; after that its text
 * is copied unchanged into each message. Single events and lists share Append, so both have the
 * same form.
 */
#include "telemetry/tracker/EventData.h"

#include "engine/core/Clock.h"
#include "framework/util/TimeTickUtil.h"

namespace KELV_SDK {
namespace {

void Append(std::string& pText, const SQLiteEventData& pEvent) {
    pText += "{\"uuid\":";
    WexoJsonParser::AppendString(pText, pEvent.uuid);
    pText += ",\"event_name\":";
    WexoJsonParser::AppendString(pText, pEvent.event_name);
    pText.append(",\"event_timestamp\":").append(std::to_string(pEvent.event_timestamp));
    pText += ",\"public_properties\":";
    WexoJsonParser::AppendString(pText, pEvent.public_properties);
    // Already JSON, so it goes in without quotes or escapes; a text that is not valid JSON would
    // spoil the whole message.
    pText.append(",\"event_properties\":").append(pEvent.event_properties);
    pText.append(",\"snum\":").append(std::to_string(pEvent.snum));
    pText += pEvent.Type == SessionType::default_session ? ",\"_type\":\"event\"}" : ",\"_type\":\"session\"}";
}

}  // namespace

SQLiteEventData::SQLiteEventData(const EventData& pEvent)
    : Type(pEvent.Type),
      uuid(pEvent.uuid),
      event_name(pEvent.event_name),
      event_timestamp(pEvent.event_timestamp),
      public_properties(pEvent.public_properties),
      event_properties(WexoJsonParser::SerializeDictionary(pEvent.event_properties)),
      snum(pEvent.snum) {}

std::string SerializeEventData(const SQLiteEventData& pEvent) {
    std::string text;
    Append(text, pEvent);
    return text;
}

std::string SerializeEventList(std::span<const SQLiteEventData* const> pEvents) {
    std::string text = "[";
    text.reserve(pEvents.size() * 1024);
    for (const SQLiteEventData* event : pEvents) {
        // The first event is known by its pointer, which must not come again in the list. An empty
        // list does not get here and gives "[]".
        text += event == pEvents.front() ? "" : ",";
        Append(text, *event);
    }
    return text += "]";
}

int64_t WexoTimeTickUtil::GetEventTimesTamp() {
    // Whole seconds, the rest cut off: 1999 ms gives 1.
    return GetEventTimesTampMilliseconds() / 1000;
}

int64_t WexoTimeTickUtil::GetEventTimesTamp(bool pIsNeedServerTime, int64_t pDiffSeconds) {
    return GetEventTimesTamp() + (pIsNeedServerTime ? pDiffSeconds : 0);
}

int64_t WexoTimeTickUtil::GetEventTimesTampMilliseconds() {
    return Engine::Clock::UtcMilliseconds();
}

std::string WexoTimeTickUtil::GetTimeLongAgo(double pSeconds) {
    return ZelFramework::Utils::TimeTickUtil::GetTimeLongAgo(pSeconds);
}

}  // namespace KELV_SDK
