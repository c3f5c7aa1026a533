#include "framework/scene/ResolutionScale.h"

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/render/Display.h"
#include "framework/util/Format.h"

#include <algorithm>

namespace ZelFramework {

void ApplyResolutionScale(float pScale) {
    const auto width = static_cast<float>(Engine::Device::Get().ScreenWidth);
    const auto height = static_cast<float>(Engine::Device::Get().ScreenHeight);
    const float scale = std::max({pScale, 360 / width, 640 / height});
    Engine::Display::SetRenderScale(scale);
    Engine::Log::Info(Format("渲染分辨率: {0}x{1}. 适配模式已更新.", static_cast<int>(width * scale),
                             static_cast<int>(height * scale)));
}

}  // namespace ZelFramework
