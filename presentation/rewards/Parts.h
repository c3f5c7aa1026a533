#pragma once

#include "engine/async/Task.h"
#include "engine/scene/SceneObject.h"

#include <functional>

namespace Engine {
class Sprite;
}

/// What shows and flights have in common.
namespace Tolvar {

/// A picture by the name of its file; nobody misses one without a name.
std::shared_ptr<Engine::Sprite> LoadSprite(const std::string& pName);

/// Anywhere in a circle.
glm::vec3 GetRandomPos(const glm::vec3& pCenter, float pRadius);

/// Calls pStep after a delay with the share of the time, from 0 to 1.
Engine::Task<> Over(float pDelay, float pDuration, std::function<void(float pShare)> pStep);

}  // namespace Tolvar
