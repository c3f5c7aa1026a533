#pragma once

#include "engine/async/Task.h"
#include "engine/core/Curve.h"

#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

#include <functional>

namespace Tolvar {

/// Times are seconds, places those of the world.
struct CollectCoinAnimParam {
    int GenerateCoinCount = 0;
    int OrderInLayer = 0;
    glm::vec3 BeginPos = glm::vec3(0);
    float RandomGenerateRadius = 0;  ///< around the place where they begin
    glm::vec3 CtrlPos = glm::vec3(0);
    glm::vec3 TargetPos = glm::vec3(0);
    float GenerateIntervalTime = 0;
    float CoinFlyTime = 0;
    float DelayFlyTime = 0;  ///< that each coin waits at its place
    float CoinRotateAnimTime = 0;
    Engine::Curve FlyAnimScaleCurve, FlyAnimMoveCurve;
};

/// Coins that fly over the interface, one after the other, to where they are counted.
class CollectCoinAnim {
public:
    explicit CollectCoinAnim(CollectCoinAnimParam pParam = {}) : mParam(std::move(pParam)) {}

    void SetData(CollectCoinAnimParam pParam) { mParam = std::move(pParam); }
    std::function<void()> OnCoinArrived;
    /// Coins on their way fly on, and nobody hears of them.
    void Reset() { OnCoinArrived = nullptr; }

    /// Ends with this object, like the coins.
    void ProcessAnim(std::function<void()> pCompleted);
    /// The coins are gone when the task goes.
    Engine::Task<> ProcessAnimAsync();

private:
    Engine::Task<> CoinFlyAsync();

    CollectCoinAnimParam mParam;
    Engine::Routines mRoutines;
};

}  // namespace Tolvar
