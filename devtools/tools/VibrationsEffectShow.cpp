/*
 * Plays a haptic clip together with a looping sound, an animation, shaking objects and a live
 * curve, so that its feel can be judged. A press of the button starts StartPreview, which may
 * first fetch assets, then loads the clip and the animation. Loading the clip fills two lists of
 * points, and OnUpdate follows them frame by frame, passing strength and frequency to the
 * controller, the mixer, the labels and the shakers. When the controller reports that playback
 * stopped, ResetPlayState empties the lists and puts everything back. The emphasis part is
 * separate: sliders set two values, and a button plays them once.
 */
#include "devtools/tools/VibrationsEffectShow.h"

#include "audio/haptics/HapticController.h"
#include "engine/assets/Packages.h"
#include "engine/audio/Mixer.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Random.h"
#include "engine/render/DrawList.h"
#include "engine/scene/Templates.h"
#include "framework/core/ZelDriver.h"
#include "framework/util/QsRSASignatureUtil.h"
#include "resources/AssetNames.h"
#include "resources/IResService.h"
#include "resources/hotupdate/ReGengXinSystem.h"

#include <algorithm>
#include <cmath>

using Engine::Clock;
using Engine::Log;
using Engine::Mixer;
using Engine::Packages;
using Haptics::HapticController;
using ZelFramework::Core::ZelDriver;

namespace VeyraVibrations {
namespace {

void Show(const Engine::Handle<Engine::Label>& pLabel, const std::string& pText) {
    if (pLabel) {
        pLabel->SetText(pText);
    }
}
void Show(const Engine::Handle<Engine::Label>& pLabel, float pValue) {
    char text[16];
    std::snprintf(text, sizeof text, "%.2f", static_cast<double>(pValue));
    Show(pLabel, std::string(text));
}

/// The point that counts now; the next one once the time has passed it.
template <class Item>
const Item& PointAt(const std::vector<Item>& pItems, size_t& pIndex, float pTime) {
    // Moves on by one point a call at most, so after a long frame it catches up over the next
    // ones. With points at 0, 0.5 and 1 and the time at 0.6, the first call gives the point at
    // 0.5, the second the one at 1, where it stays. The last point is held. The list must not be
    // empty, which OnUpdate checks beforehand.
    if (pItems[pIndex].time < pTime && pIndex + 1 < pItems.size()) {
        ++pIndex;
    }
    return pItems[pIndex];
}

}  // namespace

// ---- What moves with it

void Shaker::Shake(float pSeconds) {
    // Replaces the time left instead of adding to it, so a caller can renew a short shake every
    // frame without piling it up.
    mRest = pSeconds;
}

void Shaker::OnUpdate() {
    // At rest the place noted in OnWake is written every frame. Whatever else moves the object's
    // local position is therefore undone here.
    if (mRest <= 0) {
        return Owner().SetLocalPosition(mPlace);
    }
    mRest -= Clock::DeltaTime();
    mNext -= Clock::DeltaTime();
    // Jumps come at the pace of Rate, not of the frames: a Rate of 10 gives one every 0.1 seconds,
    // and between them the object stands still. Each offset starts from mPlace, so the jumps do
    // not add up to a drift. Rate must not be zero.
    if (mNext <= 0) {
        mNext = 1 / Rate;
        const Engine::Random::Point point = Engine::Random::InsideUnitCircle();
        Owner().SetLocalPosition(mPlace + Strength * glm::vec3(point.x, point.y, 0));
    }
}

void CurveDisplay::Add(float pAmplitude, float pFrequency) {
    mValues.push_back({pAmplitude, pFrequency});
    // Once there are more than 60 values the oldest goes, which makes the bars wander to the left.
    if (mValues.size() > Most) {
        mValues.erase(mValues.begin());
    }
}

void CurveDisplay::Draw(Engine::DrawList& pList, const Engine::UiState& pState) {
    const Engine::Rectangle place = Rect();
    const std::span<Engine::Vertex> vertices = pList.AddQuads(LookOf(nullptr, pState), mValues.size());
    // The width is shared out for a full list, so bars keep their size while it fills up. A place
    // 300 wide gives each value 5, of which the bar takes 4 and the gap 1.
    const float width = place.Size.x / Most;
    for (size_t i = 0; i < mValues.size(); ++i) {
        const glm::vec2 low = place.Min + glm::vec2(width * static_cast<float>(i), 0);
        // At least a hundredth of the height is drawn, so that a value of 0 still leaves a visible
        // bar.
        const glm::vec2 high = low + glm::vec2(0.8f * width, place.Size.y * std::max(mValues[i].x, 0.01f));
        const glm::vec4 color =
            Seen(pState) * glm::mix(glm::vec4(1, 0.5f, 0.2f, 1), glm::vec4(0.3f, 0.6f, 1, 1), mValues[i].y);
        const glm::vec2 corners[] = {low, {low.x, high.y}, high, {high.x, low.y}};
        for (size_t corner = 0; corner < 4; ++corner) {
            // Each value owns four vertices in a row, the third value for example 8 to 11. The
            // corners go round the bar from the lower left, and the matrix takes them from the
            // object's own space to the world.
            vertices[4 * i + corner] = {glm::vec3(Owner().WorldMatrix() * glm::vec4(corners[corner], 0, 1)), {}, color};
        }
    }
}

// ---- The tool

void VibrationsEffectShow::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(DownloadUrl, ClipFolder, MediaFolder, IsSimulation, hapticClipName, mediaName, mediaClipName,
                hapticNameInput, mediaNameInput, mediaClipNameInput, MediaRoot, Logo, MediaRootShaker, ContinuousButton,
                EmphasisButton, EmphasisAmplitudeSlider, EmphasisFrequencySlider, ContinuousAmplitudeText,
                ContinuousFrequencyText, ContinuousDurationText, ContinuousButtonText, EmphasisAmplitudeText,
                EmphasisFrequencyText, TargetCurve, EmphasisTargetCurve, DebugAudioEmphasis, DebugAudioContinuous);
    pFields.MayBeEmpty(mediaNameInput, mediaClipNameInput, MediaRootShaker);
}

