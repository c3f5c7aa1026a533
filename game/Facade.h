#pragma once

namespace Engine {
class Script;
}

namespace Tolvar {

/// What scripts can do with levels and the board: a part of LuaHelper.
void BindLevels(Engine::Script& pScript);

}  // namespace Tolvar
