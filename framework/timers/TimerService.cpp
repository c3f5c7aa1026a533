/*
 * Keeps two sets of timers, one measured in milliseconds of a clock and one in updates. Both Add
 * methods pass their delay through Refuse before an engine takes it, together with the present
 * time or frame. OnTimerUpdate drives both sets; the frame count rises only there and goes back to
 * 0 in Dispose.
 */
#include "framework/timers/TimerService.h"

#include "engine/core/Clock.h"
#include "engine/core/NamedEnum.h"
#include "framework/logging/HLog.h"
#include "framework/logging/QsDebug.h"

#include <array>
#include <limits>

namespace ZelFramework::Core {
namespace {

// True means that no timer may be made. A delay of 0 or less only earns a warning while the loops
// are counted; with pLoop below 1 it is refused.
bool Refuse(std::string_view pKind, float pDelay, std::string_view pUnit, int pLoop) {
    if (pDelay > 0) {
        return false;
    }
    QsDebug::LogWarning(Format("{0}计时器创建警告! delay = {1}{2}, Loop = {3}", pKind, pDelay, pUnit, pLoop), "Timer");
    if (pLoop >= 1) {
        return false;
    }
    QsDebug::LogError(Format("{0}计时器创建错误! delay = {1}", pKind, pDelay), "Timer");
    return true;
}

}  // namespace

uint32_t TimerUtil::ToMillisecond(float pTime, TimeUnit pUnit) {
    static constexpr std::array<float, 4> Factors = {3'600'000, 60'000, 1'000, 1};
    auto unit = static_cast<size_t>(pUnit);
    if (unit >= Factors.size()) {
        HLog::Error("尚未处理的时间单位：{0}", pUnit);
        return 0;
    }
    float milliseconds = pTime * Factors[unit];
    // Keeps the cast in range: 2000 hours are 7.2e9 ms, more than 32 bits hold, and give
    // 4294967295.
    if (milliseconds >= 0x1p32f) {
        return std::numeric_limits<uint32_t>::max();
    }
    // By way of int64_t, since a cast of a negative float straight to an unsigned type is
    // undefined.
    return static_cast<uint32_t>(static_cast<int64_t>(milliseconds));
}

double TimerUtil::GetUTCMilliseconds() {
    return static_cast<double>(Engine::Clock::UtcMilliseconds());
}

double TimerUtil::GetUTCSeconds() {
    return GetUTCMilliseconds() / 1000;
}

TimerService::TimerService() : TimerService(&Engine::Clock::Time) {}

int TimerService::AddTimer(float pDelay, TimeUnit pUnit, TimerCallback pTask, TimerCallback pCancel, int pLoop) {
    uint32_t delay = TimerUtil::ToMillisecond(pDelay, pUnit);
    if (Refuse("AddTimer", pDelay, ", timeUnit = " + Engine::NameOf(pUnit), pLoop)) {
        return -1;
    }
    return mTimers.AddTask(Now(), delay, std::move(pTask), std::move(pCancel), pLoop);
}

int TimerService::AddFrame(uint32_t pDelay, TimerCallback pTask, TimerCallback pCancel, int pLoop) {
    if (Refuse("AddFrame", static_cast<float>(pDelay), "", pLoop)) {
        return -1;
    }
    return mFrames.AddTask(mFrame, pDelay, std::move(pTask), std::move(pCancel), pLoop);
}

void TimerService::Dispose() {
    mTimers.Clear();
    mFrames.Clear();
    mFrame = 0;
}

void TimerService::OnTimerUpdate() {
    mTimers.Update(Now());
    // The number rises only afterwards, so a callback that adds a frame timer counts from the
    // running update.
    mFrames.Update(mFrame);
    ++mFrame;
}

}  // namespace ZelFramework::Core
