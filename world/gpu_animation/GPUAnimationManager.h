#pragma once

#include "engine/core/Curve.h"
#include "engine/scene/Vectors.h"
#include "framework/scene/ComponentSingleton.h"
#include "world/gpu_animation/GPUAnimationComponent.h"

namespace GPUAnimationLib {

/// Moves all baked figures that are there, at the end of each frame. The farther away the camera is, the less often they
/// are shown anew: time goes on as usual, and nobody can tell.
class GPUAnimationManager : public ZelFramework::Utility::ComponentSingleton<GPUAnimationManager> {
public:
    glm::vec2 CameraRange = {9, 15};  ///< how much the home world's camera sees where that begins, and where it is strongest
    int MaxAnimationUpdateFrame = 3;  ///< frames from one time to the next there
    Engine::Curve AnimationUpdateRateCurve = Engine::Curve::Linear(0, 0, 1, 1);  ///< in between, as a part of that
    FIELDS(CameraRange, MaxAnimationUpdateFrame, AnimationUpdateRateCurve)

    /// Figures come and go by themselves.
    static void RegisterAnimator(GPUAnimationComponent& pFigure);
    static void UnregisterAnimator(GPUAnimationComponent& pFigure) { std::erase(sAnimators, &pFigure); }

    void OnWake() override { SetInstance(*this); }
    void OnLateUpdate() override;

private:
    int AnimationUpdateFrame() const;

    static inline std::vector<GPUAnimationComponent*> sAnimators;
    int mCurrentAnimationUpdateFrame = 0;  // since they were shown
};

}  // namespace GPUAnimationLib
