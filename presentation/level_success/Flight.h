#pragma once

#include "presentation/level_success/LevelSuccessConfig.h"
#include "presentation/rewards/RewardItemView.h"

namespace Tolvar::LevelSuccess {

/// The way from one place to another as the settings bend it.
RewardItemView::Flight MakeFlight(const FlyConfig& pConfig, const glm::vec3& pBegin, const glm::vec3& pEnd);

}  // namespace Tolvar::LevelSuccess
