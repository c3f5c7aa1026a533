/*
 * Plays baked animations by moving a row number through the figure's texture. PlayAnimation()
 * chooses what runs, Advance() moves the time, and UpdateToGPU() turns the time into
 * mAnimationState, which both the shader and the anchored nodes follow. UpdateToGPU() may run less
 * often than Advance(), so the drawn pose can lag behind the time. Complete() is apart from
 * Advance() because its callback may change the set of figures.
 */
#include "world/gpu_animation/GPUAnimationComponent.h"

#include "engine/core/Call.h"
#include "engine/render/DrawList.h"
#include "engine/scene/SceneObject.h"
#include "framework/logging/HLog.h"
#include "world/buildings/LightSystemSetting.h"
#include "world/gpu_animation/GPUAnimationManager.h"

#include <glm/gtc/quaternion.hpp>

#include <algorithm>
#include <cmath>

using Engine::SceneObject;

namespace GPUAnimationLib {

// ---- Time

void GPUAnimationComponent::Slot::Advance(float pSeconds) {
    // Time is a share of the whole: 31 rows at 15 a second last 2 seconds, so half a second adds
    // 0.25. A loop goes on from 1.1 at 0.1; other animations stay at 1.
    Time += pSeconds / Animation->Seconds();
    Time = Animation->Loop ? Time - std::floor(Time) : std::min(Time, 1.0f);
}

/// Never beyond the last row: what follows belongs to another animation.
float GPUAnimationComponent::Slot::Row() const {
    constexpr float Least = 1 / 1024.0f;
    const auto last = static_cast<float>(Animation->Length - 1);
    // For rows 31 to 61 the end is 61 - 1/1024, which mixes rows 60 and 61 and does not touch row
    // 62. With a single row the inner value is negative, and the maximum makes it 0.
    return static_cast<float>(Animation->StartIndex) + std::max(0.0f, std::min(Time * last, last - Least));
}

void GPUAnimationComponent::PlayAnimation(const std::string& pName, float pTransition, std::function<void()> pCompleted,
                                          float pSpeed, float pStartNormalizedTime) {
    if (!mFigure) {
        Engine::Call(pCompleted);
        return;
    }
    const GPUAnimationData* animation = mFigure->Find(pName);
    if (!animation) {
        ZelFramework::HLog::Error("PlayAnimation error! animationIndex : {0} not found!", pName);
        animation = &mFigure->AnimationDatas.front();
    }
    // An animation that starts during a fade drops the older of the two and fades from the newer.
    // After ResetState() there is nothing to fade from, so mBlend starts at 1.
    mPrevious = std::exchange(mCurrent, {animation, pStartNormalizedTime});
    mSpeed = pSpeed;
    mTransition = pTransition;
    mBlend = mPrevious.Animation && pTransition > 0 ? 0.0f : 1.0f;
    mCompleted = std::move(pCompleted);
    mDelay = static_cast<float>(animation->Length) / animation->SampleFrameRate;
}

bool GPUAnimationComponent::Advance(float pSeconds) {
    if (!mCurrent.Animation) {
        return false;
    }
    mCurrent.Advance(pSeconds * mSpeed);
    if (mBlend < 1) {
        mPrevious.Advance(pSeconds * mSpeed);
        // mBlend is below 1 only after a transition longer than 0, so this does not divide by 0.
        // The fade takes real seconds, whatever mSpeed is.
        mBlend = std::min(mBlend + pSeconds / mTransition, 1.0f);
    }
    mDelay -= pSeconds;
    return mCompleted && mDelay <= 0;
}

void GPUAnimationComponent::Complete() {
    // Checked again, since the callback of another figure may have started a new animation here
    // after Advance() returned true.
    if (mCompleted && mDelay <= 0) {
        // Emptied before the call, so that a callback which plays the next animation can leave its
        // own callback here.
        std::exchange(mCompleted, nullptr)();
    }
}

void GPUAnimationComponent::UpdateToGPU() {
    if (mCurrent.Animation) {
        mAnimationState = {mCurrent.Row(), mBlend < 1 ? mPrevious.Row() : 0, mBlend, 0};
        FollowParts();
    }
}

// ---- Its life

void GPUAnimationComponent::Describe(Engine::Fields& pFields) {
    MeshRenderer::Describe(pFields);
    LIST_FIELDS(source);
}

void GPUAnimationComponent::OnWake() {
    mFigure = BakedFigure::Of(source);
    if (mFigure) {
        Mesh = mFigure->Mesh;
        Material = mFigure->Material;
        ResetState();
    }
}

void GPUAnimationComponent::OnEnable() {
    MeshRenderer::OnEnable();
    GPUAnimationManager::RegisterAnimator(*this);
}

void GPUAnimationComponent::OnDisable() {
    MeshRenderer::OnDisable();
    GPUAnimationManager::UnregisterAnimator(*this);
}

void GPUAnimationComponent::ResetState() {
    for (const Follower& follower : std::exchange(mFollowers, {})) {
        if (follower.Node) {
            follower.Node->Destroy();
        }
    }
    mCurrent = {};
    Visible = true;
    if (mFigure) {
        PlayAnimation(mFigure->Find("Idle") ? "Idle" : mFigure->AnimationDatas.front().Name);
        UpdateToGPU();
    }
}

// ---- What hangs on it

SceneObject& GPUAnimationComponent::Anchor(const std::string& pPart) {
    const int part = mFigure ? mFigure->PartOf(pPart) : -1;
    if (part < 0) {
        return Owner();
    }
    const auto known = std::ranges::find(mFollowers, part, &Follower::Part);
    if (known != mFollowers.end() && known->Node) {
        return *known->Node;
    }
    SceneObject& node = *SceneObject::Create(pPart, &Owner());
    node.Layer = Owner().Layer;
    mFollowers.push_back({part, &node});
    // Places the new node at once, as the next pose may be some frames away.
    FollowParts();
    return node;
}

void GPUAnimationComponent::FollowParts() {
    for (const Follower& follower : mFollowers) {
        if (follower.Node) {
            glm::mat4 place = mFigure->PlaceOf(follower.Part, mAnimationState.x);
            if (mAnimationState.z < 1) {
                place = mFigure->PlaceOf(follower.Part, mAnimationState.y) * (1 - mAnimationState.z) +
                        place * mAnimationState.z;
            }
            follower.Node->SetLocalPosition(glm::vec3(place[3]));
            // A mix of matrices is no longer a pure rotation, hence the normalizing.
            follower.Node->SetLocalRotation(glm::normalize(glm::quat_cast(glm::mat3(place))));
        }
    }
}

// ---- How it looks

Engine::Bounds GPUAnimationComponent::WorldBounds() const {
    return mFigure ? mFigure->Bounds.Transformed(Owner().WorldMatrix()) : Engine::Bounds();
}

void GPUAnimationComponent::Draw(Engine::DrawList& pList) {
    const glm::vec4 place = pList.Through().Projection * Owner().WorldMatrix()[3];
    constexpr float Edge = 1.25f;  // of a figure that is half in the picture
    // Tests the figure's origin only. Multiplying by w instead of dividing also skips a figure
    // behind a perspective camera, where w is negative.
    if (!mCurrent.Animation || std::abs(place.x) > Edge * place.w || std::abs(place.y) > Edge * place.w) {
        return;
    }
    const glm::vec3 light = Tolvar::LightSystemSetting::LightAt(Owner().Position());
    const Engine::DrawList::Instance instance{Owner().WorldMatrix(), Color * glm::vec4(light, 1), mAnimationState};
    pList.AddMesh(LookOf(Texture.get()), *Mesh, {&instance, 1});
}

}  // namespace GPUAnimationLib
