#pragma once

namespace Engine {
class SceneObject;
}

/// Effects at the place of a node. Pieces arrive in swarms, so of those that come together some play only once. Scripts
/// have the first three as LuaHelper.PlayUISparkle(node, order) and its like.
namespace Tolvar::Eliminate::UIEffectApi {

// The order is added to that of the particles.
void PlaySparkle(const Engine::SceneObject& pParent, int pAddOrderInLayer);
void PlayGoalComplete(const Engine::SceneObject& pParent, int pAddOrderInLayer);
void PlayChargePop(const Engine::SceneObject& pParent, int pAddOrderInLayer);
/// pOrderInLayer takes the place of the particles' own order.
void PlayCoinBomb(const Engine::SceneObject& pParent, int pOrderInLayer);

}  // namespace Tolvar::Eliminate::UIEffectApi
