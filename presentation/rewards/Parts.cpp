#include "presentation/rewards/Parts.h"

#include "engine/async/Wait.h"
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
    const auto [x, y] = Engine::Random::InsideUnitCircle();
    return pCenter + glm::vec3(x, y, 0) * pRadius;
}

Engine::Task<> Over(float pDelay, float pDuration, std::function<void(float)> pStep) {
    constexpr float ShortestDelay = 0.001f;
    if (pDelay > ShortestDelay) {
        co_await Engine::Seconds(pDelay);
    }
    co_await Engine::Over(pDuration, std::move(pStep));
}

}  // namespace Tolvar