void VibrationsEffectShow::OnEnable() {
    // The handler holds this component by its bare address, so OnDisable has to remove it with the
    // number kept in mStopped.
    mStopped = HapticController::PlaybackStopped.Add([this] { ResetPlayState(); });
}
void VibrationsEffectShow::OnDisable() {
    HapticController::PlaybackStopped.Remove(mStopped);
}

void VibrationsEffectShow::OnStart() {
    if (ContinuousButton) {
        ContinuousButton->Clicked.Add([this] { ContinuousHapticsButton(); });
    }
    if (EmphasisButton) {
        EmphasisButton->Clicked.Add([this] { UpdateEmphasisHaptics(); });
    }
    // pValue refers to a member, not to a copy, so the handler can still write to it after OnStart
    // has returned. The slider's movement just stores and shows the value; playing it is left to
    // the emphasis button.
    const auto follow = [this](const Engine::Handle<Engine::Slider>& pSlider, float& pValue) {
        if (pSlider) {
            pSlider->Changed.Add([this, &pValue](float pNew) {
                pValue = pNew;
                UpdateEmphasis();
            });
        }
    };
    follow(EmphasisAmplitudeSlider, EmphasisAmplitude);
    follow(EmphasisFrequencySlider, EmphasisFrequency);
    Packages::Start();
    Log::Info("assetpack初始化成功！");
}

void VibrationsEffectShow::UpdateEmphasis() {
    Show(EmphasisAmplitudeText, EmphasisAmplitude);
    Show(EmphasisFrequencyText, EmphasisFrequency);
    if (EmphasisTargetCurve) {
        EmphasisTargetCurve->Add(EmphasisAmplitude, EmphasisFrequency);
    }
}

