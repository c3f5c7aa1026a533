#include "widgets/effects/ScreenEffects.h"

#include "engine/core/Device.h"
#include "engine/render/Texture.h"
#include "framework/logging/HLog.h"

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
        canvas->ScaleFactor = std::min(screen.y / usual.y, screen.x / usual.x);
    }
}

namespace Eliminate {

void RadialBlurEffect::OnEnable() {
    auto* camera = Owner().Get<Engine::Camera>();
    if (!mMaterial) {
        mMaterial = Engine::Material::FromShader("Custom/RadialBlur");
    }
    if (!camera || !mMaterial) {
        return SetEnabled(false);
    }
    camera->ImageEffect = [this](const Engine::Texture& pPicture, Engine::Texture& pTarget) { Blur(pPicture, pTarget); };
}

void RadialBlurEffect::OnDisable() {
    if (auto* camera = Owner().Get<Engine::Camera>()) {
        camera->ImageEffect = nullptr;
    }
    mSmaller = nullptr;
}

void RadialBlurEffect::Blur(const Engine::Texture& pPicture, Engine::Texture& pTarget) {
    const float divisor = std::clamp(DownSample, 1.0f, 16.0f);
    const auto part = [&](int pSide) { return std::max(1, static_cast<int>(static_cast<float>(pSide) / divisor)); };
    const int width = part(pPicture.Width());
    const int height = part(pPicture.Height());
    if (!mSmaller || mSmaller->Width() != width || mSmaller->Height() != height) {
        mSmaller = Engine::Texture::Create(width, height);
    }
    Engine::DrawList::Copy(pPicture, *mSmaller);
    mMaterial->Set("_IterationNumber", IterationNumber);
    mMaterial->Set("_center", glm::vec4(center, 0, 0));
    Engine::DrawList::Copy(*mSmaller, pTarget, mMaterial.get());
}

}  // namespace Eliminate
}  // namespace Tolvar
