#pragma once

#include "engine/scene/SceneObject.h"

#include <memory>
#include <string>

namespace Engine {
class Sprite;
}

/// What shows and flights have in common.
namespace Tolvar {

/// A picture by the name of its file; nobody misses one without a name.
std::shared_ptr<Engine::Sprite> LoadSprite(const std::string& pName);

/// Anywhere in a circle.
glm::vec3 GetRandomPos(const glm::vec3& pCenter, float pRadius);

}  // namespace Tolvar
