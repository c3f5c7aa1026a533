/*
 * Opens sounds, music, the emitters of the home world and vibration to Lua scripts, and registers
 * the components of audio by name. BindAudio() is the entry: it registers the components and hands
 * three binding functions to LuaMgr, each of which fills the Engine::Script it is given. The bound
 * functions find their controller, manager or service when a script calls them, not when they are
 * bound. Those under LuaHelper that need the emitter manager check that it exists.
 */
#include "audio/AudioConst.h"
#include "audio/AudioController.h"
#include "audio/FMODAudioEmitterRootMgr.h"
#include "audio/FMODEmitterExpend.h"
#include "audio/QuarnFmodAECtrl.h"
#include "audio/haptics/HapticController.h"
#include "audio/haptics/QsVibratorManager.h"
#include "audio/haptics/VibrationsManager.h"
#include "framework/async/Routine.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/QsDebug.h"
#include "ids/SoundIds.h"
#include "lua/LuaEnum.h"
#include "lua/LuaMgr.h"
#include "resources/IResService.h"

using Haptics::HapticController;
using Haptics::VibrationsManager;
using QsFMOD::FMODAudioEmitterRootMgr;
using QsFMOD::QuarnType;
using ZelFramework::Core::ZelDriver;

namespace {

/// The key of a table of lands: what is no number stands for the map.
struct LandKey {
    QuarnType Type;
    // std::map needs an order for its keys; the land alone decides it, so keys with the same land
    // are one key.
    bool operator<(const LandKey& pOther) const { return Type < pOther.Type; }
};

}  // namespace

template <>
struct Engine::ScriptValue<LandKey> {
    // Accepts whatever the key is, so that a table with a key that is no land is not refused.
    // Read() then turns such a key into MapQuarn, and several of them in one table meet under that
    // one key.
    static bool Is(lua_State*, int) { return true; }
    static LandKey Read(lua_State* pState, int pIndex) {
        using Land = ScriptValue<QuarnType>;
        return {Land::Is(pState, pIndex) ? Land::Read(pState, pIndex) : QuarnType::MapQuarn};
    }
};

