/*
 * Fills two tables, one for music and one for sounds, that lead from an id to its event path and
 * bank, and plays from them through event instances owned by its maps. A play looks up the id,
 * takes a reference to the bank and then starts an instance; a single stop drops the instance and
 * gives the reference back. Sounds that do not loop also enter a list ordered by end time, which
 * the late update works off. A count that falls to zero unloads nothing by itself; that waits for
 * the unload calls. Until Init has filled the tables, each id is unknown.
 */
#include "audio/EliminateFMODAudioController.h"

#include "audio/AudioConst.h"
#include "audio/AudioController.h"
#include "audio/FMODAudioEmitterRootMgr.h"
#include "engine/core/Clock.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "resources/IResService.h"

using Engine::EventInstance;
using QsFMOD::FMODAudioEmitterRootMgr;
using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

template <class... Arguments>
void EliminateFMODAudioController::Debug(std::string_view pText, const Arguments&... pArguments) const {
    if (EnableDebug) {
        HLog::Debug("[三消FMOD] " + std::string(pText), pArguments...);
    }
}

template <class Config>
void EliminateFMODAudioController::AddAll(const std::vector<Config>& pConfigs,
                                          std::unordered_map<int, AudioData>& pDatas) {
    for (const Config& config : pConfigs) {
        // A config for which no bank name is found is left out, so playing its id returns -1. When
        // an id occurs twice the last config wins, while a bank that is already listed keeps its
        // entry, as several events can share one.
        if (const std::string* bank = AudioConst::TryGetBankName(&config)) {
            pDatas.insert_or_assign(config.GetEnumId(), AudioData{config.EventPath, *bank, config.Length, config.Loop});
            mBankDataDict.try_emplace(*bank);
        }
    }
}

template <class Config>
void EliminateFMODAudioController::LoadResidentBanks(const std::vector<Config>& pConfigs) {
    for (const Config& config : pConfigs) {
        const std::string* bank = AudioConst::TryGetBankName(&config);
        if (bank && config.NeedPreload) {
            // Marked before loading, so a bank whose preload fails still counts as resident once a
            // later play loads it. Every preloaded config takes a reference: two configs of one
            // bank leave RefCount at 2.
            mBankDataDict[*bank].IsResident = true;
            LoadBank(*bank);
        }
    }
}

void EliminateFMODAudioController::Init(const AudioConfig* pConfig) {
    if (mHasInit) {
        return;
    }
    if (!pConfig) {
        HLog::Error("EliminateFMODAudioController init error! AudioConfig is null!");
        return;
    }
    // Set after the null check, so a call without a config can be followed by one that works.
    mHasInit = true;
    AddAll(pConfig->BgmConfigs, mBgmIdAudioDataMap);
    AddAll(pConfig->SoundConfigs, mSoundIdAudioDataMap);
    LoadResidentBanks(pConfig->BgmConfigs);
    LoadResidentBanks(pConfig->SoundConfigs);
}

// ---- Plays

std::unique_ptr<EventInstance> EliminateFMODAudioController::FMOD_Play(const std::string& pEventPath) {
    // A failure to create or start the event is logged and becomes nullptr, which the callers
    // answer with -1.
    try {
        auto instance = std::make_unique<EventInstance>(pEventPath);
        instance->Start();
        Debug("FMOD_Play: {0}", pEventPath);
        return instance;
    } catch (const std::exception& error) {
        HLog::Error("[三消FMOD] FMOD_Play error! eventPath:{0}, error: {1}", pEventPath, error.what());
        return nullptr;
    }
}

int EliminateFMODAudioController::PlayBgm(int pBgm) {
    const auto data = mBgmIdAudioDataMap.find(pBgm);
    if (data == mBgmIdAudioDataMap.end()) {
        return -1;
    }
    // Music that has come to its end by itself begins anew.
    const auto playing = mBgmInstanceDict.find(pBgm);
    // The finished instance still sits in the map, and the contains check below would take it for
    // running music and start nothing.
    if (playing != mBgmInstanceDict.end() && playing->second->GetPlaybackState() == EventInstance::State::Stopped) {
        Stop(mBgmInstanceDict, pBgm, data->second);
    }
    if (!LoadBank(data->second.BankName)) {
        return -1;
    }
    // Music that is still running is not started over; its id is returned as for a new start.
    if (!mBgmInstanceDict.contains(pBgm)) {
        auto instance = FMOD_Play(data->second.EventPath);
        if (!instance) {
            return -1;
        }
        mBgmInstanceDict[pBgm] = std::move(instance);
    }
    return pBgm;
}

int EliminateFMODAudioController::PlaySound(int pSound) {
    const auto data = mSoundIdAudioDataMap.find(pSound);
    if (data == mSoundIdAudioDataMap.end() || !LoadBank(data->second.BankName)) {
        return -1;
    }
    auto instance = FMOD_Play(data->second.EventPath);
    if (!instance) {
        return -1;
    }
    // Each play has its own instance under a new id, so a sound can overlap itself and one play
    // can be stopped without the others.
    const int id = AudioController::Instance().NewAudioItemId();
    mSoundInstanceDict[id] = std::move(instance);
    // A sound of length 2.5 started at time 10 is due at 12.5. A looping one gets no entry and
    // goes on until StopSound or StopAll.
    if (!data->second.IsLoop) {
        mDelayStopDataList.Add({pSound, id, Engine::Clock::Time() + data->second.Length});
    }
    Debug("PlaySound：{0}", pSound);
    // Sets the bus by the player's sound switch again, whatever MuteSound last did to it.
    FMODAudioEmitterRootMgr::SetMatchSfxBusVolume(FMODAudioEmitterRootMgr::GetCurVolume());
    return id;
}

