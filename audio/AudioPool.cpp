/*
 * Plays single clips in the mixer and manages the items that do so. The AudioController takes an
 * item with Spawn(), gives it configuration, clip and number with OnSpawn(), and then calls
 * Play(). Each frame the pool lets its items count their time; one that is over asks the
 * controller to stop it, which leads back to DespawnAudioItem().
 */
#include "audio/AudioPool.h"

#include "audio/AudioController.h"
#include "engine/audio/Mixer.h"
#include "engine/core/Clock.h"

#include <algorithm>

using Engine::Mixer;

namespace Tolvar {

void AudioItem::OnSpawn(const BgmConfig& pConfig, AudioClipCache::Lease pClip, int pId) {
    OnSpawn(pConfig.Bgm, pConfig, std::move(pClip), pId);
    // A reused item may still hold the configuration of an earlier sound; null is what marks it as
    // music.
    mSoundConfig = nullptr;
}

void AudioItem::OnSpawn(int pSound, const SoundConfig& pConfig, AudioClipCache::Lease pClip, int pId) {
    OnSpawn(pSound, static_cast<const AudioItemConfig&>(pConfig), std::move(pClip), pId);
    mSoundConfig = &pConfig;
}

void AudioItem::OnSpawn(int pAudioId, const AudioItemConfig& pConfig, AudioClipCache::Lease pClip, int pId) {
    Id = pId;
    mAudioId = pAudioId;
    mConfig = &pConfig;
    mClip = std::move(pClip);
    mIsAutoDestroy = false;
}

void AudioItem::OnDespawn() {
    Mixer::Stop(std::exchange(mPlaying, -1));
    mClip.Dispose();
    Id = -1;
    mIsAutoDestroy = false;
}

void AudioItem::Play(int pPlayingIndex) {
    Mixer::Stop(std::exchange(mPlaying, -1));
    const auto clip = mClip.GetClip();
    mCurDestroyTime = 0;
    // Without a clip even a looping item ends, at the first update, as its total is 0. Otherwise a
    // Delay of 0.5 and a Length of 2 give 2.6 seconds.
    mIsAutoDestroy = !clip || !mConfig->Loop;
    mTotalDestroyTime = clip ? std::max(mConfig->Delay, 0.0f) + mConfig->Length + COMMON_DELAY_DESTROY_TIME : 0;
    if (!clip) {
        return;
    }
    const AudioController& audio = AudioController::Instance();
    mIsMute = mSoundConfig ? audio.IsMuteSound : audio.IsMuteBgm;
    mPlaying = Mixer::Play(
        clip, {.Volume = mSoundConfig ? SoundConfig::CalculateVolume(pPlayingIndex, *mSoundConfig) : mConfig->Volume,
               .Loop = mConfig->Loop,
               .Delay = mConfig->Delay > 0.05f ? mConfig->Delay : 0,
               .Mute = mIsMute});
}

void AudioItem::IsMute(bool pIsMute) {
    // An unchanged state ends here, so music that is already heard does not fade in again.
    if (std::exchange(mIsMute, pIsMute) == pIsMute) {
        return;
    }
    Mixer::SetMute(mPlaying, pIsMute);
    if (!mSoundConfig && !pIsMute) {
        Mixer::FadeIn(mPlaying, 1, 1.5f);
    }
}

void AudioItem::OnEngineUpdate() {
    if (!mIsAutoDestroy) {
        return;
    }
    mCurDestroyTime += Engine::Clock::DeltaTime();
    if (mCurDestroyTime >= mTotalDestroyTime) {
        // Stopping returns this item to the pool, so nothing may use its state afterwards.
        mIsAutoDestroy = false;
        if (mSoundConfig) {
            AudioController::Instance().StopSound(mAudioId, Id);
        } else {
            AudioController::Instance().StopBgm(mAudioId);
        }
    }
}

std::string AudioItem::ToString() const {
    return " " + (mConfig ? mConfig->ClipName : "") + (mSoundConfig ? "  Mute: " : " Mute: ") +
           (mIsMute ? "True" : "False");
}

AudioItem& AudioPool::Spawn() {
    AudioItem* item = mAudioItemPool.Spawn();
    mAudioItemLst.push_back(item);
    return *item;
}

// The slot is set to null, not erased, because this can run inside the loop of OnEngineUpdate().
void AudioPool::DespawnAudioItem(AudioItem& pItem) {
    pItem.OnDespawn();
    mAudioItemPool.Despawn(&pItem);
    *std::ranges::find(mAudioItemLst, &pItem) = nullptr;
}

void AudioPool::OnEngineUpdate() {
    std::erase(mAudioItemLst, nullptr);
    // Goes by index up to the old size: items spawned meanwhile may move the list, and they start
    // counting in the next frame.
    for (size_t i = 0, count = mAudioItemLst.size(); i < count; ++i) {
        if (mAudioItemLst[i]) {
            mAudioItemLst[i]->OnEngineUpdate();
        }
    }
}

}  // namespace Tolvar
