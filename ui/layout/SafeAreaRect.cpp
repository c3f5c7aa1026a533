#include "ui/layout/SafeAreaRect.h"

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

#include <cmath>

namespace Tolvar {

void SafeAreaRect::Update() {
    const Engine::Device& device = Engine::Device::Get();
    const auto& area = device.SafeArea;
    const Screen now = {area.X, area.Y, area.Width, area.Height, device.ScreenWidth, device.ScreenHeight};
    if (now == mLast) {
        return;
    }
    mLast = now;
    const glm::vec2 screen(now.ScreenWidth, now.ScreenHeight);
    const auto part = [&](int pX, int pY, float pElse) {
        const glm::vec2 place = glm::vec2(pX, pY) / screen;
        return std::isfinite(place.x) && std::isfinite(place.y) ? place : glm::vec2(pElse);
    };
    Engine::RectTransform& rect = Owner().AddRect();
    rect.SetAnchors(part(now.X, now.Y, 0), part(now.X + now.Width, now.Y + now.Height, 1));
    rect.SetOffsets(glm::vec2(0), glm::vec2(0));
}

}  // namespace Tolvar
