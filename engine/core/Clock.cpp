/*
 * Keeps the time of the process in one static record that the ticks move and the getters read.
 * Tick() measures the time passed, or takes one frame of the target rate on a fixed clock, and
 * both ways end in Advance(), which moves the frame number, the time sums and the debt of physics
 * steps. TakeFixedStep() pays that debt off, and FixedShare() gives what is left as a part of a
 * step.
 */
#include "engine/core/Clock.h"

#include <algorithm>
#include <atomic>
#include <chrono>

namespace Engine {
namespace {

using Steady = std::chrono::steady_clock;

struct {
    Steady::time_point mStart = Steady::now();
    // Atomic because RealTime() and UtcMilliseconds() may be called from any thread. The plain
    // fields below belong to the thread that ticks.
    std::atomic<bool> mFixed = false;
    std::atomic<double> mFixedTime = 0;
    std::atomic<int64_t> mFixedUtc = 0;
    std::atomic<int64_t> mFrame = 0;
    double mLastTick = 0;
    double mTime = 0;
    double mUnscaledTime = 0;
    // Seconds of game time not yet handed out as steps, not a count of steps.
    double mOwedSteps = 0;
    float mDelta = 0;
    float mUnscaledDelta = 0;
    float mScale = 1;
    int mTargetRate = 60;
} sClock;

void Advance(double pSeconds, double pScaledSeconds) {
    ++sClock.mFrame;
    sClock.mUnscaledDelta = static_cast<float>(pSeconds);
    sClock.mUnscaledTime += pSeconds;
    sClock.mDelta = static_cast<float>(pScaledSeconds);
    sClock.mTime += pScaledSeconds;
    sClock.mOwedSteps += pScaledSeconds;
}

// The time scale and the target rate go back to their defaults too, so set them after a start, not
// before.
void Restart(bool pFixed, int64_t pUtc) {
    sClock.mStart = Steady::now();
    sClock.mFixed = pFixed;
    sClock.mFixedTime = 0;
    sClock.mFixedUtc = pUtc;
    sClock.mFrame = 0;
    sClock.mLastTick = sClock.mTime = sClock.mUnscaledTime = sClock.mOwedSteps = 0;
    sClock.mDelta = sClock.mUnscaledDelta = 0;
    sClock.mScale = 1;
    sClock.mTargetRate = 60;
}

}  // namespace

int64_t Clock::Frame() {
    return sClock.mFrame;
}
float Clock::DeltaTime() {
    return sClock.mDelta;
}
float Clock::UnscaledDeltaTime() {
    return sClock.mUnscaledDelta;
}
double Clock::Time() {
    return sClock.mTime;
}
double Clock::UnscaledTime() {
    return sClock.mUnscaledTime;
}
float Clock::TimeScale() {
    return sClock.mScale;
}
// A negative scale becomes 0, so game time can stop but not run backwards.
void Clock::SetTimeScale(float pScale) {
    sClock.mScale = std::max(pScale, 0.0f);
}
int Clock::TargetFrameRate() {
    return sClock.mTargetRate;
}
void Clock::SetTargetFrameRate(int pRate) {
    sClock.mTargetRate = pRate;
}
bool Clock::IsFixed() {
    return sClock.mFixed;
}

double Clock::RealTime() {
    if (sClock.mFixed) {
        return sClock.mFixedTime;
    }
    return std::chrono::duration<double>(Steady::now() - sClock.mStart).count();
}

int64_t Clock::UtcMilliseconds() {
    if (sClock.mFixed) {
        return sClock.mFixedUtc + static_cast<int64_t>(sClock.mFixedTime * 1000);
    }
    auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

bool Clock::TakeFixedStep() {
    // Half a microsecond of grace: sums of frame times must not lose a step to rounding.
    if (sClock.mOwedSteps < FixedDeltaTime - 5e-7) {
        return false;
    }
    sClock.mOwedSteps -= FixedDeltaTime;
    return true;
}

// The clamp matters at both ends: the grace in TakeFixedStep() can leave the debt just below 0,
// and before the steps are taken it can exceed one step.
float Clock::FixedShare() {
    return std::clamp(static_cast<float>(sClock.mOwedSteps) / FixedDeltaTime, 0.0f, 1.0f);
}

void Clock::Tick() {
    if (sClock.mFixed) {
        // A rate of 0 or less gives no frame length to divide by, so 60 stands in.
        Tick(1.0 / (sClock.mTargetRate > 0 ? sClock.mTargetRate : 60));
        return;
    }
    double now = RealTime();
    double passed = now - sClock.mLastTick;
    sClock.mLastTick = now;
    // The cap comes before the scale and spares the unscaled time: 0.5 s at scale 2 adds 0.5 to
    // the unscaled time but 0.2 to game time, which owes 10 steps, not 50.
    Advance(passed, std::min<double>(passed, MaxDelta) * sClock.mScale);
}

void Clock::Tick(double pSeconds) {
    // A load and a store rather than one atomic step, which is enough while one thread ticks.
    sClock.mFixedTime = sClock.mFixedTime + pSeconds;
    Advance(pSeconds, pSeconds * sClock.mScale);
}

void Clock::StartFixed(int64_t pUtcMilliseconds) {
    Restart(true, pUtcMilliseconds);
}
void Clock::StartReal() {
    Restart(false, 0);
}

}  // namespace Engine
