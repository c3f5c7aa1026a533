/*
 * Keeps a picture for each entity that the rules ask to show. InitView spawns a view and stores it
 * in the entity's LogicView; Send then reaches it through that link, and Despawn cuts the link
 * again. Most of the other methods work out places and durations and hand them to Send as a
 * command. The rules reach this object through the environment from construction to destruction.
 * Release ends hints and passing effects, and Reset does the same before it clears the pool, edges
 * and camera.
 */
#include "board/view/BoardView.h"

#include "board/model/LevelData.h"
#include "board/model/components/Obstacles.h"
#include "board/model/components/Props.h"
#include "board/rules/EventApi.h"
#include "board/rules/LogicApi.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/PieceViews.h"
#include "board/view/PropEffects.h"
#include "board/view/SurfaceViews.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/core/Call.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/ui/Pointer.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"

#include <glm/geometric.hpp>

using HMath::HVector3;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;

namespace Tolvar::Eliminate {

// mCamera and mEdges are built from mPool, so mPool must be declared before them in the class:
// members are initialised in order of declaration, not in the order written here.
BoardView::BoardView(EcsEnv& pEnv, std::shared_ptr<const ViewSettings> pSettings, Game pGame)
    : mEnv(pEnv),
      mGame(std::move(pGame)),
      mPool(pEnv, std::move(pSettings)),
      mCamera(mPool.Settings->Camera),
      mEdges(mPool) {
    // The pool keeps the address of a member and the environment that of this object, so a
    // BoardView must stay where it was built.
    mPool.BoardMask = &mCamera.BoardMask;
    ParticleConfig::Get() = mPool.Settings->Particles;
    // Comes last, so that the rules can reach the view only once it is set up.
    mEnv.EnableView(this);
}

BoardView::~BoardView() {
    mEnv.EnableView(nullptr);
}

void BoardView::Release() {
    // The map is emptied before the loop, and the handlers are cleared so that they do not run for
    // hints taken down here.
    for (const auto& [cell, effect] : std::exchange(mHintEffects, {})) {
        effect->OnDespawnEvent = nullptr;
        effect->DespawnSelf();
    }
    // These effects keep their handlers, which erase from mPassing. The exchange has already moved
    // the entries out, so the loop is not disturbed.
    for (IEliminateView* view : std::exchange(mPassing, {})) {
        view->DespawnSelf();
    }
    mPool.DespawnUnlinked();
}

void BoardView::EndWithLevel(EffectViewBase& pEffect) {
    mPassing.push_back(&pEffect);
    // An effect that ends early removes itself, so Release does not despawn it a second time. The
    // assignment replaces any handler set before, so an effect given to this method cannot keep
    // one of its own.
    pEffect.OnDespawnEvent = [this, &pEffect] { std::erase(mPassing, &pEffect); };
}

void BoardView::Reset() {
    // Release needs the effects still alive, so it goes first. The rocket and aim pointers refer
    // to pool views and must be forgotten by the time the pool is reset.
    Release();
    mRockets.clear();
    mClickAim = nullptr;
    mOutline = {};
    mPool.Reset();
    mEdges.Reset();
    mCamera.Reset();
}

void BoardView::OnEngineUpdate(float pDeltaTime) {
    mPool.OnEngineUpdate(pDeltaTime);
    mCamera.OnEngineUpdate(pDeltaTime);
    mEdges.OnLateUpdate();
}

Touch BoardView::ReadTouch() const {
    using Engine::Input;
    Engine::Camera* camera = mCamera.GetCamera();
    if (!camera) {
        return {};
    }
    const glm::vec2 point = Input::Pointer();
    Touch touch = {.IsDown = Input::ButtonDown(),
                   .IsHeld = Input::ButtonHeld(),
                   .IsUp = Input::ButtonUp(),
                   .Position = glm::vec2(camera->ScreenToWorld({point, 0}))};
    // Skips the search through the UI in frames without a touch; a cancelled touch skips it too,
    // since the first test already settles the answer.
    const bool isThere = touch.IsDown || touch.IsHeld || touch.IsUp;
    touch.IsOthers =
        isThere && (Input::IsTouchCanceled() || Engine::EventSystem::IsOverUi(point));  // searches all that is seen
    return touch;
}

void BoardView::InitCombineViews(int pBoardId, const glm::vec4& pColor) {
    mCamera.AdjustMask(mEnv.CurLevelData->SingleBoardHeight, mEnv.RuntimeEliLogicCfg->EliSize_Raw.RawFloat(),
                       mEnv.LogicApi->CheckIsMultiBoard());
    mOutline = CombineViewController(mEnv.MaxRow, mEnv.MaxCol);
    mEnv.LogicApi->EachGrid([&](Entity& pGrid) {
        // Hidden grids stay inactive in the outline. Any other grid becomes active, but it adds a
        // piece only if its picture exists, so InitView has to run for the grids before this.
        if (pGrid.Is<IsHideGrid>()) {
            return;
        }
        const GridPosition place = pGrid.Get<GridPos>().Value;
        mOutline.SetActive(place, true);
        const LogicView* view = pGrid.TryGet<LogicView>();
        if (view && view->StaticView) {
            // The casts hold because InitView takes the static view of a grid entity from the
            // GridView pool.
            auto* picture = static_cast<GridView*>(static_cast<StaticViewBase*>(view->StaticView));
            picture->SetBoard(pBoardId, pColor);
            mOutline.SetPiece(place, picture->Outline());
        }
    });
    // Drawn once after all pieces are in, unlike SetGridActive, which redraws on each change.
    mOutline.Draw();
}

void BoardView::SetGridActive(GridPosition pPosition, bool pActive) {
    mOutline.SetActive(pPosition, pActive);
    mOutline.Draw();
}

// ---- Views come and go

/// Shows a cell as it is, or as it was when it broke.
CellViewBase* BoardView::SpawnCell(const Entity& pCell, const glm::vec3& pPlace) {
    const auto& [id, row] = pCell.Get<CellCfg>();
    CellViewBase* view = mPool.SpawnCell(id);
    if (view) {
        const auto* hp = pCell.TryGet<Hp>();
        // A cell that is off the board gets a default grid position.
        view->SetGridPos(pCell.Has<GridPos>() ? pCell.Get<GridPos>().Value : GridPosition());
        // A broken cell has no health left, so the configured value is shown instead. With 3
        // configured, a current value of 2 shows 2, while 0 or no Hp at all shows 3.
        view->SetHp(hp && hp->Value > 0 ? hp->Value : row->Hp);
        view->SetPos(pPlace);
    }
    return view;
}

void BoardView::InitView(Entity& pEntity) {
    auto& link = pEntity.Get<LogicView>();
    if (link.ViewType == ViewType::CellView) {
        if (IEliminateView* view = SpawnCell(pEntity, PlaceOf(pEntity))) {
            view->Link(pEntity);
            // The link must be stored before StartGenerating, which reaches the view through Send
            // and would otherwise find nothing.
            link.CellView = ViewLink(view);
            view->OnInitCompleted(pEntity);
            StartGenerating(pEntity);
        } else {
            HLog::Error("A cell has no picture: {0}", pEntity.Get<CellCfg>().Id);
        }
        // The event does not depend on the picture: it is published even if no view could be
        // spawned.
        if (pEntity.Has<CellColor>() && pEntity.Get<CellColor>().Value == ColorType::Colorful) {
            mEnv.EventApi->PublishGlobal(GlobalEvent::Global_EliColorfulGenerate);
        }
    } else if (link.ViewType == ViewType::EffectView) {
        InitEffectView(pEntity);
    } else {
        // The last case is a catch-all: an entity that is no grid, bird exit or slide entry is
        // drawn as a slide exit.
        const int pool = pEntity.Is<IsGrid>()         ? EliPoolEnum::GridView
                         : pEntity.Is<IsBirdExit>()   ? EliPoolEnum::BirdExit0View
                         : pEntity.Is<IsSlideEnter>() ? EliPoolEnum::SlideEnterView
                                                      : EliPoolEnum::SlideExitView;
        auto& view = mPool.Spawn<StaticViewBase>(pool);
        view.SetPos(PlaceOf(pEntity));
        link.StaticView = ViewLink(&view);
        view.OnInitCompleted(pEntity);
    }
}

void BoardView::StartGenerating(Entity& pCell) {
    // The way a cell appears is noted on its grid, not on the cell. Without a grid or that note,
    // it appears with no animation.
    const Entity* grid = pCell.Has<GridPos>() ? mEnv.LogicApi->GetGrid(pCell.Get<GridPos>().Value) : nullptr;
    const auto* generating = grid ? grid->TryGet<CellGeneratingData>() : nullptr;
    if (!generating) {
        return;
    }
    const bool isCell = pCell.Has<Cell>();
    const bool isProp = isCell && LogicApi::CheckIsProp(pCell.Get<Cell>().CellType);
    ViewCmd cmd{.Cmd = ViewCmdType::CellGenerating, .Duration = mEnv.Settings->View.GeneratingPropTime};
    switch (generating->GeneratingType) {
        case CellGeneratingType::GenerateCreateBoard:
        case CellGeneratingType::GenerateAnywhere:
            // On board creation and for GenerateAnywhere only props are animated; other cells are
            // simply there.
            if (!isProp) {
                return;
            }
            break;
        case CellGeneratingType::GenerateByRainbow:
            if (!isProp) {
                return;
            }
            cmd.IsRainbowCreateProp = true;
            break;
        case CellGeneratingType::GenerateAtNewPoint:
            // The opposite choice: only cells that are not props grow here, with a time of their
            // own in place of the prop time.
            if (!isCell || isProp) {
                return;
            }
            cmd.Duration = mPool.Settings->GeneratingAtNew.Time;
            cmd.BoolArg = true;
            break;
        case CellGeneratingType::GenerateAtSlideExit: cmd.Cmd = ViewCmdType::CellGeneratingAtSlideExit; break;
        case CellGeneratingType::GenerateByPropEffectRandomPropBox: break;
        default: return;
    }
    Send(&pCell, cmd);
}

void BoardView::InitEffectView(Entity& pEffect) {
    const LogicEffectType type = pEffect.Get<LogicEffect>().Effect;
    // Any type other than Rainbow and Fly gets the combined effect.
    const int pool = type == LogicEffectType::Rainbow ? EliPoolEnum::RainbowEffectView
                     : type == LogicEffectType::Fly   ? EliPoolEnum::FlyEffectView
                                                      : EliPoolEnum::FlyBombLineCombineEffectView;
    auto& view = mPool.Spawn<EffectViewBase>(pool);
    view.SetPos(PlaceOf(pEffect));
    pEffect.Get<LogicView>().EffectView = ViewLink(&view);
    if (type == LogicEffectType::Rainbow) {
        static_cast<RainbowEffectView&>(view).Begin(pEffect.Has<IsSuperProp>() && pEffect.Get<IsSuperProp>().Value);
        // A rainbow stays out of the flying command below, which is for the other effects.
        return;
    }
    if (type != LogicEffectType::Fly) {
        const std::string& pair = pEffect.Get<ResourceInfo>().TemplateName;
        // The winding needs a name of exactly two characters; with any other length the effect
        // goes straight to flying.
        if (pair.size() == 2) {
            static_cast<FlyEffectView&>(view).PlayWinding(pair, LogicApi::SwapDirOf(pEffect));
        }
    }
    Send(&pEffect, {ViewCmdType::FlyFlyingBegin});
}

void BoardView::Despawn(Entity& pEntity) {
    auto* link = pEntity.TryGet<LogicView>();
    if (!link) {
        return;
    }
    const auto despawn = [](auto& pLink) {
        if (pLink) {
            // The link is emptied before the view is told, so code that runs during Unlink already
            // finds no view, and a second Despawn does nothing.
            std::exchange(pLink, {})->Unlink();
        }
    };
    despawn(link->CellView);
    despawn(link->EffectView);
    despawn(link->StaticView);
}

// ---- Telling

/// Logs a cell that should have a picture by now.
static void ReportUnseen(const Entity& pCell, std::string_view pTeller, std::string_view pName = "cell") {
    const LogicView* link = pCell.TryGet<LogicView>();
    if (!link || !link->CellView) {
        HLog::Debug("{0} error! {1} {2} GPos : {3}", pTeller, pName,
                    link ? "CellView is null!" : "does not has LogicView component!",
                    pCell.Get<GridPos>().Value.ToString());
    }
}

void BoardView::Send(const Entity* pEntity, const ViewCmd& pCmd) {
    // Accepts null and entities without a LogicView, which lets callers pass the result of CellIn
    // without testing it.
    const LogicView* link = pEntity ? pEntity->TryGet<LogicView>() : nullptr;
    if (!link) {
        return;
    }
    for (IEliminateView* view :
         std::initializer_list<IEliminateView*>{link->CellView, link->EffectView, link->StaticView}) {
        if (view) {
            view->ProcessViewCmd(pCmd);
        }
    }
}

void BoardView::Tell(Entity& pEntity, const ViewCmd& pCmd) {
    // Parts of big cells are not reported, since their picture belongs to the whole cell.
    if (pCmd.Cmd == ViewCmdType::CellFallCompleted && !pEntity.Has<BigCellRef>()) {
        ReportUnseen(pEntity, "CellFallCompleted");
    }
    const GridPos* grid = pEntity.TryGet<GridPos>();
    // Works on a copy, and the place and grid position filled in here replace whatever the caller
    // had set. The entity needs a Position, while a missing GridPos becomes None.
    ViewCmd cmd = pCmd;
    cmd.SelfPos = PlaceOf(pEntity);
    cmd.GPosArg = grid ? grid->Value : GridPosition::None;
    Send(&pEntity, cmd);
}

glm::vec3 BoardView::PlaceOf(const Entity& pEntity) {
    return pEntity.Get<Position>().Value.ConvertViewVector3();
}
glm::vec3 BoardView::PlaceOf(GridPosition pPosition) const {
    return mEnv.LogicApi->TransformGPos2HVec3(pPosition).ConvertViewVector3();
}

// ---- Touches

void BoardView::CellBeClicked(Entity& pGrid) {
    // On a chained grid the top cell takes the click instead of the one in the middle.
    Entity* cell = LogicApi::CheckHasChain(pGrid) ? pGrid.CellIn<Top>() : pGrid.CellIn<Mid>();
    const bool isPart = cell && cell->Has<BigCellRef>();
    if (isPart) {
        cell = LogicApi::WholeOf(*cell);
    }
    // The test comes after the step to the whole cell, which may have given null. Cells with
    // CombineCell do not react to clicks.
    if (cell && !cell->Has<CombineCell>()) {
        ReportUnseen(*cell, "CellBeClicked", isPart ? "bigCell" : "cell");
        Send(cell, {ViewCmdType::CellClick});
    }
}

void BoardView::OnCellBeClickEnd(GridPosition pPosition) {
    const Entity* grid = mEnv.LogicApi->GetGrid(pPosition);
    // Narrower than the click itself: only a normal piece in the middle is told that the click has
    // ended.
    if (grid && LogicApi::MidType(*grid) == CellType::Normal) {
        Send(grid->CellIn<Mid>(), {ViewCmdType::OnCellClickEnd});
    }
}

bool BoardView::CheckIsAllowLevelOperation_Swap(GridPosition pBegin, GridPosition pEnd) {
    // Without a callback from the game every swap is allowed; clicks follow the same rule.
    return !mGame.AllowsSwap || mGame.AllowsSwap(pBegin, pEnd);
}

bool BoardView::CheckIsAllowLevelOperation_Click(GridPosition pPosition) {
    return !mGame.AllowsClick || mGame.AllowsClick(pPosition);
}

void BoardView::PlayClickAnimEffect(Entity& pGrid) {
    if (!mEnv.LogicApi->CheckGridIsSwappable(pGrid)) {
        return;
    }
    // One aim is spawned on first use and then only moved, shown and hidden. Reset forgets it, so
    // the next click spawns a new one.
    if (!mClickAim) {
        mClickAim = &mPool.Spawn<EffectViewBase>(EliPoolEnum::ClickAimEffectView);
    }
    mClickAim->SetPos(PlaceOf(pGrid));
    mClickAim->SetActive(true);
}

void BoardView::CancelClickAnimEffect() {
    if (mClickAim) {
        mClickAim->SetActive(false);
    }
}

// ---- Swaps

void BoardView::CellSwap(Entity& pBegin, Entity& pEnd, float pDuration, ViewCmdType pSwap) {
    const glm::vec3 begin = PlaceOf(pBegin);
    const glm::vec3 end = PlaceOf(pEnd);
    // Each piece travels between the places of the two grids. If one grid is empty, Send ignores
    // the null cell and only the other piece moves.
    Send(pBegin.CellIn<Mid>(),
         {.Cmd = pSwap, .Duration = pDuration, .SelfPos = begin, .TargetPos = end, .IsSwapBegin = true});
    Send(pEnd.CellIn<Mid>(), {.Cmd = pSwap, .Duration = pDuration, .SelfPos = end, .TargetPos = begin});
}

void BoardView::CellSwapBlocked(Entity& pBegin, SwapDirection pDirection) {
    Send(pBegin.CellIn<Mid>(), {.Cmd = ViewCmdType::CellSwapBlocked, .SwapDir = pDirection});
    PlayVibration(EVibrationType::VibrateMediumShort);
}

void BoardView::PropSwapToProp(Entity& pFrom, Entity& pTo, SwapDirection pDirection) {
    const CellType from = LogicApi::MidType(pFrom);
    Send(pFrom.CellIn<Mid>(), {.Cmd = ViewCmdType::PropSwapToProp, .IsSwapBegin = true});
    Send(pTo.CellIn<Mid>(),
         {.Cmd = ViewCmdType::PropSwapToProp, .SelfPos = PlaceOf(pTo), .SwapDir = pDirection, .FromCell = from});
}

// ---- Falling

void BoardView::CellFalling(Entity& pBegin, Entity& pEnd, float pDuration, bool pIsNewPoint) {
    // The cell is looked up in pEnd, so the rules must have moved it there before this call;
    // pBegin only gives the start. For a new point the start is raised: a grid at y 2 with a
    // height of 1 starts the fall at 3.
    glm::vec3 begin = PlaceOf(pBegin);
    if (pIsNewPoint) {
        begin.y += mEnv.RuntimeEliLogicCfg->GeneratingNewPointHeight.RawFloat();
    }
    Send(pEnd.CellIn<Mid>(),
         {.Cmd = ViewCmdType::CellFalling, .Duration = pDuration, .SelfPos = begin, .TargetPos = PlaceOf(pEnd)});
}

void BoardView::SyncFallingPos(Entity& pGrid, const HVector3& pPosition) {
    Entity* cell = pGrid.CellIn<Mid>();
    if (!cell) {
        return;
    }
    if (!cell->Has<BigCellRef>()) {
        SyncCellPosition(*cell, pPosition);
    } else if (cell->Is<IsBigCellAnchor>()) {
        // Only the anchor part moves the shared picture, so the other parts do not pull it to
        // their own places. With the anchor at (1, 2) and an offset of (0.5, 0.5), the whole goes
        // to (1.5, 2.5).
        Entity* whole = LogicApi::WholeOf(*cell);
        if (const auto* anchor = whole ? whole->TryGet<BigCellAnchorData>() : nullptr) {
            SyncCellPosition(*whole, pPosition + anchor->OffsetPos);
        }
    }
}

void BoardView::SyncCellPosition(Entity& pCell, const HVector3& pPosition) {
    // Moves the picture alone; the Position of the entity stays as it is.
    const LogicView* view = pCell.TryGet<LogicView>();
    if (view && view->CellView) {
        view->CellView->SetPos(pPosition.ConvertViewVector3());
    }
}

void BoardView::CellDestroyOnSlideEnter(Entity& pCell, float pDuration) {
    const glm::vec3 place = PlaceOf(pCell);
    // The distance is set in cell widths: 0.5 with cells 1.2 wide lets the piece sink by 0.6.
    const float depth = mPool.Settings->SlideEnterDistance * mEnv.RuntimeEliLogicCfg->EliSize.RawFloat();
    Send(&pCell, {.Cmd = ViewCmdType::CellDestroyAtSlideEnter,
                  .Duration = pDuration,
                  .SelfPos = place,
                  .TargetPos = place - glm::vec3(0, depth, 0)});
}

// ---- Goals, moves, level

glm::vec3 BoardView::PlaceOf(const glm::vec2& pPixel) const {
    const Engine::Camera* camera = mCamera.GetCamera();
    // The depth is set to zero to keep the result on the board plane.
    return camera ? glm::vec3(glm::vec2(camera->ScreenToWorld({pPixel, 0})), 0) : glm::vec3(0);
}

glm::vec3 BoardView::TransformUIPos2WorldPos(const glm::vec3& pUiPos) const {
    // UICamera must be set and give a camera here, unlike callbacks such as AllowsSwap, which may
    // be missing.
    return PlaceOf(glm::vec2(mGame.UICamera()->WorldToScreen(pUiPos)));
}

glm::vec2 BoardView::TransformWorldPos2UIPos(const glm::vec3& pWorldPos, const Engine::SceneObject& pParent) const {
    return mCamera.Trans2UIPos(pWorldPos, *mGame.UICamera(), pParent);
}

GridPosition BoardView::GetGridPosByMousePos(const glm::vec2& pPixel) const {
    const glm::vec3 place = PlaceOf(pPixel);
    return mEnv.LogicApi->TransformHVec32GPos(HVector3(place));
}

glm::vec3 BoardView::GetGoalPos(int pCellId) const {
    const auto found = mGoalPos.find(pCellId);
    return found == mGoalPos.end() ? glm::vec3(0) : PlaceOf(found->second);
}

void BoardView::InitGoalPos() {
    // Cleared before the event goes out, so places reported in answer to it are kept.
    mGoalPos.clear();
    mEnv.Game.PublishGlobal(GlobalEvent::Global_InitGoalPos);
}

void BoardView::CollectToGoal(int pCellId, const HVector3& pBegin, int pDelayIndex, int pAddOrderInLayer,
                              Entity& pCell) {
    const CellType kind = KindOf(pCellId);
    const CollectGoalConfig& cfg = mEnv.Settings->View.GetCollectGoalCfg(kind);
    const glm::vec3 begin = pBegin.ConvertViewVector3();
    const glm::vec3 end = GetGoalPos(pCellId);
    // The time is in milliseconds until the clamp and in seconds after it. A distance of 6 at
    // velocity 3 gives 2000 ms, which a range of 400 to 1000 cuts to 1 s.
    const float time = glm::distance(begin, end) / static_cast<float>(cfg.CollectGoalVelocity) * 1000;
    const float duration =
        std::clamp(time, static_cast<float>(cfg.CollectTimeRange[0]), static_cast<float>(cfg.CollectTimeRange[1])) /
        1000;
    // If nothing could fly, the goal is counted down at once. Kinds marked Unseen stop at the
    // first test and do neither.
    if (KindView::Of(kind).IsCollected != Collected::Unseen &&
        !FlyToGoal(pCellId, begin, end, duration, pDelayIndex, pAddOrderInLayer, pCell)) {
        RefreshGoal(pCellId, -1);
    }
}

void BoardView::Collect(const HVector3& pBegin, const HVector3& pEnd, float pDuration, int pDelayIndex,
                        int pAddOrderInLayer, Entity& pCell) {
    FlyToGoal(0, pBegin.ConvertViewVector3(), pEnd.ConvertViewVector3(), pDuration, pDelayIndex, pAddOrderInLayer,
              pCell);
}

/// False for what does not fly. What a collector takes counts for no goal: 0.
bool BoardView::FlyToGoal(int pGoal, const glm::vec3& pBegin, const glm::vec3& pEnd, float pDuration, int pDelayIndex,
                          int pAddOrderInLayer, Entity& pCell) {
    Entity* whole = pCell.Has<BigCellRef>() ? LogicApi::WholeOf(pCell) : &pCell;
    const LogicView* own = whole ? whole->TryGet<LogicView>() : nullptr;
    IEliminateView* view = nullptr;
    // For ByView kinds the linked picture itself makes the flight, and for a part that is the
    // picture of the whole. Other kinds fly as a copy, but only if the cell is no part of a bigger
    // one; such a part yields no view and the result is false.
    if (KindView::Of(KindOf(pCell.Get<CellCfg>().Id)).IsCollected == Collected::ByView) {
        view = own ? static_cast<IEliminateView*>(own->CellView) : nullptr;
    } else if (whole == &pCell) {  // a copy, while the cell itself breaks where it is
        // The copy is never linked to the entity, so Despawn on the cell does not reach it.
        view = SpawnCell(pCell, pBegin);
        if (view) {
            view->OnInitCompleted(pCell);
        }
    }
    if (view) {
        view->ProcessViewCmd({.Cmd = ViewCmdType::CollectGoal,
                              .Duration = pDuration,
                              .SelfPos = pBegin,
                              .TargetPos = pEnd,
                              .IntArg = pDelayIndex,
                              .AddOrderInLayer = pAddOrderInLayer,
                              .GoalId = pGoal});
    }
    return view != nullptr;
}

void BoardView::RefreshStep(int pStep, bool pIsPlayAni) {
    mEnv.Game.PublishGlobalLate(GlobalEvent::Global_SetStep, pStep, pIsPlayAni);
}
void BoardView::RefreshGoal(int pCellId, int pAddCount) {
    mEnv.Game.PublishGlobalLate(GlobalEvent::Global_UICollectGoalEnd, pCellId, pAddCount);
}
void BoardView::CloseWindow(const char* pName) {
    Engine::Call(mGame.CloseWindow, pName);
}

void BoardView::PlayBoardEnterAnim(int pDelayMilliseconds) {
    // Only an entry from outside leads to this event. Both times are in milliseconds: a delay of
    // 500 and an enter time of 1000 publish it after 1.5 s.
    if (mEnv.IsEnterFromOutside) {
        const int time = pDelayMilliseconds + mEnv.Settings->Logic.BoardEnterTime;
        mPool.After(static_cast<float>(time) / 1000,
                    [this] { mEnv.Game.PublishGlobal(GlobalEvent::Global_LevelCameraAnimCompleted); });
    }
}

// ---- Camera and hand

void BoardView::SetCameraPos(const HVector3& pPosition) {
    mCamera.InitCameraPos(pPosition.ConvertViewVector3());
}
void BoardView::Env_CameraMoving(const HVector3& pTarget, float pTime) {
    mCamera.AddMoving(pTarget.ConvertViewVector3(), pTime);
}
void BoardView::Env_Shake(ShakeType pType) {
    mCamera.AddShake(pType);
}
void BoardView::PlayVibration(EVibrationType pType) {
    Engine::Call(mGame.Vibrate, pType);
}

}  // namespace Tolvar::Eliminate