void VibrationsEffectShow::UpdateEmphasisHaptics() {
    HapticController::PlayEmphasis(EmphasisAmplitude, EmphasisFrequency);
    for (const Engine::Handle<Shaker>& shaker : {Logo, MediaRootShaker}) {
        if (shaker) {
            shaker->Shake(0.2f);
        }
    }
    if (DebugAudioEmphasis) {
        // The sound stands in for the two values: strength sets the volume, and a frequency from 0
        // to 1 gives a pitch from 0.5 to 1, so 0.4 becomes 0.7.
        Mixer::Play(DebugAudioEmphasis, {.Volume = EmphasisAmplitude, .Pitch = 0.5f + 0.5f * EmphasisFrequency});
    }
}

void VibrationsEffectShow::ContinuousHapticsButton() {
    // Nothing is reset here. The button's text and the flag change back in ResetPlayState, when
    // PlaybackStopped is raised.
    if (_continuousActive) {
        return HapticController::Stop();
    }
    Show(ContinuousButtonText, std::string("Stop haptic pattern"));
    // Set before the routine starts, not when the clip does, so a second press during a download
    // goes to the branch above instead of starting another preview.
    _continuousActive = true;
    // An empty input, or none in the scene, leaves the name as it was: the one set in the scene or
    // typed before.
    const auto take = [](const Engine::Handle<Engine::InputField>& pInput, std::string& pName) {
        if (pInput && !pInput->Value().empty()) {
            pName = pInput->Value();
        }
    };
    take(hapticNameInput, hapticClipName);
    take(mediaNameInput, mediaName);
    take(mediaClipNameInput, mediaClipName);
    StartRoutine(StartPreview());
}

Engine::Task<> VibrationsEffectShow::StartPreview() {
    if (!IsSimulation) {
        // A failed update logs its error and returns normally, so the preview goes on with the
        // assets at hand.
        co_await UpdateAssets();
    }
    if (hapticClipName.empty()) {
        Log::Warning("Hpatic文件名为空!");
    } else {
        PlayHapticClip(hapticClipName);
    }
    if (mediaName.empty()) {
        Log::Warning("动画Template文件名为空!");
    } else {
        PlayMedia(mediaName, mediaClipName);
    }
}

Engine::Task<> VibrationsEffectShow::UpdateAssets() {
    const std::function<bool()> isFree = [this] { return !isChecking; };
    // One update at a time: a second routine waits here until the first has cleared the flag.
    co_await Engine::Until(isFree);
    isChecking = true;
    // A shared pointer calls its deleter even when it holds null. This clears the flag at every
    // co_return below; without it a failed update would leave the next one waiting forever.
    const std::shared_ptr<void> end(nullptr, [this](void*) { isChecking = false; });
    Packages::DownloadUrl = DownloadUrl;
    Log::Info("下载路径： " + DownloadUrl + "  DataPath： " + Packages::Folder().string());
    const auto info = co_await Packages::FetchUpdateInfo(3);
    const std::string key = ZelFW::HotUpdateSettings::Load().PublicKey;
    // The manifest is fetched from this info, so the info is judged first. Where the settings hold
    // a key, the Signature must fit the Hash. A missing answer and a failed check end in the same
    // message.
    if (!info.Value ||
        (!key.empty() && !Utils::QsRSASignatureUtil::Verify(info.Value->Hash, info.Value->Signature, key))) {
        Log::Error("Failed to update version information, please check the network status and try again.");
        co_return;
    }
    auto manifest = co_await Packages::FetchManifest(*info.Value, 3);
    if (!manifest.Value) {
        Log::Error("获取版本号失败");
        co_return;
    }
    std::vector<std::string> all;
    for (const Engine::Manifest::Entry& bundle : manifest.Value->Bundles) {
        all.insert(all.end(), bundle.Assets.begin(), bundle.Assets.end());
    }
    const Engine::DownloadPlan plan = Packages::PlanAssets(*manifest.Value, all);
    // With nothing to download the current manifest stays as it is.
    if (plan.Bytes > 0) {
        const auto download = Packages::Begin(plan, 10);
        const std::function<bool()> isDone = [download] { return download->Done(); };
        co_await Engine::Until(isDone);
        if (!download->Succeeded()) {
            Log::Error(download->Error());
            co_return;
        }
        // Comes after the download has succeeded, so a broken one leaves the former manifest in
        // force. The move empties the local manifest, which is why nothing below reads it and the
        // size comes from the plan.
        Packages::SetCurrent(std::move(*manifest.Value));
        assetpack::RefreshAssetNames();
        Log::Info("Update package size: " + std::to_string(plan.Bytes) + " update finished！");
    }
}

