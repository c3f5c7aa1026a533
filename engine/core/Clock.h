#pragma once

#include <cstdint>

namespace Engine {

/// The one clock of the process. The main loop begins every frame with Tick(), everybody else reads.
///
/// On fixed frames (headless runs, tests) all times, the real and the wall clock too, advance in Tick() alone, so that
/// the same frames always see the same times.
class Clock {
public:
    /// Frames begun since the start.
    static int64_t Frame();

    /// Seconds of this frame, times the time scale. A frame that took very long counts as MaxDelta.
    static float DeltaTime();
    static float UnscaledDeltaTime();

    /// Seconds since the start, constant within a frame. The first stands still while the time scale is 0.
    static double Time();
    static double UnscaledTime();

    /// Seconds since the start and the wall clock at this moment; both from any thread.
    static double RealTime();
    static int64_t UtcMilliseconds();
    static int64_t UtcSeconds() { return UtcMilliseconds() / 1000; }

    static float TimeScale();
    static void SetTimeScale(float pScale);

    /// Frames a second that the loop aims at; 0 or less leaves it to the display.
    static int TargetFrameRate();
    static void SetTargetFrameRate(int pRate);

    /// Length of a physics step. TakeFixedStep() is true once for every step that the game time owes.
    static constexpr float FixedDeltaTime = 0.02f;
    static bool TakeFixedStep();
    /// How much of the next step has passed, 0 to 1.
    static float FixedShare();

    static constexpr float MaxDelta = 0.1f;

    /// Begins a frame: with the time passed since the last one, or on fixed frames with one frame of the target rate.
    static void Tick();
    /// Begins a frame of exactly this length; for tests and fast-forward on fixed frames.
    static void Tick(double pSeconds);

    /// Starts again at frame 0: on fixed frames at the given wall time, or on real ones.
    static void StartFixed(int64_t pUtcMilliseconds = 1'767'225'600'000);
    static void StartReal();
    static bool IsFixed();
};

}  // namespace Engine
