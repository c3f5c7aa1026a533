#include "audio/AudioController.h"

#include "engine/audio/Mixer.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "framework/logging/HLog.h"
#include "resources/AssetNames.h"

#include <cmath>

using Engine::Mixer;
using Engine::Sound;
using ZelFramework::HLog;

namespace Tolvar {

void BgmConfig::Describe(Engine::Fields& pFields) {
    pFields("Bgms", Bgms);
    pFields("ClipName", ClipName);
    pFields("Volume", Volume);
}

void SoundConfig::Describe(Engine::Fields& pFields) {
    pFields("Sounds", Sounds);
    pFields("ClipNames", ClipNames);
    pFields("Volume", Volume);
    pFields("Loop", Loop);
    pFields("Delay", Delay);
    pFields("FrameMaxCount", FrameMaxCount);
    pFields("VolumeDecreaseRatio", VolumeDecreaseRatio);
    pFields.Check(!ClipNames.empty(), "has no clip");
}

void AudioConfig::Describe(Engine::Fields& pFields) {
    pFields("CheckFrameCount", CheckFrameCount);
    pFields("BgmConfigs", BgmConfigs);
    pFields("SoundConfigs", SoundConfigs);
}

namespace {

std::shared_ptr<Sound> Load(const std::string& pClipName) {
    return Engine::Assets::Load<Sound>(assetpack::GetAssetPathByName(pClipName));
}

}  // namespace

AudioController& AudioController::Instance() {
    static AudioController sInstance;
    return sInstance;
}

void AudioController::Init(AudioConfig pConfig) {
    mCheckFrameCount = pConfig.CheckFrameCount;
    mSounds.clear();
    for (const BgmConfig& config : pConfig.BgmConfigs) {
        for (const int bgm : config.Bgms) {
            mBgmConfigs[bgm] = config;
        }
    }
    for (const SoundConfig& config : pConfig.SoundConfigs) {
        std::vector<std::shared_ptr<Sound>> clips;
        for (const std::string& name : config.ClipNames) {
            if (auto clip = Load(name)) {
                clips.push_back(std::move(clip));
            }
        }
        for (const int sound : config.Sounds) {
            if (!mSounds.emplace(sound, SoundState{config, clips, {}}).second) {
                HLog::Error("存在重复的音效！SoundId：{0}", sound);
            }
        }
    }
}

// ---- Sounds

int AudioController::PlaySound(int pSound) {
    const auto at = mSounds.find(pSound);
    if (at == mSounds.end()) {
        HLog::Warning("Sound {0} is not exist", pSound);
        return -1;
    }
    auto& [config, clips, frames] = at->second;
    const int64_t now = Engine::Clock::Frame();
    while (!frames.empty() && frames.front() + mCheckFrameCount < now) {
        frames.pop_front();
    }
    if (clips.empty() || frames.size() >= static_cast<size_t>(std::max(config.FrameMaxCount, 0))) {
        return -1;
    }
    const auto before = std::ranges::count(frames, now);
    frames.push_back(now);

    const float volume = config.Volume * std::pow(config.VolumeDecreaseRatio, static_cast<float>(before));
    const size_t which =
        clips.size() == 1 ? 0 : static_cast<size_t>(Engine::Random::Range(0, static_cast<int>(clips.size())));
    if (mIsMuteSound && !config.Loop) {
        return -1;
    }
    const int id = Mixer::Play(clips[which], {mIsMuteSound ? 0 : volume, config.Loop, config.Delay});
    if (config.Loop) {
        mLoops.push_back({id, volume});
    }
    return id;
}

void AudioController::StopSound(int pPlayId) {
    Mixer::Stop(pPlayId);
    std::erase_if(mLoops, [=](const Playing& pLoop) { return pLoop.PlayId == pPlayId; });
}

void AudioController::MuteSound(bool pMute) {
    mIsMuteSound = pMute;
    for (const Playing& loop : mLoops) {
        Mixer::SetVolume(loop.PlayId, pMute ? 0 : loop.Volume);
    }
}

// ---- Music

std::shared_ptr<Sound> AudioController::GetBgmClip(int pBgm) {
    const auto config = mBgmConfigs.find(pBgm);
    if (config == mBgmConfigs.end()) {
        HLog::Warning("Bgm {0} is not exist", pBgm);
        return nullptr;
    }
    std::shared_ptr<Sound>& clip = mBgmClips[config->second.ClipName];
    if (!clip) {
        clip = Load(config->second.ClipName);
    }
    return clip;
}

int AudioController::PlayBgm(int pBgm) {
    StopBgm(pBgm);
    const std::shared_ptr<Sound> clip = GetBgmClip(pBgm);
    if (!clip) {
        return -1;
    }
    const float volume = mBgmConfigs[pBgm].Volume;
    const int id = Mixer::Play(clip, {BgmVolume(volume), true, 0});
    mBgm[pBgm] = {id, volume};
    return id;
}

void AudioController::StopBgm(int pBgm) {
    if (const auto playing = mBgm.find(pBgm); playing != mBgm.end()) {
        Mixer::Stop(playing->second.PlayId);
        mBgm.erase(playing);
    }
}

void AudioController::StopAllBgm() {
    while (!mBgm.empty()) {
        StopBgm(mBgm.begin()->first);
    }
}

void AudioController::UpdateBgmVolumes(float pSeconds) {
    for (const auto& [bgm, playing] : mBgm) {
        Mixer::SetVolume(playing.PlayId, BgmVolume(playing.Volume), pSeconds);
    }
}

void AudioController::SetAllBgm(float pVolume) {
    mAllBgm = pVolume;
    UpdateBgmVolumes(0);
}

void AudioController::MuteBgm(bool pMute) {
    if (mIsMuteBgm != pMute) {
        mIsMuteBgm = pMute;
        UpdateBgmVolumes(pMute ? 0.1f : 1.5f);
    }
}

float AudioController::GetAudioLength(int pAudio, bool pIsBgm) {
    if (pIsBgm) {
        const auto clip = GetBgmClip(pAudio);
        return clip ? clip->Length() : 0;
    }
    const auto sound = mSounds.find(pAudio);
    return sound == mSounds.end() || sound->second.Clips.empty() ? 0 : sound->second.Clips.front()->Length();
}

}  // namespace Tolvar
