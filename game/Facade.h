#pragma once

namespace Engine {
class Script;
}

namespace Tolvar {

// Parts of LuaHelper.

/// What scripts can do with levels and the board, …
void BindLevels(Engine::Script& pScript);
/// … with scenes, their background, and particles.
void BindScenery(Engine::Script& pScript);

}  // namespace Tolvar
