#pragma once

#include "board/model/ViewApi.h"
#include "board/view/IEliminateView.h"
#include "engine/render/Camera.h"

namespace Tolvar::Eliminate {

/// Moves the camera during a level: from board to board, and it shakes when something big goes off. A second one rides
/// along and sees what flies above the interface.
class CameraViewController {
public:
    static constexpr int AboveUiLayer = 30;

    explicit CameraViewController(const EliCameraConfig& pConfig) : mConfig(pConfig) {}

    /// The level's camera; everything does nothing without one.
    void SetCamera(Engine::Camera* pCamera);
    Engine::Camera* GetCamera() const { return mCamera; }

    /// Where it stands when nothing shakes.
    void InitCameraPos(const glm::vec3& pPosition);
    /// For a moment without the shakes, so that places on the screen can be counted.
    void ResetCameraPosition();
    void AddMoving(const glm::vec3& pTarget, float pSeconds);
    /// Several shakes add up, as far as the settings let them.
    void AddShake(ShakeType pType);
    void Reset();

    void OnEngineUpdate(float pDeltaTime);

    // The camera sees no depth. Where, and how large, a point that has some would look to one that does:
    static glm::vec3 WorldPos2PerspectivePos(const glm::vec3& pPosition, const glm::vec3& pCamera);
    static float Scale2PerspectiveScale(const glm::vec3& pPosition, const glm::vec3& pCamera);

private:
    /// For one more that shakes.
    bool HasRoom() const;

    struct ShakeAnimTask {
        const CameraShakeItemCfg* Cfg;
        ViewTimer Delay, Timer;
        glm::vec2 Direction;
    };

    const EliCameraConfig& mConfig;
    Engine::Handle<Engine::Camera> mCamera;
    Engine::Handle<Engine::Camera> mAboveUi;
    glm::vec3 mPosition{0};
    std::vector<ShakeAnimTask> mShakes;
    ViewTimer mMoving;
    glm::vec3 mMovingBeginPos{0}, mMovingEndPos{0};
};

}  // namespace Tolvar::Eliminate
