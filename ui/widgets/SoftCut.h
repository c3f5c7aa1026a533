#pragma once

#include "engine/scene/SceneObject.h"

namespace Tolvar {

/// Lays the last picture of the whole screen over a layer of the interface, where it fades: before a change that would
/// be a hard cut. Touches go through it.
class SoftCut : public Engine::Component {
public:
    static void Begin(Engine::SceneObject& pLayer, float pSeconds = 0.35f);

    void OnUpdate() override;

private:
    float mSeconds = 0;
};

}  // namespace Tolvar
