#pragma once

#include <string>

namespace Engine {
class SceneObject;
class Script;
}  // namespace Engine

/// Effects of the interface, seen above what the player looks at. Scripts have them as LuaHelper.PlayUISparkle(node,
/// order) and its like.
namespace Tolvar::Eliminate::UIEffectApi {

/// Begins to play. Null for a missing template; PoolExtends takes it back. The order is added to that of its particles.
Engine::SceneObject* Spawn(const std::string& pTemplate, Engine::SceneObject* pParent, int pAddOrder);

void Bind(Engine::Script& pScript);

}  // namespace Tolvar::Eliminate::UIEffectApi
