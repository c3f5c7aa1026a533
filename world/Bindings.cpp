/*
 * Registers physics, three components under the names given here, and then whatever each folder's
 * own function adds.
 */
#include "world/Bindings.h"

#include "engine/physics/PhysicsWorld.h"
#include "world/animator_override/AnimatorOverride.h"
#include "world/gpu_animation/GPUAnimationManager.h"

namespace Tolvar {

void RegisterWorld() {
    Engine::RegisterPhysics();
    // The string is the registered name, kept apart from the C++ type, so renaming the class need
    // not change it.
    Engine::RegisterComponent<AnimatorOverrideTool::AnimatorOverrideBehaviour>("AnimatorOverrideBehaviour");
    Engine::RegisterComponent<GPUAnimationLib::GPUAnimationComponent>("GPUAnimationComponent");
    Engine::RegisterComponent<GPUAnimationLib::GPUAnimationManager>("GPUAnimationManager");
    RegisterMap();
    RegisterBuildings();
    RegisterCamera();
    RegisterSea();
    RegisterFog();
    RegisterCharacters();
    RegisterTextureArrays();
    RegisterCombinedMeshes();
}

}  // namespace Tolvar
