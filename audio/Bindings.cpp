#include "audio/AudioController.h"
#include "framework/async/Routine.h"
#include "framework/core/ZelDriver.h"
#include "lua/LuaMgr.h"
#include "resources/IResService.h"

namespace Tolvar {
namespace {

AudioController& Audio() {
    return AudioController::Instance();
}

ZelFramework::Core::IResService& Resources() {
    return *ZelFramework::Core::ZelDriver::GlobalResSvc;
}

void Bind(Engine::Script& pScript) {
    pScript.Function("LuaHelper.PlaySound", [](int pSound) { return Audio().PlaySound(pSound); });
    pScript.Function("LuaHelper.StopSound", [](int /*pSound*/, int pPlayId) { Audio().StopSound(pPlayId); });
    pScript.Function("LuaHelper.MuteSound", [](bool pMute) { Audio().MuteSound(pMute); });

    pScript.Function("LuaHelper.PlayBGM", [](int pBgm) { Audio().PlayBgm(pBgm); });
    pScript.Function("LuaHelper.StopBgm", [](int pBgm) { Audio().StopBgm(pBgm); });
    pScript.Function("LuaHelper.StopAllBgm", [] { Audio().StopAllBgm(); });
    pScript.Function("LuaHelper.TargetBgmIsPlaying", [](int pBgm) { return Audio().IsPlayingBgm(pBgm); });
    pScript.Function("LuaHelper.SetAllBgmVolume", [](float pVolume) { Audio().SetAllBgm(pVolume); });
    pScript.Function("LuaHelper.MuteBgm", [](bool pMute) { Audio().MuteBgm(pMute); });

    pScript.Function("LuaHelper.LoadBank", [](const std::string& pPath) { return Resources().LoadBank(pPath); });
    pScript.Function("LuaHelper.LoadBankAsync", [](std::string pPath, std::function<void(std::string)> pDone) {
        ZelFramework::Routine::Wait(Resources().LoadBankAsync(std::move(pPath)), std::move(pDone));
    });
    pScript.Function("LuaHelper.UnloadBank", [](const std::string& pName) { Resources().UnloadBank(pName); });

    pScript.Function("LuaHelper.GetAudioLength",
                     [](int pAudio, bool pIsBgm) { return Audio().GetAudioLength(pAudio, pIsBgm); });
}

}  // namespace

void BindAudio() {
    LuaMgr::Offer(&Bind);
}

}  // namespace Tolvar
