/*
 * Scales the screen's size for drawing, raises each side to its own minimum and hands the result
 * to the display.
 */
#include "framework/scene/ResolutionScale.h"

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/render/Display.h"
#include "framework/util/Format.h"

#include <algorithm>

namespace ZelFramework {

void ApplyResolutionScale(float pScale) {
    const Engine::Device& device = Engine::Device::Get();
    const auto part = [pScale](int pPixels) { return static_cast<int>(static_cast<float>(pPixels) * pScale); };
    // At 0.667, 1080 by 1920 becomes 720 by 1280, as fractions are cut off.
    const int width = std::max(part(device.ScreenWidth), 360);
    const int height = std::max(part(device.ScreenHeight), 640);
    Engine::Display::SetRenderSize(width, height);
    Engine::Log::Info(Format("渲染分辨率: {0}x{1}. 适配模式已更新.", width, height));
}

}  // namespace ZelFramework
