/*
 * Plays music and sounds by id along two ways: where IsFMOD() holds, the call goes to the
 * EliminateFMODAudioController, otherwise an AudioItem from the pool plays a clip from the cache.
 * Init() has to succeed before anything plays. Items in use are held by plain pointer, one for
 * each music in mBgmPlayingCache and several for each sound in Playing, so an entry must go
 * whenever its item returns to the pool. OnUpdate() lets the items count their time, and a
 * finished one comes back through StopSound() or StopBgm().
 */
#include "audio/AudioController.h"

#include "audio/AudioConst.h"
#include "audio/EliminateFMODAudioController.h"
#include "audio/FMODAudioEmitterRootMgr.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "framework/async/Routine.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "framework/logging/QsDebug.h"
#include "platform/SDKMgr.h"
#include "resources/IResService.h"

#include <algorithm>

using Engine::AudioClip;
using QsFMOD::FMODAudioEmitterRootMgr;
using ZelFramework::HLog;
using ZelFramework::QsDebug;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace {

EliminateFMODAudioController& Events() {
    return EliminateFMODAudioController::Instance();
}

}  // namespace

void AudioController::Init() {
    if (mHasInit) {
        return;
    }
    SDKMgr::EventRecord({"AudioControllerInit"});
    // A configuration set beforehand is kept. If none can be loaded, mHasInit stays false, so a
    // later call tries again.
    if (!Config) {
        if (const auto file = ZelDriver::GlobalResSvc->LoadAsset<Engine::RawAsset>("AudioConfig")) {
            Config = Engine::DataFile(file->Bytes, file->Address()).Root().As<AudioConfig>();
        }
    }
    if (!Config) {
        HLog::Error("AudioController init error! AudioConfig is null!");
        return;
    }
    mHasInit = true;
    mAudioItemId = -1;
    // Each entry points into Config, as do the tables of AudioConst, so Config must not be
    // replaced after this. Of two configurations with one id the first stays, and the second is
    // only logged.
    for (const SoundConfig& config : Config->SoundConfigs) {
        if (!mSoundExtraDatas.emplace(config.Sound, SoundExtraData{&config}).second) {
            HLog::Error("存在重复的音效！SoundId：{0}，ClipName：{1}", config.Sound, config.ClipName);
        }
    }
    // Comes before the preloading: it fills the two lists walked below, and the tables in which
    // PlaceOfBgm() and PlaceOfSound() look when they are given no configuration.
    AudioConst::Init(&*Config);
    for (const int bgm : AudioConst::NeedPreloadBgms) {
        LoadBgmClipAsync(bgm);
    }
    for (const int sound : AudioConst::NeedPreloadSounds) {
        LoadSoundClipAsync(sound);
    }
    Events().Init(&*Config);
}

// The second text is the tail of the message, with its placeholders filled from the values:
// "PlayBgm", ", bgm: {0}" and 7 end the message in ", bgm: 7".
template <class... Arguments>
bool AudioController::IsReadyFor(std::string_view pWhat, std::string_view pArguments,
                                 const Arguments&... pValues) const {
    if (!mHasInit) {
        HLog::Error("AudioController " + std::string(pWhat) + " error! 尚未成功初始化" + std::string(pArguments),
                    pValues...);
    }
    return mHasInit;
}

// ---- Clips

AudioClipCache& AudioController::Clips() {
    // Made at the first request. The loaders look up the resource service at each load, not here,
    // so the cache can exist before the service does.
    if (!mAudioClipCache) {
        mAudioClipCache.emplace(AudioClipCache::Source{
            .LoadSync = [](const std::string& pPath) { return ZelDriver::GlobalResSvc->LoadAsset<AudioClip>(pPath); },
            .LoadAsync =
                [](const std::string& pPath, AudioClipCache::Callback pCallback) {
                    ZelFramework::Routine::Wait<std::shared_ptr<AudioClip>>(
                        ZelDriver::GlobalResSvc->LoadAssetAsync<AudioClip>(pPath), std::move(pCallback));
                },
            .TimeProvider = &Engine::Clock::UnscaledTime});
    }
    return *mAudioClipCache;
}

// An unknown or disabled entry gives an empty path that is not resident. The callers hand it to
// the cache like any other path.
AudioController::ClipPlace AudioController::PlaceOf(const AudioItemConfig* pConfig, const std::string& pSuffix) {
    if (!pConfig || !pConfig->Enable) {
        return {};
    }
    return {pConfig->ClipName + pSuffix, pConfig->NeedPreload};
}

AudioController::ClipPlace AudioController::PlaceOfBgm(int pBgm, const BgmConfig* pConfig) {
    return PlaceOf(pConfig ? pConfig : AudioConst::GetBgmConfig(pBgm));
}

