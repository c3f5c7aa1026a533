#pragma once

#include "audio/AudioConfig.h"
#include "engine/audio/SoundBank.h"
#include "framework/collections/PriorityList.h"
#include "framework/core/Singleton.h"

#include <unordered_map>

namespace Tolvar {

/// Plays those music and sound ids that are events of a bank. Each play holds its bank; banks that nobody holds are
/// unloaded when a level is left. The AudioController is the only one that plays here.
class EliminateFMODAudioController : public ZelFramework::Utility::Singleton<EliminateFMODAudioController> {
public:
    /// Once. Loads the banks that stay.
    void Init(const AudioConfig* pConfig);

    /// Tells each step in the log.
    bool EnableDebug = false;

    /// Music is known by its own id, sounds by that of the play; -1 when nothing is heard.
    int PlayBgm(int pBgm);
    int PlaySound(int pSound);
    bool IsPlayingBgm(int pBgm) const { return mBgmInstanceDict.contains(pBgm); }
    bool IsPlayingSound(int pSound, int pSoundId) const;
    void StopBgm(int pBgm);
    void StopSound(int pSound, int pSoundId);
    // StopAllBgm and StopAll keep the references to the banks.
    void StopAllBgm() { mBgmInstanceDict.clear(); }
    void StopAll();

    /// Silences the board's bus of music with 0, and opens it with anything else.
    void SetAllBgm(float pVolume);
    void MuteBgm(bool pIsMute) { SetAllBgm(pIsMute ? 0 : 1); }
    void MuteSound(bool pIsMute);
    /// False when it does not play.
    bool FMOD_SetBgmVolume(int pBgm, float pVolume);

    /// Takes a reference, and loads the bank for it if need be. False when it cannot be had.
    bool LoadBank(const std::string& pBank);
    void DecreaseBankRefCount(const std::string& pBank);
    void UnloadAllRefZeroBanks();
    void UnloadRefZeroBank(const std::string& pBank);

    /// Stops the sounds whose time has come.
    void OnLateUpdate() { UpdateDelayStop(); }
    void UpdateDelayStop();
    void ClearAllDelayStop() { mDelayStopDataList.Clear(); }

private:
    struct BankData {
        int RefCount = 0;
        bool IsResident = false;  ///< never unloaded
        bool IsLoaded = false;
    };
    struct AudioData {
        std::string EventPath, BankName;
        float Length;
        bool IsLoop;
    };
    struct DelayStopData {
        int Sound, SoundId;
        double DestTime;
    };
    struct Earlier {
        bool operator()(const DelayStopData& pA, const DelayStopData& pB) const { return pA.DestTime < pB.DestTime; }
    };
    using Instances = std::unordered_map<int, std::unique_ptr<Engine::EventInstance>>;

    template <class Config>
    void AddAll(const std::vector<Config>& pConfigs, std::unordered_map<int, AudioData>& pDatas);
    template <class Config>
    void LoadResidentBanks(const std::vector<Config>& pConfigs);
    std::unique_ptr<Engine::EventInstance> FMOD_Play(const std::string& pEventPath);
    /// Ends it and gives back its bank.
    bool Stop(Instances& pInstances, int pId, const AudioData& pData);
    template <class... Arguments>
    void Debug(std::string_view pText, const Arguments&... pArguments) const;

    bool mHasInit = false;
    std::map<std::string, BankData> mBankDataDict;
    std::unordered_map<int, AudioData> mBgmIdAudioDataMap, mSoundIdAudioDataMap;
    Instances mBgmInstanceDict, mSoundInstanceDict;
    ZelFramework::PriorityList<DelayStopData, Earlier> mDelayStopDataList;
};

}  // namespace Tolvar
