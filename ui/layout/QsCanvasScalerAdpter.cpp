/*
 * Chooses between scaling by reference size and a fixed factor by comparing the screen's
 * height-to-width ratio with the usual one.
 */
#include "ui/layout/QsCanvasScalerAdpter.h"

#include "engine/core/Device.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <cmath>

using ZelFramework::HLog;

namespace Tolvar {

void QsCanvasScalerAdpter::OnEnable() {
    auto* canvas = Owner().Get<Engine::Canvas>();
    if (!canvas) {
        return;
    }
    const glm::vec2 screen(Engine::Device::Get().ScreenWidth, Engine::Device::Get().ScreenHeight);
    const glm::vec2 usual = DefaultVerticalScreenSize;
    // Three decimals, so tiny differences count as equal. 1917 / 1080 gives 1.775.
    const auto ratio = [](const glm::vec2& pSize) { return std::nearbyint(pSize.y / pSize.x * 1000) / 1000; };
    canvas->ReferenceSize = usual;
    canvas->ScalingMode = Engine::Canvas::Scaling::ScreenSize;
    if (ratio(screen) >= ratio(usual)) {
        return;
    }
    HLog::Info("屏幕纵横比：{0}，默认纵横比：{1}", ratio(screen), ratio(usual));
    HLog::Info("屏幕宽度：{0}，默认宽度：{1}", screen.x, usual.x);
    HLog::Info("屏幕高度：{0}，默认高度：{1}", screen.y, usual.y);
    if (usual.x <= screen.x) {
        canvas->ScalingMode = Engine::Canvas::Scaling::Pixels;
        // The smaller factor keeps both directions within the screen: 1536 by 2048 allows 1.422
        // across and 1.068 upwards, so 1.068 is taken.
        canvas->ScaleFactor = std::min(screen.y / usual.y, screen.x / usual.x);
    }
}

}  // namespace Tolvar
