#pragma once

#include "engine/core/NamedEnum.h"

namespace Tolvar {

/// The vibrations outside a board; each has a clip of its name.
NAMED_ENUM(VibrateType, VibrateLightShort = 1, VibrateMediumShort, VibrateMediumLong, VibrateHeavyShort, VibrateCombine,
           VibrateBuild, VibrateLightLong, VibrateCleanDust);

}  // namespace Tolvar
