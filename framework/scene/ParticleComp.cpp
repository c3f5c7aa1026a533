/*
 * Runs groups of particle systems as one, where a system can have a shadow: a second system seeded
 * alike so that it emits the same particles. ParticleComp passes a command to its plain systems
 * and to its shadow pairs, and ParticleShadow applies it to both halves of a pair. Init comes
 * first, because it hands the pairs their manner and records the orders that ResetSortingOrder
 * restores. After Play, OnEngineUpdate has to run in every frame, since the shadow's size and
 * offset follow a clock that adds up frame times.
 */
#include "framework/scene/ParticleComp.h"

#include "engine/core/Clock.h"

#include <glm/common.hpp>

#include <algorithm>
#include <limits>

using Engine::ParticleSystem;

namespace ParticleShadow2D::Core {

// Main comes before Shadow, and either handle may be empty. Play and Stop pass IsShadowOn(), which
// also heeds the manner's switch; setters of size, order and layer pass IsEnableShadow alone.
template <class Action>
void ParticleShadow::ForBoth(bool pWithShadow, Action pAction) {
    if (Main) {
        pAction(*Main);
    }
    if (Shadow && pWithShadow) {
        pAction(*Shadow);
    }
}

void ParticleShadow::Init(const ParticleManner& pManner) {
    mManner = pManner;
    mIsPlaying = false;
    mInitialSortingOrder = Main ? Main->Order : 0;
}

void ParticleShadow::Restart(bool pWithShadow) {
    // Stepped once for the pair, before both systems read it, so they share a seed while the next
    // start gets another. 4294967294 is followed by 0.
    sRandomSeed = sRandomSeed == 4294967294 ? 0 : sRandomSeed + 1;
    ForBoth(pWithShadow, [](ParticleSystem& pSystem) {
        pSystem.Stop(true, false);
        pSystem.Seed = sRandomSeed;
    });
}

void ParticleShadow::Play() {
    Restart(IsShadowOn());
    ForBoth(IsShadowOn(), [](ParticleSystem& pSystem) { pSystem.Play(false); });
    mIsPlaying = true;
    mCurTime = 0;
}

void ParticleShadow::Stop() {
    mIsPlaying = false;
    ForBoth(IsShadowOn(), [this](ParticleSystem& pSystem) { pSystem.Stop(mManner.StopClears, !mManner.StopClears); });
}

void ParticleShadow::OnEngineUpdate() {
    if (!mIsPlaying || !Shadow || !IsShadowOn()) {
        return;
    }
    mCurTime += Engine::Clock::DeltaTime();
    // A duration of 0 gives 1 without a division. With Duration 2 and 0.5 gone, time is 0.25.
    const float time = mCurTime < Duration ? mCurTime / Duration : 1;
    // The frame that reaches 1 still goes on to SimulateShadow, so the curves arrive at their end.
    mIsPlaying = time < 1;
    SimulateShadow(time);
}

// Shadow must be set; OnEngineUpdate and Simulate test it first. Size and place are worked out
// afresh from pTime, not added to the last ones, so moments can be shown in any order.
void ParticleShadow::SimulateShadow(float pTime) {
    if (Config.IsEnableShadowScaleAnim) {
        const glm::vec2& range = Config.ShadowScaleRange;
        // A range of 0.5 to 1.5 with the curve at 0.25 gives 0.75. SetSize writes SizeFactor too,
        // so that branch multiplies by StartSizeMultiplier or the group's size would be lost.
        const float scale = glm::mix(range.x, range.y, Config.ShadowTimeScaleCurve.Evaluate(pTime, 1));
        (mManner.ScalesFlying ? Shadow->SizeOverLifeFactor : Shadow->SizeFactor) =
            mManner.ScalesFlying ? scale : scale * StartSizeMultiplier;
    }
    if (Config.IsEnableShadowPosOffsetAnim) {
        const glm::vec3 offset = Config.ShadowPosOffsetDir * Config.ShadowPosOffsetMultiplier *
                                 Config.ShadowTimePosOffsetCurve.Evaluate(pTime, 1);
        Engine::SceneObject& shadow = Shadow->Owner();
        // Without a main system there is no place to follow, so the offset starts from the parent.
        if (SimulationMode == Simulation::Local || !Main) {
            shadow.SetLocalPosition(offset);
        } else {
            shadow.SetPosition(Main->Owner().Position() + offset);
        }
    }
}

void ParticleShadow::Simulate(float pTime) {
    if (Shadow && IsEnableShadow) {
        SimulateShadow(pTime);
    }
    ForBoth(IsEnableShadow, [pTime](ParticleSystem& pSystem) { pSystem.Simulate(pTime, false); });
}

void ParticleShadow::SetSize(float pSize) {
    // Kept as a product for SimulateShadow: from 1, sizes 2 and then 3 leave 6.
    StartSizeMultiplier *= pSize;
    ForBoth(IsEnableShadow, [this](ParticleSystem& pSystem) { pSystem.SizeFactor = StartSizeMultiplier; });
}

void ParticleShadow::AddSortingOrder(int pAdd) {
    ForBoth(IsEnableShadow, [pAdd](ParticleSystem& pSystem) { pSystem.Order += pAdd; });
}

void ParticleShadow::SetSortingOrder(int pOrder) {
    // An order of 10 gives the main system 10 and the shadow 5; the address tells them apart.
    ForBoth(IsEnableShadow,
            [&](ParticleSystem& pSystem) { pSystem.Order = &pSystem == Main.Get() ? pOrder : pOrder - 5; });
}

void ParticleShadow::SetLayer(int pLayer) {
    ForBoth(IsEnableShadow, [pLayer](ParticleSystem& pSystem) { pSystem.Owner().Layer = pLayer; });
}

void ParticleShadow::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Main, Shadow, Duration, StartSizeMultiplier, IsEnableShadow, Config, SimulationMode);
    pFields.MayBeEmpty(Shadow);
}

