/*
 * Feeds the water shader with the view and the chosen features, and lets the water glow through a
 * second camera. SetCamera comes first: without a camera and a bloom material, EnableBloomEffect
 * returns before it records anything. Once enabled, it moves the water to a layer of its own,
 * hangs a camera for that layer under the main one and adds a Bloom there, which hooks into that
 * camera's image effect. OnUpdate then keeps both cameras at the same size while the player zooms.
 */
#include "world/sea/StaticWaterEffect.h"

#include "engine/core/Device.h"
#include "engine/render/DrawList.h"
#include "engine/render/Properties.h"
#include "engine/render/Texture.h"

#include <algorithm>
#include <cmath>

using Engine::Camera;
using Engine::Material;
using Engine::SceneObject;
using Engine::Texture;

namespace Tolvar {

// ---- Bloom

void Bloom::OnEnable() {
    auto* camera = Owner().Get<Camera>();
    if (!camera || !Mat || !Mat->Shader) {
        return;
    }
    // These stand in the order of the Pass enum, which is also the index into mPasses; a change to
    // one needs the same change to the other.
    constexpr const char* Keywords[] = {"DOWN", "UP", "EXTRACT", "COMPOSITE"};
    for (size_t pass = 0; pass < PassCount; ++pass) {
        mPasses[pass] = std::make_shared<Material>(*Mat);
        mPasses[pass]->SetKeyword(Keywords[pass], true);
    }
    camera->ImageEffect = [this](const Texture& pPicture, Texture& pTarget) { Draw(pPicture, pTarget); };
}

// The image effect holds a bare pointer to this object, so it has to go before the object does.
void Bloom::OnDisable() {
    if (auto* camera = Owner().Get<Camera>()) {
        camera->ImageEffect = nullptr;
    }
}

/// Over all of a picture. What is there stays where the material lets it.
static void DrawOver(const Texture& pFrom, Texture& pTo, const Material& pMaterial, Engine::ClearMode pClear) {
    Engine::DrawList list;
    const std::span<Engine::Vertex> corners = list.AddQuads({.Material = &pMaterial, .Texture = &pFrom}, 1);
    for (size_t i = 0; i < corners.size(); ++i) {
        // The corners run (0,0), (0,1), (1,1), (1,0), and doubling minus one stretches them to the
        // whole target, from -1 to 1.
        const glm::vec2 uv(i >= 2, i == 1 || i == 2);
        corners[i] = {glm::vec3(uv * 2.0f - 1.0f, 0), uv, {}};
    }
    list.Run(pTo, pClear);
}

const Bloom::Target& Bloom::Into(Pass pPass, const Texture& pFrom, const glm::ivec2& pSize) {
    if (mUsed == mTemporaries.size()) {
        mTemporaries.emplace_back();
    }
    Target& target = mTemporaries[mUsed++];
    // Draw asks for its pictures in the same order each time, so a slot normally has the right
    // size already. A new texture is made only when the picture or the settings have changed.
    if (!target || target->Width() != pSize.x || target->Height() != pSize.y) {
        target = Texture::Create(pSize.x, pSize.y);
    }
    DrawOver(pFrom, *target, *mPasses[pPass], Engine::ClearMode::Color);
    return target;
}

/// What is bright becomes smaller and smaller, and then larger again, each time together with the picture of that size.
void Bloom::Draw(const Texture& pPicture, Texture& pTarget) {
    for (const auto& pass : mPasses) {
        pass->Set("_Offset", BlurRadius);
        pass->Set("_Threshold", Threshold);
        // As exp(0.693) is about 2, a Brightness of 0 gives 0, 8 gives about 0.93 and 10 about
        // 1.25.
        pass->Set("_Brightness", (std::exp(Brightness / 10 * 0.693f) - 1) * 1.25f);
    }
    mUsed = 0;
    mTemporaries.reserve(static_cast<size_t>(2 * BlurInteration + 2));
    const auto small = [](const glm::ivec2& pSize) { return glm::max(pSize, glm::ivec2(1)); };
    // Fractions are cut off and no side falls below 1. A picture of 1920 x 1080 with DownSample 16
    // starts at 120 x 67, and three halvings give 60 x 33, 30 x 16 and 15 x 8. Going up, the last
    // size is doubled: 30 x 16, 60 x 32, 120 x 64.
    glm::ivec2 size = small(glm::vec2(pPicture.Width(), pPicture.Height()) / DownSample);
    std::vector<Target> sizes = {Into(Extract, pPicture, size)};
    for (int i = 0; i < BlurInteration; ++i) {
        size = small(size / 2);
        sizes.push_back(Into(Down, *sizes.back(), size));
    }
    Target glow = sizes.back();
    // With no halvings this still runs once, at the unchanged size, so the composite pass gets a
    // picture that has been through Up.
    for (int i = std::max(BlurInteration - 1, 0); i >= 0; --i) {
        size = BlurInteration > 0 ? size * 2 : size;
        mPasses[Up]->Set("_BloomTex", sizes[static_cast<size_t>(i)]);
        glow = Into(Up, *glow, size);
    }
    mPasses[Composite]->Set("_BloomTex", glow);
    DrawOver(pPicture, pTarget, *mPasses[Composite], Engine::ClearMode::Nothing);
}

// ---- StaticWaterEffect

void StaticWaterEffect::OnWake() {
    const auto* water = Owner().GetInChildren<Engine::MeshRenderer>(true);
    mMat = water ? water->Material : nullptr;
    const Engine::Device& device = Engine::Device::Get();
    mRatio = static_cast<float>(device.ScreenWidth) / static_cast<float>(device.ScreenHeight);
}

void StaticWaterEffect::OnUpdate() {
    static const Engine::Property FocusFieldData = "_FocusFieldData", CameraHeight = "_CameraHeight";
    if (mMat) {
        mMat->Set(FocusFieldData, glm::vec4(0.5f, 0.5f, mRatio, SpeculateRadius));
    }
    if (mCamera) {
        const float height = (mCamera->OrthographicSize - mMinZoom) / mMaxZoom;
        Engine::Properties::Global().Set(CameraHeight, std::clamp(height, 0.0f, 1.0f));
        if (mPostCamera) {
            mPostCamera->OrthographicSize = mCamera->OrthographicSize;
        }
    }
}

// The second camera hangs under the main camera and not under the water, so it would stay behind
// if it were not removed here.
void StaticWaterEffect::OnDestroy() {
    if (mPostCamera) {
        EnableBloomEffect(false, BloomEffectLevel);
    }
}

void StaticWaterEffect::SetFeature(const char* pKeyword, bool pEnable) {
    if (mMat) {
        mMat->SetKeyword(pKeyword, pEnable);
    }
}

void StaticWaterEffect::SetCamera(Camera* pCamera, float pMinZoom, float pMaxZoom) {
    mCamera = pCamera;
    mMinZoom = pMinZoom;
    mMaxZoom = pMaxZoom;
    // A bloom setting could not take effect while there was no camera, so the one held in the
    // fields is applied now.
    EnableBloomEffect(IsEnableBloomEffect, BloomEffectLevel);
}

void StaticWaterEffect::EnableBloomEffect(bool pEnable, int pLevel) {
    struct BloomEffectConfig {
        float Brightness, DownSample, BlurRadius;
        int BlurInteration;
    };
    static constexpr BloomEffectConfig Levels[] = {{8, 16, 0.05f, 3}, {8, 12, 0.05f, 4}, {7.5f, 8, 0.05f, 5}};
    if (!BloomMat || !mCamera) {
        return;
    }
    IsEnableBloomEffect = pEnable;
    const int layer = Engine::Layers::Find(pEnable ? "PostProcess" : "3D");
    Owner().SetLayerOfTree(layer);
    if (!pEnable) {
        if (mPostCamera) {
            mPostCamera->Owner().DestroyNow();
        }
        return;
    }
    mCamera->Clear = Engine::ClearMode::Depth;
    if (!mPostCamera) {
        SceneObject& object = *SceneObject::Create("PostProcessCamera", &mCamera->Owner());
        object.SetActive(false);  // until the effect has its material
        object.Layer = layer;
        mPostCamera = &object.Add<Camera>();
        mPostCamera->Clear = Engine::ClearMode::Depth;
        mPostCamera->Depth = mCamera->Depth - 1;
        mPostCamera->Far = mCamera->Far;
        mPostCamera->OrthographicSize = mCamera->OrthographicSize;
        mPostCamera->CullingMask.Bits = 1u << layer;
        // Bloom copies this material when it is enabled and installs no effect without one, so it
        // has to be set while the object is still inactive.
        object.Add<Bloom>().Mat = BloomMat;
        object.SetActive(true);
    }
    // A level outside 1 to 3 is neither applied nor recorded, although the glow itself has been
    // switched on by then. An existing Bloom keeps its numbers, and a new one keeps its field
    // defaults.
    if (pLevel >= 1 && static_cast<size_t>(pLevel) <= std::size(Levels)) {
        const BloomEffectConfig& level = Levels[pLevel - 1];
        Bloom& bloom = *mPostCamera->Owner().Get<Bloom>();
        BloomEffectLevel = pLevel;
        bloom.Threshold = BloomThreshold;
        bloom.Brightness = level.Brightness;
        bloom.DownSample = level.DownSample;
        bloom.BlurRadius = level.BlurRadius;
        bloom.BlurInteration = level.BlurInteration;
    }
}

}  // namespace Tolvar
