/*
 * Finds the main camera's canvas and its background by name, and sizes, shows, hides and moves
 * that background. Nothing found is kept: each call walks down from the camera again, so a change
 * of scene needs no notice, and a missing link makes the call do nothing. Both ways to set a
 * picture go through ShowBg and then compute a size in interface units. The resulting ratio lives
 * in GameFacts and loaded pictures in GameRoot, so this class has no state of its own.
 */
#include "game/CameraMgr.h"

#include "engine/animation/Tween.h"
#include "engine/core/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "framework/util/Format.h"
#include "game/GameRoot.h"
#include "level/EliminateModule.h"
#include "resources/IResService.h"
#include "ui/layout/ReferenceScreen.h"

#include <algorithm>

using Engine::Picture;
using Engine::SceneObject;
using ZelFramework::Format;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

Engine::Camera* CameraMgr::Camera() {
    return Engine::Camera::Main();
}

// Null passes down the chain: without a camera there is no canvas, without a canvas no background,
// and without that no rectangle. Callers need to test just the last result.
Engine::Canvas* CameraMgr::Canvas() {
    const Engine::Camera* camera = Camera();
    return camera ? camera->Owner().Find<Engine::Canvas>("Canvas") : nullptr;
}

SceneObject* CameraMgr::SceneBg() {
    const Engine::Canvas* canvas = Canvas();
    return canvas ? canvas->Owner().Find("SceneBG") : nullptr;
}

Engine::RectTransform* CameraMgr::SceneBgRect() {
    SceneObject* background = SceneBg();
    return background ? background->Rect() : nullptr;
}

// ---- Its size

Engine::RectTransform* CameraMgr::ShowBg(std::shared_ptr<Engine::Sprite> pPicture) {
    SceneObject* background = SceneBg();
    if (!background) {
        return nullptr;
    }
    // Noted before the picture is moved away below; afterwards pPicture would be null in either
    // case.
    const bool isShown = pPicture != nullptr;
    background->SetActive(isShown);
    // A null picture also replaces the old one, so the hidden background gives up its share of it.
    background->Get<Picture>()->Sprite = std::move(pPicture);
    background->Rect()->SetAnchors(glm::vec2(0.5f), glm::vec2(0.5f));
    // Null for a hidden background makes the callers skip their sizing, so BgScaleRatio keeps its
    // last value.
    return isShown ? background->Rect() : nullptr;
}

/// The screen as its interface measures it.
static glm::vec2 ScreenSize() {
    // The width is fixed at the reference and the height follows the device's shape. With a
    // reference width of 1080, a screen of 1440 × 3200 pixels measures 1080 × 2400.
    const Engine::Device& device = Engine::Device::Get();
    return {ReferenceScreen.x,
            static_cast<float>(device.ScreenHeight) / static_cast<float>(device.ScreenWidth) * ReferenceScreen.x};
}

float CameraMgr::BgScaleRatio() {
    return GameFacts::Get().BgScaleRatio;
}

void CameraMgr::OnSetBgTexture(std::shared_ptr<Engine::Sprite> pPicture) {
    // The size is read before the picture is moved into ShowBg. The reference stands in for a null
    // picture merely to avoid reading through it; ShowBg then returns null and the numbers go
    // unused.
    const glm::vec2 picture = pPicture ? pPicture->Pixels : ReferenceScreen, canvas = ScreenSize();
    if (Engine::RectTransform* rectangle = ShowBg(std::move(pPicture))) {
        const float unit = canvas.x / static_cast<float>(Engine::Device::Get().ScreenWidth);
        // Two candidates, each in the picture's own proportions: one at least as wide as the
        // screen, one at least as high. The larger one covers both directions. A picture of 1080 ×
        // 1920 on a screen of 1080 × 2400 gives 1080 × 1920 and 1350 × 2400, so the second is
        // taken.
        const float width = std::max(canvas.x, picture.y * unit * canvas.x / canvas.y);
        const float height = std::max(canvas.y, picture.x * unit * canvas.y / canvas.x);
        const glm::vec2 byWidth = picture * (width / picture.x), byHeight = picture * (height / picture.y);
        const bool isWide = byWidth.y > byHeight.y;
        const glm::vec2 ratio = (isWide ? byWidth : byHeight) / canvas;
        rectangle->SetSizeDelta(isWide ? byWidth : byHeight);
        // In the example above the ratios are 1.25 and 1, and the result is 1.25. The first factor
        // matters on screens shorter than the reference: a height of 1440 against 1920 adds a
        // factor of 1.33.
        GameFacts::Get().BgScaleRatio = std::max(ReferenceScreen.y / canvas.y, 1.0f) *
                                        (isWide ? std::min(ratio.x, ratio.y) : std::max(ratio.x, ratio.y));
    }
}

void CameraMgr::OnSetBgTexture_Eliminate(std::shared_ptr<Engine::Sprite> pPicture) {
    const glm::vec2 picture = pPicture ? pPicture->Pixels : ReferenceScreen, canvas = ScreenSize();
    if (Engine::RectTransform* rectangle = ShowBg(std::move(pPicture))) {
        const auto beyond = static_cast<float>(2 * EliminateModule::Instance().FlowConfig.BgExtraHeight_Half);
        const float aspect = picture.x / picture.y;
        float height = canvas.y + beyond;
        // Height comes first; if the width then falls short, it is worked out from the width
        // instead. With a picture of 1080 × 1920, a screen of 1080 × 1440 and 200 beyond, 1640
        // high would be 922.5 wide, so the height becomes 1920 + 200 = 2120 and the width 1192.5.
        if (aspect * height <= canvas.x) {
            height = canvas.x / aspect + beyond;
        }
        rectangle->SetSizeDelta({aspect * height, height});
        GameFacts::Get().BgScaleRatio = 1;
    }
}

