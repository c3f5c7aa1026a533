#pragma once

#include "audio/AudioClipCache.h"
#include "audio/AudioConfig.h"
#include "framework/pools/ObjectPool.h"

namespace Tolvar {

/// One clip being played, for music or a sound. Lent by the AudioPool; when a clip that does not loop is over, the
/// item stops itself through the AudioController.
class AudioItem : public ZelFramework::IPoolable {
public:
    static constexpr float COMMON_DELAY_DESTROY_TIME = 0.1f;  ///< seconds beyond a clip's length

    int Id = -1;  ///< of this play; -1 in the pool

    // A missing clip is silent, and over with the next frame.
    void OnSpawn(const BgmConfig& pConfig, AudioClipCache::Lease pClip, int pId);
    void OnSpawn(int pSound, const SoundConfig& pConfig, AudioClipCache::Lease pClip, int pId);
    void OnDespawn();

    /// Plays from the beginning. Sounds count how many times they have been played in this frame.
    void Play(int pPlayingIndex);
    /// Music comes back slowly.
    void IsMute(bool pIsMute);
    /// Counts the time until it stops itself.
    void OnEngineUpdate();

    std::string ToString() const;

private:
    void OnSpawn(int pAudioId, const AudioItemConfig& pConfig, AudioClipCache::Lease pClip, int pId);

    int mAudioId = 0;  ///< as it was asked for, perhaps for another one of its group
    const AudioItemConfig* mConfig = nullptr;
    const SoundConfig* mSoundConfig = nullptr;  ///< null for music
    AudioClipCache::Lease mClip;
    int mPlaying = -1;  ///< in the mixer
    bool mIsMute = false;
    bool mIsAutoDestroy = false;
    float mTotalDestroyTime = 0, mCurDestroyTime = 0;
};

/// Lends the items, and lets those that play count their time.
class AudioPool {
public:
    AudioItem& Spawn();
    void DespawnAudioItem(AudioItem& pItem);
    void OnEngineUpdate();

private:
    ZelFramework::Core::ObjectPool<AudioItem> mAudioItemPool{{.InitialCapacity = 100}};
    std::vector<AudioItem*> mAudioItemLst;  ///< that play; null for one that has gone since the last frame
};

}  // namespace Tolvar
