#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"

namespace Tolvar::Eliminate {

/// Blurs what the camera beside it sees, away from a point.
class RadialBlurEffect : public Engine::Component {
public:
    static inline Engine::Handle<RadialBlurEffect> Instance;  ///< the one that came last

    float IterationNumber = 3;
    float DownSample = 1;                ///< works on a picture so many times smaller
    glm::vec2 center = glm::vec2(0.5f);  ///< part of the screen

    void IsEnable(bool pEnable) { SetEnabled(pEnable); }
    void OnWake() override { Instance = this; }
    void OnEnable() override;
    void OnDisable() override;
    OVERRIDE_FIELDS(IterationNumber, DownSample, center)

private:
    void Blur(const Engine::Texture& pPicture, Engine::Texture& pTarget);
    std::shared_ptr<Engine::Material> mMaterial;
    std::shared_ptr<Engine::Texture> mSmaller;
};

}  // namespace Tolvar::Eliminate
