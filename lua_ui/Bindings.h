#pragma once

namespace ZelFramework::Core {

/// Makes the components of windows known to templates, and to scripts what they need for windows and texts: the part of
/// LuaHelper that opens, closes and orders windows, LuaUIMgr and Localization. To be called before LuaMgr starts.
void RegisterLuaUi();

}  // namespace ZelFramework::Core
