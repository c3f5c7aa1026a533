#include "platform/SDKMgr.h"

#include "framework/logging/HLog.h"

namespace Tolvar::SDKMgr {
namespace {

constexpr size_t Kept = 100;
std::deque<Event> sRecorded;

}  // namespace

void EventRecord(Event pEvent) {
    std::string fields;
    for (const auto& [name, value] : pEvent.Fields) {
        fields += " " + name + "=" + value;
    }
    ZelFramework::HLog::Debug("[Event] {0}{1}", pEvent.Name, fields);
    sRecorded.push_back(std::move(pEvent));
    if (sRecorded.size() > Kept) {
        sRecorded.pop_front();
    }
}

void HotRecord(std::string_view pKey) {
    EventRecord({"HotUpdate", {{"key", std::string(pKey)}}});
}

const std::deque<Event>& Recorded() {
    return sRecorded;
}

}  // namespace Tolvar::SDKMgr
