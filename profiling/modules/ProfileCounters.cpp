/*
 * Keeps one table from counter names to functions that read the current value when called, from
 * the last frame's statistics, the process memory or the Lua environment.
 */
#include "profiling/modules/ProfileCounters.h"

#include "engine/core/Memory.h"
#include "engine/render/Display.h"
#include "lua/LuaMgr.h"

namespace GamePerformanceProfiling {
namespace {

// The member pointer is a template argument, so each statistic gets a plain function of its own.
template <auto Counter>
int64_t OfLastFrame() {
    return Engine::Display::LastFrame().*Counter;
}

int64_t ScriptMemory() {
    // Widened before the multiplication, so that the bytes are computed in 64 bits; without a Lua
    // environment it is 0.
    return Tolvar::LuaMgr::LuaEnv ? static_cast<int64_t>(Tolvar::LuaMgr::LuaEnv->MemoryKb()) * 1024 : 0;
}

}  // namespace

ZelFramework::OrderedMap<std::string, std::function<int64_t()>>& ProfileCounters() {
    using Picture = Engine::Display::Statistics;
    // Built at the first call and returned by reference, so entries that a caller adds stay.
    static ZelFramework::OrderedMap<std::string, std::function<int64_t()>> sCounters = {
        {"Draw Calls Count", OfLastFrame<&Picture::DrawCalls>},
        {"SetPass Calls Count", OfLastFrame<&Picture::MaterialChanges>},
        {"Triangles Count", OfLastFrame<&Picture::Triangles>},
        {"Vertices Count", OfLastFrame<&Picture::Vertices>},
        {"Total Reserved Memory", [] { return Engine::MemoryUse::Now().Data; }},
        {"Total Used Memory", [] { return Engine::MemoryUse::Now().Resident; }},
        {"GC Used Memory", ScriptMemory},
        {"GC Reserved Memory", ScriptMemory},
    };
    return sCounters;
}

}  // namespace GamePerformanceProfiling
