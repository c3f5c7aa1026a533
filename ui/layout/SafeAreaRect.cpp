/*
 * Anchors the owner's rectangle to the corners of the safe area, taken as fractions of the screen,
 * with no offsets. Waking and updating both compare these corners with the last ones, so the
 * rectangle is written only after a change.
 */
#include "ui/layout/SafeAreaRect.h"

#include "engine/core/Device.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

#include <cmath>

namespace Tolvar {

SafeAreaRect::Corners SafeAreaRect::Now() {
    const Engine::Device& device = Engine::Device::Get();
    const auto& area = device.SafeArea;
    const auto part = [&](int pX, int pY, float pElse) {
        const glm::vec2 place = glm::vec2(pX, pY) / glm::vec2(device.ScreenWidth, device.ScreenHeight);
        // A screen size of 0 gives no finite quotient; the corners then fall back to 0 and 1, the
        // whole screen.
        return std::isfinite(place.x) && std::isfinite(place.y) ? place : glm::vec2(pElse);
    };
    return {part(area.X, area.Y, 0), part(area.X + area.Width, area.Y + area.Height, 1)};
}

void SafeAreaRect::Update() {
    if (const Corners now = Now(); now != mLast) {
        mLast = now;
        Engine::RectTransform& rect = Owner().AddRect();
        rect.SetAnchors(now.first, now.second);
        rect.SetOffsets(glm::vec2(0), glm::vec2(0));
    }
}

}  // namespace Tolvar
