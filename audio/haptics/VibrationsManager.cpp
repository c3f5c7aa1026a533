/*
 * Stands between the game and the HapticController: it asks for the player's switch, puts playing
 * off by a frame, and passes simple calls straight on. PlayVibration and StopVibration share a
 * request number, by which a waiting clip learns that it is out of date.
 */
#include "audio/haptics/VibrationsManager.h"

#include "audio/haptics/HapticController.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/QsDebug.h"
#include "framework/timers/TimerService.h"
#include "lua/LuaMgr.h"

using Tolvar::LuaMgr;
using ZelFramework::QsDebug;
using ZelFramework::Core::ZelDriver;

namespace Haptics {

bool VibrationsManager::IsVibrationEnable() {
    // Asks Lua at each call until it gets an answer, and never after that. Until then the value
    // that VibrationEnableState already has counts.
    if (!syncLuaVibrationEnableSetting) {
        const Engine::ScriptRef instance = LuaMgr::Find("DataMgr.Instance"),
                                settings = LuaMgr::Find("DataMgr.GetSettingData"),
                                state = LuaMgr::Find("SettingData.VibrationEnableState");
        if (instance && settings && state) {
            const auto data = instance.Send<Engine::ScriptRef>();
            // Each step passes on an empty value when the one before gave nothing, so a Lua side
            // that is only half ready leads to another try at the next call.
            const auto setting = data ? settings.Send<Engine::ScriptRef>(data) : data;
            const auto enabled = setting ? state.Send<std::optional<bool>>(setting) : std::nullopt;
            if (enabled) {
                VibrationEnableState = *enabled;
                syncLuaVibrationEnableSetting = true;
                QsDebug::Log(std::string("获得Lua震动配置并设置 ") + (*enabled ? "True" : "False"), "Log");
            }
        }
    }
    return VibrationEnableState;
}

void VibrationsManager::PlayVibration(std::shared_ptr<const HapticClip> pClip) {
    if (!IsVibrationEnable()) {
        return;
    }
    // Of several requests before the frame comes, only the last plays: with numbers 5 and 6, the
    // first callback finds 6 and does nothing.
    const int version = ++_playRequestVersion;
    ZelDriver::GlobalTimerSvc->AddFrame(1, [version, clip = std::move(pClip)](int) {
        // The switch is asked again because the player may have turned it off while the clip
        // waited.
        if (version == _playRequestVersion && IsVibrationEnable()) {
            HapticController::StopViewHapticPresetCombo();
            HapticController::Play(clip);
        }
    });
}

void VibrationsManager::StopVibration() {
    // Makes the number of a waiting clip out of date; without this it would start just after the
    // stop.
    ++_playRequestVersion;
    QsDebug::Log("[VibrationsManager] 停止震动", "Log");
    HapticController::Stop();
    // Fallbacks from VibrationFallbackUtil go straight to the device's vibrator, so that is
    // cancelled here as well.
    HapticDevice::Get().Cancel();
}

void VibrationsManager::DelayedPlay(std::shared_ptr<const HapticClip> pClip) {
    ZelDriver::GlobalTimerSvc->AddFrame(1, [clip = std::move(pClip)](int) { HapticController::Play(clip); });
}

void VibrationsManager::Loop(bool pEnabled) {
    HapticController::Loop(pEnabled);
}
void VibrationsManager::Seek(float pSeconds) {
    HapticController::Seek(pSeconds);
}
void VibrationsManager::PlayEmphasis(float pAmplitude, float pFrequency) {
    HapticController::PlayEmphasis(pAmplitude, pFrequency);
}
bool VibrationsManager::IsPlaying() {
    return HapticController::IsPlaying();
}

void VibrationsManager::OnWake() {
    // OnDestroy removes these by position, so the order must be the same in both. The callbacks
    // hold this object and must be removed before it goes.
    mListeners = {HapticController::LoadedClipChanged.Add([this] { LoadedClipChanged(); }),
                  HapticController::PlaybackStarted.Add([this] { PlaybackStarted(); }),
                  HapticController::PlaybackStopped.Add([this] { PlaybackStopped(); })};
}

void VibrationsManager::OnDestroy() {
    HapticController::LoadedClipChanged.Remove(mListeners[0]);
    HapticController::PlaybackStarted.Remove(mListeners[1]);
    HapticController::PlaybackStopped.Remove(mListeners[2]);
}

}  // namespace Haptics
