#include "presentation/rewards/Parts.h"

#include "engine/async/Wait.h"
#include "engine/core/Clock.h"
#include "engine/render/Sprite.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"

using ZelFramework::Core::ZelDriver;

namespace Tolvar {

std::shared_ptr<Engine::Sprite> LoadSprite(const std::string& pName) {
    return pName.empty() ? nullptr : ZelDriver::GlobalResSvc->LoadAsset<Engine::Sprite>(pName);
}

Engine::Task<> Over(float pDelay, float pDuration, std::function<void(float)> pStep) {
    constexpr float ShortestDelay = 0.001f;
    if (pDelay > ShortestDelay) {
        co_await Engine::Seconds(pDelay);
    }
    for (float time = 0; time < pDuration; time += Engine::Clock::DeltaTime()) {
        pStep(time / pDuration);
        co_await Engine::NextFrame();
    }
    pStep(1);
}

}  // namespace Tolvar