// ---- What is shown

std::shared_ptr<Engine::Sprite> CameraMgr::LoadBgTexture(const std::string& pAddress) {
    auto& kept = GameRoot::Instance().Backgrounds;
    // One lookup both finds and reserves the entry. Whatever the first load returns is kept, so
    // the same address is not loaded twice; an empty address keeps a null picture.
    const auto [place, isNew] = kept.try_emplace(pAddress);
    if (isNew && !pAddress.empty()) {
        place->second = ZelDriver::GlobalResSvc->LoadAsset<Engine::Sprite>(pAddress);
    }
    return place->second;
}

void CameraMgr::OnSetBgState(bool pShow) {
    if (SceneObject* background = SceneBg()) {
        background->SetActive(pShow);
    }
}

void CameraMgr::OnSetLogoState(bool pShow) {
    const SceneObject* background = SceneBg();
    if (SceneObject* logo = background ? background->Find("Logo") : nullptr) {
        logo->SetActive(pShow);
    }
}

void CameraMgr::OnGameInit() {
    OnSetBgTexture(LoadBgTexture("sprite_scene_garden"));
    OnSetLogoState(true);
}

// ---- Its ways

/// Moves the background to a height, after a moment, and then goes on.
static void SlideBg(SceneObject* pBackground, float pHeight, float pSeconds, std::function<void()> pThen) {
    if (!pBackground) {
        // Goes on at once, so that a caller waiting for pThen is not held up by a scene without a
        // background.
        return pThen();
    }
    constexpr float Pause = 0.1f;
    // The scene may be replaced during the pause. The handle then tests as empty, where a plain
    // pointer would dangle, and pThen is still called.
    const Engine::Handle<SceneObject> background = pBackground;
    Engine::Tweens::DelayedCall(Pause, [=] {
        if (!background) {
            return pThen();
        }
        const glm::vec3& place = background->LocalPosition();
        Engine::Tweens::MoveLocal(*background, {place.x, pHeight, place.z}, pSeconds).OnComplete(pThen);
    });
}

void CameraMgr::OnPlayBgAction(std::function<void()> pCompleted) {
    constexpr float Below = -2000, Seconds = 0.45f;
    SlideBg(SceneBg(), Below, Seconds, [completed = std::move(pCompleted)] {
        // Looked up again because the slide may have ended in another scene. The height returns to
        // 0 before completed runs, so whoever continues there finds the background in place; x and
        // z are kept.
        if (SceneObject* background = SceneBg()) {
            background->SetLocalPosition({background->LocalPosition().x, 0, background->LocalPosition().z});
        }
        completed();
    });
}

void CameraMgr::OnPlayBgBackAction(std::function<void()> pCompleted) {
    constexpr float Seconds = 0.3715f;
    // This slide ends at height 0 by itself, so nothing has to be put back afterwards.
    SlideBg(SceneBg(), 0, Seconds, std::move(pCompleted));
}

// ---- For developers

void CameraMgr::SetScaleFactor(float pScale) {
    const Engine::Device& device = Engine::Device::Get();
    // A scale of 0 becomes 0.1, so the size does not collapse to nothing. Parts of pixels are cut
    // off: 1080 at 0.33 gives 356.
    const float scale = std::clamp(pScale, 0.1f, 1.0f);
    const auto part = [scale](int pPixels) { return static_cast<int>(static_cast<float>(pPixels) * scale); };
    Engine::Display::SetRenderSize(part(device.ScreenWidth), part(device.ScreenHeight));
}

void CameraMgr::DebugInfo() {
    std::string text = "[关卡背景bug] DebugInfo : ";
    const auto told = [](const glm::vec3& pVector) {
        return Format("({0}, {1}, {2})", pVector.x, pVector.y, pVector.z);
    };
    if (const SceneObject* background = SceneBg()) {
        const glm::vec2& size = background->Rect()->SizeDelta();
        text += Format("\nSceneBg : {0}, size : ({1}, {2}), pos : {3}, scale : {4}, rotation : {5}",
                       background->ActiveSelf() ? "显示" : "隐藏", size.x, size.y,
                       told(background->Rect()->AnchoredPosition3D()), told(background->LocalScale()),
                       told(background->LocalAngles()));
        const auto& picture = *background->Get<Picture>();
        text += Format("\nImage bg : {0}, {1}", picture.Sprite ? "有图片 " + picture.Sprite->Name() : "无图片",
                       picture.Enabled());
        // Relies on the background's direct parent carrying the canvas. Its camera may be missing,
        // and then the last line is left out.
        const auto& canvas = *background->Parent()->Get<Engine::Canvas>();
        const Engine::Camera* camera = canvas.SeenBy();
        text += Format("\nCanvas : {0} {1}, {2}", background->Parent()->Active(), canvas.Enabled(),
                       camera ? "有相机" : "无相机");
        if (camera) {
            text += Format("\nCanvas Camera : {0} {1}, view size : {2}, pos : {3}, scale : {4}",
                           camera->Owner().Active(), camera->Enabled(), camera->OrthographicSize,
                           told(camera->Owner().Position()), told(camera->Owner().LocalScale()));
        }
    }
    ZelFramework::HLog::Debug(text);
}

}  // namespace Tolvar
