#pragma once

namespace Engine {
class Script;
}

namespace Tolvar {

/// Makes the components of this folder known to templates, and to scripts what they may call. To be called before LuaMgr
/// starts.
void RegisterWidgets();

void BindLists(Engine::Script& pScript);
void BindTables(Engine::Script& pScript);
void BindWidgets(Engine::Script& pScript);

}  // namespace Tolvar
