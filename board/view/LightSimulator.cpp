/*
 * Derives the size of a flying picture and the size, place and paleness of its shadow from the
 * height alone. Calculate keeps no state; it relies on Describe for a light direction of length 1
 * and a height above 0 to divide by.
 */
#include "board/view/LightSimulator.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>

namespace Tolvar::Eliminate {

void LightSimulatorConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(LightDir, ScaleSkin_Height_Ratio, IsEnableScaleShadow, ScaleShadow_Height_Ratio, DisShadow_Height_Ratio,
                IsEnableShadowAlpha, ShadowAlpha, MinShadowAlpha_Height, MinShadowAlpha, MaxShadowAlpha);
    pFields.Check(MinShadowAlpha_Height > 0, "needs a MinShadowAlpha_Height above 0");
    ModifyLightDir(LightDir);
}

void LightSimulatorConfig::ModifyLightDir(const glm::vec3& pDirection) {
    // Measured before LightDir is written, as Describe passes that very field. Directions too
    // short to divide by become 0, which leaves the shadow without an offset.
    const float length = glm::length(pDirection);
    LightDir = length > 1e-5f ? pDirection / length : glm::vec3(0);
}

LightSimulator LightSimulator::Calculate(const LightSimulatorConfig& pCfg, float pHeight) {
    LightSimulator result;
    result.SkinScale = CellSkinScale + pCfg.ScaleSkin_Height_Ratio * pHeight;
    result.ShadowScale =
        pCfg.IsEnableScaleShadow ? std::abs(CellSkinScale - pCfg.ScaleShadow_Height_Ratio * pHeight) : result.SkinScale;
    result.ShadowOffset = -pCfg.LightDir * pCfg.DisShadow_Height_Ratio * pHeight;
    // With the defaults and IsEnableShadowAlpha on, height 0.5 gives a share of 0.5 and an alpha
    // of 0.15; from height 1 on it stays at 0.
    const float share = std::clamp(pHeight / pCfg.MinShadowAlpha_Height, 0.0f, 1.0f);
    result.ShadowAlpha = pCfg.IsEnableShadowAlpha
                             ? pCfg.MaxShadowAlpha + (pCfg.MinShadowAlpha - pCfg.MaxShadowAlpha) * share
                             : pCfg.ShadowAlpha;
    return result;
}

}  // namespace Tolvar::Eliminate
