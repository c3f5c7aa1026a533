/*
 * Lets a camera draw into a buffer of another size and copies the result to the screen, changes
 * that size gradually, and runs a camera's picture through a material. Two callbacks lend the
 * buffer to the camera for one draw, so a new size takes effect at the next draw. Levels and
 * ratios both end in a pixel size from which a new buffer is made. The gradual change feeds a
 * slightly different ratio into that path on each frame until the target is reached.
 */
#include "world/camera/RenderScale.h"

#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/render/Display.h"
#include "engine/render/DrawList.h"
#include "engine/render/Texture.h"
#include "world/map/BuildMapMgr.h"

#include <cmath>

using Engine::Camera;
using Engine::Texture;

namespace Tolvar {

// ---- ResolutionConverter

void ResolutionConverter::Describe(Engine::Fields& pFields) {
    pFields("resolution", mResolution);
}

void ResolutionConverter::OnWake() {
    const Engine::Device& device = Engine::Device::Get();
    mSrcScreenSize = mRenderSize = {device.ScreenWidth, device.ScreenHeight};
    mCamera = Owner().Get<Camera>();
    if (!mCamera) {
        return;
    }
    // The camera has the buffer only while it draws: places on the screen are still counted in the screen's pixels.
    mBefore = mCamera->BeforeCull.Add([this](Camera& pCamera) { pCamera.Target = mFrameBuffer; });
    mAfter = mCamera->AfterDraw.Add([this](Camera& pCamera) {
        // The target is taken back in every case; only the copy depends on there being a buffer.
        if (pCamera.Target = nullptr; mFrameBuffer) {
            Engine::DrawList::Copy(*mFrameBuffer, Engine::Display::Screen());
        }
    });
    Apply(mResolution);
}

void ResolutionConverter::OnDestroy() {
    // The callbacks hold this object's pointer, so they must go before it does, unless the camera
    // went first.
    if (mCamera) {
        mCamera->BeforeCull.Remove(mBefore);
        mCamera->AfterDraw.Remove(mAfter);
    }
}

glm::ivec2 ResolutionConverter::GetResolutionSize(Resolution pLevel) const {
    // Indexed by the order of Resolution, so the two must change together. Low on a 1920 x 1080
    // screen gives 768 x 432.
    constexpr float Ratios[] = {1, 0.4f, 0.6f, 0.8f, 1, 1};
    return GetResolutionSize(Ratios[static_cast<size_t>(pLevel)]);
}

glm::ivec2 ResolutionConverter::GetResolutionSize(float pRatio) const {
    const auto part = [pRatio](int pSide) {
        return static_cast<int>(std::nearbyint(static_cast<float>(pSide) * pRatio));
    };
    return {part(mSrcScreenSize.x), part(mSrcScreenSize.y)};
}

void ResolutionConverter::Apply(Resolution pLevel) {
    mResolution = pLevel;
    if (pLevel == Resolution::None) {
        mRenderSize = mSrcScreenSize;
        mFrameBuffer = nullptr;
    } else {
        SetResolutionSize(GetResolutionSize(pLevel));
    }
}

void ResolutionConverter::SetResolutionSizeByRatio(float pRatio) {
    // Set directly, because Apply(Dynamic) would take the table's ratio of 1.
    mResolution = Resolution::Dynamic;
    SetResolutionSize(GetResolutionSize(pRatio));
}

void ResolutionConverter::SetResolutionSize(const glm::ivec2& pSize) {
    // A tiny ratio can round a side to 0, so each keeps at least one pixel.
    mRenderSize = glm::max(pSize, glm::ivec2(1));
    mFrameBuffer = Texture::Create(mRenderSize.x, mRenderSize.y);
}

// ---- DynamicResolution

ResolutionConverter* DynamicResolution::Converter() {
    Camera* camera = Build::BuildMapMgr::Instance().Camera();
    return camera ? &camera->Owner().GetOrAdd<ResolutionConverter>() : nullptr;
}

void DynamicResolution::SetEnable(bool pEnable) {
    mEnable = pEnable;
    if (ResolutionConverter* converter = pEnable ? nullptr : Converter()) {
        converter->Apply(ResolutionConverter::Resolution::None);
    }
}

void DynamicResolution::SetTargetResolution(float pRatio) {
    // Without a camera the request is dropped, not kept for later.
    if (mEnable && Converter()) {
        mTargetRatio = pRatio;
        mIsChangeToTargetRatio = true;
    }
}

void DynamicResolution::OnUpdate() {
    ResolutionConverter* converter = mEnable && mIsChangeToTargetRatio ? Converter() : nullptr;
    if (!converter) {
        return;
    }
    const float step = RatioStep * Engine::Clock::DeltaTime(), rest = mTargetRatio - mCurRatio;
    // With a step of 0.01, going from 1 to 0.6 gives 0.99 first. Once less than a step remains,
    // the ratio lands exactly on the target and the change ends.
    mIsChangeToTargetRatio = step <= std::abs(rest);
    mCurRatio = mIsChangeToTargetRatio ? mCurRatio + std::copysign(step, rest) : mTargetRatio;
    converter->SetResolutionSizeByRatio(mCurRatio);
}

// ---- PostProcessingEffect

void PostProcessingEffect::OnEnable() {
    auto* camera = Owner().Get<Camera>();
    if (!camera || !Mat || !Mat->Shader) {
        return SetEnabled(false);
    }
    // The lambda shares ownership of the material, so a later change of Mat shows only after
    // enabling again.
    camera->ImageEffect = [material = Mat](const Texture& pPicture, Texture& pTarget) {
        Engine::DrawList::Copy(pPicture, pTarget, material.get());
    };
}

void PostProcessingEffect::OnDisable() {
    if (auto* camera = Owner().Get<Camera>()) {
        camera->ImageEffect = nullptr;
    }
}

}  // namespace Tolvar
