#pragma once

#include "engine/render/Camera.h"
#include "framework/scene/ComponentSingleton.h"

#include <glm/vec2.hpp>

#include <memory>

namespace Tolvar {

/// Stands beside a camera and has it draw with fewer pixels than the screen has; its picture then fills the screen. It
/// has to cover what other cameras have drawn before.
class ResolutionConverter : public Engine::Component {
public:
    enum class Resolution { None, Low, Mid, High, Ultra, Dynamic };
    /// None draws into the screen itself.
    void Apply(Resolution pLevel);
    /// Draws with any part of the screen's pixels.
    void SetResolutionSizeByRatio(float pRatio);
    void SetResolutionSize(const glm::ivec2& pSize);
    const glm::ivec2& GetRenderSize() const { return mRenderSize; }
    glm::ivec2 GetResolutionSize(Resolution pLevel) const;
    glm::ivec2 GetResolutionSize(float pRatio) const;

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override;
    void OnDestroy() override;

private:
    Resolution mResolution = Resolution::None;
    glm::ivec2 mSrcScreenSize = glm::ivec2(0), mRenderSize = glm::ivec2(0);
    Engine::Handle<Engine::Camera> mCamera;
    std::shared_ptr<Engine::Texture> mFrameBuffer;
    int mBefore = 0, mAfter = 0;  // what it has the camera call
};

/// Moves the pixels of the home world's camera bit by bit towards what they are to be.
class DynamicResolution : public ZelFramework::Utility::ComponentSingleton<DynamicResolution> {
public:
    float RatioStep = 0.5f;  ///< a second
    void SetEnable(bool pEnable);
    void SetTargetResolution(float pRatio);

    OVERRIDE_FIELDS(RatioStep)
    void OnWake() override { SetInstance(*this); }
    void OnUpdate() override;

private:
    /// The converter beside the camera; null without one.
    static ResolutionConverter* Converter();

    bool mEnable = false;
    bool mIsChangeToTargetRatio = false;
    float mCurRatio = 1, mTargetRatio = 1;
};

/// Shows what its camera has drawn through a material.
class PostProcessingEffect : public Engine::Component {
public:
    static inline Engine::Handle<PostProcessingEffect> Instance;  ///< the last one that woke
    std::shared_ptr<Engine::Material> Mat;
    void IsEnable(bool pEnable) { SetEnabled(pEnable); }

    OVERRIDE_FIELDS(Mat)
    void OnWake() override { Instance = this; }
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Tolvar
