/*
 * Moves all registered figures on once a frame and decides in which frames they also show a new
 * pose. Time advances in every frame, so rarer poses do not slow an animation down; callbacks that
 * are due run last.
 */
#include "world/gpu_animation/GPUAnimationManager.h"

#include "engine/core/Clock.h"
#include "world/map/BuildMapMgr.h"

#include <algorithm>
#include <cmath>

namespace GPUAnimationLib {

void GPUAnimationManager::RegisterAnimator(GPUAnimationComponent& pFigure) {
    Instance();
    sAnimators.push_back(&pFigure);
}

int GPUAnimationManager::AnimationUpdateFrame() const {
    const Engine::Camera* camera = Tolvar::Build::BuildMapMgr::Instance().Camera();
    if (!camera) {
        return 1;
    }
    // Size 12 in the range 9 to 15 gives 0.5. The linear curve keeps it, and 0.5 * 3 = 1.5 rounds
    // to 2: a new pose every second frame.
    const float far = (camera->OrthographicSize - CameraRange.x) / (CameraRange.y - CameraRange.x);
    const float rate = std::clamp(AnimationUpdateRateCurve.Evaluate(std::clamp(far, 0.0f, 1.0f)), 0.0f, 1.0f);
    return static_cast<int>(std::nearbyint(rate * static_cast<float>(MaxAnimationUpdateFrame)));
}

void GPUAnimationManager::OnLateUpdate() {
    const bool isShown = ++mCurrentAnimationUpdateFrame >= AnimationUpdateFrame();
    mCurrentAnimationUpdateFrame = isShown ? 0 : mCurrentAnimationUpdateFrame;
    const float seconds = Engine::Clock::DeltaTime();
    // Collected first, because a change to sAnimators during the loop would invalidate its
    // iterators.
    std::vector<Engine::Handle<GPUAnimationComponent>> completed;
    for (GPUAnimationComponent* figure : sAnimators) {
        if (figure->Advance(seconds)) {
            completed.emplace_back(figure);
        }
        if (isShown) {
            figure->UpdateToGPU();
        }
    }
    for (const auto& figure : completed) {  // callbacks may create and destroy figures
        if (figure) {
            figure->Complete();
        }
    }
}

}  // namespace GPUAnimationLib
