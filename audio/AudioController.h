#pragma once

#include "audio/AudioPool.h"
#include "framework/scene/ComponentSingleton.h"

#include <optional>
#include <unordered_map>

namespace Tolvar {

/// Plays music and sounds by their ids (ids/SoundIds.h); each id's configuration says how. Many plays of one
/// sound within a few frames are heard as a few. A play gives the number to stop it with, or -1:
///
///     const int play = audio.PlaySound(Sound::SunflowerLoop);
///     audio.StopSound(Sound::SunflowerLoop, play);
class AudioController : public ZelFramework::Utility::ComponentSingleton<AudioController> {
public:
    /// Once, when the resources are there. Until then every call tells its error and does nothing.
    void Init();
    std::optional<AudioConfig> Config;  ///< read by Init(), unless it is set before

    // Read by whoever plays sound of his own, such as videos.
    bool IsMuteBgm = false;
    bool IsMuteSound = false;

    // ---- Music

    /// Plays music from its beginning. Different ones sound together, so whoever changes it stops the old one first.
    int PlayBgm(int pBgm);
    bool IsPlayingBgm(int pBgm);
    /// Whether the music plays; an unknown number is an error in the log.
    bool TargetBgmIsPlaying(int pBgm);
    void StopBgm(int pBgm);
    void StopAllBgm();
    /// Silences the buses of music with 0, and opens them with anything else.
    void SetAllBgm(float pVolume);
    void MuteBgm(bool pIsMute);

    // ---- Sounds

    int PlaySound(int pSound);
    void StopSound(int pSound, int pSoundId);
    /// Stops a sound for those who have kept only the number of the play; -1 is none.
    void StopPlay(int pSoundId);
    void MuteSound(bool pIsMute);
    /// Leaves events alone.
    void MuteSoundWithoutFMOD(bool pIsMute);

    void StopAll();

    // ---- Clips. Without a configuration the id's own counts.

    void LoadBgmClipAsync(int pBgm, const BgmConfig* pConfig = nullptr, AudioClipCache::Callback pCallback = {});
    void LoadSoundClipAsync(int pSound, const SoundConfig* pConfig = nullptr, AudioClipCache::Callback pCallback = {});
    AudioClipCache::Clip LoadBgmClipSync(int pBgm, const BgmConfig* pConfig = nullptr);
    AudioClipCache::Clip LoadSoundClipSync(int pSound, const SoundConfig* pConfig = nullptr);
    AudioClipCache::Lease AcquireBgmClip(int pBgm, const BgmConfig* pConfig = nullptr);
    /// One of the variations, another one than the last; a member of a group has none of its own.
    AudioClipCache::Lease AcquireSoundClip(int pSound, const SoundConfig* pConfig = nullptr);

    /// A number for a play of an event, so that no two plays have the same.
    int NewAudioItemId() { return ++mAudioItemId; }

    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    /// What a sound is doing.
    struct SoundExtraData {
        const SoundConfig* Cfg;
        std::vector<int64_t> ValidFrames = {};  ///< for each recent play the last frame in which it counts
        int PlayedInFrame = 0;
        std::vector<AudioItem*> Playing = {};

        bool TryPlaySound(int64_t pCurrentFrame, int pCheckFrameCount);
    };
    struct ClipPlace {
        std::string Path;
        bool IsResident = false;
    };
    AudioClipCache& Clips();
    static ClipPlace PlaceOf(const AudioItemConfig* pConfig, const std::string& pSuffix = "");
    ClipPlace PlaceOfBgm(int pBgm, const BgmConfig* pConfig);
    ClipPlace PlaceOfSound(int pSound, const SoundConfig* pConfig);
    int GetNewRandomIndex(int pSoundCount);
    /// False, with the error in the log, before Init().
    template <class... Arguments>
    bool IsReadyFor(std::string_view pWhat, std::string_view pArguments = "", const Arguments&... pValues) const;
    void MuteSoundItems(bool pIsMute);

    bool mHasInit = false;
    int mAudioItemId = -1;
    int lastPlayedIndex = -1;
    std::optional<AudioClipCache> mAudioClipCache;
    AudioPool mPool;
    std::unordered_map<int, AudioItem*> mBgmPlayingCache;
    std::unordered_map<int, SoundExtraData> mSoundExtraDatas;
    std::vector<SoundExtraData*> mPlayedSounds;  ///< in this frame, or not long ago
};

/// Functions for scripts, LuaHelper.PlaySound and the like, and the components that templates name.
void BindAudio();

}  // namespace Tolvar
