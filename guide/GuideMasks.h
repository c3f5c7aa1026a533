#pragma once

#include "board/view/CombineView.h"
#include "engine/core/Signal.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Pointer.h"

#include <array>

namespace Tolvar::Eliminate {
class BoardView;
}

namespace Tolvar::Guide {

/// Darkens the screen, as much as its colour says, and takes the touches there. It fades in and out; being shown again
/// while it goes, it comes back from where it is.
class GuideMask : public Engine::Picture, public Engine::PointerHandler {
public:
    float ShowTime = 0.2f, HideTime = 0.15f;  ///< seconds
    Engine::Signal<> Clicked;

    void Show(bool pIsAnimated = true);
    void Hide();

    void Draw(Engine::DrawList& pList, const Engine::UiState& pState) override;
    void Describe(Engine::Fields& pFields) override;
    void OnUpdate() override;

protected:
    float Shown() const { return mShown; }
    /// Shows it at some point on its way in, from 0 to 1.
    virtual void OnShowing(float /*pShare*/) {}

private:
    float mShown = 0;
    float mSpeed = 0;  // below 0 on its way out
    bool mIsAnimated = true;
};

/// A mask without a hole; it tells of clicks, while the others tell of presses.
class FullMask : public GuideMask {
public:
    bool OnPointerDown(Engine::PointerEvent&) override { return true; }
    void OnPointerClick(Engine::PointerEvent&) override { Clicked(); }
};

/// A mask with a hole for touches, which closes in from the whole screen.
class HollowedMask : public GuideMask, public Engine::RaycastFilter {
public:
    /// Opens a hole in the mask's own space; a round one is as large as half its width.
    void ShowHole(const Engine::Rectangle& pHole, bool pIsRound, bool pIsAnimated, bool pIsSmooth);

    bool Accepts(const glm::vec2& pScreenPoint, const Engine::Camera& pCamera) const override;
    bool OnPointerDown(Engine::PointerEvent&) override;

protected:
    void OnShowing(float pShare) override;

private:
    Engine::Rectangle mHole;
    bool mIsRound = false;
};

/// A mask that leaves some grids of the board open, with a line around them.
class BoardHollowedMask : public GuideMask, public Engine::RaycastFilter {
public:
    /// Unless it takes the touches beside the open grids, the whole board can be played.
    void ShowGrids(Eliminate::BoardView& pBoard, const std::vector<Eliminate::GridPosition>& pOpen,
                   bool pTakesTouches = true);
    /// Opens the smallest rectangle around these grids.
    void ShowByGPosArea(Eliminate::BoardView& pBoard, const std::vector<Eliminate::GridPosition>& pGrids);

    void Draw(Engine::DrawList& pList, const Engine::UiState& pState) override;
    bool Accepts(const glm::vec2& pScreenPoint, const Engine::Camera& pCamera) const override;
    bool OnPointerDown(Engine::PointerEvent&) override;
    void OnWake() override;

private:
    /// An open grid.
    struct MaskgridView {
        std::array<glm::vec2, 5> Steps;  ///< of half a grid, from half a one before it to half a one behind it
        Engine::Rectangle Place;
        Eliminate::BorderParts<bool> Border;
    };
    void FindDarkParts();

    bool mTakesTouches = true;
    std::vector<MaskgridView> mHoles;
    std::vector<Engine::Rectangle> mDark;
    Eliminate::BorderParts<std::shared_ptr<Engine::Sprite>> mBorder;
};

}  // namespace Tolvar::Guide
