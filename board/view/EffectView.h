#pragma once

#include "board/view/IEliminateView.h"

#include <map>

namespace Engine {
class Skeleton;
}

namespace ParticleShadow2D::Core {
class ParticleComp;
}

namespace Tolvar::Eliminate {

class ParticleForceFieldComp;

/// Something that flashes, bursts or flies over the board. It plays from the moment it is spawned; nearly all effects
/// are nothing but a template, a layer and the time after which they go back.
class EffectViewBase : public IEliminateView {
public:
    EffectViewBase(EliminatePool& pPool, const EliPool& pKind);

    void OnSpawn() override;
    void OnDespawn() override;
    void OnEngineUpdate(float pDeltaTime) override;

    /// How long the settings let it stay.
    float Lifetime() const { return mLifetime; }
    void DelayDestroy(float pSeconds);
    /// Where its particles are drawn to, if it has such a place.
    void PlaceForceField(const glm::vec3& pLocal);
    /// Whoever has it ends it.
    void KeepAlive() { mDestroy.Stop(); }
    /// Called once, when it goes back.
    std::function<void()> OnDespawnEvent;

    /// Two special pieces become one. It goes back with the end of the clip at the latest.
    void PlayCombine(SwapDirection pDirection, CellType pFrom, CellType pTo);

protected:
    void PlayParticles(bool pOn);

    /// Heard from its beginning until it ends, StopSound or the end of the effect.
    void PlaySound(int pId);
    void StopSound(int pId);

private:
    int OwnScreenLayer() const override { return mOwnLayer; }

    float mLifetime;
    int mOwnLayer = 0;
    ViewTimer mDestroy;
    std::vector<ParticleShadow2D::Core::ParticleComp*> mParticleComps;  // its own and those of its parts
    ParticleForceFieldComp* mForceField = nullptr;
    std::map<int, int> mSounds;  // what StopSound of the audio wants, by their numbers
};

}  // namespace Tolvar::Eliminate
