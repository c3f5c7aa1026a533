#pragma once

#include "engine/scene/Poolable.h"
#include "world/gpu_animation/BakedFigure.h"

#include <functional>

namespace GPUAnimationLib {

/// Shows a baked figure and plays its animations. It has no parts in the scene but those that somebody asks for, to
/// hang something on. Neighbours of one kind are drawn together.
class GPUAnimationComponent : public Engine::MeshRenderer, public Engine::Poolable {
public:
    /// Fades over within so many seconds. The callback comes once, when the animation has been played, and not when
    /// another one begins before. For a missing animation the first one is played, and the log tells of it.
    void PlayAnimation(const std::string& pName, float pTransition = 0.25f, std::function<void()> pCompleted = {},
                       float pSpeed = 1, float pStartNormalizedTime = 0);
    /// Follows a part, by its path; the figure itself for one that it does not have.
    Engine::SceneObject& Anchor(const std::string& pPart);

    Engine::Bounds WorldBounds() const override;
    void Draw(Engine::DrawList& pList) override;
    void Describe(Engine::Fields& pFields) override;
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;
    void ResetState() override;

    // ---- Called by GPUAnimationManager
    /// Moves the animation on. True when it is over and its callback is due, which Complete() calls.
    bool Advance(float pSeconds);
    void Complete();
    /// Shows the moment that the animation has reached.
    void UpdateToGPU();

private:
    struct Slot {
        const GPUAnimationData* Animation = nullptr;
        float Time = 0;  // 0 to 1
        void Advance(float pSeconds);
        float Row() const;
    };
    void FollowParts();

    std::string source;  // template that is baked
    std::shared_ptr<const BakedFigure> mFigure;
    Slot mCurrent, mPrevious;
    float mSpeed = 1, mBlend = 1, mTransition = 0;
    glm::vec4 mAnimationState = {0, 0, 1, 0};  // for the shader: rows of mCurrent and mPrevious, share of mCurrent
    std::function<void()> mCompleted;
    float mDelay = 0;  // seconds until it is called
    struct Follower {
        int Part;
        Engine::Handle<Engine::SceneObject> Node;
    };
    std::vector<Follower> mFollowers;
};

}  // namespace GPUAnimationLib
