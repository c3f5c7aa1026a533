#pragma once

#include "board/model/components/Records.h"
#include "engine/scene/SceneObject.h"

namespace Tolvar::Eliminate {
class BoardView;
}

namespace Tolvar::Guide {

class BoardHollowedMask;
struct GuideTaskConfig;

/// Shows the player what to touch now, by darkening everything else. A touch beside it is told as
/// Global_ClickGuideMask.
class GuideView {
public:
    explicit GuideView(Eliminate::BoardView& pBoard);
    ~GuideView();

    /// Says what is taught, with the move that it is about.
    void Show(const GuideTaskConfig& pTask, const Eliminate::HintData* pMove);
    void Hide();

    /// Open are all places of the board (1), those with pieces that boosters can change (2), or none (0). A part of the
    /// interface by its path may stand above the darkness.
    void ShowGridMask(int pShowType, const std::string& pHighlightUIPath);
    void HideGridMask();

private:
    void ShowMask(const std::vector<Eliminate::GridPosition>& pHoles);
    /// A point in a grid, from its middle and in sizes of a grid, as a place of this view.
    glm::vec2 PlaceOf(Eliminate::GridPosition pGrid, const glm::vec2& pInGrid = glm::vec2(0)) const;

    Eliminate::BoardView& mBoard;
    Engine::Handle<Engine::SceneObject> mRoot;
    Engine::Handle<BoardHollowedMask> mMask;
    Engine::Handle<Engine::SceneObject> mHighlight;
};

}  // namespace Tolvar::Guide
