#include "world/buildings/LightSystemSetting.h"

#include "engine/core/Log.h"
#include "engine/render/Properties.h"
#include "engine/scene/SceneObject.h"

#include <glm/geometric.hpp>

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

}  // namespace

void LightSystemSetting::SetLightSystem(bool pEnable) {
    Engine::Properties& shaders = Engine::Properties::Global();
    constexpr float Off = -2;
    if (!pEnable || !IsAllowed) {
        shaders.Set("_GDarkColorAndRampThreshold", glm::vec4(0, 0, 0, Off));
        return;
    }
    shaders.Set("_GSimulateLightDirAndOther", glm::vec4(-Owner().Forward(), 0));
    shaders.Set("_GSimulateLightColor", SimulateLightColor);
    shaders.Set("_GDarkColorAndRampThreshold", glm::vec4(glm::vec3(ArtDarkColor) * ArtDarkFactor, RampThreshold));
    shaders.Set("_GBrightColorAndRampSmooth", glm::vec4(glm::vec3(ArtBrightColor) * ArtBrightFactor, RampSmooth));
    shaders.Set("_GPointShadowDataArray", Told(PointShadowDataList, ObjectCollisionRadiusToLight));
    shaders.Set("_GPointLightDataArray", Told(PointLightDataList, ObjectCollisionRadiusToLight));
}

void LightSystemSetting::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(SimulateLightColor, ArtDarkColor, ArtDarkFactor, ArtBrightColor, ArtBrightFactor, RampThreshold,
                RampSmooth, ObjectCollisionRadiusToLight, PointShadowDataList, PointLightDataList);
}

}  // namespace Tolvar
