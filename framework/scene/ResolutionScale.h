#pragma once

namespace ZelFramework {

/// Draws this part of the screen's pixels from now on, but at least 360 in a row and 640 in a column.
void ApplyResolutionScale(float pScale);

// The choice of the player.
inline void SetHighQuality() {
    ApplyResolutionScale(1);
}
inline void SetMediumQuality() {
    ApplyResolutionScale(0.833f);
}
inline void SetLowQuality() {
    ApplyResolutionScale(0.667f);
}

}  // namespace ZelFramework
