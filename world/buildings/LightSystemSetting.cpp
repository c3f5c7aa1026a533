/*
 * Turns the component's light settings into global shader values and into two lists of round
 * places that are sampled in code for single figures. Switching the light on reads where the
 * listed objects stand and fills sShadows and sLights; LightAt then answers for a point from those
 * lists, and LitParts asks it late in the frame and tints its meshes. The lists are shared by all
 * instances, so the component that was switched last decides the light.
 */
#include "world/buildings/LightSystemSetting.h"

#include "engine/core/Log.h"
#include "engine/render/Mesh.h"
#include "engine/scene/SceneObject.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <utility>

namespace Tolvar {
namespace {

struct Place {
    glm::vec3 Middle;
    float Radius;
    glm::vec4 Color;  ///< of a shadow: how dark it is, in alpha
};
std::vector<Place> sShadows, sLights;  // none while the light is off

std::vector<Place> PlacesOf(const std::vector<LightSystemSetting::XPointData>& pPlaces, float pReach) {
    std::vector<Place> places;
    for (size_t i = 0; i < pPlaces.size(); ++i) {
        const auto& [object, color, intensity] = pPlaces[i];
        if (!object) {
            Engine::Log::Error("the light's place " + std::to_string(i) + " is missing");
        } else if (const float width = object->Scale().x; width > 0) {
            // An object 2 wide with a reach of 0.5 gets a radius of 1.5. Intensity scales only the
            // colour; alpha, which darkens shadows, stays as it was set.
            places.push_back(
                {object->Position(), width / 2 + pReach, glm::vec4(glm::vec3(color) * intensity, color.a)});
        }
    }
    return places;
}

float SmoothStep(float pTo, float pValue) {
    const float part = std::clamp(pValue / pTo, 0.0f, 1.0f);
    return part * part * (3 - 2 * part);
}

}  // namespace

glm::vec3 LightSystemSetting::LightAt(const glm::vec3& pPlace) {
    glm::vec3 light(1);
    // pCounts masks the axes: with 0 for y, the distance ignores height and a shadow acts as an
    // upright column.
    const auto count = [&](const std::vector<Place>& pPlaces, glm::vec3 pCounts, auto pChange) {
        int left = MostPlaces;
        for (auto place = pPlaces.begin(); place != pPlaces.end() && left > 0; ++place) {
            const float inside = place->Radius - glm::distance(pPlace * pCounts, place->Middle * pCounts);
            if (inside > 0) {
                pChange(*place, inside);
                --left;
            }
        }
    };
    // With alpha 0.5 and 0.2 inside the rim, SmoothStep gives 0.5, so the light is multiplied by
    // 0.75.
    count(sShadows, {1, 0, 1},
          [&](const Place& pShadow, float pInside) { light *= 1 - pShadow.Color.a * SmoothStep(0.4f, pInside); });
    // Added after the shadows have multiplied, so a lamp also brightens a place that is fully
    // dark.
    count(sLights, {1, 1, 1},
          [&](const Place& pLamp, float pInside) { light += glm::vec3(pLamp.Color) * SmoothStep(1, pInside); });
    return light;
}

void LightSystemSetting::SetLightSystem(bool pEnable) {
    Engine::Properties& shaders = Engine::Properties::Global();
    constexpr float Off = -2;
    sShadows.clear();
    sLights.clear();
    if (!pEnable || !IsAllowed) {
        shaders.Set("_GDarkColorAndRampThreshold", glm::vec4(0, 0, 0, Off));
        return;
    }
    shaders.Set("_GSimulateLightDirAndOther", glm::vec4(-Owner().Forward(), 0));
    shaders.Set("_GSimulateLightColor", SimulateLightColor);
    shaders.Set("_GDarkColorAndRampThreshold", glm::vec4(glm::vec3(ArtDarkColor) * ArtDarkFactor, RampThreshold));
    shaders.Set("_GBrightColorAndRampSmooth", glm::vec4(glm::vec3(ArtBrightColor) * ArtBrightFactor, RampSmooth));
    sShadows = PlacesOf(PointShadowDataList, ObjectCollisionRadiusToLight);
    sLights = PlacesOf(PointLightDataList, ObjectCollisionRadiusToLight);
}

void LightSystemSetting::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(SimulateLightColor, ArtDarkColor, ArtDarkFactor, ArtBrightColor, ArtBrightFactor, RampThreshold,
                RampSmooth, ObjectCollisionRadiusToLight, PointShadowDataList, PointLightDataList);
}

void LitParts::OnLateUpdate() {
    static const Engine::Property Tint = "_Color";
    const glm::vec3 light = LightSystemSetting::LightAt(Owner().Position());
    // The children are searched only when the light has changed.
    if (std::exchange(mLight, light) == light) {
        return;
    }
    for (auto* part : Owner().GetAllInChildren<Engine::MeshRenderer>(true)) {
        // Removing the tint lets the material's own colour show again.
        if (light == glm::vec3(1)) {
            part->Block.Remove(Tint);
        } else {
            part->Block.Set(Tint, glm::vec4(light, 1));
        }
    }
}

}  // namespace Tolvar
