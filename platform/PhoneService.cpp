/*
 * Holds the calls in one queue for the whole process: a new one is logged, then moved to the back,
 * and the oldest leaves once there are over a hundred.
 */
#include "platform/PhoneService.h"

#include "framework/logging/HLog.h"

namespace Tolvar {
namespace {

constexpr size_t Kept = 100;
std::deque<std::string> sCalls;

}  // namespace

const std::deque<std::string>& PhoneCalls::Latest() {
    return sCalls;
}

void PhoneCalls::Clear() {
    sCalls.clear();
}

void PhoneCalls::Keep(std::string pCall) {
    ZelFramework::HLog::Debug("[Phone] {0}", pCall);
    sCalls.push_back(std::move(pCall));
    if (sCalls.size() > Kept) {
        sCalls.pop_front();
    }
}

}  // namespace Tolvar
