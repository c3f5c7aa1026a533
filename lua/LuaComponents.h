#pragma once

#include "engine/async/Task.h"
#include "engine/scene/Component.h"
#include "lua/LuaValues.h"

namespace Tolvar {

/// Calls a function of a script at the end of every frame until it returns nil. It may return another such function,
/// which then runs to its end first, or {seconds = 2} to be left alone that long.
Engine::Task<> LuaRoutine(Engine::ScriptRef pRoutine);

class DigItemLuaRoutineRunner : public Engine::Component {
public:
    void StartLuaRoutine(Engine::ScriptRef pRoutine) { StartRoutine(LuaRoutine(std::move(pRoutine))); }
};

/// Tells a script's table when its object appears and disappears: OnShwo() and OnHide().
class LuaComponent : public Engine::Component {
public:
    void SetLuaTable(Engine::ScriptRef pTable) { mLuaTable = std::move(pTable); }
    /// Lets go of the table; for the script that gave it.
    void OnDestory() { mLuaTable = {}; }
    void OnEnable() override { mLuaTable.Find("OnShwo").Send(); }
    void OnDisable() override { mLuaTable.Find("OnHide").Send(); }

private:
    Engine::ScriptRef mLuaTable;
};

/// What a script does with a scene that has loaded, for SceneMgr: it gets a function to call when it is done.
Engine::Task<> LuaSceneCommand(Engine::ScriptRef pCallBack);

/// The file DebugFile/DebugLua.lua in the persistent folder, for developers; made empty when there is none.
std::string GetLuaFileContent();

}  // namespace Tolvar
