#pragma once

namespace Engine {
class Script;
}

namespace Tolvar {

/// Offers scripts what they can do with scenes, their background, and particles: a part of LuaHelper.
void BindGame(Engine::Script& pScript);

}  // namespace Tolvar
