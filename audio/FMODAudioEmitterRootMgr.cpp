/*
 * Mutes and opens the mixer's buses, creates and releases the emitter nodes of the land on show,
 * and passes volume, play and building orders to the emitters through static signals. A volume
 * request sets a target that a routine approaches, sending each step over the signals. The land's
 * effects and its music are separate nodes, so the music can be removed alone. Requests made
 * before a manager has started wait in static fields until OnStart takes them over.
 */
#include "audio/FMODAudioEmitterRootMgr.h"

#include "audio/AudioController.h"
#include "audio/QuarnFmodAECtrl.h"
#include "engine/audio/Mixer.h"
#include "framework/core/ZelDriver.h"
#include "ids/SoundIds.h"
#include "resources/IResService.h"

#include <algorithm>

using Engine::Mixer;
using Tolvar::AudioController;
using ZelFramework::Core::ZelDriver;

namespace QsFMOD {

// ---- Buses

void FMODAudioEmitterRootMgr::SetSystemBusVolume(float pVolume) {
    // This is the root of the bus tree, so muting it silences the music and effects buses below as
    // well.
    Mixer::MuteBus("bus:/", pVolume == 0);
}
void FMODAudioEmitterRootMgr::SetBuildBgmBusVolume(float pVolume) {
    Mixer::MuteBus("bus:/BGM/BGM_Quarn", pVolume == 0);
}
void FMODAudioEmitterRootMgr::SetMatchBgmBusVolume(float pVolume) {
    Mixer::MuteBus("bus:/BGM/BGM_Match", pVolume == 0);
}
void FMODAudioEmitterRootMgr::SetBuildSfxBusVolume(float pVolume) {
    Mixer::MuteBus("bus:/SFX/SFX_Quarn", pVolume == 0);
}
void FMODAudioEmitterRootMgr::SetMatchSfxBusVolume(float pVolume) {
    Mixer::MuteBus("bus:/SFX/SFX_Match", pVolume == 0);
}
float FMODAudioEmitterRootMgr::GetCurVolume() {
    return AudioController::Instance().IsMuteSound ? 0 : 1;
}

// ---- Start

void FMODAudioEmitterRootMgr::OnStart() {
    if (Instance && &*Instance != this) {
        Owner().Destroy();  // the scene was opened again, but the first manager still lives
        return;
    }
    Instance = this;
    // An object with a parent is left to the fate of that parent; one at the root has to ask to
    // outlive the scene.
    if (!Owner().Parent()) {
        Owner().KeepAcrossScenes();
    }
    // The exchange puts -1 back, so a volume is used once and not again by a later manager.
    if (startSetVolume >= 0) {
        SetAllEmitterVolume(std::exchange(startSetVolume, -1));
    }
    // One waiting volume stands for music and sounds, so each is silenced again by its own switch.
    const AudioController& audio = AudioController::Instance();
    if (audio.IsMuteBgm) {
        SetBuildBgmBusVolume(0);
        SetMatchBgmBusVolume(0);
    }
    // With a waiting volume of 1 and muted sounds, SetAllEmitterVolume above has just opened the
    // effects bus of the lands; this closes it again, so it has to come after.
    if (audio.IsMuteSound) {
        SetBuildSfxBusVolume(0);
        SetMatchSfxBusVolume(0);
    }
    for (const auto& [type, buildings] : std::exchange(StartUpdateBuildingAudioEmitterQueue, {})) {
        UpdateTargetQuarnBuildingAudioEmitter(type, buildings);
    }
}

// ---- Volumes

void FMODAudioEmitterRootMgr::SetAllEmitterVolume(float pVolume) {
    // A running routine reads targetVolume at each step, so a new target bends it without a second
    // routine. While the owner is inactive only the target is noted, and OnEnable catches up.
    targetVolume = pVolume;
    if (Owner().Active() && !IsRunning(volumeTransitionRoutine)) {
        volumeTransitionRoutine = StartRoutine(ChangeVolume());
    }
    // The bus switches at once, while the emitters take the length of the transition.
    SetBuildSfxBusVolume(pVolume);
}

void FMODAudioEmitterRootMgr::OnEnable() {
    // Before any volume is set both values are -1, so nothing starts.
    if (CurrentVolume != targetVolume) {  // changed while this was switched off, or as it was
        volumeTransitionRoutine = StartRoutine(ChangeVolume());
    }
}

Engine::Task<> FMODAudioEmitterRootMgr::ChangeVolume() {
    // CurrentVolume may still be -1. Clamped, a first change to 1 starts at 0 and stands at 0.5
    // halfway; unclamped, it would be only at 0 by then.
    const float start = std::clamp(CurrentVolume, 0.0f, 1.0f);
    const auto step = [&](float pShare) {
        // At a share of 1 std::lerp gives exactly the target, so OnEnable's comparison can find
        // the two equal.
        CurrentVolume = std::lerp(start, targetVolume, pShare);
        OnSetVolume(CurrentVolume);
        SetBgmEmitterVolume(CurrentVolume);
    };
    co_await Engine::Over(volumeSmoothTime, step);
}

void FMODAudioEmitterRootMgr::SetBgmEmitterVolume(float pVolume) {
    if (mQuarnBgm.Object) {
        OnUpdateBgmVolume(pVolume);
    }
}

// ---- The land that is shown

std::string FMODAudioEmitterRootMgr::PathOf(QuarnType pType) {
    // Number 101 gives "template_audioemitter_quarn101audioemitternode"; the map uses "mapquarn"
    // in that place. Empty, or a number such as 50, gives an empty path, and the callers then load
    // nothing.
    const std::string name = pType == QuarnType::MapQuarn ? "mapquarn"
                             : pType >= QuarnType::Quarn100 && pType <= QuarnType::Quarn130
                                 ? "quarn" + std::to_string(static_cast<int>(pType))
                                 : "";
    return name.empty() ? "" : "template_audioemitter_" + name + "audioemitternode";
}

FMODAudioEmitterRootMgr::Node FMODAudioEmitterRootMgr::Load(const std::string& pPath) {
    Engine::SceneObject* object = ZelDriver::GlobalResSvc->Instantiate(pPath, {&Owner()});
    // Object and Emitters can differ: a template without a QuarnFmodAECtrl gives a node that has
    // only the first.
    return {object, object ? object->Get<QuarnFmodAECtrl>() : nullptr};
}

void FMODAudioEmitterRootMgr::Node::Release() {
    if (Object) {
        ZelDriver::GlobalResSvc->ReleaseInstance(Object);
    }
    *this = {};
}

void FMODAudioEmitterRootMgr::OnLoadQuarnAudioEmitter(QuarnType pType) {
    if (pType == QuarnType::Empty) {
        return;
    }
    // Set even when no node is loaded, since GetCurQuarnBuildingList looks up its list by it.
    CurQuarnType = pType;
    if (const std::string path = PathOf(pType); !path.empty() && !mQuarn.Emitters) {
        // Without Emitters the node may still hold an Object, which has to be released before it
        // is overwritten.
        mQuarn.Release();
        mQuarn = Load(path);
    }
}

void FMODAudioEmitterRootMgr::OnRemoveQuarnAudioEmitterNode() {
    mQuarn.Release();
    RemoveBgmEmitter();
}

void FMODAudioEmitterRootMgr::OnPlayQuarnBgmEmitter(QuarnType pType) {
    if (const std::string path = PathOf(pType); !path.empty() && !mQuarnBgm.Emitters) {
        mQuarnBgm.Release();
        mQuarnBgm = Load(path + "_bgm");
    }
}

void FMODAudioEmitterRootMgr::RemoveBgmEmitter() {
    mQuarnBgm.Release();
}

void FMODAudioEmitterRootMgr::OnPlayerBgm() {
    AudioController& audio = AudioController::Instance();
    // Before any volume is set CurrentVolume is -1, which opens the bus just as 1 does.
    SetBuildBgmBusVolume(audio.IsMuteBgm ? 0 : CurrentVolume);
    if (mQuarnBgm.Emitters) {
        OnBgmPlayAction();
    } else {
        audio.PlayBgm(Tolvar::Bgm::Quarn_2);
    }
}

void FMODAudioEmitterRootMgr::UpdateTargetQuarnBuildingAudioEmitter(QuarnType, const std::vector<int>& pBuildingIds) {
    // The type is not looked at: the ids go to all listening emitters, and each building searches
    // them for its own.
    if (mQuarn.Object) {
        OnUpdateBuildingAudioEmitter(pBuildingIds);
    }
}

void FMODAudioEmitterRootMgr::AddStartUpdateBuildingAudioEmitterList(QuarnType pType, std::vector<int> pBuildingIds) {
    StartUpdateBuildingAudioEmitterQueue.push_back({pType, std::move(pBuildingIds)});
}

void FMODAudioEmitterRootMgr::UpdateTargetQuarnPortPlayState(QuarnType pType, bool pState) {
    if (pType != QuarnType::Empty && mQuarn.Emitters) {
        mQuarn.Emitters->UpdatePortAudioPlayState(pState);
    }
}

void FMODAudioEmitterRootMgr::UpdateTargetQuarnPortPos(QuarnType pType, const glm::vec3& pPosition) {
    if (pType != QuarnType::Empty && mQuarn.Emitters) {
        mQuarn.Emitters->UpdatePortAudioPos(pPosition);
    }
}

std::vector<int64_t> FMODAudioEmitterRootMgr::GetCurQuarnBuildingList() const {
    const auto buildings = quarnIDMap.find(CurQuarnType);
    return buildings == quarnIDMap.end() ? std::vector<int64_t>() : buildings->second;
}

}  // namespace QsFMOD
