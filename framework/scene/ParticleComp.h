#pragma once

#include "engine/render/Particles.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"

#include <vector>

namespace ParticleShadow2D::Core {

/// What the kinds of groups do each in their own way.
struct ParticleManner {
    bool StopClears = true;        ///< else what flies, flies on
    bool ScalesFlying = true;      ///< a shadow's animated size is also that of particles that fly already
    const bool* Switch = nullptr;  ///< where it is off, shadows neither start nor move nor stop
};

/// How a shadow leaves its particles: curves over the time of its animation, 0 to 1.
struct ParticleShadowConfig {
    bool IsEnableShadowScaleAnim = false;
    glm::vec2 ShadowScaleRange = {0, 1};  ///< where the curve is 0 and where it is 1
    Engine::Curve ShadowTimeScaleCurve;
    bool IsEnableShadowPosOffsetAnim = false;
    glm::vec3 ShadowPosOffsetDir = glm::vec3(0);
    float ShadowPosOffsetMultiplier = 1;
    Engine::Curve ShadowTimePosOffsetCurve;
    FIELDS(IsEnableShadowScaleAnim, ShadowScaleRange, ShadowTimeScaleCurve, IsEnableShadowPosOffsetAnim,
           ShadowPosOffsetDir, ShadowPosOffsetMultiplier, ShadowTimePosOffsetCurve)
};

/// Gives a particle system a shadow: a second one that emits the same particles, moved and resized with time. Driven by
/// its group.
class ParticleShadow : public Engine::Component {
public:
    Engine::Handle<Engine::ParticleSystem> Main;
    Engine::Handle<Engine::ParticleSystem> Shadow;
    float Duration = 1;
    float StartSizeMultiplier = 1;
    bool IsEnableShadow = true;  ///< else there is the main system alone
    ParticleShadowConfig Config;
    /// What the shadow's offset starts from: its parent, or the main system's place in the world.
    enum class Simulation { Local, World } SimulationMode = Simulation::Local;

    virtual void Init(const ParticleManner& pManner);
    void OnEngineUpdate();
    void Play();
    void Stop();
    void SetSize(float pSize);
    void AddSortingOrder(int pAdd);
    /// The shadow lies 5 lower.
    void SetSortingOrder(int pOrder);
    void ResetSortingOrder() { SetSortingOrder(mInitialSortingOrder); }
    void SetLayer(int pLayer);

    // Tools look at any moment of it: begin, then Simulate.
    void OnSimulateBegin() { Restart(IsEnableShadow); }
    void Simulate(float pTime);
    void SimulateShadow(float pTime);

    void Describe(Engine::Fields& pFields) override;
    void OnDisable() override { mIsPlaying = false; }

protected:
    static inline uint32_t sRandomSeed = 0;

private:
    template <class Action>
    void ForBoth(bool pWithShadow, Action pAction);
    bool IsShadowOn() const { return IsEnableShadow && (!mManner.Switch || *mManner.Switch); }
    /// Clears the systems and has them emit the same particles next.
    void Restart(bool pWithShadow);

    ParticleManner mManner;
    float mCurTime = 0;
    bool mIsPlaying = false;
    int mInitialSortingOrder = 0;
};

/// Marks the objects of shadows.
class ParticleShadowTag : public Engine::Component {};
inline bool IsParticleShadow(const Engine::SceneObject& pObject) {
    return pObject.Get<Engine::ParticleSystem>() && pObject.Get<ParticleShadowTag>();
}

/// Starts, stops, resizes and orders the particle systems of a template as one. Its owner calls Init first, then
/// OnEngineUpdate in every frame: it moves the shadows.
class ParticleComp : public Engine::Component {
public:
    std::vector<Engine::Handle<Engine::ParticleSystem>> Particles;
    std::vector<Engine::Handle<ParticleShadow>> Shadows;

    /// Remembers the orders; later calls do nothing.
    void Init();
    void OnEngineUpdate();
    void Play();
    void Stop();
    /// Whether Play was called last, also when the systems have finished by themselves.
    bool IsPlaying() const { return mIsPlaying; }
    /// Multiplies what was set before.
    void SetSize(float pSize);
    void AddSortingOrder(int pAdd);
    void SetSortingOrder(int pOrder);
    void ResetSortingOrder();
    /// The layer of the objects, by which cameras choose.
    void SetLayer(int pLayer);
    /// The time of the longest system or shadow.
    float GetDuration() const;

    OVERRIDE_FIELDS(Particles, Shadows)

protected:
    virtual ParticleManner Manner() const { return {}; }

private:
    ParticleManner mManner;
    bool mHasInit = false;
    bool mIsPlaying = false;
    std::vector<int> mInitialSortingOrders;
};

}  // namespace ParticleShadow2D::Core
