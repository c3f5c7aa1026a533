#pragma once

#include "board/model/ViewApi.h"
#include "board/view/IEliminateView.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"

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
    /// The camera leaves out the shakes for a moment, so that places on the screen can be counted.
    void ResetCameraPosition();
    void AddMoving(const glm::vec3& pTarget, float pSeconds);
    /// Several shakes add up, as far as the settings let them.
    void AddShake(ShakeType pType);
    void Reset();

    /// The part of the world through which the board is seen. It goes where the camera goes, but does not shake.
    Engine::Opening BoardMask = Engine::Rectangle{glm::vec2(-1e6f), glm::vec2(2e6f)};
    /// Fits the mask to a board of pRows rows with grids of the size pGrid. pGoesOn: the board is larger than the mask,
    /// and fades out at the mask's edges.
    void AdjustMask(int pRows, float pGrid, bool pGoesOn);

    void OnEngineUpdate(float pDeltaTime);

    /// Where the interface has a place of the board, in an object of its own, and the difference that an offset on the
    /// board makes there.
    glm::vec2 Trans2UIPos(const glm::vec3& pWorldPos, const Engine::Camera& pUiCamera,
                          const Engine::SceneObject& pParent) const;
    glm::vec2 CalculateUIPosOffset(const glm::vec3& pOffset, const Engine::Camera& pUiCamera,
                                   const Engine::SceneObject& pParent) const {
        return Trans2UIPos(pOffset, pUiCamera, pParent) - Trans2UIPos(glm::vec3(0), pUiCamera, pParent);
    }

    // The camera sees no depth. Where, and how large, a point that has some would look to one that does:
    static glm::vec3 WorldPos2PerspectivePos(const glm::vec3& pPosition, const glm::vec3& pCamera);
    static float Scale2PerspectiveScale(const glm::vec3& pPosition, const glm::vec3& pCamera);

private:
    /// True when one more may shake.
    bool HasRoom() const;
    void MoveTo(const glm::vec3& pPosition);

    struct ShakeAnimTask {
        const CameraShakeItemCfg* Cfg;
        ViewTimer Delay, Timer;
        glm::vec2 Direction;
    };

    const EliCameraConfig& mConfig;
    Engine::Handle<Engine::Camera> mCamera;
    Engine::Handle<Engine::Camera> mAboveUi;
    glm::vec3 mPosition{0};
    float mAboveBoard = 0;  // so far it looks above its middle
    std::vector<ShakeAnimTask> mShakes;
    ViewTimer mMoving;
    glm::vec3 mMovingBeginPos{0}, mMovingEndPos{0};
};

}  // namespace Tolvar::Eliminate
