/*
 * Loads sprites by name through the global resource service, giving null for an empty name, and
 * picks random points around a centre.
 */
#include "presentation/rewards/Parts.h"

#include "engine/core/Random.h"
#include "engine/render/Sprite.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"

using ZelFramework::Core::ZelDriver;

namespace Tolvar {

std::shared_ptr<Engine::Sprite> LoadSprite(const std::string& pName) {
    return pName.empty() ? nullptr : ZelDriver::GlobalResSvc->LoadAsset<Engine::Sprite>(pName);
}

glm::vec3 GetRandomPos(const glm::vec3& pCenter, float pRadius) {
    // The offset lies in the xy plane, so the result keeps the z of pCenter.
    const auto [x, y] = Engine::Random::InsideUnitCircle();
    return pCenter + glm::vec3(x, y, 0) * pRadius;
}

}  // namespace Tolvar
