#pragma once

#include "engine/async/Task.h"
#include "engine/core/Curve.h"
#include "engine/scene/SceneObject.h"

#include <functional>
#include <optional>
#include <stop_token>

namespace Engine {
class SpriteRenderer;
}

namespace Tolvar::Eliminate {
class ParticleComps;
}

namespace Tolvar {

/// One thing that flies over the screen and tells by that what the player gets: a coin, a piece, a number. It has an
/// object from the pools for as long as it lives; its owner keeps it between flights, and steps it every frame.
///
///     RewardItemView coin("template_effectui_coin", parent);
///     coin.OnSpawn();
///     coin.PlayFlyAnim({.Duration = 0.6f, .Begin = chest, .End = counter, .Ctrl = above}, [&] { AddCoin(); });
class RewardItemView {
public:
    /// pBaseScale is the size at a scale of 1. The effect, if any, plays while it flies.
    explicit RewardItemView(const std::string& pAddress, Engine::SceneObject* pParent = nullptr, float pBaseScale = 1,
                            const std::string& pEffectAddress = "");
    virtual ~RewardItemView();
    RewardItemView(const RewardItemView&) = delete;

    /// Null when its template is missing; everything else then does nothing.
    Engine::SceneObject* GetSceneObject() const { return mGo; }

    // From the owner's store and back: as new, or out of sight and at rest.
    void OnSpawn();
    void Reset();
    void OnEngineUpdate(float pDeltaTime);

    /// Along a curve with one control point, or with two. The curves run over the share of the time: how far it has
    /// come, and how large it is; without keys that is the share itself, and 1. Places are those of the world.
    struct Flight {
        float Duration = 0;
        glm::vec3 Begin = glm::vec3(0), End = glm::vec3(0), Ctrl = glm::vec3(0);
        std::optional<glm::vec3> Ctrl2 = {};
        Engine::Curve Move = {}, Scale = {};

        glm::vec3 At(float pShare) const;
    };
    /// In the steps of its owner.
    void PlayFlyAnim(Flight pFlight, std::function<void()> pCompleted);
    // By themselves. Cancelled ones jump to their end and answer true.
    Engine::Task<bool> PlayFlyAnimAsync(Flight pFlight, std::stop_token pCancel = {});
    Engine::Task<bool> PlayScaleAnimAsync(float pDuration, Engine::Curve pScale, std::stop_token pCancel = {});
    Engine::Task<bool> PlayFadeInAnimAsync(float pDuration, Engine::Curve pAlpha, std::stop_token pCancel = {});

    void SetActive(bool pActive);
    void SetPos(const glm::vec3& pPosition);
    glm::vec3 GetPos() const { return mGo ? mGo->Position() : glm::vec3(0); }
    void SetScale(float pScale);
    /// In parts of what its template gives.
    virtual void SetAlpha(float pAlpha);
    /// Among all that is drawn; its parts keep their order, and the effect lies under them.
    void SetOrderInLayer(int pOrder);
    void SetLayer(int pLayer);

protected:
    virtual void OnUpdate(float /*deltaTime*/) {}

private:
    void Show(const Flight& pFlight, float pShare);
    /// Calls pStep with the share of the time, once a frame and at the end.
    static Engine::Task<bool> Animate(float pDuration, std::function<void(float)> pStep, std::stop_token pCancel);

    Engine::Handle<Engine::SceneObject> mGo;
    Engine::Handle<Engine::SceneObject> mEffectGo;
    Eliminate::ParticleComps* Effect() const;
    const float mBaseScale;
    struct Part {
        Engine::Handle<Engine::SpriteRenderer> Sprite;
        int Order;  // these two as the template gives them
        float Alpha;
    };
    std::vector<Part> mParts;

    std::optional<Flight> mFlight;
    float mFlyTime = 0;
    std::function<void()> mOnFlyCompleted;
};

}  // namespace Tolvar
