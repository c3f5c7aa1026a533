#pragma once

#include "engine/scene/SceneObject.h"

namespace Tolvar::Eliminate {
class BoardView;
}

namespace Tolvar::Guide {

class BoardHollowedMask;

/// Shows the player what may be touched now, by darkening everything else. A touch beside it is told as
/// Global_ClickGuideMask.
class GuideView {
public:
    explicit GuideView(Eliminate::BoardView& pBoard) : mBoard(pBoard) {}
    ~GuideView() { HideGridMask(); }

    /// Open are all places of the board (1), those with pieces that boosters can change (2), or none (0). A part of the
    /// interface by its path may stand above the darkness.
    void ShowGridMask(int pShowType, const std::string& pHighlightUIPath);
    void HideGridMask();

private:
    void SetHoles(int pShowType);

    Eliminate::BoardView& mBoard;
    Engine::Handle<BoardHollowedMask> mMask;
    Engine::Handle<Engine::SceneObject> mHighlight;
};

}  // namespace Tolvar::Guide
