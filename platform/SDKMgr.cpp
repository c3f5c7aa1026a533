/*
 * Starts the phone's services and passes events on for statistics. An event comes either as an
 * Event or as three parallel texts, which ToMap turns into fields; both ways end in Keep, whose
 * queue holds the latest hundred. The functions with AmpAndIAS also report to VeyraAnalyseSystem,
 * under the name in snake case. OnInt runs each start through StartService, so that an exception
 * from one does not stop those after it.
 */
#include "platform/SDKMgr.h"

#include "engine/async/Task.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Settings.h"
#include "engine/core/Strings.h"
#include "framework/logging/HLog.h"
#include "platform/AdjustMgr.h"
#include "platform/AnalyticsService.h"
#include "platform/AuthorityMgr.h"
#include "platform/CloudService.h"
#include "platform/IAPManager.h"
#include "platform/Services.h"
#include "platform/ShareService.h"
#include "platform/VeyraAnalyseSystem.h"
#include "telemetry/tracker/WexoJsonParser.h"

#include <algorithm>
#include <stdexcept>

namespace JsonParser = KELV_SDK::WexoJsonParser;

namespace Tolvar::SDKMgr {
namespace {

constexpr char Separator = '\1';
constexpr size_t Kept = 100;
std::deque<Event> sRecorded;

// Cuts the next field off pRest. The separator behind a field stays until the next call drops it,
// which tells an empty last field from a missing one: "a" and a separator give "a", then an empty
// field, and only the third call throws.
std::string_view TakeField(std::string_view& pRest, bool pIsFirst) {
    if (!pIsFirst && pRest.empty()) {
        throw std::out_of_range("there are fewer fields than types");
    }
    pRest.remove_prefix(!pIsFirst);
    const std::string_view field = pRest.substr(0, pRest.find(Separator));
    pRest.remove_prefix(field.size());
    return field;
}

/// Blanks around a number, and a plus before it, do not count.
KELV_SDK::JsonValue ToNumber(std::string_view pText) {
    std::string_view bare = Engine::Trimmed(pText);
    // The plus goes only if something other than a minus follows: "+5" is read as "5", while "+"
    // and "+-5" are passed on as they are.
    bare.remove_prefix(bare.size() > 1 && bare[0] == '+' && bare[1] != '-');
    // Whole numbers are tried first, since a double cannot hold each of them beyond 2^53.
    if (const auto whole = Engine::ReadNumber<int64_t>(bare)) {
        return *whole;
    }
    const auto broken = Engine::ReadNumber<double>(bare);
    return broken ? KELV_SDK::JsonValue(*broken) : KELV_SDK::JsonValue(std::string(pText));
}

void Keep(Event pEvent) {
    sRecorded.push_back(std::move(pEvent));
    if (sRecorded.size() > Kept) {
        sRecorded.pop_front();
    }
}

// Takes the function by value, so that the coroutine has its own while it waits.
Engine::Task<> InvokeCompletedNextFrame(std::function<void()> pCompleted) {
    co_await Engine::Frames(1);
    Engine::Call(pCompleted);
}

}  // namespace

void StartService(std::string_view pName, const std::function<void()>& pStart) {
    try {
        pStart();
    } catch (const std::exception& error) {
        ZelFramework::HLog::Error("======> {0} cannot start: {1}", pName, error.what());
    }
}

void StartAnalytics() {
    AnalyticsService::Get().Start(Services::Get().AnalyticsKey, Engine::Settings::Get().GetText("Player_Uid"));
}

void OnInt(std::function<void()> pCompleted) {
    StartService("ShareService", [] { ShareService::Get().SetGestureExclusion(); });
    StartService("IAPManager", [] { Veyra::Store::IAPManager::Instance().OnInit(); });
    StartService("AnalyticsService", &StartAnalytics);
    StartService("VeyraAnalyseSystem", &VeyraAnalyseSystem::Init);
    StartService("FirebaseMgr", &FirebaseMgr::OnInit);
    StartService("AuthorityMgr", [&] {
        // The outer lambda may capture by reference, as StartService runs it before returning; the
        // inner one may be called later and so owns the function.
        AuthorityMgr::Instance().OnInt(
            [completed = std::move(pCompleted)] { Engine::Forget(InvokeCompletedNextFrame(completed)); });
    });
    StartService("AdjustMgr", [] { AdjustMgr::Instance().OnInt(); });
}

void AndroidNotifyHandle(const std::string& pJson) {
    ZelFramework::HLog::Info("======> AndroidNotifyHandle 回调函数");
    Engine::Call(ToScripts, pJson);
}

void EventRecord(Event pEvent) {
    AnalyticsService::Get().LogEvent(pEvent.Name,
                                     pEvent.Fields.Empty() ? "" : JsonParser::SerializeDictionary(pEvent.Fields));
    Keep(std::move(pEvent));
}

void EventRecordAmpAndIAS(Event pEvent) {
    VeyraAnalyseSystem::ReportEvent(CamelCaseToSnakeCase(pEvent.Name), pEvent.Fields, Engine::Clock::UtcSeconds());
    EventRecord(std::move(pEvent));
}

void EventRecordWithParams(const std::string& pEventName, std::string_view pKeys, std::string_view pValues,
                           std::string_view pTypes) {
    // A missing field throws in BuildJson, before the event is sent or kept.
    AnalyticsService::Get().LogEvent(pEventName, BuildJson(pKeys, pValues, pTypes));
    Keep({pEventName, ToMap(pKeys, pValues, pTypes)});
}

void EventRecordWithParamsAmpAndIAS(const std::string& pEventName, std::string_view pKeys, std::string_view pValues,
                                    std::string_view pTypes) {
    // One empty text is enough to send the event without fields, even a single field whose value
    // is empty; EventRecordWithParams alone would keep that field.
    if (pKeys.empty() || pValues.empty() || pTypes.empty()) {
        return EventRecordAmpAndIAS({pEventName});
    }
    EventRecordWithParams(pEventName, pKeys, pValues, pTypes);
    // The event was just kept, so it is the last one, and its fields need not be parsed again.
    VeyraAnalyseSystem::ReportEvent(CamelCaseToSnakeCase(pEventName), sRecorded.back().Fields,
                                    Engine::Clock::UtcSeconds());
}

void SetUserPropertiesByParams(std::string_view pKeys, std::string_view pValues, std::string_view pTypes) {
    const std::string json = BuildJson(pKeys, pValues, pTypes);
    AnalyticsService::Get().SetUserProperties(json);
    VeyraAnalyseSystem::SetUserProperties(json);
}

void SetUserId(int64_t pUserId) {
    AnalyticsService::Get().SetUserId(std::to_string(pUserId));
    VeyraAnalyseSystem::SetUserID(pUserId);
}

void HotRecord(std::string_view pKey, void (*pRecord)(Event)) {
    // Without a comma this is the size of the text. With npos, comma + 1 would wrap to 0 and "3"
    // would count as step 3 with result 3. The second min is for the same case: a start beyond the
    // end would make substr throw.
    const size_t comma = std::min(pKey.find(','), pKey.size());
    const auto step = Engine::ReadNumber<int>(pKey.substr(0, comma));
    const auto result = Engine::ReadNumber<int>(pKey.substr(std::min(comma + 1, pKey.size())));
    if (step && result) {
        pRecord({"ReGengXin", {{"UpdateStep", *step}, {"StepResult", *result}, {"GameTime", Engine::Clock::Time()}}});
    }
}

void StoryRecord(int pStoryId, int pStatus) {
    EventRecord({"StoryShow", {{"StoryStatus", pStatus}, {"StoryId", pStoryId}}});
}

// The letters in pTypes decide how many fields are read; further names and values are ignored.
// Names Id and Won with values 7 and 1 and types "nb" give the number 7 and true. For "b" only "1"
// is true, so the text "true" gives false.
KELV_SDK::JsonMap ToMap(std::string_view pKeys, std::string_view pValues, std::string_view pTypes) {
    KELV_SDK::JsonMap fields;
    for (const char& type : pTypes) {
        const bool isFirst = &type == pTypes.data();
        const std::string_view key = TakeField(pKeys, isFirst), value = TakeField(pValues, isFirst);
        fields.Set(std::string(key), type == 'b'   ? KELV_SDK::JsonValue(value == "1")
                                     : type == 'n' ? ToNumber(value)
                                                   : KELV_SDK::JsonValue(std::string(value)));
    }
    return fields;
}

std::string BuildJson(std::string_view pKeys, std::string_view pValues, std::string_view pTypes) {
    return JsonParser::SerializeDictionary(ToMap(pKeys, pValues, pTypes));
}

// Each capital but one at the very start gets an underscore, so "StepResult" becomes "step_result"
// and "UserID" becomes "user_i_d". Only A to Z count as capitals; other characters are copied.
std::string CamelCaseToSnakeCase(std::string_view pInput) {
    std::string output;
    for (const char letter : pInput) {
        const bool isUpper = letter >= 'A' && letter <= 'Z';
        output += isUpper && !output.empty() ? "_" : "";
        output += isUpper ? static_cast<char>(letter - 'A' + 'a') : letter;
    }
    return output;
}

const std::deque<Event>& Recorded() {
    return sRecorded;
}

}  // namespace Tolvar::SDKMgr
