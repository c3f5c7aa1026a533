#pragma once

#include "audio/haptics/HapticClips.h"

#include <span>

namespace Haptics {

/// Android's feedback of views through the game's own library for Android. Elsewhere every call gives false.
class VUdarAndroidViewHaptic {
public:
    static bool TryPerform(AndroidViewHapticType pType);
    static bool TryPlaySequence(std::span<const ViewHapticComboStep> pSteps);
    static void StopSequence();
};

struct ViewHapticPresetPlayer {
    /// Null plays nothing.
    static bool Play(const ViewHapticPresetCombo* pCombo);
    static bool Play(std::span<const ViewHapticComboStep> pSteps);
    static void Stop() { VUdarAndroidViewHaptic::StopSequence(); }
};

// How the remote tool sends what it has changed. Texts that cannot be read give null, with a warning.

struct HapticFallbackTcpIO {
    static std::string ToJson(const HapticFallbackClip* pClip);
    /// Not checked for being valid.
    static std::shared_ptr<HapticFallbackClip> CreateRuntimeFromJson(const std::string& pJson,
                                                                     const std::string& pClipName);
};

struct ViewHapticPresetComboTcpIO {
    static std::string ToJson(const ViewHapticPresetCombo* pCombo);
    static std::shared_ptr<ViewHapticPresetCombo> CreateRuntimeFromJson(const std::string& pJson,
                                                                        const std::string& pComboName);
};

}  // namespace Haptics
