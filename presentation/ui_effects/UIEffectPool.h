#pragma once

#include "ids/Layers.h"

#include <glm/vec3.hpp>

#include <string>
#include <vector>

namespace Engine {
class SceneObject;
template <class T>
class Handle;
}  // namespace Engine

namespace Tolvar::Eliminate {

/// The short effects of the interface: where goals are met, and where what has flown arrives.
enum class UIEffect {
    Sparkle,
    GoalComplete,
    CoinBomb,
    ChargePop,
    GoldCollect,
    HeartCollect,
    CashCollect,
    ActivityCollect,
    ActivityCollect2,
    LevelBtnCollect,
    CoinPusherCollectRed,
    CoinPusherCollectBlue,
    CoinPusherCollectPurple,
    CoinPusherCollectYellow,
};

/// Plays them in the world, where the interface's camera sees them. The objects come from the PoolService.
class UIEffectPool {
public:
    struct Place {
        glm::vec3 Position = glm::vec3(0);  ///< in the world
        int Order = 0;                      ///< of all its particles, or
        int AddOrder = 0;                   ///< how much higher they lie than its template has them
        int BottomLayer = ZelFramework::HConst::SortingLayer::UI;
        float Seconds = 1;  ///< after which it goes; 0 stays until the level is left
    };
    /// Null for a missing template.
    static Engine::SceneObject* Play(UIEffect pEffect, const Place& pPlace);
    /// Any other template, below a parent; whoever wants it gives it back.
    static Engine::SceneObject* Spawn(const std::string& pTemplate, Engine::SceneObject* pParent, const Place& pPlace);

    /// Gives back those that stay.
    static void CleanLevelRes();

private:
    static std::vector<Engine::Handle<Engine::SceneObject>> sStaying;
};

}  // namespace Tolvar::Eliminate
