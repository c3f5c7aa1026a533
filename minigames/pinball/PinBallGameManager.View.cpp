/*
 * Fits the playing field to the screen and shows its state: camera size and position, the board's
 * background, the row of marbles for a shot and objects that come and go. Cameras are either
 * scaled for the whole screen or fitted to a UI rectangle, and both ways write the same
 * orthographic size, so the later call wins. The row is rebuilt by RefreshPinBallFill and then
 * merely relit by ShowPinBallFill. Level switch effects are passed on to PinBallEffectManager.
 */
#include "minigames/pinball/PinBallGameManager.h"

#include "engine/ui/Canvas.h"
#include "framework/core/ZelDriver.h"
#include "lua_ui/windows/SafeAreaAdapter.h"
#include "minigames/pinball/PinBallEffectManager.h"
#include "minigames/pinball/PinBallShakeController.h"
#include "resources/IResService.h"
#include "ui/layout/NodeAutoScale.h"

#include <cfloat>

using Engine::Camera;
using Engine::SceneObject;
using ZelFramework::Core::ZelDriver;

namespace PinBall {
namespace {

struct Background {
    int mWidth, mHeight;
    const char* mSprite;
    glm::vec3 mPosition;
};
// Each position belongs to its sprite, so the two have to be changed together.
constexpr Background BlockBackgrounds[] = {{15, 23, "sprite_pinball_board15x23", {0, -0.82f, 5.62f}},
                                           {18, 27, "sprite_pinball_board18x27", {-0.03f, -0.6f, 5.6f}},
                                           {20, 30, "sprite_pinball_board20x30", {0, -0.82f, 5.62f}}};

/// That of the same size; else that of the nearest shape, and then of the nearest size.
const Background& GetClosestBlockBackground(int pWidth, int pHeight) {
    const auto shape = [](int pX, int pY) { return static_cast<float>(pX) / static_cast<float>(pY); };
    const Background* best = nullptr;
    float bestShape = FLT_MAX;
    int bestSize = INT_MAX;
    for (const Background& one : BlockBackgrounds) {
        const int size = std::abs(pWidth - one.mWidth) + std::abs(pHeight - one.mHeight);
        if (size == 0) {
            return one;
        }
        const float off = std::abs(shape(pWidth, pHeight) - shape(one.mWidth, one.mHeight));
        // Nearly equal shapes count as the same, and then the size decides. The fixed floor
        // matters when both differences are 0, where a relative margin alone would be 0 as well. A
        // 10x15 board fits the shape of 18x27 and 20x30 exactly; the sizes are 20 and 25 off, so
        // 18x27 wins.
        const bool same = std::abs(bestShape - off) < std::max(0.000001f * std::max(bestShape, off), 8 * FLT_MIN);
        if (!best || (same ? size < bestSize : off < bestShape)) {
            best = &one;
            bestShape = off;
            bestSize = size;
        }
    }
    return *best;
}

}  // namespace

void PinBallGameManager::RefreshCameraOrthographicSizes() {
    const float zoom =
        Tolvar::ScaleToFit({cameraContentWidth, cameraContentHeight}, cameraDesignHeight,
                           ZelFramework::Core::SafeAreaAdapter::ScreenSize(), cameraCanMagnify, cameraScaleAdjust);
    for (Camera* camera : cameras) {
        if (camera && camera->Orthographic) {
            // The size a camera had when first met here is remembered, and each call divides that
            // one. With 10 and a zoom of 2 the result stays 5, where dividing the current size
            // would give 2.5 the second time.
            auto known = std::ranges::find(mCameraSizes, camera, [](const auto& pSize) { return pSize.first.Get(); });
            if (known == mCameraSizes.end()) {
                known = mCameraSizes.insert(known, {camera, camera->OrthographicSize});
            }
            camera->OrthographicSize = known->second / zoom;
        }
    }
}

// Sizes and moves the cameras so that the board lies centred in the UI rectangle. Nothing changes
// when a board corner, the canvas or its camera is missing, or when the rectangle has no area on
// the screen.
void PinBallGameManager::FitCamerasToUIRect(SceneObject* pTarget) {
    if (!pTarget || !pTarget->Rect() || !boardViewportBottomLeft || !boardViewportTopRight) {
        return;
    }
    const auto* canvas = pTarget->GetInParents<Engine::Canvas>();
    const Camera* eye = canvas ? canvas->SeenBy() : nullptr;
    if (!eye) {
        return;
    }
    const Engine::Rectangle rect = pTarget->Rect()->Rect();
    // The corners go through the camera that sees the canvas, which gives pixels that the board's
    // cameras can be compared with.
    const glm::vec2 low = eye->WorldToScreen(pTarget->ToWorld(glm::vec3(rect.Min, 0)));
    const glm::vec2 high = eye->WorldToScreen(pTarget->ToWorld(glm::vec3(rect.Max(), 0)));
    const glm::vec2 size = high - low, center = (low + high) * 0.5f;
    if (size.x <= 0 || size.y <= 0) {
        return;
    }
    PinBallShakeController* shake = PinBallShakeController::Instance;
    // The shake controller is told before the cameras move and again afterwards. All early returns
    // lie above this line, so the second call follows the first.
    if (shake) {
        shake->PrepareForCameraAdjustment();
    }
    const glm::vec3 from = boardViewportBottomLeft->Position(), to = boardViewportTopRight->Position();
    for (Camera* camera : cameras) {
        if (!camera || !camera->Orthographic || camera->PixelSize().y < 1) {
            continue;
        }
        SceneObject& object = camera->Owner();
        const glm::vec3 right = object.Right(), up = object.Up();
        // Measured along the camera's own axes, so that a tilted or turned camera gets the extent
        // it sees.
        const float width = std::abs(glm::dot(to - from, right)), height = std::abs(glm::dot(to - from, up));
        if (width <= FLT_MIN || height <= FLT_MIN) {
            continue;
        }
        const float pixels = camera->PixelSize().y;
        // The orthographic size is half the visible height, and the larger of the two lets the
        // whole board fit. For a board of 20 by 30, a camera 1000 pixels high and a rectangle of
        // 500 by 600, height asks for 25 and width for 20; at 25 the board takes 400 by 600
        // pixels.
        camera->OrthographicSize = std::max(height * pixels / (2 * size.y), width * pixels / (2 * size.x));
        // Needs the new size set above, as the board's centre is projected with it. The factor
        // turns pixels into world units.
        const glm::vec2 off =
            (center - glm::vec2(camera->WorldToScreen((from + to) * 0.5f))) * 2.0f * camera->OrthographicSize / pixels;
        // The camera moves against the offset, which shifts the picture along it. Its depth stays
        // the same.
        object.SetPosition(object.Position() - off.x * right - off.y * up);
    }
    if (shake) {
        shake->RefreshBasePose();
    }
}

void PinBallGameManager::RefreshBlockBackground() {
    const auto level = CurrentLevelData();
    // Keeps the present background when there is no usable level. A height of 0 would also be
    // divided by when shapes are compared.
    if (!level || !blockSpriteRenderer || level->board.width < 1 || level->board.height < 1) {
        return;
    }
    const Background& background = GetClosestBlockBackground(level->board.width, level->board.height);
    if (auto sprite = ZelDriver::GlobalResSvc->LoadAsset<Engine::Sprite>(background.mSprite)) {
        blockSpriteRenderer->Sprite = std::move(sprite);
        blockSpriteRenderer->Owner().SetLocalPosition(background.mPosition);
    }
}

void PinBallGameManager::RefreshPinBallFill() {
    // The list is emptied before the marbles go back, and this happens even without a root, so no
    // old row stays behind.
    for (SceneObject* ball : std::exchange(mFill, {})) {
        Tolvar::MiniGames::Release(ball);
    }
    if (!PinBallFillRoot) {
        return;
    }
    // Shows one to five marbles, even if a shot has more.
    const int count = std::clamp(GetStageMarblesPerShot(), 1, 5);
    const PinBallFillLayout layout = config ? config->GetPinBallFillLayout(count) : PinBallFillLayout();
    for (int i = 0; i < count; ++i) {
        if (SceneObject* ball = Tolvar::MiniGames::Spawn("prehab_pinball_fillball", PinBallFillRoot)) {
            // Centres the row on the root: four marbles stand at -1.5, -0.5, 0.5 and 1.5 times the
            // spacing.
            const float place = static_cast<float>(i) - static_cast<float>(count - 1) / 2;
            ball->SetLocalPosition({std::max(layout.spacing, 0.0f) * place, 0, 0});
            ball->SetLocalScale(std::max(layout.size, 0.01f));
            mFill.emplace_back(ball);
        }
    }
    ShowPinBallFill(0);
}

// Darkens from the end of the row: with five marbles and pDark 2, those at index 3 and 4 go dark.
// More than there are counts as all.
void PinBallGameManager::ShowPinBallFill(int pDark) {
    const int count = static_cast<int>(mFill.size());
    mFillDark = std::min(pDark, count);
    for (int i = 0; i < count; ++i) {
        const SceneObject* ball = mFill[static_cast<size_t>(i)];
        const bool dark = i >= count - mFillDark;
        // Both pictures are set each time, so that one is hidden as the other appears; a marble
        // lacking one is tolerated.
        for (const auto& [name, shown] : {std::pair("darksprite", dark), {"lightsprite", !dark}}) {
            if (SceneObject* picture = ball ? ball->Find(name) : nullptr) {
                picture->SetActive(shown);
            }
        }
    }
}

void PinBallGameManager::HideShowHiddenObjects(bool pIsShow) {
    if (PinBallMask) {
        // The mask is the counterpart of the hidden objects and shows while they don't.
        PinBallMask->SetActive(!pIsShow);
    }
    for (SceneObject* object : hiddenObjects) {
        if (object) {
            object->SetActive(pIsShow);
        }
    }
}

void PinBallGameManager::PlaySwitchLevelEffect() {
    PinBallEffectManager::PlaySwitchLevelEffect();
}

// Without an effect manager pDone still runs, at once, so callers need no check of their own.
void PinBallGameManager::CompleteSwitchLevelEffect(std::function<void()> pDone) {
    PinBallEffectManager::CompleteSwitchLevelEffect(std::move(pDone));
}

}  // namespace PinBall
