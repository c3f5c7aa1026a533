/*
 * Picks the way in which a clip is felt and sees to it that only one way is in use. A vibration
 * type leads to a cached clip, and Play then tries three ways in order: feedback of views, the
 * clip itself, and a fallback on the plain vibrator. Each way first stops what the others may have
 * running. Beside this, developers can download clips to try, and the HapticController can be
 * given the same vibrator code for fallbacks.
 */
#include "audio/haptics/QsVibratorManager.h"

#include "audio/haptics/HapticController.h"
#include "audio/haptics/VibrationsManager.h"
#include "engine/core/Call.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/Settings.h"
#include "engine/net/Http.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/QsDebug.h"
#include "resources/IResService.h"

#include <algorithm>

using namespace Haptics;
using Engine::NameOf;
using Tolvar::Eliminate::EVibrationType;
using ZelFramework::QsDebug;
using ZelFramework::Core::IResService;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace {

constexpr const char* AndroidViewHapticComboDir = "Assets/GameData/Config/VibrateConfig/ANDROIDPresent/";

/// Whether the vibrator keeps the strengths of a fallback.
bool HasWaveform() {
    return HapticDevice::Get().HasVibrationEffects || HapticController::hapticLevel == 1;
}

bool PlaysClips() {
    return HapticDevice::Get().IsPlatformSupported && HapticDevice::Get().MeetsAdvancedRequirements;
}

}  // namespace

QsVibratorManager& QsVibratorManager::Instance() {
    static QsVibratorManager sInstance;
    return sInstance;
}

// True means only that a clip was found. Play may still leave it unfelt, for instance when the
// player has switched vibration off.
bool QsVibratorManager::PlayVibrate(VibrateType pType) {
    const Clip clip = GetHapticClip(pType);
    if (!clip) {
        QsDebug::LogError("震动配置不存在：" + NameOf(pType), "Log");
        return false;
    }
    PlayVibrateByHapticLevel(clip);
    return true;
}

QsVibratorManager::Clip QsVibratorManager::GetHapticClip(VibrateType pType) {
    const auto known = _vibrationItemConfigs.find(pType);
    // A null is kept like a clip, so a type whose clip could not be had is not looked for again.
    if (known != _vibrationItemConfigs.end()) {
        return known->second;
    }
    // Takes these two enumerators as the ends of the range that has files. A new type outside them
    // would get null without the resources being asked.
    const bool hasName = pType >= VibrateType::VibrateLightShort && pType <= VibrateType::VibrateCleanDust;
    return _vibrationItemConfigs[pType] =
               hasName ? ZelDriver::GlobalResSvc->LoadAsset<HapticClip>(GetdirPath() + NameOf(pType) + ".haptic")
                       : nullptr;
}

// ---- The way in which it is played

void QsVibratorManager::PlayVibrateByHapticLevel(const Clip& pClip) {
    // Only the last of the three ways calls this, so the fallback is not loaded for devices that
    // play the clip. Play has turned away a null clip by then, and calls it before returning, so
    // capturing by reference is enough.
    Play(pClip, [&] {
        return ZelDriver::GlobalResSvc->LoadAsset<HapticFallbackClip>(GetdirPath() + pClip->ClipName +
                                                                      "_Fallback.asset");
    });
}

void QsVibratorManager::Play(const Clip& pClip, const std::function<Fallback()>& pFindFallback) {
    // The order counts: the last condition already plays the clip when it can, so the player's
    // switch and the null test must come before it.
    if (!VibrationsManager::IsVibrationEnable() || !pClip || TryPlayViewHapticPresetCombo(pClip)) {
        return;
    }
    // No new combo has started here, but one from an earlier call may still be running.
    HapticController::StopViewHapticPresetCombo();
    if (PlaysClips() && HapticController::hapticLevel == 2) {
        return VibrationsManager::PlayVibration(pClip);
    }
    // Also calls off a clip that PlayVibration has put off to the next frame; it would otherwise
    // start on top of the fallback.
    VibrationsManager::StopVibration();
    const Fallback fallback = pFindFallback();
    if (fallback && fallback->IsValid()) {
        VibrationFallbackUtil::Vibrate(*fallback, true);
    } else {
        QsDebug::Log("震动降级配置文件不存在", "Log");
    }
}

bool QsVibratorManager::TryPlayViewHapticPresetCombo(const Clip& pClip) {
    // While remote debugging is on, the clip has to go through the HapticController, where the
    // tool can step in; a combo would pass it by.
    if (HapticController::RemoteDebugEnabled() || HapticController::hapticLevel != 2) {
        return false;
    }
    const auto combo = GetViewHapticPresetCombo(pClip);
    if (!combo) {
        return false;
    }
    // Comes before the combo is known to play. If that gives false, Play goes on with the clip
    // itself, and the earlier vibration stays stopped.
    VibrationsManager::StopVibration();
    return HapticController::PlayViewHapticPresetCombo(*combo);
}

std::shared_ptr<const ViewHapticPresetCombo> QsVibratorManager::GetViewHapticPresetCombo(const Clip& pClip) {
    if (!pClip || pClip->ClipName.empty()) {
        return nullptr;
    }
    // Puts in a null at once, so a clip without a combo is remembered too and isNew is true only
    // the first time.
    const auto [known, isNew] = _viewHapticComboConfigs.try_emplace(pClip->ClipName);
    const std::string path = AndroidViewHapticComboDir + pClip->ClipName + "_ViewHapticCombo.asset";
    // Few clips have one, which is no error.
    if (isNew && IResService::Has(path)) {
        const auto combo = ZelDriver::GlobalResSvc->LoadAsset<ViewHapticPresetCombo>(path);
        // A combo that loads but is not valid counts as none, so callers need to test only for
        // null.
        known->second = combo && combo->IsValid() ? combo : nullptr;
    }
    return known->second;
}

