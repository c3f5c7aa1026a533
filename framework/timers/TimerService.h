#pragma once

#include "framework/core/Contracts.h"
#include "framework/timers/TimerEngine.h"

namespace ZelFramework::Core {

enum class TimeUnit { Hour, Minute, Second, Millisecond };

namespace TimerUtil {

/// A negative time becomes a very long one: the number wraps.
uint32_t ToMillisecond(float pTime, TimeUnit pUnit);

// Wall clock, since 1970.
double GetUTCMilliseconds();
double GetUTCSeconds();

}  // namespace TimerUtil

/// Calls back after a time or a number of frames, once, several times or (pLoop below 1) until deleted. Both kinds of
/// timer have ids of their own. What a callback throws is logged.
///
///     int id = timers.AddTimer(1.5f, TimeUnit::Second, [this](int) { Blink(); }, nullptr, 3);
///     timers.DeleteTimer(id);
class TimerService : public IService, public ITimerUpdate {
public:
    /// Counts the game's time, or that of another clock in seconds: a board on a thread of its own has its own clock.
    TimerService();
    explicit TimerService(std::function<double()> pClock) : mClock(std::move(pClock)) {}

    /// The id, or -1 when it would repeat without any delay. pCancel is called when the timer is deleted before its
    /// end.
    int AddTimer(float pDelay, TimeUnit pUnit, TimerCallback pTask, TimerCallback pCancel = {}, int pLoop = 1);
    void DeleteTimer(int pId) { mTimers.DeleteTask(pId); }

    /// Adds a timer whose delay is counted in updates.
    int AddFrame(uint32_t pDelay, TimerCallback pTask, TimerCallback pCancel = {}, int pLoop = 1);
    void DeleteFrame(int pId) { mFrames.DeleteTask(pId); }

    void Init(HEnum::ContextType) override {}
    /// Forgets all timers without a call.
    void Dispose() override;
    void OnTimerUpdate() override;

private:
    float Now() const { return static_cast<float>(mClock()) * 1000; }

    std::function<double()> mClock;
    TimerEngine<float> mTimers;
    TimerEngine<double> mFrames;
    double mFrame = 0;
};

}  // namespace ZelFramework::Core
