/*
 * Turns the lists of an AudioConfig into tables by id and answers lookups from them. Init() stores
 * pointers into the configuration it is given, so that object must outlive the lookups and keep
 * its lists unchanged. A sound is sought among the groups first and by its own id only after that,
 * and the bank names go through the same lookups.
 */
#include "audio/AudioConst.h"

#include "engine/core/Random.h"
#include "framework/logging/HLog.h"

using ZelFramework::HLog;

namespace Tolvar {

void AudioConst::Init(const AudioConfig* pConfig) {
    NeedPreloadBgms.clear();
    NeedPreloadSounds.clear();
    mBgmConfigs.clear();
    mSoundConfigs.clear();
    mMutiplySoundConfigs.clear();
    if (!pConfig) {
        HLog::Error("AudioConst init error! AudioConfig is null!");
        return;
    }
    // emplace() keeps the first entry of a duplicate id, and a later one does not replace it.
    const auto add = [](const auto& pConfigs, auto& pTable, std::vector<int>& pNeedPreload) {
        for (const auto& config : pConfigs) {
            if (config.IsEngineOriginal() && config.NeedPreload) {
                pNeedPreload.push_back(config.GetEnumId());
            }
            pTable.emplace(config.GetEnumId(), &config);
        }
    };
    add(pConfig->BgmConfigs, mBgmConfigs, NeedPreloadBgms);
    add(pConfig->SoundConfigs, mSoundConfigs, NeedPreloadSounds);
    // Needs the table of sounds filled above; ids missing there are left out of the group. Every
    // member gets the whole list, so with a group of 5, 6 and 7 each of these ids leads to all
    // three. A sound in two groups keeps the first.
    for (const MutiplySoundConfig& group : pConfig->MutiplySoundConfigs) {
        std::vector<const SoundConfig*> members;
        for (const int sound : group.containSoundConfigList) {
            if (const auto member = mSoundConfigs.find(sound); member != mSoundConfigs.end()) {
                members.push_back(member->second);
            }
        }
        for (const SoundConfig* member : members) {
            mMutiplySoundConfigs.emplace(member->Sound, members);
        }
    }
}

const BgmConfig* AudioConst::GetBgmConfig(int pBgm) {
    const auto config = mBgmConfigs.find(pBgm);
    if (config == mBgmConfigs.end()) {
        HLog::Warning("Bgm {0} is not exist", pBgm);
        return nullptr;
    }
    return config->second;
}

const SoundConfig* AudioConst::GetSoundConfig(int pSound, bool& pIsMutiplySound) {
    const auto group = mMutiplySoundConfigs.find(pSound);
    pIsMutiplySound = group != mMutiplySoundConfigs.end();
    if (pIsMutiplySound) {
        const auto& members = group->second;
        // The list is never empty, as it is stored only under its own members.
        return members[static_cast<size_t>(Engine::Random::Range(0, static_cast<int>(members.size())))];
    }
    const auto config = mSoundConfigs.find(pSound);
    if (config == mSoundConfigs.end()) {
        HLog::Warning("Sound {0} is not exist", pSound);
        return nullptr;
    }
    return config->second;
}

const SoundConfig* AudioConst::GetSoundConfig(int pSound) {
    bool isMutiplySound = false;
    return GetSoundConfig(pSound, isMutiplySound);
}

const std::string* AudioConst::TryGetBankName(const AudioItemConfig* pConfig) {
    return pConfig && pConfig->IsFMOD() && !pConfig->BankNames.empty() ? &pConfig->BankNames.front() : nullptr;
}

}  // namespace Tolvar