// Variations are numbered from 1 with at least two digits: for a ClipName "Jump", index 8 gives
// "Jump-09" and index 9 gives "Jump-10". A configuration handed in is never taken for a member of
// a group, because only the lookup by id can tell; PlaySound() therefore calls PlaceOf() itself
// for members.
AudioController::ClipPlace AudioController::PlaceOfSound(int pSound, const SoundConfig* pConfig) {
    bool isMutiplySound = false;
    const SoundConfig* config = pConfig ? pConfig : AudioConst::GetSoundConfig(pSound, isMutiplySound);
    if (!config || !config->Enable || !config->Diversity || isMutiplySound) {
        return PlaceOf(config);
    }
    const int number = GetNewRandomIndex(config->DiversityCount) + 1;
    return PlaceOf(config, (number < 10 ? "-0" : "-") + std::to_string(number));
}

// Draws until the index differs from the last one, which can end only with two or more to choose
// from; hence the early return, which leaves lastPlayedIndex alone. That field is shared by all
// sounds, so with a count of 2 and a last index of 0, whichever sound drew it, the result is 1. At
// the start it is -1, and any draw is accepted.
int AudioController::GetNewRandomIndex(int pSoundCount) {
    if (pSoundCount < 2) {
        return 0;
    }
    int index = lastPlayedIndex;
    while (index == lastPlayedIndex) {
        index = Engine::Random::Range(0, pSoundCount);
    }
    return lastPlayedIndex = index;
}

void AudioController::LoadBgmClipAsync(int pBgm, const BgmConfig* pConfig, AudioClipCache::Callback pCallback) {
    const auto [path, isResident] = PlaceOfBgm(pBgm, pConfig);
    Clips().LoadAsync(path, isResident, std::move(pCallback));
}
void AudioController::LoadSoundClipAsync(int pSound, const SoundConfig* pConfig, AudioClipCache::Callback pCallback) {
    const auto [path, isResident] = PlaceOfSound(pSound, pConfig);
    Clips().LoadAsync(path, isResident, std::move(pCallback));
}
AudioClipCache::Clip AudioController::LoadBgmClipSync(int pBgm, const BgmConfig* pConfig) {
    // The lease is a temporary that ends with this statement, and only the clip goes out. Whoever
    // needs to hold the lease takes it from AcquireBgmClip().
    return AcquireBgmClip(pBgm, pConfig).GetClip();
}
AudioClipCache::Clip AudioController::LoadSoundClipSync(int pSound, const SoundConfig* pConfig) {
    return AcquireSoundClip(pSound, pConfig).GetClip();
}
AudioClipCache::Lease AudioController::AcquireBgmClip(int pBgm, const BgmConfig* pConfig) {
    const auto [path, isResident] = PlaceOfBgm(pBgm, pConfig);
    return Clips().AcquireSync(path, isResident);
}
AudioClipCache::Lease AudioController::AcquireSoundClip(int pSound, const SoundConfig* pConfig) {
    const auto [path, isResident] = PlaceOfSound(pSound, pConfig);
    return Clips().AcquireSync(path, isResident);
}

// ---- Music

int AudioController::PlayBgm(int pBgm) {
    if (!IsReadyFor("PlayBgm", ", bgm: {0}", pBgm)) {
        return -1;
    }
    const BgmConfig* config = AudioConst::GetBgmConfig(pBgm);
    if (!config) {
        HLog::Error("AudioController PlayBgm error! Bgm配置为空, bgm: {0}", pBgm);
        return -1;
    }
    if (config->IsFMOD()) {
        return Events().PlayBgm(pBgm);
    }
    // The reference makes an empty slot for music that is not playing, and the new item is written
    // into it. Music that already plays keeps its item and number: Play() starts it again from the
    // beginning, so a second call returns the same Id as the first.
    AudioItem*& item = mBgmPlayingCache[pBgm];
    if (!item) {
        item = &mPool.Spawn();
        item->OnSpawn(*config, AcquireBgmClip(pBgm, config), NewAudioItemId());
    }
    item->Play(1);
    return item->Id;
}

bool AudioController::IsPlayingBgm(int pBgm) {
    // Before Init() the configuration counts as null, so the answer is false. Music with an item
    // counts as playing as long as the item is in the table, including its delay and the short
    // time added after its end.
    const BgmConfig* config = IsReadyFor("IsPlayingBgm", ", bgm: {0}", pBgm) ? AudioConst::GetBgmConfig(pBgm) : nullptr;
    return config && (config->IsFMOD() ? Events().IsPlayingBgm(pBgm) : mBgmPlayingCache.contains(pBgm));
}

