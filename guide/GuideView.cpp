#include "guide/GuideView.h"

#include "board/rules/LogicApi.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/BoardView.h"
#include "engine/animation/Tween.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Graphics.h"
#include "framework/core/EventIds.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "guide/BoardHollowedMask.h"
#include "guide/GuideConfig.h"
#include "lua_ui/localization/LanguageSource.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "resources/AssetNames.h"

#include <glm/common.hpp>

using Engine::SceneObject;
using Engine::Tweens;
using ZelFramework::Core::LuaUIMgr;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Guide {

using namespace Eliminate;

namespace {

constexpr float Darkness = 0.6f;
constexpr float ShowTime = 0.15f;
constexpr float PointTime = 0.8f;

}  // namespace

GuideView::GuideView(BoardView& pBoard) : mBoard(pBoard) {
    SceneObject* layer = LuaUIMgr::Instance()->GetLayerTrans(ZelFramework::HEnum::UILayer::Guide);
    mRoot = Engine::Templates::Instantiate(assetpack::GetAssetPathByName("template_ui_guideview"), layer);
    mRoot->SetLayerOfTree(layer->Layer);
    mMask = mRoot->Find("BoardHollowedMask")->Get<BoardHollowedMask>();
    mMask->Pressed.Add(
        [] { ZelDriver::GlobalEventSvc->PublishImmediately(ZelFramework::GlobalEvent::Global_ClickGuideMask); });
}

GuideView::~GuideView() {
    HideGridMask();
    if (mRoot) {
        mRoot->Destroy();
    }
}

void GuideView::Show(const GuideTaskConfig& pTask, const HintData* pMove) {
    std::vector<GridPosition> holes;
    if (pMove) {
        holes = pMove->Points;
        holes.insert(holes.end(), {pMove->CurPos, pMove->CurPos + pMove->Dir});

        SceneObject& finger = *mRoot->Find("Finger");
        finger.SetActive(true);
        finger.SetLocalPosition(glm::vec3(PlaceOf(pMove->CurPos), 0));
        Tweens::MoveLocal(finger, glm::vec3(PlaceOf(pMove->CurPos + pMove->Dir), 0), PointTime)
            .SetEase(Engine::Ease::InOutQuad)
            .SetLoops(-1);
    }
    ShowMask(holes);
    if (const SceneObject* part = LuaUIMgr::Instance()->Canvas->Owner().Find(pTask.HighlightUIPath)) {
        const Engine::Rectangle& rect = part->Rect()->Rect();
        const auto place = [&](const glm::vec2& pCorner) {
            return glm::vec2(mRoot->ToLocal(part->ToWorld(glm::vec3(pCorner, 0))));
        };
        mMask->Holes.push_back({place(rect.Min), place(rect.Max()) - place(rect.Min)});
    }
    mMask->IsOpen = pMove;
    SceneObject& window = *mRoot->Find("Tra_Safe/pop1");
    window.SetActive(true);
    window.Find("TxtInfo")->Get<Engine::Label>()->SetText(Localization::Translate(pTask.TxtContent));
}

void GuideView::Hide() {
    HideGridMask();
    SceneObject& finger = *mRoot->Find("Finger");
    Tweens::Kill(finger);
    finger.SetActive(false);
    mRoot->Find("Tra_Safe/pop1")->SetActive(false);
}

void GuideView::ShowGridMask(int pShowType, const std::string& pHighlightUIPath) {
    HideGridMask();
    LogicApi& board = *mBoard.GetPool().Env.LogicApi;
    std::vector<GridPosition> holes;
    if (pShowType == 1) {
        board.EachShowingGrid([&](const Entity& pGrid) { holes.push_back(pGrid.Get<GridPos>().Value); });
    } else if (pShowType == 2) {
        holes = board.GetGridsInCurBoard(LogicApi::Pieces::PropsAndNormal);
    } else if (pShowType != 0) {
        ZelFramework::HLog::Error("ShowGridMask error! 尚未实现的 showType : {0}", pShowType);
    }
    ShowMask(holes);
    mMask->IsOpen = true;

    LuaUIMgr& windows = *LuaUIMgr::Instance();
    mHighlight = pHighlightUIPath.empty() ? nullptr : windows.Canvas->Owner().Find(pHighlightUIPath);
    if (mHighlight) {
        auto& canvas = mHighlight->Add<Engine::Canvas>();
        canvas.OverrideSorting = true;
        canvas.Order = windows.GetLayerTrans(ZelFramework::HEnum::UILayer::Guide)->Get<Engine::Canvas>()->Order + 1;
    }
}

void GuideView::HideGridMask() {
    if (mMask) {
        mMask->Owner().SetActive(false);
    }
    if (mHighlight) {
        mHighlight->Remove(*mHighlight->Get<Engine::Canvas>());
        mHighlight = nullptr;
    }
}

void GuideView::ShowMask(const std::vector<GridPosition>& pHoles) {
    mMask->Owner().SetActive(true);
    mMask->Holes.clear();
    for (GridPosition grid : pHoles) {
        const glm::vec2 min = glm::round(PlaceOf(grid, glm::vec2(-0.5f)));  // so that neighbours meet
        mMask->Holes.push_back({min, glm::round(PlaceOf(grid, glm::vec2(0.5f))) - min});
    }
    Tweens::Kill(mMask->Owner());
    Tweens::Value(0.0f, Darkness, ShowTime,
                  std::function<void(const float&)>([this](const float& pAlpha) { mMask->Color.a = pAlpha; }))
        .SetTarget(&mMask->Owner());
}

glm::vec2 GuideView::PlaceOf(GridPosition pGrid, const glm::vec2& pInGrid) const {
    const EcsEnv& env = mBoard.GetPool().Env;
    const glm::vec3 middle = env.LogicApi->TransformGPos2HVec3(pGrid).ConvertViewVector3();
    const glm::vec3 point = middle + glm::vec3(pInGrid * env.RuntimeEliLogicCfg->EliSize.RawFloat(), 0);
    mBoard.GetCameraController().ResetCameraPosition();  // it may be shaking
    return mBoard.TransformWorldPos2UIPos(point, *mRoot);
}

}  // namespace Tolvar::Guide
