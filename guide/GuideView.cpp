/*
 * Shows and hides the overlay of tutorials and turns taps on it into global events. Steps call the
 * Show methods when they begin and the Hide methods when they end; ShowMask also restarts the
 * bookkeeping from which OnUpdate decides whether a tap counts for the new step. Scripts use the
 * same board mask through ShowGridMask, and mIsGridMaskShown keeps the overlay visible for them
 * when a tutorial hides it. Places on the board or in other windows are converted to this view's
 * own space, so Board has to be set before anything that concerns grids is shown.
 */
#include "guide/GuideView.h"

#include "board/rules/LogicApi.h"
#include "board/view/BoardView.h"
#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"
#include "lua_ui/localization/LanguageSource.h"
#include "lua_ui/windows/LuaUIMgr.h"

#include <glm/common.hpp>

using Engine::SceneObject;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using ZelFramework::Core::LuaUIMgr;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Guide {

using namespace Eliminate;

void GuideView::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(UIMaskInLevel, ArrowUp, ArrowDown, BtnSkip, FullMask, CircleHollowedMask, RectangleHollowedMask,
                BoardHollowedMask, Finger);
}

void GuideView::OnWake() {
    // Makes a handler for one event. The id is captured by value because the handler outlives this
    // call, and the event is published within the click itself rather than later.
    const auto tell = [](int pEvent) { return [pEvent] { ZelDriver::GlobalEventSvc->PublishImmediately(pEvent); }; };
    for (GuideMask* mask :
         std::initializer_list<GuideMask*>{FullMask, CircleHollowedMask, RectangleHollowedMask, BoardHollowedMask}) {
        mask->Clicked.Add(tell(GlobalEvent::Global_ClickGuideMask));
    }
    BtnSkip->Get<Engine::Button>()->Clicked.Add(tell(GlobalEvent::Global_ClickGuideSkip));
    BtnSkip->SetActive(false);
    Hide();
}

void GuideView::OnUpdate() {
    constexpr double TimeToSee = 0.5;  // a finger that comes down before had not noticed the step
    // With a mask shown at 10.0 s, a press at 10.4 s is ignored and one at 10.6 s counts. The
    // clock is unscaled, so slowing or pausing the game does not stretch the wait.
    IsTouched |= Engine::Input::ButtonDown() && Engine::Clock::UnscaledTime() - mShownTime > TimeToSee;
    // The release is what is told, and only after a press that counted. A finger that was already
    // down when the step began therefore does not close it by being lifted.
    if (IsClickAnyWhereObserved && IsTouched && Engine::Input::ButtonUp() && !Engine::Input::IsTouchCanceled()) {
        ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_ClickAnyWhere);
    }
}

void GuideView::SetActive(bool pActive) {
    // Hidden through the group and not by deactivating the object: the parts keep their own active
    // flags, and with raycasts off taps reach what lies below.
    auto& group = *Owner().Get<Engine::CanvasGroup>();
    group.Alpha = pActive ? 1 : 0;
    group.Interactable = group.BlocksRaycasts = pActive;
}

void GuideView::Hide() {
    PlayFingerAnim(FingerAnim::None);
    SetActive(mIsGridMaskShown);  // a tap may end a step and select a booster
    IsClickAnyWhereObserved = false;
}

int GuideView::GetHighlightUIOrder() const {
    constexpr int AboveMask = 500;
    // Relative to the parent's canvas, so it follows the layer in which the view stands: a canvas
    // of order 20 gives 520.
    return Owner().Parent()->Get<Engine::Canvas>()->Order + AboveMask;
}

// ---- Masks

void GuideView::ShowRectangle(const glm::vec2& pLow, const glm::vec2& pHigh, const GuideSingleTaskConfig& pStep) {
    // Two corners become a low corner and a size: (-200, -100) and (200, 100) make a hole 400 wide
    // and 200 high.
    RectangleHollowedMask->ShowHole({pLow, pHigh - pLow}, false, pStep.PlayMaskAnimation, pStep.UseMaskSmoothEdge);
}

static std::vector<GridPosition> AllGrids(LogicApi& pBoard) {
    std::vector<GridPosition> grids;
    pBoard.EachShowingGrid([&](const Entity& pGrid) { grids.push_back(pGrid.Get<GridPos>().Value); });
    return grids;
}

bool GuideView::CanShow(const GuideSingleTaskConfig& pStep) const {
    return pStep.HighlightBoardType == BoardHighlight::None || Board->GetPool().Env.Context.Has<Eliminate::Board>();
}

