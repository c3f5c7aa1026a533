#pragma once

#include "engine/animation/Skeleton.h"
#include "guide/GuideApi.h"
#include "guide/GuideConfig.h"
#include "guide/GuideMasks.h"

namespace Tolvar::Guide {

/// What lies over the game while something is taught: masks, arrows, a window with a text, a finger, the button that
/// skips it. What the player does there is told as Global_ClickGuideMask, Global_ClickGuideSkip and
/// Global_ClickAnyWhere. It covers the layer of the interface in which it stands.
class GuideView : public Engine::Component {
public:
    Eliminate::BoardView* Board = nullptr;

    /// Everything of it. What steps have put on it is theirs to take away.
    void Show() { SetActive(true); }
    void Hide();
    /// The order of what is highlighted above the overlay.
    int GetHighlightUIOrder() const;

    // ---- What a step shows

    /// pHint is where the holes of a dynamic guide are.
    void ShowMask(const GuideSingleTaskConfig& pStep, const std::vector<GridPosition>& pHint);
    void HideMask(MaskType pType);
    void ShowPopWnd(const std::string& pName, const std::string& pInfo, const glm::vec2& pPosition);
    void HidePopWnd(const std::string& pName);
    void ShowArrow(ArrowType pArrow, const glm::vec2& pUp = {}, const glm::vec2& pDown = {});
    void PlayFingerAnim(FingerAnim pAnim, const glm::vec2& pPosition = {});
    /// Keeps the level's windows from being touched.
    void SetUIMaskInLevel(bool pOn) { UIMaskInLevel->SetActive(pOn); }
    Engine::Handle<Engine::SceneObject> BtnSkip;
    bool IsClickAnyWhereObserved = false;
    bool IsTouched = false;  ///< since the player can have noticed the last step

    // ---- What scripts show

    /// Open are all places of the board (1), those with pieces that boosters can change (2), or none (0). A part of the
    /// interface by its path may stand above the darkness.
    void ShowGridMask(int pShowType, const std::string& pHighlightUIPath);
    /// Ends what ShowGridMask shows; the darkness of a tutorial's step stays.
    void HideGridMask();

    // ---- Places in it, from its middle

    glm::vec2 GPos2AnchoredPos(GridPosition pPosition) const;
    /// The place of a part of the interface.
    glm::vec2 GetUIAnchoredPos(const std::string& pUIPath) const;
    /// False where a step shows grids and there is no board: the level is on its way out, or not built yet.
    bool CanShow(const GuideSingleTaskConfig& pStep) const;
    /// The grids to highlight, as places on the board, not from its middle.
    std::vector<GridPosition> HighlightedGrids(const GuideSingleTaskConfig& pStep) const;
    /// Fits a place to this screen that was written down for one of the usual shape.
    glm::vec2 AdjustAnchoredPos(const glm::vec2& pPosition) const;

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override;
    void OnUpdate() override;

private:
    void SetActive(bool pActive);
    void ShowRectangle(const glm::vec2& pLow, const glm::vec2& pHigh, const GuideSingleTaskConfig& pStep);

    Engine::Handle<Engine::SceneObject> UIMaskInLevel, ArrowUp, ArrowDown;
    Engine::Handle<Guide::FullMask> FullMask;
    Engine::Handle<HollowedMask> CircleHollowedMask, RectangleHollowedMask;
    Engine::Handle<Guide::BoardHollowedMask> BoardHollowedMask;
    Engine::Handle<Engine::Skeleton> Finger;
    HighlighUIData mHighlightUIData;
    bool mIsGridMaskShown = false;
    double mShownTime = 0;  // when the last step has begun
};

}  // namespace Tolvar::Guide