void VibrationsEffectShow::PlayHapticClip(const std::string& pName) {
    const Haptics::HapticDevice& device = Haptics::HapticDevice::Get();
    Log::Info(std::string("基础触觉功能") + (device.IsPlatformSupported ? "True" : "False"));
    Log::Info(std::string("高级触觉功能") + (device.MeetsAdvancedRequirements ? "True" : "False"));
    const std::string path = ClipFolder + pName + ".haptic";
    hapticAsset = ZelDriver::GlobalResSvc->LoadAsset<Haptics::HapticClip>(path);
    if (!hapticAsset) {
        return Log::Error("hapticAsset " + path + " not found!");
    }
    const Haptics::HapticClipData data = HapticController::GetHapticClipData(hapticAsset);
    // Both indices and the time go back to the start along with the new lists; an index left from
    // a longer clip could point past the end of a shorter one.
    _amplitudeIndex = _frequencyIndex = 0;
    _playTime = 0;
    amplitudeList = data.amplitude;
    frequencyList = data.frequency;
    _playDuration = Haptics::DurationOf(amplitudeList, frequencyList);
    HapticController::fallbackPreset = Haptics::PresetType::LightImpact;
    HapticController::Play(hapticAsset);
    if (DebugAudioContinuous) {
        mContinuousSound = Mixer::Play(DebugAudioContinuous, {.Loop = true});
    }
}

void VibrationsEffectShow::OnUpdate() {
    // Filled lists are the sign that a clip is playing. PlayHapticClip fills them and
    // ResetPlayState clears them.
    if (amplitudeList.empty() || frequencyList.empty()) {
        return;
    }
    const float amplitude = ContinuousAmplitude, frequency = ContinuousFrequency;  // of the last frame
    const Haptics::amplitudeItem& strength = PointAt(amplitudeList, _amplitudeIndex, _playTime);
    const Haptics::frequencyItem& height = PointAt(frequencyList, _frequencyIndex, _playTime);
    ContinuousAmplitude = strength.amplitude;
    // A point with an Emphasis leaves the frequency of the frame before in place.
    if (!strength.Emphasis) {
        ContinuousFrequency = height.frequency;
    }
    Show(ContinuousAmplitudeText, ContinuousAmplitude);
    Show(ContinuousFrequencyText, ContinuousFrequency);
    Show(ContinuousDurationText, _playTime);
    HapticController::clipLevel = ContinuousAmplitude;
    HapticController::clipFrequencyShift = ContinuousFrequency;
    Mixer::SetVolume(mContinuousSound, ContinuousAmplitude);
    Mixer::SetPitch(mContinuousSound, 0.5f + 0.5f * ContinuousFrequency);
    // At the end of the clip the time stands still and the shakers are no longer renewed, so they
    // come to rest about 0.1 seconds later. The values above are still passed on until the lists
    // are cleared.
    if (_playTime < _playDuration) {
        _playTime += Clock::DeltaTime();
        for (const Engine::Handle<Shaker>& shaker : {Logo, MediaRootShaker}) {
            if (shaker) {
                // Strength runs from 1 to 8 and Rate from 10 to 25: an amplitude of 0.5 gives 4.5,
                // a frequency of 0.4 gives 16 jumps a second.
                shaker->Strength = std::lerp(1.0f, 8.0f, ContinuousAmplitude);
                shaker->Rate = std::lerp(10.0f, 25.0f, ContinuousFrequency);
                shaker->Shake(0.1f);
            }
        }
    }
    // A value is added when it differs from the last frame's, so the curve shows changes, and a
    // steady stretch adds no bars.
    if (TargetCurve && (amplitude != ContinuousAmplitude || frequency != ContinuousFrequency)) {
        TargetCurve->Add(ContinuousAmplitude, ContinuousFrequency);
    }
}

