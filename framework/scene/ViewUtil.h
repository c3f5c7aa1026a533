#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/HConst.h"
#include "framework/core/HEnum.h"

/// Changes an object and all below it, those switched off too. The layer is SceneObject::SetLayerOfTree's.
namespace ZelFramework::Utility::ViewUtil {

/// Orders all renderers, or one kind: SetSortingOrder<Engine::ParticleSystem>(root, 5).
template <std::derived_from<Engine::Renderer> Kind = Engine::Renderer>
void SetSortingOrder(Engine::SceneObject& pRoot, int pSortingOrder) {
    for (Kind* renderer : pRoot.GetAllInChildren<Kind>(true)) {
        renderer->Order = pSortingOrder;
    }
}
/// Orders them above the lowest window of a layer.
inline void SetSortingOrder(Engine::SceneObject& pRoot, HEnum::UILayer pLayer, int pAddOrder) {
    SetSortingOrder(pRoot, HConst::UIConst::LayerOrders[static_cast<size_t>(pLayer)] + pAddOrder);
}
template <std::derived_from<Engine::Renderer> Kind = Engine::Renderer>
void AddSortingOrder(Engine::SceneObject& pRoot, int pAddOrder) {
    for (Kind* renderer : pRoot.GetAllInChildren<Kind>(true)) {
        renderer->Order += pAddOrder;
    }
}

/// Takes the colours from the pictures of the interface, or gives them back. Touches go through them from then on,
/// either way.
void SetGrayEnabled(Engine::SceneObject& pRoot, bool pIsGray);

}  // namespace ZelFramework::Utility::ViewUtil
