#pragma once

#include <string_view>

namespace Engine {
class SceneObject;
}

/// Copies for lists and grids: of a template by its address, which the pool service lends, or of an object that is
/// there already. Copies of the latter wait, switched off, for their next user, and end with their template.
namespace Orvale::ObjectPool {

/// Null for a missing template.
Engine::SceneObject* Get(std::string_view pAddress, Engine::SceneObject* pParent, bool pWorldPositionStays = false);
Engine::SceneObject* Get(Engine::SceneObject* pTemplate, Engine::SceneObject* pParent,
                         bool pWorldPositionStays = false);

/// Back to where it came from; what is no copy is destroyed, after a delay in seconds.
void Put(Engine::SceneObject* pObject, float pDelay = 0);

}  // namespace Orvale::ObjectPool
