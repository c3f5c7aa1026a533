#pragma once

namespace Engine {
class Script;
}

namespace ZelFramework::Core {

/// The part of LuaHelper that opens, closes and orders windows, and the class LuaUIMgr.
void BindWindows(Engine::Script& pScript);

}  // namespace ZelFramework::Core
