#pragma once

namespace Engine {
class Script;
}

namespace Tolvar {

/// What scripts can do with the developers' tools.
void BindDevTools(Engine::Script& pScript);

}  // namespace Tolvar
