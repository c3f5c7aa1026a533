/*
 * Follows one finger from frame to frame and turns it into operations on the board. Coming down
 * shows a grid as pressed, being held measures a drag from the first held position, and lifting
 * decides between a swap with the selected grid and a tap. Swaps and taps end in InputApi, unless
 * a booster is selected: then swaps do nothing and a tap may use the booster. The selected grid
 * outlives the touch, while the pressed grid and the drag belong to it.
 */
#include "board/pipeline/InputSystem.h"

#include "board/model/Boosters.h"
#include "board/rules/EventApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "engine/core/Clock.h"
#include "ids/GlobalEvent.h"

#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

namespace Tolvar::Eliminate {

namespace {

constexpr double Time_KeepSelected = 3000;  // seconds
constexpr double Time_CheckDouble = 0.5;
constexpr int CLICK_ON_UI_FRAME = 2;

/// The direction that the drag keeps to within pHalfAngle degrees, or zero.
GridPosition GetSwapDir(glm::vec2 pDrag, float pHalfAngle) {
    const float bearing = glm::degrees(std::atan2(pDrag.x, pDrag.y));  // clockwise from up
    for (size_t i = 0; i < 4; ++i) {
        // The remainder lies between -180 and 180, so a bearing of 350 is a turn of -10 from the
        // first direction. FourNeighbours must run clockwise from up to fit. The range is open at
        // one end: with a half angle of 45, a drag at exactly 45 degrees belongs to the second
        // direction alone. A smaller half angle leaves gaps that give zero.
        const float turn = std::remainder(bearing - 90.0f * static_cast<float>(i), 360.0f);
        if (turn >= -pHalfAngle && turn < pHalfAngle) {
            return GridPosition::FourNeighbours[i];
        }
    }
    return GridPosition::Zero;
}

glm::vec2 ToVector(GridPosition pDirection) {
    return {static_cast<float>(pDirection.Column), static_cast<float>(pDirection.Row)};
}

}  // namespace

void InputSystem::OnEngineUpdate(const Touch& pTouch) {
    if (mFramesToIgnore > 0) {
        --mFramesToIgnore;
        return;
    }
    if (pTouch.IsOthers) {
        Reset();
        // The next two calls return at once, and only the third looks at a touch again.
        mFramesToIgnore = CLICK_ON_UI_FRAME;
        return;
    }
    if (pTouch.IsDown) {
        mPressTime = Engine::Clock::UnscaledTime();
        const GridPosition position = GridAt(pTouch.Position);
        if (position == GridPosition::None) {
            ClearInputData();
            return;
        }
        OnBeginClick(position);
    }
    // Also reached in the frame of the press, so a tap that comes down and lifts within one frame
    // still counts.
    if (pTouch.IsUp) {
        OnLift(pTouch);
    } else if (pTouch.IsHeld) {
        // The first held frame only sets the origin; the drag is measured from the next one on.
        // After a swap the rest of the touch does nothing.
        if (!mIsDrag) {
            mIsDrag = true;
            mDragBegin = pTouch.Position;
        } else if (!mHasSwapped) {
            OnDrag(pTouch.Position);
        }
    }
}

void InputSystem::Reset() {
    mIsDrag = mHasSwapped = false;
    OnEndClick();
    ClearInputData();
}

void InputSystem::OnLift(const Touch& pTouch) {
    // A tap is where the finger came down: it is never quite still.
    const GridPosition position = GridAt(std::exchange(mIsDrag, false) ? mDragBegin : pTouch.Position);
    if (std::exchange(mHasSwapped, false)) {
        return;
    }
    OnEndClick();
    const GridPosition selected = std::exchange(mSelected, GridPosition::None);
    // Measured to the press, not to the lift: selected at 10.0, pressed at 10.3 and lifted at 11.2
    // gives 0.3 and still counts as a double tap.
    const double sinceSelected = mPressTime - mSelectedTime;  // slow fingers stay down for long
    if (position == GridPosition::None) {
        return;
    }
    if (GridPosition::IsNeighbourBetween(selected, position) && sinceSelected < Time_KeepSelected) {
        Swap(selected, position);
        return;
    }
    mSelected = position;  // until those who hear of the tap drop it
    mSelectedTime = Engine::Clock::UnscaledTime();
    // Forgotten after a special piece went off, so that a third quick tap does not count as
    // another double one.
    if (Click(position, selected == position && sinceSelected < Time_CheckDouble)) {
        ClearInputData();
    }
}

void InputSystem::OnDrag(glm::vec2 pPosition) {
    const glm::vec2 drag = pPosition - mDragBegin;
    // Too short to have a direction that means anything.
    if (glm::length(drag) < 0.001f) {
        return;
    }
    const GridPosition direction = GetSwapDir(drag, Cfg.SwapCheckHalfAngle);
    const GridPosition begin = GetBeginGPos(direction);
    // The direction may show that another piece is meant, so the pressed look moves over to it.
    if (mClicking != GridPosition::None && mClicking != begin) {
        OnEndClick();
        OnBeginClick(begin);
    }
    // Only the part of the drag along the direction counts: (0.3, 0.9) is worth 0.9 towards (0,
    // 1).
    if (direction != GridPosition::Zero &&
        glm::dot(drag, ToVector(direction)) >= GetSwapCheckDistance(begin, direction)) {
        OnEndClick();
        Swap(begin, begin + direction);
        ClearInputData();
        mHasSwapped = true;
    }
}

/// The piece that is dragged: often the finger came down just inside the neighbour that it moves to.
GridPosition InputSystem::GetBeginGPos(GridPosition pDirection) const {
    const GridPosition touched = GridAt(mDragBegin);
    const bool isHorizontal = pDirection.Column != 0;
    bool isTolerant = Cfg.IsSwapCalculateBeginGPosToleranceForWholeBoard;
    if (!isTolerant && mEnv.MaxValidCol - mEnv.MinValidCol + 1 >= 9) {
        // On columns 0 to 8, a drag to the right is tolerant from column 1 and one to the left
        // from column 7, where the edge piece may have been meant. A vertical drag is tolerant in
        // columns 0 and 8.
        isTolerant = isHorizontal ? touched.Column == (pDirection.Column > 0 ? mEnv.MinValidCol : mEnv.MaxValidCol) +
                                                          pDirection.Column
                                  : touched.Column == mEnv.MinValidCol || touched.Column == mEnv.MaxValidCol;
    }
    if (!Cfg.IsEnableSpecialSwapStrategy || !isTolerant || pDirection == GridPosition::Zero) {
        return touched;
    }
    const float tolerance =
        isHorizontal ? Cfg.SwapCalculateBeginGPosToleranceHorizontal : Cfg.SwapCalculateBeginGPosToleranceVertical;
    const float size = mEnv.RuntimeEliLogicCfg->EliSize.RawFloat();
    // Looks a little way back against the drag. With a size of 1 and a tolerance of 0.2, a drag to
    // the right from x 1.1 asks for the grid at x 0.9; it is taken only if it is showing.
    const GridPosition before = GridAt(mDragBegin - ToVector(pDirection) * size * tolerance);
    const Entity* grid = mEnv.LogicApi->GetGrid(before);
    return grid && grid->Is<IsShowing>() ? before : touched;
}

float InputSystem::GetSwapCheckDistance(GridPosition pBegin, GridPosition pDirection) const {
    const int column = pBegin.Column;
    // On columns 0 to 8, the shorter distance holds for sideways drags from 0 and 8, and from 1
    // and 7 only towards the edge.
    const bool isAtEdge = column == mEnv.MinValidCol || column == mEnv.MaxValidCol ||
                          (column == mEnv.MinValidCol + 1 && pDirection == GridPosition::Left) ||
                          (column == mEnv.MaxValidCol - 1 && pDirection == GridPosition::Right);
    const bool isShort = Cfg.IsEnableSpecialSwapStrategy && pDirection.Column != 0 && isAtEdge &&
                         mEnv.MaxValidCol - mEnv.MinValidCol + 1 > 8;
    return (isShort ? Cfg.SwapCheckDistanceInEdge : Cfg.SwapCheckDistance) *
           mEnv.RuntimeEliLogicCfg->EliSize.RawFloat();
}

GridPosition InputSystem::GridAt(glm::vec2 pPosition) const {
    return mEnv.LogicApi->TransformHVec32GPos(HMath::HVector3(glm::vec3(pPosition, 0)));
}

void InputSystem::OnBeginClick(GridPosition pPosition) {
    Entity* grid = mEnv.LogicApi->GetGrid(pPosition);
    // With a booster selected, no piece is shown as pressed.
    if (grid && mEnv.ViewApi->CheckIsAllowLevelOperation_Click(pPosition) && !mEnv.LogicApi->CheckIsSelectedMagic()) {
        mClicking = pPosition;
        mEnv.ViewApi->CellBeClicked(*grid);
    }
}

void InputSystem::OnEndClick() {
    if (mClicking != GridPosition::None) {
        mEnv.ViewApi->OnCellBeClickEnd(std::exchange(mClicking, GridPosition::None));
    }
}

/// True when it sets off a special piece.
bool InputSystem::Click(GridPosition pPosition, bool pIsDouble) {
    const Entity* grid = mEnv.LogicApi->GetGrid(pPosition);
    if (!grid || !mEnv.ViewApi->CheckIsAllowLevelOperation_Click(pPosition)) {
        return false;
    }
    bool isTriggered = false;
    if (mEnv.LogicApi->CheckIsSelectedMagic()) {
        // A booster that needs no place ignores the tap.
        if (BoosterOf(mEnv.Context.Get<MagicMgr>().CurSelectedMagicIndex).NeedsPlace) {
            mEnv.InputApi->UseMagic(pPosition);
        }
    } else if (pIsDouble || IsSingleClickMode) {
        // A direction of zero stands for a tap instead of a swap.
        mEnv.InputApi->ProcessOperation(pPosition, GridPosition::Zero);
        isTriggered = mEnv.LogicApi->CheckHasProp(*grid);
    }
    // Told for a tap that set off nothing, too. Listeners may clear the selection, which is why
    // OnLift sets it before this call.
    mEnv.EventApi->PublishGlobal(ZelFramework::GlobalEvent::Global_Eli_SingleClick, pPosition);
    return isTriggered;
}

void InputSystem::Swap(GridPosition pBegin, GridPosition pEnd) {
    if (!mEnv.LogicApi->CheckIsSelectedMagic()) {
        mEnv.InputApi->ProcessOperation(pBegin, pEnd - pBegin);
    }
}

}  // namespace Tolvar::Eliminate
