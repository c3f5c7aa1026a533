#include "guide/GuideView.h"

#include "board/rules/LogicApi.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/BoardView.h"
#include "engine/animation/Tween.h"
#include "framework/core/EventIds.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "guide/BoardHollowedMask.h"
#include "lua_ui/windows/LuaUIMgr.h"

#include <algorithm>
#include <glm/common.hpp>

using Engine::SceneObject;
using ZelFramework::Core::LuaUIMgr;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Guide {

using namespace Eliminate;

namespace {

constexpr float Darkness = 0.6f;
constexpr float ShowTime = 0.15f;

}  // namespace

void GuideView::ShowGridMask(int pShowType, const std::string& pHighlightUIPath) {
    HideGridMask();
    LuaUIMgr& windows = *LuaUIMgr::Instance();
    SceneObject* layer = windows.GetLayerTrans(ZelFramework::HEnum::UILayer::Guide);
    SceneObject* object = SceneObject::Create("GridMask", layer);
    object->Layer = layer->Layer;
    auto& rect = object->AddRect();
    rect.SetAnchors({0, 0}, {1, 1});
    rect.SetSizeDelta({0, 0});
    mMask = &object->Add<BoardHollowedMask>();
    mMask->Pressed.Add(
        [] { ZelDriver::GlobalEventSvc->PublishImmediately(ZelFramework::GlobalEvent::Global_ClickGuideMask); });
    const auto darken = [mask = mMask](const float& pAlpha) {
        if (mask) {
            mask->Color = {0.04f, 0.05f, 0.15f, pAlpha};
        }
    };
    darken(0);
    Engine::Tweens::Value(0.0f, Darkness, ShowTime, std::function<void(const float&)>(darken));
    SetHoles(pShowType);

    mHighlight = pHighlightUIPath.empty() ? nullptr : windows.Canvas->Owner().Find(pHighlightUIPath);
    if (mHighlight) {
        auto& canvas = mHighlight->Add<Engine::Canvas>();
        canvas.OverrideSorting = true;
        canvas.Order = layer->Get<Engine::Canvas>()->Order + 1;
    }
}

void GuideView::SetHoles(int pShowType) {
    if (pShowType < 0 || pShowType > 2) {
        ZelFramework::HLog::Error("ShowGridMask error! 尚未实现的 showType : {0}", pShowType);
    }
    EcsEnv& env = mBoard.GetPool().Env;
    const Engine::Camera& camera = *mBoard.GetCameraController().GetCamera();
    const float half = env.RuntimeEliLogicCfg->EliSize.RawFloat() / 2;
    const auto place = [&](const glm::vec3& pOnBoard) {  // whole units, so that neighbours meet
        const glm::vec3 screen = camera.WorldToScreen(pOnBoard);
        return glm::round(glm::vec2(mMask->Owner().ToLocal(LuaUIMgr::Instance()->UICamera->ScreenToWorld(screen))));
    };
    const auto open = [&](GridPosition pPlace) {
        const glm::vec3 middle = env.LogicApi->TransformGPos2HVec3(pPlace).ConvertViewVector3();
        const glm::vec2 min = place(middle - glm::vec3(half, half, 0));
        mMask->Holes.push_back({min, place(middle + glm::vec3(half, half, 0)) - min});
    };
    if (pShowType == 1) {
        env.LogicApi->EachShowingGrid([&](const Entity& pGrid) { open(pGrid.Get<GridPos>().Value); });
    } else if (pShowType == 2) {
        std::ranges::for_each(env.LogicApi->GetGridsInCurBoard(LogicApi::Pieces::PropsAndNormal), open);
    }
}

void GuideView::HideGridMask() {
    if (mMask) {
        mMask->Owner().Destroy();
        mMask = nullptr;
    }
    if (mHighlight) {
        mHighlight->Remove(*mHighlight->Get<Engine::Canvas>());
        mHighlight = nullptr;
    }
}

}  // namespace Tolvar::Guide