bool AudioController::TargetBgmIsPlaying(int pBgm) {
    if (!IsReadyFor("TargetBgmIsPlaying", ", bgm: {0}", pBgm)) {
        return false;
    }
    if (!AudioConst::GetBgmConfig(pBgm)) {
        HLog::Error("AudioController TargetBgmIsPlaying error! Bgm配置为空, bgm: {0}", pBgm);
        return false;
    }
    return IsPlayingBgm(pBgm);
}

void AudioController::StopBgm(int pBgm) {
    if (!IsReadyFor("StopBgm", ", bgm: {0}", pBgm)) {
        return;
    }
    if (pBgm < 0) {
        HLog::Error("AudioController StopBgm error! bgm Id invalid, bgm: {0}", pBgm);
        return;
    }
    const BgmConfig* config = AudioConst::GetBgmConfig(pBgm);
    if (!config) {
        HLog::Error("AudioController StopBgm error! Bgm配置为空, bgm: {0}", pBgm);
    } else if (config->IsFMOD()) {
        Events().StopBgm(pBgm);
    } else if (const auto playing = mBgmPlayingCache.extract(pBgm)) {
        // extract() has already taken the entry out, so the table does not keep an item that the
        // pool may lend again. For music that is not playing it gives an empty node, and nothing
        // happens.
        mPool.DespawnAudioItem(*playing.mapped());
    }
}

void AudioController::StopAllBgm() {
    if (!IsReadyFor("StopAllBgm")) {
        return;
    }
    // The table is emptied first and the loop walks the old content, so no entry is left pointing
    // to a returned item.
    for (const auto& [bgm, item] : std::exchange(mBgmPlayingCache, {})) {
        mPool.DespawnAudioItem(*item);
    }
    Events().StopAllBgm();
}

void AudioController::SetAllBgm(float pVolume) {
    if (!IsReadyFor("SetAllBgm")) {
        return;
    }
    FMODAudioEmitterRootMgr::SetBuildBgmBusVolume(pVolume);
    Events().SetAllBgm(pVolume);
    // With no manager in existence the volume is kept in a static field, the same one that
    // MuteSound() writes.
    if (!FMODAudioEmitterRootMgr::Instance) {
        FMODAudioEmitterRootMgr::startSetVolume = pVolume;
    }
}

void AudioController::MuteBgm(bool pIsMute) {
    if (!IsReadyFor("MuteBgm")) {
        return;
    }
    // Items play in the mixer, so they are muted one by one; SetAllBgm() reaches just the buses
    // and the events. Items started later take their state from IsMuteBgm.
    for (const auto& [bgm, item] : mBgmPlayingCache) {
        item->IsMute(pIsMute);
    }
    SetAllBgm(pIsMute ? 0 : 1);
    IsMuteBgm = pIsMute;
}

// ---- Sounds

bool AudioController::SoundExtraData::TryPlaySound(int64_t pCurrentFrame, int pCheckFrameCount) {
    // Limits how many plays of one sound count at a time. With FrameMaxCount 2 and CheckFrameCount
    // 3, two plays in frame 100 both note 103; a third is refused until OnUpdate() drops them in
    // frame 104. A negative maximum is raised to 0, which refuses every play; cast unchanged, it
    // would become a huge limit.
    if (ValidFrames.size() >= static_cast<size_t>(std::max(Cfg->FrameMaxCount, 0))) {
        return false;
    }
    ValidFrames.push_back(pCurrentFrame + pCheckFrameCount);
    return true;
}

int AudioController::PlaySound(int pSound) {
    if (!IsReadyFor("PlaySound", ", sound: {0}", pSound)) {
        return -1;
    }
    bool isMutiplySound = false;
    const SoundConfig* config = AudioConst::GetSoundConfig(pSound, isMutiplySound);
    if (!config) {
        HLog::Error("AudioController PlaySound error! Sound配置为空, sound: {0}", pSound);
        return -1;
    }
    if (config->IsFMOD()) {
        const int id = Events().PlaySound(pSound);
        if (id == -1) {
            FMODAudioEmitterRootMgr::SetBuildSfxBusVolume(FMODAudioEmitterRootMgr::GetCurVolume());
        }
        return id;
    }
    // Limit, count and list go by the id that was asked for, even if the configuration drawn is
    // another member's, because StopSound() will search under that id. at() relies on Init()
    // having made an entry for each configured sound.
    SoundExtraData& sound = mSoundExtraDatas.at(pSound);
    if (!sound.TryPlaySound(Engine::Clock::Frame(), Config->CheckFrameCount)) {
        return -1;
    }
    // A size of 1 means that the list was empty before, so the sound is not in mPlayedSounds yet.
    // This keeps each sound there once, for as long as it has valid frames.
    if (sound.ValidFrames.size() == 1) {
        mPlayedSounds.push_back(&sound);
    }
    AudioItem& item = mPool.Spawn();
    // A member of a group is the variation.
    const auto [path, isResident] = isMutiplySound ? PlaceOf(config) : PlaceOfSound(pSound, config);
    item.OnSpawn(pSound, *config, Clips().AcquireSync(path, isResident), NewAudioItemId());
    sound.Playing.push_back(&item);
    // The first play in a frame passes 1, the next 2, and the item works out its volume from that.
    // OnUpdate() sets the count back to 0.
    item.Play(++sound.PlayedInFrame);
    return item.Id;
}

