#pragma once

#include "board/model/EcsEnv.h"
#include "board/rules/Settings.h"

#include <glm/vec2.hpp>

namespace Tolvar::Eliminate {

/// The player's finger in one frame.
struct Touch {
    bool IsDown = false;  ///< it came down in this frame
    bool IsHeld = false;
    bool IsUp = false;      ///< it was lifted in this frame
    glm::vec2 Position{0};  ///< in units of the board
    bool IsOthers = false;  ///< the interface's, or taken by the phone
};

/// Turns touches into moves, which wait on the board for its next tick: a drag swaps two pieces, so does a tap beside
/// the selected one; two quick taps, or one in single-click mode, set off a special piece; a tap uses the selected
/// booster. What touches the interface is not the board's.
class InputSystem {
public:
    explicit InputSystem(EcsEnv& pEnv) : Cfg(pEnv.Settings->SwapTouch), mEnv(pEnv) {}

    bool IsSingleClickMode = false;
    SwapTouchCfg Cfg;  ///< developers change it while they play

    /// Once a frame, while touches are allowed.
    void OnEngineUpdate(const Touch& pTouch);
    /// Forgets the selected piece.
    void ClearInputData() { mSelected = GridPosition::None; }
    /// Forgets the touch under way, too.
    void Reset();

private:
    GridPosition GridAt(glm::vec2 pPosition) const;

    void OnLift(const Touch& pTouch);
    void OnDrag(glm::vec2 pPosition);
    GridPosition GetBeginGPos(GridPosition pDirection) const;
    float GetSwapCheckDistance(GridPosition pBegin, GridPosition pDirection) const;

    void OnBeginClick(GridPosition pPosition);
    void OnEndClick();
    bool Click(GridPosition pPosition, bool pIsDouble);
    void Swap(GridPosition pBegin, GridPosition pEnd);

    EcsEnv& mEnv;
    int mFramesToIgnore = 0;
    bool mIsDrag = false;
    bool mHasSwapped = false;  // this touch has done its work
    glm::vec2 mDragBegin{0};
    GridPosition mClicking = GridPosition::None;  // shown as pressed
    GridPosition mSelected = GridPosition::None;
    double mSelectedTime = 0;
    double mPressTime = 0;  // when this touch began
};

}  // namespace Tolvar::Eliminate
