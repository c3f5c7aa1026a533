#include "world/buildings/BuildSceneView.h"

#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "world/map/BuildMapMgr.h"

#include <glm/geometric.hpp>

#include <utility>

namespace Tolvar::Build {

void BuildSceneView::OnSetDialogueName(const std::string& pLeftName, const std::string& pRightName) {
    if (mDialogueLeftName) {
        mDialogueLeftName->SetText(pLeftName);
    }
    if (mDialogueRightName) {
        mDialogueRightName->SetText(pRightName);
    }
}

void BuildSceneView::OnLateUpdate() {
    constexpr double DoubleClickDelay = 0.2;
    constexpr float ClickReach = 0.1f;
    BuildMapMgr& map = BuildMapMgr::Instance();
    // The camera has ended the drag already when the finger's release is looked at here.
    const bool hasMovedLand = std::exchange(mIsLandMoving, map.mCameraDragMoveEnable);
    const bool isDown = Engine::Input::ButtonDown(), isUp = Engine::Input::ButtonUp();
    if (!map.mSceneClickEnable || !(isDown || isUp) || !mDoubleClickCallBack || !map.CheckUICanBeTouched()) {
        return;
    }
    const auto hit = map.OnRayCast({BuildMapMgr::Layer_3D});
    if (!hit) {
        return;
    }
    const CellPoint cell = map.On3DToCellPoint(hit->Point);
    const double now = Engine::Clock::Time();
    if (isDown) {
        const bool isDouble = now - mLastClickTime < DoubleClickDelay;
        mLastClickPos = hit->Point;
        mLastClickTime = now;
        if (isDouble) {
            const CallBack tell = mDoubleClickCallBack;  // it may replace itself
            tell(cell.x, cell.y);
        }
    }
    if (isUp && now - mLastClickTime < DoubleClickDelay && !hasMovedLand &&
        glm::distance(hit->Point, mLastClickPos) < ClickReach && mClickCallBack) {
        const CallBack tell = mClickCallBack;
        tell(cell.x, cell.y);
    }
}

}  // namespace Tolvar::Build
