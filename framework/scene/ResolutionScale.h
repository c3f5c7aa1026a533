#pragma once

namespace ZelFramework {

/// Draws this part of the screen's pixels from now on, but no fewer than 360 × 640.
void ApplyResolutionScale(float pScale);

}  // namespace ZelFramework
