/*
 * Lets script functions run over several frames as coroutines, and reads a script file for
 * debugging.
 */
#include "lua/LuaComponents.h"

#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "lua/LuaMgr.h"

namespace Tolvar {

// The answer picks the wait: a function runs to its end first, {seconds = 2} waits two seconds,
// and the rest wait for the end of the frame.
Engine::Task<> LuaRoutine(Engine::ScriptRef pRoutine) {
    while (const Engine::ScriptRef answer = pRoutine.Call<Engine::ScriptRef>()) {
        if (LuaMgr::Call<std::string>("type", answer) == "function") {
            co_await LuaRoutine(answer);
        } else if (const auto seconds = answer.Get<double>("seconds")) {
            co_await Engine::Seconds(*seconds);
        } else {
            co_await Engine::EndOfFrame();
        }
    }
}

Engine::Task<> LuaSceneCommand(Engine::ScriptRef pCallBack) {
    // Starts as true without a callback, so the wait ends at once. It is shared because the script
    // may keep the finish function longer than this coroutine lives.
    const auto done = std::make_shared<bool>(!pCallBack);
    const std::function<void()> finish = [done] { *done = true; };
    pCallBack.Call(finish);
    const std::function<bool()> isDone = [done] { return *done; };
    co_await Engine::Until(isDone);
}

std::string GetLuaFileContent() {
    const std::filesystem::path file = Engine::Folders::Get().Persistent / "DebugFile" / "DebugLua.lua";
    const std::optional<std::string> text = Engine::ReadFile(file);
    if (text) {
        Engine::Log::Info("content:" + *text);
    } else {
        Engine::WriteFile(file, "");
    }
    Engine::Log::Info("Dv DebugLuaFilePath:" + file.string());
    return text.value_or("");
}

}  // namespace Tolvar
