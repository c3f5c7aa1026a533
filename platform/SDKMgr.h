#pragma once

#include <deque>
#include <map>
#include <string>

namespace Tolvar {

/// What the game tells of itself, for statistics. On a phone its services send it; here it is written to the log, and
/// the latest is kept for whoever wants to look.
namespace SDKMgr {

struct Event {
    std::string Name;
    std::map<std::string, std::string> Fields = {};
};
void EventRecord(Event pEvent);
/// How the hot update goes: "step,result".
void HotRecord(std::string_view pKey);

const std::deque<Event>& Recorded();

}  // namespace SDKMgr
}  // namespace Tolvar
