#pragma once

#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"

#include <vector>

namespace Tolvar {

/// The light of the home world, which no lamp makes: a direction, one tone for surfaces that face it and one for all
/// others, and round places that are darker or brighter. They count from when the component is enabled;
/// after moving a place, call SetLightSystem(true).
class LightSystemSetting : public Engine::Component {
public:
    /// Off on weak devices: everything keeps its own colours.
    static inline bool IsAllowed = true;

    void SetLightSystem(bool pEnable);
    /// The factor by which the round places darken or brighten a character at pPlace; 1 while the light is off.
    static glm::vec3 LightAt(const glm::vec3& pPlace);

    struct XPointData {
        Engine::Handle<Engine::SceneObject> Trans;  ///< as wide as its x scale
        glm::vec4 LightColor = glm::vec4(0);        ///< of a shadow: how dark it is, in alpha
        float Intensity = 1;
        FIELDS(Trans, LightColor, Intensity)
    };
    /// Shadows count whatever the height. Of those that a character is in, the first MostPlaces of each list count.
    std::vector<XPointData> PointShadowDataList, PointLightDataList;
    static constexpr int MostPlaces = 4;

    void Describe(Engine::Fields& pFields) override;
    void OnEnable() override { SetLightSystem(true); }
    void OnDisable() override { SetLightSystem(false); }

private:
    glm::vec4 SimulateLightColor = glm::vec4(1);
    glm::vec4 ArtDarkColor = {0.2f, 0.2f, 0.2f, 1}, ArtBrightColor = {0.8f, 0.8f, 0.8f, 1};
    float ArtDarkFactor = 1, ArtBrightFactor = 0.5f;
    float RampThreshold = 0.6f, RampSmooth = 0.1f;  // where dark turns to bright, and how softly
    float ObjectCollisionRadiusToLight = 0.5f;      // how far a figure reaches
};

/// Lights a figure whose parts are drawn one by one; those in one mesh light themselves.
class LitParts : public Engine::Component {
public:
    void OnLateUpdate() override;

private:
    glm::vec3 mLight = glm::vec3(1);
};

}  // namespace Tolvar