// The map of plays does not record the sound, so the event paths are compared. The answer is
// whether the instance is still held, not whether it can be heard: a sound that has run out counts
// until its delayed stop.
bool EliminateFMODAudioController::IsPlayingSound(int pSound, int pSoundId) const {
    const auto data = mSoundIdAudioDataMap.find(pSound);
    const auto playing = mSoundInstanceDict.find(pSoundId);
    return data != mSoundIdAudioDataMap.end() && playing != mSoundInstanceDict.end() &&
           playing->second->Path() == data->second.EventPath;
}

// The map is the sole owner, so erasing destroys the instance. The bank's count falls only if
// something was erased; a second stop of the same id therefore gives nothing back.
bool EliminateFMODAudioController::Stop(Instances& pInstances, int pId, const AudioData& pData) {
    if (!pInstances.erase(pId)) {
        return false;
    }
    Debug("FMOD_Stop, path: {0}", pData.EventPath);
    DecreaseBankRefCount(pData.BankName);
    return true;
}

void EliminateFMODAudioController::StopBgm(int pBgm) {
    if (const auto data = mBgmIdAudioDataMap.find(pBgm); data != mBgmIdAudioDataMap.end()) {
        Stop(mBgmInstanceDict, pBgm, data->second);
    }
}

// pSound has to be the sound that pSoundId was started with, because it chooses the bank whose
// count falls.
void EliminateFMODAudioController::StopSound(int pSound, int pSoundId) {
    const auto data = mSoundIdAudioDataMap.find(pSound);
    if (data != mSoundIdAudioDataMap.end() && Stop(mSoundInstanceDict, pSoundId, data->second)) {
        Debug("StopSound:{0}, soundId:{1}, bank:{2}", pSound, pSoundId, data->second.BankName);
    }
}

void EliminateFMODAudioController::StopAll() {
    StopAllBgm();
    mSoundInstanceDict.clear();
    // The plays these entries point to are gone, so nothing is left for them to stop.
    ClearAllDelayStop();
}

void EliminateFMODAudioController::UpdateDelayStop() {
    // The earliest entry comes first, so the loop can end at one that is not yet due. An entry
    // whose play was stopped by hand finds no instance and changes nothing.
    while (!mDelayStopDataList.Empty() && mDelayStopDataList.First().DestTime <= Engine::Clock::Time()) {
        const DelayStopData due = mDelayStopDataList.RemoveFirst();
        StopSound(due.Sound, due.SoundId);
    }
}

// ---- Volumes

void EliminateFMODAudioController::SetAllBgm(float pVolume) {
    if (mHasInit) {
        FMODAudioEmitterRootMgr::SetMatchBgmBusVolume(pVolume);
    }
}

void EliminateFMODAudioController::MuteSound(bool pIsMute) {
    if (mHasInit) {
        FMODAudioEmitterRootMgr::SetMatchSfxBusVolume(pIsMute ? 0 : 1);
    }
}

bool EliminateFMODAudioController::FMOD_SetBgmVolume(int pBgm, float pVolume) {
    const auto playing = mBgmInstanceDict.find(pBgm);
    if (playing == mBgmInstanceDict.end()) {
        return false;
    }
    playing->second->SetVolume(pVolume);
    return true;
}

// ---- Banks

bool EliminateFMODAudioController::LoadBank(const std::string& pBank) {
    const auto bank = mBankDataDict.find(pBank);
    if (bank == mBankDataDict.end()) {
        return false;
    }
    // A failed load leaves IsLoaded false, so the next call tries again. The reference is counted
    // only after success.
    if (!bank->second.IsLoaded) {
        bank->second.IsLoaded = !ZelDriver::GlobalResSvc->LoadBank(pBank).empty();
        Debug("加载Bank：{0} {1}", pBank, bank->second.IsLoaded ? "成功" : "失败");
    }
    if (!bank->second.IsLoaded) {
        HLog::Error("EliminateFMODAudioController LoadBank error! bank:{0} 加载失败!", pBank);
        return false;
    }
    ++bank->second.RefCount;
    return true;
}

void EliminateFMODAudioController::DecreaseBankRefCount(const std::string& pBank) {
    if (const auto bank = mBankDataDict.find(pBank); bank != mBankDataDict.end() && bank->second.IsLoaded) {
        --bank->second.RefCount;
    }
}

void EliminateFMODAudioController::UnloadAllRefZeroBanks() {
    // The call below resets entries but erases none, so the map can be walked meanwhile.
    for (const auto& [name, bank] : mBankDataDict) {
        UnloadRefZeroBank(name);
    }
}

void EliminateFMODAudioController::UnloadRefZeroBank(const std::string& pBank) {
    const auto bank = mBankDataDict.find(pBank);
    if (bank != mBankDataDict.end() && bank->second.IsLoaded && !bank->second.IsResident &&
        bank->second.RefCount <= 0) {
        ZelDriver::GlobalResSvc->UnloadBank(pBank);
        // The name stays known with a count of 0 and IsLoaded false, so the next LoadBank loads it
        // afresh.
        bank->second = {};
    }
}

}  // namespace Tolvar
