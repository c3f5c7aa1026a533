#pragma once

#include "engine/async/Task.h"
#include "engine/core/Curve.h"
#include "engine/scene/SceneObject.h"
#include "ids/Layers.h"

#include <functional>
#include <optional>
#include <stop_token>

namespace Engine {
class Renderer;
}

namespace ParticleShadow2D::Core {
class ParticleComp;
}

namespace Tolvar {

/// One thing that flies over the screen and tells by that what the player gets: a coin, a piece, a number. It has an
/// object from the pools; its owner keeps it between flights, out of sight, and steps it every frame.
///
///     RewardItemViewBase coin("template_effectui_coin", {.Parent = parent});
///     coin.OnSpawn();
///     coin.PlayFlyAnim({.Duration = 0.6f, .Begin = chest, .End = counter, .Ctrl = above}, [&] { AddCoin(); });
class RewardItemViewBase {
public:
    /// The scale of pieces on the board; 1 while there is none.
    static float BoardScale();

    struct Options {
        Engine::SceneObject* Parent = nullptr;
        std::string EffectAddress = {};       ///< plays while it flies
        bool UseParentPositionSpace = false;  ///< flights that run by themselves go along with a parent that moves
        int BottomLayer = ZelFramework::HConst::SortingLayer::UI;
        float BaseScale = BoardScale();  ///< the size at a scale of 1
    };
    RewardItemViewBase(const std::string& pAddress, const Options& pOptions);
    explicit RewardItemViewBase(const std::string& pAddress) : RewardItemViewBase(pAddress, Options()) {}
    virtual ~RewardItemViewBase() { Dispose(); }
    RewardItemViewBase(const RewardItemViewBase&) = delete;

    /// Null when its template is missing, and after Dispose(); everything else then does nothing.
    Engine::SceneObject* GetSceneObject() const { return mGo; }
    /// A component of its template, or null.
    template <class T>
    T* Find(std::string_view pPath) const {
        return mGo ? mGo->Find<T>(pPath) : nullptr;
    }
    /// Gives the objects back. What it was to do, it does no more.
    void Dispose();
    std::function<void(RewardItemViewBase&)> OnDestroyBeforeEvent;

    // The item comes from its owner's store and goes back. Overrides call the base first.
    virtual void OnSpawn();
    virtual void Reset();
    virtual void OnEngineUpdate(float pDeltaTime);

    /// In so many seconds it parks itself, or what else DestroySelf() does. Without a delay pOnDestroy is told at once,
    /// and with pCoverDestroyFunction takes the place of that.
    void DelayDestroy(float pDelay, const std::function<void(RewardItemViewBase&)>& pOnDestroy = {},
                      bool pCoverDestroyFunction = false);

    // ---- Movement

    /// Along a curve with one control point, or with two. The curves run over the share of the time: how far it has
    /// come, and how large it is; without keys that is the share itself, and 1. Places are those of the world.
    struct Flight {
        float Duration = 0;
        glm::vec3 Begin = glm::vec3(0), End = glm::vec3(0), Ctrl = glm::vec3(0);
        std::optional<glm::vec3> Ctrl2 = {};
        Engine::Curve Move = {}, Scale = {};
        float UISacleEffectFactor = 100;  ///< how much larger it is below the interface while it flies by itself

        glm::vec3 At(float pShare) const;
    };
    /// The flight goes in the steps of its owner.
    void PlayFlyAnim(Flight pFlight, std::function<void()> pCompleted);
    // Tasks run by themselves, and no longer than this object. Cancelled ones jump to their end and answer true.
    Engine::Task<bool> PlayFlyAnimAsync(Flight pFlight, std::stop_token pCancel = {});
    Engine::Task<bool> PlayScaleAnimAsync(float pDuration, Engine::Curve pScale, std::stop_token pCancel = {});
    Engine::Task<bool> PlayFadeInAnimAsync(float pDuration, Engine::Curve pAlpha, std::stop_token pCancel = {});

    // ---- Looks

    void SetActive(bool pActive);
    void SetPos(const glm::vec3& pPosition, bool pIsWorld = true);
    glm::vec3 GetPos() const { return mGo ? mGo->Position() : glm::vec3(0); }
    void SetRotation(const glm::vec3& pDegrees);
    void SetScale3(const glm::vec3& pScale);
    glm::vec3 GetScaleV3() const { return mGo ? mGo->LocalScale() : glm::vec3(0); }
    /// The alpha is a part of what its template gives.
    virtual void SetAlpha(float pAlpha);
    /// The order among all that is drawn; its parts keep theirs, and the effect lies right under them.
    virtual void SetOrderInLayer(int pOrder);
    void AddOrderInLayer(int pAdd);
    void ResetOrderInLayer();
    void SetLayer(int pLayer);
    /// A view below the interface takes that layer and the size that it flies with there.
    void TransToUIIfNeed();

    // What only some kinds have.
    virtual void PlayFrameAnim(float /*duration*/, bool /*isRandomAtlas*/, bool /*isRandomBeginFrameIndex*/) {}
    virtual void GenerateItemEffect(const std::string& /*address*/) {}
    virtual void ItemTrailingEffect(const std::string& /*address*/) {}

protected:
    /// When its time is over: back to the pools, or only out of sight.
    virtual void DestroySelf() { Dispose(); }
    ParticleShadow2D::Core::ParticleComp* Effect() const;
    void PlayEffect(bool pPlay) const;
    /// One more effect at a part of it, until it is given back; its order is counted from pOrder.
    void AddItemEffect(const std::string& pAddress, Engine::SceneObject* pPart, int pOrder);
    void ReleaseItemEffects();
    void SetScale(float pScale) { SetScale3(glm::vec3(mBaseScale * pScale)); }
    /// Calls pStep with the share of the time, once a frame from now on. True when cancelled.
    static Engine::Task<bool> Animate(float pDuration, std::function<void(float)> pStep, std::stop_token pCancel);

private:
    bool ParentLayerIsUI() const;
    /// How much larger things are below the interface.
    float UIFactor() const { return ParentLayerIsUI() ? mUIScale : 1; }

    Engine::Handle<Engine::SceneObject> mGo;
    Engine::Handle<Engine::SceneObject> mEffectGo;
    std::vector<Engine::Handle<Engine::SceneObject>> mItemEffects;
    const float mBaseScale;
    const bool mUseParentPositionSpace;
    struct Part {
        Engine::Handle<Engine::Renderer> Renderer;
        int Order;  // these two as the template gives them
        float Alpha;
    };
    std::vector<Part> mParts;

    bool mHasReset = false;
    float mUIScale = 100;
    std::optional<float> mDelayDestroyTime;
    std::optional<Flight> mFlight;
    float mCurFlyTime = 0;
    std::function<void()> mOnFlyCompleted;
};

}  // namespace Tolvar
