#pragma once

namespace ZelFramework {

/// Draws this part of the screen's pixels from now on, but at least 360 in a row and 640 in a column.
void ApplyResolutionScale(float pScale);

}  // namespace ZelFramework
