/*
 * Scales the listed particle systems from the values each had when first met, so a new factor
 * replaces the last one instead of multiplying it.
 */
#include "ui/widgets/EffectScale.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <cmath>

namespace Tolvar::Effect {

void EffectScale::OnSetScale(float pScale) {
    // Grows with the logarithm: 10 gives 2, 1 gives 1, and 0.1 or less gives 0. Factors without a
    // logarithm are caught first.
    const float less = pScale > 0 ? std::max(std::log10(pScale) + 1, 0.0f) : 0;
    // Matched by index, so the list must keep its order once values are remembered.
    mUsual.resize(mParticleSystemList.size());
    for (size_t i = 0; i < mUsual.size(); ++i) {
        Engine::ParticleSystem* particles = mParticleSystemList[i].Get();
        if (!particles) {
            Engine::Log::Error("EffectScale UpdateCacheInfo varPs is null  transform = " + Owner().Name);
            continue;
        }
        if (!mUsual[i]) {
            mUsual[i] = Usual{particles->EmitterScale, particles->StartSpeed, particles->StartSize, particles->Rate};
        }
        const Usual& usual = *mUsual[i];
        particles->EmitterScale = usual.Emitter * pScale;
        particles->StartSpeed = {usual.Speed.Min * less, usual.Speed.Max * less + 1};
        particles->StartSize = {usual.Size.Min * less, usual.Size.Max * less};
        particles->Rate = usual.Rate * pScale;
    }
}

}  // namespace Tolvar::Effect
