#pragma once

#include "engine/render/Sprite.h"

#include <string>
#include <vector>

namespace Tolvar {

/// Pictures that follow one another, round and round.
struct FrameAnim {
    using Frames = std::vector<std::shared_ptr<Engine::Sprite>>;
    static Frames Load(const std::vector<std::string>& pNames);

    Frames Sprites;
    float IntervalTime = 0;  ///< seconds a picture; 0 stands still
    float Time = 0;          ///< of the one that is shown
    size_t Index = 0;

    void OnEngineUpdate(float pDeltaTime, Engine::SpriteRenderer& pSkin);
};

}  // namespace Tolvar
