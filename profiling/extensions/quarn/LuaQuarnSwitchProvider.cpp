/*
 * Answers questions about the land and gives orders to it by calling methods of a global Lua
 * table. Each call finds the table, loading its script if it is not there yet, then finds the
 * method and wraps what it returns in a fresh table under "answer". The public methods read typed
 * values from that wrapper and put defaults in place of missing fields. A missing environment,
 * table or method is thrown as an exception, which only TryGetQuarnState turns into an empty
 * result.
 */
#include "profiling/extensions/quarn/LuaQuarnSwitchProvider.h"

#include "lua/LuaMgr.h"

namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter {
namespace {

using Engine::ScriptRef;
using Tolvar::LuaMgr;

constexpr const char* Bridge = "QuarnPerformanceAuditBridge";

ScriptRef RequireBridge() {
    if (!LuaMgr::LuaEnv) {
        throw std::logic_error("Quarn switch requires the Lua environment to be initialized.");
    }
    // Looked up on every call instead of being kept, so a table that has been replaced in the
    // globals is picked up.
    ScriptRef bridge = LuaMgr::LuaEnv->Globals().Find(Bridge);
    if (!bridge) {
        LuaMgr::LuaEnv->Run("require 'QuarnPerformanceAuditBridge'", Bridge);
        // Running the script is expected to set the global, hence the second look.
        bridge = LuaMgr::LuaEnv->Globals().Find(Bridge);
    }
    return bridge ? bridge : throw std::runtime_error("QuarnPerformanceAuditBridge is not available.");
}

/// A table with the result as "answer", whatever that is.
template <class... Args>
ScriptRef Call(const char* pMethod, const Args&... pArgs) {
    const ScriptRef method = RequireBridge().Find(pMethod);
    if (!method) {
        throw std::runtime_error("Quarn bridge method '" + std::string(pMethod) + "' is missing.");
    }
    const ScriptRef result = LuaMgr::LuaEnv->NewTable();
    // The wrapper lets callers read any kind of result, be it a number, a bool or a table, by the
    // same typed Get.
    result.Set("answer", method.Call<ScriptRef>(pArgs...));
    return result;
}
ScriptRef CallTable(const char* pMethod) {
    const ScriptRef result = Call(pMethod);
    // Only tests that the answer reads as a table; the wrapper is what is returned, so callers
    // still begin their paths with "answer".
    if (!result.Get<std::vector<ScriptRef>>("answer")) {
        throw std::runtime_error("Quarn bridge method '" + std::string(pMethod) + "' did not return a table.");
    }
    return result;
}
template <class Argument>
bool CallBool(const char* pMethod, Argument pArgument) {
    // An answer that does not read as a bool counts as false, whereas a missing method throws.
    return Call(pMethod, pArgument).template Get<bool>("answer").value_or(false);
}

}  // namespace

std::vector<QuarnInfo> LuaQuarnSwitchProvider::GetQuarnCatalog() {
    std::vector<QuarnInfo> catalog;
    // Held in a variable so that the entries outlive the loop; CallTable has already made sure
    // that there is a value.
    const std::optional entries = CallTable("GetQuarnCatalog").Get<std::vector<ScriptRef>>("answer");
    for (const ScriptRef& entry : *entries) {
        catalog.push_back({entry.Get<int>("Id").value_or(0), entry.Get<std::string>("Name").value_or(""),
                           entry.Get<bool>("IsOpen").value_or(false)});
    }
    return catalog;
}

// One script call fills all four fields, so they belong to the same moment. A missing land id
// becomes 0, not the -1 that a default State has.
LuaQuarnSwitchProvider::State LuaQuarnSwitchProvider::GetState() {
    const ScriptRef state = CallTable("GetState");
    const auto isSet = [&](const char* pField) { return state.Get<bool>(pField).value_or(false); };
    return {state.Get<int>("answer.CurrentLandId").value_or(0), isSet("answer.IsSwitching"),
            isSet("answer.LoadComplete"), isSet("answer.FmodLoadComplete")};
}

std::optional<LuaQuarnSwitchProvider::State> LuaQuarnSwitchProvider::TryGetQuarnState() {
    try {
        return GetState();
    } catch (const std::exception&) {
        return std::nullopt;
    }
}

bool LuaQuarnSwitchProvider::SwitchQuarn(int pLandId) {
    return CallBool("SwitchQuarn", pLandId);
}
bool LuaQuarnSwitchProvider::PrepareFullProgress(int pLandId) {
    return CallBool("PrepareFullProgress", pLandId);
}
bool LuaQuarnSwitchProvider::FocusQuarn(int pLandId) {
    return CallBool("FocusQuarn", pLandId);
}
bool LuaQuarnSwitchProvider::SetCameraMoveEnabled(bool pEnabled) {
    return CallBool("SetCameraMoveEnabled", pEnabled);
}

}  // namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter
