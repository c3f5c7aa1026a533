#pragma once

namespace Engine {
class Script;
}

namespace Tolvar {

/// Offers scripts what they can do with levels and the board: a part of LuaHelper.
void BindLevels(Engine::Script& pScript);

}  // namespace Tolvar
