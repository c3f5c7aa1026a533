#pragma once

#include "audio/AudioConfig.h"

#include <unordered_map>

namespace Tolvar {

/// Which configuration an id has. Filled once, when the game starts.
class AudioConst {
public:
    static void Init(const AudioConfig* pConfig);

    /// What is loaded at the start, in the order of the configuration.
    static inline std::vector<int> NeedPreloadBgms, NeedPreloadSounds;

    /// Null, with a warning, for an unknown id.
    static const BgmConfig* GetBgmConfig(int pBgm);
    /// The settings of a sound; any member's for a sound of a group, drawn anew at each call.
    static const SoundConfig* GetSoundConfig(int pSound, bool& pIsMutiplySound);
    static const SoundConfig* GetSoundConfig(int pSound);

    /// The bank of an event; nothing for what is no event.
    static const std::string* TryGetBankName(const AudioItemConfig* pConfig);
    static const std::string* TryGetBgmBankName(int pBgm) { return TryGetBankName(GetBgmConfig(pBgm)); }
    static const std::string* TryGetSoundBankName(int pSound) { return TryGetBankName(GetSoundConfig(pSound)); }

private:
    static inline std::unordered_map<int, const BgmConfig*> mBgmConfigs;
    static inline std::unordered_map<int, const SoundConfig*> mSoundConfigs;
    static inline std::unordered_map<int, std::vector<const SoundConfig*>> mMutiplySoundConfigs;  ///< by each member
};

}  // namespace Tolvar
