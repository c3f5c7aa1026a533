#pragma once

#include "framework/core/Contracts.h"
#include "lua/LuaValues.h"

#include <memory>

namespace Tolvar {

/// The one script environment. Scripts own most windows, the player's progress and the logic of events; modules offer
/// them functions and classes before it starts:
///
///     LuaMgr::Offer([](Engine::Script& pScript) { pScript.Function("LuaHelper.GetStep", &GetStep); });
///
/// C++ calls what scripts define by its path. A missing function does nothing and answers with 0, false or "", and so
/// does one that fails, with a line in the log:
///
///     int streak = LuaMgr::Call<int>("LevelMgr.GetCurWinStreak");
class LuaMgr : public ZelFramework::Core::IManager, public ZelFramework::Core::IEngineUpdate {
public:
    /// What scripts see: there from Init() until DisposeLuaEnv(), which comes after all managers have ended.
    static inline std::unique_ptr<Engine::Script> LuaEnv;
    /// Where C++ looks for what scripts define; whatever it lacks is looked up among the globals.
    static inline Engine::ScriptRef LuaDriverEnv;

    using Binding = void (*)(Engine::Script& pScript);
    /// Twice is once.
    static void Offer(Binding pBinding);

    static Engine::ScriptRef Find(std::string_view pPath) { return LuaDriverEnv.Find(pPath); }
    template <class Result = void, class... Args>
    static Result Call(std::string_view pPath, const Args&... pArgs) {
        try {
            return Find(pPath).template Call<Result>(pArgs...);
        } catch (const Engine::ScriptError& error) {
            Report(pPath, error);
        }
        return Result();
    }

    /// Lists and maps for the parameters of events: scripts get them as tables.
    template <class T>
    static ZelFramework::Value ToValue(const T& pValue) {
        const Engine::ScriptRef holder = LuaEnv->NewTable();
        holder.Set("value", pValue);
        return std::make_shared<Engine::ScriptRef>(holder.Find("value"));
    }

    /// Told once what went wrong when the scripts cannot start; the game cannot go on without them.
    static inline std::function<void(const std::string& pError)> OnStartFailed;

    void Init() override;
    void Dispose() override;
    static void DisposeLuaEnv();

    void OnEngineUpdate() override;
    /// A message of the phone's services.
    void OnSDKCall(const std::string& pJson) { mLuaSDKCall.Send(pJson); }
    void OnApplicationPause(bool pPaused) { mLuaApplicationPause.Send(pPaused ? 1 : 0); }
    /// The scripts call back when the home world's data is there. Their bar of the start goes on from pStartProgress
    /// and may grow by pCanAdd.
    void OnLandDataDownLoadInit(const std::function<void()>& pCallBack, float pStartProgress, float pCanAdd);

private:
    static std::optional<std::string> CustomLoader(const std::string& pModule);
    static void Report(std::string_view pPath, const Engine::ScriptError& pError);
    void DoOfStart(const std::function<void()>& pPart);

    double mLastGcTime = 0;
    Engine::ScriptRef mLuaUpdate, mLuaDispose, mLuaSDKCall, mLuaApplicationPause;
};

}  // namespace Tolvar
