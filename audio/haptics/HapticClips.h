#pragma once

#include "engine/assets/Assets.h"
#include "engine/core/NamedEnum.h"

#include <optional>

/// What the phone lets the player feel is described by clips: how strong and how high it is in the course of time.
namespace Haptics {

// ---- The content of a clip, called as in its document

struct emphasis {
    float amplitude = 0, frequency = 0;
};
struct amplitudeItem {
    float time = 0;  ///< seconds
    float amplitude = 0;
    std::optional<emphasis> Emphasis = {};
};
struct frequencyItem {
    float time = 0;
    float frequency = 0;
};

struct HapticConfig {
    struct {
        int major = 0, minor = 0, patch = 0;
    } version;
    struct {
        std::string author, editor, source, project, description;
    } metadata;
    struct {
        struct {
            struct {
                std::vector<amplitudeItem> amplitude;
                std::vector<frequencyItem> frequency;
            } envelopes;
        } continuous;
    } signals;

    void SetDefaultHapticConfig();

    /// Reads a document without blanks between names and values. What is missing or unreadable is 0, or not there.
    static HapticConfig Read(std::string_view pJson);
};

/// Seconds until the later of the two envelopes ends. Both must have a point.
float DurationOf(const std::vector<amplitudeItem>& pAmplitude, const std::vector<frequencyItem>& pFrequency);

/// The document with these envelopes.
std::string WriteClip(const std::vector<amplitudeItem>& pAmplitude, const std::vector<frequencyItem>& pFrequency);

// ---- Assets

/// A clip, "VibrateLightShort.haptic".
struct HapticClip : Engine::Asset {
    std::string ClipName;
    std::string json;
    /// How the two motors of a game controller play the clip.
    struct {
        std::vector<int> durationsMs;
        int totalDurationMs = 0;
        std::vector<float> lowFrequencyMotorSpeeds, highFrequencyMotorSpeeds;
        bool IsValid() const {
            return !durationsMs.empty() && durationsMs.size() == lowFrequencyMotorSpeeds.size() &&
                   durationsMs.size() == highFrequencyMotorSpeeds.size();
        }
    } gamepadRumble;

    static std::shared_ptr<HapticClip> Read(const std::string& pBytes, const std::string& pAddress);
};

/// A clip for devices that have only a vibrator, "VibrateLightShort_Fallback.asset".
struct HapticFallbackClip : Engine::Asset {
    std::string ClipName;
    std::vector<int64_t> timePattern;  ///< milliseconds of each segment
    std::vector<int> amplitudes;       ///< of each segment, from 0 to 255
    int64_t totalDurationMs = 0;       ///< 0 for the sum of the segments

    bool IsValid() const { return !timePattern.empty() && timePattern.size() == amplitudes.size(); }
    int64_t GetEffectiveDurationMs() const;
    /// The numbers as a vibrator takes them: no time below 0, no strength beyond 255.
    std::vector<int64_t> GetTimeArray() const;
    std::vector<int> GetAmplitudeArray() const;
    void Clear();

    void Describe(Engine::Fields& pFields) { LIST_FIELDS(timePattern, amplitudes, totalDurationMs); }
    static std::shared_ptr<HapticFallbackClip> Read(const std::string& pBytes, const std::string& pAddress);
};

/// Android's numbers of the feedback that belongs to views.
NAMED_ENUM(AndroidViewHapticType, LongPress = 0, VirtualKey = 1, KeyboardPress = 3, ClockTick = 4, ContextClick = 6,
           KeyboardRelease = 7, VirtualKeyRelease = 8, TextHandleMove = 9, Confirm = 16, Reject = 17, ToggleOn = 21,
           ToggleOff = 22, GestureStart = 23, GestureEnd = 24, SegmentTick = 26, SegmentFrequentTick = 27);

struct AndroidViewHapticTypeUtil {
    /// The number of one that has no name.
    static std::string GetDisplayName(AndroidViewHapticType pType) { return Engine::NameOf(pType); }
    static std::string GetChineseName(AndroidViewHapticType pType);
    /// 0 for one that has no name.
    static int GetMinApiLevel(AndroidViewHapticType pType);
    static std::string GetEditorLabel(AndroidViewHapticType pType);
    /// The method of the bridge that performs it; null for one that has no name.
    static const char* GetShortcutMethodName(AndroidViewHapticType pType);
    /// A name in any spelling, or a number.
    static std::optional<AndroidViewHapticType> TryParse(std::string_view pName);
};

enum class ViewHapticComboStepType { Preset, Delay };

struct ViewHapticComboStep {
    ViewHapticComboStepType stepType = ViewHapticComboStepType::Preset;
    AndroidViewHapticType preset = AndroidViewHapticType::VirtualKey;
    int delayMs = 0;

    static ViewHapticComboStep CreatePreset(AndroidViewHapticType pType) { return {.preset = pType}; }
    static ViewHapticComboStep CreateDelay(int pMilliseconds) {
        return {.stepType = ViewHapticComboStepType::Delay, .delayMs = std::max(pMilliseconds, 0)};
    }
    void Describe(Engine::Fields& pFields);
};

/// Several of those in a row in place of a clip, "VibrateLightShort_ViewHapticCombo.asset".
struct ViewHapticPresetCombo : Engine::Asset {
    std::string ClipName;
    std::vector<ViewHapticComboStep> steps = {{}};

    /// There is more in it than pauses.
    bool IsValid() const;
    void Describe(Engine::Fields& pFields) { LIST_FIELDS(steps); }
    static std::shared_ptr<ViewHapticPresetCombo> Read(const std::string& pBytes, const std::string& pAddress);
};

}  // namespace Haptics
