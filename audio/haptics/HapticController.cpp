/*
 * Loads clips into the haptic device, plays them and reports when a play starts and ends. Loading
 * runs through LoadLocally and LoadBytes, which hand over the document and reset seek position and
 * length; PlayInternal then starts the device or a substitute preset. FinishAfter times the end
 * from the length, and HandleFinishedPlayback, which Stop runs as well, clears the shared state.
 * While a remote tool is connected, Load and Play use the clips it has cached instead of the
 * caller's. A clip has to be loaded before the Play that takes none.
 */
#include "audio/haptics/HapticController.h"

#include "audio/haptics/ViewHaptics.h"
#include "engine/core/Application.h"
#include "engine/core/Clock.h"
#include "engine/core/Settings.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

using Engine::Clock;
using ZelFramework::HLog;

namespace Haptics {
namespace {

constexpr double maxInterval = 2147483000;  // milliseconds

HapticDevice& Device() {
    return HapticDevice::Get();
}

// pData must have a clip and a point in both envelopes, as DurationOf throws without them.
void LogData(const char* pTitle, const HapticClipData& pData) {
    const auto largest = [](const auto& pItems, auto pValue) {
        const auto item = std::ranges::max_element(pItems, {}, pValue);
        return item == pItems.end() ? 0.0f : std::invoke(pValue, *item);
    };
    HLog::Info("------------震动 功能测试 {0} Start------------", pTitle);
    char numbers[3][32];
    const float values[] = {DurationOf(pData.amplitude, pData.frequency),
                            largest(pData.amplitude, &amplitudeItem::amplitude),
                            largest(pData.frequency, &frequencyItem::frequency)};
    for (size_t i = 0; i < std::size(values); ++i) {
        std::snprintf(numbers[i], sizeof numbers[i], "%.4f", static_cast<double>(values[i]));
    }
    HLog::Info("震动 功能测试 名称:{0}\n震动 功能测试 时长:{1}\n震动 功能测试 最大强度:{2}\n震动 功能测试 最大频率:{3}",
               pData._clip->ClipName, numbers[0], numbers[1], numbers[2]);
    HLog::Info("------------震动 功能测试 {0} End------------", pTitle);
}

/// What an envelope is at a time, between its points.
template <class Item>
float Sample(const std::vector<Item>& pItems, float Item::*pValue, float pTime) {
    // Finds the first point not earlier than pTime, which needs points in ascending time. Before
    // the first point its value holds, after the last one that one's, and without points it is 0.
    // Between (0, 0.2) and (1, 0.6) the value at 0.5 is 0.4. The division is never by 0, as the
    // earlier point lies strictly before pTime.
    const auto next = std::ranges::lower_bound(pItems, pTime, {}, &Item::time);
    if (next == pItems.end()) {
        return pItems.empty() ? 0 : pItems.back().*pValue;
    }
    if (next == pItems.begin() || next->time == pTime) {
        return (*next).*pValue;
    }
    const Item& before = *std::prev(next);
    return std::lerp(before.*pValue, (*next).*pValue, (pTime - before.time) / (next->time - before.time));
}

template <class Item>
void Merge(std::vector<Item>& pBase, const std::vector<Item>& pOverlay, float Item::*pValue) {
    // The map sorts the points of both by time and keeps one for each time. A base of 0.4 at 0 and
    // 0.8 at 1 with an overlay of 0.3 at 0.5 gives 0.4, 0.9 and 0.8: the overlay adds to the base
    // only at its own points.
    std::map<float, float> values;
    for (const Item& item : pBase) {
        values[item.time] = item.*pValue;
    }
    for (const Item& item : pOverlay) {
        // Samples the untouched pBase, not the sums gathered so far, which is why pBase is emptied
        // only after this loop.
        values[item.time] = Sample(pBase, pValue, item.time) + item.*pValue;
    }
    pBase.clear();
    for (const auto& [time, value] : values) {
        // Sums are held within 0 and 1. Only time and value are carried over, so merged points
        // have no emphasis.
        pBase.push_back({time, std::clamp(value, 0.0f, 1.0f)});
    }
}

}  // namespace

void MergeEnvelopes(HapticClipData& pBase, const HapticClipData& pOverlay) {
    Merge(pBase.amplitude, pOverlay.amplitude, &amplitudeItem::amplitude);
    Merge(pBase.frequency, pOverlay.frequency, &frequencyItem::frequency);
}

bool HapticController::Init() {
    // Other methods call this before they use the device, so the focus listener must be added on
    // the first call only. An address configured earlier is kept over the one in the settings.
    if (!std::exchange(mInitialised, true)) {
        Engine::Application::Get().Focused.Add(&ProcessApplicationFocus);
        if (_remoteServerIp.empty()) {
            _remoteServerIp = Engine::Settings::Get().GetText("HapticServer");
        }
    }
    // True only if the device can play whole clips; otherwise callers turn to presets or simple
    // waveforms.
    return Device().IsPlatformSupported && Device().MeetsAdvancedRequirements;
}

// ---- Clips

void HapticController::AddHapticClipData(const std::shared_ptr<const HapticClip>& pClip) {
    if (pClip) {
        // Clips are known by name, and the first data stored under a name stays.
        HapticClipDatas.try_emplace(pClip->ClipName, GetHapticClipData(pClip));
    }
}

HapticClipData HapticController::GetHapticClipData(const std::shared_ptr<const HapticClip>& pClip) {
    if (!pClip) {
        return {};
    }
    if (const auto known = HapticClipDatas.find(pClip->ClipName); known != HapticClipDatas.end()) {
        return known->second;
    }
    // Reached when AddHapticClipData has stored nothing under this name. The result isn't stored
    // here, so the next call reads the document again.
    HapticConfig config = HapticConfig::Read(pClip->json);
    auto& envelopes = config.signals.continuous.envelopes;
    return {pClip, std::move(envelopes.amplitude), std::move(envelopes.frequency)};
}

void HapticController::Load(const std::shared_ptr<const HapticClip>& pClip) {
    IVibrationRemoteService* remote = pClip && !pClip->ClipName.empty() ? Remote() : nullptr;
    if (!remote) {
        return LoadLocally(pClip);
    }
    // With a tool connected, its cached version replaces the given clip. Without one, or while the
    // server pushes its own playback, nothing is loaded. The name is noted so that Play() finds
    // the same version again.
    const auto cached = remote->IsServerPushPlaybackActive() ? nullptr : remote->TryGetCachedClip(pClip->ClipName);
    if (cached) {
        remote->SetCurrentHijackClipName(pClip->ClipName);
        LoadLocally(cached);
    }
}

void HapticController::LoadLocally(const std::shared_ptr<const HapticClip>& pClip) {
    if (!pClip) {
        throw std::invalid_argument("there is no clip to load");
    }
    const HapticClipData data = GetHapticClipData(pClip);
    // The length is worked out before the device is touched: a clip with an empty envelope throws
    // here and leaves the loaded one in place. Overlay reads this entry later.
    if (!clipTimeDic.contains(pClip->ClipName)) {
        clipTimeDic[pClip->ClipName] = DurationOf(data.amplitude, data.frequency);
    }
    LoadBytes(pClip->json, &data);
    // Steps in when Overlay has set no length: segments of 300 ms in total give 0.3 seconds.
    if (clipLoadedDurationSecs == 0 && pClip->gamepadRumble.IsValid()) {
        clipLoadedDurationSecs = static_cast<float>(pClip->gamepadRumble.totalDurationMs) / 1000;
    }
}

void HapticController::LoadBytes(const std::string& pJson, const HapticClipData* pData) {
    lastSeekTime = 0;
    clipLoaded = true;
    // Has to be cleared before Overlay runs, since that sets the length itself.
    clipLoadedDurationSecs = 0;
    if (Init()) {
        if (showHapticLog && pData) {
            LogData("单个震动", *pData);
        }
        // Without pData the bytes have no clip behind them and are neither logged nor overlaid.
        Device().Load(isOverlayHapticClip && pData ? Overlay(pJson, *pData) : pJson);
    }
    clipLevel = 1;
    LoadedClipChanged();
}

std::string HapticController::Overlay(const std::string& pJson, const HapticClipData& pData) {
    if (!IsPlaying()) {
        clipList.clear();  // of a play that never began
    }
    clipList.push_back(pData);
    // The first clip goes to the device unchanged. It stays in the list as the base for clips
    // loaded while it plays.
    if (clipList.size() == 1) {
        clipLoadedDurationSecs = clipTimeDic[pData._clip->ClipName];
        return pJson;
    }
    if (showHapticLog) {
        LogData("叠加前", pData);
    }
    HapticClipData& merged = clipList.front();
    // The newcomer is merged into the front, and the list is cut back to that one. A third clip is
    // thus added to the sum of the first two. Both clips' times count from 0, not from how far the
    // running play has got.
    for (size_t i = 1; i < clipList.size(); ++i) {
        MergeEnvelopes(merged, clipList[i]);
    }
    clipList.resize(1);
    clipLoadedDurationSecs = std::max(merged.amplitude.back().time, merged.frequency.back().time);
    if (showHapticLog) {
        LogData("叠加后", merged);
    }
    return WriteClip(merged.amplitude, merged.frequency);
}

// ---- Playing

void HapticController::Play(const std::shared_ptr<const HapticClip>& pClip) {
    try {
        // With a tool connected, the latest version is requested from it and nothing is loaded
        // here. Errors, such as that for a null clip, end up in the log and don't reach the
        // caller.
        IVibrationRemoteService* remote = pClip && !pClip->ClipName.empty() ? Remote() : nullptr;
        if (!remote) {
            Load(pClip);
            Play();
        } else if (!remote->IsServerPushPlaybackActive()) {
            remote->RequestLatestAndPlay(pClip->ClipName);
        }
    } catch (const std::exception& error) {
        HLog::Error("震动异常报错堆栈:{0}", error.what());
    }
}

void HapticController::Play() {
    if (IVibrationRemoteService* remote = Remote()) {
        // The tool's current clip is loaded anew before each play, which also sets the seek
        // position back to 0. Without a cached version nothing plays.
        const auto cached =
            remote->IsServerPushPlaybackActive() ? nullptr : remote->TryGetCachedClip(remote->CurrentHijackClipName());
        if (!cached) {
            return;
        }
        LoadLocally(cached);
    }
    PlayInternal();
}

void HapticController::PlayInternal() {
    if (!_hapticsEnabled) {
        return;
    }
    LastPlaybackUsedFallback = false;
    LastFallbackPlaybackLabel.clear();
    isPlaybackLooping = false;
    // Taking the pending clip out makes it play once. It goes ahead of the loaded clip, whatever
    // the device can do.
    if (const auto fallback = std::exchange(_pendingRemoteFallbackClip, nullptr)) {
        const float seconds = PlayFallback(*fallback);
        PlaybackStarted();
        return FinishAfter(seconds, false);
    }
    float remaining = 0;
    if (Init()) {
        // After a seek to 0.2 in a clip of 0.5 seconds, 0.3 remain; a seek past the end leaves 0.
        remaining = std::max(clipLoadedDurationSecs - lastSeekTime, 0.0f);
        Device().Play();
        isPlaybackLooping = isLoopingEnabledByUser && Device().CanLoop();
    } else if (Device().IsPlatformSupported) {
        Device().PlayPreset(fallbackPreset);
        remaining = HapticDevice::DurationOf(fallbackPreset);
    }
    // Must come before FinishAfter, which reports the end at once when no time remains, as on a
    // platform without support.
    PlaybackStarted();
    FinishAfter(remaining, true);
}

float HapticController::PlayFallback(const HapticFallbackClip& pFallback) {
    LastPlaybackUsedFallback = true;
    LastFallbackPlaybackLabel = pFallback.ClipName.empty() ? "fallback" : pFallback.ClipName;
    // The player may be unset or return 0 for a clip it didn't play; then the preset stands in and
    // gives the length.
    const float seconds = RemoteFallbackPlayer ? RemoteFallbackPlayer(pFallback) : 0;
    if (seconds > 0) {
        return seconds;
    }
    Device().PlayPreset(fallbackPreset);
    return HapticDevice::DurationOf(fallbackPreset);
}

void HapticController::FinishAfter(double pSeconds, bool pWarn) {
    if (pSeconds <= 0) {
        return HandleFinishedPlayback();
    }
    // Longer plays are cut to 2147483 seconds.
    if (pSeconds * 1000 > maxInterval) {
        if (pWarn) {
            HLog::Warning("震动持续时间过长 ({0}秒)，已限制为最大值 ({1}秒)", pSeconds, maxInterval / 1000);
        }
        pSeconds = maxInterval / 1000;
    }
    // A looping play gets no timer and lasts until Stop or another end is called for. Otherwise
    // the new task takes the place of the previous play's.
    mFinishing = isPlaybackLooping ? Engine::Task<>() : Finish(Clock::RealTime() + pSeconds);
}

Engine::Task<> HapticController::Finish(double pTime) {
    // As a local of the coroutine, the condition lives on through the wait. It compares real time
    // with a fixed moment.
    const std::function<bool()> isOver = [pTime] { return Clock::RealTime() >= pTime; };
    co_await Engine::Until(isOver);
    HandleFinishedPlayback();
}

void HapticController::HandleFinishedPlayback() {
    clipList.clear();
    lastSeekTime = 0;
    isPlaybackLooping = false;
    mFinishing = {};
    clipLoadedDurationSecs = 0;
    // Comes last so that listeners find the state already cleared.
    PlaybackStopped();
}

void HapticController::Stop() {
    StopViewHapticPresetCombo();
    if (Init()) {
        Device().Stop();
    } else {
        Device().Cancel();
    }
    // Runs even if nothing was playing, so every Stop reports an end.
    HandleFinishedPlayback();
}

void HapticController::Seek(float pSeconds) {
    if (Init()) {
        // The device stays stopped after a seek. The next play starts from the new position, and
        // its remaining time is shortened accordingly.
        Device().Stop();
        Device().Seek(pSeconds);
    }
    lastSeekTime = pSeconds;
}

void HapticController::Loop(bool pEnabled) {
    if (Init()) {
        Device().Loop(pEnabled);
    }
    // The wish is kept even if the device can't loop; PlayInternal checks that at each play.
    isLoopingEnabledByUser = pEnabled;
}

void HapticController::Reset() {
    if (clipLoaded) {
        Seek(0);
        Stop();
        clipLevel = 1;
        clipFrequencyShift = 0;
        Loop(false);
    }
    fallbackPreset = PresetType::None;
}

void HapticController::ProcessApplicationFocus(bool pHasFocus) {
    // Playback isn't resumed when the focus returns.
    if (!pHasFocus) {
        Stop();
    }
}

void HapticController::SetHapticsEnabled(bool pEnabled) {
    // Setting true again while enabled also stops what is playing.
    if (_hapticsEnabled) {
        Stop();
    }
    _hapticsEnabled = pEnabled;
}

void HapticController::PlayEmphasis(float pAmplitude, float pFrequency) {
    if (!_hapticsEnabled) {
        return;
    }
    if (Init()) {
        constexpr float Seconds = 0.1f;
        const float amplitude = std::clamp(pAmplitude, 0.0f, 1.0f), frequency = std::clamp(pFrequency, 0.0f, 1.0f);
        // Builds a clip of 0.1 seconds with constant strength and frequency and the emphasis at
        // its start.
        const std::vector<amplitudeItem> strengths = {{0, amplitude, emphasis{amplitude, frequency}},
                                                      {Seconds, amplitude}};
        LoadBytes(WriteClip(strengths, {{0, frequency}, {Seconds, frequency}}), nullptr);
        // Set after LoadBytes, which resets the length to 0. The loop is switched off so that the
        // pulse ends by itself.
        clipLoadedDurationSecs = Seconds;
        Loop(false);
        PlayInternal();
    } else if (Device().IsPlatformSupported) {
        // No wait, then 50 ms at full strength; the given amplitude and frequency have no
        // influence here.
        const int64_t times[] = {0, 50};
        const int strengths[] = {0, 255};
        Device().Waveform(times, strengths);
    }
}

// ---- Feedback of Android's views

bool HapticController::TryPerformAndroidViewHapticByName(std::string_view pTypeName) {
    const auto type = AndroidViewHapticTypeUtil::TryParse(pTypeName);
    return type && VUdarAndroidViewHaptic::TryPerform(*type);
}
bool HapticController::PlayViewHapticPresetCombo(const ViewHapticPresetCombo& pCombo) {
    return ViewHapticPresetPlayer::Play(&pCombo);
}
void HapticController::StopViewHapticPresetCombo() {
    ViewHapticPresetPlayer::Stop();
}

// ---- The remote tool

IVibrationRemoteService* HapticController::Remote() {
    IVibrationRemoteService* remote = _remoteDebugEnabled ? VibrationRemoteBridge::Instance : nullptr;
    // Asked anew on each call, so a lost connection leads back to the local path with the next
    // one.
    return remote && remote->IsConnected() ? remote : nullptr;
}

void HapticController::SetRemoteDebugEnabled(bool pEnabled) {
    // The setting is stored even without a bridge. The address has to be passed before the bridge
    // is enabled.
    if (std::exchange(_remoteDebugEnabled, pEnabled) == pEnabled || !VibrationRemoteBridge::Instance) {
        return;
    }
    if (pEnabled) {
        VibrationRemoteBridge::Instance->Initialize(_remoteServerIp, _remoteServerPort, _remoteAllowEditorClient);
    }
    VibrationRemoteBridge::Instance->SetEnabled(pEnabled);
}

void HapticController::ConfigureRemoteDebug(std::string pServerIp, int pServerPort, bool pAllowEditorClient) {
    _remoteServerIp = std::move(pServerIp);
    _remoteServerPort = pServerPort;
    _remoteAllowEditorClient = pAllowEditorClient;
    // A bridge in use takes the new values at once; otherwise they wait for SetRemoteDebugEnabled.
    if (_remoteDebugEnabled && VibrationRemoteBridge::Instance) {
        VibrationRemoteBridge::Instance->Initialize(_remoteServerIp, _remoteServerPort, _remoteAllowEditorClient);
    }
}

void HapticController::LoadRemoteRuntimeClip(const std::shared_ptr<const HapticClip>& pClip) {
    if (pClip) {
        // Goes past Load, which would look in the tool's cache and load nothing during a server
        // push.
        LoadLocally(pClip);
    }
}

void HapticController::PlayRemoteFallbackByName(const std::string& pClipName) {
    IVibrationRemoteService* remote = pClipName.empty() ? nullptr : VibrationRemoteBridge::Instance;
    const auto fallback = remote ? remote->TryGetCachedFallback(pClipName) : nullptr;
    if (fallback && fallback->IsValid()) {
        _pendingRemoteFallbackClip = fallback;
        // Calls PlayInternal directly, because Play() would first look for a cached clip and might
        // return without playing.
        PlayInternal();
    }
}

}  // namespace Haptics