void ParticleComp::Init() {
    // A second pass would take the current orders of the shadow pairs for their initial ones and
    // append surplus entries to mInitialSortingOrders.
    if (mHasInit) {
        return;
    }
    mHasInit = true;
    mManner = Manner();
    for (auto& shadow : Shadows) {
        shadow->Init(mManner);
    }
    for (auto& system : Particles) {
        mInitialSortingOrders.push_back(system->Order);
    }
}

void ParticleComp::OnEngineUpdate() {
    if (mIsPlaying) {
        for (auto& shadow : Shadows) {
            shadow->OnEngineUpdate();
        }
    }
}

void ParticleComp::Play() {
    mIsPlaying = true;
    for (auto& system : Particles) {
        system->Play(false);
    }
    for (auto& shadow : Shadows) {
        shadow->Play();
    }
}

void ParticleComp::Stop() {
    mIsPlaying = false;
    for (auto& system : Particles) {
        system->Stop(mManner.StopClears, false);
    }
    for (auto& shadow : Shadows) {
        shadow->Stop();
    }
}

void ParticleComp::SetSize(float pSize) {
    for (auto& system : Particles) {
        system->SizeFactor *= pSize;
    }
    for (auto& shadow : Shadows) {
        shadow->SetSize(pSize);
    }
}

void ParticleComp::AddSortingOrder(int pAdd) {
    for (auto& system : Particles) {
        system->Order += pAdd;
    }
    for (auto& shadow : Shadows) {
        shadow->AddSortingOrder(pAdd);
    }
}

void ParticleComp::SetSortingOrder(int pOrder) {
    for (auto& system : Particles) {
        system->Order = pOrder;
    }
    for (auto& shadow : Shadows) {
        shadow->SetSortingOrder(pOrder);
    }
}

void ParticleComp::ResetSortingOrder() {
    // Entries match Particles by index, so that list must not shrink or be rearranged after Init.
    for (size_t i = 0; i < mInitialSortingOrders.size(); ++i) {
        Particles[i]->Order = mInitialSortingOrders[i];
    }
    for (auto& shadow : Shadows) {
        shadow->ResetSortingOrder();
    }
}

void ParticleComp::SetLayer(int pLayer) {
    for (auto& system : Particles) {
        system->Owner().Layer = pLayer;
    }
    for (auto& shadow : Shadows) {
        shadow->SetLayer(pLayer);
    }
}

float ParticleComp::GetDuration() const {
    // Starts below any length, so the first one replaces it: systems of 2 and 3 with a shadow of 5
    // give 5.
    float longest = std::numeric_limits<float>::lowest();
    for (const auto& system : Particles) {
        longest = std::max(longest, system->Duration);
    }
    for (const auto& shadow : Shadows) {
        longest = std::max(longest, shadow->Duration);
    }
    return longest;
}

}  // namespace ParticleShadow2D::Core