// ---- The animation beside it

std::string VibrationsEffectShow::FindTemplate(const std::string& pName) const {
    namespace fs = std::filesystem;
    const fs::path& data = Engine::Folders::Get().Data;
    const auto folder = Engine::JoinInside(data, assetpack::GetAssetPathByName(MediaFolder));
    if (!folder || !fs::is_directory(*folder)) {
        Log::Error("The specified directory does not exist.");
        return "";
    }
    std::vector<std::string> found;
    for (const auto& file : fs::recursive_directory_iterator(*folder)) {
        if (file.path().stem() == pName && file.path().extension() == ".json") {
            // The path is kept relative to the data folder and with forward slashes, which is the
            // form PlayMedia hands to the resource service.
            found.push_back(file.path().lexically_relative(data).generic_string());
        }
    }
    if (found.size() > 1) {
        Log::Error("Multiple files found with the same name:");
        std::ranges::for_each(found, [](const std::string& pPath) { Log::Error(pPath); });
    }
    // Two files of one name count as none, since nothing tells which is meant. Their paths are
    // logged above, and PlayMedia then reports that nothing was found.
    return found.size() == 1 ? found.front() : "";
}

void VibrationsEffectShow::PlayMedia(const std::string& pName, const std::string& pState) {
    const std::string path = FindTemplate(pName);
    if (path.empty()) {
        return Log::Error("动画路径: " + MediaFolder + " 未找到Template: " + pName + "!");
    }
    if (MediaRoot) {
        MediaRoot->SetActive(true);
    }
    Log::Info("Start Play media: " + path);
    mediaSceneObject = ZelDriver::GlobalResSvc->Instantiate(path, {MediaRoot});
    if (!mediaSceneObject) {
        return Log::Error("mediaAsset " + path + " not found!");
    }
    mediaSceneObject->SetLocalPosition({0, 0, 0});
    // An Animator can play a state by name. Without one, an Animated is just switched on and
    // pState has no effect.
    if (auto* animator = mediaSceneObject->Get<Engine::Animator>()) {
        animator->SetEnabled(true);
        animator->Play(pState);
    } else if (auto* animation = mediaSceneObject->Get<Engine::Animated>()) {
        animation->SetEnabled(true);
    }
}

void VibrationsEffectShow::ResetPlayState() {
    // Runs as the handler of PlaybackStopped. Clearing the lists makes OnUpdate return early, so
    // nothing more reaches the controller, the mixer or the shakers.
    _amplitudeIndex = _frequencyIndex = 0;
    _playTime = 0;
    amplitudeList.clear();
    frequencyList.clear();
    for (const Engine::Handle<Shaker>& shaker : {Logo, MediaRootShaker}) {
        if (shaker) {
            shaker->Stop();
        }
    }
    if (TargetCurve) {
        TargetCurve->Clear();
    }
    Show(ContinuousButtonText, std::string("Play haptic pattern"));
    _continuousActive = false;
    // Leaves -1, the value for no sound, behind, so that a later reset does not stop the same
    // number again.
    Mixer::Stop(std::exchange(mContinuousSound, -1));
    hapticAsset = nullptr;
    if (mediaSceneObject) {
        ZelDriver::GlobalResSvc->ReleaseInstance(mediaSceneObject);
    }
    if (MediaRoot) {
        MediaRoot->SetActive(false);
    }
}

}  // namespace VeyraVibrations