std::vector<GridPosition> GuideView::HighlightedGrids(const GuideSingleTaskConfig& pStep) const {
    std::vector<GridPosition> grids;
    switch (pStep.HighlightBoardType) {
        case BoardHighlight::None: break;
        case BoardHighlight::All: return AllGrids(*Board->GetPool().Env.LogicApi);
        case BoardHighlight::Grids: return pStep.HighlightGrids;
        case BoardHighlight::Obstacle:
            Board->GetPool().Env.LogicApi->EachShowingGrid([&](const Entity& pGrid) {
                // A grid is taken once, however many of its cells hold the obstacle. Places
                // without a cell come as null and are passed over.
                if (std::ranges::any_of(LogicApi::CellsOf(pGrid), [&](const Entity* pCell) {
                        return pCell && pCell->Get<Cell>().CellType == pStep.Obstacle;
                    })) {
                    grids.push_back(pGrid.Get<GridPos>().Value);
                }
            });
    }
    return grids;
}

void GuideView::ShowMask(const GuideSingleTaskConfig& pStep, const std::vector<GridPosition>& pHint) {
    switch (pStep.Mask) {
        case MaskType::None: break;
        case MaskType::Full: FullMask->Show(); break;
        case MaskType::Circle:
            // Centre and radius become the box around the circle: centre (50, 20) and radius 30
            // give the low corner (20, -10) and a size of 60 by 60.
            CircleHollowedMask->ShowHole(
                {pStep.CircleMaskCenterPos - pStep.CircleMaskRadius, glm::vec2(2 * pStep.CircleMaskRadius)}, true,
                pStep.PlayMaskAnimation, pStep.UseMaskSmoothEdge);
            break;
        case MaskType::Rectangle: ShowRectangle(pStep.RectangleMaskLDPos, pStep.RectangleMaskRUPos, pStep); break;
        case MaskType::Board: BoardHollowedMask->ShowGrids(*Board, HighlightedGrids(pStep), !pStep.IsFreeToPlay); break;
        case MaskType::DynamicHint: BoardHollowedMask->ShowGrids(*Board, pHint, !pStep.IsFreeToPlay); break;
        case MaskType::BetweenNodes: {
            const SceneObject* low = GuideApi::FindNode(pStep.RectangleMaskLDNodePath);
            const SceneObject* high = GuideApi::FindNode(pStep.RectangleMaskRUNodePath);
            if (low && high) {
                // The nodes may stand anywhere in the interface, so their places are brought into
                // the space of the mask, in which the hole is given.
                const SceneObject& mask = RectangleHollowedMask->Owner();
                ShowRectangle(glm::vec2(mask.ToLocal(low->Position())), glm::vec2(mask.ToLocal(high->Position())),
                              pStep);
            } else {
                // The step goes on with a hole of 400 by 200 around the middle, so that a wrong
                // path still leaves an opening in the mask.
                HLog::Error("GuideView ShowMask error! maskType: 方形镂空遮罩（指定节点路径）");
                ShowRectangle({-200, -100}, {200, 100}, pStep);
            }
            break;
        }
    }
    // Done for a step without a mask too, because taps made for the step before must not count for
    // this one.
    IsTouched = false;
    mShownTime = Engine::Clock::UnscaledTime();
    // Only raised here. The step's Clear and Hide lower it again.
    IsClickAnyWhereObserved |= pStep.FinishCondition == GuideCondition::ClickAnyWhere;
}

void GuideView::HideMask(MaskType pType) {
    switch (pType) {
        case MaskType::None: break;
        case MaskType::Full: FullMask->Hide(); break;
        case MaskType::Circle: CircleHollowedMask->Hide(); break;
        // Two kinds of rectangle share one mask object, and so do the two kinds of board mask
        // below. The latter is also the one that ShowGridMask uses.
        case MaskType::Rectangle:
        case MaskType::BetweenNodes: RectangleHollowedMask->Hide(); break;
        case MaskType::Board:
        case MaskType::DynamicHint: BoardHollowedMask->Hide(); break;
    }
}

void GuideView::ShowGridMask(int pShowType, const std::string& pHighlightUIPath) {
    // Comes first so that a part highlighted by an earlier call is put back before
    // mHighlightUIData is overwritten.
    HideGridMask();
    LogicApi& board = *Board->GetPool().Env.LogicApi;
    std::vector<GridPosition> open;
    if (pShowType == 1) {
        open = AllGrids(board);
    } else if (pShowType == 2) {
        open = board.GetGridsInCurBoard(LogicApi::Pieces::PropsAndNormal);
    } else if (pShowType != 0) {
        // An unknown type is only logged; the list stays empty and the board is darkened as for 0.
        HLog::Error("ShowGridMask error! 尚未实现的 showType : {0}", pShowType);
    }
    Show();
    BoardHollowedMask->ShowGrids(*Board, open);
    mIsGridMaskShown = true;
    if (!pHighlightUIPath.empty()) {
        mHighlightUIData = GuideApi::HighlighUI(pHighlightUIPath, GetHighlightUIOrder());
    }
}

