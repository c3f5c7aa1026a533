/*
 * Hands one gray material to the pictures under a root, or null to take it away, and stops them
 * from catching touches.
 */
#include "framework/scene/ViewUtil.h"

#include "engine/ui/Graphics.h"

namespace ZelFramework::Utility::ViewUtil {

void SetGrayEnabled(Engine::SceneObject& pRoot, bool pIsGray) {
    const auto material = pIsGray ? Engine::Material::FromShader("Custom/Gray") : nullptr;
    for (Engine::Picture* picture : pRoot.GetAllInChildren<Engine::Picture>(true)) {
        picture->Material = material;
        picture->RaycastTarget = false;
    }
}

}  // namespace ZelFramework::Utility::ViewUtil