void AudioController::StopSound(int pSound, int pSoundId) {
    const auto tell = [=](const std::string& pError) {
        QsDebug::LogError("AudioController StopSound error! " + pError + ", sound: " + std::to_string(pSound) +
                              ", soundId: " + std::to_string(pSoundId),
                          "Log");
    };
    if (!mHasInit) {
        return tell("尚未成功初始化");
    }
    if (pSoundId < 0) {
        return tell("soundId invalid");
    }
    const auto sound = mSoundExtraDatas.find(pSound);
    if (sound == mSoundExtraDatas.end()) {
        return tell("Sound配置为空");
    }
    std::vector<AudioItem*>& playing = sound->second.Playing;
    // A number without an item here may belong to the play of an event, so the request is then
    // passed on.
    const auto item = std::ranges::find(playing, pSoundId, &AudioItem::Id);
    if (item == playing.end()) {
        return Events().StopSound(pSound, pSoundId);
    }
    // Returning the item sets its Id to -1, so the entry is removed through the iterator found
    // before, not by a new search.
    mPool.DespawnAudioItem(**item);
    playing.erase(item);
}

void AudioController::StopPlay(int pSoundId) {
    // Searches sound by sound for the one that owns the number, among items and events.
    // StopSound() spares this search if the sound is known. A negative number matches nothing.
    for (const auto& [id, sound] : mSoundExtraDatas) {
        const bool isHere = std::ranges::find(sound.Playing, pSoundId, &AudioItem::Id) != sound.Playing.end();
        if (pSoundId >= 0 && (isHere || Events().IsPlayingSound(id, pSoundId))) {
            return StopSound(id, pSoundId);
        }
    }
}

void AudioController::MuteSoundItems(bool pIsMute) {
    // Common to both ways of muting. The flag set at the end is what AudioItem::Play() reads, so
    // sounds started later are muted too.
    for (const auto& [id, sound] : mSoundExtraDatas) {
        for (AudioItem* item : sound.Playing) {
            item->IsMute(pIsMute);
        }
    }
    IsMuteSound = pIsMute;
}

void AudioController::MuteSound(bool pIsMute) {
    if (!IsReadyFor("MuteSound")) {
        return;
    }
    MuteSoundItems(pIsMute);
    const float volume = pIsMute ? 0.0f : 1.0f;
    FMODAudioEmitterRootMgr::SetBuildSfxBusVolume(volume);
    Events().MuteSound(pIsMute);
    if (!FMODAudioEmitterRootMgr::Instance) {
        FMODAudioEmitterRootMgr::startSetVolume = volume;
    }
}

void AudioController::MuteSoundWithoutFMOD(bool pIsMute) {
    if (IsReadyFor("MuteSound")) {
        MuteSoundItems(pIsMute);
    }
}

void AudioController::StopAll() {
    if (!IsReadyFor("StopAll")) {
        return;
    }
    StopAllBgm();
    for (auto& [id, sound] : mSoundExtraDatas) {
        for (AudioItem* item : std::exchange(sound.Playing, {})) {
            mPool.DespawnAudioItem(*item);
        }
    }
    Events().StopAll();
}

// ---- Frames

void AudioController::OnUpdate() {
    // Items whose time is over call StopSound() or StopBgm() from within this call, so the tables
    // of playing items can change here. They give up their leases before the cache has its update.
    mPool.OnEngineUpdate();
    Clips().Update();
    const int64_t frame = Engine::Clock::Frame();
    // The condition also does the work: it resets the count of every sound played lately and drops
    // the frames that have passed. A sound leaves the list once no frame is left, and its count is
    // 0 by then, so sounds outside the list need no visit.
    std::erase_if(mPlayedSounds, [=](SoundExtraData* pSound) {
        pSound->PlayedInFrame = 0;
        std::erase_if(pSound->ValidFrames, [=](int64_t pValid) { return pValid < frame; });
        return pSound->ValidFrames.empty();
    });
}

void AudioController::OnLateUpdate() {
    Events().OnLateUpdate();
}

}  // namespace Tolvar
