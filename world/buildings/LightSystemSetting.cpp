#include "world/buildings/LightSystemSetting.h"

#include "engine/core/Log.h"
#include "engine/render/Properties.h"
#include "engine/scene/SceneObject.h"

#include <glm/geometric.hpp>

#include <algorithm>

namespace Tolvar {
namespace {

/// Two values for each place: where it is and its radius, its colour. Those that are missing have no radius.
std::vector<glm::vec4> Told(const std::vector<LightSystemSetting::XPointData>& pPlaces, float pReach) {
    std::vector<glm::vec4> told(2 * LightSystemSetting::MostPlaces, glm::vec4(0));
    for (size_t i = 0; i < std::min(pPlaces.size(), LightSystemSetting::MostPlaces); ++i) {
        const auto& [object, color, intensity] = pPlaces[i];
        if (!object) {
            Engine::Log::Error("the light's place " + std::to_string(i) + " is missing");
            continue;
        }
        const float width = object->Scale().x;
        told[2 * i] = glm::vec4(object->Position(), width > 0 ? width / 2 + pReach : 0);
        told[2 * i + 1] = glm::vec4(glm::vec3(color) * intensity, color.a);
    }
    return told;
}

std::vector<glm::vec4> sShadows, sLights;  // values that the shaders have; no shadows while the light is off

float SmoothStep(float pTo, float pValue) {
    const float part = std::clamp(pValue / pTo, 0.0f, 1.0f);
    return part * part * (3 - 2 * part);
}

}  // namespace

glm::vec3 LightSystemSetting::LightAt(const glm::vec3& pPlace) {
    glm::vec3 light(1);
    for (size_t i = 0; i < sShadows.size(); i += 2) {
        const glm::vec4 &shadow = sShadows[i], &lamp = sLights[i];
        if (shadow.w > 0) {
            const float distance = glm::distance(glm::vec2(pPlace.x, pPlace.z), glm::vec2(shadow.x, shadow.z));
            light *= 1 - sShadows[i + 1].a * SmoothStep(0.4f, shadow.w - distance);
        }
        if (lamp.w > 0) {
            light += glm::vec3(sLights[i + 1]) * SmoothStep(1, lamp.w - glm::distance(pPlace, glm::vec3(lamp)));
        }
    }
    return light;
}

void LightSystemSetting::SetLightSystem(bool pEnable) {
    Engine::Properties& shaders = Engine::Properties::Global();
    constexpr float Off = -2;
    sShadows.clear();
    if (!pEnable || !IsAllowed) {
        shaders.Set("_GDarkColorAndRampThreshold", glm::vec4(0, 0, 0, Off));
        return;
    }
    shaders.Set("_GSimulateLightDirAndOther", glm::vec4(-Owner().Forward(), 0));
    shaders.Set("_GSimulateLightColor", SimulateLightColor);
    shaders.Set("_GDarkColorAndRampThreshold", glm::vec4(glm::vec3(ArtDarkColor) * ArtDarkFactor, RampThreshold));
    shaders.Set("_GBrightColorAndRampSmooth", glm::vec4(glm::vec3(ArtBrightColor) * ArtBrightFactor, RampSmooth));
    shaders.Set("_GPointShadowDataArray", sShadows = Told(PointShadowDataList, ObjectCollisionRadiusToLight));
    shaders.Set("_GPointLightDataArray", sLights = Told(PointLightDataList, ObjectCollisionRadiusToLight));
}

void LightSystemSetting::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(SimulateLightColor, ArtDarkColor, ArtDarkFactor, ArtBrightColor, ArtBrightFactor, RampThreshold,
                RampSmooth, ObjectCollisionRadiusToLight, PointShadowDataList, PointLightDataList);
}

}  // namespace Tolvar
