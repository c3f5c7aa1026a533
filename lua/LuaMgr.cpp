/*
 * Runs the script environment from start to end. Init runs the offered bindings, loads the scripts
 * and keeps references to their entry functions, which frame updates and messages then call; a
 * binding offered later is not run by it. HasInit and InitDone must both be set for updates to
 * reach scripts. A failed start clears only HasInit, so updates stay off and Init does not try
 * again. DisposeLuaEnv comes last, after Dispose.
 */
#include "lua/LuaMgr.h"

#include "engine/assets/Assets.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "framework/logging/HLog.h"
#include "lua/Bindings.h"
#include "platform/TqReporter.h"
#include "resources/IResService.h"
#include "telemetry/launch/LaunchTrackerMgr.h"
#include "telemetry/logcollect/TqCollecterMgr.h"

#include <algorithm>

using ZelFramework::Core::IResService;

namespace Tolvar {
namespace {

constexpr double GC_INTERVAL = 5;  // seconds

// A static inside the function is built on first use, so modules may call Offer even while globals
// are still being initialised.
std::vector<LuaMgr::Binding>& Bindings() {
    static std::vector<LuaMgr::Binding> sBindings = {BindValues,  BindScene,         BindServices,
                                                     BindHelpers, BindObjectHelpers, BindDownloads,
                                                     BindServer,  BindPlatform,      BindTelemetry};
    return sBindings;
}

}  // namespace

void LuaMgr::Offer(Binding pBinding) {
    if (std::ranges::find(Bindings(), pBinding) == Bindings().end()) {
        Bindings().push_back(pBinding);
    }
}

void LuaMgr::Init() {
    if (HasInit || InitDone) {  // also after a start that failed: there is only one environment
        return;
    }
    const LaunchTrackerMgr::Stage stage(LaunchTrackerStage::InitLuaMgr);
    HasInit = true;
    mLastGcTime = 0;
    LuaEnv = std::make_unique<Engine::Script>();
    LuaEnv->SetLoader(&CustomLoader);
    // Checks the environment because the function can be asked after DisposeLuaEnv; it then
    // answers 0.
    Tq::TqCollecterMgr::LuaMemoryKb = [] { return LuaEnv ? LuaEnv->MemoryKb() : size_t{0}; };
    SDKMgr::ToScripts = [this](const std::string& pJson) { OnSDKCall(pJson); };
    for (Binding binding : Bindings()) {
        binding(*LuaEnv);
    }
    // Names missing here are found among the globals, while what is set here, such as self, stays
    // out of them.
    LuaDriverEnv = LuaEnv->NewTable();
    LuaEnv->Inherit(LuaDriverEnv, LuaEnv->Globals());
    LuaEnv->Class<LuaMgr>("LuaMgr");
    LuaDriverEnv.Set("self", this);

    DoOfStart([] {
        LuaEnv->Run("require 'TqReporter'", "chunk");
        LuaEnv->Run("require 'GMHelper'", "chunk");
        LuaEnv->Run("require 'LuaDriver'", "chunk");
        Find("Init").Call();
    });
    // Looked up only now because the scripts loaded above define them.
    mLuaUpdate = Find("Update");
    mLuaDispose = Find("Dispose");
    mLuaSDKCall = Find("SDKCall");
    mLuaApplicationPause = Find("ApplicationPause");
    InitDone = true;
}

void LuaMgr::DoOfStart(const std::function<void()>& pPart) {
    // Skipping the later parts also keeps OnStartFailed from being told twice.
    if (!HasInit) {
        return;  // an earlier one has failed
    }
    try {
        pPart();
    } catch (const Engine::ScriptError& error) {
        HasInit = false;
        ZelFramework::HLog::Error("Load LuaDriver error!\nexception:{0}", error.what());
        TqReporter::Report("Load LuaDriver error!", error.what());
        Engine::Call(OnStartFailed, error.what());
    }
}

void LuaMgr::OnLandDataDownLoadInit(const std::function<void()>& pCallBack, float pStartProgress, float pCanAdd) {
    DoOfStart([&] { Find("LandDataDownLoadInit").Call(pCallBack, pStartProgress, pCanAdd); });
}

void LuaMgr::OnEngineUpdate() {
    if (!HasInit || !InitDone) {
        return;
    }
    mLuaUpdate.Send();
    // With the last step at 100, a frame at 104.9 does nothing and one at 105 collects, and the
    // next five seconds count from there.
    if (Engine::Clock::Time() - mLastGcTime >= GC_INTERVAL) {
        LuaEnv->CollectStep();
        mLastGcTime = Engine::Clock::Time();
    }
}

void LuaMgr::Dispose() {
    // Stands before the early return so that messages are cut off after a failed start too.
    SDKMgr::ToScripts = nullptr;
    if (!HasInit || !InitDone) {
        return;
    }
    // Cleared before the scripts' own Dispose runs, so an update during it would do nothing.
    HasInit = InitDone = false;
    mLuaDispose.Send();
    mLuaUpdate = mLuaDispose = mLuaSDKCall = mLuaApplicationPause = {};
}

void LuaMgr::DisposeLuaEnv() {
    // Released first, since it refers to a table inside the environment that goes next.
    LuaDriverEnv = {};
    LuaEnv = nullptr;
}

std::optional<std::string> LuaMgr::CustomLoader(const std::string& pModule) {
    std::optional<std::string> text = IResService::LoadText(pModule);
    // An empty module counts as a failed load, just like one that is not found.
    if (!text || text->empty()) {
        Engine::Log::Error("Load lua " + pModule + " error!");
        return std::nullopt;
    }
    return text;
}

void LuaMgr::Report(std::string_view pPath, const Engine::ScriptError& pError) {
    Engine::Log::Error(std::string(pPath) + ": " + pError.what());
}

}  // namespace Tolvar
