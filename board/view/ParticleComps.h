#pragma once

#include "board/view/ParticleConfig.h"
#include "engine/render/Particles.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"

#include <vector>

namespace Tolvar::Eliminate {

/// Gives a particle system a shadow: a second one that emits the same particles, smaller and further away with time.
class ParticleShadow : public Engine::Component {
public:
    Engine::Handle<Engine::ParticleSystem> Main;    ///< that of the own object when null
    Engine::Handle<Engine::ParticleSystem> Shadow;  ///< the child named like the own object with "_shadow" when null
    float Duration = 1;
    float StartSizeMultiplier = 1;
    bool IsEnable = true;
    Engine::Curve ShadowSizeCurve;
    glm::vec3 ShadowPosOffset = glm::vec3(0);
    float ShadowPosOffsetAdjust = 1;
    Engine::Curve ShadowPosOffsetCurve;

    void Init(const ParticleConfig& pConfig);
    void OnEngineUpdate();
    void Play();
    void Stop();
    void SetSize(float pSize);
    void AddScreenLayer(int pAdd);
    void SetScreenLayer(int pLayer);
    void ResetScreenLayer() { SetScreenLayer(mInitialSortingOrder); }
    void SetSortingLayer(int pLayer);

    // To look at any moment of it.
    void OnSimulateBegin();
    void Simulate(float pTime);

    FIELDS(Main, Shadow, Duration, StartSizeMultiplier, IsEnable, ShadowSizeCurve, ShadowPosOffset,
           ShadowPosOffsetAdjust, ShadowPosOffsetCurve)
    void OnDisable() override { mIsPlaying = false; }

private:
    /// The systems that are used: one, or two with the shadow.
    template <class Action>
    void ForUsed(Action pAction, bool pWithShadow = true);
    void Animate(float pTime);
    /// Clears both, so that they emit the same particles next.
    void DrawSeed(bool pWithShadow);

    ParticleConfig mConfig;  // as the group found it
    float mCurTime = 0;
    bool mIsPlaying = false;
    int mInitialSortingOrder = 0;
};

/// Starts, stops, resizes and orders the particle systems of a template as one. Its owner calls Init first.
class ParticleComps : public Engine::Component {
public:
    std::vector<Engine::Handle<Engine::ParticleSystem>> Particles;
    std::vector<Engine::Handle<ParticleShadow>> ParticleShadows;

    void Init();
    /// Moves the shadows; every frame.
    void OnEngineUpdate();
    void Play();
    /// Nothing new is emitted; what flies, flies on.
    void Stop();
    /// Whether Play was called last, also when the systems have finished by themselves.
    bool IsPlaying() const { return mIsPlaying; }
    /// Multiplies what was set before.
    void SetSize(float pSize);
    void AddScreenLayer(int pAdd);
    void SetScreenLayer(int pLayer);
    void ResetScreenLayer();
    /// The layer of the objects, by which cameras choose.
    void SetSortingLayer(int pLayer);

    FIELDS(Particles, ParticleShadows)

private:
    bool mHasInit = false;
    bool mIsPlaying = false;
    std::vector<int> mInitialOrders;
};

/// Switches its object's force field on for a moment when the effect that it belongs to begins.
class ParticleForceFieldComp : public Engine::Component {
public:
    int Level = 1;  ///< the first ForceFieldLevel that lets it act
    float DelayTime = 0;
    int InfluenceFrame = 1;

    void Play();
    void Stop();
    void OnEngineUpdate();

    FIELDS(Level, DelayTime, InfluenceFrame)

private:
    void Switch(bool pOn);

    bool mIsPlaying = false;
    float mRemainDelay = 0;
    int mRemainFrame = 0;
};

/// Makes these components known to templates.
void RegisterParticleComps();

}  // namespace Tolvar::Eliminate
