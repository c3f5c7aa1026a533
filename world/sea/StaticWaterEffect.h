#pragma once

#include "engine/render/Camera.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Templates.h"

#include <array>
#include <memory>
#include <vector>

namespace Tolvar {

/// Lets what its camera draws glow where it is brighter than the threshold.
class Bloom : public Engine::Component {
public:
    std::shared_ptr<Engine::Material> Mat;
    float Threshold = 0, Brightness = 0;
    float DownSample = 1;  ///< how much smaller than the picture it works
    float BlurRadius = 0;
    int BlurInteration = 0;  ///< halvings

    void OnEnable() override;
    void OnDisable() override;

private:
    enum Pass { Down, Up, Extract, Composite, PassCount };
    using Target = std::shared_ptr<Engine::Texture>;
    void Draw(const Engine::Texture& pPicture, Engine::Texture& pTarget);
    /// The next of the pictures that it works with.
    const Target& Into(Pass pPass, const Engine::Texture& pFrom, const glm::ivec2& pSize);

    std::array<std::shared_ptr<Engine::Material>, PassCount> mPasses;
    std::vector<Target> mTemporaries;  // kept from frame to frame
    size_t mUsed = 0;
};

/// The sea of the home world: tells its shader how it is seen, and what it shows of light and foam. It can glow, which
/// a second camera draws.
class StaticWaterEffect : public Engine::Component {
public:
    float SpeculateRadius = 0;
    Engine::Handle<Engine::MeshRenderer> FoamMesh;
    std::shared_ptr<Engine::Material> BloomMat;
    bool IsEnableBloomEffect = false;
    int BloomEffectLevel = 1;  ///< 1 to 3
    float BloomThreshold = 0.88f;
    void Describe(Engine::Fields& pFields) override {
        LIST_FIELDS(SpeculateRadius, FoamMesh, BloomMat, IsEnableBloomEffect, BloomEffectLevel, BloomThreshold);
        pFields.MayBeEmpty(FoamMesh);
    }

    /// Who sees the home world, and the sizes between which it zooms.
    void SetCamera(Engine::Camera* pCamera, float pMinZoom, float pMaxZoom);
    const std::shared_ptr<Engine::Material>& Mat() const { return mMat; }
    float MinZoom() const { return mMinZoom; }
    float MaxZoom() const { return mMaxZoom; }
    void EnableBloomEffect(bool pEnable, int pLevel);
    void EnableCausticsEffect(bool pEnable) { SetFeature("EnableCausticsEffect", pEnable); }
    void EnableCubeMapReflection(bool pEnable) { SetFeature("EnableCubeMapReflection", pEnable); }
    void EnableEnableFoamEffect(bool pEnable) { SetFeature("EnableFoamEffect", pEnable); }
    void EnableEnableSparklesEffect(bool pEnable) { SetFeature("EnableSparklesEffect", pEnable); }
    void EnableStarsEffect(bool pEnable) { SetFeature("EnableStarsEffect", pEnable); }

    void OnWake() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    void SetFeature(const char* pKeyword, bool pEnable);

    std::shared_ptr<Engine::Material> mMat;
    float mRatio = 1;
    float mMinZoom = 0, mMaxZoom = 1;
    Engine::Handle<Engine::Camera> mCamera, mPostCamera;
};

}  // namespace Tolvar