void GuideView::HideGridMask() {
    // The exchange leaves empty data behind, so a second call does not put the same part back
    // again.
    GuideApi::ResetHighlighUI(std::exchange(mHighlightUIData, {}));
    if (std::exchange(mIsGridMaskShown, false)) {
        BoardHollowedMask->Hide();
    }
}

// ---- Everything else

void GuideView::ShowPopWnd(const std::string& pName, const std::string& pInfo, const glm::vec2& pPosition) {
    SceneObject* window = Owner().Find(pName);
    if (!window) {
        HLog::Error("GetPopWnd error! 尚未初始化的 popWnd : {0}", pName);
        return;
    }
    constexpr float Padding = 76, Frame = 25;
    window->SetActive(true);
    SceneObject& text = *window->Find("ImgBg/TxtInfo");
    text.Get<Engine::Label>()->SetText(Localization::Translate(pInfo));
    // Measured after the new text is set and at the present width, so only the height follows the
    // text.
    const float height = text.Get<Engine::Label>()->Measure(text.Rect()->Rect().Size.x).Preferred.y;
    text.Rect()->SetSize({text.Rect()->Rect().Size.x, height});
    for (SceneObject* part : {window->Find("ImgBgL"), window->Find("ImgBgR")}) {
        // Both halves of the background grow with the text: a height of 100 makes them 100 + 76 +
        // 25 = 201 high.
        part->Rect()->SetSize({part->Rect()->Rect().Size.x, height + Padding + Frame});
    }
    // Wherever it is to be, all of it is seen.
    const glm::vec2 room = (Owner().Rect()->Rect().Size - window->Rect()->Rect().Size) * 0.5f;
    // Room is half of what the view is larger than the window. In a view 1000 wide, a window of
    // 600 may move 200 to either side, so an x of 350 becomes 200.
    window->SetLocalPosition(glm::vec3(glm::clamp(pPosition, -room, room), 0));
}

void GuideView::HidePopWnd(const std::string& pName) {
    if (SceneObject* window = pName.empty() ? nullptr : Owner().Find(pName)) {
        window->SetActive(false);
    }
}

void GuideView::ShowArrow(ArrowType pArrow, const glm::vec2& pUp, const glm::vec2& pDown) {
    // ArrowType::None switches both off, which is how a step takes its arrows away.
    ArrowUp->SetActive(pArrow == ArrowType::Up || pArrow == ArrowType::Both);
    ArrowDown->SetActive(pArrow == ArrowType::Down || pArrow == ArrowType::Both);
    ArrowUp->SetLocalPosition(glm::vec3(AdjustAnchoredPos(pUp), 0));
    ArrowDown->SetLocalPosition(glm::vec3(AdjustAnchoredPos(pDown), 0));
}

void GuideView::PlayFingerAnim(FingerAnim pAnim, const glm::vec2& pPosition) {
    // Indexed by the value of FingerAnim, so the order has to follow that enum. The names go to
    // the skeleton exactly as they are spelled here; the empty one belongs to None and is not
    // played.
    static constexpr const char* Clips[] = {"", "clik", "down", "left", "rihgt", "up"};
    Finger->Owner().SetActive(pAnim != FingerAnim::None);
    if (pAnim != FingerAnim::None) {
        Finger->Owner().SetLocalPosition(glm::vec3(pPosition, 0));
        Finger->Play(Clips[static_cast<size_t>(pAnim)], {.Loop = true, .ResetPose = true});
    }
}

// ---- Places

glm::vec2 GuideView::GPos2AnchoredPos(GridPosition pPosition) const {
    const glm::vec3 middle = Board->GetPool().Env.LogicApi->TransformGPos2HVec3(pPosition).ConvertViewVector3();
    return Board->TransformWorldPos2UIPos(middle, Owner());
}

glm::vec2 GuideView::GetUIAnchoredPos(const std::string& pUIPath) const {
    const SceneObject* node = GuideApi::FindNode(pUIPath);
    // The middle of the node's rectangle is used and not its pivot, which may lie at an edge. A
    // path that finds nothing gives the middle of this view.
    return node ? glm::vec2(Owner().ToLocal(node->ToWorld(glm::vec3(node->Rect()->Rect().Center(), 0)))) : glm::vec2(0);
}

glm::vec2 GuideView::AdjustAnchoredPos(const glm::vec2& pPosition) const {
    const LuaUIMgr& windows = *LuaUIMgr::Instance();
    // Only the height is stretched. With a reference height of 1920 and a view 2400 high, y 100
    // becomes 125 while x stays; a canvas that scales by pixels takes the place unchanged.
    return windows.Canvas->ScalingMode == Engine::Canvas::Scaling::Pixels
               ? pPosition
               : glm::vec2(pPosition.x, pPosition.y * Owner().Rect()->Rect().Size.y / windows.Canvas->ReferenceSize.y);
}

}  // namespace Tolvar::Guide
