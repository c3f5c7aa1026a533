#pragma once

#include "engine/scene/SceneObject.h"

#include <vector>

namespace Tolvar {

/// Makes the home world known to templates and scripts. To be called before LuaMgr starts.
void RegisterWorld();

// What RegisterWorld does for each folder.
void RegisterBuildings();
void RegisterCamera();
void RegisterCharacters();
void RegisterCombinedMeshes();
void RegisterFog();
void RegisterMap();
void RegisterSea();
void RegisterTextureArrays();

/// Gives scripts the nodes of a template as a new list; those that are gone are missing there.
template <class T>
auto Listed(std::vector<Engine::Handle<Engine::SceneObject>> T::*pNodes) {
    return [pNodes](T& pOwner) {
        return std::vector<Engine::SceneObject*>((pOwner.*pNodes).begin(), (pOwner.*pNodes).end());
    };
}

}  // namespace Tolvar
