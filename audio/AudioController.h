#pragma once

#include "engine/audio/Sound.h"

#include <deque>
#include <map>

namespace Tolvar {

/// Numbers that are heard alike.
struct BgmConfig {
    std::vector<int> Bgms;
    std::string ClipName;
    float Volume = 1;
    void Describe(Engine::Fields& pFields);
};

struct SoundConfig {
    std::vector<int> Sounds;
    std::vector<std::string> ClipNames;  ///< of several one is drawn
    float Volume = 1;
    bool Loop = false;
    float Delay = 0;
    int FrameMaxCount = 3;             ///< so often at most within CheckFrameCount frames …
    float VolumeDecreaseRatio = 0.7f;  ///< … and each further one of a frame so much quieter
    void Describe(Engine::Fields& pFields);
};

struct AudioConfig {
    int CheckFrameCount = 2;
    std::vector<BgmConfig> BgmConfigs;
    std::vector<SoundConfig> SoundConfigs;
    void Describe(Engine::Fields& pFields);
};

/// Plays music and sounds by their numbers, which GameData/Config/Audio.json explains. Plays give the number to stop
/// them with, or -1.
class AudioController {
public:
    static AudioController& Instance();

    /// Until then nothing is heard. Has all sounds ready from here on, and each music from its first play.
    void Init(AudioConfig pConfig);

    int PlaySound(int pSound);
    void StopSound(int pPlayId);

    /// From its beginning. Different ones sound together.
    int PlayBgm(int pBgm);
    bool IsPlayingBgm(int pBgm) const { return mBgm.contains(pBgm); }
    void StopBgm(int pBgm);
    void StopAllBgm();
    /// 0 to 1.
    void SetAllBgm(float pVolume);

    void MuteBgm(bool pMute);
    void MuteSound(bool pMute);

    /// In seconds; 0 for an unknown one.
    float GetAudioLength(int pAudio, bool pIsBgm);

private:
    struct SoundState {
        SoundConfig Config;
        std::vector<std::shared_ptr<Engine::Sound>> Clips;
        std::deque<int64_t> Frames;  ///< of the latest plays
    };
    struct Playing {
        int PlayId;
        float Volume;
    };
    std::shared_ptr<Engine::Sound> GetBgmClip(int pBgm);
    float BgmVolume(float pOwn) const { return mIsMuteBgm ? 0 : pOwn * mAllBgm; }
    void UpdateBgmVolumes(float pSeconds);

    int mCheckFrameCount = 0;
    std::map<int, SoundState> mSounds;
    std::map<int, BgmConfig> mBgmConfigs;
    std::map<std::string, std::shared_ptr<Engine::Sound>> mBgmClips;
    std::map<int, Playing> mBgm;
    std::vector<Playing> mLoops;  ///< sounds that go on until they are stopped
    float mAllBgm = 1;
    bool mIsMuteBgm = false;
    bool mIsMuteSound = false;
};

/// Functions for scripts, LuaHelper.PlaySound and the like.
void BindAudio();

}  // namespace Tolvar
