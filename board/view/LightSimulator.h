#pragma once

#include "engine/core/Data.h"
#include "engine/scene/Vectors.h"

namespace Tolvar::Eliminate {

/// The board is flat. What flies above it is drawn larger, and its shadow smaller, paler and away from the light.
struct LightSimulatorConfig {
    glm::vec3 LightDir = glm::vec3(0);  ///< of any length in a file, and then 1 long, or 0 for no direction
    float ScaleSkin_Height_Ratio = 0;
    bool IsEnableScaleShadow = false;  ///< else the shadow grows with the skin
    float ScaleShadow_Height_Ratio = 0;
    float DisShadow_Height_Ratio = 0;
    bool IsEnableShadowAlpha = false;
    float ShadowAlpha = 0.3f;
    float MinShadowAlpha_Height = 1;
    float MinShadowAlpha = 0, MaxShadowAlpha = 0.3f;  ///< at that height, and on the ground

    /// Whoever turns its own light does that on a copy of the settings, which all others share.
    void ModifyLightDir(const glm::vec3& pDirection);
    void Describe(Engine::Fields& pFields);
};

struct LightSimulator {
    /// How much larger than its grid a cell's picture is drawn at rest.
    static constexpr float CellSkinScale = 1.1228f;

    float SkinScale = CellSkinScale;
    float ShadowScale = CellSkinScale;
    glm::vec3 ShadowOffset = glm::vec3(0);
    float ShadowAlpha = 0;

    static LightSimulator Calculate(const LightSimulatorConfig& pCfg, float pHeight);
};

}  // namespace Tolvar::Eliminate
