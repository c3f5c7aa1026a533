#include "engine/render/Camera.h"
#include "engine/render/Mesh.h"
#include "engine/render/Sprite.h"

namespace Engine {

void RegisterRenderers() {
    RegisterComponent<Camera>("Camera");
    RegisterComponent<MeshRenderer>("Mesh");
    RegisterComponent<SpriteRenderer>("Sprite");
    RegisterComponent<SpriteMask>("SpriteMask");
}

}  // namespace Engine
