#pragma once

#include "engine/render/Particles.h"
#include "engine/scene/Templates.h"

#include <optional>
#include <vector>

namespace Tolvar::Effect {

/// Makes particles larger and more: where they begin and how many by the factor, their size and speed by less.
class EffectScale : public Engine::Component {
public:
    std::vector<Engine::Handle<Engine::ParticleSystem>> mParticleSystemList;
    void OnSetScale(float pScale);
    OVERRIDE_FIELDS(mParticleSystemList)

private:
    struct Usual {
        glm::vec3 Emitter;
        Engine::Range Speed, Size;
        float Rate;
    };
    std::vector<std::optional<Usual>> mUsual;
};

}  // namespace Tolvar::Effect
