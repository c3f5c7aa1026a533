#pragma once

#include "engine/core/Data.h"

namespace Tolvar::Eliminate {

/// How much of particles is shown beyond themselves; the same for the whole game.
struct ParticleConfig {
    bool IsEnableShadow = false;  ///< those that have shadow copies
    bool IsEnableShadowSizeAnim = false;
    bool IsEnableShadowPosOffsetAnim = false;
    bool IsEnableShadow_GM = false;  ///< for developers: shadows start, move and stop only while this is on
    int ForceFieldLevel = 0;         ///< which effects may push other particles: 0 for none, then more with each level
    FIELDS(IsEnableShadow, IsEnableShadowSizeAnim, IsEnableShadowPosOffsetAnim, IsEnableShadow_GM, ForceFieldLevel)

    static ParticleConfig& Get();
};

}  // namespace Tolvar::Eliminate
