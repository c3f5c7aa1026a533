#include "audio/haptics/HapticDevice.h"

namespace Haptics {
namespace {

// Begins with a space, which parts the numbers from what stands before them; a size above 1 thus
// means that a number is already there. 20 and 30 give " 20,30", an empty span gives " ".
template <class T>
std::string Join(std::span<const T> pNumbers) {
    std::string text = " ";
    for (const T number : pNumbers) {
        text += (text.size() > 1 ? "," : "") + std::to_string(number);
    }
    return text;
}

// Adds first and then drops the oldest, so the 101st call pushes out the first and 100 remain.
void Record(std::string pCall) {
    constexpr size_t Most = 100;
    std::deque<std::string>& recorded = HapticDevice::Recorded();
    recorded.push_back(std::move(pCall));
    if (recorded.size() > Most) {
        recorded.pop_front();
    }
}

}  // namespace

// StandIn() builds its object at the first call, so this initialiser gets a finished device
// whatever order the statics of other files are built in.
HapticDevice* HapticDevice::sDevice = &StandIn();

HapticDevice& HapticDevice::StandIn() {
    static HapticDevice sStandIn;
    return sStandIn;
}

std::deque<std::string>& HapticDevice::Recorded() {
    static std::deque<std::string> sRecorded;
    return sRecorded;
}

void HapticDevice::Load(const std::string& pClip) {
    Record("load " + pClip);
}
void HapticDevice::Play() {
    Record("play");
}
void HapticDevice::Stop() {
    Record("stop");
}
void HapticDevice::Seek(float pSeconds) {
    Record("seek " + std::to_string(pSeconds));
}
void HapticDevice::Loop(bool pEnabled) {
    Record(pEnabled ? "loop on" : "loop off");
}

void HapticDevice::PlayPreset(PresetType pPreset) {
    Record("preset " + std::to_string(static_cast<int>(pPreset)));
}
// Static, so a phone's own device cannot change these lengths. None, and a number outside the
// enum, give 0.
float HapticDevice::DurationOf(PresetType pPreset) {
    switch (pPreset) {
        case PresetType::None: return 0;
        case PresetType::Selection:
        case PresetType::RigidImpact:
        case PresetType::LightImpact: return 0.04f;
        case PresetType::MediumImpact: return 0.08f;
        case PresetType::Success: return 0.22f;
        case PresetType::Warning: return 0.24f;
        case PresetType::Failure: return 0.36f;
        case PresetType::HeavyImpact:
        case PresetType::SoftImpact: return 0.16f;
    }
    return 0;
}

void HapticDevice::Cancel() {
    Record("cancel");
}
void HapticDevice::Vibrate(int64_t pMilliseconds) {
    Record("vibrate " + std::to_string(pMilliseconds));
}
void HapticDevice::OneShot(int64_t pMilliseconds, int pAmplitude) {
    Record("oneshot " + std::to_string(pMilliseconds) + " " + std::to_string(pAmplitude));
}
void HapticDevice::Waveform(std::span<const int64_t> pTimes, std::span<const int> pAmplitudes) {
    Record("waveform" + Join(pTimes) + Join(pAmplitudes));
}
void HapticDevice::Pattern(std::span<const int64_t> pTimes) {
    Record("pattern" + Join(pTimes));
}

// True tells the caller that the feedback was performed, as do Perform and PlaySequence; code
// under test thus takes the way of a phone that has it.
bool HapticDevice::PerformShortcut(const char* pMethod) {
    Record(pMethod);
    return true;
}
bool HapticDevice::Perform(int pType) {
    Record("perform " + std::to_string(pType));
    return true;
}
bool HapticDevice::PlaySequence(std::span<const int> pStepTypes, std::span<const int> pPresets,
                                std::span<const int> pDelays) {
    Record("sequence" + Join(pStepTypes) + Join(pPresets) + Join(pDelays));
    return true;
}
void HapticDevice::StopSequence() {
    Record("stopSequence");
}

}  // namespace Haptics
