#pragma once

#include "telemetry/tracker/WexoJsonParser.h"

#include <cstdint>
#include <deque>
#include <functional>
#include <string>
#include <string_view>

namespace Tolvar {

/// What the game tells of itself, for statistics: to an analytics service, and to the game's own tracker, which calls a
/// LevelEnd level_end. The latest is kept for whoever wants to look.
///
/// Scripts pass fields as three texts: names and values, U+0001 between them, and a letter for each field: "b" for a
/// truth, "n" for a number, any other for a text. Missing fields throw std::out_of_range.
namespace SDKMgr {

/// Starts the phone's services, each once and in a fixed order. The game goes on a frame later, whatever has failed.
void OnInt(std::function<void()> pCompleted);
/// The analytics service alone, for the player who was known last.
void StartAnalytics();
/// What throws is logged, and the start goes on.
void StartService(std::string_view pName, const std::function<void()>& pStart);
/// What the phone's own code tells reaches the scripts as it is; before there are scripts, nobody.
void AndroidNotifyHandle(const std::string& pJson);
inline std::function<void(const std::string& pJson)> ToScripts;

struct Event {
    std::string Name;
    KELV_SDK::JsonMap Fields = {};
};
/// Only to the analytics service …
void EventRecord(Event pEvent);
void EventRecordWithParams(const std::string& pEventName, std::string_view pKeys, std::string_view pValues,
                           std::string_view pTypes);
/// … and to both.
void EventRecordAmpAndIAS(Event pEvent);
void EventRecordWithParamsAmpAndIAS(const std::string& pEventName, std::string_view pKeys, std::string_view pValues,
                                    std::string_view pTypes);
void SetUserPropertiesByParams(std::string_view pKeys, std::string_view pValues, std::string_view pTypes);
void SetUserId(int64_t pUserId);
/// How the hot update goes: "step,result". Anything else is ignored.
void HotRecord(std::string_view pKey, void (*pRecord)(Event) = &EventRecordAmpAndIAS);
/// How far a dialogue of the story has come; only for the analytics service.
void StoryRecord(int pStoryId, int pStatus);

/// A number that is none stays a text.
KELV_SDK::JsonMap ToMap(std::string_view pKeys, std::string_view pValues, std::string_view pTypes);
std::string BuildJson(std::string_view pKeys, std::string_view pValues, std::string_view pTypes);
std::string CamelCaseToSnakeCase(std::string_view pInput);

const std::deque<Event>& Recorded();

}  // namespace SDKMgr
}  // namespace Tolvar
