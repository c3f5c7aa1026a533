#pragma once

#include "engine/animation/Ease.h"
#include "engine/core/Curve.h"
#include "engine/core/Signal.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "world/map/CellPoint.h"

#include <functional>
#include <optional>

namespace Tolvar::Build {

class Building3DView;

/// Moves the camera of the home world: its object goes over the ground, and the camera on its child "3DCamera" looks down
/// on it. Fingers drag the land, throw it and pinch it, within bounds that follow the zoom; scripts send the camera to a
/// cell or after an object. It finds out what has been tapped, too (BuildCameraView.Taps.cpp).
class BuildCameraView : public Engine::Component {
public:
    /// The settings, in the order in which scripts give them.
    struct Config {
        float AddZoomSpeed = 10;    ///< outwards
        float ReduceZoomSpeed = 6;  ///< inwards
        // Sizes of the camera.
        float MinZoom = 5;
        float InitZoom = 10;
        float MaxZoom = 20;
        float DragSpeed = 15;
        float ZoomLimit = 0;          ///< how far beyond it may go before it comes back
        float ZoomLimitRestTime = 0;  ///< … within this time
        // Near the edges of the screen, in pixels, a building that is moved takes the land along.
        float BoundaryMoveSpeed = 10;
        float BoundaryArea = 20;
        // A drag that moved more than this in its last frame throws the land: how far, and how soon it rests.
        float DragThresholdTrigger = 0.6f;
        float DragThresholdSpeed = 2;
        float DragThresholdResistance = 0.1f;
        float DragTriggerDistance = 5;  ///< pixels before a press becomes a drag
        bool CheckUI = true;            ///< touches of the interface do not reach the land
    };
    void OnSetCameraConfig(const Config& pConfig);
    const Config& GetConfig() const { return mConfig; }
    bool isBuildingEdit = false;
    /// A decoration is dragged as soon as it is pressed.
    bool mIsDrag = false;

    /// How much of the map can be seen, in its pixels, around the world's origin.
    void OnSetMoveScope(const glm::vec2& pScope);
    void OnSetMoveEnable(bool pEnable) { mEnable = pEnable; }
    /// The camera, too.
    void OnCameraEnabled(bool pEnable);

    Engine::Camera* Camera() const;
    float GetCameraOrthSize() const { return Camera()->OrthographicSize; }
    static constexpr float mUIRate = 10;
    /// What follows the zoom in the interface grows with it.
    float ZoomScale() const { return mUIRate / GetCameraOrthSize(); }
    CellPoint OnGetCameraCellPoint();

    // ---- For scripts and markers

    std::function<void()> mDragDownCallBack, mDragUpCallBack;
    Engine::Signal<const glm::vec3&> mDragingCallBack;  ///< where it is now
    Engine::Signal<float> mZoomCallBack;                ///< the zoom scale
    std::function<void(int64_t pVisitor)> mPlayerClickCallBack;
    std::function<void(int64_t pBox)> mBuildBoxClickCallBack;
    std::function<void(int64_t pArticle)> mBuildFreeArticleClickCallBack;

    // ---- Ways that it is sent

    struct Focus {
        CellPoint Cell;
        Engine::Curve MoveXCurve, MoveYCurve;  ///< eases; none for an even way
        float OrthoSize;
        Engine::Curve OrthoSizeCurve;
        float Duration;  ///< of game time
        glm::vec3 Offset = glm::vec3(0);
    };
    /// A way that it is on already ends first, with its callback.
    void OnSetCameraPosition(const Focus& pFocus, std::function<void()> pMoveCallBack);
    /// The time for such a way that is no faster than pMaxSpeed.
    float OnCalculateFocusDuration(const CellPoint& pCell, const glm::vec3& pOffset, float pMaxSpeed,
                                   float pDuration) const;
    void OnSetCameraOrthoSize(float pOrthoSize, Engine::Curve pCurve, float pDuration,
                              std::function<void()> pMoveCallBack = {});
    /// Stays above an object until that is gone, or until null.
    void OnSetFollow(Engine::SceneObject* pObject);

    /// Ends a drag.
    void CameraMoveDragUp();
    void OnSetIsDragingStationaryTips(bool pTips) { mIsDragingStationaryTips = pTips; }
    /// While a building is moved: the land goes along at the edges of the screen.
    void UpdateBoundaryMove();

    /// The building under the pointer, or null.
    Building3DView* GetClick() const;

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    Engine::Camera& Eye() const { return *Camera(); }
    glm::vec3 TargetOf(const CellPoint& pCell, const glm::vec3& pOffset) const;

    void UpdateClickAndGestures();
    void UpdateTouchAccumulation();
    void UpdateCameraMove();
    void UpdateWheel();
    void UpdatePinch();
    void UpdateFollow();

    void DragDown();
    void Drag();
    void Throw();
    void BounceBack();
    /// Takes the rig somewhere; the listeners hear of every step.
    void GlideTo(const glm::vec3& pTarget, float pSeconds, Engine::Ease pEase);
    glm::vec3 Overdragged(const glm::vec3& pPosition) const;
    /// Ends what moves the rig; a way that it was sent completes.
    void StopMoving();

    void UpdateBounds();
    glm::vec3 Clamped(glm::vec3 pPosition) const;
    void TellZoom();
    void TellDraging() { mDragingCallBack(Owner().Position()); }
    /// Called when the size has changed.
    void Resized();
    /// Back from beyond a limit.
    void EaseZoom(float pFrom, float pTo);

    // Taps.
    void BeginBuildingDrag();
    void UpdateBuildingClick();
    /// Whatever was pressed is neither tapped nor lifted any more.
    void EndPress();
    void UpdateObjectClick();
    /// False when no arrow lies under the pointer.
    bool PressArrow();

    static constexpr float mBounceOverdragMax = 5, mBounceDamping = 0.6f, mBounceBackDuration = 0.35f;

    Config mConfig;
    float mDragSpeedToZoomRate = 35;
    bool mEnableDragBounce = false;
    bool mEnable = true;
    glm::vec2 mMoveScope = glm::vec2(0);
    glm::vec3 mMinPosition = glm::vec3(0), mMaxPosition = glm::vec3(0);
    mutable Engine::Handle<Engine::Camera> mCamera;

    bool mMouseButtonDown = false;  // a press moves, or may come to move, the land
    bool mMovesLand = false;        // that press does
    bool mWasTouching = false;
    glm::vec2 mDragOrigin = glm::vec2(0);
    glm::vec3 mLastMove = glm::vec3(0);
    double mLastMoveTime = 0;
    int mDragingTime = 0;  // frames
    bool mIsDragingStationaryTips = false;
    float mCameraDragPressTime = 0;
    float mHideGameHallUIDistance = 0;
    glm::vec3 mLastFramePosition = glm::vec3(0);
    std::optional<float> mLastTouchDistance;  // while two fingers pinch

    bool mFollows = false;
    bool mIsAtFollowed = false;
    Engine::Handle<Engine::SceneObject> mFollowed;
    std::function<void()> mCameraMoveComplete;

    bool mIsPressing = false;
    bool mIsPressingTips = false;
    float mPressTime = 0;
    double mLastClickUpTime = -1;
    Engine::Handle<Building3DView> mPressedBuilding;
    int mPressedArrow = 0;                               // of that one; 0 for none
    Engine::Handle<Engine::SceneObject> mPressedObject;  // whatever it is
};

}  // namespace Tolvar::Build
