/*
 * Decides what a press on the land means: a tap, a double tap, a push on a direction arrow, or a
 * long press that lifts a decoration so that it follows the finger. UpdateBuildingClick remembers
 * what lay under the finger at the press, and later frames and the release act on that memory, not
 * on a new search. UpdateObjectClick does the same for visitors, boxes and free articles. EndPress
 * must run after the release has been handled, since it wipes the state that the release reads.
 */
#include "world/camera/BuildCameraView.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/ui/Pointer.h"
#include "framework/logging/QsDebug.h"
#include "world/buildings/Building3DView.h"
#include "world/camera/SceneComponents.h"
#include "world/map/BuildMapMgr.h"
#include "world/map/NumberUtil.h"

using Engine::Clock;
using Engine::Input;
using Engine::SceneObject;

namespace Tolvar::Build {
namespace {

// Seconds.
constexpr double DoubleClickDelay = 0.2;  // between two releases
// Both count from the start of the press: the hint comes after 0.24 seconds, the lift after 0.72.
constexpr float LongPressThreshold = 0.72f;
constexpr float LongPressTipsThreshold = 0.24f;

}  // namespace

// Null if the ray hits nothing or something without the collider tag. The map's table is tried by
// instance id before the parents are searched.
Building3DView* BuildCameraView::GetClick() const {
    // While a decoration is being placed, nothing else is touched, nor in its way.
    const auto hit = Map().OnRayCast({mIsDrag ? BuildMapMgr::Layer_BuildBox : BuildMapMgr::Layer_3D});
    const SceneObject* touched = hit ? &hit->Collider->Owner() : nullptr;
    if (!touched || touched->Tag != BuildMapMgr::BuildBoxColliderTag) {
        return nullptr;
    }
    Building3DView* building = Map().mBuilding3DViewDic.Find(touched->InstanceId());
    return building ? building : touched->GetInParents<Building3DView>();  // of a bubble above it
}

// An arrow's name is its direction as a number. A name that is no number parses to 0 and is
// refused, as is anything that does not hang directly below mDirectionPos.
bool BuildCameraView::PressArrow() {
    const auto hit = Map().OnRayCast({BuildMapMgr::Layer_Build});
    const SceneObject* arrow = hit ? &hit->Collider->Owner() : nullptr;
    Building3DView* building = arrow ? arrow->GetInParents<Building3DView>() : nullptr;
    const int direction = arrow ? NumberUtil::Parse(arrow->Name, 0) : 0;
    if (!building || direction <= 0 || arrow->Parent() != building->mDirectionPos) {
        return false;
    }
    mPressedBuilding = building;
    mPressedArrow = direction;
    return true;
}

// The camera is switched off so that the finger moves the building and not the land; EndPress
// switches it on again.
void BuildCameraView::BeginBuildingDrag() {
    if (mIsDrag) {
        mEnable = false;
        Map().mBuildDragMoveEnable = true;
    }
}

// Can be called repeatedly: without a running press it only forgets the arrow and the object, and
// no callback is told twice.
void BuildCameraView::EndPress() {
    mPressedArrow = 0;
    mPressedObject = nullptr;
    if (!std::exchange(mIsPressing, false)) {
        return;
    }
    mEnable = mEnable || mIsDrag;
    if (mPressedBuilding && mIsDrag) {
        mPressedBuilding->TriggerDragEndCallBack();
    }
    if (mPressedBuilding) {
        // mIsPressingTips is still true if the hint was never shown, so the second argument tells
        // a short press from one whose hint must be hidden.
        mPressedBuilding->TriggerLongPressTipsCallBack(false, mIsPressingTips);
    }
    mIsPressingTips = false;
}

void BuildCameraView::UpdateBuildingClick() {
    if (Input::ButtonDown() && !PressArrow()) {
        if (Building3DView* building = GetClick()) {
            mPressedBuilding = building;
            mIsPressing = mIsPressingTips = true;
            mPressTime = 0;
            BeginBuildingDrag();
        }
    }
    // However long it was, a press that has neither moved the land nor lifted anything taps what lay under it at first.
    if (Input::ButtonUp()) {
        if (mPressedBuilding && mPressedArrow > 0) {
            mPressedBuilding->ChangePosByClickDirection(mPressedArrow);
        } else if (mPressedBuilding && mIsPressing && !mIsDrag) {
            // Releases at 10.00 and 10.15 seconds make a double click. The first has already been
            // reported as a single one by then.
            const double last = std::exchange(mLastClickUpTime, Clock::Time());
            const bool isDouble = Clock::Time() - last < DoubleClickDelay;
            isDouble ? mPressedBuilding->TriggerDoubleClickCallBack() : mPressedBuilding->TriggerClickCallBack();
        }
        return;
    }
    if (!mIsPressing || !mPressedBuilding || mPressedBuilding->mBuildType != EBuildingType::GlobalDecoration) {
        return;
    }
    if (mIsDrag) {
        mPressedBuilding->DragMove();
        UpdateBoundaryMove();
        return;
    }
    mPressTime += Clock::DeltaTime();
    if (mPressTime >= LongPressThreshold) {
        mIsPressingTips = false;
        mPressedBuilding->TriggerLongPressedCallBack();
        // If the callback lifted nothing, the press ends here, so the callback is not repeated in
        // the next frame.
        mIsPressing = mIsDrag;  // lifted, it follows the finger
        BeginBuildingDrag();
    } else if (mPressTime >= LongPressTipsThreshold && std::exchange(mIsPressingTips, false)) {
        mIsDragingStationaryTips = true;
        mPressedBuilding->TriggerLongPressTipsCallBack(true, false);
    }
}

void BuildCameraView::UpdateObjectClick() {
    if (Input::ButtonDown()) {
        const auto hit = Map().OnRayCast({BuildMapMgr::Layer_3D});
        mPressedObject = hit ? &hit->Collider->Owner() : nullptr;  // a visitor walks on under a slow finger
    }
    if (!Input::ButtonUp() || !mPressedObject || Map().mCameraDragMoveEnable) {
        return;
    }
    // A tap on the interface does not reach the land, unless the topmost element carries the tag
    // that lets drags through.
    const auto covers = Engine::EventSystem::Raycast(Input::Pointer());
    if (!covers.empty() && covers.front().Graphic->Owner().Tag != BuildMapMgr::mCanBeDraggedTag) {
        return;
    }
    const SceneObject& touched = *mPressedObject;
    // The objects' names serve as their numbers; a name that cannot be parsed is reported as 0.
    const auto tell = [](const auto& pCallBack, const std::string& pName) {
        Engine::Call(pCallBack, NumberUtil::Parse<int64_t>(pName, 0));
    };
    // The collider may be a part of the article, so the number is taken from the owner of the
    // component above it.
    if (touched.Tag == BuildMapMgr::BuildFreeArticleTag) {
        if (const auto* article = touched.GetInParents<BuildingFreeArticleComponent>()) {
            tell(mBuildFreeArticleClickCallBack, article->Owner().Name);
        }
    } else if (touched.Tag == BuildMapMgr::BuildBoxTag) {
        tell(mBuildBoxClickCallBack, touched.Name);
    } else if (touched.Tag == BuildMapMgr::PlayerTag) {
        tell(mPlayerClickCallBack, touched.Name);
        ZelFramework::QsDebug::Log("Hey! I am " + touched.Name, "Visitor", touched.InstanceId());
    }
}

}  // namespace Tolvar::Build