// ---- Clips that are being tried

namespace {

/// Calls pAdd with the text of each file that comes.
Engine::Task<> Download(QsVibratorManager::FileNames pFiles, const char* pDone,
                        std::function<void(EVibrationType, const std::string&, const std::string&)> pAdd) {
    // The files are fetched one after another. The map is taken by value because the coroutine may
    // still be using it after its caller has gone on.
    const std::string folder = Engine::Settings::Get().GetText("HapticFiles") + "/Configs/Orvale/VibrationConfigs/";
    for (const auto& [type, name] : pFiles) {
        const Engine::HttpRequest request{.Url = folder + name};
        const Engine::HttpResponse answer = co_await Engine::Http::Send(request);
        if (!answer.Succeeded()) {
            continue;
        }
        // Reading the text may throw. Caught here for each file, so that one bad file does not
        // cost the rest.
        try {
            pAdd(type, answer.Body, name);
            QsDebug::Log(pDone + name, "Log");
        } catch (const std::exception& error) {
            QsDebug::LogError(name + ": " + error.what(), "Log");
        }
    }
}

Engine::Task<> DownloadAll(
    QsVibratorManager::FileNames pClips, QsVibratorManager::FileNames pFallbacks,
    std::function<void(const QsVibratorManager::Clips&, const QsVibratorManager::Fallbacks&)> pCallback) {
    // Both maps live in the coroutine until it ends, which lets the two functions below hold
    // references to them across the waits.
    QsVibratorManager::Clips clips;
    QsVibratorManager::Fallbacks fallbacks;
    const auto addClip = [&](EVibrationType pType, const std::string& pText, const std::string& pName) {
        clips[pType] = HapticClip::Read(pText, pName);
    };
    const auto addFallback = [&](EVibrationType pType, const std::string& pText, const std::string& pName) {
        fallbacks[pType] = HapticFallbackClip::Read(pText, pName);
    };
    co_await Download(std::move(pClips), "震动配置加载完成 ", addClip);
    co_await Download(std::move(pFallbacks), "震动降级配置加载完成 ", addFallback);
    // Called once, after both rounds, with whatever came; the maps may be empty.
    Engine::Call(pCallback, clips, fallbacks);
}

}  // namespace

void QsVibratorManager::LoadVibrateConfigFromHFS(FileNames pClips, FileNames pFallbacks,
                                                 std::function<void(const Clips&, const Fallbacks&)> pCallback) {
    Engine::Forget(DownloadAll(std::move(pClips), std::move(pFallbacks), std::move(pCallback)));
}

// ---- The plain vibrator

void VibrationFallbackUtil::Vibrate(const HapticFallbackClip& pFallback, bool pTell) {
    // Both forms use the same times. With 20,30 and strengths 0,255 the waveform rests for 20 ms
    // and then runs for 30 at full strength; the pattern, which begins with off, has the same
    // rhythm but no strengths.
    const std::vector<int64_t> times = pFallback.GetTimeArray();
    HapticDevice& device = HapticDevice::Get();
    if (pTell) {
        QsDebug::Log(
            HasWaveform() ? "震动插件 安卓 播放降级1 (保留震动时长和强度)" : "震动插件 安卓 播放降级2 (保留震动时长)",
            "Log");
    }
    device.Cancel();
    if (HasWaveform()) {
        device.Waveform(times, pFallback.GetAmplitudeArray());
    } else {
        device.Pattern(times);
    }
}

float VibrationFallbackUtil::PlayFallback(const HapticFallbackClip& pFallback) {
    if (!pFallback.IsValid()) {
        return 0;
    }
    Vibrate(pFallback, false);
    // 0 is kept for a fallback that is not valid, so a valid one gives at least a millisecond: 250
    // ms become 0.25, 0 ms become 0.001.
    return std::max(static_cast<float>(pFallback.GetEffectiveDurationMs()) / 1000, 0.001f);
}

void VibrationFallbackUtil::RegisterRemoteFallbackPlayer() {
    HapticController::RemoteFallbackPlayer = &PlayFallback;
}

void VibrationFallbackUtil::PlayOneShotMillis(int pMilliseconds) {
    // 0 and negative times become 1 ms, and 15000 becomes 10000.
    const int duration = std::clamp(pMilliseconds, 1, 10000);
    HapticDevice& device = HapticDevice::Get();
    device.Cancel();
    if (device.HasVibrationEffects) {
        device.OneShot(duration, 255);
    } else {
        device.Vibrate(duration);
    }
}

std::optional<std::string> VibrationFallbackUtil::BuildFallbackTierSupportLabel() {
    // Init may start the device, so asking for the label can be its first use.
    if (HapticController::Init()) {
        return std::nullopt;
    }
    const bool second = HapticDevice::Get().IsPlatformSupported;
    const auto tell = [](bool pIs) { return pIs ? "支持" : "不支持"; };
    // Prefers the waveform, as Vibrate does. A supported device without vibration effects at level
    // 2 is told as lacking the first tier, having the second, and using the pattern.
    return std::string("Fallback 降级: 降级1[") + tell(HasWaveform()) + "] 降级2[" + tell(second) + "] → 自动选用[" +
           (HasWaveform() ? "降级1 WaveForm"
            : second      ? "降级2 Pattern"
                          : "无") +
           "]";
}

void VibrationFallbackUtil::OpenRemoteDebug(const std::string& pServerIp, int pServerPort, bool pAllowEditorClient) {
    Engine::Call(OpenFromGm, pServerIp, pServerPort, pAllowEditorClient);
}

void VibrationFallbackUtil::CloseRemoteDebug() {
    HapticController::SetRemoteDebugEnabled(false);
}

}  // namespace Tolvar
