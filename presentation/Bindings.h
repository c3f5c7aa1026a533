#pragma once

namespace Engine {
class Script;
}

namespace Tolvar {

/// Makes the components of this folder known to templates, and to scripts what they may call. To be called before
/// LuaMgr starts.
void RegisterPresentation();

/// What scripts show rewards with, as LuaHelper.*: things fly to a node or a place and are heard there, the node
/// swells, and a text counts up. With them come the clips of skeletons. A bottom layer of -1 is that of the hall; a
/// sound of 0 is none.
void BindRewards(Engine::Script& pScript);

}  // namespace Tolvar
