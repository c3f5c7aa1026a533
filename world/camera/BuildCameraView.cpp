/*
 * Moves and zooms the camera over the land: by finger, mouse, wheel and pinch, along ways that
 * scripts send it, or behind an object that it follows. OnUpdate picks one of these, with
 * following first, then a covering interface, then a way already under way, and only then
 * gestures. Changes of zoom pass through Resized, which adapts the limits before the position is
 * clamped and the listeners are told. Moves are tweens on the owner and zooms are tweens on the
 * camera's object, so either can be stopped without the other. The map's flags tell other code
 * whether the land is being dragged or the camera is being sent somewhere.
 */
#include "world/camera/BuildCameraView.h"

#include "engine/animation/Tween.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/ui/Pointer.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
#include "lua_ui/windows/SafeAreaAdapter.h"
#include "ui/Numbers.h"
#include "ui/layout/ReferenceScreen.h"
#include "world/buildings/Building3DView.h"
#include "world/map/BuildMapMgr.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <utility>

using Engine::Clock;
using Engine::Input;
using Engine::Tweens;
using ZelFramework::GlobalEvent;
using ZelFramework::Value;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Build {
namespace {

// Counted in frames, not seconds: at 60 frames a second it is 0.4 seconds, at 30 it is 0.8.
constexpr int DragingStationaryFrames = 24;    // held before it counts as a long one
constexpr float CameraDragPressThreshold = 1;  // seconds
constexpr float HideGameHallUIDistanceThreshold = 2;
constexpr double LastMoveSeconds = 0.1;  // a finger that has rested longer does not throw

// Events are dropped while there is no event service, so callers need not check for it.
void Publish(int pEvent, Value pFirst = {}, Value pSecond = {}) {
    if (ZelDriver::GlobalEventSvc) {
        ZelDriver::GlobalEventSvc->Publish(pEvent, std::move(pFirst), std::move(pSecond));
    }
}

}  // namespace

void BuildCameraView::Describe(Engine::Fields& pFields) {
    pFields("enableDragBounce", mEnableDragBounce);
    LIST_FIELDS(isBuildingEdit);
    pFields("isDrag", mIsDrag);
}

// Without this, the first frame would count the whole distance from the origin as a move.
void BuildCameraView::OnWake() {
    mLastFramePosition = Owner().Position();
}

// Searched for on first use and then kept. A failed search is repeated at the next call, so
// callers must be ready for null.
Engine::Camera* BuildCameraView::Camera() const {
    if (!mCamera) {
        mCamera = Owner().Find<Engine::Camera>("3DCamera");
    }
    return mCamera;
}

void BuildCameraView::OnSetCameraConfig(const Config& pConfig) {
    mConfig = pConfig;
    // Drag later multiplies this by the current size and divides by MaxZoom. With DragSpeed 2,
    // InitZoom 5 and MaxZoom 10 it is 4, and at size 5 the rate is 2 again: DragSpeed holds
    // exactly at InitZoom and grows with the size. InitZoom must not be 0.
    mDragSpeedToZoomRate = pConfig.DragSpeed * pConfig.MaxZoom / pConfig.InitZoom;
    Publish(GlobalEvent::Global_BuildCameraMinMaxZoomChanged, glm::vec2(pConfig.MinZoom, pConfig.MaxZoom),
            pConfig.InitZoom);
}

// With the camera component off, OnUpdate does nothing at all; mEnable alone stops only the
// gestures and still lets a lifted building be dragged.
void BuildCameraView::OnCameraEnabled(bool pEnable) {
    Eye().SetEnabled(pEnable);
    mEnable = pEnable;
}

CellPoint BuildCameraView::OnGetCameraCellPoint() {
    return Map().On3DToCellPoint(Owner().Position());
}

// ---- Every frame

void BuildCameraView::OnUpdate() {
    if (Camera() && Eye().Enabled()) {
        UpdateClickAndGestures();
        // Must come after the gestures: in the frame of the release they still need the pressed
        // building and arrow, which this forgets.
        if (!Input::ButtonHeld()) {
            EndPress();  // the finger may have left where nobody looked
        }
        UpdateTouchAccumulation();
    }
}

void BuildCameraView::OnDisable() {
    if (Camera()) {
        Tweens::Kill(Eye().Owner(), true);  // a running zoom ends at its target
    }
}

void BuildCameraView::UpdateClickAndGestures() {
    if (mFollows) {
        UpdateFollow();
        return;
    }
    // When the interface takes the pointer, a running drag is closed properly, with its event and
    // callback, instead of being left open until the finger returns.
    if (mConfig.CheckUI && !Map().CheckUICanBeTouched()) {
        CameraMoveDragUp();
        if (!mIsDrag) {  // a decoration that is placed waits for the finger to come back
            EndPress();
        }
        return;
    }
    // Read once before the gestures run. In the frame that ends a drag it is still true, so
    // letting go of the land is not taken for a tap on a building.
    const bool isLandMoving = Map().mCameraDragMoveEnable;
    if (Building3DView* building = Map().mBuilding3DView; isLandMoving && building) {
        building->CancelBuildStateByCameraMove();
    }
    if (!Map().mCameraMoveAndZoomEnable || Map().mIsSetCameraPos) {
        return;
    }
    // BeginBuildingDrag clears mEnable, so a lifted building comes through here each frame until
    // the finger is raised.
    if (!mEnable) {
        CameraMoveDragUp();
        if (mIsDrag && mIsPressing) {  // the building that is dragged has switched the camera off
            UpdateBuildingClick();
        }
        return;
    }
    if (!isLandMoving) {
        UpdateBuildingClick();
    }
    // Has to run before UpdateCameraMove, which clears mCameraDragMoveEnable on release. The other
    // way round, the end of a drag would count as a tap on the visitor or box first touched.
    UpdateObjectClick();
    UpdateCameraMove();
    UpdateWheel();
    UpdatePinch();
}

// Adds up how long the touch lasts and how far the camera travels meanwhile.
void BuildCameraView::UpdateTouchAccumulation() {
    const bool isTouching = mMouseButtonDown || Input::ButtonHeld();
    const glm::vec3 position = Owner().Position();
    if (isTouching) {
        mCameraDragPressTime += Clock::DeltaTime();
        mHideGameHallUIDistance += glm::distance(position, mLastFramePosition);
        // Both conditions must hold: after 1.2 seconds and 1.5 units nothing is published until
        // the distance reaches 2. Then both sums start again from 0, so a long drag can publish it
        // more than once.
        if (mCameraDragPressTime >= CameraDragPressThreshold &&
            mHideGameHallUIDistance >= HideGameHallUIDistanceThreshold) {
            Publish(GlobalEvent::Global_BuildCameraHideGameHallUI);
            mCameraDragPressTime = mHideGameHallUIDistance = 0;
        }
    } else if (mWasTouching) {
        // The flag is cleared one frame after this event at the earliest. mMovesLand makes sure
        // that only a drag begun by this view is ended.
        Publish(GlobalEvent::Global_BuildCameraAllTouchUp);
    } else if (std::exchange(mMovesLand, false)) {
        Map().mCameraDragMoveEnable = false;  // a pinch or a way of the camera has broken it off
    }
    mLastFramePosition = position;
    mWasTouching = isTouching;
}

// ---- One finger

void BuildCameraView::UpdateCameraMove() {
    const BuildMapMgr::EditorSettings& editor = Map().Editor;
    if (editor.IsBuildingBrushCell || editor.IsWorldBrushCell) {
        return;  // the mouse button paints cells in these modes
    }
    constexpr int Middle = 2;
    // The left button counts everywhere, the middle one only in the editor's player mode.
    const auto is = [&](bool (*pState)(int)) { return pState(0) || (editor.IsEditorPlayer && pState(Middle)); };
    const bool isOneFinger = Input::Touches().size() <= 1;
    // Held is tested before down, so the frame of the press itself drags nothing, and before up,
    // so the last stretch before the release is still followed.
    if (mMouseButtonDown && isOneFinger && is(&Input::ButtonHeld)) {
        ++mDragingTime;
        Drag();  // at once: on a slow device, one frame may be all of the finger's way
    }
    // Touching the land stops a glide or a way that it was sent on.
    if (!mMouseButtonDown && is(&Input::ButtonDown)) {
        StopMoving();
        mDragingTime = 0;
        mMouseButtonDown = true;
        mIsDragingStationaryTips = false;
        DragDown();
    }
    if (mMouseButtonDown && isOneFinger && is(&Input::ButtonUp)) {
        CameraMoveDragUp();
    }
}

void BuildCameraView::DragDown() {
    mDragOrigin = Input::Pointer();
    // Cleared so that a press without movement does not repeat the throw of the drag before it.
    mLastMove = glm::vec3(0);
    mCameraDragPressTime = mHideGameHallUIDistance = 0;
    Publish(GlobalEvent::Global_BuildCameraDragDown);
    Engine::Call(mDragDownCallBack);
}

void BuildCameraView::Drag() {
    mIsDragingStationaryTips |= mDragingTime > DragingStationaryFrames;
    const glm::vec2 pointer = Input::Pointer();
    // The finger must first travel DragTriggerDistance, which keeps a shaky tap from moving the
    // land. Once it moves, 0.01 is enough, which only leaves out a resting finger.
    if (glm::distance(pointer, mDragOrigin) < (Map().mCameraDragMoveEnable ? 0.01f : mConfig.DragTriggerDistance)) {
        return;
    }
    EndPress();  // it is no tap
    if (!Map().mCameraDragMoveEnable && !Input::Touches().empty()) {
        // Only the last frame's part of the way is applied. If the drag starts 23 pixels from the
        // press and the finger moved 4 of them in this frame, the land moves by 4 and not by 23.
        mDragOrigin = pointer - Input::Touches().front().Delta;  // the land does not jump
    }
    mIsDragingStationaryTips = true;
    StopMoving();
    Map().mCameraDragMoveEnable = mMovesLand = true;
    const glm::vec2 way = (pointer - mDragOrigin) / Eye().PixelSize();
    const float rate = mDragSpeedToZoomRate * GetCameraOrthSize() / mConfig.MaxZoom;
    // The signs are turned so that the land goes with the finger: the camera moves the opposite
    // way. For a way of (0.1, 0.1) and a rate of 2 the step is (-0.2, 0, -0.4), as z counts
    // double. It is kept unclamped, and a throw later uses it as the finger's speed.
    mLastMove = {-way.x * rate, 0, -way.y * rate * 2};
    mLastMoveTime = Clock::UnscaledTime();
    const glm::vec3 position = Owner().Position() + mLastMove;
    Owner().SetPosition(mEnableDragBounce ? Overdragged(position) : Clamped(position));
    mDragOrigin = pointer;
    TellDraging();
}

// Lets the camera go past its limits, but with growing resistance. With mBounceOverdragMax 4 and
// mBounceDamping 0.5, an excess of 2 is shown as 2 * (1 - 0.5 * 0.5) = 1.5, and an excess of 10
// would be 5 but is held at 4.
glm::vec3 BuildCameraView::Overdragged(const glm::vec3& pPosition) const {
    glm::vec3 position = Clamped(pPosition);
    for (const int axis : {0, 2}) {
        if (!Approximately(pPosition[axis], position[axis])) {
            const float excess = pPosition[axis] - position[axis];
            const float share = std::min(std::abs(excess) / mBounceOverdragMax, 1.0f);
            position[axis] +=
                std::clamp(excess * (1 - mBounceDamping * share), -mBounceOverdragMax, mBounceOverdragMax);
        }
    }
    return position;
}

// Reached from several places, so the first test makes sure that the event and the callback come
// once for each drag that was begun.
void BuildCameraView::CameraMoveDragUp() {
    if (!mMouseButtonDown) {
        return;
    }
    mDragingTime = 0;
    mMouseButtonDown = false;
    Publish(GlobalEvent::Global_BuildCameraDragUp);
    mHideGameHallUIDistance = mCameraDragPressTime = 0;
    // Coming back from beyond the limits goes before a throw, which would otherwise start outside
    // them.
    if (mEnableDragBounce && Owner().Position() != Clamped(Owner().Position())) {
        BounceBack();
    } else if (glm::length(mLastMove) > mConfig.DragThresholdTrigger && !Map().Editor.IsEditorPlayer &&
               Clock::UnscaledTime() - mLastMoveTime <= LastMoveSeconds) {
        Throw();
    }
    Map().mCameraDragMoveEnable = mMovesLand = false;
    Engine::Call(mDragUpCallBack);
}

void BuildCameraView::Throw() {
    // With a last step of 2, DragThresholdSpeed 5 and DragThresholdResistance 4, the target lies
    // 10 units ahead and is reached in 0.05 seconds. The target is clamped, so near a limit the
    // way is shorter but takes as long.
    GlideTo(Clamped(Owner().Position() + mLastMove * mConfig.DragThresholdSpeed),
            glm::length(mLastMove) / mConfig.DragThresholdResistance * 0.1f, Engine::Ease::OutCubic);
}

// The elastic ease swings past its target, which works because GlideTo does not clamp the steps
// while bouncing is enabled.
void BuildCameraView::BounceBack() {
    GlideTo(Clamped(Owner().Position()), mBounceBackDuration, Engine::Ease::OutElastic);
}

void BuildCameraView::GlideTo(const glm::vec3& pTarget, float pSeconds, Engine::Ease pEase) {
    StopMoving();
    Tweens::Move(Owner(), pTarget, pSeconds).SetEase(pEase).OnUpdate([this] {
        if (!mEnableDragBounce) {
            Owner().SetPosition(Clamped(Owner().Position()));  // a zoom during the glide moves the limits
        }
        TellDraging();
    });
}

// Also tells whoever waits for a way that it is over, even if it was broken off, so a script does
// not wait forever.
void BuildCameraView::StopMoving() {
    Tweens::Kill(Owner());
    if (mCameraMoveComplete) {
        // The field is emptied before the call. The callback may send the camera on a new way,
        // which calls this again and must not find the old function.
        std::exchange(mCameraMoveComplete, nullptr)();
    }
}

void BuildCameraView::UpdateBoundaryMove() {
    if (!Map().mBuildDragMoveEnable) {
        return;
    }
    const glm::vec2 pointer = Input::Pointer(), screen = ZelFramework::Core::SafeAreaAdapter::ScreenSize();
    const auto direction = [&](int pAxis) {
        // The margin is measured in the units of the pointer: with BoundaryArea 50 on a screen
        // 1000 wide, a pointer at 30 gives -1, one at 960 gives 1 and one at 500 gives 0.
        return pointer[pAxis] < mConfig.BoundaryArea                   ? -1.0f
               : pointer[pAxis] > screen[pAxis] - mConfig.BoundaryArea ? 1.0f
                                                                       : 0.0f;
    };
    const glm::vec3 way = {direction(0), 0, direction(1)};
    // Scaled by the frame's time, so the land moves equally fast at any frame rate.
    Owner().SetPosition(Clamped(Owner().Position() + way * mConfig.BoundaryMoveSpeed * Clock::DeltaTime()));
}

// ---- Zoom

void BuildCameraView::UpdateWheel() {
    const float wheel = Input::Wheel();
    if (wheel == 0 || Engine::EventSystem::IsOverUi(Input::Pointer())) {
        return;
    }
    // A negative wheel makes the size larger and shows more land: at size 10 with AddZoomSpeed 2,
    // a wheel of -1 leads to 12.
    const float size = GetCameraOrthSize() - wheel * (wheel < 0 ? mConfig.AddZoomSpeed : mConfig.ReduceZoomSpeed);
    Tweens::Kill(Eye().Owner());
    Eye().OrthographicSize = std::clamp(size, mConfig.MinZoom, mConfig.MaxZoom);
    // Tests the size before clamping. At a limit the view starts ZoomLimit beyond it and eases
    // back, which shows that there is no more to come; EaseZoom thereby replaces the clamped value
    // set just before.
    if (size >= mConfig.MaxZoom) {
        EaseZoom(mConfig.MaxZoom + mConfig.ZoomLimit, mConfig.MaxZoom);
    } else if (size <= mConfig.MinZoom) {
        EaseZoom(mConfig.MinZoom - mConfig.ZoomLimit, mConfig.MinZoom);
    }
    Resized();
}

void BuildCameraView::UpdatePinch() {
    const auto touches = Input::Touches();
    if (touches.size() == 2) {
        mMouseButtonDown = false;  // neither a drag nor a tap
        EndPress();
        const float distance = glm::distance(touches[0].Position, touches[1].Position);
        const auto is = [&](Engine::TouchPhase pPhase) {
            return touches[0].Phase == pPhase || touches[1].Phase == pPhase;
        };
        // The first frame of a pinch only stores the distance. There is nothing to compare it with
        // yet, and an old value would make the zoom jump.
        if (!mLastTouchDistance || is(Engine::TouchPhase::Began)) {
            Tweens::Kill(Eye().Owner());  // a pinch stops a running zoom
            mLastTouchDistance = distance;
            return;
        }
        // Positive when the fingers come closer, which enlarges the size and shows more land.
        const float delta = *mLastTouchDistance - distance;
        if (!is(Engine::TouchPhase::Moved) || delta == 0) {
            return;
        }
        mLastTouchDistance = distance;
        const float speed = delta > 0 ? mConfig.AddZoomSpeed : mConfig.ReduceZoomSpeed;
        // Fingers that come 100 closer at a speed of 4 add 0.5 to the size. During the pinch it
        // may pass the limits by ZoomLimit; the end of the pinch leads it back.
        Eye().OrthographicSize = std::clamp(GetCameraOrthSize() + delta * speed / 800,
                                            mConfig.MinZoom - mConfig.ZoomLimit, mConfig.MaxZoom + mConfig.ZoomLimit);
        Resized();
    } else if (mLastTouchDistance) {
        // Runs once, when the number of fingers is no longer two. With MaxZoom 10 and ZoomLimit 1,
        // the largest overshoot of 11 eases back to 10.
        mLastTouchDistance.reset();
        Tweens::Kill(Eye().Owner());
        const float size = GetCameraOrthSize();
        if (size >= mConfig.MaxZoom) {
            EaseZoom(size, size - mConfig.ZoomLimit);
        } else if (size <= mConfig.MinZoom) {
            EaseZoom(size, size + mConfig.ZoomLimit);
        }
        Resized();
    }
}

// Bound to the camera's object and not to the owner, so that StopMoving does not end it and the
// next wheel step or pinch can.
void BuildCameraView::EaseZoom(float pFrom, float pTo) {
    const auto set = [this](const float& pSize) {
        Eye().OrthographicSize = pSize;
        Resized();
    };
    // Set at once, so that a Resized straight after this call already works with the starting
    // size.
    Eye().OrthographicSize = pFrom;
    Tweens::Value<float>(pFrom, pTo, mConfig.ZoomLimitRestTime, set).SetTarget(&Eye().Owner());
}

// Listeners get the relative scale, while the event carries the size itself.
void BuildCameraView::TellZoom() {
    mZoomCallBack(ZoomScale());
    Publish(GlobalEvent::Global_BuildCameraZoomValChanged, GetCameraOrthSize());
}

// The order matters: a larger size leaves less room, so the limits must be new before the position
// is clamped to them.
void BuildCameraView::Resized() {
    UpdateBounds();
    Owner().SetPosition(Clamped(Owner().Position()));
    TellDraging();
    TellZoom();
}

// ---- Bounds

void BuildCameraView::OnSetMoveScope(const glm::vec2& pScope) {
    mMoveScope = pScope;
    UpdateBounds();
}

void BuildCameraView::UpdateBounds() {
    if (Camera()) {
        // What remains of the scope after the visible part is taken off. At half of
        // mViewportCameraSize, half of ReferenceScreen is subtracted; zooming out further
        // subtracts more, until the result can become negative.
        const glm::vec2 room = mMoveScope - ReferenceScreen * (GetCameraOrthSize() / BuildMapMgr::mViewportCameraSize);
        // The world's z grows against the map's y.
        mMinPosition = Map().On2DTo3D(glm::vec2(-room.x, room.y) * 0.5f, true);
        mMaxPosition = Map().On2DTo3D(glm::vec2(room.x, -room.y) * 0.5f, true);
    }
}

glm::vec3 BuildCameraView::Clamped(glm::vec3 pPosition) const {
    for (const int axis : {0, 2}) {  // a scope that is too small has its bounds crossed
        float& value = pPosition[axis];
        // Written out because std::clamp requires a lower bound that does not exceed the upper
        // one, which crossed bounds do not fulfil.
        value = value < mMinPosition[axis] ? mMinPosition[axis] : std::min(value, mMaxPosition[axis]);
    }
    return pPosition;
}

// ---- Ways that it is sent

glm::vec3 BuildCameraView::TargetOf(const CellPoint& pCell, const glm::vec3& pOffset) const {
    return Map().OnCellePointTo3D(pCell) + glm::vec3(pOffset.x, 0, pOffset.z);
}

void BuildCameraView::OnSetCameraPosition(const Focus& pFocus, std::function<void()> pMoveCallBack) {
    const float scale = Clock::TimeScale();
    // The tweens below ignore the time scale, so it is worked in here: at a scale of 2, one second
    // becomes half a second. A stopped clock gives 0 rather than a division by 0.
    const float duration = scale > 0 ? pFocus.Duration / scale : 0;
    // Before the new completion is stored; otherwise the new one would be called for the old way.
    StopMoving();
    Tweens::Kill(Eye().Owner());
    // Following wins: the request is dropped and its callback is not called.
    if (mFollows) {
        return;
    }
    Map().mIsSetCameraPos = true;
    mCameraMoveComplete = [this, done = std::move(pMoveCallBack)] {
        if (!mFollows) {
            Map().mIsSetCameraPos = false;
            mMouseButtonDown = false;
            Engine::Call(done);
        }
    };
    // The zoom runs beside the move under its own target, and it goes on even if the distance
    // below is too short for a move.
    OnSetCameraOrthoSize(pFocus.OrthoSize, pFocus.OrthoSizeCurve, duration);
    const glm::vec3 from = Owner().Position(), target = TargetOf(pFocus.Cell, pFocus.Offset);
    if (glm::distance(from, target) < 0.01f) {
        std::exchange(mCameraMoveComplete, nullptr)();
        return;
    }
    // Each axis has a tween of its own because each has its own curve. The setter changes just its
    // axis and reads the other from the owner, so the two do not overwrite each other.
    const auto move = [&](int pAxis, const Engine::Curve& pCurve) {
        const auto set = [this, pAxis](const float& pValue) {
            glm::vec3 position = Owner().Position();
            position[pAxis] = pValue;
            Owner().SetPosition(Clamped(position));  // the next drag would jump from a place beyond the limits
            TellDraging();
        };
        return Engine::Tween(Tweens::Value<float>(from[pAxis], target[pAxis], duration, set)
                                 .SetEase(Engine::Ease::Linear)
                                 .SetEase(pCurve)
                                 .SetUnscaled()
                                 .SetTarget(&Owner()));
    };
    move(2, pFocus.MoveYCurve);
    // Only one of the two carries the completion, since both last equally long. It may have been
    // taken by StopMoving already, hence the test.
    move(0, pFocus.MoveXCurve).OnComplete([this] {
        if (mCameraMoveComplete) {
            std::exchange(mCameraMoveComplete, nullptr)();
        }
    });
}

float BuildCameraView::OnCalculateFocusDuration(const CellPoint& pCell, const glm::vec3& pOffset, float pMaxSpeed,
                                                float pDuration) const {
    // Lengthens the duration where the speed would be too high: 30 units at a maximum of 10 take 3
    // seconds even if 2 were asked for. A speed or duration of 0 or less switches this off.
    return pMaxSpeed <= 0 || pDuration <= 0
               ? pDuration
               : std::max(pDuration, glm::distance(Owner().Position(), TargetOf(pCell, pOffset)) / pMaxSpeed);
}

void BuildCameraView::OnSetCameraOrthoSize(float pOrthoSize, Engine::Curve pCurve, float pDuration,
                                           std::function<void()> pMoveCallBack) {
    const auto set = [this](const float& pSize) {
        // Following may begin while the zoom runs; the tween then stops itself instead of changing
        // the size under the follower.
        if (mFollows) {
            Tweens::Kill(Eye().Owner());
            return;
        }
        Eye().OrthographicSize = pSize;
        Resized();
    };
    Tweens::Value<float>(GetCameraOrthSize(), pOrthoSize, pDuration, set)
        .SetEase(Engine::Ease::Linear)
        .SetEase(std::move(pCurve))
        .SetUnscaled()
        .SetTarget(&Eye().Owner())
        .OnComplete([this, done = std::move(pMoveCallBack)] {
            if (done && !mFollows) {
                done();
            }
        });
}

void BuildCameraView::OnSetFollow(Engine::SceneObject* pObject) {
    constexpr float Seconds = 0.2f;
    // Runs while mFollows still has its old value, so a way that is broken off by a new follower
    // can still reset the map's flag and call back.
    StopMoving();
    Tweens::Kill(Eye().Owner());
    mFollowed = pObject;
    mFollows = pObject != nullptr;
    mIsAtFollowed = false;
    Map().mIsSetCameraPos = false;
    if (mFollows) {
        // Glides to where the object is now. UpdateFollow holds back until this is done, so that
        // the two do not both set the position.
        Tweens::Move(Owner(), pObject->Position(), Seconds).OnComplete([this] { mIsAtFollowed = true; });
    }
}

// Ends by itself once the followed object is gone. The position is taken over unclamped, so the
// camera can leave its limits with the object.
void BuildCameraView::UpdateFollow() {
    if (!mFollowed) {
        mFollows = mIsAtFollowed = false;
    } else if (mIsAtFollowed) {
        Owner().SetPosition(mFollowed->Position());
        TellDraging();
    }
}

}  // namespace Tolvar::Build
