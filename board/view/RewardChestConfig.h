#pragma once

#include "engine/core/Curve.h"

#include <glm/vec3.hpp>

#include <map>

/// How rewards leave a chest, float before it, and go into the player's package. Times are seconds.
namespace Tolvar::Eliminate {

struct RewardActivityChestCfg {
    glm::vec3 m_ChestControlPoint = glm::vec3(0);  ///< bends the way out
    float m_RewardAnimTime = 0;
    Engine::Curve m_RewardMoveAnimCurve, m_RewardTransparencyAnimCurve;
    float m_ChestItemShowTime = 0.55f, m_ChestItemScaleTime = 0.5f, m_ChestItemRotateTime = 0.5f;
    float m_ChestItemFloatTime = 0.5f, m_ChestItemFloatDistance = 1.2f;
    float m_ChestCloseToPackageTime = 0.65f;
};

/// Chests that belong to no activity.
struct RewardChestConfig : RewardActivityChestCfg {
    float m_RewardAnimDistance = 0;
};

struct RewardActivityChestConfig {
    std::map<int, RewardActivityChestCfg> m_ChestCfg;  ///< by the kind of chest
};

/// How two rewards that float up as texts keep apart.
struct RewardLogicConfig {
    float m_RewardFloatUpIntervalTime = 0, m_RewardFloatUpIntervalSize = 0;
};

}  // namespace Tolvar::Eliminate
