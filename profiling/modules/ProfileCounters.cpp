#include "profiling/modules/ProfileCounters.h"

#include "engine/render/Display.h"
#include "lua/LuaMgr.h"

#include <malloc.h>

namespace GamePerformanceProfiling {
namespace {

template <auto Counter>
int64_t OfLastFrame() {
    return Engine::Display::LastFrame().*Counter;
}

int64_t ScriptMemory() {
    return Tolvar::LuaMgr::LuaEnv ? static_cast<int64_t>(Tolvar::LuaMgr::LuaEnv->MemoryKb()) * 1024 : 0;
}

}  // namespace

ZelFramework::OrderedMap<std::string, std::function<int64_t()>>& ProfileCounters() {
    using Picture = Engine::Display::Statistics;
    static ZelFramework::OrderedMap<std::string, std::function<int64_t()>> sCounters = {
        {"Draw Calls Count", OfLastFrame<&Picture::DrawCalls>},
        {"SetPass Calls Count", OfLastFrame<&Picture::MaterialChanges>},
        {"Triangles Count", OfLastFrame<&Picture::Triangles>},
        {"Vertices Count", OfLastFrame<&Picture::Vertices>},
        {"Total Reserved Memory",
         [] {
             const struct mallinfo2 heap = mallinfo2();
             return static_cast<int64_t>(heap.arena + heap.hblkhd);
         }},
        {"Total Used Memory",
         [] {
             const struct mallinfo2 heap = mallinfo2();
             return static_cast<int64_t>(heap.uordblks + heap.hblkhd);
         }},
        {"GC Used Memory", ScriptMemory},
        {"GC Reserved Memory", ScriptMemory},
    };
    return sCounters;
}

}  // namespace GamePerformanceProfiling
