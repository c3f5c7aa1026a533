#pragma once

#include "board/view/ParticleConfig.h"
#include "framework/scene/ParticleComp.h"

namespace Tolvar::Eliminate {

using ParticleShadow2D::Core::ParticleComp;

/// A shadow as the board's effects have it: the game's ParticleConfig decides what there is of it.
class ParticleShadow : public ParticleShadow2D::Core::ParticleShadow {
public:
    /// Finds what the template leaves out: the main system on its own object, the shadow on the child that is named
    /// like that with "_shadow".
    void Init(const ParticleShadow2D::Core::ParticleManner& pManner) override;
    void Describe(Engine::Fields& pFields) override;
};

/// A group as the board's effects have it: what flies when it stops, flies on.
class ParticleComps : public ParticleComp {
public:
    void Describe(Engine::Fields& pFields) override;

protected:
    ParticleShadow2D::Core::ParticleManner Manner() const override;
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

    OVERRIDE_FIELDS(Level, DelayTime, InfluenceFrame)

private:
    void Switch(bool pOn);

    bool mIsPlaying = false;
    float mRemainDelay = 0;
    int mRemainFrame = 0;
};

/// Makes all kinds of groups known to templates.
void RegisterParticleComps();

}  // namespace Tolvar::Eliminate
