/*
 * Turns presses on the land into callbacks with a cell, checked once a frame. A press stores its
 * place and cell; the tap is told on release with that stored cell, provided the pointer has
 * stayed near. A double click is told already at the second press.
 */
#include "world/buildings/BuildSceneView.h"

#include "engine/core/Call.h"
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
    BuildMapMgr& map = BuildMapMgr::Instance();
    // The press is forgotten unless a branch below renews it, so one frame with a second finger or
    // a blocked scene cancels the tap.
    const bool wasPressed = std::exchange(mIsPressed, false);
    if (!map.mSceneClickEnable || !mDoubleClickCallBack || Engine::Input::Touches().size() > 1 ||
        !map.CheckUICanBeTouched()) {
        return;
    }
    if (Engine::Input::ButtonUp() && wasPressed) {
        const CallBack tell = mClickCallBack;  // it may replace itself
        Engine::Call(tell, mPressedCell.x, mPressedCell.y);
    } else if (!Engine::Input::ButtonDown()) {
        mIsPressed = wasPressed && glm::distance(Engine::Input::Pointer(), mPressedPlace) < Engine::Input::TapReach();
    } else if (const auto hit = map.OnRayCast({BuildMapMgr::Layer_3D})) {
        mIsPressed = true;
        mPressedPlace = Engine::Input::Pointer();
        mPressedCell = map.On3DToCellPoint(hit->Point);
        const double now = Engine::Clock::Time();
        // Presses at 1.0 and 1.15 seconds are 0.15 apart and count as double. Each press stores
        // its time, so a third one at 1.3 counts again.
        if (now - std::exchange(mLastClickTime, now) < DoubleClickDelay) {
            const CallBack tell = mDoubleClickCallBack;
            tell(mPressedCell.x, mPressedCell.y);
        }
    }
}

}  // namespace Tolvar::Build
