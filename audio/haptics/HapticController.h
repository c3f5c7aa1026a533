#pragma once

#include "audio/haptics/HapticClips.h"
#include "audio/haptics/HapticDevice.h"
#include "engine/async/Task.h"
#include "engine/core/Signal.h"

#include <functional>
#include <map>

namespace Haptics {

/// A tool on another device that changes clips while they are tried. A developer tool offers it.
class IVibrationRemoteService {
public:
    virtual ~IVibrationRemoteService() = default;
    virtual bool Enabled() = 0;
    virtual void SetEnabled(bool pEnabled) = 0;
    virtual void Initialize(const std::string& pServerIp, int pServerPort, bool pAllowEditorClient) = 0;
    /// The tool itself has something played; what the game wants to play is then ignored.
    virtual bool IsServerPushPlaybackActive() = 0;
    virtual bool IsConnected() = 0;
    /// The clip that the tool plays in place of the game's.
    virtual std::string CurrentHijackClipName() = 0;
    virtual void SetCurrentHijackClipName(const std::string& pClipName) = 0;
    // What has come from the tool, or null.
    virtual std::shared_ptr<HapticClip> TryGetCachedClip(const std::string& pClipName) = 0;
    virtual std::shared_ptr<HapticFallbackClip> TryGetCachedFallback(const std::string& pClipName) = 0;
    virtual void RequestLatestAndPlay(const std::string& pClipName) = 0;
};

struct VibrationRemoteBridge {
    static inline IVibrationRemoteService* Instance = nullptr;
};

/// A clip by its two envelopes.
struct HapticClipData {
    std::shared_ptr<const HapticClip> _clip;
    std::vector<amplitudeItem> amplitude;
    std::vector<frequencyItem> frequency;
};

/// Plays one clip at a time on the device; a clip that is wanted while another one plays is laid over it. Devices that
/// cannot play clips get a pattern. While a developer has a remote tool connected, the tool decides what plays.
class HapticController {
public:
    /// Starts the device at its first use. Gives whether it plays clips.
    static bool Init();

    static inline Engine::Signal<> LoadedClipChanged, PlaybackStarted, PlaybackStopped;

    // ---- Playing

    static void Play(const std::shared_ptr<const HapticClip>& pClip);
    static void Load(const std::shared_ptr<const HapticClip>& pClip);
    /// What is loaded.
    static void Play();
    static void Stop();
    static void Seek(float pSeconds);
    static void Loop(bool pEnabled);
    static bool IsPlaying() { return isPlaybackLooping || !mFinishing.Done(); }
    static void Reset();
    static void ProcessApplicationFocus(bool pHasFocus);
    /// A single touch with this strength and height, from 0 to 1.
    static void PlayEmphasis(float pAmplitude, float pFrequency);

    /// Reads a clip's envelopes once, so that playing need not.
    static void AddHapticClipData(const std::shared_ptr<const HapticClip>& pClip);
    static HapticClipData GetHapticClipData(const std::shared_ptr<const HapticClip>& pClip);

    // ---- Switches

    static void SetHapticsEnabled(bool pEnabled);
    static inline PresetType fallbackPreset = PresetType::None;  ///< for devices that cannot play clips
    static inline int hapticLevel = 2;  ///< 1 and 0 have only the plain vibrator, see VibrationFallbackUtil
    static inline bool isOverlayHapticClip = true;
    static inline bool showHapticLog = false;
    // Kept, but no device of today follows them.
    static inline float clipLevel = 1, outputLevel = 1, clipFrequencyShift = 0;

    // ---- Feedback of Android's views

    static bool TryPerformAndroidViewHapticByName(std::string_view pTypeName);
    static bool PlayViewHapticPresetCombo(const ViewHapticPresetCombo& pCombo);
    static void StopViewHapticPresetCombo();

    // ---- The remote tool

    static bool RemoteDebugEnabled() { return _remoteDebugEnabled; }
    static void SetRemoteDebugEnabled(bool pEnabled);
    static void ConfigureRemoteDebug(std::string pServerIp, int pServerPort, bool pAllowEditorClient);
    static void LoadRemoteRuntimeClip(const std::shared_ptr<const HapticClip>& pClip);
    static void PlayRemoteRuntimeClip() { PlayInternal(); }
    static void PlayRemoteFallbackByName(const std::string& pClipName);
    /// Plays a fallback on the vibrator and tells its seconds; see VibrationFallbackUtil.
    static inline std::function<float(const HapticFallbackClip&)> RemoteFallbackPlayer;
    static inline bool LastPlaybackUsedFallback = false;
    static inline std::string LastFallbackPlaybackLabel;

private:
    static IVibrationRemoteService* Remote();
    static void LoadLocally(const std::shared_ptr<const HapticClip>& pClip);
    static void LoadBytes(const std::string& pJson, const HapticClipData* pData);
    static std::string Overlay(const std::string& pJson, const HapticClipData& pData);
    static void PlayInternal();
    static float PlayFallback(const HapticFallbackClip& pFallback);
    static void FinishAfter(double pSeconds, bool pWarn);
    static Engine::Task<> Finish(double pTime);
    static void HandleFinishedPlayback();

    static inline bool mInitialised = false;
    static inline bool _hapticsEnabled = true;
    static inline bool clipLoaded = false;
    static inline float clipLoadedDurationSecs = 0;
    static inline float lastSeekTime = 0;
    static inline bool isLoopingEnabledByUser = false, isPlaybackLooping = false;
    static inline Engine::Task<> mFinishing;

    static inline std::map<std::string, HapticClipData> HapticClipDatas;
    static inline std::map<std::string, float> clipTimeDic;  ///< seconds
    static inline std::vector<HapticClipData> clipList;      ///< laid over each other in this playback

    static inline bool _remoteDebugEnabled = false;
    static inline std::string _remoteServerIp;
    static inline int _remoteServerPort = 50000;
    static inline bool _remoteAllowEditorClient = false;
    static inline std::shared_ptr<const HapticFallbackClip> _pendingRemoteFallbackClip;  ///< for the next play
};

/// Lays one pair of envelopes over another: strengths and heights add up. At a time at which only one of them has a
/// point the other one counts as it is between its own.
void MergeEnvelopes(HapticClipData& pBase, const HapticClipData& pOverlay);

}  // namespace Haptics
