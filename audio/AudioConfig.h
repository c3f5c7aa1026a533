#pragma once

#include "engine/core/Data.h"

#include <optional>

namespace Tolvar {

/// How an id is played: as a clip on a pooled source, or as an event of a bank.
enum class SoundSystem { EngineOriginal, FMOD };

/// What music and sounds have in common.
struct AudioItemConfig {
    SoundSystem System = SoundSystem::EngineOriginal;
    bool Loop = false;
    std::string EventPath;               ///< events only
    std::vector<std::string> BankNames;  ///< events only; the first is used
    std::string ClipName;                ///< clips only; the stem of the names where there are variations
    bool NeedPreload = false;            ///< ready from the start, for good
    float Volume = 0;                    ///< 0 to 1; clips only
    float Length = 0;                    ///< seconds until it counts as over, unless it loops
    float Delay = 0;                     ///< seconds before it begins; clips only
    bool Enable = false;                 ///< a clip is silent without it

    bool IsFMOD() const { return System == SoundSystem::FMOD; }
    bool IsEngineOriginal() const { return System == SoundSystem::EngineOriginal; }
    const std::string& GetClipName() const { return ClipName; }

protected:
    void Describe(Engine::Fields& pFields);
};

struct BgmConfig : AudioItemConfig {
    int Bgm = 0;
    int GetEnumId() const { return Bgm; }
    void Describe(Engine::Fields& pFields);
};

struct SoundConfig : AudioItemConfig {
    int Sound = 0;
    int FrameMaxCount = 0;  ///< so many plays are accepted within AudioConfig::CheckFrameCount frames; clips only
    float VolumeDecreaseRatio = 0;  ///< for each further play in one frame
    bool Diversity = false;         ///< there are variations, "name-01", "name-02" …
    int DiversityCount = 1;
    int GetEnumId() const { return Sound; }
    void Describe(Engine::Fields& pFields);

    /// The volume of the pPlayingIndex-th play in one frame, counted from 1.
    static float CalculateVolume(int pPlayingIndex, const SoundConfig& pConfig);
    /// The power for exponents from 0 to 5.
    static float Pow(float pBase, int pExponent);
};

/// Sounds that stand for each other: whoever asks for one of them hears any.
struct MutiplySoundConfig {
    int mutiplySoundId = 0;
    std::vector<int> containSoundConfigList;
    FIELDS(mutiplySoundId, containSoundConfigList)
};

/// All music and sounds by their ids (ids/SoundIds.h). The build makes it, together with the clips, from the
/// descriptions in assets/sounds.
struct AudioConfig {
    int CheckFrameCount = 0;
    std::vector<BgmConfig> BgmConfigs;
    std::vector<SoundConfig> SoundConfigs;
    std::vector<MutiplySoundConfig> MutiplySoundConfigs;
    FIELDS(CheckFrameCount, BgmConfigs, SoundConfigs, MutiplySoundConfigs)

    // What those need who edit it.

    /// Leaves only the first of sounds with the same clip; events are left alone.
    void StripSame();
    /// The id of the first music, or else sound, whose clip has this in its name, in any letters; nothing, with a
    /// warning, when there is none.
    std::optional<int> SearchAudioClipName(std::string_view pName) const;
};

}  // namespace Tolvar
