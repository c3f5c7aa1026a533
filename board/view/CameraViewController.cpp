/*
 * Keeps the place of the board's camera: a resting place that a move can shift, plus the summed
 * offsets of the running shakes. The resting place is stored apart from the camera's real
 * position, so shakes leave no trace in it, and the board mask is placed from it alone. AddMoving
 * and AddShake just set timers going; OnEngineUpdate steps them and writes the camera.
 */
#include "board/view/CameraViewController.h"

#include "engine/core/NamedEnum.h"
#include "engine/core/Random.h"
#include "engine/render/Camera.h"

using Engine::Random;

namespace Tolvar::Eliminate {

void CameraViewController::SetCamera(Engine::Camera* pCamera) {
    mCamera = pCamera;
    if (!pCamera) {
        return;
    }
    // The board is as wide as the screen is, so on a long one more is seen above and below it.
    constexpr float UsualShape = 1920.0f / 1080;
    const glm::vec2 screen = pCamera->PixelSize();
    // Screens longer than 1920 to 1080 see more, the others keep the set size: 1080 by 2400 gives
    // 2.22 / 1.78 = 1.25 times the size.
    pCamera->OrthographicSize = mConfig.Size * std::max(1.0f, screen.y / screen.x / UsualShape);
    pCamera->CullingMask.Bits &= ~(1u << AboveUiLayer);
    mPosition = pCamera->Owner().Position();
    // Setting the same camera again keeps the second one. As its child, that one follows moves and
    // shakes without further code.
    if (!mAboveUi || mAboveUi->Owner().Parent() != &pCamera->Owner()) {
        mAboveUi = &Engine::SceneObject::Create("AboveUi", &pCamera->Owner())->Add<Engine::Camera>();
        mAboveUi->Depth = pCamera->Depth + 100;
        mAboveUi->Clear = Engine::ClearMode::Nothing;
        mAboveUi->CullingMask.Bits = 1u << AboveUiLayer;
    }
    mAboveUi->OrthographicSize = pCamera->OrthographicSize;
}

void CameraViewController::InitCameraPos(const glm::vec3& pPosition) {
    mMoving.Stop();
    MoveTo(pPosition);
    ResetCameraPosition();
}

void CameraViewController::MoveTo(const glm::vec3& pPosition) {
    mPosition = pPosition;
    // The mask is placed by its corner, so half its size is taken off a middle that lies
    // mAboveBoard below the camera.
    BoardMask.Min = glm::vec2(pPosition) - glm::vec2(0, mAboveBoard) - BoardMask.Size * 0.5f;
}

void CameraViewController::AdjustMask(int pRows, float pGrid, bool pGoesOn) {
    constexpr int Columns = 9, LeastRows = 9;
    // Fewer than nine rows count as nine: a grid of 1, 7 rows and margins of 0.5 make 10 by 10.
    BoardMask.Size = pGrid * (glm::vec2(Columns, std::max(pRows, LeastRows)) +
                              2.0f * glm::vec2(mConfig.ExtraShowScaleX, mConfig.ExtraShowScaleY));
    BoardMask.Fade = pGoesOn ? 0.3f * pGrid : 0;
    mAboveBoard = pGrid / 4;
    MoveTo(mPosition);
}

void CameraViewController::ResetCameraPosition() {
    if (mCamera) {
        mCamera->Owner().SetPosition(mPosition);
    }
}

void CameraViewController::AddMoving(const glm::vec3& pTarget, float pSeconds) {
    // A move that starts during another one goes on from the place reached so far, without any
    // shake's offset.
    mMovingBeginPos = mPosition;
    mMovingEndPos = pTarget;
    mMoving.Start(pSeconds);
}

bool CameraViewController::HasRoom() const {
    const auto running = std::ranges::count_if(mShakes, [](const auto& pTask) { return !pTask.Delay.IsRunning; });
    return static_cast<float>(running) < mConfig.MultiShakeCountLimit;
}

void CameraViewController::AddShake(ShakeType pType) {
    const auto found = mConfig.Shakes.find(Engine::NameOf(pType));
    if (found == mConfig.Shakes.end() || found->second.empty()) {
        return;
    }
    const CameraShakeItemCfg& cfg =
        found->second[static_cast<size_t>(Random::Range(0, static_cast<int>(found->second.size())))];
    // A shake with a delay is taken even when there is no room now; OnEngineUpdate asks again when
    // the delay is over.
    if (cfg.Delay <= 0 && !HasRoom()) {
        return;
    }
    const auto side = [&] { return cfg.UseRandom && Random::Range(0, 2) ? -1.0f : 1.0f; };
    const float x = side();
    mShakes.push_back({.Cfg = &cfg, .Direction = {x, side()}});
    mShakes.back().Delay.Start(cfg.Delay);
    // Set outright, so that a shake without delay counts in HasRoom from now on.
    mShakes.back().Delay.IsRunning = cfg.Delay > 0;
    mShakes.back().Timer.Start(cfg.Duration);
}

// The camera is not moved here; InitCameraPos or ResetCameraPosition puts it back at the resting
// place.
void CameraViewController::Reset() {
    mShakes.clear();
    mMoving.Stop();
}

glm::vec3 CameraViewController::WorldPos2PerspectivePos(const glm::vec3& pPosition, const glm::vec3& pCamera) {
    const glm::vec2 middle(pCamera);
    return glm::vec3(middle + (glm::vec2(pPosition) - middle) * Scale2PerspectiveScale(pPosition, pCamera), 0);
}

float CameraViewController::Scale2PerspectiveScale(const glm::vec3& pPosition, const glm::vec3& pCamera) {
    // With the camera at z = -10, a point at z = -2 gives 10 / 8 = 1.25 and one at z = 0 gives 1.
    // The two depths must differ.
    return std::abs(pCamera.z / (pPosition.z - pCamera.z));
}

glm::vec2 CameraViewController::Trans2UIPos(const glm::vec3& pWorldPos, const Engine::Camera& pUiCamera,
                                            const Engine::SceneObject& pParent) const {
    return mCamera ? glm::vec2(pParent.ToLocal(pUiCamera.ScreenToWorld(mCamera->WorldToScreen(pWorldPos))))
                   : glm::vec2(0);
}

void CameraViewController::OnEngineUpdate(float pDeltaTime) {
    if (mShakes.empty() && !mMoving.IsRunning) {
        return;
    }
    if (mMoving.IsRunning) {
        const float time = mMoving.Step(pDeltaTime);
        MoveTo(mMovingBeginPos + (mMovingEndPos - mMovingBeginPos) * mConfig.Move.Evaluate(time, time));
    }
    glm::vec3 offset(0);
    for (ShakeAnimTask& task : mShakes) {
        if (task.Delay.IsRunning) {
            // Asked before the step, because a shake whose delay has ended counts itself: with a
            // limit of 2 and one running, it would find no room afterwards.
            const bool hasRoom = HasRoom();
            if (task.Delay.Step(pDeltaTime) < 1) {
                continue;
            }
            if (!hasRoom) {
                task.Timer.Stop();
                continue;
            }
        }
        const float time = task.Timer.Step(pDeltaTime);
        offset += glm::vec3(task.Cfg->PosX.Evaluate(time) * task.Direction.x,
                            task.Cfg->PosY.Evaluate(time) * task.Direction.y, 0) *
                  task.Cfg->PosRatio;
    }
    std::erase_if(mShakes, [](const ShakeAnimTask& pTask) { return !pTask.Timer.IsRunning; });
    if (mCamera) {
        // Once the last shake has gone, its final offset is dropped and the camera stands exactly
        // at rest.
        mCamera->Owner().SetPosition(mPosition + (mShakes.empty() ? glm::vec3(0) : offset));
    }
}

}  // namespace Tolvar::Eliminate
