#pragma once

#include "audio/haptics/HapticClips.h"
#include "board/model/ViewApi.h"
#include "ids/VibrateType.h"

#include <functional>
#include <map>

namespace Tolvar {

/// Finds the clip of a vibration and the way in which this device can play it: as feedback of Android's views where the
/// clip has such a form, as the clip itself, or by the plain vibrator, with strengths or without.
class QsVibratorManager {
public:
    static QsVibratorManager& Instance();

    using Clip = std::shared_ptr<const Haptics::HapticClip>;
    using Fallback = std::shared_ptr<const Haptics::HapticFallbackClip>;

    /// False when it has no clip.
    bool PlayVibrate(VibrateType pType);
    Clip GetHapticClip(VibrateType pType);
    static std::string GetdirPath() { return "Assets/GameData/Config/VibrateConfig/ANDROID/"; }

    /// The fallback lies beside the clip, or is that of a vibration of the board.
    void PlayVibrateByHapticLevel(const Clip& pClip);
    void PlayVibrateByHapticLevel(const Clip& pClip, Eliminate::EVibrationType pType);

    /// Null when the clip has no such form. Asks the resources once for each clip.
    std::shared_ptr<const Haptics::ViewHapticPresetCombo> GetViewHapticPresetCombo(const Clip& pClip);
    bool TryPlayViewHapticPresetCombo(const Clip& pClip);

    using Clips = std::map<Eliminate::EVibrationType, Clip>;
    using Fallbacks = std::map<Eliminate::EVibrationType, Fallback>;
    using FileNames = std::map<Eliminate::EVibrationType, std::string>;
    /// Gets clips from the server of the setting "HapticFiles", for developers. Those that do not come, or cannot be
    /// read, are left out.
    void LoadVibrateConfigFromHFS(FileNames pClips, FileNames pFallbacks,
                                  std::function<void(const Clips&, const Fallbacks&)> pCallback);

private:
    void Play(const Clip& pClip, const std::function<Fallback()>& pFindFallback);

    std::map<VibrateType, Clip> _vibrationItemConfigs;
    std::map<std::string, std::shared_ptr<const Haptics::ViewHapticPresetCombo>> _viewHapticComboConfigs;
};

/// Clips on devices that have only a vibrator: as a waveform, which keeps their strengths, or as a plain pattern.
struct VibrationFallbackUtil {
    /// The game's own calls tell the log which way they take.
    static void Vibrate(const Haptics::HapticFallbackClip& pFallback, bool pTell);
    /// Gives its seconds, 0 when it is not valid.
    static float PlayFallback(const Haptics::HapticFallbackClip& pFallback);
    /// Has the HapticController play fallbacks so.
    static void RegisterRemoteFallbackPlayer();
    static void PlayOneShotMillis(int pMilliseconds);

    /// What this device falls back to, for developers; nothing when it plays clips.
    static std::optional<std::string> BuildFallbackTierSupportLabel();
    static void OpenRemoteDebug(const std::string& pServerIp, int pServerPort, bool pAllowEditorClient);
    static void CloseRemoteDebug();
    /// Opens the developers' window for the remote tool; set where there is one.
    static inline std::function<void(const std::string&, int, bool)> OpenFromGm;
};

}  // namespace Tolvar
