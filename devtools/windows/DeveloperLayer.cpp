/*
 * Hands out the Test layer of the Lua interface and creates windows in it from templates.
 */
#include "devtools/windows/DeveloperLayer.h"

#include "game/Managers.h"
#include "lua_ui/windows/LuaUIMgr.h"

#include <stdexcept>

namespace Tolvar {

Engine::SceneObject* DeveloperLayer() {
    // Checked first because the layer is reached through this manager, which is null here.
    if (!Managers::LuaUI) {
        throw std::logic_error("there is no interface yet");
    }
    return Managers::LuaUI->GetLayerTrans(ZelFramework::HEnum::UILayer::Test);
}

Engine::SceneObject* OpenInDeveloperLayer(std::string_view pTemplate) {
    return ZelFramework::Core::LuaUIMgr::CreateIn(ZelFramework::HEnum::UILayer::Test, pTemplate);
}

}  // namespace Tolvar
