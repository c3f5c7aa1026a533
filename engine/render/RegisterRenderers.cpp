#include "engine/render/Camera.h"
#include "engine/render/Mesh.h"
#include "engine/render/Sprite.h"
#include "engine/render/Text.h"

namespace Engine {

void RegisterRenderers() {
    RegisterComponent<Camera>("Camera");
    RegisterComponent<MeshRenderer>("Mesh");
    RegisterComponent<SpriteRenderer>("Sprite");
    RegisterComponent<SpriteMask>("SpriteMask");
    RegisterComponent<TextRenderer>("Text");
}

}  // namespace Engine
