/*
 * Runs the cleaning game: a finger drags a tool, a ray from the tool finds the dirty surface, and
 * a mask there grows white. CleanupSceneView owns the scene objects, sounds and tweens, while
 * CleanMask holds the spots, counts the clean ones and writes them to the texture the renderer
 * shows. SetCleanupInfo has to come first, as it creates the mask; afterwards OnUpdate leads each
 * touch through BeginDrag, PerformDrag and EndDrag. Progress goes out through a callback, and
 * obstacles hear of the tool by events. Clear undoes the setup and also runs when the view is
 * disabled.
 */
#include "minigames/cleanup/CleanupSceneView.h"

#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Pointer.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/QsDebug.h"
#include "minigames/cleanup/CleanupParts.h"
#include "resources/IResService.h"
#include "ui/Feedback.h"

#include <cmath>

using namespace Tolvar::MiniGames;
using Engine::Scene;
using Engine::SceneObject;
using ZelFramework::QsDebug;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::CleanupMiniGame {
namespace {

constexpr Engine::LayerMask SurfaceLayer = {1u << 17}, ObstacleLayer = {1u << 18};
constexpr float CleanFrom = 0.6f;  // a spot counts as clean when it is cleaner
constexpr std::string_view Digits = "0123456789abcdef";

}  // namespace

// ---- The mask

CleanMask::CleanMask(const Engine::Texture* pArea)
    : mPicture(Engine::Texture::Create(Size, Size)), mClean(Size * Size, 0.0f), mSpots(Size * Size, Free) {
    // Without a fitting picture every spot stays Free and mTotal 0. The mask can still be painted,
    // but Progress stays 0.
    if (!pArea || pArea->Width() != Size || pArea->Height() != Size) {
        QsDebug::LogError("传入的真正清洁区域纹理为空，无法初始化像素状态", "Log");
    } else {
        const std::vector<uint8_t> area = pArea->ReadPixels();
        for (size_t i = 0; i < mSpots.size(); ++i) {
            // The darkest of the three colour channels decides and the fourth byte is ignored:
            // 230, 240, 255 counts, while 229, 255, 255 does not.
            if (std::min({area[4 * i], area[4 * i + 1], area[4 * i + 2]}) > 229) {
                mSpots[i] = Dirty;
                ++mTotal;
            }
        }
    }
    Show();
}

float CleanMask::Progress() const {
    return mTotal == 0 ? 0 : static_cast<float>(mCleaned) / static_cast<float>(mTotal);
}

void CleanMask::Show() const {
    // Filling with 255 keeps the fourth channel full, as only the first three are overwritten
    // below. The whole picture is written each time, which is why Clean leaves the call to its
    // callers.
    std::vector<uint8_t> pixels(4 * mClean.size(), 255);
    for (size_t i = 0; i < mClean.size(); ++i) {
        std::fill_n(&pixels[4 * i], 3, static_cast<uint8_t>(mClean[i] * 255));
    }
    mPicture->Write(pixels);
}

int CleanMask::DrawCleanCircle(int pX, int pY, int pRadius) {
    const int cleaned = Clean({pX, pY}, static_cast<float>(pRadius));
    Show();
    return cleaned;
}

int CleanMask::Clean(const glm::vec2& pMiddle, float pRadius) {
    int cleaned = 0;
    // The square around the circle is cut to the mask. For a circle wholly outside, from lies
    // beyond to and the loops do nothing.
    const glm::ivec2 from = glm::max(glm::ivec2(glm::ceil(pMiddle - pRadius)), 0);
    const glm::ivec2 to = glm::min(glm::ivec2(glm::floor(pMiddle + pRadius)), Size - 1);
    for (int y = from.y; y <= to.y; ++y) {
        for (int x = from.x; x <= to.x; ++x) {
            const size_t spot = static_cast<size_t>(y * Size + x);
            // Each stroke closes a share of the gap to 1, so a spot never exceeds 1. Halfway to
            // the rim the share is 0.5: a black spot goes to 0.5, then to 0.75, and so passes
            // CleanFrom on the second stroke. The corners of the square lie outside the circle and
            // get 0. pRadius divides here and must be above 0.
            mClean[spot] += std::max(1 - glm::distance(pMiddle, {x, y}) / pRadius, 0.0f) * (1 - mClean[spot]);
            // Leaving Dirty makes a spot count once, however often it is stroked; Free spots never
            // count.
            if (mSpots[spot] == Dirty && mClean[spot] > CleanFrom) {
                mSpots[spot] = Cleaned;
                ++cleaned;
            }
        }
    }
    mCleaned += cleaned;
    return cleaned;
}

bool CleanMask::IsPartClean(int pPart) const {
    int clean = 0;
    for (int i = 0; i < Part * Part; ++i) {
        // Parts are numbered row by row, 32 to a row. Part 33 is the second of the second row and
        // covers x 4 to 7 and y 4 to 7.
        const int x = pPart % Parts * Part + i % Part, y = pPart / Parts * Part + i / Part;
        clean += mClean[static_cast<size_t>(y * Size + x)] > CleanFrom;
    }
    // Half is enough: 8 clean spots of 16.
    return 2 * clean >= Part * Part;
}

std::string CleanMask::GetCleanSpots() const {
    std::string spots;
    for (int part = 0; part < Parts * Parts; part += 4) {
        int digit = 0;
        for (int i = 0; i < 4; ++i) {
            // The first of four parts becomes the highest bit: clean, dirty, clean, clean is 1011,
            // written as b. The 1024 parts make 256 digits.
            digit = 2 * digit + IsPartClean(part + i);
        }
        spots += Digits[static_cast<size_t>(digit)];
    }
    return spots;
}

void CleanMask::SetCleanSpots(std::string_view pSpots) {
    // A text of another length, or with capital letters, leaves the mask as it was.
    if (pSpots.size() != Parts * Parts / 4 || pSpots.find_first_not_of(Digits) != std::string_view::npos) {
        return;
    }
    for (int part = 0; part < Parts * Parts; ++part) {
        // The shift below reads the bits in the order GetCleanSpots wrote them, the first part of
        // a digit from bit 3.
        const size_t digit = Digits.find(pSpots[static_cast<size_t>(part / 4)]);
        const glm::vec2 corner = glm::vec2(part % Parts, part / Parts) * static_cast<float>(Part);
        // Two strokes make a part clean, and what lies around it not clean enough to count.
        for (int stroke = 0; stroke < 2 && (digit >> (3 - part % 4) & 1); ++stroke) {
            // On a black mask, a corner spot of the part is 2.12 from the middle and reaches 0.47,
            // then 0.72. The nearest spot outside is 2.55 away and stops at 0.59, just under
            // CleanFrom. Changing Part, the radius or CleanFrom upsets this balance.
            Clean(corner + (Part - 1) / 2.0f, Part);
        }
    }
    Show();
}

void CleanMask::Fade(float pShare) {
    // Every step starts from this copy, so the shares do not pile up: 0.2 at a share of 0.5 is
    // 0.6, however many steps came before. Until Blacken drops the copy, a new fade starts from it
    // again.
    if (mBeforeFade.empty()) {
        mBeforeFade = mClean;
    }
    for (size_t i = 0; i < mClean.size(); ++i) {
        // Only the brightness changes, not mSpots, so Progress stays the same. GetCleanSpots reads
        // the brightness and does see the fade.
        mClean[i] = mBeforeFade[i] + std::clamp(pShare, 0.0f, 1.0f) * (1 - mBeforeFade[i]);
    }
    Show();
}

void CleanMask::Blacken() {
    std::ranges::fill(mClean, 0.0f);
    // Free spots stay Free, so mTotal remains right without reading the area again.
    std::ranges::replace(mSpots, Cleaned, Dirty);
    mBeforeFade.clear();
    mCleaned = 0;
    Show();
}

// ---- The game

void CleanupSceneView::OnWake() {
    Instance = this;
    mCamera = Owner().Find<Engine::Camera>("3DCameraRoot/3DCamera");
    mTools = Owner().FindDeep("ToolsRoot");
    // Kept for SetCleanupInfo and ResetClean, which put the tool back here.
    mToolStart = mTools ? mTools->Position() : mToolStart;
    mVacuum = mTools ? mTools->Get<SimpleVacuumEffect>() : nullptr;
    mAnimation = Owner().FindDeep("Tra_Anim");
}

void CleanupSceneView::SetCleanupInfo(const std::string& pCleanup, const std::string& pTool, const std::string& pArea,
                                      const std::string& pEffect, std::function<void(float)> pProgress) {
    // What the last game left must go before the members are filled anew.
    Clear();
    mCleanup = Scene::Find(pCleanup);
    if (!mCleanup) {
        mCleanup = Spawn(pCleanup, Owner().Find("CleanablesRoot"));
    }
    mRayPoint = Owner().FindDeep("CleanRayPoint");
    if (!mRayPoint) {
        QsDebug::LogError("======> 未能找到清洁工具发射点位?!!!", "Log");
    }
    if (mTools) {
        mTools->SetPosition(mToolStart);
        if (const SceneObject* tools = mTools->Find("Tools")) {
            for (SceneObject* tool : tools->Children()) {
                // Exactly the tools with this name are shown; if none has it, all are hidden.
                tool->SetActive(tool->Name == pTool);
            }
        }
    }
    SceneObject* place = Owner().FindDeep("CleanEffectTrans");
    mEffect = pEffect.empty() ? nullptr : Spawn(pEffect, place ? place : mTools.Get());
    if (mEffect) {
        mEffect->SetActive(false);
    }
    mRenderer = mCleanup ? mCleanup->GetInChildren<Engine::Renderer>(true) : nullptr;
    if (!mRenderer) {
        QsDebug::LogError("======> 模型的渲染没挂?!!!", "Log");
    }
    mProgress = std::move(pProgress);
    // CleanMask reads the area in its constructor and keeps no pointer to it, so the texture need
    // not be held beyond this statement.
    mMask = std::make_unique<CleanMask>(ZelDriver::GlobalResSvc->LoadAsset<Engine::Texture>(pArea).get());
    ShowMask();
    SwitchAnimatorState(false);
}

void CleanupSceneView::ShowMask() {
    if (!mRenderer || !mMask) {
        return;
    }
    // An object found in the scene may still gleam from an earlier fade.
    Gleam(0);
    mRenderer->Block.Set("_cleanmask", mMask->Picture());
    // The mask covers the whole picture, which is only a part of its texture.
    if (const auto* picture = dynamic_cast<const Engine::SpriteRenderer*>(mRenderer.Get());
        picture && picture->Sprite) {
        const Engine::Rectangle& uv = picture->Sprite->Uv;
        mRenderer->Block.Set("_Region", glm::vec4(uv.Min, uv.Size));
    }
}

void CleanupSceneView::Clear() {
    // The order matters: EndDrag still switches off mEffect, which is released below, and the fade
    // has to stop before the mask goes, because its step uses mMask untested.
    EndDrag();
    mFade.Kill();
    mMask = nullptr;
    mProgress = nullptr;
    mRenderer = nullptr;
    Release(std::exchange(mEffect, nullptr));
    Release(std::exchange(mCleanup, nullptr));
}

void CleanupSceneView::DragEnable(bool pEnable) {
    mDragEnable = pEnable;
    if (!pEnable) {
        // OnUpdate returns early while dragging is disabled and would not see the finger lift, so
        // the drag ends here.
        EndDrag();
    }
}

void CleanupSceneView::SwitchToolState(bool pShown) {
    if (mTools) {
        mTools->SetActive(pShown);
    }
    if (!pShown) {
        Feedback::Get().StopSound(std::exchange(mRunningPlay, -1));
    }
}

void CleanupSceneView::SwitchAnimatorState(bool pShown) {
    if (mAnimation) {
        mAnimation->SetActive(pShown);
    }
}

void CleanupSceneView::FadeOutCurrentCleanMask() {
    if (mMask) {
        mFade.Kill();
        const auto shine = [this](float pShare) {
            mMask->Fade(pShare);
            Gleam(pShare);
        };
        mFade = Engine::Tweens::Run(fadeOutTime, shine).SetTarget(&Owner());
    }
}

void CleanupSceneView::Gleam(float pShare) const {
    static const Engine::Property sGleam("_Gleam");
    if (mRenderer) {
        mRenderer->Block.Set(sGleam, pShare);
    }
}

Engine::Animator* CleanupSceneView::GetAnimator() const {
    return mAnimation ? mAnimation->Get<Engine::Animator>() : nullptr;
}

void CleanupSceneView::SetCleanSpots(const std::string& pSpots) {
    if (mMask) {
        mMask->SetCleanSpots(pSpots);
        Engine::Call(mProgress, mMask->Progress());
    }
}

void CleanupSceneView::SetCleanmask() {
    // A fade left running would brighten the mask again right after it is blackened.
    mFade.Kill();
    Gleam(0);
    if (mMask) {
        mMask->Blacken();
    }
}

void CleanupSceneView::ResetClean() {
    EndDrag();
    if (mTools) {
        mTools->SetPosition(mToolStart);
    }
    // Obstacles and targets return on this event. SetCleanmask alone does not publish it, which is
    // the difference between the two calls.
    ZelDriver::GlobalEventSvc->Publish(CleanupEvent::ResetCleanupLevel, Engine::Handle<CleanupSceneView>(this));
    SetCleanmask();
    if (mMask && mProgress) {
        mProgress(0);
    }
}

// ---- The finger

void CleanupSceneView::OnUpdate() {
    const auto touches = Engine::Input::Touches();
    if (!mDragEnable || touches.empty() || !mTools || !mCamera) {
        return;
    }
    const Engine::Touch& touch = touches.front();
    // Only the first touch is followed. One that begins over the UI starts no drag, and its later
    // movement does nothing.
    if (touch.Phase == Engine::TouchPhase::Began && !Engine::EventSystem::IsOverUi(touch.Position)) {
        BeginDrag(touch.Position);
    } else if (touch.Phase == Engine::TouchPhase::Ended || touch.Phase == Engine::TouchPhase::Canceled) {
        EndDrag();
    }
    if (mDragging) {
        // Counts down only during a drag. Resetting it starts the running sound once per drag, and
        // a wait of 0 starts it in the frame in which the drag begins.
        if (mUntilRunning && (*mUntilRunning -= Engine::Clock::DeltaTime()) <= 0) {
            mUntilRunning.reset();
            mRunningPlay = PlaySound(mSounds.mRunning);
        }
        PerformDrag(touch.Position);
    }
}

// The point on the plane in which the tool moves.
std::optional<glm::vec3> CleanupSceneView::PointAt(const glm::vec2& pScreen) const {
    const Engine::Ray ray = mCamera->ScreenRay(pScreen);
    const glm::vec3 normal = mIsVerticalSurface ? glm::vec3(0, 0, 1) : glm::vec3(0, 1, 0);
    // Distance along the ray to the plane through the tool. From a height of 10 above it, with a
    // direction of -0.5 in y, it is -10 / -0.5 = 20. A ray parallel to the plane divides by 0,
    // which isfinite catches, and a negative result lies behind the camera.
    const float distance = glm::dot(mTools->Position() - ray.Origin, normal) / glm::dot(ray.Direction, normal);
    return std::isfinite(distance) && distance > 0 ? std::optional(ray.Origin + ray.Direction * distance)
                                                   : std::nullopt;
}

void CleanupSceneView::BeginDrag(const glm::vec2& pScreen) {
    mDragging = true;
    const auto point = PointAt(pScreen);
    // Keeping the gap between finger and tool stops the tool from jumping under the finger.
    mOffset = point ? mTools->Position() - *point : glm::vec3(0);
    if (mEffect) {
        mEffect->SetActive(true);
    }
    SetDragEffect(true);
    // A negative play means there is no first sound to wait for.
    mUntilRunning = PlaySound(mSounds.mBegin) < 0 ? 0 : Feedback::Get().SoundLength(mSounds.mBegin);
}

void CleanupSceneView::EndDrag() {
    // Clear, DragEnable and ResetClean call this without knowing whether a drag is on; without
    // one, no end sound is heard.
    if (!std::exchange(mDragging, false)) {
        return;
    }
    Feedback::Get().StopSound(std::exchange(mRunningPlay, -1));
    PlaySound(mSounds.mEnd);
    if (mEffect) {
        mEffect->SetActive(false);
    }
    SetDragEffect(false);
}

void CleanupSceneView::SetDragEffect(bool pOn) {
    if (mVacuum) {
        pOn ? mVacuum->Activate() : mVacuum->Deactivate();
    }
}

glm::vec3 CleanupSceneView::KeepInView(const glm::vec3& pPosition) const {
    const float depth = glm::distance(mCamera->Owner().Position(), mTools->Position());
    // The lower left and upper right screen corners, taken at the tool's distance and moved 0.1
    // inwards, bound the two axes along which the tool moves.
    const glm::vec3 low = mCamera->ScreenToWorld({0, 0, depth}) + 0.1f;
    const glm::vec3 high = mCamera->ScreenToWorld({mCamera->PixelSize(), depth}) - 0.1f;
    glm::vec3 kept = pPosition;
    for (const int axis : {0, mIsVerticalSurface ? 1 : 2}) {
        // Should low exceed high in a very small view, high wins; std::clamp would be undefined
        // there.
        kept[axis] = std::min(std::max(kept[axis], low[axis]), high[axis]);
    }
    return kept;
}

void CleanupSceneView::PerformDrag(const glm::vec2& pScreen) {
    if (const auto point = PointAt(pScreen)) {
        mTools->SetPosition(KeepInView(*point + mOffset));
    }
    auto* world = Owner().GetInParents<Engine::PhysicsWorld>();
    if (!world) {
        return;
    }
    // Taken after the move, so the ray runs from the camera through the tool's new place and not
    // through the finger.
    const Engine::Ray down = mCamera->ScreenRay(glm::vec2(mCamera->WorldToScreen(mTools->Position())));
    if (const auto obstacle = world->RayCast(down, 100, ObstacleLayer)) {
        ZelDriver::GlobalEventSvc->Publish(CleanupEvent::ToolsTriggerObstacle,
                                           Engine::Handle<Engine::Collider>(obstacle->Collider));
    }
    // Cleaning goes on under an obstacle too, since its ray looks only at SurfaceLayer.
    Clean(*world);
}

void CleanupSceneView::Clean(Engine::PhysicsWorld& pWorld) {
    if (!mMask || !mRenderer || !mRayPoint) {
        return;
    }
    const auto hit = pWorld.RayCast({mRayPoint->Position(), mRayPoint->Forward()}, 100, SurfaceLayer);
    if (!hit) {
        return;
    }
    if (mVacuum) {
        mVacuum->UpdateShader(hit->Point);
    }
    constexpr int last = CleanMask::Size - 1;
    const glm::vec3 extent = mRenderer->WorldBounds().Extent() * 2.0f;
    const float size = std::max(extent.x, mIsVerticalSurface ? extent.y : extent.z);
    // Turns world units into spots along the longer side: 0.3 on a thing 2 wide gives 0.15 * 128,
    // cut to 19. At least 1 is needed because the mask divides by the radius.
    const int radius = std::max(1, static_cast<int>(cleanRadius / size * CleanMask::Size));
    const int cleaned =
        mMask->DrawCleanCircle(static_cast<int>(hit->Uv.x * last), static_cast<int>(hit->Uv.y * last), radius);
    // Only newly cleaned spots vibrate, whereas the progress below is reported on every hit,
    // changed or not.
    if (cleaned > 0) {
        Vibrate(VibrateType::VibrateCleanDust);
    }
    Engine::Call(mProgress, mMask->Progress());
}

}  // namespace Tolvar::CleanupMiniGame
