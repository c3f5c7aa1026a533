/*
 * Registers each component class under the name that templates use. The two can differ, as with
 * "Line" for LineRenderer or "Particles" for ParticleSystem, so changing a string here changes
 * what templates must say.
 */
#include "engine/render/Camera.h"
#include "engine/render/Lines.h"
#include "engine/render/Mesh.h"
#include "engine/render/Particles.h"
#include "engine/render/Sprite.h"
#include "engine/render/Text.h"

namespace Engine {

void RegisterRenderers() {
    RegisterComponent<Camera>("Camera");
    RegisterComponent<LineRenderer>("Line");
    RegisterComponent<MeshRenderer>("Mesh");
    RegisterComponent<ParticleForceField>("ParticleForceField");
    RegisterComponent<ParticleSystem>("Particles");
    RegisterComponent<SpriteRenderer>("Sprite");
    RegisterComponent<SpriteMask>("SpriteMask");
    RegisterComponent<TextRenderer>("Text");
    RegisterComponent<TrailRenderer>("Trail");
}

}  // namespace Engine
