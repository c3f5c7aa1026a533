#pragma once

#include "engine/core/Curve.h"
#include "engine/scene/Vectors.h"
#include "framework/scene/ComponentSingleton.h"
#include "world/gpu_animation/GPUAnimationComponent.h"

namespace GPUAnimationLib {

/// Animates all baked figures, at the end of each frame. The further the camera is zoomed out, the fewer frames show a
/// new pose; the animations keep their speed.
class GPUAnimationManager : public ZelFramework::Utility::ComponentSingleton<GPUAnimationManager> {
public:
    glm::vec2 CameraRange = {9, 15};  ///< camera sizes at which poses are shown most and least often
    int MaxAnimationUpdateFrame = 3;  ///< frames from one pose to the next, at most
    Engine::Curve AnimationUpdateRateCurve = Engine::Curve::Linear(0, 0, 1, 1);  ///< share of that, over CameraRange
    OVERRIDE_FIELDS(CameraRange, MaxAnimationUpdateFrame, AnimationUpdateRateCurve)

    /// Figures register and unregister themselves.
    static void RegisterAnimator(GPUAnimationComponent& pFigure);
    static void UnregisterAnimator(GPUAnimationComponent& pFigure) { std::erase(sAnimators, &pFigure); }

    void OnWake() override { SetInstance(*this); }
    void OnLateUpdate() override;

private:
    int AnimationUpdateFrame() const;

    static inline std::vector<GPUAnimationComponent*> sAnimators;
    int mCurrentAnimationUpdateFrame = 0;  // frames since the last new pose
};

}  // namespace GPUAnimationLib
