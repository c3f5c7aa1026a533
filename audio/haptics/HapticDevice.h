#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <span>
#include <string>
#include <vector>

namespace Haptics {

/// Patterns that every device knows.
enum class PresetType : int {
    None = -1,
    Selection,
    Success,
    Warning,
    Failure,
    LightImpact,
    MediumImpact,
    HeavyImpact,
    RigidImpact,
    SoftImpact
};

/// What a phone can do to be felt: play a clip with all its strengths, a pattern that it knows, the plain vibrator, and
/// Android's feedback of views. This one stands in where there is no phone, and records what it is asked for. A phone's
/// own overrides what it can do, and takes its place with Use().
class HapticDevice {
public:
    static HapticDevice& Get() { return *sDevice; }
    /// Null for the stand-in.
    static void Use(HapticDevice* pDevice) { sDevice = pDevice ? pDevice : &StandIn(); }
    /// What was asked of it, such as "waveform 20,30 0,255"; the latest 100.
    static std::deque<std::string>& Recorded();

    virtual ~HapticDevice() = default;

    // What it can do; tests set it.
    bool IsPlatformSupported = true;        ///< its version has patterns and a vibrator
    bool MeetsAdvancedRequirements = true;  ///< it plays clips
    bool HasVibrationEffects = true;        ///< its vibrator knows strengths

    // ---- Clips, as the text of their document

    virtual void Load(const std::string& pClip);
    virtual void Play();
    virtual void Stop();
    virtual void Seek(float pSeconds);
    virtual void Loop(bool pEnabled);
    virtual bool CanLoop() const { return true; }

    virtual void PlayPreset(PresetType pPreset);
    /// The length of a preset in seconds.
    static float DurationOf(PresetType pPreset);

    // ---- The plain vibrator; times are in milliseconds

    virtual void Cancel();
    virtual void Vibrate(int64_t pMilliseconds);
    virtual void OneShot(int64_t pMilliseconds, int pAmplitude);
    /// Segments by their times and strengths, from 0 to 255.
    virtual void Waveform(std::span<const int64_t> pTimes, std::span<const int> pAmplitudes);
    /// Off and on by turns, beginning with off.
    virtual void Pattern(std::span<const int64_t> pTimes);

    // ---- The feedback of views. False when the phone has none.

    virtual bool HasViewHaptics() const { return true; }
    /// One of the methods named in AndroidViewHapticType.
    virtual bool PerformShortcut(const char* pMethod);
    virtual bool Perform(int pType);
    virtual bool PlaySequence(std::span<const int> pStepTypes, std::span<const int> pPresets,
                              std::span<const int> pDelays);
    virtual void StopSequence();

private:
    static HapticDevice& StandIn();
    static HapticDevice* sDevice;
};

}  // namespace Haptics