namespace Tolvar {
namespace {

// Asked for at each call, so the functions below hold no pointer to the controller.
AudioController& Audio() {
    return AudioController::Instance();
}

// The service must be there when a script calls, though not yet when the functions are bound.
ZelFramework::Core::IResService& Resources() {
    return *ZelDriver::GlobalResSvc;
}

/// The length in seconds; 0 for an unknown id.
float GetAudioLength(int pAudio, bool pIsBgm) {
    // The cast gives both branches a common type, since pointers to the two kinds of configuration
    // do not convert to each other. For a sound of a group a member is drawn at each call, so the
    // length may be that of another member than the one played.
    const AudioItemConfig* config = pIsBgm ? static_cast<const AudioItemConfig*>(AudioConst::GetBgmConfig(pAudio))
                                           : AudioConst::GetSoundConfig(pAudio);
    return config ? config->Length : 0;
}

void BindSounds(Engine::Script& pScript) {
    BindEnum<Sound::Id>(pScript, "Sound");
    BindEnum<Bgm::Id>(pScript, "Bgm");
    // Returns the number of the play, which the script has to keep for StopSound, or -1 if nothing
    // was started.
    pScript.Function("LuaHelper.PlaySound", [](int pSound) { return Audio().PlaySound(pSound); });
    pScript.Function("LuaHelper.StopSound", [](int pSound, int pPlayId) { Audio().StopSound(pSound, pPlayId); });
    pScript.Function("LuaHelper.MuteSound", [](bool pMute) { Audio().MuteSound(pMute); });
    pScript.Function("LuaHelper.MuteSoundWithoutFMOD", [](bool pMute) { Audio().MuteSoundWithoutFMOD(pMute); });

    // Returns nothing to the script, unlike PlaySound: music is stopped by its own id, as it has
    // at most one item at a time.
    pScript.Function("LuaHelper.PlayBGM", [](int pBgm) { Audio().PlayBgm(pBgm); });
    pScript.Function("LuaHelper.StopBgm", [](int pBgm) { Audio().StopBgm(pBgm); });
    pScript.Function("LuaHelper.StopAllBgm", [] { Audio().StopAllBgm(); });
    pScript.Function("LuaHelper.TargetBgmIsPlaying", [](int pBgm) { return Audio().TargetBgmIsPlaying(pBgm); });
    // Reaches the buses and the events only. Items that are playing and the flag IsMuteBgm stay as
    // they are, whereas MuteBgm changes them as well.
    pScript.Function("LuaHelper.SetAllBgmVolume", [](float pVolume) { Audio().SetAllBgm(pVolume); });
    pScript.Function("LuaHelper.MuteBgm", [](bool pMute) { Audio().MuteBgm(pMute); });
    pScript.Function("LuaHelper.GetAudioLength", &GetAudioLength);

    pScript.Function("LuaHelper.LoadBank", [](const std::string& pPath) { return Resources().LoadBank(pPath); });
    // The path and the callback are taken by value and moved on, because loading may end after
    // this call has returned.
    pScript.Function("LuaHelper.LoadBankAsync", [](std::string pPath, std::function<void(std::string)> pDone) {
        ZelFramework::Routine::Wait(Resources().LoadBankAsync(std::move(pPath)), std::move(pDone));
    });
    pScript.Function("LuaHelper.UnloadBank", [](const std::string& pName) { Resources().UnloadBank(pName); });
}

using BuildingMap = std::optional<std::map<LandKey, std::vector<int64_t>>>;
// Serves both the method of the manager and the function of LuaHelper. A missing map counts as an
// empty one, and lands that the map does not name are left untouched.
void SetQuarnBuildingMap(FMODAudioEmitterRootMgr& pManager, const BuildingMap& pMap) {
    for (const auto& [land, buildings] : pMap.value_or(BuildingMap::value_type())) {
        pManager.SetQuarnBuildings(land.Type, buildings);
    }
}

/// The sounds of the home world.
void BindEmitters(Engine::Script& pScript) {
    using Manager = FMODAudioEmitterRootMgr;
    auto manager = pScript.Class<Manager, Engine::Component>("FMODAudioEmitterRootMgr");
    manager.Function("Instance", [] { return static_cast<Manager*>(Manager::Instance); })
        .Field("LoadFModFinish", &Manager::LoadFModFinish)
        .Field("LoadBgmFModFinish", &Manager::LoadBgmFModFinish)
        .Method("OnSetLoadFModFinish", [](Manager& pManager, bool pIs) { pManager.LoadFModFinish = pIs; })
        .Method("OnSetLoadBgmFModFinish", [](Manager& pManager, bool pIs) { pManager.LoadBgmFModFinish = pIs; })
        .Method("SetAllEmitterVolume", &Manager::SetAllEmitterVolume)
        .Method("SetBgmEmitterVolume", &Manager::SetBgmEmitterVolume)
        .Method("OnLoadQuarnAudioEmitter", &Manager::OnLoadQuarnAudioEmitter)
        .Method("OnRemoveQuarnAudioEmitterNode", &Manager::OnRemoveQuarnAudioEmitterNode)
        .Method("OnPlayQuarnBgmEmitter", &Manager::OnPlayQuarnBgmEmitter)
        .Method("RemoveBgmEmitter", &Manager::RemoveBgmEmitter)
        .Method("OnPlayerAllEmitter", &Manager::OnPlayerAllEmitter)
        .Method("OnPlayerBgm", &Manager::OnPlayerBgm)
        .Method("UpdateTargetQuarnBuildingAudioEmitter", &Manager::UpdateTargetQuarnBuildingAudioEmitter)
        .Method("UpdateTargetQuarnPortPlayState", &Manager::UpdateTargetQuarnPortPlayState)
        .Method("UpdateTargetQuarnPortPos",
                [](Manager& pManager, QuarnType pType, float pX, float pY, float pZ) {
                    // The method takes three single numbers and the function of the same name in
                    // LuaHelper takes a vector; both end in the same call.
                    pManager.UpdateTargetQuarnPortPos(pType, {pX, pY, pZ});
                })
        .Method("SetQuarnBuildingMap", &SetQuarnBuildingMap)
        .Field("CurrentVolume", &Manager::CurrentVolume)
        .Method("GetCurVolume", [](Manager&) { return Manager::GetCurVolume(); })
        .Field("CurQuarnType", &Manager::CurQuarnType)
        .Method("GetCurQuarnBuildingList", &Manager::GetCurQuarnBuildingList);

    pScript.Function("LuaHelper.StopAllQuarnAudioEmitter", [] {});
    pScript.Function("LuaHelper.UpdateTargetQuarnBuildingAudioEmitter",
                     [](QuarnType pType, std::vector<int> pBuildingIds) {
                         // Without a manager the update is put on a list kept by the class, so it
                         // is not lost. The functions for ports and for the building map, further
                         // down, drop their call in that case.
                         if (Manager::Instance) {
                             Manager::Instance->UpdateTargetQuarnBuildingAudioEmitter(pType, pBuildingIds);
                         } else {
                             Manager::AddStartUpdateBuildingAudioEmitterList(pType, std::move(pBuildingIds));
                         }
                     });
    pScript.Function("LuaHelper.UpdateTargetQuarnPortAudioPlayState", [](QuarnType pType, bool pState) {
        if (Manager::Instance) {
            Manager::Instance->UpdateTargetQuarnPortPlayState(pType, pState);
        }
    });
    pScript.Function("LuaHelper.UpdateTargetQuarnPortPos", [](QuarnType pType, const glm::vec3& pPosition) {
        if (Manager::Instance) {
            Manager::Instance->UpdateTargetQuarnPortPos(pType, pPosition);
        }
    });
    pScript.Function("LuaHelper.SetQuarnBuildingMap", [](const BuildingMap& pMap) {
        if (Manager::Instance) {
            SetQuarnBuildingMap(*Manager::Instance, pMap);
        }
    });
    // These setters are static and take just a volume, so they need a wrapper to be called as
    // methods on a manager, whose object is then ignored. The wrapper copies the function pointer,
    // as it lives on after this local table is gone.
    const std::pair<const char*, void (*)(float)> buses[] = {{"SetSystemBusVolume", &Manager::SetSystemBusVolume},
                                                             {"SetBuildBgmBusVolume", &Manager::SetBuildBgmBusVolume},
                                                             {"SetMatchBgmBusVolume", &Manager::SetMatchBgmBusVolume},
                                                             {"SetBuildSfxBusVolume", &Manager::SetBuildSfxBusVolume},
                                                             {"SetMatchSfxBusVolume", &Manager::SetMatchSfxBusVolume}};
    for (const auto& [name, set] : buses) {
        manager.Method(name, [set](Manager&, float pVolume) { set(pVolume); });
    }
}

void BindVibrations(Engine::Script& pScript) {
    pScript.Function("LuaHelper.VibratorOneShot", [](int64_t pMilliseconds, int pStrength) {
        // Values from scripts are brought into range first: a duration of -20 becomes 0, a
        // strength of 300 becomes 255 and one of -5 becomes 0. The 0 is written as int64_t because
        // std::max needs both arguments to be of one type.
        Haptics::HapticDevice::Get().OneShot(std::max(pMilliseconds, int64_t{0}), std::clamp(pStrength, 0, 255));
    });
    pScript.Table("LuaHelper").Function("PlayVibrateFromLua", &QsVibratorManager::PlayVibrate);
    pScript.Function("LuaHelper.SetVibrationEnableState", [](bool pState) {
        // The state is a static member, so it can be set whether or not a VibrationsManager
        // exists.
        VibrationsManager::VibrationEnableState = pState;
        ZelFramework::QsDebug::Log(std::string("设置震动开启状态：") + (pState ? "True" : "False"), "Log");
    });
    pScript.Function("LuaHelper.ShowHapticLog", [](bool pShow) { HapticController::showHapticLog = pShow; });
    pScript.Function("LuaHelper.SetOverlayHapticClip",
                     [](bool pOverlay) { HapticController::isOverlayHapticClip = pOverlay; });
}

}  // namespace

void BindAudio() {
    // Templates refer to components by these texts, so a changed text no longer matches the
    // templates that use it, even if the class keeps its name.
    Engine::RegisterComponent<AudioController>("AudioController");
    Engine::RegisterComponent<Engine::AudioListener>("AudioListener");
    Engine::RegisterComponent<Engine::EventEmitter>("EventEmitter");
    Engine::RegisterComponent<Extension::Component::FMODEmitterExpend>("FMODEmitterExpend");
    Engine::RegisterComponent<FMODAudioEmitterRootMgr>("FMODAudioEmitterRootMgr");
    Engine::RegisterComponent<QsFMOD::QuarnFmodAECtrl>("QuarnFmodAECtrl");
    Engine::RegisterComponent<VibrationsManager>("VibrationsManager");
    // No script is at hand here, so the functions are passed on, not called. They are independent
    // of each other: each binds its own names and uses nothing that another has bound.
    LuaMgr::Offer(&BindSounds);
    LuaMgr::Offer(&BindEmitters);
    LuaMgr::Offer(&BindVibrations);
}

}  // namespace Tolvar
