/*
 * Hooks a blur pass into the camera on the same object while the component is enabled. OnEnable()
 * installs the callback, Blur() shrinks the picture into a buffer and draws that to the target
 * through the material, and OnDisable() takes both callback and buffer away.
 */
#include "widgets/effects/ScreenEffects.h"

#include "engine/render/Texture.h"

#include <cmath>

namespace Tolvar::Eliminate {

void RadialBlurEffect::OnEnable() {
    auto* camera = Owner().Get<Engine::Camera>();
    if (!mMaterial) {
        mMaterial = Engine::Material::FromShader("Custom/RadialBlur");
    }
    if (!camera || !mMaterial) {
        return SetEnabled(false);
    }
    camera->ImageEffect = [this](const Engine::Texture& pPicture, Engine::Texture& pTarget) {
        Blur(pPicture, pTarget);
    };
}

void RadialBlurEffect::OnDisable() {
    if (auto* camera = Owner().Get<Engine::Camera>()) {
        // The callback captures this, so it must not outlast the component.
        camera->ImageEffect = nullptr;
    }
    mSmaller = nullptr;
}

void RadialBlurEffect::Blur(const Engine::Texture& pPicture, Engine::Texture& pTarget) {
    const float divisor = std::clamp(DownSample, 1.0f, 16.0f);
    // A side of 1000 at 3 becomes 333, and at least one pixel is left.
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

}  // namespace Tolvar::Eliminate
